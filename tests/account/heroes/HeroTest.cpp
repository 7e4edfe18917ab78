/*
 * Checks a hero of the account from two sides: the skills with their sets, and the units that show
 * the hero. A skill set has eight slots, and each holds a place in the skill bag or -1, not the id
 * of a skill; the bag therefore has to be filled before a set means anything. The unit tests put a
 * sword into the equipment bag and compare the unit's numbers before and after the player's
 * Update.
 */
#include <nlohmann/json.hpp>

#include "account/AccountWorld.h"
#include "account/items/EquippableItem.h"
#include "data/battle/SkillDescriptor.h"
#include "data/economy/EquipEnhanceDescriptor.h"
#include "engine/files/Preferences.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"
#include "units/Unit.h"

namespace hero_test {

// WIDE_1 and WIDE_2 are one skill at levels 1 and 2: the id goes up with the level.
constexpr int STRIKE = 10101011, WIDE_1 = 12101011, WIDE_2 = 12101012, ARROW = 22101011;

// A fighter who knows three skills: places 0 to 2 of the skill bag.
class Heroes : public FreshWorld {
protected:
    Heroes() { SampleGame(); }

    static Json Skill(int id, int slot, int level = 1) {
        return {{"level", level}, {"skill_id", id}, {"slot_id", slot}};
    }
    Character& Add(const Json& fields = Json::object()) {
        Json record = {{"character_id", 71},
                       {"class_type", "FIGHTER"},
                       {"skills", {Skill(STRIKE, 2), Skill(12102011, 9), Skill(1, 0), Skill(WIDE_2, -1, 2)}}};
        record.update(fields);
        return player.AddCharacter(record);
    }
    static std::string Set(const Character& hero, int set) {
        std::string text;
        for (int slot = 0; slot < 8; ++slot) text += std::to_string(hero.GetSkillBagIndexBySlotIndex(slot, set)) + " ";
        return text;
    }
    // Returns 0 for a slot without a skill; set -1 stands for the hero's current one.
    static int SkillAt(const Character& hero, int slot, int set = -1) {
        const SkillDescriptor* skill = hero.GetSkillDescBySlotIndex(slot, set);
        return skill ? skill->_id : 0;
    }
    EgoPlayer& player = EgoPlayer::Instance();
};

TEST_F(Heroes, KnowWhatTheServerSays) {
    Character& hero = Add();
    EXPECT_EQ(hero.SkillBag().GetUsedSlotCount(), 3);
    // Only STRIKE, at place 0, is equipped. The second skill asks for slot 9, but the slots end at
    // 7.
    EXPECT_EQ(Set(hero, 0), "-1 -1 0 -1 -1 -1 -1 -1 ");
    EXPECT_EQ(Set(hero, 7), "-1 -1 -1 -1 -1 -1 -1 -1 ");
    EXPECT_EQ(SkillAt(hero, 2), STRIKE);
    EXPECT_EQ(SkillAt(hero, 3), 0);

    // Given sets outweigh the slots named by the skills: STRIKE asks for slot 2 but is found in
    // slot 1. The place 500 lies outside the bag, so looking up its slot must give nothing.
    Character& other = Add({{"skill_sets", {{2, 0, -1, -1, 1, -1, -1, -1}, {1, -1, -1, -1, -1, -1, -1, 500}}}});
    EXPECT_EQ(Set(other, 0), "2 0 -1 -1 1 -1 -1 -1 ");
    EXPECT_EQ(Set(other, 2), "-1 -1 -1 -1 -1 -1 -1 -1 ");
    EXPECT_EQ(SkillAt(other, 0), WIDE_2);
    EXPECT_EQ(other.GetSkillSlotBySlotIndex(7, 1), nullptr);
    // The way back, from a place in the bag to a slot, depends on the set as well: place 1 is in
    // slot 4 of the first set and in slot 0 of the second.
    EXPECT_EQ(other.GetSkillSlotIndexByBagIndex(1), 4);
    EXPECT_EQ(other.GetSkillSlotIndexByBagIndex(1, 1), 0);
}

TEST_F(Heroes, BearBrokenRecords) {
    const engine::log::Capture log;
    // In turn: skills that are no list, a skill without its slot, a set that is no list, a set of
    // two instead of eight, and a string among the numbers. Each must be refused, yet the hero
    // still has a name.
    for (const Json& fields :
         {Json{{"skills", 7}}, Json{{"skills", {Json{{"level", 1}, {"skill_id", STRIKE}}}}}, Json{{"skill_sets", {7}}},
          Json{{"skill_sets", {{1, 2}}}}, Json{{"skill_sets", {{0, 1, 2, 3, 4, 5, 6, "7"}}}}}) {
        Character hero;
        Json record = {{"character_id", 71}, {"class_type", "FIGHTER"}, {"skills", Json::array()}};
        record.update(fields);
        EXPECT_FALSE(hero.Setup(player, record)) << fields;
        EXPECT_EQ(hero.Name(), "fighter");
    }
    Json many = Json::array();
    // The bag ends at 120 places, so the last ten records are left out. All of them claim slot 1,
    // and the last one that fits, at place 119, keeps it.
    for (int i = 0; i < 130; ++i) many.push_back(Skill(STRIKE, 1));
    EXPECT_EQ(Set(Add({{"skills", many}}), 0), "-1 119 -1 -1 -1 -1 -1 -1 ");
}

TEST_F(Heroes, GoOnWithTheirLastSkillSet) {
    // There are eight sets, 0 to 7; a stored number beyond either end falls back to the first.
    const struct { int stored, index; } cases[] = {{3, 3}, {7, 7}, {8, 0}, {-1, 0}};
    for (const auto& c : cases) {
        engine::Preferences::Current().SetInt("fighter", c.stored);
        EXPECT_EQ(Add().SkillSetIndex(), c.index) << c.stored;
    }
}

TEST_F(Heroes, TakeSkillsAlongInSets) {
    Character& hero = Add();
    hero.SetSkillSetIndex(1);
    // The order is slot, place, set, and without a set the current one is meant. The first two
    // calls take effect. The others name slot 8, place 120 and set 8, each one past the end, and
    // must change nothing.
    hero.EquipSkill(0, 2);
    hero.EquipSkill(5, 1, 0);
    hero.EquipSkill(8, 1);
    hero.EquipSkill(0, 120);
    hero.EquipSkill(0, 1, 8);
    EXPECT_EQ(Set(hero, 1), "2 -1 -1 -1 -1 -1 -1 -1 ");
    EXPECT_EQ(Set(hero, 0), "-1 -1 0 -1 -1 1 -1 -1 ");
    EXPECT_EQ(Set(hero, 8), "-1 -1 -1 -1 -1 -1 -1 -1 ");
    EXPECT_EQ(SkillAt(hero, 0), WIDE_2);

    // The skills name their slots of the first set, whichever is the current one.
    const Json skills = {Skill(STRIKE, 2), Skill(12102011, 5), Skill(WIDE_2, -1, 2)};
    EXPECT_EQ(hero.MakeSkillsJson(), skills);
    EXPECT_EQ(hero.MakeSkillSetsJson()[1], (Json{2, -1, -1, -1, -1, -1, -1, -1}));
    // Works on the current set, which is then as empty as set 2, which was never touched.
    hero.UnequipSkill(0);
    EXPECT_EQ(Set(hero, 1), Set(hero, 2));
}

TEST_F(Heroes, BeginAnewWithTheirFirstSkills) {
    Character& hero = Add();
    hero.ResetSkill();
    // The sets hold places, not skills: slot 2 still points to place 0, where WIDE_1 now is, so
    // WIDE_1 appears equipped without having been put there.
    EXPECT_EQ(hero.MakeSkillsJson(), (Json{Skill(WIDE_1, 2), Skill(12102011, -1)}));  // the sets stay
    // At level 2 the given WIDE_1 becomes WIDE_2. ARROW and the unknown 1 are left out.
    hero.ResetSkillWithSkillSet({ARROW, WIDE_1, 1}, 2);
    EXPECT_EQ(hero.MakeSkillsJson(), (Json::array({Skill(WIDE_2, 2, 2)})));
}

// The units of the fighter, who wears a sword.
class HeroUnits : public AccountWorld {
protected:
    HeroUnits() {
        sword->SetupInfluences("AttackMax+10;MaxHp+50;");
        hero.EquipBag().SetItem(4, sword, 1);
    }
    static float Attack(const Unit& unit) { return unit.GetValue(ActorParameterType::AttackMax); }

    Character& hero = *player.FindCharacter(71);
    std::shared_ptr<EquippableItem> sword = std::make_shared<EquippableItem>(5000000001, SWORD);
};

TEST_F(HeroUnits, AreDressedForTheScreens) {
    ASSERT_TRUE(hero.BaseInstance());
    const Unit& unit = *hero.BaseInstance();
    EXPECT_EQ(hero.Instance(), &unit);
    const float bare = Attack(unit);
    // The second Update must not count the sword again: the attack rises by 10, not by 20.
    player.Update();
    player.Update();
    EXPECT_EQ(Attack(unit), bare + 10);
    // The sword also raises the most health by 50, and the unit's health has to follow it.
    EXPECT_EQ(unit.Hp(), unit.MaxHp());
    EXPECT_FALSE(unit.Host().Active());
}

TEST_F(HeroUnits, HaveTheNumbersOfWhatTheyWear) {
    Unit& unit = *hero.BaseInstance();
    const float bare = Attack(unit);
    player.Update();
    // The change is made inside ReworkEquipment so that the unit, which already has the sword's
    // old numbers, gets the new ones.
    player.ReworkEquipment(sword, [&] { sword->SetupEnhancement(7); });
    float enhanced = bare + 10;
    // The bonuses add up over the levels: an item at 7 has those of the rows 1 to 7, not that of
    // row 7 alone.
    for (int level = 1; level <= 7; ++level) enhanced += sword->GetEnhanceDescriptor(level)->_atkMax;
    // Guards the check below: if the table gave no bonus, it would pass without proving anything.
    EXPECT_GT(enhanced, bare + 10);
    EXPECT_EQ(Attack(unit), enhanced);
    EXPECT_EQ(unit.Hp(), unit.MaxHp());  // nobody is hurt by it
    hero.Unequip(sword, true);
    EXPECT_EQ(Attack(unit), bare);
}

TEST_F(HeroUnits, ComeAndGo) {
    Unit* first = hero.BaseInstance();
    // The base unit is already among the hero's instances; neither it nor a null is added.
    EXPECT_FALSE(hero.AddInstance(first));
    EXPECT_FALSE(hero.AddInstance(nullptr));
    Unit& second = Make("Unit").Add<Unit>();
    EXPECT_TRUE(hero.AddInstance(&second));
    // The unit added last is the current one. When its host is destroyed, the hero falls back to
    // the one before.
    EXPECT_EQ(hero.Instance(), &second);
    second.Host().Destroy();
    EXPECT_EQ(hero.Instance(), first);
    EXPECT_TRUE(hero.RemoveInstance(first));
    EXPECT_FALSE(hero.RemoveInstance(first));
    EXPECT_EQ(hero.Instance(), nullptr);
}

}  // namespace hero_test
