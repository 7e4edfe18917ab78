/*
 * Plays battles on small drawn maps and checks what the player is told or may count on. The first
 * test queues walks and skills one after another and lets each play out under Watch before the
 * next is queued. The boss tests bring in one boss at a time, wait for its worst blow, and clear
 * its cell before the next one comes. The last test plays nothing: it works out from the tables
 * what a foe costs a hero, level by level.
 */
#include "actors/Abnormality.h"
#include "actors/actions/ActorActionMove.h"
#include "actors/control/AIInputController.h"
#include "data/battle/ConstValueDescriptor.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/LevelDescriptor.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "play/PlayedBattle.h"

namespace battle_test {

TEST_F(PlayedBattle, IsWonByTheHeroes) {
    constexpr int STRIKE = 10101011, RUSH = 12301011, OIL_ARROW = 22104011, LEAP = 22303011, TONGUE = 210602,
                  SPARK = 210701;
    Draw({"..........", "..........", "..........", "..........", "..........", ".........."});
    Furnish();
    Unit& fighter = AddHero(1, 2);
    Unit& archer = AddUnit(20010, 1, 4, ActorTeam::PLAYER, Direction::RIGHT);
    fighter.EquipModel({1111, 1811}, {});
    archer.EquipModel({1311}, {});
    Unit &slime = AddUnit(2101, 5, 2), &toad = AddUnit(2106, 8, 1), &wick = AddUnit(2107, 8, 4);
    const auto act = [&](Unit& unit, const SkillDescriptor& skill, GridCell cell) {
        unit.Controller()->AddActionQueue(Skill(unit, skill, cell));
    };
    // The skill is looked up by id in the unit itself and dereferenced unchecked, so the unit must
    // already know it, from its table or from the models equipped above.
    const auto cast = [&](Unit& unit, int skill, GridCell cell) { act(unit, *unit.FindSkill(skill), cell); };

    // Both steps are queued before anything is watched, so they belong to the same scene. They
    // should leave the fighter at 2 and the slime at 4, and the rush then aims at 3, between them.
    Queue<ActorActionMove>(fighter, Direction::RIGHT);
    Queue<ActorActionMove>(slime, Direction::LEFT);
    Watch("1-walk", {0.1f, 0.1f});
    cast(fighter, RUSH, {3, 2});
    Watch("2-rush", {0.25f, 0.1f, 0.1f, 0.1f});
    cast(archer, OIL_ARROW, wick.Cell());
    Watch("3-shoot", {0.3f, 0.24f, 0.04f, 0.04f, 0.06f, 0.1f});
    cast(wick, SPARK, archer.Cell());
    Watch("4-spark", {0.48f, 0.06f, 0.06f, 0.1f});
    cast(toad, TONGUE, fighter.Cell());
    Watch("5-tongue", {0.4f, 0.06f, 0.06f, 0.06f, 0.1f});
    cast(archer, LEAP, {3, 4});
    Watch("6-leap", {0.22f, 0.06f, 0.06f, 0.1f});
    // With one point of life left, a strike that lands is enough to kill, whatever damage it does.
    slime.SetHp(1);
    cast(fighter, STRIKE, slime.Cell());
    Watch("7-strike", {0.26f, 0.08f, 0.3f, 0.3f, 0.3f, 0.4f});
    EXPECT_FALSE(slime.IsAlive());
}

// What the hints and the book of monsters promise, to a hero who stands right beside the boss.
TEST_F(PlayedBattle, BossesLeaveTimeToGetClearOfTheirWorst) {
    using enum Direction;
    const struct {
        int boss;
        // One step for each turn that the blow leaves him, so the length is also the number of
        // turns over which the losses are added up.
        std::vector<Direction> way;
    } cases[] = {{2104, {TOP, TOP, TOP, TOP}}, {2111, {LEFT, LEFT}}, {2112, {TOP_LEFT}}};
    constexpr int WORST = 1;  // the phase
    constexpr const char* ROW = "....................";
    Draw({ROW, ROW, ROW, ROW, ROW, ROW, ROW, ROW, ROW});
    Unit& hero = AddHero(9, 4);
    // Tells what share of his life it takes.
    const auto turn = [&](Direction dir) {
        // The share returned below is measured from full life, so nothing of an earlier turn may
        // remain, or it would be counted twice in the sum.
        hero.Restore(0);
        hero.ResetAbnormality();
        const auto step = dir == NONE ? nullptr : std::make_shared<ActorActionMove>(&hero);
        if (step) step->Setup(dir);
        EXPECT_TRUE(Turn(step));
        return 1 - static_cast<float>(hero.Hp()) / static_cast<float>(hero.MaxHp());
    };
    // ASSERT_TRUE returns from this lambda only: if the cell can't be had, the test is marked as
    // failed but the case runs on.
    const auto put = [&](Unit& unit, int x) {
        ASSERT_TRUE(stage.TryAcquireGrid(unit, x, 4));
        unit.SetPosition(x, 4, 0);
    };
    for (const auto& one : cases)
        for (const bool heeds : {true, false}) {
            put(hero, 9);
            Unit& boss = AddUnit(one.boss, 10, 4);
            const auto announces = [&] {
                return boss.AI()->CurrentPhase() && boss.AI()->CurrentPhase()->Desc._id == WORST;
            };
            // The boss gets at most 20 turns to reach the phase; the hero stands still meanwhile.
            for (int turns = 0; turns < 20 && !announces(); ++turns) turn(NONE);
            // The wait may have moved either of them, so both go back side by side before the
            // counting starts.
            put(hero, 9);
            put(boss, 10);
            float lost = 0;
            for (const Direction dir : one.way) lost += turn(heeds ? dir : NONE);
            // A hero who steps away may lose nothing at all, as the tolerance is 0; one who stays
            // must lose between 0.25 and 0.45 of his life.
            EXPECT_NEAR(lost, heeds ? 0 : 0.35f, heeds ? 0 : 0.1f) << one.boss;
            turn(NONE);
            EXPECT_FALSE(announces()) << one.boss << " has done its worst";
            // The next boss is added on this same cell, so it is given up before the unit goes.
            stage.ReleaseGrid(boss);
            stage.RemoveUnit(&boss);
        }
}

TEST_F(PlayedBattle, BossesStrikeTheirWorstThemselvesAndNoStunHoldsThem) {
    constexpr int STRONGEST_STUN = 105;
    Draw({".......", ".......", ".......", ".......", "......."});
    // The first pair is written out because bare braces alone would give the loop no type.
    for (const auto& [id, skill] : {std::pair(2104, 210402), {2111, 211103}, {2112, 211202}}) {
        Unit& boss = AddUnit(id, 2, 2);
        EXPECT_FLOAT_EQ(boss.GetActorHeight(), boss.Desc()->_hudPositionY) << "his size counts once";
        EXPECT_FALSE(boss.AddAbnormality(std::make_shared<Abnormality>(STRONGEST_STUN)));

        const SkillDescriptor& worst = *boss.FindSkill(skill);
        const std::string path = TableManager::Instance().FindEffect(*worst._effectDict.Find("blow"))->_name;
        // The last part of the path with the ending of a spawned copy: "a/b/Blow" becomes
        // "Blow(Clone)". Without a slash, rfind gives npos, which plus 1 wraps to 0 and keeps the
        // whole path.
        const std::string name = path.substr(path.rfind('/') + 1) + "(Clone)";
        boss.Controller()->AddActionQueue(Skill(boss, worst, {5, 2}));
        ASSERT_GE(Wait([&] { return stage.ActorsObj()->Find(name); }), 0) << id;
        // The skill is aimed at {5, 2}, yet its effect has to appear where the boss stands, at {2,
        // 2}.
        EXPECT_EQ(stage.ActorsObj()->Part(name).Position(), PlaceOf(boss));
        EXPECT_GE(Wait([&] { return IsIdle(boss); }), 0);
        stage.ReleaseGrid(boss);
        stage.RemoveUnit(&boss);
    }
}

// Monsters take the hero's level, and better gear comes only with every sixth.
TEST_F(PlayedBattle, CostsNoMoreForTheLevelsBetweenTwoTiersOfGear) {
    const TableManager& tables = TableManager::Instance();
    // The share of his life that a fighter in the plain gear of his tier pays for a foe, blow for blow.
    const auto cost = [&](int foeId, int level) {
        const LevelDescriptor &hero = *tables.FindLevel(10010, level), &foe = *tables.FindLevel(foeId, level);
        double attack = hero._physicalAtk, defense = hero._physicalDef;
        for (const int kind : {11, 18, 19, 20, 21, 22, 23}) {
            // The tier goes up by one every six levels: kind 11 gives 1111 at level 5, 1121 at
            // level 6 and 1131 at level 12.
            const auto& gear = static_cast<const EquippableItemDescriptor&>(
                *tables.FindItem(ItemDescriptor::ItemType::EQUIPPABLE, kind * 100 + (level / 6 + 1) * 10 + 1));
            attack += (gear._atkMinMin + gear._atkMaxMax) / 2.0;
            defense += (gear._defMin + gear._defMax) / 2.0;
        }
        const double half = tables.ConstValue()._defenseConst * level;  // the armour that halves a blow
        // Blows aren't rounded up, so the cost changes smoothly with the levels. Defence equal to
        // half leaves 1/2 of the attack, twice as much leaves 1/3.
        const double blows = foe._hp / (attack * half / (half + foe._physicalDef));
        return blows * foe._physicalAtk * half / (half + defense) / hero._hp;
    };
    // Compares the first level of each tier with its last, 1 with 5, 6 with 11, 24 with 29. The
    // gear is the same at both, so only the level tables and the armour formula differ, and the
    // later fight may cost less than 1.1 times the earlier.
    for (const int foe : {2101, 2102, 2103, 2104, 2105, 2106, 2107, 2108, 2110, 2111, 2112, 11102051, 11102056})
        for (const int level : {1, 6, 12, 18, 24})
            EXPECT_LT(cost(foe, level / 6 * 6 + 5), cost(foe, level) * 1.1) << foe << " from level " << level;
}

}  // namespace battle_test
