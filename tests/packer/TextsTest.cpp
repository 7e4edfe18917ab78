#include <fstream>

#include "packer/Sources.h"
#include "support/Folder.h"

namespace texts_test {

TEST(TableTexts, OneLineIsForManyKeys) {
    const Folder folder;
    std::ofstream(folder.path / "texts.csv")
        << "KEY,English,Korean\nskill_11..13,\"Wide, and welcome\",환영\nskill_12,Again,다시\n";
    packer::Mistakes mistakes;
    const packer::Sources sources(folder.path, mistakes);
    EXPECT_EQ(sources.Texts(),
              "KEY,English,Korean\n"
              "skill_11,\"Wide, and welcome\",환영\n"
              "skill_12,\"Wide, and welcome\",환영\n"
              "skill_13,\"Wide, and welcome\",환영\n");
    EXPECT_FALSE(mistakes.None()) << "skill_12 is there twice";
}

}  // namespace texts_test
