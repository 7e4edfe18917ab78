#include <fstream>

#include "packer/Sources.h"
#include "support/Folder.h"

namespace {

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

// A key that has no text is shown as it is.
TEST(TableTexts, WhateverHasANameSaysIt) {
    packer::Mistakes mistakes;
    const packer::Sources sources(PROJECT_ROOT "/content/tables", mistakes);
    const struct {
        const char *table, *path, *key, *attribute;
    } named[] = {
        {"equippableItem", "*", "equip_name_", "desNo"},
        {"equippableItem", "*", "equip_dec_", "desNo"},
        {"avatarItem", "*", "avatar_name_", "desNo"},
        {"avatarItem", "*", "avatar_dec_", "desNo"},
        {"consumableItem", "*", "consumable_name_", "desNo"},
        {"consumableItem", "*", "consumable_dec_", "desNo"},
        {"usableItem", "*", "usable_name_", "desNo"},
        {"usableItem", "*", "usable_dec_", "desNo"},
        {"spinelItem", "*", "spinel_name_", "desNo"},
        {"spinelItem", "*", "spinel_dec_", "desNo"},
        {"passiveData", "*", "passive_dec_", "desNo"},
        {"abnormalityData", "*", "", "name"},
        {"abnormalityData", "*", "ABNORMALITY_KIND_", "kind"},
        {"monsterData", "*", "", "name"},
        {"monsterData", "*", "", "finishDialogue"},
        {"monsterBook", "*", "", "desc"},
        {"monsterBook", "*", "", "charDesc"},
        {"pcSkillInfoData", "*/*", "", "desc"},
        {"skillData", "*[@icon]", "pcSkill_name_", "id"},
        {"skillData", "*[@icon]", "pcSkill_dec_", "desNo"},
        {"aiData", "*//*", "ai_dec_", "dialogue"},
    };
    for (const auto& [table, path, key, attribute] : named)
        for (const auto& found : sources.Table(table).select_nodes(path)) {
            const std::string value = found.node().attribute(attribute).value();
            if (!value.empty())
                EXPECT_NE(sources.Texts().find("\n" + (key + value) + ","), std::string::npos) << key << value;
        }
}

}  // namespace
