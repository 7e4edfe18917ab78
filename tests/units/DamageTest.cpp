/*
 * Strikes a unit with a skill and checks the damage, the hit points, the conditions left on both
 * sides and how many random numbers were used. The fixture loads small tables of conditions and
 * passives, whose ids the cases list. Well512 keeps one sequence for all callers, so a test that
 * counts seeds it right before the blow, and Draws then counts from that seed; anything else that
 * draws in between would change the count.
 */
#include "core/Well512.h"
#include "units/Duel.h"

namespace damage_test {

constexpr int SEED = 5;

class Damage : public Duel {
protected:
    Damage() {
        // How these values work can be read off the cases below: for damage, method 1 puts the
        // value in its place, 2 adds it and 3 multiplies by it. Conditions 20 and 21 have no
        // effect and merely show who was given one.
        tables.LoadTable("abnormalityData", PackedAsset<AbnormalityDescriptor>(R"(<t>
            <a id="1"> <effect type="201" method="1" value="7"/> </a>
            <a id="2"> <effect type="201" method="3" value="1.5"/> </a>
            <a id="3"> <effect type="201" method="3" value="0.5"/> </a>
            <a id="4"> <effect type="251" method="1" value="31"/> </a>
            <a id="5"> <effect type="251" method="2" value="10" skillCategory="2"/> </a>
            <a id="6"> <effect type="251" method="2" value="10" skillCategory="3"/> </a>
            <a id="7"> <effect type="202" value="30"/> <effect type="252" value="9000"/> </a>
            <a id="8"> <effect type="203" value="20"/> <effect type="204" value="21"/> </a>
            <a id="9"> <effect type="253" value="20"/> <effect type="254" value="21"/> </a>
            <a id="10"> <effect type="205" method="2" value="1"/> <effect type="206" method="2" value="2"/>
                        <effect type="210" method="2" value="4"/> </a>
            <a id="11"> <effect type="255" method="2" value="1"/> <effect type="256" method="2" value="2"/>
                        <effect type="260" method="2" value="4"/> </a>
            <a id="12"> <effect type="501" method="1" value="500"/> <effect type="505" method="2" value="9"/> </a>
            <a id="13" turn="4"> <effect type="211" method="2" value="-2"/> </a>
            <a id="14" cancelCondition="1" cancelConditionValue="2"> <effect type="301"/> </a>
            <a id="15" cancelCondition="2" cancelConditionValue="2"> <effect type="301"/> </a>
            <a id="16"> <effect type="254" value="22"/> </a>
            <a id="17"> <effect type="221" method="1" value="-1"/> </a>
            <a id="20"/> <a id="21"/>
            <a id="22"> <effect type="251" method="2" value="10"/> </a>
            <a id="23"> <effect type="230" method="3" value="0.5"/> </a>
            <a id="24" cancelCondition="2" cancelConditionValue="2"> <effect type="58" method="2" value="100"/> </a></t>)"));
        tables.LoadTable("passiveData", PackedAsset<PassiveDescriptor>(R"(<t>
            <p id="1" type="201" method="1" minValue="8" maxValue="8"/>
            <p id="2" type="251" method="3" minValue="1.5" maxValue="1.5" targetCategory="5"/>
            <p id="3" type="251" method="3" minValue="3" maxValue="3" targetCategory="6"/>
            <p id="4" type="253" prob="1" abormality="20"/>
            <p id="5" type="254" prob="0" abormality="21"/>
            <p id="6" type="210" method="3" minValue="0.1" maxValue="0.1"/>
            <p id="7" type="503" prob="0" abormality="20"/>
            <p id="8" type="204" prob="1" abormality="21" skillCategory="9"/>
            <p id="9" type="202" method="2" minValue="50" maxValue="50"/></t>)"));
        SetSkill("");
    }
    // `more` goes before the targeting, `attack` into the target's own element. The skill is of
    // the categories 1 and 2, which is why condition 5 acts with it and condition 6 doesn't.
    void SetSkill(const std::string& more, const std::string& attack = "atk=\"1\"") {
        skill = &MakeSkill(R"(id="1" category="1;2")",
                           more + R"(<targeting> <target type="ENEMY" )" + attack + "/> </targeting>");
    }
    // How many numbers have been drawn since the seed.
    static int Draws() {
        // Takes the next number, starts the sequence again and looks for it: after two draws the
        // next is the third, found at draws = 2. With 20 draws or more since the seed the answer
        // is -1. It uses up a number itself, so a second call would count one more.
        const auto next = Well512::Next();
        Well512::Seed(SEED);
        for (int draws = 0; draws < 20; ++draws)
            if (Well512::Next() == next) return draws;
        return -1;
    }
    const SkillDescriptor* skill;
};

TEST_F(Damage, IsWhatBothSidesMakeOfIt) {
    // The target stands above the caster. An even blow takes 50; hit, critical and base are certain or drawn in this
    // order, and the base only where it has a range.
    using enum Direction;
    // From the side, 50 becomes 60, and from behind 75. Conditions 10 and 11 each add 4 in front,
    // 1 at the side and 2 behind: 50 + 8 = 58, 60 + 2 = 62, 75 + 4 = 79. Where several set the
    // damage, the caster's condition comes before the target's and its passive: 31, not 7 or 8. A
    // half goes to the even number, so 37.5 counts as 38.
    const struct {
        const char* what;
        Direction facing;  // of the target
        std::vector<int> onCaster, onTarget, casterPassives, targetPassives;
        int damage;
        int draws = 2;
        // The ids that are left. Conditions 14 and 15 are given to both sides to show whose ends:
        // 14 goes from the one who is struck, 15 from the one who strikes.
        const char *casterAfter = "", *targetAfter = "";
    } cases[] = {
        {"even", BOTTOM, {}, {}, {}, {}, 50},
        {"from the side", LEFT, {}, {}, {}, {}, 60},
        {"from behind", TOP, {}, {}, {}, {}, 75},
        {"from behind, at an angle", TOP_RIGHT, {}, {}, {}, {}, 75},
        {"set by the target", TOP, {}, {2, 1}, {}, {}, 7, 2, "", "2 1"},
        {"set by the caster first", TOP, {4}, {1}, {}, {1}, 31, 2, "4", "1"},
        {"set by a passive", TOP, {}, {}, {}, {1}, 8},
        {"more and less", BOTTOM, {}, {2, 3}, {}, {}, 38, 2, "", "2 3"},  // 75, then 37.5
        {"with a skill of the category", BOTTOM, {5}, {}, {}, {}, 60, 2, "5"},
        {"without one", BOTTOM, {6}, {}, {}, {}, 50, 2, "6"},
        {"healed meanwhile", BOTTOM, {}, {7}, {}, {}, 20, 2, "", "7"},
        {"conditions for both, by the target", BOTTOM, {}, {8}, {}, {}, 50, 2, "20", "8 21"},
        {"conditions for both, by the caster", BOTTOM, {9}, {}, {}, {}, 50, 2, "9 21", "20"},
        {"more in front", BOTTOM, {11}, {10}, {}, {}, 58, 2, "11", "10"},
        {"more at the side", RIGHT, {11}, {10}, {}, {}, 62, 2, "11", "10"},
        {"more behind", TOP, {11}, {10}, {}, {}, 79, 2, "11", "10"},
        {"not critical", BOTTOM, {12}, {}, {7}, {}, 50, 2, "12"},
        {"ends a condition of the target", BOTTOM, {14}, {14}, {}, {}, 50, 2, "14"},
        {"ends a condition of the caster", BOTTOM, {15}, {15}, {}, {}, 50, 2, "", "15"},
        {"a condition that it brings acts as well", BOTTOM, {16}, {}, {}, {}, 60, 2, "16 22"},
        {"passives against a category", BOTTOM, {}, {}, {2, 3}, {}, 75},
        {"chances", BOTTOM, {}, {}, {4, 5}, {8}, 50, 4, "", "20"},
        {"behind a shield", BOTTOM, {}, {}, {}, {6}, 5},
        {"passives don't heal whom they protect", BOTTOM, {}, {}, {}, {9}, 50},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Unit& caster = AddUnit(5, 5, ActorTeam::PLAYER);
        Unit& target = AddUnit(5, 6, ActorTeam::ENEMY, c.facing);
        Give(caster, c.onCaster);
        Give(target, c.onTarget);
        for (const int id : c.casterPassives)
            caster.AddPassiveSkill(std::make_shared<PassiveSkill>(*tables.FindPassiveData(id)));
        for (const int id : c.targetPassives)
            target.AddPassiveSkill(std::make_shared<PassiveSkill>(*tables.FindPassiveData(id)));

        // Seeded last, so that whatever the setup draws doesn't count.
        Well512::Seed(SEED);
        std::optional<SkillDamageInfo> info;
        EXPECT_FALSE(SkillFactory::GetSkill(caster, *skill)->OnDamage(target, info));
        EXPECT_EQ(Draws(), c.draws);
        ASSERT_TRUE(info);
        // Healing is taken off: with condition 7 the target gets 30 of the 50 back and lacks 20.
        EXPECT_EQ(1000 - target.Hp(), c.damage);
        EXPECT_EQ(Ids(caster), c.casterAfter);
        EXPECT_EQ(Ids(target), c.targetAfter);
    }
}

TEST_F(Damage, OfASlantingBlowIsTheSameAllOverTheFloor) {
    using enum SkillDamageInfo::DirectionBonusEnum;
    // By eighths of a turn from where the target looks.
    const SkillDamageInfo::DirectionBonusEnum due[] = {FRONT, SIDE, SIDE, BACK, BACK, BACK, SIDE, SIDE};
    Unit &caster = AddUnit(0, 0, ActorTeam::PLAYER), &target = AddUnit(0, 0, ActorTeam::ENEMY);
    for (const GridCell cell : {GridCell{1, 1}, {2, 7}, {13, 4}, {27, 53}, {60, 31}, {107, 213}})
        for (int facing = 0; facing < 8; ++facing)
            for (int eighths = 0; eighths < 8; ++eighths) {
                target.SetPosition(cell.x, cell.y, 0);
                target.SetDir(static_cast<Direction>(facing));
                // Restored before each blow, since 64 blows a cell at 50 or more would use up the
                // 1000 long before the end.
                target.SetHp(1000);
                // The caster goes to the neighbouring cell that lies so many eighths clockwise
                // from where the target looks; with 4 it stands right behind, and BACK is due.
                const GridCell from = target.GetMoveDirectionGrid(RotateDirectionCW(target.Dir(), eighths), 1);
                caster.SetPosition(from.x, from.y, 0);
                std::optional<SkillDamageInfo> info;
                SkillFactory::GetSkill(caster, *skill)->OnDamage(target, info);
                ASSERT_EQ(info.value().DirectionBonus, due[eighths]) << from.ToString() << " on " << cell.ToString();
            }
}

TEST_F(Damage, DrawsItsDiceInOrder) {
    SetSkill("", R"(atk="1" efMinAdjAtk="1" efMaxAdjAtk="2" efAbnormalProb="1" efAbnormalId="20")");
    Unit& caster = AddUnit(5, 5, ActorTeam::PLAYER);
    Unit& target = AddUnit(5, 6, ActorTeam::ENEMY, Direction::BOTTOM);
    // Gives the base a range, from 100 to 200, and so a draw of its own.
    caster.Parameter()->AddInfluence(Influence::CreateFromString("AttackMax+100"));
    caster.Parameter()->AddInfluence(Influence::CreateFromString("Critical+100"));
    Give(caster, {24});

    Well512::Seed(SEED);
    Well512::Next01();  // the hit
    Well512::Next01();  // critical: half as much again, and as much once more by the condition that ends with it
    // The two are drawn in the order written, since each declarator is finished before the next
    // begins. Swapped, each would take the other's number and the expected damage would be wrong.
    const float factor = Well512::Next(1.f, 2.f), base = Well512::Next(100.f, 200.f);
    // The 0.5 is what armour leaves, as an even blow of 100 takes 50.
    const long damage = std::lrint(0.5f * (factor * (2.5f * base)));

    Well512::Seed(SEED);
    std::optional<SkillDamageInfo> info;
    SkillFactory::GetSkill(caster, *skill)->OnDamage(target, info);
    // Hit, critical, factor, base and the skill's condition, whose chance of 1 is drawn for too.
    EXPECT_EQ(Draws(), 5);  // and the condition
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->IsCritical);
    EXPECT_EQ(info->Damage, damage);
    EXPECT_EQ(Ids(caster), "");
    EXPECT_EQ(Ids(target), "20");
}

TEST_F(Damage, ComesOnlyToWhomTheSkillIsMeantFor) {
    // A mere curse: no damage, but the target's own conditions answer all the same.
    SetSkill("", R"(atk="0" efAbnormalProb="1" efAbnormalId="20")");
    Unit& caster = AddUnit(5, 5, ActorTeam::PLAYER);
    Unit& target = AddUnit(5, 6, ActorTeam::ENEMY);
    Give(caster, {5});
    Give(target, {8});
    std::optional<SkillDamageInfo> info;
    EXPECT_FALSE(SkillFactory::GetSkill(caster, *skill)->OnDamage(target, info));
    ASSERT_TRUE(info);
    EXPECT_FALSE(info->IsTarget);
    EXPECT_EQ(target.Hp(), 1000);
    EXPECT_EQ(Ids(caster), "5 20");
    // The target's own condition answers first with 21, and the skill's 20 comes after it.
    EXPECT_EQ(Ids(target), "8 21 20");

    // A friend isn't hurt at all.
    Unit& ally = AddUnit(6, 6, ActorTeam::PLAYER);
    SkillFactory::GetSkill(caster, *skill)->OnDamage(ally, info);
    EXPECT_FALSE(info->IsTarget);
    EXPECT_EQ(Ids(ally), "");
}

TEST_F(Damage, NeedsAHit) {
    tables.LoadTable("prop", PackedAsset<ActorDescriptor>(
                                 R"(<t> <p ID="7" Name="" Type="TRAP" Prefab="slime" levelSetId="2"/> </t>)"));
    // The bounds are for the hits among 1000 tries: a clumsy caster hits about one time in ten.
    // Where a blow can't miss, no number is drawn, whereas one that can't hit still draws.
    const struct {
        const char *what, *skill, *attack;
        int caster;
        std::vector<int> onTarget;
        int least, most;  // of 1000
        int draws;        // of the last one
    } cases[] = {
        {"a clumsy caster is lucky at times", "", "", 2, {}, 70, 130, 1},
        {"but not against those who dodge everything", "", "", 2, {17}, 0, 0, 1},
        {"a perfect blow", "", R"(perfectHit="true")", 2, {17}, 1000, 1000, 0},
        {"a blow that moves its caster", "<move/>", "", 2, {17}, 1000, 1000, 0},
        {"a trap", "", "", 7, {17}, 1000, 1000, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        SetSkill(c.skill, c.attack);
        Unit& caster = AddUnit(5, 5, ActorTeam::PLAYER, Direction::TOP, c.caster);
        Unit& target = AddUnit(5, 6, ActorTeam::ENEMY);
        Give(target, c.onTarget);
        const auto use = SkillFactory::GetSkill(caster, *skill);
        int hits = 0;
        for (int i = 0; i < 999; ++i) hits += use->CalculateHit(target);
        // Seeded again before the last try, so that Draws sees this one alone.
        Well512::Seed(SEED);
        hits += use->CalculateHit(target);
        EXPECT_EQ(Draws(), c.draws);
        EXPECT_GE(hits, c.least);
        EXPECT_LE(hits, c.most);
    }
}

TEST_F(Damage, OfTrapsIsByTheirLevelAndHalvedTwice) {
    tables.LoadTable("prop", PackedAsset<ActorDescriptor>(
                                 R"(<t> <p ID="7" Name="" Type="TRAP" Prefab="slime" levelSetId="2"/> </t>)"));
    Unit& trap = AddUnit(5, 5, ActorTeam::ENEMY, Direction::TOP, 7);
    Unit& target = AddUnit(5, 6, ActorTeam::PLAYER, Direction::BOTTOM);
    Give(target, {23});
    std::optional<SkillDamageInfo> info;
    // Just the 62 that 62.5 is rounded to, so the target falls without a point to spare.
    target.SetHp(62);
    EXPECT_TRUE(SkillFactory::GetSkill(trap, *skill)->OnDamage(target, info));  // it is its end
    EXPECT_EQ(info->Damage, 62);                                                // 500, armour: 250, 125, 62.5
}

TEST_F(Damage, PushesTurnsAndChangesHitPoints) {
    // The text closes the enemy's entry and opens another for PLAYER, which SetSkill's own ending
    // then closes.
    SetSkill("", R"(atk="0.001" efKnockBack="true" efMoveBalanceLv="1" efDir="1" efDirBalanceLv="1"
                    efHpDiffMethod="3" efHpDiffValue="0.9"/> <target type="PLAYER" efKnockBackValue="3")");
    Unit& caster = AddUnit(5, 5, ActorTeam::PLAYER);
    Unit& target = AddUnit(6, 6, ActorTeam::ENEMY, Direction::LEFT);
    std::optional<SkillDamageInfo> info;
    SkillFactory::GetSkill(caster, *skill)->OnDamage(target, info);
    EXPECT_TRUE(info->IsKnockBack);
    EXPECT_EQ(info->KnockBackValue, 3);  // whomever the entry is meant for
    EXPECT_EQ(info->Damage, 1);          // the least that a blow does
    // Of 1000, a tenth is lost by the factor 0.9 and 1 by the blow.
    EXPECT_EQ(target.Hp(), 899);
    EXPECT_EQ(target.Dir(), Direction::TOP_RIGHT);  // its back to the caster
}

}  // namespace damage_test
