/*
 * Puts units, props, gimmicks and effects on a floor, singly or by the group that a block's
 * template holds. The Spawn methods pick a group, turn its places within the block into cells of
 * the map, and pass each entry to AddUnit, AddProp or AddGimmick. Those find the descriptor and
 * settle on a cell before they create anything, so an unknown id or a held place yields null and
 * leaves nothing behind. After that the actor is set up, placed, enlisted with the floor and, if
 * it blocks, entered in the grid, where the next one to be added will find it in the way.
 */
#include "stage/play/StageSpawner.h"

#include <algorithm>
#include <cstdlib>

#include "account/EgoPlayer.h"
#include "actors/control/AIInputController.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/battle/EffectDescriptor.h"
#include "data/battle/GimmickDescriptor.h"
#include "data/battle/MonsterDescriptor.h"
#include "data/battle/PassiveSkill.h"
#include "data/battle/PlayerDescriptor.h"
#include "data/battle/SoundDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/BlockTemplateDescriptor.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonFloorBlockDescriptor.h"
#include "engine/base/Log.h"
#include "engine/draw/Lines.h"
#include "stage/StageInstance.h"
#include "stage/StageSetup.h"
#include "stage/hud/OverheadWidgets.h"
#include "stage/hud/StageHud.h"
#include "stage/map/GridRoom.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

constexpr int TREASURE_EFFECT = 56, SPAWN_EFFECT = 5001, BOSS_EFFECTS[] = {5002, 5003};  // by the width in cells
constexpr const char* TREASURE_SOUND = "Sound/Prop/create_rewardbox";

void PlayAt(const std::string& path, vec3 place, float volume = 1) {
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlaySound(path, place, volume);
}

// Null when the category has no group, which callers take as nothing to spawn. Otherwise one group
// is picked at random, and it is spawned as a whole.
template <class Group>
const Group* Draw(const std::vector<const Group*>& groups) {
    return groups.empty() ? nullptr : Well512::Pick(groups);
}

// Templates count cells from their block's corner, the map from its own. Place (3, 4) in block (2,
// 1) is cell (2 × BLOCK_WIDTH + 3, BLOCK_HEIGHT + 4).
GridCell CellIn(int bx, int by, const ActorLocation& at) {
    return {bx * Map::BLOCK_WIDTH + at.x, by * Map::BLOCK_HEIGHT + at.y};
}

// A monster may name its own effect. One whose number is below 1, and anybody who isn't a monster,
// gets the common one.
int SpawnEffectOf(const Unit& unit) {
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(unit.Desc());
    return monster && monster->_spawnEff >= 1 ? monster->_spawnEff : SPAWN_EFFECT;
}

// A large unit takes all its cells, whatever is there. So it mustn't appear on top of somebody.
GridCell BesideOtherUnits(const StageGrid& grid, const ActorDescriptor& desc, GridCell cell) {
    // The cell is the corner with the lowest x and y; a unit of 2 by 1 is tested there and at x +
    // 1. Just other units count, so a prop underneath doesn't move it.
    bool covers = false;
    for (int y = 0; y < desc._height; ++y)
        for (int x = 0; x < desc._width; ++x)
            covers |= dynamic_cast<const Unit*>(grid.GetActorOnGrid(cell.x + x, cell.y + y)) != nullptr;
    if (!covers) return cell;
    // Looks for room for the whole body within three cells. If there is none, the unit keeps its
    // cell, overlap or not, rather than being left out.
    const std::vector<GridCell> free = grid.GetNearEmptyGrids(
        {.x = cell.x, .y = cell.y, .distance = 3, .needWidth = desc._width, .needHeight = desc._height});
    return free.empty() ? cell : free.front();
}

// One box, and one more for each such passive of the hero: two passives make three boxes.
int CrystalBoxesFor(const Unit* hero) {
    if (!hero) return 1;
    const auto addsOne = [](const auto& passive) { return passive->Desc()._type == PassiveType::CRYSTAL_BOX_PLUS; };
    return 1 + static_cast<int>(std::ranges::count_if(hero->Passives(), addsOne));
}

}  // namespace

// Anybody

template <class T>
T* StageSpawner::Create(const char* path, int customUId) {
    // Throws instead of returning null when the prefab is missing or lacks the actor, so callers
    // may use the result unchecked. A customUId of 0 asks the floor for a new id.
    engine::Object* object = ResourceManager::Create(path, Floor().ActorsObj());
    T* actor = object ? object->Get<T>() : nullptr;
    if (!actor) throw std::runtime_error(std::string("there is no actor in ") + path);
    actor->SetId(customUId ? customUId : Floor().GenerateInstanceActorId());
    return actor;
}

// Taken by an actor or by the map itself. CellFor relies on the difference: it asks for both when
// it looks for a better cell, but for actors alone when it refuses one.
bool StageSpawner::IsTaken(GridCell cell) const {
    return Floor().Grid().GetActorOnGrid(cell) || FloorMap()->IsCollision(cell);
}

// Picks at random among the free cells, so things pushed aside from the same place don't line up
// in a fixed order.
std::optional<GridCell> StageSpawner::DrawFreeNeighbour(GridCell cell) const {
    const std::vector<GridCell> free = Floor().Grid().GetNearEmptyGrids({.x = cell.x, .y = cell.y});
    if (free.empty()) return std::nullopt;
    return Well512::Pick(free);
}

// Where a thing that may be in the way comes to stand. None when somebody holds the place.
std::optional<GridCell> StageSpawner::CellFor(const ActorDescriptor& desc, GridCell cell, bool useNearGrid,
                                              const char* caller) const {
    // A thing moves just if its cell is taken and it is allowed to. With no free neighbour it
    // keeps the cell, and the next line decides: a wall is accepted, another actor is not.
    if (useNearGrid && IsTaken(cell)) cell = DrawFreeNeighbour(cell).value_or(cell);
    if (!Floor().Grid().GetActorOnGrid(cell)) return cell;
    engine::log::Warning(std::string(caller) + " is FAILED. (" + std::to_string(cell.x) + "," + std::to_string(cell.y) +
                         ") name=" + desc._name);
    return std::nullopt;
}

// What players see and hear of a thing as soon as it is there, and what they will hear of it later.
void StageSpawner::Announce(Actor& thing) {
    const ActorDescriptor& desc = *thing.Desc();
    if (desc._hudPositionY > 0) Floor().Hud().Overheads().AddHUDName(&thing, ItemDescriptor::ItemRarity::COMMON);
    if (!desc._createSound.empty()) PlayAt("Sound/" + desc._createSound, thing.Host().Position());
    // These are loaded ahead and not played, so that the first blow or touch needn't wait for a
    // file. The same goes for the prefab shown at its destruction, in the dungeon's preset.
    for (const std::string& sound : {desc._destroySound, desc._interactSound})
        if (!sound.empty()) ResourceManager::Load("Sound/" + sound);
    if (!desc._destroyPrefab.empty())
        ResourceManager::Load("Prefab/Destroy/" + desc.GetPresetDestroyPrefab(Floor().Desc()->_preset));
}

// Units

Unit* StageSpawner::AddUnit(const UnitPlace& place) {
    GridCell cell{place.x, place.y};
    // Unlike things, a unit always gives way to a neighbouring cell, whatever the caller asked
    // for, and isn't added when none is free.
    if (IsTaken(cell)) {
        const auto free = DrawFreeNeighbour(cell);
        if (!free) return nullptr;
        cell = *free;
    }
    const TableManager& tables = TableManager::Instance();
    // Heroes and monsters share one range of ids. The hero table is asked first, and an id in
    // neither of them adds nobody.
    const bool isHero = tables.PcData().Has(place.id);
    const MonsterDescriptor* monster = isHero ? nullptr : tables.MonsterData().Find(place.id);
    if (!isHero && !monster) return nullptr;
    // The search above saw to a single cell. A monster of several cells has to be checked again
    // with its full size.
    if (monster) cell = BesideOtherUnits(Floor().Grid(), *monster, cell);
    const EgoPlayer& account = EgoPlayer::Instance();
    // Level 0 stands for the account's level. Monsters are capped, heroes aren't: with an account
    // at 60 and a _maxLevel of 50, the monster gets 50.
    int level = place.level ? place.level : account.Level();
    if (monster) level = std::min(level, monster->_maxLevel);

    Unit& unit = *Create<Unit>("Prefab/Unit", place.customUId);
    // The account's advanced level goes just to a hero who is controlled from here; other heroes
    // and monsters get 0.
    unit.Setup({.manager = &Floor(),
                .id = place.id,
                .dir = place.dir,
                .team = place.team,
                .level = level,
                .advLevel = isHero && place.useLocalController ? account.AdvLevel() : 0,
                .lazyInit = place.lazyInit,
                .useLocalController = place.useLocalController});
    // Has to come before GetActorPosition, which is given nothing but the unit and so must find
    // the cell there. The height is then replaced by that of the floor at this cell.
    unit.SetCell(cell.x, cell.y);
    vec3 position = StageGrid::GetActorPosition(unit);
    position.y = FloorMap()->GetHeight(cell.x, cell.y);
    unit.Host().SetLocalPosition(position);
    Floor().Enlist(unit);
    // The last argument is true for a unit wider than one cell, which takes its cells even if
    // something is there. That is why BesideOtherUnits had to look for other units beforehand.
    Floor().Grid().TryAcquireGrid(unit, cell.x, cell.y, unit.Width() > 1);

    // Units of other teams are named by the way the stage was entered. For the PLAYER team the
    // name in place is used in the pub alone; elsewhere nothing is set here.
    if (place.team != ActorTeam::PLAYER)
        unit.SetNickName(Floor().EnteredWith().GetUnitNickName(unit, true));
    else if (Floor().IsPub())
        unit.SetNickName(place.nickName);
    AddRing(unit);
    Floor().Hud().Overheads().RequestHpBar(&unit);
    Dress(unit);
    // Just enemies enter the boss list; a boss on the hero's side isn't one to beat.
    if (place.team == ActorTeam::ENEMY && unit.IsBoss()) {
        Floor().BossList().emplace_back(&unit);
        // Width 1 gets effect 5002 and width 2 gets 5003. A width of 0 counts as 1, and a boss of
        // three cells or more goes without, as the table ends there.
        if (const int width = std::max(unit.Width(), 1); width <= static_cast<int>(std::size(BOSS_EFFECTS)))
            unit.AddEffect(BOSS_EFFECTS[width - 1]);
    }
    if (place.addSpawnEffect) AddEffect(cell.x, cell.y, SpawnEffectOf(unit), 0);
    return &unit;
}

// The unit shows it when there is reason to.
void StageSpawner::AddRing(Unit& unit) const {
    // Whoever isn't an enemy gets the ally ring, neutral units included.
    const bool isEnemy = unit.Team() == ActorTeam::ENEMY;
    engine::Object* ring = ResourceManager::Create(
        isEnemy ? "Prefab/Effect/extra_enemyring" : "Prefab/Effect/extra_allyring", &unit.Host());
    if (!ring) return;
    ring->SetName("Ring");
    // Slightly above the unit's origin, so the ring isn't hidden in the ground.
    ring->SetLocalPosition({0, 0.15f, 0});
    ring->SetActive(false);
}

// In RULER_OF_MINE the entry setup provides the look, and nothing is drawn at random. Otherwise
// the models are random and the trail, if the unit has one, is coloured red and fades to nothing
// at its end.
void StageSpawner::Dress(Unit& unit) {
    if (Floor().Mode() == StagePlayMode::RULER_OF_MINE) return Floor().EnteredWith().EquipModel_RULER_OF_MINE(unit);
    unit.ModelController().EquipRandomModels();
    engine::Object* trail = unit.Host().FindBelow("Trail");
    if (auto* renderer = trail ? trail->Get<engine::TrailRenderer>() : nullptr)
        renderer->colors = {{0, {1, 0, 0, 1}}, {1, {1, 0, 0, 0}}};
}

// Things

Prop* StageSpawner::AddProp(const PropPlace& place) {
    const ActorDescriptor* desc = TableManager::Instance().FindProp(place.id);
    if (!desc) return nullptr;
    std::optional<GridCell> cell = GridCell{place.x, place.y};
    // A blocking prop that hangs higher than the tallest actor, or lies as far below, is in
    // nobody's way. It needs no free cell and takes none.
    const bool isInTheWay = desc->_blockable && std::abs(place.z) <= Actor::TALLEST;
    // Other props stay exactly where they were asked for, even on an occupied cell, unless
    // forceUseNearGrid has them treated like blocking ones. That flag affects the choice of the
    // cell alone: they still aren't entered in the grid.
    if (isInTheWay || place.forceUseNearGrid) cell = CellFor(*desc, *cell, place.useNearGrid, "AddProp");
    if (!cell) return nullptr;

    Prop& prop = *Create<Prop>("Prefab/Prop", place.customUId);
    // The prefab's own height, read before Setup and added again below, since the position that is
    // set there would otherwise replace it.
    const float height = prop.Host().LocalPosition().y;
    prop.Setup(&Floor(), place.id, place.dir, ActorTeam::NEUTRAL, place.level, place.lazyInit);
    prop.SetCell(cell->x, cell->y);
    prop.SetZ(place.z);
    prop.SetCapacity(place.capacity);
    prop.Host().SetLocalPosition(StageGrid::GetActorPosition(prop) + vec3(0, height, 0));
    Floor().Enlist(prop);
    Announce(prop);
    if (isInTheWay) Floor().Grid().TryAcquireGrid(prop, cell->x, cell->y);
    if (!desc->_prefab.empty()) ResourceManager::Load("Prefab/Prop/" + desc->GetPresetPrefab(Floor().Desc()->_preset));
    // Last, when cell, height and position are all in place.
    prop.UpdateVisibility();
    return &prop;
}

// Works like AddProp, but without a height above the floor: blocking alone decides whether the
// cell must be free. One that doesn't block is put on the given cell as it is.
Gimmick* StageSpawner::AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid) {
    const GimmickDescriptor* desc = TableManager::Instance().FindGimmickData(id);
    if (!desc) return nullptr;
    std::optional<GridCell> cell = GridCell{x, y};
    if (desc->_blockable) cell = CellFor(*desc, *cell, useNearGrid, "AddGimmick");
    if (!cell) return nullptr;

    Gimmick& gimmick = *Create<Gimmick>("Prefab/Gimmick");
    const float height = gimmick.Host().LocalPosition().y;
    // First of all its place: a door takes its cells as it is set up.
    gimmick.SetCell(cell->x, cell->y);
    // Taken from the final cell, which may differ from the one asked for, and set before Setup.
    // Props get their block id from the caller after they are added.
    gimmick.SetBlockId(FloorMap()->GetBlockInstanceId(cell->x, cell->y));
    gimmick.Setup(&Floor(), id, dir, ActorTeam::NEUTRAL, level, lazyInit);
    gimmick.Host().SetLocalPosition(StageGrid::GetActorPosition(gimmick) + vec3(0, height, 0));
    Floor().Enlist(gimmick);
    Announce(gimmick);
    if (desc->_blockable) Floor().Grid().TryAcquireGrid(gimmick, cell->x, cell->y);
    // After the gimmick has its position and its cells.
    gimmick.PlaceDoor();
    return &gimmick;
}

// An item lies on the floor as a prop: the item names the prop id, and the prop's descriptor gives
// size and sounds. Either lookup may fail, which is logged and yields null before anything is
// created.
Prop* StageSpawner::AddItemProp(ItemDescriptor::ItemType itemType, int itemId, int cap, int x, int y, Direction dir,
                                int level) {
    const ItemDescriptor* item = TableManager::Instance().FindItem(itemType, itemId);
    if (!item) {
        engine::log::Warning("ItemId is NULL!! ID :" + std::to_string(itemId) + " type : " + EnumName(itemType));
        return nullptr;
    }
    const ActorDescriptor* desc = TableManager::Instance().FindProp(item->_propId);
    if (!desc) {
        engine::log::Warning("PropId is NULL!! ID :" + std::to_string(item->_propId));
        return nullptr;
    }
    Prop& prop = *Create<Prop>("Prefab/Prop");
    engine::Object& object = prop.Host();
    prop.Setup(&Floor(), desc->_id, dir, ActorTeam::NEUTRAL, level, false);
    // The cell is neither checked nor entered in the grid, so several items may lie on one cell
    // and nobody is blocked by them.
    prop.SetCell(x, y);
    prop.SetCapacity(cap);
    prop.SetItem(itemType, itemId);
    const vec3 place = StageGrid::GetActorPosition(x, y, desc->_width, desc->_height);
    // The middle of the cells it covers, but at the prefab's own height.
    object.SetLocalPosition({place.x, object.LocalPosition().y, place.z});
    Floor().Enlist(prop);

    const bool precious = item->_rarity >= ItemDescriptor::ItemRarity::UNIQUE;
    // A child of the prop, so the glow moves and disappears with it. UNIQUE and the rarities above
    // it get the epic one.
    ResourceManager::Create(precious ? "Prefab/Effect/Fx_Field/item_epic" : "Prefab/Effect/Fx_Field/item", &object);
    // Names the item, not the prop that carries it. That is one reason why Announce isn't used
    // here.
    if (desc->_hudPositionY > 0) Floor().Hud().Overheads().AddHUDName(prop, *item);
    if (!desc->_createSound.empty()) PlayAt("Sound/" + desc->_createSound, object.Position());
    return &prop;
}

// Effects

engine::Object* StageSpawner::AddEffect(int x, int y, int effectId, float adjustY) {
    // Adds the sound to the overload below. An unknown effect gives null and stays silent; an
    // effect without a known sound is simply shown without one.
    const EffectDescriptor* effect = TableManager::Instance().FindEffect(effectId);
    if (!effect) return nullptr;
    if (const SoundDescriptor* sound = TableManager::Instance().FindSound(effect->_soundId))
        PlayAt("Sound/" + sound->_name, StageGrid::GetActorPosition(x, y), sound->_volume);
    return AddEffect(x, y, effect->_name, adjustY);
}

engine::Object* StageSpawner::AddEffect(int x, int y, std::string_view effectName, float adjustY) {
    engine::Object* effect = ResourceManager::Create("Prefab/Effect/" + std::string(effectName), Floor().ActorsObj());
    if (!effect) return nullptr;
    const vec3 place = StageGrid::GetActorPosition(x, y);
    // There may be no map yet, and then the floor counts as 0. The heights add up: a prefab at 0.5
    // on a floor of 2 with adjustY 1 ends at 3.5.
    const float floor = FloorMap() ? FloorMap()->GetHeight(x, y) : 0;
    effect->SetLocalPosition({place.x, effect->LocalPosition().y + floor + adjustY, place.z});
    effect->SetLocalScale(1);
    return effect;
}

// Shows an effect at an actor. It is a child of the floor's actors and not of the target, so it
// stays where it began when the target walks on or is removed.
engine::Object* StageSpawner::AddEffect(int effectId, Actor& target, const Actor* caster) {
    using enum EffectDescriptor::EffectChildType;
    const EffectDescriptor* desc = TableManager::Instance().FindEffect(effectId);
    if (!desc) return nullptr;
    const vec3 place = target.Host().Position();
    const SoundDescriptor* sound = desc->_soundId > 0 ? TableManager::Instance().FindSound(desc->_soundId) : nullptr;
    if (SoundManager* sounds = SoundManager::Instance(); sounds && sound)
        sounds->PlaySound("Sound/" + sound->_name, place, sound->_volume);

    engine::Object* effect = ResourceManager::Create("Prefab/Effect/" + desc->_name, Floor().ActorsObj());
    if (!effect) return nullptr;
    // The world position comes first, then the height is added to the local one that results from
    // it. The other way round, the height would be overwritten.
    effect->SetPosition(place);
    effect->SetLocalPosition(effect->LocalPosition() + vec3(0, target.GetEffectHeight(*desc), 0));
    effect->SetLocalScale(1);
    // With a caster, GLOBAL_CASTER turns the effect to point from the caster to the target.
    // Without one it falls back to the target's own rotation, as GLOBAL_TARGET does. Other types
    // keep the rotation of the prefab.
    if (desc->_childType == GLOBAL_CASTER && caster)
        effect->SetRotation(effect->Rotation() *
                            engine::LookRotation(engine::Normalized(place - caster->Host().Position())));
    else if (desc->_childType == GLOBAL_CASTER || desc->_childType == GLOBAL_TARGET)
        effect->SetRotation(effect->Rotation() * target.Host().Rotation());
    return effect;
}

// Blocks

int StageSpawner::BlockAt(int bx, int by) const {
    // Asks for the block's first cell, which stands for the whole block.
    return FloorMap()->GetBlockInstanceId(bx * Map::BLOCK_WIDTH, by * Map::BLOCK_HEIGHT);
}

// The place comes by value and serves as a form: level and flags stay as the caller set them,
// while id, cell, height and direction are filled in anew for each entry.
void StageSpawner::AddProps(const std::vector<ActorLocation>& props, int bx, int by, PropPlace place) {
    for (const ActorLocation& at : props) {
        const GridCell cell = CellIn(bx, by, at);
        place.id = at.Id, place.x = cell.x, place.y = cell.y, place.z = at.z, place.dir = at.Dir;
        if (Prop* prop = AddProp(place)) prop->SetBlockId(BlockAt(bx, by));
    }
}

// Draws one group of the category, whereas SpawnPropsFixed takes the group with exactly this id.
// Both use the level at which the dungeon level opens, not that of the account.
void StageSpawner::SpawnProps(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propCategoryId) {
    if (const auto* group = Draw(blockTemplate.GetProps(propCategoryId)))
        AddProps(group->Props, bx, by, {.level = Floor().LevelDesc()->_openLevel, .lazyInit = true});
}

void StageSpawner::SpawnPropsFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propId) {
    if (const auto* group = blockTemplate._props.Find(propId))
        AddProps(group->Props, bx, by, {.level = Floor().LevelDesc()->_openLevel, .lazyInit = true});
}

void StageSpawner::SpawnTreasures(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureCategoryId,
                                  bool addSpawnEffect) {
    const auto* group = Draw(blockTemplate.GetTreasures(treasureCategoryId));
    if (!group) return;
    const int crystalBoxes = CrystalBoxesFor(Hero());
    for (const ActorLocation& at : group->Treasures) {
        const ActorDescriptor* desc = TableManager::Instance().FindProp(at.Id);
        if (!desc) continue;
        const GridCell cell = CellIn(bx, by, at);
        // Just crystal boxes are multiplied by the hero's passives; other treasures come once.
        const int copies = desc->_type == ActorDescriptor::ActorType::CRYSTAL_BOX ? crystalBoxes : 1;
        for (int copy = 0; copy < copies; ++copy) {
            // With useNearGrid, a blocking box takes the cell and its copies move to free
            // neighbours. Without it, each copy after the first would be refused.
            Prop* prop = AddProp({.id = at.Id,
                                  .x = cell.x,
                                  .y = cell.y,
                                  .z = at.z,
                                  .dir = at.Dir,
                                  .level = EgoPlayer::Instance().Level(),
                                  .useNearGrid = true});
            if (!prop) continue;
            prop->SetBlockId(BlockAt(bx, by));
            // Off when a room is filled in advance; on when the treasure appears before the
            // player's eyes.
            if (!addSpawnEffect) continue;
            AddEffect(cell.x, cell.y, TREASURE_EFFECT, 0);
            PlayAt(TREASURE_SOUND, prop->Host().Position());
        }
    }
}

// Spawns the named group just as it is written: no draw and no extra crystal boxes. A blocking
// treasure whose cell is held is left out, as useNearGrid is off.
void StageSpawner::SpawnTreasuresFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureId) {
    if (const auto* group = blockTemplate._treasures.Find(treasureId))
        AddProps(group->Treasures, bx, by, {.level = EgoPlayer::Instance().Level()});
}

void StageSpawner::SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                              bool addSpawnEffect, bool isEngage, int limit) {
    const auto* group = Draw(blockTemplate.GetUnits(unitCategoryId));
    if (!group) return;
    int added = 0;
    for (const ActorLocation& at : group->Units) {
        // A limit below 1 means no limit. Units that found no place don't count: with a limit of 2
        // and a first entry that fails, the second and third are added.
        if (limit >= 1 && added == limit) return;
        const GridCell cell = CellIn(bx, by, at);
        const MonsterDescriptor* monster = TableManager::Instance().MonsterData().Find(at.Id);
        // An entry without a team is an enemy. Bosses are the monsters that aren't set up lazily.
        Unit* unit = AddUnit({.id = at.Id,
                              .team = at.Team == ActorTeam::NONE ? ActorTeam::ENEMY : at.Team,
                              .x = cell.x,
                              .y = cell.y,
                              .dir = at.Dir,
                              .lazyInit = !monster || !MonsterTypeMethods::IsBoss(monster->_monsterType)});
        if (!unit) continue;
        ++added;
        // The block of the template, even if the unit had to step aside. KillAllEnemyUnit finds
        // its victims by this id.
        unit->SetBlockId(BlockAt(bx, by));
        // At the unit's own cell, as AddUnit may have moved it. AddUnit isn't asked for the effect
        // as well, or it would show twice.
        if (addSpawnEffect) AddEffect(unit->x(), unit->y(), SpawnEffectOf(*unit), 0);
        // Sets the unit on the hero at once, if there is a hero and the unit is driven by an AI.
        if (isEngage && Hero() && unit->AI()) unit->AI()->Engage(Hero()->Id(), true);
    }
}

// The last argument forbids moving aside, so a blocking gimmick whose cell is held is left out. A
// door or switch a cell away from its place would be of no use.
void StageSpawner::SpawnGimmicks(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int gimmickCategoryId) {
    const auto* group = Draw(blockTemplate.GetGimmicks(gimmickCategoryId));
    if (!group) return;
    for (const ActorLocation& at : group->Gimmicks) {
        const GridCell cell = CellIn(bx, by, at);
        AddGimmick(at.Id, cell.x, cell.y, at.Dir, EgoPlayer::Instance().Level(), false, false);
    }
}

const BlockTemplateDescriptor* StageSpawner::TemplateOf(const GridRoad& road) const {
    return TableManager::Instance().GetBlockTemplate(Floor().Desc()->_id, road.BlockId);
}

// The room is the one where the actor stands now, and the category is drawn from that room's
// template. Outside of a room nothing happens.
void StageSpawner::SpawnPropCategory(const Actor& actor, int categoryId) {
    const GridRoom* room = FloorMap()->RoomOf(actor.CurrentBlockId());
    const BlockTemplateDescriptor* things = room ? TemplateOf(*room) : nullptr;
    if (things) SpawnProps(*things, room->x, room->y, categoryId);
}

void StageSpawner::SpawnUnitCategory(const Actor& actor, int categoryId) {
    const GridRoom* room = FloorMap()->RoomOf(actor.CurrentBlockId());
    const BlockTemplateDescriptor* things = room ? TemplateOf(*room) : nullptr;
    const PlatformingSettingsDescriptor* settings = room ? room->Platforming() : nullptr;
    // The room's _unitInitId is where its categories begin: with 10, category 2 becomes 12. A
    // value of 0 or less means the room has none to call. Those who come show their effect and
    // engage the hero.
    if (things && settings && settings->_unitInitId > 0)
        SpawnUnits(*things, room->x, room->y, categoryId + settings->_unitInitId, true, true);
}

// One flag for both: a surprise shows the spawn effect and attacks at once, while others are there
// quietly. Units come before gimmicks, so a blocking gimmick gives way if a unit has its cell.
void StageSpawner::SpawnChallenge(const GridRoad& road, bool isSurprise) {
    const BlockTemplateDescriptor* things = TemplateOf(road);
    if (!things) return;
    SpawnUnits(*things, road.x, road.y, road.UnitCategoryId(), isSurprise, isSurprise);
    SpawnGimmicks(*things, road.x, road.y, road.GimmickCategoryId());
}
