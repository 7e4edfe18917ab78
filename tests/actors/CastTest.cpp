#include <deque>

#include "actors/Battle.h"
#include "engine/base/Xml.h"
#include "stage/BlockTile.h"

namespace cast_test {

constexpr int STRIKE = 10101011, RUSH = 12301011, REED_ARROW = 20101011, SKEWER = 22103011, WEATHER = 22201011,
              LEAP = 22303011, TONGUE = 210602;
constexpr int ARCHER = 20010, SLIME = 2101, TOAD = 2106;

class Casts : public Battle {
protected:
    // Nobody misses and nobody falls.
    Unit& AddDummy(int x, int y, int id = SLIME) {
        Unit& unit = AddUnit(id, x, y);
        unit.Parameter()->AddInfluence(Influence::CreateFromString("MaxHp=1000"));
        unit.SetHp(1000);
        return unit;
    }
    static bool IsHit(const Unit& dummy) { return dummy.Hp() < 1000; }

    const SkillDescriptor& MakeSkill(const std::string& target) {
        return skills.emplace_back(
            engine::ParseXml(
                "<skill id=\"1\" rarity=\"COMMON\" skillAni=\"_attack_01\"><skillAreas><targetArea setId=\"3\"/>"
                "<hitArea setId=\"2\" hitCondition=\"2\"/></skillAreas><targeting><target type=\"ENEMY\" " +
                target + "/></targeting></skill>")
                ->document_element());
    }
    std::deque<SkillDescriptor> skills;
};

TEST_F(Casts, StrikeWhenTheClipSaysSo) {
    Draw({"..."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(1, 0);
    stage.StartTurn(Skill(hero, STRIKE, {1, 0}));
    Pass(0.02f);
    EXPECT_TRUE(map().GetBlockTile(1, 0)->IsHighlighting());
    EXPECT_NEAR(Wait([&] { return IsHit(slime); }), 0.3f, 0.05f);
    EXPECT_TRUE(slime.Animator()->IsPlaying("slime_hit_01"));
    EXPECT_EQ(hero.Dir(), Direction::RIGHT);
    ASSERT_GT(Wait([&] { return stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control); }), 0);
    EXPECT_FALSE(map().GetBlockTile(1, 0)->IsHighlighting());
}

TEST_F(Casts, SendArrowsThatTakeTheirTime) {
    Draw({"......"});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& between = AddDummy(2, 0);
    Unit& slime = AddDummy(4, 0);
    stage.StartTurn(Skill(archer, REED_ARROW, {4, 0}));
    const float shot = Wait([&] { return archer.Host().Find("Projectile(Clone)"); });
    EXPECT_NEAR(shot, 0.52f, 0.05f);
    EXPECT_GT(Wait([&] { return IsHit(slime); }), 0.04f);
    EXPECT_FALSE(IsHit(between)) << "it was meant for somebody else";
    ASSERT_GT(Wait([&] { return IsIdle(archer); }), 0);
    EXPECT_FALSE(archer.Host().Find("Projectile(Clone)"));
}

TEST_F(Casts, StrikeWithTheSecondWeaponWhereABowIsTooLong) {
    Draw({"..."});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& slime = AddDummy(1, 0);
    const engine::Object& knife = *archer.ModelInstance()->FindBelow("subweaponpoint_01");
    stage.StartTurn(Skill(archer, REED_ARROW, {1, 0}));
    Wait([&] { return IsHit(slime); });
    EXPECT_TRUE(IsHit(slime));
    EXPECT_TRUE(knife.Active());
    ASSERT_GT(Wait([&] { return IsIdle(archer); }), 0);
    Pass(0.1f);
    EXPECT_FALSE(knife.Active());
}

TEST_F(Casts, SendArrowsThroughAllOrDownOnAll) {
    Draw({".......",  //
          "......."});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit &first = AddDummy(2, 0), &second = AddDummy(4, 0), &beside = AddDummy(3, 1);
    ASSERT_TRUE(Turn(Skill(archer, SKEWER, {4, 0})));
    EXPECT_TRUE(IsHit(first) && IsHit(second));
    EXPECT_FALSE(IsHit(beside));
    ASSERT_TRUE(Turn(Skill(archer, WEATHER, {4, 0})));
    EXPECT_TRUE(IsHit(beside)) << "the rain falls around the cell, too";
}

TEST_F(Casts, ChargeUntilSomebodyIsHitAndPushed) {
    Draw({"........."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(3, 0);
    ASSERT_TRUE(Turn(Skill(hero, RUSH, {3, 0})));
    Pass(0.2f);
    EXPECT_TRUE(IsHit(slime));
    EXPECT_EQ(hero.Cell(), (GridCell{2, 0}));
    EXPECT_EQ(slime.Cell(), (GridCell{5, 0}));
    EXPECT_TRUE(StandsOnItsCell(hero) && StandsOnItsCell(slime));
}

TEST_F(Casts, LeapOverOthersButNotThroughWalls) {
    Draw({"....#."});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& slime = AddDummy(1, 0);
    ASSERT_TRUE(Turn(Skill(archer, LEAP, {2, 0})));
    EXPECT_EQ(archer.Cell(), (GridCell{2, 0}));
    EXPECT_TRUE(StandsOnItsCell(archer));
    EXPECT_TRUE(IsHit(slime));
    ASSERT_TRUE(Turn(Skill(archer, LEAP, {5, 0})));
    EXPECT_EQ(archer.Cell(), (GridCell{3, 0}));
}

TEST_F(Casts, LandBesideWhoeverHasComeFirst) {
    Draw({".....",  //
          "....."});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& friendly = AddUnit(ARCHER, 4, 0, ActorTeam::PLAYER);
    archer.Controller()->AddActionQueue(Skill(archer, LEAP, {2, 0}));
    friendly.Controller()->AddActionQueue(Skill(friendly, LEAP, {2, 0}));
    ASSERT_GT(Wait([&] { return IsIdle(archer) && IsIdle(friendly); }), 0);
    Pass(0.1f);
    EXPECT_EQ(archer.Cell(), (GridCell{2, 0}));
    EXPECT_EQ(GridCell::GetDistance(friendly.Cell(), {2, 0}, true), 1);
    EXPECT_TRUE(StandsOnItsCell(archer) && StandsOnItsCell(friendly));
}

TEST_F(Casts, PullTheirTargetAllTheWay) {
    Draw({"....."});
    Unit& hero = AddHero(0, 0);
    hero.SetHp(1000);
    Unit& toad = AddUnit(TOAD, 4, 0);
    toad.Controller()->AddActionQueue(Skill(toad, *toad.FindSkill(TONGUE), {0, 0}));
    ASSERT_GT(Wait([&] { return hero.x() == 3; }), 0);
    Pass(1.5f);
    EXPECT_TRUE(StandsOnItsCell(hero));
    EXPECT_TRUE(IsHit(hero));
}

TEST_F(Casts, ChangePlacesOrLeaveNoTrace) {
    Draw({"......"});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(3, 0);
    const SkillDescriptor& swap = MakeSkill("efChangePos=\"true\" efMoveBalanceLv=\"9\"");
    ASSERT_TRUE(Turn(Skill(hero, swap, {3, 0})));
    EXPECT_EQ(hero.x(), 3);
    EXPECT_EQ(slime.x(), 0);
    EXPECT_TRUE(StandsOnItsCell(hero) && StandsOnItsCell(slime));

    ASSERT_TRUE(Turn(Skill(hero, swap, {1, 0})));  // where nobody is
    EXPECT_EQ(hero.x(), 3);
    EXPECT_EQ(hero.State().ActiveStateName(), "IDLE");
    EXPECT_TRUE(map().HighlightTiles().empty());
}

TEST_F(Casts, StepBehindTheirTargetAndFaceIt) {
    Draw({".....",  //
          "....."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(2, 0);
    slime.SetDir(Direction::LEFT);
    ASSERT_TRUE(Turn(Skill(hero, MakeSkill("efMoveBackPos=\"true\" perfectHit=\"true\" atk=\"1\""), {2, 0})));
    EXPECT_EQ(hero.Cell(), (GridCell{3, 0}));
    EXPECT_EQ(hero.Dir(), Direction::LEFT);
    EXPECT_TRUE(IsHit(slime));
}

}  // namespace cast_test
