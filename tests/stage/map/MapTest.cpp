/*
 * Checks what a map answers about its cells, tiles, textures, blocks and minimap. Some tests draw
 * a few cells as text with Draw; the others let the real generator lay a floor through Generate,
 * with dungeons from the game's own tables. A block is 12 by 12 cells, so a block's coordinates
 * times 12 give its corner cell. A map must be laid before it is asked, and tests that lay several
 * clean up in between.
 */
#include "stage/map/Map.h"

#include <gmock/gmock.h>

#include "core/Well512.h"
#include "data/world/BlockPresetDescriptor.h"
#include "data/world/WorldDescriptor.h"
#include "engine/draw/Model.h"
#include "stage/hud/Minimap.h"
#include "stage/map/Block.h"
#include "stage/map/BlockTile.h"
#include "support/SmallFloor.h"

namespace map_test {

using testing::ElementsAre;
using Shape = BlockPresetDescriptor;

class DrawnCells : public SmallFloor {};

TEST_F(DrawnCells, AreAsDrawnAndWallsAllAround) {
    Draw({
        "#..E",
        "#S.#",
        "##.#",
    });
    // The last string is row 0, so S, at index 1 of the middle one, is (1, 1), and E, at index 3
    // of the top one, is (3, 2).
    EXPECT_EQ(map().StartPosition(), (GridCell{1, 1}));
    EXPECT_EQ(map().EndPosition(), (GridCell{3, 2}));
    EXPECT_EQ(map().PortalPosition(), (GridCell{3, 1}));  // in front of the way down
    EXPECT_EQ(map().StartDirection(), Direction::TOP);    // a wall is below
    EXPECT_FALSE(map().IsCollision(2, 1));
    EXPECT_TRUE(map().IsCollision(0, 1));
    // Columns 5 and -1 lie off the drawing and must answer as walls do.
    EXPECT_TRUE(map().IsCollision(5, 1));
    EXPECT_TRUE(map().IsCollision(-1, 0));
}

TEST_F(DrawnCells, LightUpWhereSkillsGo) {
    Draw({
        "#..",
        "..#",
    });
    EXPECT_EQ(map().GetBlockTile(0, 1), nullptr);
    for (const GridCell& cell : {GridCell{0, 0}, GridCell{1, 0}, GridCell{1, 1}, GridCell{2, 1}}) {
        ASSERT_NE(map().GetBlockTile(cell.x, cell.y), nullptr) << cell.ToString();
        const vec3 place = map().GetBlockTile(cell.x, cell.y)->Host().Position();
        EXPECT_LT(glm::distance(place, StageInstance::GetActorPosition(cell.x, cell.y)), 0.001f) << cell.ToString();
    }

    BlockTile& tile = *map().GetBlockTile(1, 1);
    // Joins the names of the lights that are on, so that one string also shows that the earlier
    // light went out.
    const auto lit = [&] {
        std::string names;
        for (const char* name : {"Blue", "Red", "Red2"})
            if (tile.Host().Find(name)->Active()) names += name;
        return names;
    };
    tile.TurnOnHighlight(BlockTile::HighlightMode::TARGET_AREA);
    EXPECT_EQ(lit(), "Blue");
    tile.TurnOnHighlight(BlockTile::HighlightMode::DAMAGE_AREA);
    EXPECT_EQ(lit(), "Red2");
    EXPECT_EQ(map().HighlightTiles().size(), 1u);
    // With false the lights go out but the tile still counts as highlighted; true ends that as
    // well.
    tile.TurnOffHighlight(false);
    EXPECT_EQ(lit(), "");
    EXPECT_TRUE(tile.IsHighlighting());
    tile.TurnOffHighlight(true);
    EXPECT_FALSE(tile.IsHighlighting());
}

TEST_F(DrawnCells, WearTheTextureOfTheirDungeonAlone) {
    const char* name = "UI/Scene/stamped_brush";
    for (const char* texture : {name, ""}) {
        dungeon._texture = texture;
        map().Cleanup();
        Draw({"...."});
        const auto models = map().Host().GetAllInChildren<engine::Model>();
        const bool worn = std::ranges::any_of(models, [&](const engine::Model* model) {
            return model->Materials().front()->texture == engine::Resources::Current().Load<engine::Texture>(name);
        });
        EXPECT_EQ(worn, dungeon._texture == name);
    }
}

// A floor of the sample game.
class LaidFloors : public SmallFloor {
protected:
    void Generate(int dungeonId, int levelId, int floorId) {
        const DungeonDescriptor& real = *TableManager::Instance().World()._dungeons.Find(dungeonId);
        // A random layout may fail, hence the repeated attempts. FAIL leaves just this helper, not
        // the test that called it.
        for (int attempt = 0; attempt < 140; ++attempt)
            if (map().GenerateRandomMap(stage, real, levelId, floorId)) return;
        FAIL() << "no map";
    }
};

TEST_F(LaidFloors, NumberTheirBlocks) {
    for (std::uint32_t seed = 1; seed <= 10; ++seed) {
        Well512::Seed(seed);
        Generate(1101, 10, 2);
        // References, not copies: Expand alters the map after they are bound, and the checks below
        // count on reading the widened grids through them.
        const Grid<int>&ids = map().BlockIds(), &attrs = map().Attrs(), &blocks = map().Blocks();

        // One row of water all around.
        EXPECT_TRUE(map().Expand());
        for (int x = 0; x < ids.Width(); ++x) {
            EXPECT_EQ(attrs(x, 0), 0);
            EXPECT_EQ(blocks(x, ids.Height() - 1), 100);
        }

        std::vector<int> rooms(map().Rooms().size());
        // Rooms have ids from 1 on, other blocks from 100 on. Starting at 99, each of those must
        // exceed the one before, so none can come twice.
        int last = 99;
        for (int y = 0; y < ids.Height(); ++y)
            for (int x = 0; x < ids.Width(); ++x) {
                // Asks with the block's last column: for x = 2 that is cell 35, which must not yet
                // count as block 3.
                const int id = map().GetBlockInstanceId(x * 12 + 11, y * 12);
                EXPECT_EQ(id, ids(x, y));
                if (GridRoom* room = map().RoomOf(id)) {
                    EXPECT_TRUE(attrs(x, y) & Shape::ROOM);
                    // Only a room's corner block holds its id in this grid; the rest of the room
                    // holds 0.
                    EXPECT_EQ(blocks(x, y), x == room->x && y == room->y ? id : 0);
                    ++rooms[static_cast<std::size_t>(id - 1)];
                } else {
                    EXPECT_GT(id, last);
                    last = id;
                }
            }
        for (GridRoom& room : map().Rooms()) {
            EXPECT_EQ(rooms[static_cast<std::size_t>(room.BlockInstanceId - 1)], room.Width * room.Height);
            EXPECT_EQ(map().GetBlockWorldGrid(room.BlockInstanceId), (GridCell{room.x * 12, room.y * 12}));
        }
        for (GridRoad& exit : map().Exits()) EXPECT_EQ(exit.BlockInstanceId, ids(exit.x, exit.y));
        for (const auto& [id, road] : map().PlatformingBlocks()) {
            EXPECT_EQ(road->BlockInstanceId, id);
            EXPECT_NE(road->ClearState(), nullptr);
        }
        EXPECT_EQ(map().GetBlockInstanceId(-5, 3), ids(0, 0));  // a little below still counts
        // -12 is a whole block off the edge and gets 0, the answer where there is no block.
        EXPECT_EQ(map().GetBlockInstanceId(-12, 3), 0);
        EXPECT_EQ(map().GetBlockInstanceId(ids.Width() * 12, 3), 0);

        // The hero arrives in the start block, and can go on to the first one.
        ASSERT_TRUE(map().StartPosition() && map().StartBlockPosition() && map().FirstBlockPosition());
        EXPECT_EQ(map().GetCollision(map().StartPosition()->x, map().StartPosition()->y), GridCell::START);
        EXPECT_TRUE(attrs(map().StartBlockPosition()->x, map().StartBlockPosition()->y) & Shape::START);
        EXPECT_NE(attrs(map().FirstBlockPosition()->x, map().FirstBlockPosition()->y), 0);
        map().Cleanup();
    }
}

TEST_F(LaidFloors, HaveBlocksWithoutGaps) {
    Generate(1101, 10, 1);
    const Grid<int>& ids = map().BlockIds();
    for (int x = 0; x < ids.Width(); ++x)
        for (int y = 0; y < ids.Height(); ++y) {  // as if their authors hadn't met
            engine::Object& block = *map().BlockObj(x, y);
            // Each block is pushed by its own amount, the start block not at all. Block (1, 1) has
            // number 8, so the remainders 0, 2 and 3 shift it by (0, 0.16, 0.24).
            const int number = (GridCell{x, y} == map().StartBlockPosition()) ? 0 : x * 5 + y * 3;
            block.SetPosition(block.Position() + vec3(number % 4, number % 3, number % 5) * 0.08f);
        }
    runtime.Frame(0.02f);
    // Two pushes differ by at most (0.24, 0.16, 0.32), which is about 0.43 long, so points that
    // met before are still within 0.5 of each other and get checked even if the frame hasn't
    // brought them together.
    int joints = 0;
    for (int x = 0; x + 1 < ids.Width(); ++x)
        for (int y = 0; y < ids.Height(); ++y)
            for (const auto& mine : map().BlockObj(x, y)->Get<Block>()->Points())
                for (const auto& other : map().BlockObj(x + 1, y)->Get<Block>()->Points())
                    if (glm::distance(mine->Position(), other->Position()) < 0.5f) {
                        EXPECT_LT(glm::distance(mine->Position(), other->Position()), 0.001f);
                        ++joints;
                    }
    // Points further apart than 0.5 are passed over above, so the count is what reveals a pair of
    // neighbours without a joint.
    EXPECT_EQ(joints, (ids.Width() - 1) * ids.Height());
}

TEST_F(LaidFloors, ShowOnTheMinimapWhatTheHeroHasSeen) {
    const auto source = engine::Resources::Current().Load<engine::Template>("Prefab/UI/Minimap");
    engine::Object& widget = *engine::Scene::Current().Instantiate(source.get());
    Minimap& minimap = *widget.Get<Minimap>();
    const auto seen = [&] {
        int count = 0;
        for (const auto& tile : widget.Find("Background/Tiles")->Children()) count += tile->Active();
        return count;
    };

    Generate(1101, 10, 3);
    minimap.Setup(&map(), false);
    EXPECT_TRUE(widget.Find("Background")->Active());
    EXPECT_EQ(seen(), 0);
    const GridRoom& boss = map().Rooms().front();
    minimap.UncoverGrid(boss.x, boss.y);
    EXPECT_EQ(seen(), 2);  // with the mark of the boss
    minimap.UncoverGrid(0, 0);
    EXPECT_EQ(seen(), 2);  // water

    // The hero sees a few cells ahead.
    const GridCell start = *map().StartBlockPosition();
    stage.UseMap();
    // From row 9 looking up, or row 2 looking down, the next block begins three cells on, so the
    // hero has the first block in sight whether it lies above or below.
    const bool isAbove = map().FirstBlockPosition()->y > start.y;
    Unit& hero = AddUnit(2101, start.x * 12 + 6, start.y * 12 + (isAbove ? 9 : 2));
    hero.SetDir(isAbove ? Direction::TOP : Direction::BOTTOM);
    minimap.UpdateTarget(&hero);
    EXPECT_EQ(seen(), 4);
    minimap.ShowAllMinimap();
    EXPECT_EQ(seen(), widget.Find("Background/Tiles")->ChildCount());

    minimap.Setup(&map(), true);  // in an event scene
    EXPECT_FALSE(widget.Find("Background")->Active());
    minimap.UpdateTarget(&hero);
}

}  // namespace map_test
