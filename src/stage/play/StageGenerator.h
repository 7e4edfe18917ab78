#pragma once

#include <memory>
#include <optional>

#include "actors/CellGroup.h"
#include "data/GridCell.h"
#include "data/world/DungeonLevelDescriptor.h"
#include "engine/scene/Object.h"

class DungeonDescriptor;
class GridRoad;
class GridRoom;
class Map;
class StageInstance;
class Unit;
struct EventSceneCharacterDescriptor;

// Fills a floor when its stage starts: the map, the hero, and what every block has in it.
class StageGenerator {
public:
    void Setup(StageInstance& stage);
    // False when there is no floor to stand on. With an event character, that one is the hero.
    bool Generate(const EventSceneCharacterDescriptor* eventCharacter);

    Unit* Player() const { return _player; }
    int BossRoomId() const { return _bossRoomId; }  // the number of the room; 0: none
    engine::Object* EnvEffectObj() const { return _envEffectObj; }
    std::unique_ptr<AStarAlgorithm::CellGroup> TakeCellGroup() { return std::move(_cellGroup); }

private:
    // What is drawn from a block's template; -1 is all, or what the floor fixes.
    struct Categories {
        int prop = -1, unit = -1, treasure = -1, gimmick = -1;
    };

    bool CreateMap();
    Unit* CreatePlayer(const EventSceneCharacterDescriptor* eventCharacter);
    void CreateStage();
    void FillDungeon();
    void FillFixedFloor();
    void FillPub();
    void FillArena();
    void AddMarkers();
    void PlayMusic() const;
    bool HasEffect(DungeonLevelDescriptor::EffectTypeEnum type) const;
    static Categories CategoriesOf(const GridRoad& road);
    Categories DrawRoadCategories() const;
    void SpawnBlockTemplate(int blockId, int x, int y, Categories categories, GridRoom* room, bool addDoors);
    void AddBlockEffect(int x, int y);
    void AddDoors(GridRoom& room, int x, int y);
    void RemoveProp(GridCell cell, int width, int height);

    engine::Ref<StageInstance> _instance;
    const DungeonDescriptor* _desc = nullptr;
    const DungeonLevelDescriptor* _levelDesc = nullptr;
    const DungeonFloorDescriptor* _floorDesc = nullptr;
    engine::Ref<Map> _map;
    engine::Ref<Unit> _player;
    int _bossRoomId = 0;
    engine::Ref<engine::Object> _envEffectObj;
    std::unique_ptr<AStarAlgorithm::CellGroup> _cellGroup;
};
