/*
 * Cuts the bytes between the game and the pub into frames, and writes and reads the texts and
 * lists in their bodies. Frame::Take takes nothing off arrived until a frame is whole, so the
 * caller can add more bytes and ask again. Frame::Bytes builds the same layout for the way back,
 * so a change to one needs the same change in the other.
 */
#include "server/PubFrame.h"

#include "core/DataError.h"
#include "engine/base/Utf.h"

namespace server {

namespace {

constexpr std::uint8_t start = 0x1F, end = 0x2F;
// The head is 1 start byte, 2 of type, 4 of number and 2 of length; with the end byte, that leaves
// 2037 bytes for the longest body.
constexpr std::size_t headSize = 9, longestFrame = 2047;

}  // namespace

std::optional<Frame> Frame::Take(std::string& arrived) {
    BinaryReader head(arrived);
    if (!arrived.empty() && head.Read<std::uint8_t>() != start) throw DataError("no frame begins here");
    if (arrived.size() < headSize) return {};
    Frame frame{.type = head.Read<std::uint16_t>()};
    head.Read<std::uint32_t>();  // a connection loses none on the way
    const std::size_t length = head.Read<std::uint16_t>(), size = headSize + length + 1;
    if (size > longestFrame) throw DataError("the frame is too long");
    if (arrived.size() < size) return {};
    if (static_cast<std::uint8_t>(arrived[size - 1]) != end) throw DataError("the frame has no end");
    frame.body = arrived.substr(headSize, length);
    arrived.erase(0, size);
    return frame;
}

std::string Frame::Bytes(std::uint32_t number) const {
    BinaryWriter head;
    head.Write(start);
    head.Write(type);
    head.Write(number);
    head.Write(static_cast<std::uint16_t>(body.size()));
    return head.Bytes() + body + static_cast<char>(end);
}

void WriteText(BinaryWriter& body, const std::string& text) {
    body.Write(static_cast<std::int16_t>(text.size()));
    for (const char byte : text) body.Write(byte);
}

void WriteList(BinaryWriter& body, const std::vector<int>& list) {
    body.Write(static_cast<std::int16_t>(list.size()));
    for (const int number : list) body.Write(number);
}

std::string ReadText(BinaryReader& body, int longest) {
    const int size = body.Read<std::int16_t>();
    body.Expect(size, 1);  // nothing is as long as a count below 0
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = body.Read<char>();
    const std::string text = engine::TextFrom(bytes);
    // The count in front is in bytes but the limit in 16-bit units, so it is checked on the
    // decoded text.
    if (engine::Length16(text) > longest) throw DataError("the text is too long");
    return text;
}

std::vector<int> ReadList(BinaryReader& body, int longest) {
    const int size = body.Read<std::int16_t>();
    if (size < 0 || size > longest) throw DataError("the list is too long");
    std::vector<int> list(size);
    for (int& number : list) number = body.Read<int>();
    return list;
}

}  // namespace server
