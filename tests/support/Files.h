/*
 * Builds the bytes of a tar archive and of a silent WAV recording in memory.
 */
#pragma once

#include <cstdio>
#include <string>
#include <utility>
#include <vector>

// The bytes of small files, for tests that need one.

// A tar file, as bundles are.
inline std::string Tar(const std::vector<std::pair<std::string, std::string>>& files) {
    constexpr std::size_t block = 512;
    std::string tar;
    for (const auto& [path, bytes] : files) {
        std::string header(block, '\0');
        // Writes over the zeros in place, so the header keeps its 512 bytes as long as the text
        // fits in its field.
        const auto put = [&](std::size_t at, const std::string& text) { header.replace(at, text.size(), text); };
        char number[24];
        put(0, path);
        std::snprintf(number, sizeof number, "%011zo", bytes.size());
        put(124, number);
        put(156, "0");
        put(257, "ustar");
        put(263, "00");
        // The checksum counts its own field as eight spaces, so they must stand there before the
        // sum.
        put(148, "        ");
        unsigned sum = 0;
        for (const char c : header) sum += static_cast<unsigned char>(c);
        std::snprintf(number, sizeof number, "%06o", sum);
        // The length is given because the text begins with a zero byte.
        put(148, number + std::string("\0 ", 2));
        tar += header + bytes;
        // Fills up the last block with zeros: 512 + 700 = 1212 bytes become 1536.
        tar.resize((tar.size() + block - 1) / block * block);
    }
    return tar + std::string(2 * block, '\0');
}

// A recording of silence.
inline std::string Wav(int seconds) {
    constexpr unsigned rate = 8000;
    const unsigned size = rate * seconds;
    // Lowest byte first: 8000 in four bytes is 40 1F 00 00.
    const auto bytes = [](unsigned number, int count) {
        std::string text;
        for (; count > 0; --count, number >>= 8) text += static_cast<char>(number);
        return text;
    };
    const std::string format = bytes(1, 2) + bytes(1, 2) + bytes(rate, 4) + bytes(rate, 4) + bytes(1, 2) + bytes(8, 2);
    // The 36 are the header bytes after this field; 0x80 is the middle of unsigned 8-bit sound.
    return "RIFF" + bytes(36 + size, 4) + "WAVEfmt " + bytes(16, 4) + format + "data" + bytes(size, 4) +
           std::string(size, '\x80');
}
