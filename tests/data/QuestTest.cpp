/*
 * Checks quests, their triggers and the quest board. Whole records go through ExpectRoundTrip,
 * while small ones are built directly from an element. The board finds the band for a player's
 * level; a band holds slots, and a slot draws one quest by weight.
 */
#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/economy/EventQuestTriggerDescriptor.h"
#include "data/economy/QuestBoardDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Records.h"

namespace data_quest_test {

using testing::ElementsAre;

class Quests : public FreshWorld {};

XmlDocument Xml(const char* text) { return engine::ParseXml(text); }

TEST_F(Quests, ArePackedWithTheirObjectives) {
    const auto quest = ExpectRoundTrip<QuestDescriptor>(R"(
        <quest id="1040" name="The mill" type="MAIN" level="4" rarity="RARE" category="2" prevQuest="1001;1002"
               prevMethod="OR" repeat="true" class="ARCHER" spotEnable="1301" clearSpotDisable="true"><objectives>
          <first id="1" name="Go there" desNo="5" step="1" sceneId="1001" class="FIGHTER">
            <reward exp="10" gold="20" crystal="3"><item type="ETC" id="50001" count="4"/></reward>
            <condition type="ENTER_DUNGEON" townId="1001" shopId="1001011" dungeonId="1101" levelId="10" floorId="2"
                       roomId="7"/>
            <optionalCondition type="GET_ITEM" count="3" itemType="USE" itemId="9" gimCategoryId="2" monsterId="2101"
                               skillSetId="6" sceneId="1002"/></first>
          <second id="2" step="2" prevObjective="1" prevMethod="OR"/></objectives></quest>)");
    ASSERT_EQ(quest._objectives.size(), 2u);
    // std::tie holds references, so first and second are the objectives inside quest, not copies.
    const auto& [first, second] = std::tie(quest._objectives[0], quest._objectives[1]);
    EXPECT_EQ(first._reward->_items.at(0)._count, 4);
    EXPECT_EQ(first._condition->_count, 1);
    EXPECT_EQ(first._optionalCondition->_type, QuestConditionType::GET_ITEM);
    // The second objective has none of these children, and all three stay empty, so they must be
    // tested before use.
    EXPECT_FALSE(second._reward || second._condition || second._optionalCondition);

    // There are no texts for them: the keys come back.
    EXPECT_EQ(quest.LocalizedName(), "quest_name_1040");
    // The key ends in the quest number and the objective's number in two digits: 1040 and 2 give
    // 104002.
    EXPECT_EQ(second.LocalizedName(), "questObject_name_104002");
}

TEST_F(Quests, UnknownKindsAreTheUsualOnes) {
    // Names are matched by case, so main is not MAIN. Unknown names fall back to NONE for the type
    // and COMMON for the rarity.
    const QuestDescriptor quest(Xml("<quest id='1' type='main' rarity='GOLDEN'/>")->document_element());
    EXPECT_EQ(quest._type, QuestType::NONE);
    EXPECT_EQ(quest._rarity, ItemDescriptor::ItemRarity::COMMON);
    EXPECT_TRUE(quest._objectives.empty());
}

TEST_F(Quests, ATriggerNamesWhatItNeeds) {
    const auto triggers = EventQuestTriggerDescriptor::Parse(R"(<triggers>
        <trigger id="5" condition="CLEAR_ROOM" requiredEventSwitch="1;2" requiredQuestId="1001" roomId="3"/>
        <trigger id="4"/></triggers>)");
    // Triggers keep the order of the text, not of their numbers: 5 was written before 4.
    EXPECT_EQ(triggers.begin()->first, 5);
    EXPECT_EQ(triggers.Find(5)->_condition, QuestConditionType::CLEAR_ROOM);
    EXPECT_THAT(triggers.Find(5)->_requiredEventSwitches, ElementsAre(1, 2));
    EXPECT_EQ(triggers.Find(4)->_condition, QuestConditionType::NONE);
}

TEST_F(Quests, TheBoardOffersTheBandOfThePlayersLevel) {
    const auto board = ExpectRoundTrip<QuestBoardDescriptor>(R"(
        <board id="1001"><band playerLv="5"><slot id="1" count="2"><quest questId="11" prob="0.5"/></slot></band>
                         <band playerLv="10"/><band playerLv="20"/></board>)");
    // The band is the highest one that starts at or below the level: 19 is past 10 but short of
    // 20, so it gets 10. Below the first band there is no info, written here as 0.
    for (const auto& [level, band] : {std::pair{4, 0}, {5, 5}, {9, 5}, {10, 10}, {19, 10}, {20, 20}, {50, 20}}) {
        const QuestBoardInfoDescriptor* info = board.FindInfo(level);
        EXPECT_EQ(info ? info->_level : 0, band) << level;
    }
}

TEST_F(Quests, ASlotDrawsOnceForEachPick) {
    const QuestBoardSlotDescriptor slot(
        Xml("<slot><q questId='7' prob='0.2'/><q questId='8' prob='0.4'/></slot>")->document_element());
    for (int seed = 0; seed < 50; ++seed) {
        Well512::Seed(seed);
        const float roll = Well512::Next01();
        const auto next = Well512::Next();
        Well512::Seed(seed);
        // The chances add up: 7 is drawn up to 0.2 and 8 up to 0.2 + 0.4 = 0.6. A roll of 0.7
        // gives 0, yet still uses up one number.
        EXPECT_EQ(slot.PickQuestId(), roll <= 0.2f ? 7 : roll <= 0.6f ? 8 : 0) << roll;
        EXPECT_EQ(Well512::Next(), next);
    }
}

}  // namespace data_quest_test
