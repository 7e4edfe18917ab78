#include <cstdlib>
#include <filesystem>

#include "actors/Battle.h"
#include "actors/actions/ActorActionMove.h"
#include "engine/draw/Display.h"

namespace {

// A fight to look at: PICTURES=DIR build/tests --gtest_filter=PlayedBattle.* saves what is to be seen.
const char* const pictures = std::getenv("PICTURES");

class PlayedBattle : public Battle {
protected:
    PlayedBattle() : Battle(pictures ? engine::Runtime::Mode::Offscreen : engine::Runtime::Mode::Headless) {}

    // Puts stones on the floor, and a camera where the player's would be.
    void Furnish() {
        const auto source = engine::Template::Parse(R"(
            <object>
              <atmosphere ambient="5c7585" fogColor="35626d" fogStart="30" fogEnd="60"/>
              <light turn="46 -38 0" color="ffc8a2" intensity="0.7"/>
              <camera at="9 15 -13" turn="42 0 0" fieldOfView="30" background="35626d" clear="Color"/>
            </object>)",
                                                    "Scenery");
        engine::Object& scenery = *engine::Scene::Current().Instantiate(source.get());
        const auto stones = engine::Resources::Current().Load<engine::Template>("Prefab/Model/floor");
        for (int x = 0; x < map().Width(); ++x)
            for (int y = 0; y < map().Height(); ++y)
                engine::Scene::Current()
                    .Instantiate(stones.get(), &scenery)
                    ->SetPosition(StageInstance::GetActorPosition(x, y));
    }

    // Some moments of what happens now, each so many seconds after the one before.
    void Watch(const std::string& name, std::initializer_list<float> moments) {
        int number = 0;
        for (const float seconds : moments) {
            Pass(seconds);
            if (!pictures) continue;
            std::filesystem::create_directories(pictures);
            const auto file = std::filesystem::path(pictures) / (name + std::to_string(++number) + ".png");
            ASSERT_TRUE(engine::Display::Current().SavePicture(file.string()));
        }
        EXPECT_GE(Wait([&] { return stage.CanProceedNextTurn(); }), 0) << name;
    }
};

}  // namespace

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
