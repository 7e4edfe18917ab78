/*
 * Packs a table whose first line covers skill_11 to skill_13 and expects three lines with the same
 * texts; the second skill_12 line is dropped and counted as a mistake.
 */
#include <fstream>

#include "packer/Sources.h"
#include "support/Folder.h"
#include "support/Texts.h"

namespace texts_test {

TEST(TableTexts, OneLineIsForManyKeys) {
    const Folder folder;
    const std::string texts = ",\"Wide, and welcome\",환영,歓迎,欢迎,歡迎,Bienvenida\n";
    std::ofstream(folder.path / "texts.csv")
        << TextsFile("skill_11..13" + texts + "skill_12,Again,다시,再,再,再,Otra\n");
    packer::Mistakes mistakes;
    const packer::Sources sources(folder.path, mistakes);
    EXPECT_EQ(sources.Texts(), TextsFile("skill_11" + texts + "skill_12" + texts + "skill_13" + texts));
    EXPECT_FALSE(mistakes.None()) << "skill_12 is there twice";
}

}  // namespace texts_test
