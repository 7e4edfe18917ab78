/*
 * Follows a number from its modifiers up to the parameters of an actor. FloatingValue applies
 * benders within bounds, Influence reads such a bender and the name of its parameter from text,
 * and ActorParameter adds up the level rows and puts the influences on top. The last tests need
 * the bounds of the parameters table, which their fixture loads before each test.
 */
#include "actors/ActorParameter.h"
#include "core/Well512.h"
#include "data/battle/LevelDescriptor.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace parameter_test {

using enum CalculateType;

// Returns a new object at each call, which matters because a value tells its benders apart by
// pointer and not by content.
FloatingValue::Bender Bender(CalculateType type, float value) {
    return std::make_shared<FloatingValueBender>(FloatingValueBender{value, type});
}

TEST(FloatingValues, AreSetThenRaisedThenMultiplied) {
    // In the first row the 50 replaces the 100 although it comes after the first ADD; then 10 and
    // 5 make 65, and doubling gives 130. Of two TOVALUE benders the later one counts. A result
    // that isn't a number ends at the lower bound.
    const struct {
        std::vector<std::pair<CalculateType, float>> benders;
        float value;
    } cases[] = {
        {{{ADD, 10}, {TOVALUE, 50}, {MULTIPLY_TYPE_MUL, 2}, {ADD, 5}}, 130},
        {{{TOVALUE, 30}, {TOVALUE, 40}}, 40},
        {{{MULTIPLY_TYPE_ADD, 1.5f}, {MULTIPLY_TYPE_ADD, 1.5f}, {MINUS, 20}}, 180},
        {{{ADD, 5000}}, 999},
        {{{MINUS, 5000}}, -10},
        {{{TOVALUE, std::numeric_limits<float>::quiet_NaN()}}, -10},
    };
    for (const auto& [benders, expected] : cases) {
        FloatingValue value(100, -10, 999);
        for (const auto& [type, number] : benders) value.AddBender(Bender(type, number));
        EXPECT_EQ(value.Value(), expected);
    }
}

TEST(FloatingValues, KnowTheirModifiersByIdentity) {
    FloatingValue value(100, 0, 50);
    // The same content in two objects: taking away otherRing must not undo ring.
    const auto ring = Bender(MINUS, 60), otherRing = Bender(MINUS, 60);
    value.RemoveBender(ring);
    EXPECT_EQ(value.Value(), 100) << "nothing has changed yet, so the bounds don't hold yet";

    value.AddBender(ring);
    // The same bender counts once: 100 - 60 is 40, while twice would end at the lower bound of 0.
    value.AddBender(ring);
    EXPECT_EQ(value.Value(), 40);
    value.RemoveBender(otherRing);
    EXPECT_EQ(value.Value(), 40);
    value.RemoveBender(ring);
    // Without benders the value is 100 again, but it has been worked out anew, so the upper bound
    // of 50 holds now.
    EXPECT_EQ(value.Value(), 50);
}

TEST(Influences, AreReadFromText) {
    // The first sign after the name is the operator, and a second one belongs to the number.
    // ToString writes the sign of the number and not the operator, so "Attack-5" is shown as
    // "Attack+5", and its text can't be read back as the same influence.
    const struct {
        const char* text;
        ActorParameterType parameter;
        CalculateType type;
        float value;
        const char* shown;
    } cases[] = {
        {"AttackMin+12", ActorParameterType::AttackMin, ADD, 12, "AttackMin+12"},
        {"Attack-5", ActorParameterType::Attack, MINUS, 5, "Attack+5"},
        {"Attack+-5", ActorParameterType::Attack, ADD, -5, "Attack-5"},
        {"Attack=-5", ActorParameterType::Attack, TOVALUE, -5, "Attack-5"},
        {"Dodge*1.5", ActorParameterType::Dodge, MULTIPLY_TYPE_ADD, 1.5f, "Dodge+1.5"},
        {"MaxHp+20@from the +3 ring", ActorParameterType::MaxHp, ADD, 20, "MaxHp+20"},
    };
    const engine::log::Capture log;
    for (const auto& [text, parameter, type, value, shown] : cases) {
        const auto influence = Influence::CreateFromString(text);
        ASSERT_TRUE(influence) << text;
        EXPECT_EQ(influence->_parameterType, parameter) << text;
        EXPECT_EQ(influence->_bendingType, type) << text;
        EXPECT_EQ(influence->_bendingValue, value) << text;
        EXPECT_EQ(influence->ToString(), shown);
    }
    EXPECT_TRUE(log.Has(engine::log::Level::Info, "20")) << "the number in front of a remark";
}

TEST(Influences, LeaveOutWhatCannotBeRead) {
    const engine::log::Capture log;
    // The entry without an operator gives a warning. The three errors are the unknown name Luck,
    // the word instead of a number and the range without an end; the empty entry isn't counted as
    // one.
    const auto list = Influence::CreateListFromString("AttackMin+3;Dodge;;Luck+1;Attack+much;Critical+1~;AttackMax+7;");
    ASSERT_EQ(list.size(), 2);
    EXPECT_EQ(list[0]->ToString(), "AttackMin+3");
    EXPECT_EQ(list[1]->ToString(), "AttackMax+7");
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Influence Operator parsing Error. influenceStr=Dodge"));
    EXPECT_EQ(log.Count(engine::log::Level::Error), 3);
}

TEST(Influences, DrawANumberAtEachReading) {
    Well512::Seed(3);
    char first[32], second[32];
    // The expected numbers go through text with seven digits and back, because the influence's
    // value has been through the same rounding.
    std::snprintf(first, sizeof first, "%.7g", Well512::Next(100.5f, 101.5f));
    std::snprintf(second, sizeof second, "%.7g", Well512::Next(100.5f, 101.5f));
    const auto next = Well512::Next();
    // If both draws were alike, the test couldn't tell a new draw from a repeated one.
    ASSERT_STRNE(first, second);

    Well512::Seed(3);
    EXPECT_EQ(Influence::CreateFromString("Critical+100.5~101.5")->_bendingValue, std::strtof(first, nullptr));
    EXPECT_EQ(Influence::CreateFromString("Critical+100.5~101.5")->_bendingValue, std::strtof(second, nullptr));
    // A range without width must not draw: the number after it is still the third one since the
    // seed.
    EXPECT_EQ(Influence::CreateFromString("Critical+2~2")->_bendingValue, 2);
    EXPECT_EQ(Well512::Next(), next);
}

class ActorParameters : public FreshWorld {
protected:
    void SetUp() override {
        TableManager::Instance().LoadTable("parameters", TableAsset(R"(<parameters>
            <a name="MaxHp" min="1" max="9999"/><a name="Attack" max="9999"/><a name="Move" min="-5" max="5"/>
        </parameters>)"));
        level._physicalAtk = 40;
        level._hp = 9950;
        advanced._physicalAtk = 10;
    }
    LevelDescriptor level, advanced;
};

TEST_F(ActorParameters, ComeFromBothLevelRows) {
    using enum ActorParameterType;
    ActorParameter hero(&level, &advanced);
    // The rows are added up, 40 + 10, and all three attack parameters start from the same sum.
    for (const auto type : {Attack, AttackMin, AttackMax}) EXPECT_EQ(hero.GetValue(type), 50);
    EXPECT_EQ(hero.GetChange(Attack), 0);

    const auto sword = Influence::CreateFromString("Attack*2");
    hero.AddInfluence(sword);
    LevelDescriptor next = level;
    next._physicalAtk = 60;
    hero.ChangeLevel(&next);
    // A null row changes nothing: the base stays at 60 + 10 = 70, and the influence, which
    // outlived the new level, doubles it to 140.
    hero.ChangeLevel(nullptr);
    hero.ChangeAdvLevel(nullptr);
    EXPECT_EQ(hero.GetBaseValue(Attack), 70);
    EXPECT_EQ(hero.GetValue(Attack), 140);
    hero.RemoveInfluence(sword);
    EXPECT_EQ(hero.GetValue(Attack), 70);
}

TEST_F(ActorParameters, StayWithinTheirBounds) {
    using enum ActorParameterType;
    ActorParameter hero(&level);
    // A null influence is passed over.
    hero.AddInfluence(nullptr);
    hero.AddInfluence(Influence::CreateFromString("MaxHp+100"));
    EXPECT_EQ(hero.GetValue(MaxHp), 9999);
    // The change is measured after the bounds: 9950 + 100 is cut to 9999, so 49 of the 100 points
    // remain.
    EXPECT_EQ(hero.GetChange(MaxHp), 49);

    EXPECT_EQ(hero.GetValue(Move), 0);
    hero.AddInfluence(Influence::CreateFromString("Move-9"));
    EXPECT_EQ(hero.GetValue(Move), -5);
}

}  // namespace parameter_test
