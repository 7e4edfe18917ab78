/*
 * Casts skills on small floors and checks whom they hit, when they do and where everybody stands
 * afterwards. Some skills come from the sample game by their number; others are written as XML by
 * MakeSkill, which fills in whatever a test leaves out. A test either plays a whole turn or uses
 * Cast, which puts the action straight into the caster's queue and waits for it outside of any
 * turn. Targets are mostly dummies with 1000 health, so that a hit is any loss from that number.
 * Tests that run several cases on one floor remove their units in between, so that the cells are
 * free again.
 */
#include <deque>

#include "actors/Battle.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/Walking.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/battle/PassiveDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "engine/base/Xml.h"
#include "engine/files/Bundle.h"
#include "stage/map/BlockTile.h"
#include "support/Files.h"

namespace cast_test {

constexpr int STRIKE = 10101011, RUSH = 12301011, REED_ARROW = 20101011, SKEWER = 22103011, WEATHER = 22201011,
              LEAP = 22303011, WHIRLPOOL = 12201011, STAY_PUT = 22102011, TONGUE = 210602;
constexpr int ARCHER = 20010, SLIME = 2101, TOAD = 2106, SERGEANT = 2103, BELLRINGER = 2104, GREAT_TOAD = 2111;
constexpr int CRATE = 100200111, CHEST = 100200121, GARGOYLE = 512;

class Casts : public Battle {
protected:
    // Nobody misses and nobody falls.
    Unit& AddDummy(int x, int y, int id = SLIME) {
        Unit& unit = AddUnit(id, x, y);
        // The maximum goes up first, so that the 1000 set next is within what the unit may have.
        unit.Parameter()->AddInfluence(Influence::CreateFromString("MaxHp=1000"));
        unit.SetHp(1000);
        return unit;
    }
    // Holds only for units whose health was set to 1000, such as dummies or a hero given that much
    // by the test.
    static bool IsHit(const Unit& dummy) { return dummy.Hp() < 1000; }

    // As it stands, a blow at one enemy up to five cells away, which never misses.
    struct Kind {
        // Each member is a piece of XML attributes that goes into the skill as it is. Setting one
        // replaces all of its default: a test that sets target for a push has to repeat atk="1" if
        // the skill should also hurt.
        std::string skill = R"(skillAni="_attack_01")", aim = R"(setId="3")", hit = R"(setId="2" hitCondition="2")";
        std::string target = R"(type="ENEMY" atk="1")", more = {};
    };
    const SkillDescriptor& MakeSkill(const Kind& kind) {
        const std::string xml = R"(<skill id="1" rarity="COMMON" )" + kind.skill + "><skillAreas><targetArea " +
                                kind.aim + "/><hitArea " + kind.hit +
                                R"(/></skillAreas><targeting><target perfectHit="true" )" + kind.target +
                                "/></targeting>" + kind.more + "</skill>";
        // The caller gets a reference into the deque, and adding more skills at its end leaves
        // earlier references valid.
        return skills.emplace_back(engine::ParseXml(xml)->document_element());
    }
    // Along one of the eight directions, five cells far.
    const SkillDescriptor& MakeShot(ProjectileData::MoveType flight, const std::string& hit, int effect = 0) {
        // Sets the kind of flight by its number. An effect of 0 is what tests pass that don't look
        // at the effect.
        return MakeSkill({.skill = R"(skillType="PROJECTILE" skillAni="_shoot_")",
                          .aim = R"(setId="12")",
                          .hit = hit,
                          .more = "<projectile moveType=\"" + std::to_string(static_cast<int>(flight)) +
                                  "\" effect=\"" + std::to_string(effect) + "\"/>"});
    }
    // Outside of any turn: nobody answers.
    void Cast(Unit& caster, const SkillDescriptor& skill, GridCell cell) {
        caster.Controller()->AddActionQueue(Skill(caster, skill, cell));
        const float seconds = Wait([&] { return IsIdle(caster); });
        // Wait gives 0 when the caster is idle from the start, which means the skill was never
        // taken on, and -1 when it never gets done. Both fail here.
        EXPECT_TRUE(0 < seconds && seconds < 2) << "it took " << seconds << " s";
        // Leaves time for what goes on after the caster is done, such as the slide of a pushed
        // target.
        Pass(1);
    }
    void Remove(Unit& unit) {
        // The cells are given back before the unit goes, so that the next case can put somebody
        // there.
        stage.ReleaseGrid(unit);
        stage.RemoveUnit(&unit);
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
    // The blow falls about 0.3 seconds into the clip and not at the start of the cast.
    EXPECT_NEAR(Wait([&] { return IsHit(slime); }), 0.3f, 0.05f);
    EXPECT_TRUE(slime.Animator()->IsPlaying("slime_hit_01"));
    EXPECT_EQ(hero.Dir(), Direction::RIGHT);
    ASSERT_GT(Wait([&] { return stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control); }), 0);
    EXPECT_FALSE(map().GetBlockTile(1, 0)->IsHighlighting());
}

TEST_F(Casts, KeepTheirCellsLitUntilTheSkillThatFollowsIsOver) {
    Draw({"....", "....", "...."});
    Unit& hero = AddHero(1, 1);
    Unit& slime = AddDummy(2, 1);
    stage.StartTurn(Skill(hero, WHIRLPOOL, {1, 1}));
    Pass(0.02f);
    bool wentDark = false, blinked = false;
    ASSERT_GT(Wait([&] {
                  // Looks for dark before this frame is added to it, so blinked means lit again
                  // after having been dark. The cells may go dark once, at the end, but not
                  // between the two skills.
                  const bool isLit = map().GetBlockTile(2, 1)->IsHighlighting();
                  blinked |= wentDark && isLit;
                  wentDark |= !isLit;
                  return stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control);
              }),
              0);
    // The slime stood at 2, so it was pushed by one cell.
    EXPECT_EQ(slime.x(), 3) << "the second turn pushes";
    EXPECT_TRUE(wentDark && !blinked);
}

TEST_F(Casts, SendArrowsThatTakeTheirTime) {
    Draw({"......"});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& between = AddDummy(2, 0);
    Unit& slime = AddDummy(4, 0);
    stage.StartTurn(Skill(archer, REED_ARROW, {4, 0}));
    // The arrow hangs below the archer while it flies, and its appearance marks the shot.
    const float shot = Wait([&] { return archer.Host().Find("Projectile(Clone)"); });
    EXPECT_NEAR(shot, 0.52f, 0.05f);
    // Counted from the moment the arrow appears, so this is the time of the flight alone.
    EXPECT_GT(Wait([&] { return IsHit(slime); }), 0.04f);
    EXPECT_FALSE(IsHit(between)) << "it was meant for somebody else";
    ASSERT_GT(Wait([&] { return IsIdle(archer); }), 0);
    EXPECT_FALSE(archer.Host().Find("Projectile(Clone)"));
}

TEST_F(Casts, AreHeardWhenTheClipAsksForTheirSound) {
    Draw({"..."});
    Unit& archer = AddHero(0, 0, ARCHER);
    AddDummy(2, 0);
    Make("Sounds").Add<SoundManager>();
    const auto isHeard = [] {
        const auto sources = SoundManager::Instance()->Host().GetAllInChildren<engine::AudioSource>();
        return std::ranges::any_of(sources, [](const engine::AudioSource* source) {
            return source->IsPlaying() && source->Clip()->path == "Sound/Effect/bell";
        });
    };
    // The number after the colon is the sound, the word before it the moment in the clip. That is
    // the moment at which the arrow left in the test above, hence the same 0.52 seconds.
    const SkillDescriptor& bell = MakeSkill({.skill = R"(skillAni="_shoot_" sound="shot:401")"});
    archer.Controller()->AddActionQueue(Skill(archer, bell, {2, 0}));
    EXPECT_NEAR(Wait(isHeard), 0.52f, 0.05f);
}

TEST_F(Casts, StrikeWithTheSecondWeaponWhereABowIsTooLong) {
    Draw({"..."});
    Unit& archer = AddHero(0, 0, ARCHER);
    // Right beside the archer, where the same skill strikes without an arrow.
    Unit& slime = AddDummy(1, 0);
    // The knife is part of the model all the time and is merely shown for the blow, so its being
    // active tells which weapon is in use.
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
    // Two stand in the line of the shot, and one a row above it, beyond the reach of the skewer
    // but not of the rain.
    Unit &first = AddDummy(2, 0), &second = AddDummy(4, 0), &beside = AddDummy(3, 1);
    ASSERT_TRUE(Turn(Skill(archer, SKEWER, {4, 0})));
    EXPECT_TRUE(IsHit(first) && IsHit(second));
    EXPECT_FALSE(IsHit(beside));
    ASSERT_TRUE(Turn(Skill(archer, WEATHER, {4, 0})));
    EXPECT_TRUE(IsHit(beside)) << "the rain falls around the cell, too";
}

TEST_F(Casts, HitAllOnTheirWayOrTheFirstOrTheChosenOne) {
    using enum ProjectileData::MoveType;
    Draw({"......."});
    Unit& archer = AddHero(0, 0, ARCHER);
    // Without a hitCondition everybody in the area is hit, with 1 the first on the way, with 2 the
    // one aimed at.
    const char *all = R"(setId="11")", *first = R"(setId="11" hitCondition="1")",
               *chosen = R"(setId="2" hitCondition="2")";
    const struct {
        ProjectileData::MoveType flight;
        const char *hit, *who;  // of a friend and three foes in a row; the second foe is aimed at
    } cases[] = {
        {LINEAR, first, ".!.."},  {PARABOLA, all, ".!!!"},    {PARABOLA, first, ".!.."},   {PARABOLA, chosen, "..!."},
        {LIGHTNING, all, ".!!!"}, {LIGHTNING, first, ".!.."}, {LIGHTNING, chosen, "..!."},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(EnumName(one.flight)) + " " + one.hit);
        // They stand at 1, 2, 3 and 5, and the signs follow that order. The shot is aimed at 3, so
        // ".!!!" also says that it flies on to the foe at 5.
        Unit* const row[] = {&AddDummy(1, 0), &AddDummy(2, 0), &AddDummy(3, 0), &AddDummy(5, 0)};
        // A friend at the very front shows that the first to be hit is the first foe and not just
        // the first in the way.
        row[0]->SetTeam(ActorTeam::PLAYER);
        Cast(archer, MakeShot(one.flight, one.hit), {3, 0});
        std::string who;
        // The comma keeps both in one statement: the hit is noted before the unit is taken off the
        // floor.
        for (Unit* unit : row) who += IsHit(*unit) ? "!" : ".", Remove(*unit);
        EXPECT_EQ(who, one.who);
        EXPECT_FALSE(archer.Host().Find("Projectile(Clone)"));
    }
}

TEST_F(Casts, StretchALightningAsFarAsItGets) {
    constexpr int BOLT = 9001;
    // Brings in a prefab with nothing but the child that the lightning moves to its far end, so
    // the test can read how far it reaches.
    ResourceManager::Instance().RegisterAssetBundle(
        engine::Bundle::Open("bolt", Tar({{"assets/assetbundle/root/prefab/effect/bolt.prefab",
                                           R"(<object> <object name="LightningEnd"/> </object>)"}})));
    TableManager::Instance().LoadTable("effect",
                                       TableAsset(R"(<t><effect id="9001" name="bolt" childType="LOCAL"/></t>)"));
    Draw({"......."});
    Unit& archer = AddHero(0, 0, ARCHER);
    AddDummy(3, 0);
    // Without a condition the lightning goes its full five cells although a foe stands at 3. If it
    // stops at the first, it ends at that foe.
    for (const auto& [hit, x] : {std::pair{R"(setId="11")", 5}, {R"(setId="11" hitCondition="1")", 3}}) {
        Cast(archer, MakeShot(ProjectileData::MoveType::LIGHTNING, hit, BOLT), {3, 0});
        const engine::Object* end = archer.Host().FindBelow("LightningEnd");
        ASSERT_TRUE(end);
        EXPECT_LT(glm::distance(end->Position(), StageInstance::GetActorPosition(x, 0)), 0.05f) << hit;
    }
}

TEST_F(Casts, HitWhoIsLargeOnceOrOnEachOfItsCells) {
    Draw({"....",  //
          "...."});
    Unit& hero = AddHero(0, 0);
    // Makes every blow equally strong, with no critical ones. Otherwise the losses below couldn't
    // be compared as multiples.
    for (const char* number : {"AttackMin=10", "AttackMax=10", "Critical=0"})
        hero.Parameter()->AddInfluence(Influence::CreateFromString(number));
    const auto damage = [&](const Kind& kind) {
        Unit& toad = AddDummy(1, 0, GREAT_TOAD);
        Cast(hero, MakeSkill(kind), {1, 0});
        const int lost = 1000 - toad.Hp();
        Remove(toad);
        return lost;
    };
    const int once = damage({.hit = R"(setId="8")"});
    EXPECT_GT(once, 0);
    // The large toad covers two by two cells. An area over all of it hits once, or with multiHit
    // four times.
    EXPECT_EQ(damage({.hit = R"(setId="8" multiHit="true")"}), 4 * once);
    const auto shot = [](const char* hit) {
        return Kind{.skill = R"(skillType="PROJECTILE" skillAni="_shoot_")",
                    .hit = hit,
                    .more = R"(<projectile moveType="1"/>)"};
    };
    EXPECT_EQ(damage(shot(R"(setId="11")")), once);
    // A shot along row 0 crosses only two of the four cells, so it counts twice.
    EXPECT_EQ(damage(shot(R"(setId="11" multiHit="true")")), 2 * once);

    EgoPlayer::Instance().SetLevel(10);  // far from the next one
    AddDummy(0, 1, BELLRINGER);          // with a boss left, the fight goes on
    Unit& last = AddUnit(GREAT_TOAD, 1, 0);
    last.SetHp(1);
    const int exp = EgoPlayer::Instance().Exp() + last.RewardExp();
    Cast(hero, MakeSkill({.hit = R"(setId="8" multiHit="true")"}), {1, 0});
    // Four blows land on a toad with 1 health, but its reward is paid a single time.
    EXPECT_EQ(EgoPlayer::Instance().Exp(), exp) << "it dies once";
}

TEST_F(Casts, PinAFoeForAsLongAsTheirTextSays) {
    Draw({"......"});
    Unit& archer = AddHero(0, 0, ARCHER);
    // With this much accuracy the pin can't miss, and the course depends on the skill alone.
    archer.Parameter()->AddInfluence(Influence::CreateFromString("Accuracy=1000"));
    Unit& slime = AddDummy(5, 0);
    ASSERT_TRUE(Turn());  // it has seen her
    std::string course;
    for (int turn = 0; turn < 4; ++turn) {
        ASSERT_TRUE(Turn(turn == 0 ? Skill(archer, STAY_PUT, {5, 0}) : nullptr));
        course += std::to_string(slime.x());
    }
    // The slime stays at 5 in the turn of the cast and in the next one. Then it comes closer by
    // one cell a turn, to 4 and to 3.
    EXPECT_EQ(course, "5543");
}

TEST_F(Casts, ChargeUntilSomebodyIsHitAndPushed) {
    Draw({"........."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(3, 0);
    ASSERT_TRUE(Turn(Skill(hero, RUSH, {3, 0})));
    Pass(0.2f);
    EXPECT_TRUE(IsHit(slime));
    // The charge ends on the cell before the slime, at 2, and the blow sends the slime on from 3
    // to 5.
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
    // The wall at 4 lies between the archer and the chosen cell 5, so the leap ends on the last
    // cell before it. The slime at 1 was no such hindrance in the first leap.
    EXPECT_EQ(archer.Cell(), (GridCell{3, 0}));
}

TEST_F(Casts, JumpOverOthersAndStrikeAroundTheChosenCell) {
    // The chosen cell is always 2. A jump of type 2 goes on to 3, unless selectMoveTarget keeps it
    // at 2 or a wall at 3 does. Type 1 ends at 2.
    const struct {
        const char *floor, *move;
        int lands;
    } cases[] = {
        {"......", R"(moveType="2")", 3},
        {"......", R"(moveType="2" selectMoveTarget="true")", 2},
        {"...#..", R"(moveType="2")", 2},
        {"......", R"(moveType="1")", 2},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(one.floor) + " " + one.move);
        // The last string is row 0, so the case decides the floor on which the hero moves, and the
        // row above is always open.
        Draw({"......", one.floor});
        Unit &hero = AddUnit(ARCHER, 0, 0, ActorTeam::PLAYER), &below = AddDummy(1, 0);
        Unit &left = AddDummy(0, 1), &there = AddDummy(3, 1);
        const std::string move = "<move " + std::string(one.move) + "/>";
        Cast(hero,
             MakeSkill({.skill = R"(skillType="MOVE" skillAni="_rush_")",
                        .aim = R"(setId="7")",
                        .hit = R"(setId="1" hitCondition="2")",
                        .more = move}),
             {2, 0});
        EXPECT_EQ(hero.Cell(), (GridCell{one.lands, 0}));
        EXPECT_TRUE(StandsOnItsCell(hero));
        // The blow falls around the chosen cell 2 and not around the landing cell: the dummy above
        // 3 is hit in every case, the one above the start in none.
        EXPECT_TRUE(IsHit(there));
        EXPECT_FALSE(IsHit(left));
        for (Unit* unit : {&hero, &below, &left, &there}) Remove(*unit);
    }
}

TEST_F(Casts, GoTheirWayOnceThoughTheClipForItRepeats) {
    Draw({"............"});
    for (const char* type : {"0", "1", "2", "3"}) {
        Unit& hero = AddUnit(ARCHER, 0, 0, ActorTeam::PLAYER);
        Cast(hero,
             MakeSkill({.skill = R"(skillType="MOVE" skillAni="_rush_" loopAni="_rush_")",
                        .aim = R"(setId="12")",
                        .more = "<move moveType=\"" + std::string(type) + "\"/>"}),
             {5, 0});
        EXPECT_EQ(hero.Cell(), (GridCell{5, 0})) << type;
        EXPECT_TRUE(StandsOnItsCell(hero)) << type;
        Remove(hero);
    }
}

TEST_F(Casts, LandThoughTheyEndInTheAir) {
    Draw({"......"});
    Unit& archer = AddUnit(ARCHER, 0, 0, ActorTeam::PLAYER);
    const SkillDescriptor& leap = MakeSkill(
        {.skill = R"(skillType="MOVE" skillAni="_rush_")", .aim = R"(setId="12")", .more = R"(<move moveType="2"/>)"});
    archer.Controller()->AddActionQueue(Skill(archer, leap, {5, 0}));
    // Waits until the body is past cell 1, which is well in the air on the way to 5.
    ASSERT_GT(Wait([&] { return PlaceOf(archer).x > StageInstance::GetActorPosition(1, 0).x; }), 0);
    ActorActionDie::Kill(archer);
    Pass(0.1f);
    EXPECT_EQ(archer.Cell(), (GridCell{5, 0}));
    // Compared exactly: the dead archer has to be set down on his cell and not left near it or
    // above it.
    EXPECT_EQ(PlaceOf(archer), archer.GetCenterPosition());
}

TEST_F(Casts, LandBesideWhoeverHasComeFirst) {
    Draw({".....",  //
          "....."});
    Unit& archer = AddHero(0, 0, ARCHER);
    Unit& friendly = AddUnit(ARCHER, 4, 0, ActorTeam::PLAYER);
    // Queued first, so the archer gets the cell both of them want. The other one has to make do
    // with a cell at distance 1.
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
    toad.Parameter()->AddInfluence(Influence::CreateFromString("Accuracy=1000"));
    // The second round kills the toad in the middle of the pull. The hero must reach the cell even
    // when nobody is left to pull.
    for (const bool dies : {false, true}) {
        // Puts the hero back at the far end, first the cell and then the body, since the round
        // before has left him beside the toad.
        ASSERT_TRUE(stage.TryAcquireGrid(hero, GridCell{0, 0}));
        StandOnCell(hero);
        toad.Controller()->AddActionQueue(Skill(toad, *toad.FindSkill(TONGUE), {0, 0}));
        // The cell changes to 3 while the body is still being dragged, which is the moment in
        // which the toad dies in the second round.
        ASSERT_GT(Wait([&] { return hero.x() == 3; }), 0);
        if (dies) ActorActionDie::Kill(toad);
        Pass(1.5f);
        EXPECT_TRUE(StandsOnItsCell(hero)) << "the toad " << (dies ? "dies" : "lives");
        EXPECT_TRUE(IsHit(hero));
    }
}

TEST_F(Casts, PullTheirTargetWhenATrapCastsThem) {
    Draw({"......"});
    Unit& hero = AddHero(4, 0);
    hero.SetHp(1000);
    Gimmick& gargoyle = AddGimmick(GARGOYLE, 0, 0);
    gargoyle.SetDir(Direction::RIGHT);
    // Has no clip for the caster, since a trap casts it. The pull is level 9 and deals no damage,
    // as target is set without atk.
    const SkillDescriptor& tongue = MakeSkill({.skill = R"(skillType="PROJECTILE")",
                                               .hit = R"(setId="11")",
                                               .target = R"(type="ENEMY" efPullType="1" efMoveBalanceLv="9")",
                                               .more = R"(<projectile moveType="1"/>)"});
    gargoyle.Controller()->AddActionQueue(SkillFactory::GetSkill(gargoyle, tongue)->Cast(hero.Cell()));
    // The hero takes the cell next to the gargoyle before his body gets there, so the trap has to
    // stay busy until then.
    ASSERT_GT(Wait([&] { return hero.x() == 1; }), 0);
    EXPECT_FALSE(IsIdle(gargoyle)) << "the turn waits until the hero has come";
    ASSERT_GT(Wait([&] { return IsIdle(gargoyle); }), 0);
    EXPECT_TRUE(StandsOnItsCell(hero));
}

TEST_F(Casts, ShowTheirEffectWhileTheyRun) {
    Draw({"..."});
    Unit& hero = AddHero(0, 0);
    const SkillDescriptor& skill = MakeSkill({.skill = R"(skillAni="_attack_01" loopEffect="1018")"});
    hero.Controller()->AddActionQueue(Skill(hero, skill, {1, 0}));
    Pass(0.1f);
    // The effect is an object below the hero whose name is made of the actor's id, the effect's
    // number and a 0.
    const auto isShown = [&] { return hero.Host().FindBelow(std::to_string(hero.Id()) + ";1018;0") != nullptr; };
    EXPECT_TRUE(isShown());
    ASSERT_GT(Wait([&] { return IsIdle(hero); }), 0);
    Pass(0.02f);
    EXPECT_FALSE(isShown());
}

TEST_F(Casts, ChangePlacesOrLeaveNoTrace) {
    Draw({"......"});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(3, 0);
    // Without atk the swap does no damage, so nothing but the places changes.
    const SkillDescriptor& swap = MakeSkill({.target = R"(type="ENEMY" efChangePos="true" efMoveBalanceLv="9")"});
    ASSERT_TRUE(Turn(Skill(hero, swap, {3, 0})));
    EXPECT_EQ(hero.x(), 3);
    EXPECT_EQ(slime.x(), 0);
    EXPECT_TRUE(StandsOnItsCell(hero) && StandsOnItsCell(slime));

    ASSERT_TRUE(Turn(Skill(hero, swap, {1, 0})));  // where nobody is
    // With nobody to change places with, the cast has to end cleanly: the hero stays at 3, goes
    // back to idling and no cell stays lit.
    EXPECT_EQ(hero.x(), 3);
    EXPECT_EQ(hero.State().ActiveStateName(), "IDLE");
    EXPECT_TRUE(map().HighlightTiles().empty());
}

TEST_F(Casts, MoveNobodyWhoStandsFirm) {
    Draw({"......",  //
          "......"});
    const auto swap = [](int level) {
        return Kind{.target =
                        R"(type="ENEMY" atk="1" efChangePos="true" efMoveBalanceLv=")" + std::to_string(level) + '"'};
    };
    const auto pull = [](int level) {
        return Kind{.skill = R"(skillType="PROJECTILE" skillAni="_shoot_")",
                    .target = R"(type="ENEMY" atk="1" efPullType="1" efMoveBalanceLv=")" + std::to_string(level) + '"',
                    .more = R"(<projectile moveType="1"/>)"};
    };
    // A refused swap leaves 0 and 3 as they are, a granted one makes them 3 and 0. A granted pull
    // brings the foe from 3 to 1, next to the hero.
    const struct {
        Kind kind;
        int foe, heroAt, foeAt;
    } cases[] = {
        // The sergeant resists up to the level 3, whoever is large resists all.
        {swap(3), SERGEANT, 0, 3}, {swap(4), SERGEANT, 3, 0}, {swap(9), GREAT_TOAD, 0, 3},
        {pull(3), SERGEANT, 0, 3}, {pull(4), SERGEANT, 0, 1}, {pull(9), GREAT_TOAD, 0, 3},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.kind.target + " on " + std::to_string(one.foe));
        Unit &hero = AddUnit(ARCHER, 0, 0, ActorTeam::PLAYER), &foe = AddDummy(3, 0, one.foe);
        Cast(hero, MakeSkill(one.kind), {3, 0});
        EXPECT_EQ(hero.x(), one.heroAt);
        EXPECT_EQ(foe.x(), one.foeAt);
        EXPECT_TRUE(StandsOnItsCell(hero) && StandsOnItsCell(foe));
        // Resisting the move doesn't ward off the damage. The one case left out is the swap that
        // succeeds.
        if (one.heroAt == 0) EXPECT_TRUE(IsHit(foe)) << "the blow lands all the same";
        Remove(hero), Remove(foe);
    }
}

TEST_F(Casts, SummonThingsAndBreakNothingButThings) {
    Draw({".....",  //
          "....."});
    Unit& hero = AddHero(0, 0);
    const Unit& slime = AddDummy(1, 0);
    const Prop& chest = AddProp(CHEST, 1, 1);
    const auto crates = [](int count) {
        return Kind{.hit = R"(setId="5")",
                    .target = R"(type="NONE" efPropSpawnType="1" efPropSpawnValue=")" + std::to_string(CRATE) +
                              R"(" efPropSpawnCount=")" + std::to_string(count) + '"'};
    };
    Cast(hero, MakeSkill(crates(4)), {1, 0});
    // Four are asked for and the area has three cells, so none is put down at all. The one prop
    // counted is the chest.
    EXPECT_EQ(stage.Props().size(), 1u) << "three cells are too few";
    Cast(hero, MakeSkill(crates(3)), {1, 0});
    // Three crates fit the area, but the slime stands on one of its cells, so two are put down
    // next to the chest. Cells that are taken cost a crate and don't stop the others.
    ASSERT_EQ(stage.Props().size(), 3u) << "one of them is taken";
    // The chest was added first and has index 0, so the crates at 2 and 3 have the indices 1 and
    // 2.
    for (const int x : {2, 3}) EXPECT_EQ(stage.GetActorOnGrid(x, 0), stage.Props()[x - 1].Get());

    // Aims at things instead of foes. The crates vanish and free their cells, while the slime in
    // the same row isn't hurt.
    Cast(hero, MakeSkill({.hit = R"(setId="9")", .target = R"(type="PROP" atk="1")"}), {1, 0});
    for (const int x : {2, 3}) EXPECT_TRUE(stage.CanAcquireGrid(hero, x, 0));
    EXPECT_FALSE(IsHit(slime));
    EXPECT_EQ(stage.GetActorOnGrid(1, 1), &chest);
}

TEST_F(Casts, SummonWhatTheirRoomKeepsForThem) {
    Draw({"....."});
    // The level needs a floor before the stage can play it, and the room is added after that, to
    // the map then in use.
    dungeon._levelDict[1]._floors.emplace_back();
    stage.Play(dungeon, 1, 0);
    map().Rooms().emplace_back().BlockId = 7;
    BlockPropTemplateDescriptor group;
    // The skill below asks for this category with its spawn value 5, and the template of the
    // room's block 7 holds what belongs to it.
    group.Category = {5};
    group.Props = {{.Id = CRATE, .x = 4, .y = 0}};
    TableManager::Instance().GetBlockTemplate(dungeon._id, 7)->_props.Add(1, group);
    Unit& hero = AddHero(0, 0);
    hero.SetBlockId(1);
    Cast(hero, MakeSkill({.target = R"(type="NONE" efPropSpawnType="2" efPropSpawnValue="5")"}), {1, 0});
    ASSERT_EQ(stage.Props().size(), 1u);
    // The crate stands where the template puts it, at 4, and not at cell 1, where the skill was
    // aimed.
    EXPECT_EQ(stage.GetActorOnGrid(4, 0), stage.Props().front().Get());
}

TEST_F(Casts, GiveTheirCasterWhatItsPassivesPromiseForTheirKind) {
    constexpr int STRENGTH = 801;
    Draw({"..."});
    // The skill is of the kinds 1 and 2. A passive for 2 fits and one for 3 doesn't, and a chance
    // of 0 gives nothing even if the kind fits.
    const struct {
        int category;
        float chance;
        bool gains;
    } cases[] = {{2, 1, true}, {3, 1, false}, {2, 0, false}};
    for (const auto& [category, chance, gains] : cases) {
        PassiveDescriptor passive;
        passive._type = PassiveType::SKILL_CONDITION_ABNORMALITY;
        passive._skillCategory = category, passive._prob = chance, passive._abnormality = STRENGTH;
        Unit& hero = AddUnit(ARCHER, 0, 0, ActorTeam::PLAYER);
        hero.AddPassiveSkill(std::make_shared<PassiveSkill>(passive, 0));
        // Taken after the passive is added, so a difference can come only from the cast.
        const float attack = hero.GetValue(ActorParameterType::AttackMax);
        Cast(hero, MakeSkill({.skill = R"(skillAni="_attack_01" category="1;2")"}), {1, 0});
        EXPECT_EQ(hero.GetValue(ActorParameterType::AttackMax) > attack, gains) << category << " by " << chance;
        Remove(hero);
    }
}

TEST_F(Casts, StepBehindTheirTargetAndFaceIt) {
    Draw({".....",  //
          "....."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddDummy(2, 0);
    // Facing left, the slime has its back towards cell 3. That is where the hero has to appear,
    // turned left to look at it.
    slime.SetDir(Direction::LEFT);
    ASSERT_TRUE(Turn(Skill(hero, MakeSkill({.target = R"(type="ENEMY" efMoveBackPos="true" atk="1")"}), {2, 0})));
    EXPECT_EQ(hero.Cell(), (GridCell{3, 0}));
    EXPECT_EQ(hero.Dir(), Direction::LEFT);
    EXPECT_TRUE(IsHit(slime));
}

}  // namespace cast_test
