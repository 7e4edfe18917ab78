#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/BinaryStream.h"

namespace server {

// What travels between the game and the pub: a start byte, type, number, length, the body, an end byte.
struct Frame {
    std::uint16_t type = 0;
    std::string body;

    // Takes the first one off what has arrived; none as long as it isn't whole. Raises a DataError when no frame
    // stands there, or a longer one than the game sends.
    static std::optional<Frame> Take(std::string& arrived);
    std::string Bytes(std::uint32_t number) const;
};

// Texts and lists of a body, behind their count in two bytes. What is too long raises a DataError.
void WriteText(BinaryWriter& body, const std::string& text);
void WriteList(BinaryWriter& body, const std::vector<int>& list);
std::string ReadText(BinaryReader& body, int longest);  // in 16-bit units
std::vector<int> ReadList(BinaryReader& body, int longest);

}  // namespace server
