#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "actors/CellGroup.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Resources.h"
#include "engine/scene/Template.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "support/FreshWorld.h"
#include "support/Tables.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

// A stage with nothing but a floor and turns: no HUD, no camera, no account.
class BareStage final : public StageInstance {
public:
    void Prepare(const DungeonDescriptor& dungeon) {
        _desc = &dungeon;
        _actorsObj = &Host().AddChild("Actors");
        _map = &Host().AddChild("Map").Add<Map>();
        _phase.Setup<States>();
        _phase.SetState(States::Action, {}, [this] { ExecuteTurn(); });
        _phase.AddTransition(States::Control, States::Action, "START_TURN");
        _phase.AddTransition(States::Action, States::Control, "END_TURN");
        _phase.Init(States::Control);
    }
    void Play(const DungeonDescriptor& dungeon, int levelId, int floorId) {
        _desc = &dungeon;
        _levelDesc = dungeon._levelDict.Find(levelId);
        _floorDesc = _levelDesc->FindFloor(floorId);
    }
    void UseMap() {
        Grid() = StageGrid(*_map);
        _cellGroup = std::make_unique<AStarAlgorithm::CellGroup>(_map->Collision());
    }

    // Gives it an id and its cells, and places its model.
    template <class T>
    T& Enter(T& actor, int x, int y, bool isHero = false) {
        Enlist(actor);
        if (isHero) _player = dynamic_cast<Unit*>(&actor);
        actor.SetPosition(x, y, 0);
        EXPECT_TRUE(!actor.Desc()->_blockable || TryAcquireGrid(actor, x, y)) << GridCell{x, y}.ToString();
        return actor;
    }

    void StartTurn(ActionPtr action) override { SimultaneousTurnSystem::StartTurn(std::move(action)); }
    void EndTurn() override {
        const auto units = _units;
        for (const auto& unit : units) unit->SkillCoolTimeDown();
        for (const auto& unit : units) unit->EndTurn();
        SimultaneousTurnSystem::EndTurn();
    }
    void Cleanup() override { ActorManager::Cleanup(); }
    void OnCreate() override { AddParts(); }
    void OnEnable() override {}
    void OnStart() override {}
    void OnFrame() override { ActorManager::OnFrame(); }
    void OnDisable() override {}
};

// A small dungeon floor, drawn as text, for tests of whoever acts on one. The tables are those of the sample game.
//
//   class Slimes : public SmallFloor {};
//   TEST_F(Slimes, ComeCloser) {
//       Draw({"#######",
//             "#.....#",
//             "#######"});                    // the lowest row is y = 0, the first letter x = 0
//       Unit& hero = AddHero(1, 1);
//       Unit& slime = AddUnit(2101, 5, 1);
//       Turn();                              // the hero waits
//       EXPECT_LT(slime.x(), 5);
//   }
class SmallFloor : public FreshWorld {
protected:
    explicit SmallFloor(engine::Runtime::Mode mode = engine::Runtime::Mode::Headless) : FreshWorld(mode) {
        SampleGame();
        dungeon._type = DungeonDescriptor::DungeonType::PVE;
        dungeon._defaultBlockId = 1;
        dungeon._levelDict[1];
        stage.Prepare(dungeon);
    }

    // # wall, . free; S start, E way down, P passage. All around are walls.
    void Draw(std::initializer_list<std::string_view> rows) {
        static constexpr std::string_view codes = ".#SE*P";  // in the order of GridCell::Code
        std::string cells;
        for (const std::string_view row : rows)
            for (const char letter : row) cells += std::to_string(codes.find(letter)) + ' ';
        TableManager::Instance().LoadTable(
            "Block", TableAsset("<Block><presets/><blocks><block id=\"1\" prefab=\"fen/open_water\" showGrid=\"false\" "
                                "width=\"" +
                                std::to_string(rows.begin()->size()) + "\" height=\"" + std::to_string(rows.size()) +
                                "\"><collision type=\"cells\">" + cells + "</collision></block></blocks></Block>"));
        ASSERT_TRUE(map().GenerateMap(stage, dungeon, 1, 0));
        stage.UseMap();
        runtime.Frame(0.02f);  // the tiles come
    }
    Map& map() { return *stage.CurrentMap(); }

    Unit& AddHero(int x, int y, int id = 10010) {
        return AddUnit(id, x, y, ActorTeam::PLAYER, Direction::TOP, 1, true);
    }
    Unit& AddUnit(int id, int x, int y, ActorTeam team = ActorTeam::ENEMY, Direction dir = Direction::BOTTOM,
                  int level = 1, bool isHero = false) {
        Unit& unit = New<Unit>("Prefab/Unit");
        EXPECT_TRUE(unit.Setup(
            {.manager = &stage, .id = id, .dir = dir, .team = team, .level = level, .useLocalController = isHero}));
        return stage.Enter(unit, x, y, isHero);
    }
    Prop& AddProp(int id, int x, int y, int level = 1) {
        Prop& prop = New<Prop>("Prefab/Prop");
        EXPECT_TRUE(prop.Setup(&stage, id, Direction::BOTTOM, ActorTeam::NEUTRAL, level, false));
        return stage.Enter(prop, x, y);
    }
    // In a room, or in none.
    Gimmick& AddGimmick(int id, int x, int y, int blockId = 0) {
        Gimmick& gimmick = New<Gimmick>("Prefab/Gimmick");
        gimmick.SetCell(x, y);
        gimmick.SetBlockId(blockId);
        EXPECT_TRUE(gimmick.Setup(&stage, id, Direction::BOTTOM, ActorTeam::NEUTRAL, 1, false));
        stage.Enter(gimmick, x, y).PlaceDoor();
        return gimmick;
    }

    // One turn, until everybody is idle again. Without an action the hero waits. False when nobody comes to an end.
    bool Turn(SimultaneousTurnSystem::ActionPtr action = nullptr) {
        stage.StartTurn(std::move(action));
        for (int frames = 0; frames < 3000; ++frames) {
            runtime.Frame(0.02f);
            if (stage.Phase().IsCurrentState(SimultaneousTurnSystem::States::Control)) return true;
        }
        return false;
    }

    DungeonDescriptor dungeon;  // a PVE floor: change its type before the first Draw if that matters
    BareStage& stage = Make("Stage").Add<BareStage>();

private:
    template <class T>
    T& New(const char* path) {
        const auto source = engine::Resources::Current().Load<engine::Template>(path);
        engine::Object* object = engine::Scene::Current().Instantiate(source.get(), stage.ActorsObj());
        if (!object) object = &Make(path, stage.ActorsObj());
        T* actor = object->Get<T>();
        if (!actor) actor = &object->Add<T>();
        actor->SetId(stage.GenerateInstanceActorId());
        return *actor;
    }
};
