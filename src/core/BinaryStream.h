#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

// The bytes of packed tables, in memory: numbers least significant byte first, texts as UTF-8 behind their length.

class BinaryWriter {
public:
    virtual ~BinaryWriter() = default;
    template <class T>
    requires std::is_arithmetic_v<T>
    void Write(T number);
    void Write(std::string_view text);

    // A number that has no room in so many bytes: a DataError. The packer collects them instead.
    virtual void Refuse(long long number, int bytes);

    const std::string& Bytes() const { return _bytes; }

private:
    std::string _bytes;
};

// Reading past the end, or a text that can't be as long as it says, raises a DataError.
class BinaryReader {
public:
    explicit BinaryReader(std::string_view bytes) : _left(bytes) {}  // the bytes outlive the reader

    template <class T>
    requires std::is_arithmetic_v<T> T Read();
    std::string ReadText();

    std::size_t Left() const { return _left.size(); }
    // Raises when so many things of so many bytes can't follow: asked before room is made for them.
    void Expect(std::size_t count, std::size_t size) const {
        if (size && count > _left.size() / size) Lack(count * size);
    }

private:
    // As it never comes back, a row of numbers is read without looking up the place in memory for each.
    [[noreturn]] void Lack(std::size_t size) const;
    std::string_view Take(std::size_t size) {
        if (size > _left.size()) Lack(size);
        const std::string_view taken = _left.substr(0, size);
        _left.remove_prefix(size);
        return taken;
    }
    std::string_view _left;
};

template <class T>
requires std::is_arithmetic_v<T>
void BinaryWriter::Write(T number) {
    char bytes[sizeof(T)];
    std::memcpy(bytes, &number, sizeof(T));
    if constexpr (std::endian::native == std::endian::big) std::reverse(bytes, bytes + sizeof(T));
    _bytes.append(bytes, sizeof(T));
}

template <class T>
requires std::is_arithmetic_v<T> T BinaryReader::Read() {
    if constexpr (std::is_same_v<T, bool>) {
        return Read<std::uint8_t>() != 0;
    } else {
        char bytes[sizeof(T)];
        std::memcpy(bytes, Take(sizeof(T)).data(), sizeof(T));
        if constexpr (std::endian::native == std::endian::big) std::reverse(bytes, bytes + sizeof(T));
        return std::bit_cast<T>(bytes);
    }
}
