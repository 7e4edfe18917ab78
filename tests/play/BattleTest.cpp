#include "actors/actions/ActorActionMove.h"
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
    const auto cast = [&](Unit& unit, int skill, GridCell cell) { act(unit, *unit.FindSkill(skill), cell); };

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
    slime.SetHp(1);
    cast(fighter, STRIKE, slime.Cell());
    Watch("7-strike", {0.26f, 0.08f, 0.3f, 0.3f, 0.3f, 0.4f});
    EXPECT_FALSE(slime.IsAlive());
}

}  // namespace battle_test
