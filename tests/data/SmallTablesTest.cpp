/*
 * Parses short XML texts with the descriptors of several small tables and checks the fields, the
 * defaults of absent attributes and the treatment of repeated keys. Each test stands alone: it
 * parses a text and compares the records it finds by their keys. The fixture adds nothing of its
 * own to FreshWorld.
 */
#include <gmock/gmock.h>

#include "core/DataError.h"
#include "core/GlobalConfiguration.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/SoundDescriptor.h"
#include "data/economy/GuideDescriptor.h"
#include "data/economy/MonsterPageDescriptor.h"
#include "data/economy/PresetDescriptor.h"
#include "data/economy/RankingRewardDescriptor.h"
#include "data/economy/TestSetDescriptor.h"
#include "data/economy/TutorialDescriptor.h"
#include "support/FreshWorld.h"

namespace small_tables_test {

using testing::ElementsAre;

class SmallTables : public FreshWorld {};

TEST_F(SmallTables, AnEffectIsReadWhenItIsNeeded) {
    auto effects = EffectDescriptor::Parse("<e><e id='32' name='Revive' adjustY='TOP' soundId='4'/><e id='33'/></e>");
    EffectDescriptor& effect = *effects.Find(32);
    // Parse enters the effect under its id, but the name stays empty until LazyParse fills it in.
    // A second call has to leave the result as it is.
    EXPECT_EQ(effect._name, "");
    effect.LazyParse();
    effect.LazyParse();
    EXPECT_EQ(effect._name, "Revive");
    EXPECT_EQ(effect._adjustY, EffectDescriptor::AdjustHeightType::TOP);
    EXPECT_EQ(effect._childType, EffectDescriptor::EffectChildType::GLOBAL);
}

TEST_F(SmallTables, ATutorialHasAPictureForKoreans) {
    const auto pages = TutorialDescriptor::Parse(R"(<t><page id="1" image="A" kr="B"><figure prefab="Cat" x="9"/></page>
                                                       <page id="2" image="A"/></t>)");
    EXPECT_EQ(pages.Find(1)->_spines.at(0)._x, 9);
    // The localization is global rather than an argument of Image(), so the same page changes its
    // picture with it. A page without kr keeps its ordinary picture in Korean too.
    GlobalConfiguration::SetLocalization("Korean");
    EXPECT_EQ(pages.Find(1)->Image(), "B");
    EXPECT_EQ(pages.Find(2)->Image(), "A");
    GlobalConfiguration::SetLocalization("English");
    EXPECT_EQ(pages.Find(1)->Image(), "A");
}

TEST_F(SmallTables, ATestSetHasSkillsAndItems) {
    const auto sets = TestSetDescriptor::Parse(R"(<sets><set id="1" lv="30" clearQuest="1001">
        <skills><s id="11"/><s id="12"/></skills><equips><e id="21"/></equips></set></sets>)");
    const TestSetDescriptor& set = *sets.Find(1);
    EXPECT_EQ(set._level, 30);
    // The text has no attribute for this, so it stays 0.
    EXPECT_EQ(set._skillLevel, 0);
    EXPECT_THAT(set._skills, ElementsAre(11, 12));
    EXPECT_THAT(set._items, ElementsAre(21));
}

TEST_F(SmallTables, APresetNamesOtherTemplates) {
    const auto presets = PresetDescriptor::Parse("<p><p name='Tree'><a preset='2' name='Palm'/></p></p>");
    EXPECT_EQ(*presets.Find("Tree")->_presetDict.Find(2), "Palm");
    // The preset number is the key within one name, so 2 may stand there only once.
    EXPECT_THROW(PresetDescriptor::Parse("<p><p name='Tree'><a preset='2'/><a preset='2'/></p></p>"), DataError);
}

TEST_F(SmallTables, OnlyListsHoldARecordTwice) {
    // The rows carry id, name and min together so that one text can serve all eight parsers. Five
    // tables are keyed and refuse the second row; the last three are lists and keep both.
    const char* twice = "<t><r id='1' name='a' min='1'/><r id='1' name='a' min='1'/></t>";
    EXPECT_THROW(EffectDescriptor::Parse(twice), DataError);
    EXPECT_THROW(SoundDescriptor::Parse(twice), DataError);
    EXPECT_THROW(TutorialDescriptor::Parse(twice), DataError);
    EXPECT_THROW(TestSetDescriptor::Parse(twice), DataError);
    EXPECT_THROW(PresetDescriptor::Parse(twice), DataError);
    EXPECT_EQ(GuideDescriptor::Parse(twice).size(), 2u);
    EXPECT_EQ(MonsterPageDescriptor::Parse(twice).size(), 2u);
    EXPECT_EQ(RankingRewardDescriptor::Parse(twice).size(), 2u);
}

}  // namespace small_tables_test
