/*
 * Builds frames around message bodies, reads their parts back by fixed offsets, and measures
 * whether received bytes begin with a whole frame. The same field methods serve both directions:
 * _isWrite decides whether a value goes into _writer or comes out of _reader. The accessors expect
 * a whole frame, built by Frame or measured by CheckPacketValid.
 */
#include "shell/net/PacketBase.h"

#include "engine/base/Log.h"
#include "engine/base/Utf.h"

using engine::log::Error;

namespace {

constexpr std::uint8_t START = 0x1F, END = 0x2F;
constexpr std::size_t TYPE = 1, NUMBER = 3, LENGTH = 7, BODY = 9;  // where they stand in a frame

template <class T>
T ReadAt(std::string_view frame, std::size_t place) {
    return BinaryReader(frame.substr(place)).Read<T>();
}

// The first bytes tell enough, however many there are.
std::string Dump(std::string_view bytes) {
    std::string text = ", recvBuffer=";
    for (const unsigned char byte : bytes.substr(0, 32)) text += std::to_string(byte) + " ";
    return text;
}

}  // namespace

std::string PacketBase::Frame(std::uint16_t type, std::uint32_t packetNo, std::string_view body) {
    BinaryWriter frame;
    frame.Write(START);
    frame.Write(type);
    frame.Write(packetNo);
    frame.Write(static_cast<std::uint16_t>(body.size()));
    return frame.Bytes() + std::string(body) + static_cast<char>(END);
}

// FRAME_SIZE counts the 9 bytes before the body and the END after it, so a 14-byte frame yields
// the 4 bytes from offset 9.
std::string_view PacketBase::Body(std::string_view frame) { return frame.substr(BODY, frame.size() - FRAME_SIZE); }
std::uint16_t PacketBase::PacketType(std::string_view frame) { return ReadAt<std::uint16_t>(frame, TYPE); }
std::uint32_t PacketBase::PacketNo(std::string_view frame) { return ReadAt<std::uint32_t>(frame, NUMBER); }

void PacketBase::SetPacketNo(std::string& frame, std::uint32_t packetNo) {
    BinaryWriter number;
    number.Write(packetNo);
    frame.replace(NUMBER, sizeof packetNo, number.Bytes());
}

int PacketBase::CheckPacketValid(std::string_view bytes) {
    if (bytes.size() < FRAME_SIZE) return 0;
    if (static_cast<std::uint8_t>(bytes.front()) != START) {
        Error("ERROR_START_INVALID bufSize=" + std::to_string(bytes.size()) + Dump(bytes));
        return ERROR_START_INVALID;
    }
    const std::size_t length = ReadAt<std::uint16_t>(bytes, LENGTH) + FRAME_SIZE;
    // This comes before the wait for missing bytes: the receiver's buffer holds BUFFER_SIZE bytes
    // at most, so a longer frame could never be completed.
    if (length > BUFFER_SIZE) {
        Error("ERROR_TOO_LONG length=" + std::to_string(length) + Dump(bytes));
        return ERROR_TOO_LONG;
    }
    if (bytes.size() < length) return 0;
    if (static_cast<std::uint8_t>(bytes[length - 1]) != END) {
        Error("ERROR_END_INVALID length=" + std::to_string(length) + Dump(bytes));
        return ERROR_END_INVALID;
    }
    return static_cast<int>(length);
}

// Emptying the reader keeps a smaller field after the missing one from taking bytes that belong to
// something else.
bool PacketBase::Fits(std::size_t size) {
    if (size <= _reader.Left()) return true;
    _reader = BinaryReader({});
    return false;
}

void PacketBase::Field(std::string& text) {
    // When reading, this is only a starting value that the count in the frame replaces. A count of
    // zero leaves the text as it was.
    auto count = static_cast<std::int16_t>(text.size());
    Field(count);
    if (_isWrite) {
        for (const char byte : text) _writer.Write(byte);
    } else if (count > 0 && Fits(count)) {
        std::string bytes;
        for (; count > 0; --count) bytes += _reader.Read<char>();
        text = engine::TextFrom(bytes);
    }
}

void PacketBase::Field(std::vector<std::int32_t>& list) {
    auto count = static_cast<std::int16_t>(list.size());
    Field(count);
    if (!_isWrite) list.clear();
    // Room is checked for each number: a count of 3 with 8 bytes left gives two numbers and stops.
    for (int i = 0; i < count && (_isWrite || Fits(sizeof(std::int32_t))); ++i)
        Field(_isWrite ? list[i] : list.emplace_back());
}

// The count isn't written or read here; the message serializes it first, once for both lists in
// LocalizedChatHistoryResponse.
void PacketBase::SerializeList(std::vector<std::string>& texts, std::int32_t count) {
    if (!_isWrite) texts.clear();
    for (int i = 0; i < count && (_isWrite || _reader.Left() > 0); ++i)
        Field(_isWrite ? texts[i] : texts.emplace_back());
}
