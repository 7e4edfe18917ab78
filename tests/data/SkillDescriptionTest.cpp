/*
 * Checks how GetSkillDesc turns the @ words of a localized text into coloured numbers. The fixture
 * fills the table store with abnormalities, areas and skills that refer to each other. Description
 * then puts a text into the localization and asks a skill for its description, so the words come
 * from the test and the numbers from the tables.
 */
#include "data/battle/AbnormalityDescriptor.h"
#include "data/battle/SkillDescriptor.h"
#include "engine/files/Localization.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"

namespace skill_description_test {

class SkillDescriptions : public FreshWorld {
protected:
    SkillDescriptions() {
        tables.LoadTable("abnormalityData", PackedAsset<AbnormalityDescriptor>(R"(<abnormalityData>
            <slow id="21" level="2" turn="3"><effect method="3" value="0.8"/><effect method="2" value="-30"/></slow>
            <rage id="22" level="1" turn="5" isPositive="true"><effect method="2" value="12.5"/></rage>
          </abnormalityData>)"));
        tables.LoadTable("skillAreaData", TableAsset(R"(<skillAreaData>
            <set id="7"><shape areaType="SQUARE" dis="4"/><shape areaType="SELF"/></set></skillAreaData>)"));
        tables.LoadTable("pcSkillData", TableAsset(R"(<pcSkillData>
            <skill id="1" rarity="POOR" desNo="1" nextSkill="2"><skillAreas/><targeting>
              <entry atk="1.05" efAbnormalProb="0.3" efAbnormalId="21" efMinAdjAtk="0.8" efMoveBalanceLv="6"/>
              <entry atk="1.5" efAbnormalId="22"/>
            </targeting></skill>
            <skill id="2" rarity="POOR" nextSkill="3"><skillAreas/><targeting/></skill>
            <skill id="3" rarity="POOR" nextSkill="4"><skillAreas/><targeting><entry atk="2"/></targeting></skill>
            <skill id="5" rarity="POOR"><skillAreas><targetArea setId="7"/></skillAreas><targeting/>
              <projectile/><move/></skill>
            <skill id="6" rarity="POOR"><skillAreas/><targeting/><projectile/><move/></skill>
          </pcSkillData>)"));
    }
    std::string Description(int skill, const std::string& text) {
        // Skill 1 has desNo 1 and reads pcSkill_dec_1, while the skills without a desNo read
        // pcSkill_dec_0. The first is quoted because some texts contain a comma, which would
        // otherwise end the CSV field. Each call replaces the text of the one before.
        engine::Localization::Current().Merge("KEY,English\npcSkill_dec_1,\"" + text + "\"\npcSkill_dec_0," + text +
                                              "\nMOVE_LENGTH,Way\nPROJECTILE_LENGTH,Flight\n");
        return tables.FindSkill(skill)->GetSkillDesc();
    }

    TableManager& tables = TableManager::Instance();
};

TEST_F(SkillDescriptions, ShowTheNumbersThatTheirTextNames) {
    // Entries count from 1, and a number past the last one falls back to the first, so 9 shows
    // 105%. An effect of method 3 is a factor, shown by its distance from 1: 0.8 gives 20%. Method
    // 2 shows the value itself, 12.5 without its fraction. @skill;1 is the skill itself, and
    // @skill;3 is reached along nextSkill, from 1 over 2 to 3, where atk 2 gives 200%.
    const struct {
        const char *text, *shown;
    } cases[] = {
        {"Strikes all foes.", "Strikes all foes."},
        {"Deals @target;2_atk damage", "Deals [7796E7]150%[-] damage"},
        {"@target;1_atk, then", "[7796E7]105%[-], then"},
        {"@target;9_atk", "[7796E7]105%[-]"},
        {"@target;1_abnormalProb", "[7796E7]30%[-]"},
        {"@target;1_abnormal_turn @target;1_abnormal_level", "[7796E7]3[-] [7796E7]2[-]"},
        {"@target;1_abnormal_ef;1_value", "[A02E2E]20%[-]"},
        {"@target;1_abnormal_ef;1_value(defense)", "[A02E2E]20%[-](defense)"},
        {"@target;1_abnormal_ef;2_value", "[A02E2E]-30[-]"},
        {"@target;2_abnormal_ef;1_value", "[7796E7]12[-]"},
        {"@target;1_efMinAdjAtk,", "[7796E7]80%[-]"},
        {"@target;1_efMoveBalanceLv", "[7796E7]6[-]"},
        {"@skill;1_target;2_atk @skill;3_target;1_atk", "[7796E7]150%[-] [7796E7]200%[-]"},
        // Each word begins anew, and what there isn't isn't shown.
        {"a @target;1_turn @target;1_abnormal_value @target;1_abnormal_ef;3_value b", "a    b"},
    };
    for (const auto& [text, shown] : cases)
        EXPECT_EQ(Description(1, text), "[DEDEDE]" + std::string(shown) + "\n[-]") << text;
}

TEST_F(SkillDescriptions, OutliveAMissingSkill) {
    engine::log::Capture log;
    // The 5 counts steps along the chain and isn't an id: the chain breaks at the missing skill 4,
    // although there is a skill 5. The word then shows nothing, and the error names the skill
    // described.
    EXPECT_EQ(Description(1, "a @skill;5 b"), "[DEDEDE]a  b\n[-]");
    EXPECT_TRUE(log.Has(engine::log::Level::Error, "next skill not found!! skillId=1"));
}

TEST_F(SkillDescriptions, EndInHowFarTheSkillGoes) {
    EXPECT_EQ(tables.FindSkill(5)->GetTargetAreaDistance(), 4);
    // The 4 is the dis of the SQUARE in area set 7 and serves both lines. Skill 6 has a projectile
    // and a move too, but without an area its distance is 0 and both lines are left out.
    EXPECT_EQ(Description(5, "Leap"), "[DEDEDE]Leap\nWay [7796E7]4[-]Flight [7796E7]4[-][-]");
    EXPECT_EQ(tables.FindSkill(6)->GetTargetAreaDistance(), 0);
    EXPECT_EQ(Description(6, "Leap"), "[DEDEDE]Leap\n[-]");
}

}  // namespace skill_description_test
