#include "core/BlockDecoder.h"

#include <lz4.h>

namespace {

// The size of what a block holds, found by walking over it: a run of plain bytes and a repetition of earlier ones in
// turn, until the last run ends the block.
std::int64_t DecodedSize(std::string_view block) {
    std::size_t at = 0;
    const auto next = [&] { return at < block.size() ? static_cast<unsigned char>(block[at++]) : 0; };
    // Half a byte, followed by more bytes as long as they are full.
    const auto length = [&](int half) {
        std::int64_t sum = half;
        for (int more = half == 15 ? 255 : 0; more == 255;) sum += more = next();
        return sum;
    };
    std::int64_t size = 0;
    while (at < block.size()) {
        const int token = next();
        const std::int64_t plain = length(token >> 4);
        if (plain > static_cast<std::int64_t>(block.size() - at)) return -1;
        size += plain;
        at += static_cast<std::size_t>(plain);
        if (at == block.size()) return size;
        const int distance = next() | next() << 8;
        if (distance == 0 || distance > size) return -1;
        size += 4 + length(token & 15);
    }
    return -1;
}

}  // namespace

std::int64_t BlockDecoder::Decode(std::string_view block, std::span<char> buffer) {
    const int size = LZ4_decompress_safe(block.data(), buffer.data(), static_cast<int>(block.size()),
                                         static_cast<int>(buffer.size()));
    if (size >= 0) return size;
    // The library doesn't tell a block that is too large from one that is damaged.
    const std::int64_t needed = DecodedSize(block);
    return needed > static_cast<std::int64_t>(buffer.size()) ? needed : -1;
}

std::string BlockDecoder::Encode(std::string_view bytes) {
    std::string block(static_cast<std::size_t>(LZ4_compressBound(static_cast<int>(bytes.size()))), '\0');
    block.resize(static_cast<std::size_t>(LZ4_compress_default(
        bytes.data(), block.data(), static_cast<int>(bytes.size()), static_cast<int>(block.size()))));
    return block;
}
