/*
 * Checks how WorldDescriptor reads dungeons with their levels and floors, and that packing keeps
 * them. Helpers wrap a piece of XML in the elements around it, so that a test shows just what
 * matters. Reading a world also links its regular levels into a chain, by id and by pointer, and
 * loading a packed world has to build these links again. Questions about floor numbers and the
 * next floor go to the level, which knows the order of its floors.
 */
#include <gmock/gmock.h>

#include "core/ResourceManager.h"
#include "data/world/WorldDescriptor.h"
#include "engine/files/Bundle.h"
#include "support/Files.h"
#include "support/FreshWorld.h"
#include "support/Records.h"
#include "support/Tables.h"

namespace dungeon_test {

using testing::ElementsAre;

class Dungeons : public FreshWorld {
protected:
    static WorldDescriptor Read(const std::string& groups) {
        return WorldDescriptor::Parse(R"(<World><Dungeon id="1101">)" + groups + "</Dungeon></World>");
    }
    static DungeonLevelDescriptor ReadLevel(const std::string& children, const std::string& attributes = "") {
        const auto document = engine::ParseXml("<level " + attributes + ">" + children + "</level>");
        return DungeonLevelDescriptor(document->document_element());
    }
    // The floor gets its id from the caller and not from the element, because one element can
    // stand for several floors.
    static DungeonFloorDescriptor ReadFloor(const std::string& children, const std::string& attributes = "") {
        const auto document = engine::ParseXml("<Floor " + attributes + ">" + children + "</Floor>");
        return DungeonFloorDescriptor(1, document->document_element());
    }
};

// Expects 10, 20 and 30 to be linked in this order, with -1 at both ends. Level 15 has a condition
// and stands outside, so its neighbours pass over it.
void ExpectChain(const WorldDescriptor& world) {
    struct Case {
        int id, previous, next;
    };
    const auto& levels = world._dungeons.Find(1101)->_levelDict;
    for (const auto& [id, previous, next] : {Case{10, -1, 20}, {15, -1, -1}, {20, 10, 30}, {30, 20, -1}}) {
        const DungeonLevelDescriptor& level = *levels.Find(id);
        EXPECT_EQ(level._prevLevelId, previous) << id;
        EXPECT_EQ(level._nextLevelId, next) << id;
        // Looking up -1 finds no level, so the ends must hold null pointers. The others must point
        // into the map of this very world, not into the one it was copied or loaded from.
        EXPECT_EQ(level._prevLevel, levels.Find(previous)) << id;
        EXPECT_EQ(level._nextLevel, levels.Find(next)) << id;
    }
}

TEST_F(Dungeons, RegularLevelsFormAChain) {
    // The chain goes on across the border of two groups, from 10 to 20.
    WorldDescriptor world = Read(R"(<group><level id="10"/><level id="15"><Condition questId="7"/></level></group>
                                    <group><level id="20"/><level id="30"/></group>)");
    ExpectChain(world);
    BinaryWriter writer;
    world.Save(writer);
    BinaryReader reader(writer.Bytes());
    WorldDescriptor again;
    again.Load(reader);
    ExpectChain(again);
}

TEST_F(Dungeons, LevelsMayStandInATableOfTheirOwn) {
    // The bundle has to be registered before the world is read, since the levels are fetched
    // during parsing.
    ResourceManager::Instance().RegisterAssetBundle(
        engine::Bundle::Open("tables", Tar({{"assets/assetbundle/root/table/export/mine.bytes",
                                             TableAsset(R"(<t><level id="15"><Condition questId="7"/></level>
                                                           <level id="20"/></t>)")
                                                 .bytes}})));
    // Levels from the table "mine" replace those in the group, so 99 is dropped; it would
    // otherwise stand in the chain. For "none" the group's own level 30 is used.
    ExpectChain(Read(R"(<group><level id="10"/></group><group level_data="mine"><level id="99"/></group>
                        <group level_data="none"><level id="30"/></group>)"));
}

// A passage floor adds nothing to the count and has the number of the regular floor before it: 11
// comes first and has 0, 12 follows floor 1 and has 1. The next floor is always a regular one, so
// floor 1 leads to 2 and passes over 12.
TEST_F(Dungeons, PassageFloorsAreNotCounted) {
    const DungeonLevelDescriptor level = ReadLevel(
        R"(<Floor id="11" passageLevel="1"/><Floor id="1"/><Floor id="12" passageLevel="2"/><Floor id="2"/>)");
    EXPECT_EQ(level.FloorCount(), 2);
    EXPECT_EQ(level.FindFloor(0), level.FindFloor(11)) << "the first, whatever it is";
    EXPECT_EQ(level.FindFloor(3), nullptr);
    struct Case {
        int id, number, next;
        bool last;
    };
    for (const auto& [id, number, next, last] :
         {Case{11, 0, 1, false}, {1, 1, 2, false}, {12, 1, 2, false}, {2, 2, 0, true}}) {
        const DungeonFloorDescriptor* floor = level.FindFloor(id);
        EXPECT_EQ(level.GetFloorNumber(floor), number) << id;
        EXPECT_EQ(level.IsLastFloor(floor), last) << id;
        // Here 0 stands for no next floor. It can't be passed to FindFloor, which would answer
        // with the first floor.
        EXPECT_EQ(level.FindNextFloor(floor), next ? level.FindFloor(next) : nullptr) << id;
    }
    // Both calls accept a null floor, so a caller can pass on what FindFloor returned without
    // checking it.
    EXPECT_EQ(level.GetFloorNumber(nullptr), 0);
    EXPECT_EQ(level.FindNextFloor(nullptr), nullptr);
}

TEST_F(Dungeons, AFloorElementStandsForEachOfItsIds) {
    const auto ids = [](const DungeonLevelDescriptor& level) {
        std::vector<int> list;
        for (const auto& floor : level._floors) list.push_back(floor._id);
        return list;
    };
    // A floor without an id, or with just a word for it, is left out quietly.
    EXPECT_THAT(ids(ReadLevel(R"(<Floor id="3;4" level="9"/><Floor/><Floor id="x"/><Floor id="5"/>)")),
                ElementsAre(3, 4, 5));
    // A word in a list that began with a number is an error, in contrast to the single word above.
    EXPECT_THROW(ReadLevel(R"(<Floor id="3;x"/>)"), DataError);
}

TEST_F(Dungeons, LightKeepsWhatIsNoColour) {
    const auto level =
        ReadLevel("", R"(fog_color="10;20;30" light_color="1,2" fog_type="Linear" effect_type="global")");
    EXPECT_EQ(level._fogColor, (Color32{10, 20, 30, 255}));
    // Two numbers make no colour, so the default stays. Three numbers in the wrong range are an
    // error instead, as 256 shows below. The alpha is 255 when it isn't given.
    EXPECT_EQ(level._dirLightColor, (Color32{32, 22, 16, 255}));
    EXPECT_EQ(level._fogType, engine::FogMode::Linear);
    EXPECT_THROW(ReadLevel("", R"(fog_color="1,2,256")"), DataError);
}

TEST_F(Dungeons, FixedFloorsStartWithTheTopRow) {
    // Spaces, line breaks and semicolons all separate numbers.
    const DungeonFloorDescriptor floor = ReadFloor("<Blocks>1 2\n3;4</Blocks>", R"(width="2" height="2")");
    EXPECT_TRUE(floor.IsFixedStage());
    EXPECT_THAT(floor._blocks.Cells(), ElementsAre(3, 4, 1, 2)) << "the lower row first";
    EXPECT_FALSE(ReadFloor("<Props/>").IsFixedStage());
    // The size is 6 by 6 when none is given, and an empty element leaves 36 zeros. Any other
    // number of values, such as the 3 below, is a DataError, which is stricter than the grids of a
    // block.
    EXPECT_EQ(ReadFloor("<Blocks/>")._blocks, Grid<int>(6, 6));
    EXPECT_THROW(ReadFloor("<Blocks>1 2 3</Blocks>"), DataError);
}

TEST_F(Dungeons, BlocksArePlacedOnceUnlessTheySayOtherwise) {
    const DungeonFloorDescriptor floor = ReadFloor(
        R"(<Room/><Room prob="1;0.5" doorCategory="1,2"><platformingSettings score="7"/></Room><Road id="1"/><Road id="2"/>)");
    ASSERT_EQ(floor._rooms.size(), 2u);
    // Without prob there is one probability of 1. A list such as "1;0.5" has one entry for each
    // placing, so its second is made with 0.5.
    EXPECT_THAT(floor._rooms[0]._probs, ElementsAre(1));
    EXPECT_THAT(floor._rooms[1]._probs, ElementsAre(1, 0.5f));
    EXPECT_THAT(floor._rooms[1]._doorCategory, ElementsAre(1, 2));
    EXPECT_EQ(floor._rooms[1].GetPlatforming(0)->_score, 7);
    // Past the last platformingSettings there is null, so callers have to check the result.
    EXPECT_EQ(floor._rooms[1].GetPlatforming(1), nullptr);
    // A floor keeps one road, and the last element wins. Rooms are collected instead.
    EXPECT_EQ(floor._road->_id, 2);
}

TEST_F(Dungeons, RepeatedIdsAreDataErrors) {
    // The ids of levels must be unique in the whole dungeon and not just within a group, because
    // they share one map.
    EXPECT_THROW(Read(R"(<group><level id="1"/></group><group><level id="1"/></group>)"), DataError);
    EXPECT_THROW(WorldDescriptor::Parse(R"(<World><Dungeon id="1"/><Dungeon id="1"/></World>)"), DataError);
}

// Every field with a value of its own.
TEST_F(Dungeons, KeepEverythingWhenPacked) {
    // A field that is forgotten in packing can only show if its value here differs from the
    // default, and two swapped fields only if their values differ. Keep to that when adding an
    // attribute.
    ExpectRoundTrip<WorldDescriptor>(R"(<World>
  <Town id="1001" name="TOWN" sprite="town" x="1" y="2" width="3" height="4">
    <Shop id="1001011" name="SMITH" ambient_sound="anvil" sprite="smithy" x="5" y="6" width="7" height="8" npc="smith"
          sub_npc="wife" bg="Texture/Smithy" tween_min="0.2" tween_max="0.8" tween_duration="1.5" tutorialIds="3;4"/>
  </Town>
  <Dungeon id="1101" type="SURVIVAL" enable="false" enable_level="true" class="WIZARD" name="MINE" sprite="mine" x="9"
           y="10" width="11" height="12" maps="mine_map" progress_mode="true" bgm="Mine" preset="3" texture="moss"
           default_block_id="13" expand="true" block_template="old">
    <levels>
      <level id="10" name="SHAFT" des="14" mode="BOSSRUN" open_level="15" offset_x="-16" offset_y="17"
             ambient_light_color="1,2,3" light_color="4,5,6" light_intensity="0.5" point_light_color="7,8,9"
             point_light_intensity="0.25" fog="true" fog_type="Linear" fog_color="10,11,12" fog_density="0.1"
             fog_start="0.2" fog_end="0.3" fog_background="true" dungeon_mask="false" effect="Dust"
             effect_type="LOCAL_ROOM_AND_INTERSECTION" skybox="Night" genType="RANDOM">
        <Condition questId="18" objectId="19;20" replaceLevelId="21"/>
        <BossInfo><boss id="22" bossName="GOLEM" icon="golem" type="2"/></BossInfo>
        <treasureInfo><list treasure="23;24"/><list treasure="25"/></treasureInfo>
        <Floor id="1" width="2" height="1" level="26" prop_id="27" unit_id="28" treasure_id="29" gimmick_id="30"
               passage="31;32" passageLevel="1" genType="LINEAR">
          <Road id="33" block_id="34" prob="0.5" isBoss="true" doorCategory="35,36" doorType="ARTIFACT" bossInfoId="22"
                prevRoomId="37">
            <platformingSettings propInitId="38" unitInitId="39" treasureInitId="40" gimmickInitId="41" waitTurn="42"
                                 score="43"><set setId="44" prob="0.75"/></platformingSettings>
          </Road>
          <EndRoad id="45"/><Room id="46"/><Blocks>1 2</Blocks><Props>3 4</Props><Units>5 6</Units>
          <Treasures>7 8</Treasures><Gimmicks>9 10</Gimmicks>
        </Floor>
      </level>
      <level id="20"/>
    </levels>
  </Dungeon>
</World>)");
}

}  // namespace dungeon_test
