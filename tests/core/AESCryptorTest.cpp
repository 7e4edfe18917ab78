/*
 * Checks the cipher against a known pair of plain and enciphered blocks, then the text functions
 * on top of it and the errors. Key and start vector are given as Base64 text. EncodeText pairs
 * with two readers: DecryptText returns the exact text, DecodeText a tidied one.
 */
#include "core/AESCryptor.h"

#include <gtest/gtest.h>

#include "core/DataError.h"

namespace aes_cryptor_test {

using namespace std::literals;

// The first example of the standard.
constexpr auto key = "K34VFiiu0qar9xWICc9PPA==", iv = "AAECAwQFBgcICQoLDA0ODw==";
// Both constants are built from plain literals, which end at the first zero byte; a sample
// containing one would need an explicit length.
const std::string plain = "\x6B\xC1\xBE\xE2\x2E\x40\x9F\x96\xE9\x3D\x7E\x11\x73\x93\x17\x2A";
const std::string enciphered = "\x76\x49\xAB\xAC\x81\x19\xB2\x46\xCE\xE9\x8E\x9B\x12\xE9\x19\x7D";

TEST(AESCryptor, EnciphersByTheStandard) {
    const AESCryptor cryptor(key, iv);
    const std::string cipher = cryptor.EncryptBuffer(plain);
    // Padding is added even to a full block, so 16 bytes become 32 and the empty text below
    // becomes 16.
    EXPECT_EQ(cipher.size(), 32u) << "a block of padding follows";
    EXPECT_EQ(cipher.substr(0, 16), enciphered);
    EXPECT_EQ(cryptor.DecryptBuffer(cipher), plain);
    EXPECT_EQ(cryptor.EncryptBuffer(plain), cipher) << "each call starts anew";

    EXPECT_EQ(cryptor.EncodeText("").size(), 16u);
    EXPECT_EQ(cryptor.DecryptText(cryptor.EncodeText("")), "");
}

TEST(AESCryptor, DecodedTextsLoseTheirTrailingSpace) {
    const AESCryptor cryptor(key, iv);
    const std::string cipher = cryptor.EncodeText(" {한} \u3000\r\n ");
    // Only the end is trimmed, including the wide space U+3000; the leading space stays.
    EXPECT_EQ(cryptor.DecodeText(cipher), " {한}");
    EXPECT_EQ(cryptor.DecryptText(cipher), " {한} \u3000\r\n ");
    EXPECT_EQ(cryptor.DecodeText(cryptor.EncodeText(" \n")), "");
    // A stray byte that isn't valid UTF-8 is replaced, not refused.
    EXPECT_EQ(cryptor.DecodeText(cryptor.EncodeText("a\x80")), "a\uFFFD");
}

TEST(AESCryptor, RaisesWhatIsWrong) {
    const AESCryptor cryptor(key, iv);
    const std::string cipher = cryptor.EncodeText("gold");
    EXPECT_THROW(cryptor.DecryptBuffer(""), DataError);
    // The cipher of "gold" is one block; without its first byte 15 are left, which is no whole
    // block.
    EXPECT_THROW(cryptor.DecryptBuffer(cipher.substr(1)), DataError);
    EXPECT_THROW(cryptor.DecryptBuffer(std::string(16, 'x')), DataError) << "no padding at its end";

    EXPECT_THROW(AESCryptor().EncodeText("gold"), DataError);
    // In turn: nothing, a missing padding sign, 18 bytes instead of 16, a foreign character, and
    // padding at the front. Construction and use share one statement, so either may throw.
    for (const auto bad : {"", "K34VFiiu0qar9xWICc9PPA=", "K34VFiiu0qar9xWICc9PPAAA",
                           "K34VFiiu0qar9x!ICc9PPA==", "=34VFiiu0qar9xWICc9PPA=="}) {
        EXPECT_THROW(AESCryptor(bad, iv).EncodeText("gold"), DataError) << bad;
        EXPECT_THROW(AESCryptor(key, bad).EncodeText("gold"), DataError) << bad;
    }
}

}  // namespace aes_cryptor_test
