#pragma once

#include <string>
#include <string_view>

// AES-128 in CBC mode with PKCS7 padding, for the table assets and the texts of the game server. Each has a key and an
// initialisation vector of its own in the settings, as Base64 texts of 16 bytes.
//
// Without a valid pair, and for bytes that were not enciphered with it, every call raises a DataError.
class AESCryptor {
public:
    static constexpr int AES_BLOCK_SIZE = 16, AES_BIT = 128;

    AESCryptor() = default;  // needs SetKey
    AESCryptor(std::string_view key, std::string_view iv) { SetKey(key, iv); }
    void SetKey(std::string_view key, std::string_view iv);

    std::string EncodeText(std::string_view text) const { return EncryptBuffer(text); }
    std::string EncryptBuffer(std::string_view input) const;

    std::string DecodeText(std::string_view cipher) const;  // without the white space at its end
    std::string DecryptText(std::string_view cipher) const;
    std::string DecryptBuffer(std::string_view input) const;
    // For large and many inputs: the output keeps its memory from one call to the next.
    void DecodeBuffer(std::string_view input, std::string& output) const;

private:
    enum class Direction { Decrypt, Encrypt };
    void Run(Direction direction, std::string_view input, std::string& output) const;

    std::string _key, _iv;  // their 16 bytes; none when the text was no such thing
};
