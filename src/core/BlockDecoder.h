#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Raw LZ4 blocks, without a frame: what the tables are compressed with.
class BlockDecoder {
public:
    // How many bytes the block holds. They are in the buffer only when they all fit; -1 for a damaged block.
    static std::int64_t Decode(std::string_view block, std::span<char> buffer);
    static std::string Encode(std::string_view bytes);
};
