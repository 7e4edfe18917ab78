/*
 * Checks which units and boxes a room brings in, when they come and on which cells they end up.
 * The fixture draws a small empty floor, and Room() makes it one room with a challenge given as
 * XML. Units() fills the categories that the challenge's groups name. Both write into the shared
 * tables, where the stage looks the records up. The tests then run the spawn checks, kill units or
 * add them directly, and look at the cells.
 */
#include <gmock/gmock.h>

#include "account/EgoPlayer.h"
#include "actors/actions/ActorActionDie.h"
#include "core/ResourceManager.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "engine/draw/Model.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/StageSpawner.h"
#include "support/SmallFloor.h"

namespace spawn_test {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int SLIME = 2101, TOAD = 2106, FIGHTER = 10010;

class Spawning : public SmallFloor {
protected:
    Spawning() {
        Draw({"............", "............", "............", "............", "............", "............"});
        hero = &AddHero(0, 0);
    }
    // The whole floor is a room with this challenge.
    GridRoom& Room(const std::string& challenge) {
        // The parsed challenge is saved as records and loaded as a table, so that the room's setup
        // can look it up by its id like any other.
        auto challenges = PlatformingDescriptor::Parse("<t><set setId=\"1\">" + challenge + "</set></t>");
        tables.LoadTable("platformingData", TableAsset(SaveRecords(challenges)));
        PlatformingSetDescriptor set;
        // The only set to draw from, and its id is the setId in the XML above, so the draw can
        // have no other outcome.
        set._id = 1, set._prob = 1;
        block._platformingList.resize(1);
        block._platformingList[0]._sets = {set};
        // Rooms of earlier calls go, and references to them with them.
        map().Rooms().clear();
        GridRoom& room = map().Rooms().emplace_back();
        room.BlockId = 7, room.BlockInstanceId = 1;
        // The room is given the address of the block, which is therefore a member and not a local.
        room.SetupDesc(nullptr, nullptr, &block);
        EXPECT_TRUE(room.SetupPlatforming(&stage, &block._platformingList[0]));
        // The hero belongs to the room through the same number as its BlockInstanceId.
        hero->SetBlockId(1);
        return room;
    }
    // What a category of units of the room has in it.
    void Units(int category, std::vector<ActorLocation> units) {
        BlockUnitTemplateDescriptor group;
        group.Category = {category};
        group.Units = std::move(units);
        blockTemplate._units.Add(category, group);
    }
    std::vector<GridCell> Cells() const {
        std::vector<GridCell> cells;
        for (const auto& unit : stage.Units())
            if (unit != hero) cells.push_back(unit->Cell());
        return cells;
    }

    TableManager& tables = TableManager::Instance();
    // A reference into the tables, not a copy, so what a test adds here is found under block 7,
    // the number Room() uses. It must be declared after tables, from which it is initialised.
    BlockTemplateDescriptor& blockTemplate = *tables.GetBlockTemplate(dungeon._id, 7);
    DungeonFloorBlockDescriptor block;
    Unit* hero;
};

TEST_F(Spawning, RulesFollowOneAnother) {
    constexpr auto type = SpawnDescriptor::Type::UNIT;
    GridRoom& room = Room(R"(<spawnUnit> <a id="1" repeat="1" nextId="2"/> <b id="2" repeat="2"/> </spawnUnit>)");
    std::vector<int> ids;
    // Asking for a rule does not use it up, AddSpawnCount does. Without that call the loop would
    // get the first rule for ever. Rule 1 is good for one time and leads to rule 2, which is good
    // for two; then there is none, and the loop ends.
    while (const SpawnDescriptor* rule = stage.GetSpawnDesc(room, type, false)) {
        ids.push_back(rule->_id);
        room.AddSpawnCount(type, rule->_id);
    }
    EXPECT_THAT(ids, ElementsAre(1, 2, 2));
}

TEST_F(Spawning, HappensWhenItsConditionHolds) {
    struct Case {
        const char* condition;
        bool hasEnemy;
        int checks;  // until they come; 0: never
    };
    // Condition 2 is met at the first check unless an enemy is in the room, and condition 3 with
    // value 3 at the third check. The others bring nobody here, as nobody dies and nothing else
    // happens between the checks.
    constexpr Case cases[] = {
        {R"(spawnCondition="0")", false, 0},           {R"(spawnCondition="1" value="1")", false, 0},
        {R"(spawnCondition="2")", false, 1},           {R"(spawnCondition="2")", true, 0},
        {R"(spawnCondition="3" value="3")", false, 3}, {R"(spawnCondition="4" value="5")", false, 0},
        {R"(spawnCondition="51")", false, 0},
    };
    Units(1, {{.Id = SLIME, .x = 5, .y = 3}});
    for (const Case& c : cases) {
        Room("<spawnUnit> <rule id=\"1\" repeat=\"1\" " + std::string(c.condition) +
             "> <group category_id=\"1\" prob=\"1\"/> </rule> </spawnUnit>");
        Unit* enemy = c.hasEnemy ? &AddUnit(SLIME, 9, 1) : nullptr;
        // Without the block's number the enemy would not belong to the room.
        if (enemy) enemy->SetBlockId(1);
        // Counted after the enemy was added, so that only newcomers make a difference.
        const std::size_t before = stage.Units().size();
        int checks = 0;
        // Stops at the first check that brings somebody. Six checks without one leave 0, which
        // stands for never.
        for (int check = 1; check <= 6 && !checks; ++check) {
            stage.CheckSpawnUnitAndTreasure(false);
            if (stage.Units().size() > before) checks = check;
        }
        EXPECT_EQ(checks, c.checks) << c.condition << (c.hasEnemy ? " with an enemy" : "");
        // Whoever came must leave before the next case, or would be there as an enemy when
        // condition 2 is tried.
        for (const auto& unit : StageInstance::Actors<Unit>(stage.Units()))
            if (unit != hero) stage.ReleaseGrid(*unit), stage.RemoveUnit(unit);
    }
}

TEST_F(Spawning, FollowsEverySoManyDeaths) {
    // Each second death brings the two units of category 4, and this can happen twice.
    GridRoom& room = Room(R"(<spawnUnit> <a id="1" spawnCondition="1" value="2" repeat="2">
                               <b category_id="4" prob="1"/> </a> </spawnUnit>)");
    constexpr int NOBODY = 1301;  // who leaves neither loot nor experience
    Units(4, {{.Id = NOBODY, .x = 8, .y = 2}, {.Id = NOBODY, .x = 8, .y = 4}});
    AddUnit(NOBODY, 3, 3), AddUnit(NOBODY, 4, 3), AddUnit(NOBODY, 5, 3);
    const auto kill = [&](int count) {  // and tells how many are there after each
        std::string left;
        while (count-- > 0) {
            // The last of the list is the newest. The hero was added first and is not reached
            // while others are left.
            Unit& victim = *stage.Units().back();
            // A death counts for the room only when the victim belongs to it.
            victim.SetBlockId(1);
            ActorActionDie::Kill(victim);
            Pass(4);
            left += std::to_string(Cells().size());
        }
        return left;
    };
    EXPECT_EQ(kill(1), "2");
    // One death is already counted. If it were kept, the next one would be the second and bring
    // units at once.
    room.ResetSpawnCount();  // the hero has fallen, and begins anew
    // Two are left at the start. The first death leaves 1, the second 0 and brings 2. The third
    // and fourth do the same again. Then the rule is used up, and the last two deaths leave 1 and
    // 0.
    EXPECT_EQ(kill(6), "121210");
}

TEST_F(Spawning, StopsAtItsLimit) {
    // The last line is row 0. The toad's cell at {4,1} has walls on all sides, so there is no cell
    // beside it to move to.
    Draw({"#..#####", "#..#.#..", "########"});
    hero = &AddHero(1, 2);
    AddUnit(TOAD, 4, 1);  // nobody else fits in here
    blockTemplate._units.clear();
    Units(1, {{.Id = SLIME, .x = 4, .y = 1},
              {.Id = SLIME, .x = 6, .y = 1},
              {.Id = SLIME, .x = 7, .y = 1},
              {.Id = SLIME, .x = 1, .y = 1}});
    // The 2 at the end is the limit. The first slime finds no room and does not count towards it,
    // the next two take {6,1} and {7,1}, and the fourth is left out although {1,1} is free.
    stage.SpawnUnits(blockTemplate, 0, 0, 1, false, false, 2);
    EXPECT_THAT(Cells(), testing::Contains(GridCell{6, 1}));
    EXPECT_THAT(Cells(), testing::Contains(GridCell{7, 1}));
    EXPECT_THAT(Cells(), testing::Not(testing::Contains(GridCell{1, 1})));
}

TEST_F(Spawning, PutsUnitsWhereThereIsRoom) {
    const auto add = [this](int id, int x, int y, int level) {
        return stage.AddUnit({.id = id, .x = x, .y = y, .level = level});
    };
    EXPECT_EQ(add(1, 5, 3, 1), nullptr) << "nobody has that id";
    // A level above the monster's highest is cut down to that one.
    EXPECT_EQ(add(SLIME, 5, 3, 99)->Level(), tables.MonsterData().Find(SLIME)->_maxLevel);
    // Level 0 stands for the level of the player's account.
    EXPECT_EQ(add(SLIME, 8, 3, 0)->Level(), EgoPlayer::Instance().Level());
    // The first slime holds {5,3} already, so this one must end up on a neighbouring cell.
    const Unit* beside = add(SLIME, 5, 3, 1);
    ASSERT_TRUE(beside);
    EXPECT_EQ(GridCell::GetDistance(beside->Cell(), {5, 3}, true), 1);
    EXPECT_EQ(stage.GetActorOnGrid(beside->Cell()), beside);
    EXPECT_FALSE(beside->Host().Find("Ring")->Active());
}

TEST_F(Spawning, PutsARedRingOnlyUnderEnemies) {
    using enum ActorTeam;
    for (const auto& [team, ring] : {std::pair{PLAYER, "ring_ally"}, {NEUTRAL, "ring_ally"}, {ENEMY, "ring_enemy"}}) {
        const Unit* unit = stage.AddUnit({.id = SLIME, .team = team, .x = 5, .y = 3});
        EXPECT_EQ(unit->Part<engine::Model>("Ring").Materials().front(),
                  ResourceManager::Load<engine::Material>(std::string("Prefab/Effect/Material/") + ring));
    }
}

TEST_F(Spawning, PutsNoLargeUnitOnTopOfAnother) {
    constexpr int GREAT_TOAD = 2111;
    const Unit* slime = stage.AddUnit({.id = SLIME, .x = 6, .y = 3});
    const Unit* toad = stage.AddUnit({.id = GREAT_TOAD, .x = 5, .y = 2});
    // Had the large unit taken this cell as well, the grid would name the toad here. The loop
    // below checks the other side, that each cell the toad claims is really its own.
    EXPECT_EQ(stage.GetActorOnGrid(6, 3), slime);
    for (const GridCell cell : toad->GetActorGrids()) EXPECT_EQ(stage.GetActorOnGrid(cell), toad);
}

// A blocking box that finds its place taken by the first one moves beside it.
TEST_F(Spawning, BringsAsManyCrystalBoxesAsTheHeroIsLuckyWith) {
    const auto isBox = [](const auto& record) {
        return record.second._type == ActorDescriptor::ActorType::CRYSTAL_BOX && record.second._blockable;
    };
    // Any box will do that blocks its cell, since only such a box makes the next one move aside.
    const auto box = std::ranges::find_if(tables.Props(), isBox);
    ASSERT_NE(box, tables.Props().end());
    PassiveDescriptor luck;
    luck._type = PassiveType::CRYSTAL_BOX_PLUS;
    // Two skills of one extra box each, so that the single box of the template becomes three.
    for (int i = 0; i < 2; ++i) hero->AddPassiveSkill(std::make_shared<PassiveSkill>(luck, 1));
    BlockTreasureTemplateDescriptor group;
    group.Category = {1};
    group.Treasures = {{.Id = box->first, .x = 5, .y = 3}};
    blockTemplate._treasures.Add(1, group);

    stage.Spawner().SpawnTreasures(blockTemplate, 0, 0, 1, true);
    ASSERT_EQ(stage.Props().size(), 3u);
    EXPECT_EQ(stage.Props()[0]->Cell(), (GridCell{5, 3}));
    for (const int next : {1, 2}) EXPECT_EQ(GridCell::GetDistance(stage.Props()[next]->Cell(), {5, 3}, true), 1);
}

}  // namespace spawn_test
