/*
 * Builds a floor ready to play. Setup takes over the stage's descriptors and map; Generate then
 * makes the map, lays a fresh grid over it, puts the hero in and fills the rest by the kind of
 * dungeon. In dungeons and the arena, blocks pass through SpawnBlockTemplate, which turns a
 * template and four category numbers into props, doors, treasures, units and gimmicks. Props in
 * doorways or on seams between blocks are taken away again. The order matters, since later steps
 * rely on the map, grid and hero made before.
 */
#include "stage/play/StageGenerator.h"

#include "account/EgoPlayer.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockDescriptor.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "stage/StageInstance.h"
#include "stage/map/Block.h"
#include "stage/map/BlockSide.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/StageSpawner.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using DungeonType = DungeonDescriptor::DungeonType;
using EffectType = DungeonLevelDescriptor::EffectTypeEnum;

constexpr int MOST_ATTEMPTS = 140;
constexpr int WAY_DOWN = 108, WAY_UP = 109;  // effects

// What must be free for whoever comes through a door, counted from the door's cell.
constexpr struct {
    // For the first side and a door at (10, 4), the entry {1, 0, 2, 5} clears x 11 to 12 and y 4
    // to 8.
    int x, y, width, height;
} DOORWAYS[] = {{1, 0, 2, 5}, {0, 1, 5, 2}, {1, -4, 2, 5}, {-4, 1, 5, 2}};  // in the order of BLOCK_SIDES

// The visitors of the pub.
constexpr struct {
    int id, x, y;
    Direction dir;
} PUB_GUESTS[] = {{1301, 9, 29, Direction::BOTTOM}, {1321, 25, 12, Direction::LEFT}};

}  // namespace

// Only pointers are kept, so the stage, its descriptors and its map must be in place when this is
// called, before Generate, and must last as long as they are used here.
void StageGenerator::Setup(StageInstance& stage) {
    _instance = &stage;
    _desc = stage.Desc();
    _levelDesc = stage.LevelDesc();
    _floorDesc = stage.FloorDesc();
    _map = stage.CurrentMap();
}

bool StageGenerator::Generate(const EventSceneCharacterDescriptor* eventCharacter) {
    if (!_desc || !_levelDesc || !_floorDesc || !CreateMap()) return false;
    // The grid is built from the finished map and before anyone is placed; RemoveProp later finds
    // props through it.
    _instance->Grid() = StageGrid(*_map);
    _player = CreatePlayer(eventCharacter);
    if (!_player) return false;
    CreateStage();
    return true;
}

// Map and hero

bool StageGenerator::CreateMap() {
    const int levelId = _levelDesc->_id, floorId = _floorDesc->_id;
    switch (_desc->_type) {
        case DungeonType::DUNGEON:
            // A random map may fail to come out, so it is tried up to 140 times, stopping at the
            // first success. Fixed and survival maps get one try; PVP has none, so Generate fails
            // for it.
            for (int attempt = 0; attempt < MOST_ATTEMPTS; ++attempt)
                if (_map->GenerateRandomMap(*_instance, *_desc, levelId, floorId)) return true;
            SceneManagerGame::Instance()->ShowMessage(engine::Localized("GENERATING_RANDOM_MAP_IS_FAILED"));
            return false;
        case DungeonType::PVE:
        case DungeonType::PUB:
            return _map->GenerateMap(*_instance, *_desc, levelId, floorId);
        case DungeonType::SURVIVAL:
            return _map->GenerateSurvivalMap(*_instance, *_desc, levelId, floorId);
        case DungeonType::PVP:
            break;
    }
    return false;
}

Unit* StageGenerator::CreatePlayer(const EventSceneCharacterDescriptor* eventCharacter) {
    EgoPlayer& account = EgoPlayer::Instance();
    Character* hero = nullptr;
    UnitPlace place{.team = ActorTeam::PLAYER, .level = account.Level(), .useLocalController = true};
    if (eventCharacter) {
        // An event actor with equipment of its own isn't tied to a character of the account; the
        // unit then stands without one.
        if (eventCharacter->_equipItems.empty()) hero = account.FindCharacterByActorId(eventCharacter->_actorId);
        place.id = eventCharacter->_actorId;
        place.x = eventCharacter->_x, place.y = eventCharacter->_y;
        place.dir = eventCharacter->_dir;
        // Level 0 means unset: the account's level stays.
        if (eventCharacter->_level != 0) place.level = eventCharacter->_level;
        place.customUId = eventCharacter->_uid;
    } else {
        hero = account.Current();
        if (!hero || !_map->StartPosition()) return nullptr;
        place.id = hero->Desc()->_id;
        place.x = _map->StartPosition()->x, place.y = _map->StartPosition()->y;
        place.dir = _map->StartDirection();
        place.nickName = account.Name();
    }

    Unit* unit = _instance->AddUnit(place);
    if (!unit) return nullptr;
    if (hero) {
        unit->SetHero(hero);
        hero->AddInstance(unit);
    }
    unit->SetShowHpBar(_instance->IsPub());
    // The block is read from where the unit stands after AddUnit, not from the place that was
    // asked for.
    unit->SetBlockId(_map->GetBlockInstanceId(unit->x(), unit->y()));
    return unit;
}

// What is on the floor

void StageGenerator::CreateStage() {
    switch (_desc->_type) {
        case DungeonType::DUNGEON:
            FillDungeon();
            break;
        case DungeonType::PVE:
            FillFixedFloor();
            break;
        case DungeonType::PUB:
            FillPub();
            break;
        case DungeonType::SURVIVAL:
            FillArena();
            break;
        case DungeonType::PVP:
            break;
    }
    if (!_instance->IsEventMode() && _desc->_type != DungeonType::SURVIVAL) AddMarkers();
    if (HasEffect(EffectType::GLOBAL))
        _envEffectObj = ResourceManager::Create("Prefab/Effect/" + _levelDesc->_effect, &_map->Host());
    _cellGroup = std::make_unique<AStarAlgorithm::CellGroup>(_map->Collision());
}

void StageGenerator::FillDungeon() {
    // A missing first block is only logged; filling goes on, and no road is then spared its
    // monsters.
    if (_floorDesc->_road && !_map->FirstBlockPosition()) engine::log::Error("MAP GENERATION FAILED !!");
    const Grid<int>& blocks = _map->Blocks();
    for (int y = 0; y < blocks.Height(); ++y)
        for (int x = 0; x < blocks.Width(); ++x) {
            const int id = blocks(x, y);
            if (id == 0) continue;
            // The tests run from special to plain: a room by its id, an end road by its place, and
            // what is left is a plain road, with categories drawn anew for each cell.
            if (GridRoom* room = _map->RoomOf(id)) {
                if (room->ClearState()) room->ClearState()->SetBlockId(id);
                if (room->Desc()->_isBoss) _bossRoomId = id;
                // The template is chosen by the room's BlockId, whereas the id from the grid tells
                // which room it is.
                SpawnBlockTemplate(room->BlockId, x, y, CategoriesOf(*room), room, true);
            } else if (GridRoad* endRoad = GridRoad::At(_map->EndRoads(), x, y)) {
                endRoad->BlockId = id;
                // The state gets the road's BlockInstanceId, unlike BlockId above, which is the
                // number of the template.
                if (endRoad->ClearState()) endRoad->ClearState()->SetBlockId(endRoad->BlockInstanceId);
                SpawnBlockTemplate(id, x, y, CategoriesOf(*endRoad), nullptr, true);
            } else {
                Categories categories = DrawRoadCategories();
                // Whoever arrives is left in peace for a moment.
                if (_floorDesc->_road && _map->FirstBlockPosition() == GridCell{x, y}) categories.unit = 0;
                SpawnBlockTemplate(id, x, y, categories, nullptr, true);
            }
        }

    std::vector<GridCell> horizontal, vertical;
    _map->GetRoomOverlappedCoords(horizontal, vertical);
    // Must follow the loop: neighbouring blocks bring their own props, and one added later could
    // stand on a seam already cleared.
    for (const GridCell& seam : horizontal) RemoveProp(seam, Map::BLOCK_WIDTH, 1);
    for (const GridCell& seam : vertical) RemoveProp(seam, 1, Map::BLOCK_HEIGHT);
    if (!_instance->IsEventMode()) PlayMusic();
}

void StageGenerator::FillFixedFloor() {
    // The units of this floor are all assigned to block 1. Their level is the floor's own, or the
    // account's if the floor has 0.
    _bossRoomId = 1;
    _player->SetDir(Direction::TOP);
    const int level = _floorDesc->_level ? _floorDesc->_level : EgoPlayer::Instance().Level();
    const auto* things = TableManager::Instance().GetBlockTemplate(_desc->_id, _desc->_defaultBlockId);
    const auto addProps = [&](const std::vector<ActorLocation>& props) {
        for (const ActorLocation& at : props)
            _instance->AddProp(
                {.id = at.Id, .x = at.x, .y = at.y, .z = at.z, .dir = at.Dir, .level = level, .lazyInit = true});
    };
    // The groups are looked up one by one: a floor without one of them simply lacks that kind, and
    // without a template it has none at all.
    if (const auto* group = things ? things->_props.Find(_floorDesc->_propId) : nullptr) addProps(group->Props);
    if (const auto* group = things ? things->_units.Find(_floorDesc->_unitId) : nullptr)
        for (const ActorLocation& at : group->Units)
            if (Unit* unit = _instance->AddUnit(
                    {.id = at.Id, .x = at.x, .y = at.y, .dir = at.Dir, .level = level, .lazyInit = true}))
                unit->SetBlockId(_bossRoomId);
    if (const auto* group = things ? things->_treasures.Find(_floorDesc->_treasureId) : nullptr)
        addProps(group->Treasures);
    if (const auto* group = things ? things->_gimmicks.Find(_floorDesc->_gimmickId) : nullptr)
        for (const ActorLocation& at : group->Gimmicks)
            _instance->AddGimmick(at.Id, at.x, at.y, at.Dir, level, false, true);
    if (!_instance->IsEventMode()) PlayMusic();
}

void StageGenerator::FillPub() {
    for (const auto& guest : PUB_GUESTS)
        if (Unit* unit = _instance->AddUnit(
                {.id = guest.id, .team = ActorTeam::PLAYER, .x = guest.x, .y = guest.y, .dir = guest.dir, .level = 1}))
            unit->SetShowHpBar(false);
    if (!_instance->IsEventMode()) PlayMusic();
}

void StageGenerator::FillArena() {
    _bossRoomId = 1;
    if (GridRoom* room = _map->RoomOf(_bossRoomId)) {
        if (room->ClearState()) room->ClearState()->SetBlockId(_bossRoomId);
        // The arena's one template is placed at block (0, 0), and addDoors is false, so no doorway
        // is cleared either.
        SpawnBlockTemplate(room->BlockId, 0, 0, CategoriesOf(*room), room, false);
    }
    _player->SetDir(Direction::TOP);
    PlayMusic();
}

void StageGenerator::PlayMusic() const {
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlayBGM("BGM/" + _desc->_bgm);
}

void StageGenerator::AddMarkers() {
    if (const auto& start = _map->StartPosition()) {
        // A start at (10, 20) facing BOTTOM gets WAY_UP at (10, 19); any other direction gives
        // WAY_DOWN at (10, 21).
        const bool isBelow = _map->StartDirection() == Direction::BOTTOM;
        _instance->AddEffect(start->x, start->y + (isBelow ? -1 : 1), isBelow ? WAY_UP : WAY_DOWN, 0);
    }
    if (const auto& end = _map->EndPosition()) _instance->AddEffect(end->x, end->y - 1, WAY_DOWN, 0);
}

bool StageGenerator::HasEffect(EffectType type) const {
    // A name of one character counts as no effect.
    return _levelDesc->_effect.size() > 1 && _levelDesc->_effectType == type;
}

// Blocks

StageGenerator::Categories StageGenerator::CategoriesOf(const GridRoad& road) {
    return {road.PropCategoryId(), road.UnitCategoryId(), road.TreasureCategoryId(), road.GimmickCategoryId()};
}

StageGenerator::Categories StageGenerator::DrawRoadCategories() const {
    if (!_floorDesc->_road) return {};
    const auto* settings = _floorDesc->_road->GetPlatforming(0);
    const int setId = settings ? settings->PickRandomSetId() : 0;
    const auto* record = setId ? TableManager::Instance().FindPlatformingData(setId) : nullptr;
    // No set or no record gives zeros, not -1, so SpawnBlockTemplate doesn't look into the floor's
    // fixed groups.
    if (!record) return {0, 0, 0, 0};
    return {settings->GetPropCategoryId(*record), settings->GetUnitCategoryId(*record),
            settings->GetTreasureCategoryId(*record), settings->GetGimmickCategoryId(*record)};
}

void StageGenerator::SpawnBlockTemplate(int blockId, int x, int y, Categories categories, GridRoom* room,
                                        bool addDoors) {
    const BlockTemplateDescriptor* things = TableManager::Instance().GetBlockTemplate(_desc->_id, blockId);
    if (!things) return;

    const auto fixed = [&](const Grid<int>& groups) { return groups.Contains(x, y) ? groups(x, y) : 0; };
    // Here -1 stands for the group that the floor itself fixes for this cell. If its grid holds 7
    // there, group 7 is placed; if it holds 0 or doesn't contain the cell, the ordinary call below
    // gets the -1.
    const int propId = categories.prop == -1 ? fixed(_floorDesc->_props) : 0;
    const int treasureId = categories.treasure == -1 ? fixed(_floorDesc->_treasures) : 0;
    if (propId)
        _instance->Spawner().SpawnPropsFixed(*things, x, y, propId);
    else
        _instance->Spawner().SpawnProps(*things, x, y, categories.prop);
    // Doors follow the props, since AddDoors clears the doorways of what is already there.
    // Treasures, units and gimmicks come afterwards.
    if (room && addDoors) AddDoors(*room, x, y);
    if (treasureId)
        _instance->Spawner().SpawnTreasuresFixed(*things, x, y, treasureId);
    else
        _instance->Spawner().SpawnTreasures(*things, x, y, categories.treasure, false);
    _instance->Spawner().SpawnUnits(*things, x, y, categories.unit, false, false);
    _instance->Spawner().SpawnGimmicks(*things, x, y, categories.gimmick);
    if (HasEffect(EffectType::LOCAL_ROOM_AND_INTERSECTION)) AddBlockEffect(x, y);
}

// Over rooms, crossings and bends, but not over straight roads.
void StageGenerator::AddBlockEffect(int x, int y) {
    using Shape = BlockPresetDescriptor;
    const int shape = _map->Attrs().Contains(x, y) ? _map->Attrs()(x, y) : 0;
    engine::Object* block = _map->BlockObj(x, y);
    // One bit of each axis is needed: LEFT with TOP gets the effect, LEFT with RIGHT alone
    // doesn't.
    if (block && shape & (Shape::LEFT | Shape::RIGHT) && shape & (Shape::TOP | Shape::BOTTOM))
        block->Get<Block>()->SetEffect(_levelDesc->_effect);
}

void StageGenerator::AddDoors(GridRoom& room, int x, int y) {
    const BlockPresetDescriptor* preset = BlockDescriptor::PresetDict().Find(_desc->_preset);
    const int* doorId = preset ? preset->_doorDict.Find(room.Desc()->_doorType) : nullptr;
    for (const GridRoom::Door& door : room.Doors) {
        if (!door.Connected) continue;
        const GridCell cell{x * Map::BLOCK_WIDTH + door.Location.x, y * Map::BLOCK_HEIGHT + door.Location.y};
        const BlockSide& side = BlockSide::Of(door.Side);
        // The difference of the pointers is the index, which holds only because Of returns an
        // entry of BLOCK_SIDES itself.
        const auto& way = DOORWAYS[&side - BLOCK_SIDES];
        RemoveProp({cell.x + way.x, cell.y + way.y}, way.width, way.height);
        // Comes after the clearing: a connected side without a door to put there still needs a
        // free way.
        if (!doorId) continue;

        const bool isSideways = door.Side == Direction::LEFT || door.Side == Direction::RIGHT;
        // Doors on the left and right use the id after the one for top and bottom.
        Gimmick* gimmick = _instance->AddGimmick(*doorId + (isSideways ? 1 : 0), cell.x, cell.y, Direction::BOTTOM,
                                                 _levelDesc->_openLevel, false, false);
        if (!gimmick) continue;
        gimmick->SetKeyCategory(room.Desc()->_doorCategory);
        gimmick->SetBlockId(_map->BlockIds()(x, y));
        room.DoorObjs.emplace_back(&gimmick->Host());
        // Marks the cell next to the door on its side, not the door itself.
        if (room.Desc()->_isBoss) _instance->SetBossRoomPos(side.Neighbour(cell));
    }
}

void StageGenerator::RemoveProp(GridCell cell, int width, int height) {
    const auto remove = [this](Prop* prop) {
        _instance->ReleaseGrid(*prop);
        _instance->RemoveProp(prop);
    };
    for (int y = cell.y; y < cell.y + height; ++y)
        for (int x = cell.x; x < cell.x + width; ++x)
            if (auto* prop = dynamic_cast<Prop*>(_instance->GetActorOnGrid(x, y))) remove(prop);

    // And what only touches the place.
    const auto touches = [&](const Prop& prop) {
        // Edges count: clearing from x 10 with width 2 also takes a blockable prop that begins at
        // 12, if the rows meet as well. Props that don't block may stay there.
        return prop.Desc()->_blockable && prop.x() <= cell.x + width && cell.x <= prop.x() + prop.Width() &&
               prop.y() <= cell.y + height && cell.y <= prop.y() + prop.Height();
    };
    // Walks over a list of its own, since remove takes props out of the stage's while the loop
    // runs.
    for (const auto& prop : StageInstance::Actors<Prop>(_instance->Props()))
        if (prop && touches(*prop)) remove(prop);
}
