/*
 * Checks what abnormalities and passives do to a single unit: how long they last, which parameters
 * they change, which of them push out or refuse others, and which skills they block. The fixture
 * loads small tables, and the tests then add entries by id and read the result back from the unit.
 * Hit points and attached effects, which conditions also touch, are tested on the same unit. Each
 * test gets a new fixture, but cases within a test share the unit and have to reset it.
 */
#include "units/Duel.h"

namespace condition_test {

// One unit, and what happens to it.
class Conditions : public Duel {
protected:
    Conditions() {
        // Ids 3, 4, 5 and 8 share kind 5 with levels 2, 3, 3 and 4, and 7 holds off that kind up
        // to level 3. The replacement test rests on these numbers, so change them together with
        // its cases.
        tables.LoadTable("abnormalityData", PackedAsset<AbnormalityDescriptor>(R"(<t>
            <a id="1" turn="1"> <effect type="353"/> <effect type="151" tickInterVal="0"/>
                                <effect type="151" tickInterVal="3"/> <effect type="151" tickInterVal="2"/> </a>
            <a id="2"> <effect type="51" method="2" value="5"/> <effect type="53" method="2" value="-5"/>
                       <effect type="55" method="3" value="1.5"/> <effect type="59" method="1" value="7"/> </a>
            <a id="3" kind="5" level="2"/>
            <a id="4" kind="5" level="3"> <effect type="360" method="1" value="900"/> </a>
            <a id="5" kind="5" level="3"/>
            <a id="6" noRefresh="true"/>
            <a id="7"> <effect type="359" value="3" abnormalityKind="5"/> </a>
            <a id="8" kind="5" level="4"/>
            <a id="9"> <effect type="354" skillCategory="2"/> </a>
            <a id="10" loopEffect="1"/> <a id="11" loopEffect="1"/></t>)"));
        tables.LoadTable("passiveData", PackedAsset<PassiveDescriptor>(R"(<t>
            <p id="1" type="354" method="1" minValue="3" maxValue="3" abnormalityKind="5"/>
            <p id="2" type="352" skillCategory="2"/>
            <p id="3" type="51" method="2" minValue="10" maxValue="10" targetCategory="20001"/></t>)"));
        tables.LoadTable("effect", TableAsset(R"(<t>
            <e id="1" name="Fx_Character/guard" childType="LOCAL" adjustY="TOP"/>
            <e id="2" name="Fx_Character/guard" childType="LOCAL_POSITION"/></t>)"));
    }
    // Builds a new object on every call, so adding the same id twice offers the unit two separate
    // abnormalities.
    bool Add(int id) { return unit.AddAbnormality(std::make_shared<Abnormality>(id)); }
    // The id has to be in passiveData, since the descriptor found is dereferenced at once.
    void AddPassive(int id) { unit.AddPassiveSkill(std::make_shared<PassiveSkill>(*tables.FindPassiveData(id))); }

    // This initializer runs after Duel's constructor but before the body above, so the unit
    // already exists when the tables are loaded.
    Unit& unit = AddUnit(3, 3, ActorTeam::ENEMY);
};

TEST_F(Conditions, LastForSomeTurnsAndActAtIntervals) {
    Abnormality stun(1);
    EXPECT_EQ(stun.TurnCount(), 2) << "the turn in which it comes counts";
    EXPECT_EQ(stun.EffectInterval(), 0);
    // The count starts at turn + 1, here 2, and one update brings it down to 1. The interval is 0
    // until it is reset, then 3 from the effects' 0, 3 and 2.
    stun.UpdateAbnormality();
    stun.ResetEffectInterval();
    EXPECT_EQ(stun.TurnCount(), 1);
    EXPECT_EQ(stun.EffectInterval(), 3);
    EXPECT_FALSE(stun.Controllable());
    EXPECT_TRUE(stun.Movable());
    // Without a turn attribute the count is the largest int, which serves as no limit.
    EXPECT_EQ(Abnormality(2).TurnCount(), std::numeric_limits<int>::max());

    const engine::log::Capture log;
    // An unknown id is reported twice: once as not found, and once when the unit refuses the
    // abnormality.
    EXPECT_FALSE(Add(99));
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "Abnormality NOT FOUND!! id=99"));
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "AddAbnormality() Abnormality ERROR !!"));
}

TEST_F(Conditions, ChangeParametersAsLongAsTheyLast) {
    const Abnormality change(2);
    std::string influences;
    for (const auto& influence : change.Influences()) influences += influence->ToString() + " ";
    // One effect can yield several influences: type 51 gives the three attack values. MaxHp is
    // printed as +1.5 but works as a factor, so 1000 becomes 1500 below.
    EXPECT_EQ(influences, "Attack+5 AttackMin+5 AttackMax+5 Defense-5 MaxHp+1.5 Accuracy+7 ");

    const float defense = unit.GetValue(ActorParameterType::Defense);
    Add(2);
    EXPECT_EQ(unit.GetValue(ActorParameterType::Defense), defense - 5);
    EXPECT_EQ(unit.MaxHp(), 1500);
    unit.ResetAbnormality();
    EXPECT_EQ(unit.GetValue(ActorParameterType::Defense), defense);
}

TEST_F(Conditions, TakeThePlaceOfThoseLikeThemUnlessTheseAreStronger) {
    const struct {
        std::vector<int> before;
        int added;
        bool taken;
        const char* after;
        int hp;
    } cases[] = {
        {{4}, 3, false, "4", 1000}, {{4}, 5, true, "5", 900},  // the old one acts at its end
        {{4}, 4, true, "4", 900},   {{6}, 6, false, "6", 1000},  {{3, 6}, 8, true, "6 8", 1000},
        {{7}, 5, false, "7", 1000}, {{7}, 8, true, "7 8", 1000},
    };
    for (const auto& [before, added, taken, after, hp] : cases) {
        unit.ResetAbnormality();
        // Set after the reset, so that neither the last case's 900 nor anything a removed
        // condition does to the hit points carries over.
        unit.SetHp(1000);
        Give(unit, before);
        EXPECT_EQ(Add(added), taken) << added << " after " << before.front();
        EXPECT_EQ(Ids(unit), after);
        EXPECT_EQ(unit.Hp(), hp);
    }
    // The last case leaves 7 on the unit; it has to go, or the refusal of 5 would not prove that
    // the passive works.
    unit.ResetAbnormality();
    AddPassive(1);
    EXPECT_FALSE(Add(5));
    EXPECT_TRUE(Add(8));
}

TEST_F(Conditions, BlockSkillsOfTheirCategory) {
    using enum Actor::SkillUse;
    const SkillDescriptor& blow = MakeSkill("id=\"1\" category=\"1\" coolTurn=\"2\"", "");
    // One matching category is enough to block a skill: leap has 1 and 2 and is caught by a block
    // on 2, while blow with 1 alone is not.
    const SkillDescriptor& leap = MakeSkill("id=\"2\" category=\"1;2\"", "");
    EXPECT_EQ(unit.CanUseSkill(leap), USABLE);
    Add(9);
    EXPECT_EQ(unit.CanUseSkill(leap), BLOCKED_BY_ABNORMALITY);
    EXPECT_EQ(unit.CanUseSkill(blow), USABLE);
    EXPECT_FALSE(unit.Condition().Movable());
    unit.ResetAbnormality();
    EXPECT_TRUE(unit.Condition().Movable());
    AddPassive(2);
    EXPECT_EQ(unit.CanUseSkill(leap), BLOCKED_BY_PASSIVE);
    // The qualified name calls Actor's own version even if Unit overrides it. As with turns, the
    // current one is added, so a coolTurn of 2 is stored as 3.
    unit.Actor::AddSkillCool(blow);
    EXPECT_EQ(unit.CanUseSkill(blow), COOLING);
    EXPECT_EQ(unit.SkillCoolDict().Get(&blow), 3);

    AddPassive(3);
    EXPECT_EQ(unit.Passives().size(), 1u) << "this kind works in one dungeon only";
}

TEST_F(Conditions, HitPointsStayWithinTheirBounds) {
    unit.HPDiff(-300);
    EXPECT_EQ(unit.Hp(), 700);
    EXPECT_EQ(unit.ReceivedDamage(), 300);
    unit.HPDiff(400);
    EXPECT_EQ(unit.Hp(), 1000);
    unit.Damage(500);
    unit.Restore(100);
    EXPECT_EQ(unit.Hp(), 600);
    // Zero means a full restore, not none.
    unit.Restore(0);
    EXPECT_EQ(unit.Hp(), 1000);
    // Adds up the losses of 300 and 500; healing in between does not lower it.
    EXPECT_EQ(unit.AccumulatedDamage(), 800);

    tables.LoadTable("prop", PackedAsset<ActorDescriptor>(R"(<t>
        <p ID="7" Name="" Type="UNIT" Prefab="slime" levelSetId="1" Destroyable="false"/> </t>)"));
    Unit& statue = AddUnit(4, 4, ActorTeam::ENEMY, Direction::TOP, 7);
    statue.HPDiff(-2000);
    EXPECT_EQ(statue.Hp(), 1) << "or it could never act again";
}

TEST_F(Conditions, ShowEffectsThatMayBeThereSeveralTimes) {
    engine::Object* first = unit.AddEffect(1);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->Name(), "0;1;0");
    EXPECT_EQ(unit.AddEffect(1, nullptr, false), first);
    // A Ref tests false once its object is gone, which is how the removal is seen below.
    const engine::Ref<engine::Object> second = unit.AddEffect(1, nullptr, true, 2);
    EXPECT_NE(second, first);
    unit.RemoveEffect(1, 2, true);
    EXPECT_FALSE(second);
    EXPECT_FALSE(first->Destroyed());

    // While two conditions show it, the end of one leaves it there.
    Give(unit, {10, 11});
    const engine::Ref<engine::Object> loop = unit.AddEffect(1, nullptr, false);
    unit.RemoveEffect(1);
    EXPECT_TRUE(loop);
    // Takes the effect away although one of the two conditions still counted on it.
    unit.RemoveAllEffect();
    EXPECT_FALSE(loop);

    EXPECT_FALSE(unit.AddEffect(2)) << "what follows the place of an actor needs a stage";
    engine::Object* following = unit.AddEffect(2, nullptr, true, 0, true);
    ASSERT_TRUE(following);
    unit.SetPosition(7, 7, 0);
    // The unit moves first, and the effect's place is compared after this update.
    unit.CustomUpdate();
    EXPECT_EQ(following->Position(), unit.Host().Position());
}

}  // namespace condition_test
