/*
 * Checks how rooms are read from XML and how their random choices fall. Read builds one room from
 * the children a test gives it, and the settings draw a set or add a drawn category to a start
 * number. Exact draws are checked by seeding Well512, noting its numbers and seeding it again
 * before the call.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "core/Well512.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "data/world/PlatformingDescriptor.h"
#include "engine/base/Log.h"
#include "support/Records.h"

namespace platforming_test {

using engine::log::Level;
using testing::ElementsAre;

PlatformingDescriptor Read(const std::string& children) {
    // The parsed table is a temporary, so the room has to be returned by value.
    return PlatformingDescriptor::Parse(R"(<t><room setId="1">)" + children + "</room></t>").Get(1);
}

TEST(RoomChallenges, AreDrawnByWeight) {
    Well512::Seed(7);
    // The nearest float under the roll shows whether a chance equal to the roll is enough.
    const float roll = Well512::Next01(), second = Well512::Next01(), below = std::nextafter(roll, 0.f);
    PlatformingSettingsDescriptor settings;
    settings._sets.resize(2);
    settings._sets[0]._id = 5;
    settings._sets[1]._id = 6;
    struct Case {
        float first, second;
        int drawn;
    };
    // The first set whose chance reaches the roll wins. Equality is enough, and 0 comes back when
    // the chances fall short, as in the fourth case.
    for (const auto& [firstProb, secondProb, drawn] :
         {Case{roll, 1, 5}, {below, 1, 6}, {0, roll, 6}, {0, below, 0}, {1, 1, 5}}) {
        settings._sets[0]._prob = firstProb;
        settings._sets[1]._prob = secondProb;
        Well512::Seed(7);
        EXPECT_EQ(settings.PickRandomSetId(), drawn) << firstProb << " and " << secondProb << " for " << roll;
        EXPECT_EQ(Well512::Next01(), second) << "one draw each time";
    }
}

TEST(RoomChallenges, CountTheirCategoriesFromTheSettings) {
    const PlatformingDescriptor room = Read(R"(<propTemplate><a category_id="1" prob="1"/></propTemplate>
        <unitTemplate><a category_id="2" prob="1"/></unitTemplate>
        <treasureTemplate><a category_id="3" prob="1"/></treasureTemplate>)");
    PlatformingSettingsDescriptor settings;
    settings._propInitId = 10;
    settings._unitInitId = 20;
    settings._treasureInitId = 30;
    settings._gimmickInitId = 40;
    // Each result is the start number plus the drawn category, such as 10 + 1 = 11; without a
    // template 0 is added.
    EXPECT_EQ(settings.GetPropCategoryId(room), 11);
    EXPECT_EQ(settings.GetUnitCategoryId(room), 22);
    EXPECT_EQ(settings.GetTreasureCategoryId(room), 33);
    EXPECT_EQ(settings.GetGimmickCategoryId(room), 40) << "nothing is drawn";
}

TEST(RoomChallenges, ABonusMovesChancesToOneTreasure) {
    const PlatformingDescriptor room = Read(R"(<spawnTreasure><s adjProbId="7">
        <e category_id="7" prob="0.25"/><e category_id="8" prob="0.75"/></s></spawnTreasure>)");
    const SpawnDescriptor& spawn = room.GetSpawnList(SpawnDescriptor::Type::TREASURE)->at(0);
    // Reseeding makes both counts repeatable and leaves the bonus as the only difference. Of 1000
    // draws at 0.25 about 250 are expected, with a standard deviation near 14, so a margin of 50
    // is wide.
    const auto crystals = [&](float bonus) {
        int count = 0;
        Well512::Seed(1);
        for (int i = 0; i < 1000; ++i) count += spawn.PickRandomSpawn(bonus)->_categoryId == 7;
        return count;
    };
    engine::log::Capture log;
    EXPECT_NEAR(crystals(1), 250, 50);
    EXPECT_TRUE(log.Lines().empty());
    // A bonus of 1.5 moves 0.5 from category 8 to category 7, the one that adjProbId names; the
    // sum stays 1.
    EXPECT_NEAR(crystals(1.5), 750, 50);
    EXPECT_TRUE(log.Has(Level::Info, "crystal treasure box prob is adjusted. 0.25 -> 0.75"));
    EXPECT_TRUE(log.Has(Level::Info, "normal treasure box prob is adjusted. 0.75 -> 0.25"));
}

TEST(RoomChallenges, CanBeClearedWhenTheySaySo) {
    struct Case {
        const char* children;
        int turns;
        std::size_t conditions;
        bool clearable;
    };
    constexpr int none = PlatformingDescriptor::NO_TURN_LIMIT;
    // No element means no conditions and a turn of 0. An element without children still gives one
    // default condition, and a missing turn counts like -1, as no limit.
    for (const auto& [children, turns, conditions, clearable] :
         {Case{"", 0, 0, false},
          {"<clearConditions/>", none, 1, true},
          {"<clearConditions turn='5'/>", 5, 1, true},
          {"<clearConditions turn='-1'><c/><c/></clearConditions>", none, 2, true}}) {
        const PlatformingDescriptor room = Read(children);
        EXPECT_EQ(room._clearConditionTurn, turns) << children;
        EXPECT_EQ(room._clearConditions.size(), conditions) << children;
        EXPECT_EQ(room.HasClearCondition(), clearable) << children;
    }
    const auto typeOf = [](const std::string& conditions) {
        return Read("<clearConditions>" + conditions + "</clearConditions>")._clearConditions.at(0)._clearType;
    };
    using enum ClearConditionDescriptor::ClearType;
    EXPECT_EQ(typeOf(""), SAVEME);
    EXPECT_EQ(typeOf("<c/>"), SAVEME);
    EXPECT_EQ(typeOf("<c type='KILLACTOR'/>"), KILLACTOR);
    // An unknown type is not treated like a missing one: it becomes SAVEPROP, not SAVEME.
    EXPECT_EQ(typeOf("<c type='NOPE'/>"), SAVEPROP);
    // A list with something that is not a number is refused with an exception.
    EXPECT_THROW(Read("<clearConditions tipdesc='1;x'/>"), DataError);
}

TEST(RoomChallenges, KeepEverythingWhenPacked) {
    // A new field is covered only when this text gives it something other than its default, since
    // a default would survive being dropped.
    ExpectRoundTrip<PlatformingDescriptor>(R"(<room setId="1" skippable="true">
  <propTemplate><a category_id="2" prob="0.1"/></propTemplate>
  <unitTemplate><a category_id="3" prob="0.2"/></unitTemplate>
  <treasureTemplate><a category_id="4" prob="0.3"/></treasureTemplate>
  <gimmickTemplate><a category_id="5" prob="0.4"/></gimmickTemplate>
  <spawnTreasure><s id="6" spawnCondition="51"/></spawnTreasure>
  <spawnUnit>
    <s id="7" prob="0.5" spawnCondition="3" value="8" spawnTurn="9" blocking="true" repeat="10" limit="11" nextId="12"
       adjProbId="13"><e category_id="14" prob="0.6"/></s>
  </spawnUnit>
  <clearConditions turn="15" score="16" tipdesc="17;18" die="true" reset="true" desc="19">
    <c type="KILLACTOR" method="1" value="20"/>
  </clearConditions>
</room>)");
}

}  // namespace platforming_test
