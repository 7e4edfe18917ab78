/*
 * Writes and reads the texts of packed tables and raises the errors of both directions. ReadText
 * undoes what Write does to a text, and takes its bytes through the same bounds check as the
 * numbers.
 */
#include "core/BinaryStream.h"

#include "core/DataError.h"
#include "engine/base/Utf.h"

// A text's length takes 7 bits of each byte, the lowest first; the top bit tells that another byte follows.

void BinaryWriter::Write(std::string_view text) {
    std::size_t rest = text.size();
    // A length of 300 becomes AC 02: its low 7 bits with the top bit set, then 300 >> 7.
    for (; rest >= 0x80; rest >>= 7) _bytes += static_cast<char>(rest | 0x80);
    _bytes += static_cast<char>(rest);
    _bytes += text;
}

void BinaryWriter::Refuse(long long number, int bytes) {
    throw DataError(std::to_string(number) + " doesn't fit into " + std::to_string(bytes) + " bytes");
}

std::string BinaryReader::ReadText() {
    std::uint64_t length = 0;
    for (int shift = 0;; shift += 7) {
        // Shifts 0 to 28 are the five bytes allowed.
        if (shift == 35) throw DataError("the length of a text takes more than 5 bytes");
        const auto byte = Read<std::uint8_t>();
        length |= static_cast<std::uint64_t>(byte & 0x7F) << shift;
        if (byte < 0x80) break;
    }
    return engine::TextFrom(Take(length));
}

void BinaryReader::Lack(std::size_t size) const {
    throw DataError(std::to_string(size) + " bytes are needed where " + std::to_string(_left.size()) + " are left");
}
