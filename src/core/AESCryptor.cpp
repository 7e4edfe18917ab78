/*
 * Enciphers and deciphers byte strings with OpenSSL. Every call ends in Run, which serves both
 * directions and is the one place that tests the key pair: SetKey leaves a half that it can't read
 * empty, so a bad key shows only at the first use. Reading a text goes in layers, from the bytes
 * of DecryptBuffer to the text of DecryptText, whose end DecodeText trims.
 */
#include "core/AESCryptor.h"

#include <openssl/err.h>
#include <openssl/evp.h>

#include <memory>

#include "core/DataError.h"
#include "engine/base/Utf.h"

namespace {

std::string SixteenBytes(std::string_view base64) {
    // The library takes an "=" anywhere for a zero.
    if (base64.size() != 24 || base64.find('=') != 22 || base64.back() != '=') return {};
    // 24 characters decode to 18 bytes, because the library counts each closing "=" as a zero
    // byte. Only the first 16 belong to the key.
    unsigned char bytes[18];
    if (EVP_DecodeBlock(bytes, reinterpret_cast<const unsigned char*>(base64.data()), 24) != 18) return {};
    return {reinterpret_cast<const char*>(bytes), 16};
}

bool IsWhiteSpace(char32_t c) {
    return (c >= 0x09 && c <= 0x0D) || c == 0x20 || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

}  // namespace

void AESCryptor::SetKey(std::string_view key, std::string_view iv) {
    _key = SixteenBytes(key);
    _iv = SixteenBytes(iv);
}

std::string AESCryptor::EncryptBuffer(std::string_view input) const {
    std::string output;
    Run(Direction::Encrypt, input, output);
    return output;
}

std::string AESCryptor::DecodeText(std::string_view cipher) const {
    std::string text = DecryptText(cipher);
    // White space can take several bytes, so each round drops one whole character: for U+3000,
    // stored as E3 80 80, the inner loop steps back over two bytes and three are cut.
    while (!text.empty()) {
        std::size_t last = text.size() - 1;
        while (last > 0 && (text[last] & 0xC0) == 0x80) --last;  // to the first byte of the character
        std::string_view character = std::string_view(text).substr(last);
        if (!IsWhiteSpace(engine::TakeCharacter(character))) break;
        text.resize(last);
    }
    return text;
}

std::string AESCryptor::DecryptText(std::string_view cipher) const { return engine::TextFrom(DecryptBuffer(cipher)); }

std::string AESCryptor::DecryptBuffer(std::string_view input) const {
    std::string output;
    DecodeBuffer(input, output);
    return output;
}

void AESCryptor::DecodeBuffer(std::string_view input, std::string& output) const {
    Run(Direction::Decrypt, input, output);
}

void AESCryptor::Run(Direction direction, std::string_view input, std::string& output) const {
    if (_key.empty() || _iv.empty()) throw DataError("the cipher has no valid key");
    static EVP_CIPHER* const aes = EVP_CIPHER_fetch(nullptr, "AES-128-CBC", nullptr);  // takes longer than a short text
    const auto bytes = [](const auto& text) { return reinterpret_cast<const unsigned char*>(text.data()); };

    // One block more than the input is enough both ways: padding adds 1 to 16 bytes, so 20 become
    // 32, and so do 16.
    output.resize(input.size() + AES_BLOCK_SIZE);
    auto* to = reinterpret_cast<unsigned char*>(output.data());
    int size = 0, rest = 0;
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 &EVP_CIPHER_CTX_free);
    // The last step writes behind the first size bytes and, when deciphering, checks the padding.
    // If a step fails, output has already been changed and must not be used.
    if (!EVP_CipherInit_ex(cipher.get(), aes, nullptr, bytes(_key), bytes(_iv), direction == Direction::Encrypt) ||
        !EVP_CipherUpdate(cipher.get(), to, &size, bytes(input), static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), to + size, &rest)) {
        ERR_clear_error();  // or the next connection would take it for its own
        throw DataError("these bytes were not enciphered with this key");
    }
    // Cuts off the spare room: 32 bytes that hold a text of 20 give a size of 16 and a rest of 4.
    output.resize(static_cast<std::size_t>(size + rest));
}
