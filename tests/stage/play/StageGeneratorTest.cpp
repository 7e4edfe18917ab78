/*
 * Fills whole floors from the game's data and checks where the hero, the doors, the props and the
 * boss room end up. The fixture needs an account with a chosen character, because that one becomes
 * the hero on the map. Fill() loads the block templates, starts the floor, hands the stage to the
 * generator and generates, in this order. The same generator serves for several floors in a row.
 */
#include "stage/play/StageGenerator.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "account/EgoPlayer.h"
#include "core/Well512.h"
#include "data/world/WorldDescriptor.h"
#include "stage/map/BlockSide.h"
#include "support/SmallFloor.h"

namespace stage_generator_test {

class FilledFloors : public SmallFloor {
protected:
    FilledFloors() {
        account.SetName("Maud");
        account.AddCharacter({{"character_id", 1}, {"class_type", "FIGHTER"}, {"skills", Json::array()}});
        account.SelectCharacter(ActorClass::FIGHTER);
    }
    bool Fill(int dungeonId, int levelId, int floorId) {
        tables.LoadBlockTemplateXml(dungeonId, false);
        stage.Play(*tables.World()._dungeons.Find(dungeonId), levelId, floorId);
        generator.Setup(stage);
        // False means that the floor could not be filled, as when there is no place for the hero.
        return generator.Generate(nullptr);
    }

    TableManager& tables = TableManager::Instance();
    EgoPlayer& account = EgoPlayer::Instance();
    StageGenerator generator;
};

// One floor for each number.
class ManyFilledFloors : public FilledFloors, public testing::WithParamInterface<std::uint32_t> {};
// The end of the range is not included, so the seeds are 1 to 8.
INSTANTIATE_TEST_SUITE_P(Seeds, ManyFilledFloors, testing::Range(1u, 9u));

TEST_P(ManyFilledFloors, LetTheHeroInAndThroughTheDoors) {
    // The seed must be set before Fill, which does the drawing.
    Well512::Seed(GetParam());
    ASSERT_TRUE(Fill(1101, 10, 2));

    const Unit& hero = *generator.Player();
    EXPECT_EQ(hero.Cell(), map().StartPosition());
    EXPECT_EQ(hero.Dir(), map().StartDirection());
    EXPECT_EQ(hero.Hero(), account.Current());
    EXPECT_FALSE(hero.ShowHpBar());

    // Effects are known only by name and place. Less than half a unit from the middle of the cell
    // counts as being on it.
    const auto isMarked = [this](const char* effect, GridCell cell) {
        return std::ranges::any_of(stage.ActorsObj()->Children(), [&](const auto& object) {
            return object->Name() == effect &&
                   glm::distance(object->LocalPosition(), StageGrid::GetActorPosition(cell.x, cell.y)) < 0.5f;
        });
    };
    const GridCell start = *map().StartPosition(), end = *map().EndPosition();
    // The cells below use y - 1, which is right only for a door that faces the bottom. With a
    // start at {5,11} the effect is looked for at {5,10}.
    ASSERT_EQ(map().StartDirection(), Direction::BOTTOM);
    EXPECT_TRUE(isMarked("draught(Clone)", {start.x, start.y - 1}));
    EXPECT_TRUE(isMarked("draught(Clone)", {end.x, end.y - 1}));

    // Whoever arrives is left in peace.
    const GridCell first = *map().FirstBlockPosition();
    for (const auto& unit : stage.Units())
        if (unit != &hero) EXPECT_NE(unit->BlockId(), map().BlockIds()(first.x, first.y));
    // Somebody besides the hero must be there, or the loop above would have checked nothing.
    EXPECT_GT(stage.Units().size(), 1u);
    EXPECT_GT(stage.Props().size(), 10u);

    for (const GridRoom& room : map().Rooms()) {
        std::vector<GridCell> doors;
        // Only connected doors have an object, and the objects come in the order of this list. A
        // block is 12 cells wide, so a door at x 5 of a room at x 1 is in column 17.
        for (const GridRoom::Door& door : room.Doors)
            if (door.Connected) doors.push_back({room.x * 12 + door.Location.x, room.y * 12 + door.Location.y});
        ASSERT_EQ(room.DoorObjs.size(), doors.size());
        for (std::size_t i = 0; i < doors.size(); ++i) {
            const Gimmick& door = *room.DoorObjs[i]->Get<Gimmick>();
            EXPECT_EQ(door.Cell(), doors[i]);
            EXPECT_EQ(door.BlockId(), room.BlockInstanceId);
            // Looks at the door's cell and the three after it, along y in a room of height 1 and
            // along x in a higher one. An empty cell or a unit gives null in the cast and passes;
            // only a prop fails.
            for (int step = 0; step < 4; ++step) {  // nothing stands in the way
                const GridCell cell = doors[i];
                Actor* holder = room.Height == 1 ? stage.GetActorOnGrid(cell.x, cell.y + step)
                                                 : stage.GetActorOnGrid(cell.x + step, cell.y);
                EXPECT_EQ(dynamic_cast<Prop*>(holder), nullptr);
            }
        }
    }
}

TEST_F(FilledFloors, KnowTheirBoss) {
    ASSERT_TRUE(Fill(1101, 10, 3));
    ASSERT_EQ(generator.BossRoomId(), 1);
    const GridRoom& room = map().Rooms().front();
    ASSERT_TRUE(stage.BossRoomPos());
    const Gimmick& door = *room.DoorObjs.back()->Get<Gimmick>();
    EXPECT_EQ(GridCell::GetDistance(*stage.BossRoomPos(), door.Cell(), false), 1);
    // The place is next to the last door but on its outer side, and so not within block 1.
    EXPECT_FALSE(stage.CheckIndoor(stage.BossRoomPos()->x, stage.BossRoomPos()->y, 1));
}

TEST_F(FilledFloors, OfOneBlockHaveTheirOwnRules) {
    ASSERT_TRUE(Fill(8001, 10, 0));  // the pub
    EXPECT_EQ(stage.Units().size(), 3u);
    EXPECT_TRUE(generator.Player()->ShowHpBar());
    EXPECT_EQ(generator.BossRoomId(), 0);

    // The generator was used for the pub just before, so this also shows that its boss room is
    // worked out anew.
    ASSERT_TRUE(Fill(3001, 1, 0));  // waves in the Frog Ring
    EXPECT_EQ(generator.BossRoomId(), 1);
    EXPECT_EQ(generator.Player()->Dir(), Direction::TOP);
    EXPECT_EQ(generator.Player()->BlockId(), 1);
}

TEST_F(FilledFloors, WithoutAPlaceToStandHaveNoHero) {
    // The only cell is a wall, and the added floor has no rooms.
    Draw({"#"});
    dungeon._levelDict[1]._floors.emplace_back();
    stage.Play(dungeon, 1, 0);
    generator.Setup(stage);
    EXPECT_FALSE(generator.Generate(nullptr));
    EXPECT_EQ(generator.Player(), nullptr);
}

}  // namespace stage_generator_test
