/*
 * Makes dungeon floors and checks them from two sides. The floors of the sample game are generated
 * with many seeds and held against rules: everything is within reach, ways meet, and the records
 * of the tables are used as often as they may be. Small tables written in the tests then pin down
 * exact layouts, block ids and log messages. Both go through Generate, which repeats failed
 * attempts, and read the result from Attr, the shape of each block as bits, and Grid, the block
 * ids. The random numbers come from the one Well512 stream, so a test that needs a certain floor
 * has to seed it first.
 */
#include "stage/map/MapGenerator.h"

#include <gmock/gmock.h>

#include <set>

#include "core/Well512.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "stage/map/BlockSide.h"
#include "stage/play/BlockClearState.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace map_generator_test {

using engine::log::Level;
using testing::ElementsAre;
using Shape = BlockPresetDescriptor;

// A floor from above, with the ways between its blocks: S start, E way down, P passage, R room, O road, o road with
// something of its own, + door.
std::string Picture(MapGenerator& map) {
    const Grid<int>& attr = map.Attr();
    // The order matters, because a shape is a set of bits: a start also has the bits of its ways.
    // The special kinds are asked for first, 0 means no block, and what remains is a road.
    const auto letter = [&](int x, int y) {
        const auto isHere = [x, y](const GridRoad& road) { return road.x == x && road.y == y; };
        if (attr(x, y) & Shape::START) return 'S';
        if (attr(x, y) & Shape::END) return 'E';
        if (attr(x, y) & Shape::PASSAGE) return 'P';
        if (attr(x, y) & Shape::ROOM) return 'R';
        if (attr(x, y) == 0) return ' ';
        return std::any_of(map.EndRoads().begin(), map.EndRoads().end(), isHere) ? 'o' : 'O';
    };
    // Draws the joint between a block and its neighbour, as seen from both: a door on either side
    // gives '+', otherwise a link on either side gives the line. A neighbour outside the grid
    // counts as empty.
    const auto way = [&](int x, int y, const BlockSide& side, char line) {
        const GridCell next = side.Neighbour({x, y});
        const int shape = attr(x, y), other = attr.Contains(next.x, next.y) ? attr(next.x, next.y) : 0;
        // Turning by 4 gives the opposite side, so this is the door bit with which the neighbour
        // faces back.
        const int backDoor = BlockSide::Of(RotateDirectionCW(side.direction, 4)).door;
        return shape & side.door || other & backDoor ? '+' : shape & side.link || other & side.back ? line : ' ';
    };
    std::string picture = "\n";
    // y grows upwards, so the highest row is written first, and the ways to the BOTTOM neighbour
    // go below their row.
    for (int y = map.Height() - 1; y >= 0; --y) {
        std::string blocks, ways;
        for (int x = 0; x < map.Width(); ++x) {
            // Appends two characters for each block, itself and the way to its right. The row of
            // ways keeps the same step of two, so a '|' stands right below its block.
            blocks += {letter(x, y), way(x, y, BlockSide::Of(Direction::RIGHT), '-')};
            ways += {way(x, y, BlockSide::Of(Direction::BOTTOM), '|'), ' '};
        }
        // Cuts the blanks at the end, so the expected pictures need none. In an empty row
        // find_last_not_of returns npos, and npos + 1 is 0, which leaves an empty line.
        picture += blocks.substr(0, blocks.find_last_not_of(' ') + 1) + '\n';
        if (y > 0) picture += ways.substr(0, ways.find_last_not_of(' ') + 1) + '\n';
    }
    return picture;
}

// The first attempt that succeeds. The game gives up after the 140th.
std::unique_ptr<MapGenerator> Generate(int dungeon, int level, int floor, int* attempts = nullptr) {
    for (int attempt = 1; attempt <= 140; ++attempt) {
        // Each attempt has a new generator, but the random stream runs on, so the next one takes
        // other turns. If all fail, the result is null and `attempts` keeps its value.
        auto map = std::make_unique<MapGenerator>();
        map->Setup(nullptr, dungeon, level, floor);
        if (!map->GenerateRandomMap()) continue;
        if (attempts) *attempts = attempt;
        return map;
    }
    return nullptr;
}

// The floors of the game.

class GeneratedFloors : public FreshWorld {
protected:
    // All blocks that can be reached from the start; not through the rooms that are left out.
    static std::set<std::pair<int, int>> Reachable(MapGenerator& map, const GridRoom* without = nullptr) {
        const Grid<int>& attr = map.Attr();
        std::vector<GridCell> open;
        for (int x = 0; x < attr.Width(); ++x)
            for (int y = 0; y < attr.Height(); ++y)
                if (attr(x, y) & Shape::START) open.push_back({x, y});
        // Serves as the result and as the mark of visited blocks: emplace reports false for a
        // block that is already in, and this ends the walk on floors with circles.
        std::set<std::pair<int, int>> reached;
        while (!open.empty()) {
            const GridCell cell = open.back();
            open.pop_back();
            // The room covers x up to but not including x + Width, and the same for y. Its blocks
            // are neither counted nor walked through.
            const bool isOut = without && cell.x >= without->x && cell.x < without->x + without->Width &&
                               cell.y >= without->y && cell.y < without->y + without->Height;
            if (isOut || !reached.emplace(cell.x, cell.y).second) continue;
            // Follows the ways that the block itself has, without asking the neighbour. That both
            // sides agree is left to ExpectWaysMeet.
            for (const BlockSide& side : BLOCK_SIDES)
                if (attr(cell.x, cell.y) & (side.link | side.door)) open.push_back(side.Neighbour(cell));
        }
        return reached;
    }
    // No way ends at a wall or in the water.
    static void ExpectWaysMeet(const Grid<int>& attr) {
        for (int x = 0; x < attr.Width(); ++x)
            for (int y = 0; y < attr.Height(); ++y)
                for (const BlockSide& side : BLOCK_SIDES) {
                    if (!(attr(x, y) & (side.link | side.door))) continue;
                    const GridCell next = side.Neighbour({x, y});
                    const int door = BlockSide::Of(RotateDirectionCW(side.direction, 4)).door;
                    // Contains comes first, so nothing is read outside the grid. A link may meet a
                    // door: one side can have either, as long as there is a way back.
                    EXPECT_TRUE(attr.Contains(next.x, next.y) && attr(next.x, next.y) & (side.back | door))
                        << "from " << GridCell{x, y}.ToString() << " to " << next.ToString();
                }
    }
    // As many of each record as its chances allow.
    template <class Roads>
    static void ExpectRecords(const std::vector<DungeonFloorBlockDescriptor>& records, const Roads& roads, bool more) {
        for (const auto& record : records) {
            // Compares addresses, so the roads have to point to the very records of the table; an
            // equal copy would not count.
            const auto count = std::count_if(roads.begin(), roads.end(),
                                             [&record](const GridRoad& road) { return road.Desc() == &record; });
            // A chance of 1 must come true, and each chance gives one at most. With prob "1;0.5"
            // that makes one or two. With `more` the upper limit is dropped.
            EXPECT_GE(count, std::count(record._probs.begin(), record._probs.end(), 1)) << record._id;
            EXPECT_TRUE(more || count <= std::ssize(record._probs)) << record._id;
        }
    }
};

TEST_F(GeneratedFloors, HaveWhatTheTablesSayAllWithinReach) {
    constexpr int ROUNDS = 300;
    int floors = 0;
    // Collects the log of all floors below. One line in it, such as a warning about a shape
    // without a block, fails the test.
    const engine::log::Capture log;
    for (const auto& [dungeonId, dungeon] : SampleGame().World()._dungeons) {
        if (dungeon._type != DungeonDescriptor::DungeonType::DUNGEON) continue;
        for (const auto& [levelId, level] : dungeon._levelDict)
            for (const DungeonFloorDescriptor& floor : level._floors) {
                if (floor.IsFixedStage()) continue;
                // The kind set for the floor goes before that of its level.
                const auto type = floor._genType == MapGeneratorType::UNKNOWN ? level._genType : floor._genType;
                const bool isLinear = type == MapGeneratorType::LINEAR;
                ++floors;
                for (int seed = 1; seed <= ROUNDS; ++seed) {
                    // Seeds before each floor, so a failure can be repeated alone with the same
                    // three ids and seed.
                    Well512::Seed(seed * 1'000'003);
                    const auto map = Generate(dungeonId, levelId, floor._id);
                    const std::string name = "dungeon " + std::to_string(dungeonId) + ", level " +
                                             std::to_string(levelId) + ", floor " + std::to_string(floor._id);
                    ASSERT_TRUE(map) << name;
                    SCOPED_TRACE(name + Picture(*map));

                    const auto& shapes = map->Attr().Cells();
                    const auto reached = Reachable(*map);
                    // As many empty cells as cells that were not reached: in a grid of 20 with 12
                    // reached, 8 must be empty. One block cut off from the start would make the
                    // numbers differ.
                    EXPECT_EQ(std::count(shapes.begin(), shapes.end(), 0), std::ssize(shapes) - std::ssize(reached));
                    ExpectWaysMeet(map->Attr());
                    EXPECT_TRUE(log.Lines().empty()) << "a block is missing";
                    for (const GridRoom& room : map->Rooms()) {
                        const auto doors = std::count_if(room.Doors.begin(), room.Doors.end(),
                                                         [](const GridRoom::Door& door) { return door.Connected; });
                        EXPECT_GE(doors, 1);
                        // A room with a door category has to have exactly one door, or the player
                        // could go in by another.
                        EXPECT_TRUE(doors == 1 || room.Desc()->_doorCategory.empty()) << "a way around the lock";
                        if (!room.Desc()->_isBoss) continue;
                        // Walks the floor again with the boss room taken out. If the way down is
                        // still reached, the boss can be avoided.
                        for (const auto& [x, y] : Reachable(*map, &room))
                            EXPECT_FALSE(map->Attr()(x, y) & Shape::END) << "a way around the boss";
                    }

                    // On the last floor of the last level there is no way down, except on a linear
                    // floor, which has one in any case. As a number this is the expected count of
                    // end blocks, 1 or 0.
                    const bool hasExit = isLinear || !level.IsLastFloor(&floor) || level._nextLevel;
                    EXPECT_EQ(std::count(map->Grid().Cells().begin(), map->Grid().Cells().end(), map->EndBlockId()),
                              hasExit);
                    ExpectRecords(floor._rooms, map->Rooms(), false);
                    // End roads and passages are checked only on floors that are not linear.
                    if (isLinear) continue;
                    ExpectRecords(floor._endRoads, map->EndRoads(), true);
                    std::vector<int> passages;
                    for (const GridRoad& exit : map->Exits()) {
                        EXPECT_TRUE(map->Attr()(exit.x, exit.y) & Shape::PASSAGE);
                        passages.push_back(exit.ExitFloorId);
                    }
                    // Compares the order as well: the exits have to come in the order of the
                    // table.
                    EXPECT_EQ(passages, floor._passage);
                    // Stops at the first floor that fails, since the remaining seeds would repeat
                    // the same trace with its picture many times.
                    if (HasFailure()) return;
                }
            }
    }
    EXPECT_GT(floors, 0);
}

// What makes a floor, with small tables of its own.

class MapGenerators : public FreshWorld {
protected:
    // Floors 1 to 4, one for each kind of generator.
    static void Load(const std::string& floor, const std::string& shapes = SHAPES) {
        // `floor` continues an open tag: first attributes, then ">", then the records inside. So
        // ">" alone makes a floor without any, and the closing tag is added here. Ids follow the
        // list of types, which makes floor 3 the linear one.
        std::string floors;
        int id = 0;
        for (const char* type : {"NORMAL", "NORMAL_EX", "LINEAR", "RANDOM"})
            floors += "<Floor id=\"" + std::to_string(++id) + "\" genType=\"" + type + "\" " + floor + "</Floor>";
        WorldDescriptor world = WorldDescriptor::Parse(R"(<World><Dungeon id="1" preset="1"><Levels><Level id="1">)" +
                                                       floors + "</Level></Levels></Dungeon></World>");
        // The world is parsed from text but handed to the tables in its packed form, while the
        // blocks below go in as text.
        BinaryWriter packed;
        world.Save(packed);
        auto challenges = PlatformingDescriptor::Parse(
            R"(<t><set setId="7"><unitTemplate><unit category_id="3" prob="1"/></unitTemplate>
                <clearConditions turn="9"/></set></t>)");
        TableManager& tables = TableManager::Instance();
        tables.LoadTable("World", TableAsset(packed.Bytes()));
        tables.LoadTable("platformingData", TableAsset(SaveRecords(challenges)));
        // Sizes for the rooms of the tests. 804, two by two, is there to be refused, and an id
        // that is absent here counts as a room of size 0.
        tables.LoadTable("Block", TableAsset("<t><presets><p id=\"1\"><Blocks>" + shapes + R"(</Blocks></p></presets>
            <blocks><b id="801" type="ROOMSET" width="1" height="2"/><b id="802" type="ROOMSET" width="2" height="1"/>
                    <b id="803" type="ROOMSET" width="3" height="2"/><b id="804" type="ROOMSET" width="2" height="2"/>
            </blocks></t>)"));
    }

    // The least that a floor needs: a start, an end, a passage and crossroads. Every other shape
    // is absent on purpose, so the generator has to fall back on 130.
    static constexpr const char* SHAPES = R"(<b key="START,BOTTOM" value="1"/><b key="END,BOTTOM" value="2"/>
        <b key="PASSAGE,BOTTOM" value="3"/><b key="TOP,RIGHT,BOTTOM,LEFT" value="130"/>)";
    engine::log::Capture log;
};

// Whoever repeats a seed gets the same floor, whatever failed on the way there.
TEST_F(MapGenerators, MakeTheSameFloorOfTheSameSeed) {
    // Chances such as 0.5, 0.7 and 0.4 leave the choice to the random stream, so the pictures
    // below hold only if each draw comes in the same order as before.
    Load(R"(passage="2">
        <Room id="1" block_id="801" prob="1;0.5"><platformingSettings><set setId="7" prob="1"/></platformingSettings></Room>
        <Room id="2" block_id="802"><platformingSettings><set setId="7" prob="0.5"/></platformingSettings></Room>
        <Room id="3" block_id="803" prob="0.7"/>
        <Room id="4" block_id="801" doorCategory="1"/>
        <EndRoad id="5" prob="1;0.4"><platformingSettings><set setId="7" prob="1"/></platformingSettings></EndRoad>
        <EndRoad id="6" prob="0;0"/>)");
    // `attempts` and `next` look behind the picture. The number drawn after the floor is finished
    // fits only if exactly as many were drawn before it, in the failed attempts too; floor 1 has
    // 20 of those before its 21st succeeds.
    const struct {
        int floor, attempts;
        std::uint32_t next;
        const char* picture;
    } floors[] = {
        {1, 21, 1929678501, R"(
  P R
  | |
  O R
  | +
  O-O-O-o
    +
    R
    |
S   R       E
|   +       |
O-O-O+R-R+O-O
    +       |
    R     O-O
    |     |
    R     o
)"},
        {2, 8, 2421598250, R"(
  E
  |
o-O
  +
  R
  |
S R P     o
| + |     |
O-O-O+R-R+O
  + |     |
  R o   O-O
  |     |
  R     o
)"},
        {3, 1, 1047199682, R"(
    E
    |
  O-O
  +
  R
  |
  R
  +
  O
  +
R-R-R
| | |
R-R-R
  +
  O+R-R+O
        +
        R
        |
        R S
        + |
        O-O
)"},
        {4, 4, 593862022, R"(
    E
    |
  O-O
  +
  R
  |
  R
  +
  O     S
  +     |
R-R-R   O
| | |   +
R-R-R   R
  +     |
  O     R
  |     +
  O+R-R+O
)"},
    };
    for (const auto& floor : floors) {
        // Seeded for each floor, so a case does not depend on those before it.
        Well512::Seed(12);
        int attempts = 0;
        const auto map = Generate(1, 1, floor.floor, &attempts);
        EXPECT_EQ(attempts, floor.attempts);
        EXPECT_EQ(Picture(*map), floor.picture);
        // Has to be the first draw after Generate; another one in between would shift the stream.
        EXPECT_EQ(Well512::Next(), floor.next);
    }
}

TEST_F(MapGenerators, GiveUpWhatTheTablesDoNotAllow) {
    // The first case has no start and the second no crossroads; "30" is the number for a shape
    // open on all four sides. The third room has a size without a rule, and the fourth names a
    // block that does not exist, hence 0 by 0.
    const struct {
        const char *floor, *shapes, *message;
    } cases[] = {
        {">", "<b key=\"END,BOTTOM\" value=\"2\"/><b key=\"30\" value=\"130\"/>",
         "A block for the start, the end, crossroads or passages is missing. preset=1"},
        {">", "<b key=\"START,BOTTOM\" value=\"1\"/><b key=\"END,BOTTOM\" value=\"2\"/>",
         "A block for the start, the end, crossroads or passages is missing. preset=1"},
        {"><Room id=\"1\" block_id=\"804\"/>", SHAPES, "UNSUPPORTED ROOM TYPE. width=2, height=2"},
        {"><Room id=\"1\" block_id=\"9\"/>", SHAPES, "UNSUPPORTED ROOM TYPE. width=0, height=0"},
    };
    for (const auto& [floor, shapes, message] : cases) {
        const engine::Runtime run{{.content = PROJECT_ROOT "/content"}};  // presets are read once in a run
        Load(floor, shapes);
        EXPECT_FALSE(Generate(1, 1, 3)) << message;
        EXPECT_TRUE(log.Has(Level::Error, message)) << message;
    }
    // The tables are complete again, so only the id can be the reason: Load makes floors 1 to 4,
    // and 9 is not among them.
    Load(">");
    EXPECT_FALSE(Generate(1, 1, 9)) << "no such floor";
}

TEST_F(MapGenerators, TakeCrossroadsForShapesWithoutABlock) {
    Load(">");
    const auto map = Generate(1, 1, 3);
    // Both grids have the same order, so one index means the same block in each. Attr keeps the
    // shape that was wanted, Grid the block that was found for it.
    for (std::size_t i = 0; i < map->Grid().Cells().size(); ++i) {
        const int shape = map->Attr().Cells()[i], block = map->Grid().Cells()[i];
        // A corner open to TOP and LEFT has no block among SHAPES and gets 130. Start and end have
        // blocks of their own, and an empty cell stays 0.
        EXPECT_EQ(block, shape == 0 ? 0 : shape & Shape::START ? 1 : shape & Shape::END ? 2 : 130);
    }
    EXPECT_TRUE(log.Has(Level::Warning, "Can't find block. attr=TOP,LEFT,"));
}

TEST_F(MapGenerators, KeepTheLayoutOfFixedFloors) {
    Load(R"(width="2" height="3"><Blocks>2 0  130 130  77 1</Blocks><EndRoad id="5" prob="0;1"/>)");
    const auto map = Generate(1, 1, 1);
    // The table lists the top row first, the grid the bottom row. "2 0", "130 130", "77 1"
    // therefore becomes 77, 1, 130, 130, 2, 0.
    EXPECT_THAT(map->Grid().Cells(), ElementsAre(77, 1, 130, 130, 2, 0));
    // The shapes are looked up from the blocks here, the other way round than on generated floors.
    // 130 gives 30, all four sides, and 77, which is in no preset, keeps its place in the grid but
    // has the shape 0.
    EXPECT_THAT(map->Attr().Cells(),
                ElementsAre(0, Shape::START | Shape::BOTTOM, 30, 30, Shape::END | Shape::BOTTOM, 0));
    // There are two although the first chance of the record is 0.
    EXPECT_EQ(map->EndRoads().size(), 2u);
}

TEST_F(MapGenerators, GiveRoomsTheirChallenge) {
    // With a single set of chance 1 the choice is certain, so this test needs no seed.
    Load(R"(><Room id="1" block_id="801"><platformingSettings unitInitId="100"><set setId="7" prob="1"/>
             </platformingSettings></Room>)");
    const auto map = Generate(1, 1, 3);
    GridRoom& room = map->Rooms().front();
    EXPECT_EQ(room.PlatformingSetId(), 7);
    // The unitInitId of the room plus the category of the unit in the set: 100 + 3.
    EXPECT_EQ(room.UnitCategoryId(), 103);
    ASSERT_TRUE(room.ClearState());
    EXPECT_EQ(room.ClearState()->TurnCount(), 9);

    using Type = SpawnDescriptor::Type;
    // The counts are kept by type and number together. Two of the four calls are for UNIT and one
    // for TREASURE, while PROP is ignored and stays at 0.
    for (const Type type : {Type::UNIT, Type::UNIT, Type::TREASURE, Type::PROP}) room.AddSpawnCount(type, 5);
    EXPECT_EQ(room.GetSpawnCount(Type::UNIT, 5), 2);
    EXPECT_EQ(room.GetSpawnCount(Type::TREASURE, 5), 1);
    EXPECT_EQ(room.GetSpawnCount(Type::PROP, 5), 0) << "isn't counted";
}

}  // namespace map_generator_test
