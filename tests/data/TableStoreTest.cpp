/*
 * Tests TableManager, the store that the game's tables are loaded into and looked up from. A test
 * loads short texts under table names, through the same LoadTable that decodes, parses and files
 * them, and then queries the store. Failures reach the fixture through the store's failed handler,
 * which collects the messages in alerts. The tests fall into three groups: loading and its errors,
 * look-ups with their fallbacks, and the answers of a store without tables.
 */
#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/ConsumableItemDescriptor.h"
#include "data/economy/DecomposeDescriptor.h"
#include "data/economy/EquipOptionDescriptor.h"
#include "data/economy/GuideDescriptor.h"
#include "data/economy/InitDescriptor.h"
#include "data/economy/UsableItemDescriptor.h"
#include "support/Folder.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace table_store_test {

using engine::log::Level;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

constexpr std::size_t buffer = 6 * 1024 * 1024;

class TableStore : public FreshWorld {
protected:
    TableStore() {
        // With a handler in place a failed load only leaves its message here; with none, it makes
        // the runtime quit.
        store.failed = [this](const std::string& message) { alerts.push_back(message); };
    }
    // Each alert is also a line of the log.
    bool Load(std::string_view name, const engine::TextAsset& asset) { return store.LoadTable(name, asset); }
    bool Load(std::string_view name, std::string_view text) { return Load(name, TableAsset(text)); }

    TableManager& store = TableManager::Instance();
    std::vector<std::string> alerts;
    engine::log::Capture log;
};

// Loading

TEST_F(TableStore, TablesMayFillTheBufferButNoMore) {
    // A single word of 6 * 1024 * 1024 = 6291456 bytes still fits. The x added further down makes
    // it 6291457, the size named in both alerts.
    std::string words(buffer, 'x');
    EXPECT_TRUE(Load("wordFilter", words));
    EXPECT_FALSE(store.CheckWordFilter(words));

    words += 'x';
    EXPECT_FALSE(Load("wordFilter", words));
    EXPECT_FALSE(Load("localization_remote", TextsAsset(words)));
    EXPECT_THAT(alerts, ElementsAre("decode BUFFER_SIZE_OVERFLOW name=wordFilter, size=6291457",
                                    "uncompress BUFFER_SIZE_OVERFLOW name=localization_remote, size=6291457"));
    // This text is longer than the first word and so contains it: the refused table hasn't emptied
    // the list.
    EXPECT_FALSE(store.CheckWordFilter("x" + words)) << "the words from before";
    EXPECT_FALSE(runtime.Quitting()) << "left to whoever shows the alert";
}

TEST_F(TableStore, ATextMayBeginWithAByteOrderMark) {
    // The literal is split because a and b are hexadecimal digits and would otherwise be taken
    // into the escape before them.
    EXPECT_EQ(TableManager::LoadTextAsset("", TableAsset("\xEF\xBB\xBF"
                                                         "ab")),
              "ab");
    // An incomplete mark isn't skipped; the broken sequence becomes one replacement character.
    EXPECT_EQ(TableManager::LoadTextAsset("", TableAsset("\xEF\xBB")), "\uFFFD");
    EXPECT_EQ(TableManager::LoadTextAsset("", TableAsset("")), "");
}

TEST_F(TableStore, ADamagedTableChangesNothing) {
    ASSERT_TRUE(Load("pcLvSetData", R"(<sets><set id="1"><row level="1" hp="10"/></set></sets>)"));
    // This text has each id once, but 1 repeats the set loaded before, since pcLvSetData adds to
    // the sets in the store. Set 2 comes first and still isn't kept: a table goes in whole or not
    // at all.
    EXPECT_FALSE(Load("pcLvSetData", R"(<sets><set id="2"/><set id="1"/></sets>)"));
    EXPECT_THAT(alerts, ElementsAre("pcLvSetData: repeated key 1"));
    EXPECT_EQ(store.LevelSetDict().size(), 1);

    // The asset has to be made before the setting changes, so that it is written with one key and
    // read with another.
    engine::TextAsset asset = TableAsset("<sets/>");
    engine::Settings::Current().Set("table_cipher_key", "AAAAAAAAAAAAAAAAAAAAAA==");
    EXPECT_FALSE(Load("pcLvSetData", asset));
    // Only the start is compared, as the rest depends on how the reading fails.
    EXPECT_THAT(alerts.back(), StartsWith("pcLvSetData: "));
    EXPECT_EQ(store.FindLevel(1, 1)->_hp, 10);

    store.failed = {};
    EXPECT_FALSE(Load("World", "no world"));
    EXPECT_TRUE(runtime.Quitting()) << "nobody else takes care";
}

TEST_F(TableStore, PackedLevelsReplaceTheOthers) {
    ASSERT_TRUE(Load("pcObjLvSetData", R"(<sets><set id="1"><row level="1"/></set></sets>)"));
    const auto sets = LevelDescriptor::Parse(R"(<sets><set id="2"><row level="1"/></set></sets>)");
    // levelSets takes the place of the whole dictionary, including the sets that another table
    // brought.
    ASSERT_TRUE(Load("levelSets", LevelDescriptor::Save(sets)));
    EXPECT_FALSE(store.LevelSetDict().Has(1));
    EXPECT_TRUE(store.LevelSetDict().Has(2));
}

TEST_F(TableStore, KnowsItsTables) {
    // The progress in TableLoaderTest relies on this number: two steps for each table make 108.
    EXPECT_EQ(TableManager::TableNames().size(), 54);
    // An unknown name is refused with a line in the log, but raises no alert, unlike a damaged
    // table.
    EXPECT_FALSE(Load("pcSkills", "<skills/>"));
    EXPECT_TRUE(log.Has(Level::Error, "unknown table found!! name=pcSkills"));
    EXPECT_THAT(alerts, IsEmpty());
}

TEST_F(TableStore, ReadsExperienceTables) {
    ASSERT_TRUE(Load("pcExpSetData", R"(<data><expSets><row level="1"/><row level="2" exp="150"/></expSets></data>)"));
    // A row without exp counts as 0, whereas a table without the expSets element is refused.
    EXPECT_EQ(store.ExpSets(), (OrderedMap<int, int>{{1, 0}, {2, 150}}));
    EXPECT_FALSE(Load("pcExpSetData", "<data/>"));
    EXPECT_THAT(alerts.back(), HasSubstr("expSets"));
}

TEST_F(TableStore, PlayersMayNotWriteFilteredWords) {
    EXPECT_TRUE(store.CheckWordFilter("slab")) << "there is no list yet";
    // Each line is one entry, with its spaces but without the carriage return, or slab would pass.
    // Entries are also found inside words, but the case has to match, so SLAB passes. The comma
    // keeps "fen, troll" from matching.
    ASSERT_TRUE(Load("wordFilter", "ab\r\nfen troll"));
    EXPECT_FALSE(store.CheckWordFilter("slab"));
    EXPECT_TRUE(store.CheckWordFilter("SLAB, fen, troll"));
    EXPECT_FALSE(store.CheckWordFilter("a fen troll"));
    // An empty entry would be found in every text, so the line feed at the end must not create
    // one.
    ASSERT_TRUE(Load("wordFilter", "ab\n"));
    EXPECT_TRUE(store.CheckWordFilter("SLAB")) << "the list may end with a line feed";
    EXPECT_FALSE(store.CheckWordFilter("slab"));
}

// Look-ups

TEST_F(TableStore, FindsTheNearestLevel) {
    ASSERT_TRUE(Load("pcLvSetData", R"(<sets>
        <set id="1"><row level="1"/><row level="9"/><row level="5"/></set>
        <set id="2"><row level="8"/><row level="4"/></set>
        <set id="3"/></sets>)"));
    const auto level = [this](int set, int wanted) {
        // The smallest difference wins: for 6, the rows 5 and 9 are 1 and 3 away, which gives 5.
        // In set 2 both rows are 2 away, and their order decides. An empty or unknown set gives
        // null, turned into -1 here.
        const LevelDescriptor* row = store.FindLevel(set, wanted);
        return row ? row->_level : -1;
    };
    EXPECT_EQ(level(1, 9), 9);
    EXPECT_EQ(level(1, 6), 5);
    EXPECT_EQ(level(1, 1000), 9);
    EXPECT_EQ(level(2, 6), 8) << "both are as near: the first one";
    EXPECT_EQ(level(3, 6), -1);
    EXPECT_EQ(level(4, 6), -1);
}

TEST_F(TableStore, ItemsStandInTheTableOfTheirType) {
    ASSERT_TRUE(Load("usableItem",
                     PackedAsset<UsableItemDescriptor>(
                         R"(<items><item id="7" type="KEY" keyCategory="3"/><item id="8" type="KEY" keyCategory="1"/>
                  <item id="9" type="USE"/></items>)")));
    // Id 7 is in both tables, so the item found shows which table a type leads to.
    ASSERT_TRUE(Load("consumableItem", PackedAsset<ConsumableItemDescriptor>(R"(<items><item id="7"/></items>)")));
    using enum ItemDescriptor::ItemType;
    for (const auto type : {USE, SKILL, KEY, RECIPE, QUEST})
        EXPECT_EQ(store.FindItem(type, 7), store.FindUsableItem(7));
    for (const auto type : {UNKNOWN, CLASS, MATERIAL, EQRATIO, ETC})
        EXPECT_EQ(store.FindItem(type, 7), store.FindConsumableItem(7));
    for (const auto type : {EQUIPPABLE, SPINEL, AVATAR}) EXPECT_EQ(store.FindItem(type, 7), nullptr);

    // The numbers are key categories. Item 7 comes first although its category is 3 and that of
    // item 8 is 1, so the order of the categories asked for doesn't matter.
    EXPECT_THAT(store.FindUsableItem({1, 3}), ElementsAre(7, 8));
    // The vector is spelled out because bare braces would also fit the look-up by a single id.
    EXPECT_THAT(store.FindUsableItem(std::vector<int>()), IsEmpty());
}

TEST_F(TableStore, SkillsOfASetStandApart) {
    constexpr std::string_view skill = R"( rarity="COMMON"><skillAreas/><targeting/></skill>)";
    const std::string single = "<skills><skill id=\"1\" setId=\"10\"" + std::string(skill) +
                               "<skill id=\"2\" setId=\"20\"" + std::string(skill) + "</skills>";
    // Skill 2 now exists twice, on its own and within set 5. The second argument of FindSkill
    // keeps the two apart, and neither look-up falls back on the other.
    const std::string sets = "<sets><set setId=\"5\"><skill id=\"2\"" + std::string(skill) + "</set></sets>";
    ASSERT_TRUE(Load("pcSkillData", single));
    ASSERT_TRUE(Load("monsterSkillData", sets));
    ASSERT_TRUE(Load("pcSkillLvSetData", R"(<sets><set id="10"><row level="3" skillId="1"/></set></sets>)"));

    ASSERT_NE(store.FindSkill(1), nullptr);
    EXPECT_EQ(store.FindSkill(1, 5), nullptr);
    ASSERT_NE(store.FindSkill(2, 5), nullptr);
    EXPECT_NE(store.FindSkill(2, 5), store.FindSkill(2));
    EXPECT_EQ(store.FindSkill(2, 6), nullptr);
    EXPECT_EQ(store.FindSkill(0), nullptr);
    // Skill 1 has setId 10, where a row gives it level 3. No levels are loaded for setId 20, so
    // skill 2 counts as level 1.
    EXPECT_EQ(store.FindPcSkillLevel(*store.FindSkill(1)), 3);
    EXPECT_EQ(store.FindPcSkillLevel(*store.FindSkill(2)), 1);
}

TEST_F(TableStore, AMonsterGoesBeforeAHeroWithItsId) {
    ASSERT_TRUE(Load("pcData", PackedAsset<PlayerDescriptor>(
                                   R"(<pcs><pc id="1" name="A" prefab="a"/><pc id="2" name="B" prefab="b"/></pcs>)")));
    ASSERT_TRUE(Load("pcObj", R"(<monsters><monster id="2" name="C" prefab="c"/></monsters>)"));
    EXPECT_EQ(store.FindUnit(1)->_name, "A");
    EXPECT_EQ(store.FindUnit(2)->_name, "C");
    EXPECT_EQ(store.FindUnit(3), nullptr);
}

TEST_F(TableStore, NewEquipmentGetsPassivesOfDifferentKinds) {
    ASSERT_TRUE(Load(
        "passiveData",
        PackedAsset<PassiveDescriptor>(
            R"(<passives><passive id="1" kind="1"/><passive id="2" kind="2"/><passive id="3" kind="2"/></passives>)")));
    ASSERT_TRUE(Load(
        "equipOptionData",
        PackedAsset<EquipOptionDescriptor>(
            R"(<options><option id="1" prob="1" passiveId="0,1,2,3,99"/><option id="2" prob="-1" passiveId="1"/></options>)")));
    std::vector<const PassiveDescriptor*> passives;
    // Option 2 has a prob of -1 and adds nothing, while option 1 below has 1.
    store.GetRandomEquipOptions(2, passives);
    EXPECT_THAT(passives, IsEmpty());

    // The calls share one vector, so that a kind already in it isn't added again. Ids 0 and 99
    // name no passive, and 2 and 3 are of the same kind. Three calls therefore end with two
    // passives, whose kinds add up to 1 + 2 = 3 whichever are drawn.
    for (int i = 0; i < 3; ++i) store.GetRandomEquipOptions(1, passives);
    ASSERT_EQ(passives.size(), 2);
    EXPECT_EQ(passives[0]->_kind + passives[1]->_kind, 3);
    EXPECT_TRUE(log.Has(Level::Error, "newPassiveId is 0"));

    store.GetRandomEquipOptions(3, passives);
    EXPECT_EQ(store.FindEquipOption(3), nullptr);
    EXPECT_TRUE(log.Has(Level::Error, "optionDesc is null! optionPassiveId=3"));
    EXPECT_TRUE(log.Has(Level::Error, "optionDataDesc is null! optionId=3"));
}

TEST_F(TableStore, FindsGuidesAndPresets) {
    ASSERT_TRUE(Load("guideData", R"(<guides><guide name="a" dungeonId="1" levelId="2" floorId="3" class="FIGHTER"/>
        <guide name="b" dungeonId="1" levelId="2" floorId="3" class="ARCHER"/>
        <guide name="c" dungeonId="1" levelId="2" floorId="5"/></guides>)"));
    // The last argument is the class: 0 finds the guide for FIGHTER and 2 the one for ARCHER. A
    // guide without a class fits as well, but the floor has to match.
    EXPECT_EQ(store.FindGuide(1, 2, 5, 99, 2)->_name, "c") << "it is for everybody";
    EXPECT_EQ(store.FindGuide(1, 2, 3, 99, 0)->_name, "a");
    EXPECT_EQ(store.FindGuide(1, 2, 3, 99, 2)->_name, "b");
    EXPECT_EQ(store.FindGuide(1, 2, 4, 99, 0), nullptr);

    ASSERT_TRUE(Load("presetData", R"(<presets><p name="Chest"><d preset="2" name="IceChest"/></p></presets>)"));
    EXPECT_EQ(store.GetPresetName("Chest", 2), "IceChest");
    // The name itself comes back when there is no replacement, whether the preset number or the
    // whole entry is missing.
    EXPECT_EQ(store.GetPresetName("Chest", 1), "Chest");
    EXPECT_EQ(store.GetPresetName("Barrel", 2), "Barrel");
}

TEST_F(TableStore, EffectsAreWholeOnceTheyAreFound) {
    ASSERT_TRUE(Load("effect", R"(<effects><effect id="7" name="Blood"/></effects>)"));
    // FindEffect completes the effect before handing it out; straight after
    // EffectDescriptor::Parse the name would still be empty.
    EXPECT_EQ(store.FindEffect(7)->_name, "Blood");
    EXPECT_EQ(store.FindEffect(7), store.FindEffect(7));
}

// What isn't there

TEST_F(TableStore, AnEmptyStoreFindsNothing) {
    // A look-up of a single record answers with null and one of several with an empty list, so
    // callers have to check. InitData can be read even without its table and then holds no gold.
    EXPECT_EQ(store.FindUnit(1), nullptr);
    EXPECT_EQ(store.FindQuestBoardInfo(1001, 1), nullptr);
    EXPECT_THAT(store.PickupBlackMarketItems(1001), IsEmpty());
    EXPECT_EQ(store.InitData()._gold, 0);
    std::string dataName;
    // When the check fails, it writes the name of a table that is missing into its argument.
    EXPECT_FALSE(store.CheckDataValidation(dataName));
    EXPECT_EQ(dataName, "pcData");
}

}  // namespace table_store_test
