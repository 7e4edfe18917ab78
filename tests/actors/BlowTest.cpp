/*
 * Deals single blows to actors on a small floor and checks what follows from them: lost health,
 * pushes, sparks, death, rewards and drops. Hit hands the damage straight to the target, without a
 * cast or a turn, and the test then lets a little time pass because the target works it off in its
 * own updates. The cell of an actor and its place in the scene are checked apart, since a pushed
 * actor takes its new cell at once and slides there afterwards. The dice are shared by the whole
 * game, so Hit seeds them anew for every blow.
 */
#include "account/EgoPlayer.h"
#include "actors/Abnormality.h"
#include "actors/Battle.h"
#include "actors/actions/ActorActionDamage.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionMove.h"
#include "data/economy/Prices.h"

namespace blow_test {

constexpr int STRIKE = 10101011, WIDE_WELCOME = 12101011;
constexpr int SLIME = 2101, STUN = 101;

class Blows : public Battle {
protected:
    // Returns whether the target has taken the blow on, not what it did. The health changes only
    // once time passes.
    bool Hit(Unit& attacker, Actor& target, int skillId = STRIKE) {
        Well512::Seed(1);  // no misses
        const auto skill = SkillFactory::GetSkill(attacker, *TableManager::Instance().FindSkill(skillId));
        return ActorActionDamage::Give(target, &attacker, skill);
    }
    const engine::Object* Spark(const char* name) { return stage.ActorsObj()->Find(name + std::string("(Clone)")); }
};

// Else the hero, far away, would count as fighting, and no door would open.
TEST_F(Blows, OfATrapStartsNoFight) {
    constexpr int JELLY = 2101, SPIKES = 511;
    Draw({"....................", "...................."});
    AddHero(0, 0);
    Unit& jelly = AddUnit(JELLY, 18, 1);
    AddGimmick(SPIKES, 18, 1);
    // The trap lies under the jelly, eighteen cells from the hero. Five turns give it time to go
    // off.
    for (int turns = 0; turns < 5; ++turns) ASSERT_TRUE(Turn());
    EXPECT_LT(jelly.Hp(), jelly.MaxHp());
    EXPECT_FALSE(jelly.Controller()->IsEngaged());
    EXPECT_FALSE(stage.IsPlayerEngaged());
}

TEST_F(Blows, LeaveNothingOfTheSlainButWhatTheyHad) {
    Draw({"....."});
    Unit& hero = AddHero(0, 0);
    // A Ref, since the stage lets go of the slime before the last check asks about it.
    const engine::Ref<Unit> slime = &AddUnit(SLIME, 1, 0);
    slime->SetHp(1);
    slime->AddAbnormality(std::make_shared<Abnormality>(STUN));
    const engine::Object& signs = slime->Host().Part("Effect");
    // The stun shows one sign above the slime. It is counted first, so that the 0 below means
    // something.
    EXPECT_EQ(signs.ChildCount(), 1);
    const int exp = EgoPlayer::Instance().Exp();
    ASSERT_TRUE(Hit(hero, *slime));
    // A few frames: enough for the blow to kill and the fall to begin, but not for the fall to
    // end.
    Pass(0.06f);
    EXPECT_TRUE(slime->Animator()->IsPlaying("slime_die_01"));
    EXPECT_EQ(signs.ChildCount(), 0) << "no stars";
    EXPECT_EQ(slime->Dir(), Direction::LEFT) << "it falls facing its killer";
    EXPECT_TRUE(stage.CanAcquireGrid(hero, 1, 0)) << "nobody has to wait for it to fall";
    EXPECT_EQ(EgoPlayer::Instance().Exp(), exp + slime->RewardExp());
    EXPECT_GT(slime->RewardExp(), 0);
    EXPECT_FALSE(IsIdle(*slime));
    // The cell is free and the experience paid at once, but the slime stays among the units until
    // it has fallen, which takes more than 0.7 seconds.
    ASSERT_GT(Wait([&] { return stage.Units().size() == 1; }), 0.7f);
    EXPECT_FALSE(slime->Host().Active());
}

TEST_F(Blows, ShakeTheGoldOutOfMonsters) {
    EgoPlayer::Instance().SetLevel(economy::MAX_LEVEL);  // no news for the server
    Draw({".........", "........."});
    // Spreads eight slimes over both rows. One of them dropping gold is enough for the check.
    for (int x = 0; x < 8; ++x) ActorActionDie::Kill(AddUnit(SLIME, x, x % 2));
    EXPECT_GT(Wait([&] { return stage.ActorsObj()->FindBelow("gold(Clone)"); }), 0.9f) << "after they have fallen";
    EXPECT_GT(Wait([&] { return stage.Units().empty(); }), 0);
}

TEST_F(Blows, DontStopWhoIsWalking) {
    Draw({"...."});
    Unit &hero = AddHero(0, 0), &slime = AddUnit(SLIME, 3, 0);
    const auto step = Queue<ActorActionMove>(hero, Direction::RIGHT);
    Pass(0.06f);
    Well512::Seed(1);
    ASSERT_TRUE(ActorActionDamage::Give(hero, &slime, SkillFactory::GetDefaultSkill(slime)));
    const int hp = hero.Hp();
    Pass(0.06f);
    EXPECT_LT(hero.Hp(), hp);
    ASSERT_FALSE(step->IsOver());
    // The blow lands during the step, and the hero must neither break it off nor leave the state
    // of walking.
    EXPECT_EQ(hero.State().ActiveStateName(), "MOVE");
}

TEST_F(Blows, PushTheirTargetAwayOrBesideWhatIsBehindIt) {
    Draw({"......",  //
          "######"});
    // The last string drawn is row 0, so both stand on the open row 1 with a wall below them.
    Unit& hero = AddHero(2, 1);
    Unit& slime = AddUnit(SLIME, 3, 1);
    slime.SetHp(1000);
    ASSERT_TRUE(Hit(hero, slime, WIDE_WELCOME));
    Pass(0.06f);
    EXPECT_EQ(slime.Cell(), (GridCell{4, 1}));
    // The cell has already changed from 3 to 4, while the body is still on its way there.
    EXPECT_LT(PlaceOf(slime).x, slime.GetCenterPosition().x) << "it slides";
    Pass(0.5f);
    EXPECT_TRUE(StandsOnItsCell(slime));
}

TEST_F(Blows, HitWhoeverIsBusyAllTheSame) {
    Draw({"....."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddUnit(SLIME, 2, 0);
    slime.SetHp(1000);
    const auto step = Queue<ActorActionMove>(slime, Direction::LEFT);
    ASSERT_TRUE(Hit(hero, slime));
    Pass(0.04f);
    EXPECT_LT(slime.Hp(), 1000);
    // The damage is taken while the action that was running keeps running, so the slime also
    // arrives where it was going.
    EXPECT_EQ(step->State(), ActorActionBase::ActionState::RUN) << "it goes on walking";
    Pass(1);
    EXPECT_TRUE(StandsOnItsCell(slime));
}

TEST_F(Blows, SparkOnceInAWhile) {
    Draw({"....."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddUnit(SLIME, 1, 0);
    slime.SetHp(1000);
    Pass(0.5f);
    ASSERT_TRUE(Hit(hero, slime));
    Pass(0.04f);
    // The first blow after a pause gives the bright spark, one that follows at once the plain one.
    // The slime's blow at the hero leaves a spark of another kind.
    EXPECT_TRUE(Spark("slash_00_lighting"));
    ASSERT_TRUE(Hit(hero, slime));
    Pass(0.04f);
    EXPECT_TRUE(Spark("slash_00"));
    hero.SetHp(1000);
    ASSERT_TRUE(Hit(slime, hero));
    Pass(0.04f);
    EXPECT_TRUE(Spark("blunt_00"));
}

TEST_F(Blows, KillOnlyOnce) {
    Draw({"....."});
    Unit& hero = AddHero(0, 0);
    Unit& slime = AddUnit(SLIME, 1, 0);
    EXPECT_TRUE(ActorActionDie::Kill(slime, &hero));
    // A second death would pay out its reward again, so it has to be refused.
    EXPECT_FALSE(ActorActionDie::Kill(slime, &hero));
    EXPECT_FALSE(IsIdle(slime));
    ASSERT_TRUE(Turn()) << "nobody waits for the dying";
}

}  // namespace blow_test
