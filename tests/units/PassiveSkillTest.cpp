
/*
 * Tests what a PassiveSkill makes of its descriptor and value. One test turns the skill's
 * influences into text and checks which parameters change, by how much and with which calculation.
 * The other fills a localized description and checks the numbers that replace its placeholders.
 * Both run through tables of cases, with Record as the common start.
 */
#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "engine/files/Localization.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace passive_skill_test {

using PassiveSkills = FreshWorld;

PassiveDescriptor Record(PassiveType type, MethodType method) {
    PassiveDescriptor desc;
    desc._type = type;
    desc._method = method;
    // Equal bounds leave a random value one possible result, which is why RANDOM_VALUE can be
    // expected as exactly 3.
    desc._minValue = desc._maxValue = 3;
    return desc;
}

TEST_F(PassiveSkills, ChangeTheParametersOfTheirOwner) {
    // One type may change several parameters, as the physical attack does, or none, as the running
    // speed does. Without a method, -4 still counts as an addition, but 4 changes nothing and is
    // logged. Where no influence is expected, the calculation is not compared.
    const struct {
        PassiveType type;
        MethodType method;
        float value;
        const char* influences;
        CalculateType calculation;
    } cases[] = {
        {PassiveType::PHYSICAL_ATTACK, MethodType::RATIO, 1.5f, "Attack+1.5 AttackMin+1.5 AttackMax+1.5 ",
         CalculateType::MULTIPLY_TYPE_ADD},
        {PassiveType::DODGE_RATIO, MethodType::ADJUST, -4, "Dodge-4 ", CalculateType::ADD},
        {PassiveType::MAX_HP, MethodType::FORCE, 0, "MaxHp+0 ", CalculateType::TOVALUE},
        {PassiveType::HP_RESTORATION, MethodType::ADJUST, PassiveSkill::RANDOM_VALUE, "Restoration+3 ",
         CalculateType::ADD},
        {PassiveType::RUN_SPEED, MethodType::RATIO, 2, "", {}},
        {PassiveType::DODGE_RATIO, {}, 4, "", {}},
        {PassiveType::DODGE_RATIO, {}, -4, "Dodge-4 ", CalculateType::ADD},
    };
    // Created before the loop, so that it is there when the skill without a method logs its
    // warning.
    const engine::log::Capture log;
    for (const auto& c : cases) {
        const PassiveDescriptor desc = Record(c.type, c.method);
        const PassiveSkill passive(desc, c.value);
        std::string text;
        for (const auto& influence : passive.GetInfluenes()) {
            text += influence->ToString() + " ";
            EXPECT_EQ(influence->_bendingType, c.calculation) << text;
        }
        EXPECT_EQ(text, c.influences);
    }
    EXPECT_TRUE(log.Has(engine::log::Level::Warning, "Dodge 4 has no method, and changes nothing"));
}

TEST_F(PassiveSkills, TellTheirNumbers) {
    TableManager::Instance().LoadTable("abnormalityData", PackedAsset<AbnormalityDescriptor>(R"(<t>
        <slow id="21" level="2" turn="3"><effect method="3" value="0.8"/><effect method="2" value="-30"/></slow></t>)"));
    PassiveDescriptor desc = Record(PassiveType::HITTARGET_ABNORMAL_TARGET, MethodType::RATIO);
    desc._prob = 0.35f;
    desc._desNo = 1;
    // A ratio is shown as its distance from 1: both 1.15 and 0.85 give 15%, and the sign comes
    // from the text. For -12.5, @value drops sign and fraction, while @lv keeps the sign. The two
    // effects of abnormality 21 give 20% and 30. A third effect or an unknown abnormality leaves
    // the placeholder standing.
    const struct {
        MethodType method;
        float value;
        int abnormality;
        const char *text, *shown;
    } cases[] = {
        {MethodType::RATIO, 1.15f, 0, "Strength +@value", "Strength +15%"},
        {MethodType::RATIO, 0.85f, 0, "Strength -@value.", "Strength -15%."},
        {MethodType::ADJUST, -12.5f, 0, "@value @lv", "12 -12"},
        {MethodType::FORCE, 1, 21, "@prob: @abnormalTurn turns of level @abnormalLv", "35%: 3 turns of level 2"},
        {MethodType::FORCE, 1, 21, "@abnormalValue_1 @abnormalValue_2 @abnormalValue_3", "20% 30 @abnormalValue_3"},
        {MethodType::FORCE, 1, 5, "@abnormalTurn", "@abnormalTurn"},
    };
    for (const auto& c : cases) {
        desc._method = c.method;
        desc._abnormality = c.abnormality;
        // The key ends in the _desNo set above. Merging it again replaces the text of the case
        // before. The texts contain no commas, which would split the column.
        engine::Localization::Current().Merge("KEY,English\npassive_dec_1," + std::string(c.text) + "\n");
        EXPECT_EQ(PassiveSkill(desc, c.value).GetLocalizedStr(), c.shown);
    }
}

}  // namespace passive_skill_test
