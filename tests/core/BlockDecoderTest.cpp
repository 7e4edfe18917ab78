/*
 * Checks that blocks made by Encode decode to the same bytes, and what Decode answers when they
 * can't. It returns the size of the whole table, even if the buffer is too small for it, or -1 for
 * a damaged block.
 */
#include "core/BlockDecoder.h"

#include <gtest/gtest.h>

#include <random>

namespace block_decoder_test {

std::string Table(std::size_t size) {
    std::minstd_rand random(1);
    std::string table;
    while (table.size() < size) table += "<skill id=\"" + std::to_string(random()) + "\" type=\"ACTIVE\"/>";
    // Cuts the text to the exact size, often within a tag. The ids differ while the tags around
    // them repeat, which mixes new and repeated text.
    table.resize(size);
    return table;
}

TEST(BlockDecoder, GivesBackWhatWasEncoded) {
    std::string buffer(100'000, '\0');
    for (const std::string& table : {std::string(), std::string("a"), std::string(90'000, 'a'), Table(100'000)}) {
        const std::string block = BlockDecoder::Encode(table);
        ASSERT_EQ(BlockDecoder::Decode(block, buffer), static_cast<std::int64_t>(table.size()));
        // The buffer is reused and keeps bytes of earlier tables behind the current one, so only
        // the front is compared.
        EXPECT_EQ(buffer.substr(0, table.size()), table);
    }
}

TEST(BlockDecoder, TellsTheSizeOfWhatDoesNotFit) {
    // One byte less than the smallest table here needs.
    std::string buffer(999, '\0');
    for (const std::string& table : {std::string(90'000, 'a'), Table(1'000), Table(100'000)})
        EXPECT_EQ(BlockDecoder::Decode(BlockDecoder::Encode(table), buffer), static_cast<std::int64_t>(table.size()));
}

TEST(BlockDecoder, RefusesADamagedBlock) {
    const std::string block = BlockDecoder::Encode(Table(3'000));
    std::string buffer(3'000, '\0');
    EXPECT_EQ(BlockDecoder::Decode("", buffer), -1);
    // The explicit length keeps the closing zero byte, which a plain literal would drop.
    EXPECT_EQ(BlockDecoder::Decode(std::string("\x10z\x09\x00", 4), buffer), -1) << "repeats what isn't there";
    EXPECT_EQ(BlockDecoder::Decode(std::string("\xF0\xFF\xFF", 3), buffer), -1) << "ends inside a length";

    // Nothing that happens to a block may write beyond the buffer or hang: the sanitizers watch this.
    std::minstd_rand random(1);
    for (int i = 0; i < 20'000; ++i) {
        // Keeps at least one byte, so the next line has something to overwrite and its modulo is
        // never by zero.
        std::string damaged = block.substr(0, 1 + random() % block.size());
        damaged[random() % damaged.size()] = static_cast<char>(random());
        // The result is ignored because a changed block may still decode.
        BlockDecoder::Decode(damaged, buffer);
    }
}

}  // namespace block_decoder_test
