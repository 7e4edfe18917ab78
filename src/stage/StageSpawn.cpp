/*
 * Puts units, props, gimmicks and effects on the grid of a stage, and decides by rules when more
 * units and treasures come into the hero's block. A rule leads to a category, the category to a
 * group drawn at random, and the group's locations to AddUnit or AddProp. The adders settle
 * descriptor and cell before they create anything, so a refused place leaves nothing behind; then
 * they set the actor up and enter it in the id dictionary and its list. How often a rule was used
 * is kept by the road, the turn count by the stage.
 */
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
#include "engine/base/Parse.h"
#include "engine/draw/Lines.h"
#include "stage/BlockClearState.h"
#include "stage/GridRoom.h"
#include "stage/Map.h"
#include "stage/StageInstance.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

constexpr int TREASURE_EFFECT = 56, SPAWN_EFFECT = 5001, BOSS_EFFECTS[] = {5002, 5003};  // by the width in cells
constexpr const char* TREASURE_SOUND = "Sound/Prop/create_rewardbox";

void PlayAt(const std::string& path, vec3 place, float volume = 1) {
    // Without a sound manager the stage simply stays silent.
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlaySound(path, place, volume);
}

template <class Group>
const Group* Draw(const std::vector<const Group*>& groups) {
    // No groups means null, which the callers take as nothing to spawn. Pick is not asked to
    // choose from an empty list.
    return groups.empty() ? nullptr : Well512::Pick(groups);
}

GridCell CellIn(int bx, int by, const ActorLocation& at) {
    // Locations in a template count from the corner of their block. With blocks 10 wide, x 3 in
    // block column 2 would be cell 23.
    return {bx * Map::BLOCK_WIDTH + at.x, by * Map::BLOCK_HEIGHT + at.y};
}

int SpawnEffectOf(const Unit& unit) {
    const auto* monster = dynamic_cast<const MonsterDescriptor*>(unit.Desc());
    return monster && monster->_spawnEff >= 1 ? monster->_spawnEff : SPAWN_EFFECT;
}

// A large unit takes all its cells, whatever is there. So it mustn't appear on top of somebody.
GridCell BesideOtherUnits(const StageInstance& stage, const ActorDescriptor& desc, GridCell cell) {
    // Checks the whole area the unit would cover, not just its first cell. Props and gimmicks
    // there don't count, since the cast lets only units through.
    bool covers = false;
    for (int y = 0; y < desc._height; ++y)
        for (int x = 0; x < desc._width; ++x)
            covers |= dynamic_cast<const Unit*>(stage.GetActorOnGrid(cell.x + x, cell.y + y)) != nullptr;
    if (!covers) return cell;
    const std::vector<GridCell> free = stage.GetNearEmptyGrids(
        {.x = cell.x, .y = cell.y, .distance = 3, .needWidth = desc._width, .needHeight = desc._height});
    // If no spot nearby is large enough, the unit keeps its cell and appears there all the same.
    return free.empty() ? cell : free.front();
}

template <class Visit>
void EachPassive(const Unit* hero, PassiveType type, Visit visit) {
    if (!hero) return;
    for (const auto& passive : hero->Passives())
        if (passive->Desc()._type == type) visit(*passive);
}

}  // namespace

// Anybody

template <class T>
T* StageInstance::Create(const char* path, int customUId) {
    engine::Object* object = ResourceManager::Create(path, _actorsObj);
    T* actor = object ? object->Get<T>() : nullptr;
    // A prefab that can't be created or lacks the component ends in an exception, so callers may
    // use the result without a check.
    if (!actor) throw std::runtime_error(std::string("there is no actor in ") + path);
    // A custom id of 0 means that none was given. The id must be set here, because the adders
    // enter the actor in the dictionary under it.
    actor->SetId(customUId ? customUId : GenerateInstanceActorId());
    return actor;
}

bool StageInstance::IsTaken(GridCell cell) const { return GetActorOnGrid(cell) || _map->IsCollision(cell); }

std::optional<GridCell> StageInstance::DrawFreeNeighbour(GridCell cell) const {
    const std::vector<GridCell> free = GetNearEmptyGrids({.x = cell.x, .y = cell.y});
    if (free.empty()) return std::nullopt;
    // Drawn at random, so several things sent to the same taken cell spread out around it.
    return Well512::Pick(free);
}

// Where a thing that may be in the way comes to stand. None when somebody holds the place.
std::optional<GridCell> StageInstance::CellFor(const ActorDescriptor& desc, GridCell cell, bool useNearGrid,
                                               const char* caller) const {
    if (useNearGrid && IsTaken(cell)) cell = DrawFreeNeighbour(cell).value_or(cell);
    // Here only an actor refuses the place, unlike in IsTaken. A thing may therefore stand on a
    // cell that the map counts as collision, if it may not move or has no free neighbour.
    if (!GetActorOnGrid(cell)) return cell;
    engine::log::Warning(std::string(caller) + " is FAILED. (" + std::to_string(cell.x) + "," + std::to_string(cell.y) +
                         ") name=" + desc._name);
    return std::nullopt;
}

// What players see and hear of a thing as soon as it is there, and what they will hear of it later.
void StageInstance::Announce(Actor& thing) {
    const ActorDescriptor& desc = *thing.Desc();
    if (desc._hudPositionY > 0) AddHUDName(&thing, ItemDescriptor::ItemRarity::COMMON);
    // Played where the thing stands, so the adders must set its position before they call
    // Announce.
    if (!desc._createSound.empty()) PlayAt("Sound/" + desc._createSound, thing.Host().Position());
    for (const std::string& sound : {desc._destroySound, desc._interactSound})
        if (!sound.empty()) ResourceManager::Load("Sound/" + sound);
    if (!desc._destroyPrefab.empty())
        ResourceManager::Load("Prefab/Destroy/" + desc.GetPresetDestroyPrefab(_desc->_preset));
}

engine::Object* StageInstance::AddEffect(int x, int y, int effectId, float adjustY) {
    const EffectDescriptor* effect = TableManager::Instance().FindEffect(effectId);
    if (!effect) return nullptr;
    // The sound is optional. An effect whose sound isn't in the table is still shown.
    if (const SoundDescriptor* sound = TableManager::Instance().FindSound(effect->_soundId))
        PlayAt("Sound/" + sound->_name, GetActorPosition(x, y), sound->_volume);
    return AddEffect(x, y, effect->_name, adjustY);
}

// Units

Unit* StageInstance::AddUnit(const UnitPlace& place) {
    // The wanted cell is a wish: if it is taken, a random free neighbour serves instead. Null
    // comes back when there is none, or when the id is in neither the hero nor the monster table.
    GridCell cell{place.x, place.y};
    if (IsTaken(cell)) {
        const auto free = DrawFreeNeighbour(cell);
        if (!free) return nullptr;
        cell = *free;
    }
    const TableManager& tables = TableManager::Instance();
    const bool isHero = tables.PcData().Has(place.id);
    const MonsterDescriptor* monster = isHero ? nullptr : tables.MonsterData().Find(place.id);
    if (!isHero && !monster) return nullptr;
    // The check above looked at a single cell; this one takes in the monster's full width and
    // height, and may move it once more. Heroes skip it.
    if (monster) cell = BesideOtherUnits(*this, *monster, cell);
    const EgoPlayer& account = EgoPlayer::Instance();
    // Level 0 stands for the account's level. A monster is then held to its maximum: with an
    // account at 40 and a maximum of 30 it appears at 30.
    int level = place.level ? place.level : account.Level();
    if (monster) level = std::min(level, monster->_maxLevel);

    Unit& unit = *Create<Unit>("Prefab/Unit", place.customUId);
    unit.Setup({.manager = this,
                .id = place.id,
                .dir = place.dir,
                .team = place.team,
                .level = level,
                .advLevel = isHero && place.useLocalController ? account.AdvLevel() : 0,
                .lazyInit = place.lazyInit,
                .useLocalController = place.useLocalController});
    unit.SetCell(cell.x, cell.y);
    // The cell is set first because GetActorPosition gets nothing but the unit. The height then
    // comes from the map, so that the unit stands on the ground of its cell.
    vec3 position = GetActorPosition(unit);
    position.y = _map->GetHeight(cell.x, cell.y);
    unit.Host().SetLocalPosition(position);
    _actorDict.Add(unit.Id(), &unit);
    // The last argument is true for wide units, which take their cells regardless of what is
    // there. That is why BesideOtherUnits has to come earlier.
    TryAcquireGrid(unit, cell.x, cell.y, unit.Width() > 1);
    _units.emplace_back(&unit);

    // Units of the player's team get a nickname here in the pub alone; elsewhere theirs is left as
    // it is.
    if (place.team != ActorTeam::PLAYER)
        unit.SetNickName(GetUnitNickName(unit, true));
    else if (IsPub())
        unit.SetNickName(place.nickName);
    AddRing(unit);
    RequestHpBar(&unit);
    Dress(unit);
    if (place.team == ActorTeam::ENEMY && unit.IsBoss()) {
        _bossList.emplace_back(&unit);
        // The width picks the effect: 1 gives 5002, 2 gives 5003, and a wider boss gets none. A
        // width of 0 counts as 1, which keeps the index from going below zero.
        if (const int width = std::max(unit.Width(), 1); width <= static_cast<int>(std::size(BOSS_EFFECTS)))
            unit.AddEffect(BOSS_EFFECTS[width - 1]);
    }
    if (place.addSpawnEffect) AddEffect(cell.x, cell.y, SpawnEffectOf(unit), 0);
    return &unit;
}

// The unit shows it when there is reason to.
void StageInstance::AddRing(Unit& unit) const {
    const bool isFriend = unit.Team() == ActorTeam::PLAYER;
    // Made as a child of the unit, so it moves along with it. It starts out inactive, slightly
    // above the unit's origin.
    engine::Object* ring = ResourceManager::Create(
        isFriend ? "Prefab/Effect/extra_allyring" : "Prefab/Effect/extra_enemyring", &unit.Host());
    if (!ring) return;
    ring->SetName("Ring");
    ring->SetLocalPosition({0, 0.15f, 0});
    ring->SetActive(false);
}

void StageInstance::Dress(Unit& unit) {
    // Leaves early, so in this mode a unit gets neither random models nor the red trail.
    if (_mode == StagePlayMode::RULER_OF_MINE) return EquipModel_RULER_OF_MINE(unit);
    unit.ModelController().EquipRandomModels();
    engine::Object* trail = unit.Host().FindBelow("Trail");
    // The trail fades from solid red at one end to fully transparent red at the other.
    if (auto* renderer = trail ? trail->Get<engine::TrailRenderer>() : nullptr)
        renderer->colors = {{0, {1, 0, 0, 1}}, {1, {1, 0, 0, 0}}};
}

// Things

Prop* StageInstance::AddProp(const PropPlace& place) {
    const ActorDescriptor* desc = TableManager::Instance().FindProp(place.id);
    if (!desc) return nullptr;
    std::optional<GridCell> cell = GridCell{place.x, place.y};
    // A prop that hangs higher or lies deeper than the tallest actor doesn't block, even if its
    // descriptor says so. It then takes no cell, and others can stand there.
    const bool isInTheWay = desc->_blockable && std::abs(place.z) <= Actor::TALLEST;
    // forceUseNearGrid sends props that aren't in the way through CellFor too. Whether they may
    // move is still up to useNearGrid.
    if (isInTheWay || place.forceUseNearGrid) cell = CellFor(*desc, *cell, place.useNearGrid, "AddProp");
    if (!cell) return nullptr;

    Prop& prop = *Create<Prop>("Prefab/Prop", place.customUId);
    // The prefab's own height has to be read now, as SetLocalPosition overwrites it below. It is
    // added back on top of the grid position.
    const float height = prop.Host().LocalPosition().y;
    prop.Setup(this, place.id, place.dir, ActorTeam::NEUTRAL, place.level, place.lazyInit);
    prop.SetCell(cell->x, cell->y);
    prop.SetZ(place.z);
    prop.SetCapacity(place.capacity);
    prop.Host().SetLocalPosition(GetActorPosition(prop) + vec3(0, height, 0));
    _actorDict.Add(prop.Id(), &prop);
    _props.emplace_back(&prop);
    Announce(prop);
    if (isInTheWay) TryAcquireGrid(prop, cell->x, cell->y);
    if (!desc->_prefab.empty()) ResourceManager::Load("Prefab/Prop/" + desc->GetPresetPrefab(_desc->_preset));
    prop.UpdateVisibility();
    return &prop;
}

Gimmick* StageInstance::AddGimmick(int id, int x, int y, Direction dir, int level, bool lazyInit, bool useNearGrid) {
    const GimmickDescriptor* desc = TableManager::Instance().FindGimmickData(id);
    if (!desc) return nullptr;
    std::optional<GridCell> cell = GridCell{x, y};
    // A gimmick that doesn't block stays where it is asked to be, even if an actor holds the cell,
    // and doesn't take the cell later on either.
    if (desc->_blockable) cell = CellFor(*desc, *cell, useNearGrid, "AddGimmick");
    if (!cell) return nullptr;

    Gimmick& gimmick = *Create<Gimmick>("Prefab/Gimmick");
    const float height = gimmick.Host().LocalPosition().y;
    // First of all its place: a door takes its cells as it is set up.
    gimmick.SetCell(cell->x, cell->y);
    // Asked of the map for the final cell, because CellFor may have moved the gimmick.
    gimmick.SetBlockId(_map->GetBlockInstanceId(cell->x, cell->y));
    gimmick.Setup(this, id, dir, ActorTeam::NEUTRAL, level, lazyInit);
    gimmick.Host().SetLocalPosition(GetActorPosition(gimmick) + vec3(0, height, 0));
    _actorDict.Add(gimmick.Id(), &gimmick);
    _gimmicks.emplace_back(&gimmick);
    Announce(gimmick);
    if (desc->_blockable) TryAcquireGrid(gimmick, cell->x, cell->y);
    gimmick.PlaceDoor();
    return &gimmick;
}

// Blocks

int StageInstance::BlockAt(int bx, int by) const {
    // The map finds ids by cell, so the first cell of the block stands for the whole of it.
    return _map->GetBlockInstanceId(bx * Map::BLOCK_WIDTH, by * Map::BLOCK_HEIGHT);
}

// The caller's place serves as a pattern and is passed by value. For every location the id,
// position and direction are overwritten, while level, laziness and the other settings stay. A
// prop that can't be placed is skipped and the rest still come.
void StageInstance::AddProps(const std::vector<ActorLocation>& props, int bx, int by, PropPlace place) {
    for (const ActorLocation& at : props) {
        const GridCell cell = CellIn(bx, by, at);
        place.id = at.Id, place.x = cell.x, place.y = cell.y, place.z = at.z, place.dir = at.Dir;
        if (Prop* prop = AddProp(place)) prop->SetBlockId(BlockAt(bx, by));
    }
}

void StageInstance::SpawnProps(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propCategoryId) {
    if (const auto* group = Draw(blockTemplate.GetProps(propCategoryId)))
        AddProps(group->Props, bx, by, {.level = _levelDesc->_openLevel, .lazyInit = true});
}

// Takes the group with this very id, where SpawnProps draws one of a category. An unknown id adds
// nothing.
void StageInstance::SpawnPropsFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int propId) {
    if (const auto* group = blockTemplate._props.Find(propId))
        AddProps(group->Props, bx, by, {.level = _levelDesc->_openLevel, .lazyInit = true});
}

void StageInstance::SpawnTreasures(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureCategoryId,
                                   bool addSpawnEffect) {
    const auto* group = Draw(blockTemplate.GetTreasures(treasureCategoryId));
    if (!group) return;
    int crystalBoxes = 1;
    // One box is the base and every such passive adds another: with two of them, each crystal box
    // in the group comes three times. Other treasures stay single.
    EachPassive(_player, PassiveType::CRYSTAL_BOX_PLUS, [&](const PassiveSkill&) { ++crystalBoxes; });
    for (const ActorLocation& at : group->Treasures) {
        const ActorDescriptor* desc = TableManager::Instance().FindProp(at.Id);
        if (!desc) continue;
        const GridCell cell = CellIn(bx, by, at);
        const int copies = desc->_type == ActorDescriptor::ActorType::CRYSTAL_BOX ? crystalBoxes : 1;
        for (int copy = 0; copy < copies; ++copy) {
            // All copies ask for the same cell. useNearGrid lets a blocking copy move to a free
            // neighbour; without it CellFor would refuse the second one, as the first holds the
            // cell.
            Prop* prop = AddProp({.id = at.Id,
                                  .x = cell.x,
                                  .y = cell.y,
                                  .z = at.z,
                                  .dir = at.Dir,
                                  .level = EgoPlayer::Instance().Level(),
                                  .useNearGrid = true});
            if (!prop) continue;
            prop->SetBlockId(BlockAt(bx, by));
            if (!addSpawnEffect) continue;
            AddEffect(cell.x, cell.y, TREASURE_EFFECT, 0);
            PlayAt(TREASURE_SOUND, prop->Host().Position());
        }
    }
}

void StageInstance::SpawnTreasuresFixed(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int treasureId) {
    // Treasures get the account's level, unlike the other props, which get the level at which the
    // stage opens.
    if (const auto* group = blockTemplate._treasures.Find(treasureId))
        AddProps(group->Treasures, bx, by, {.level = EgoPlayer::Instance().Level()});
}

void StageInstance::SpawnUnits(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int unitCategoryId,
                               bool addSpawnEffect, bool isEngage, int limit) {
    const auto* group = Draw(blockTemplate.GetUnits(unitCategoryId));
    if (!group) return;
    int added = 0;
    for (const ActorLocation& at : group->Units) {
        // A limit below 1 means no limit. What counts is units really added, so with a limit of 2
        // and a first location that fails, the second and third are used.
        if (limit >= 1 && added == limit) return;
        const GridCell cell = CellIn(bx, by, at);
        const MonsterDescriptor* monster = TableManager::Instance().MonsterData().Find(at.Id);
        // A location without a team brings an enemy. Bosses are set up at once; the others,
        // including ids that aren't in the monster table, are set up lazily.
        Unit* unit = AddUnit({.id = at.Id,
                              .team = at.Team == ActorTeam::NONE ? ActorTeam::ENEMY : at.Team,
                              .x = cell.x,
                              .y = cell.y,
                              .dir = at.Dir,
                              .lazyInit = !monster || !MonsterTypeMethods::IsBoss(monster->_monsterType)});
        if (!unit) continue;
        ++added;
        unit->SetBlockId(BlockAt(bx, by));
        // Uses the unit's own cell, since AddUnit may have moved it away from the one in the
        // template.
        if (addSpawnEffect) AddEffect(unit->x(), unit->y(), SpawnEffectOf(*unit), 0);
        // Sends the newcomer straight at the hero. Units without an AI are left as they are.
        if (isEngage && _player && unit->AI()) unit->AI()->Engage(_player->Id(), true);
    }
}

void StageInstance::SpawnGimmicks(const BlockTemplateDescriptor& blockTemplate, int bx, int by, int gimmickCategoryId) {
    const auto* group = Draw(blockTemplate.GetGimmicks(gimmickCategoryId));
    if (!group) return;
    for (const ActorLocation& at : group->Gimmicks) {
        const GridCell cell = CellIn(bx, by, at);
        // With the last argument false the gimmick may not move: a blocking one is left out, with
        // a warning, if an actor holds its cell.
        AddGimmick(at.Id, cell.x, cell.y, at.Dir, EgoPlayer::Instance().Level(), false, false);
    }
}

const BlockTemplateDescriptor* StageInstance::TemplateOf(const GridRoad& road) const {
    return TableManager::Instance().GetBlockTemplate(_desc->_id, road.BlockId);
}

void StageInstance::SpawnPropCategory(const Actor& actor, int categoryId) {
    const GridRoom* room = _map->RoomOf(actor.CurrentBlockId());
    const BlockTemplateDescriptor* things = room ? TemplateOf(*room) : nullptr;
    // The category is used as it is given, without the offset that SpawnUnitCategory adds.
    if (things) SpawnProps(*things, room->x, room->y, categoryId);
}

void StageInstance::SpawnUnitCategory(const Actor& actor, int categoryId) {
    const GridRoom* room = _map->RoomOf(actor.CurrentBlockId());
    const BlockTemplateDescriptor* things = room ? TemplateOf(*room) : nullptr;
    const PlatformingSettingsDescriptor* settings = room ? room->Platforming() : nullptr;
    // The number given counts from the room's own first category: 2 with a _unitInitId of 100
    // means category 102. A room whose settings have no positive start gets no units this way.
    if (things && settings && settings->_unitInitId > 0)
        SpawnUnits(*things, room->x, room->y, categoryId + settings->_unitInitId, true, true);
}

// Rules: what comes into a block while it is played

const SpawnDescriptor* StageInstance::GetSpawnDesc(GridRoad& road, SpawnDescriptor::Type type, bool random) const {
    const PlatformingDescriptor* challenge = TableManager::Instance().FindPlatformingData(road.PlatformingSetId());
    const std::vector<SpawnDescriptor>* rules = challenge ? challenge->GetSpawnList(type) : nullptr;
    if (!rules || rules->empty()) return nullptr;
    // A rule drawn at random may be used up already; SpawnTreasuresOf checks that itself.
    if (random) return &Well512::Pick(*rules);

    // One rule after another, each until it is used up. The last one of a chain stays.
    const auto isLeft = [&](const SpawnDescriptor& rule) { return road.GetSpawnCount(type, rule._id) < rule._repeat; };
    // A first rule without a successor is returned even when used up, so SpawnUnitsOf has to check
    // the count again.
    if (rules->front()._nextId <= 0) return &rules->front();
    // Follows the chain in a single pass, so a successor must stand later in the list than the
    // rule that names it. Say rule 1 may be used twice and leads to rule 2: after two uses the
    // search moves on and returns rule 2. Once that is used up as well, the result is null.
    int wanted = rules->front()._id;
    for (const SpawnDescriptor& rule : *rules) {
        if (rule._id != wanted) continue;
        if (isLeft(rule)) return &rule;
        if (rule._nextId > 0) wanted = rule._nextId;
    }
    return nullptr;
}

bool StageInstance::IsSpawnable(GridRoad& road, const SpawnDescriptor& desc) {
    using Condition = SpawnDescriptor::Condition;
    int value = 0;
    // The number means turns for TURN and a gimmick category for ACTIVE_ALL_GIMMICK. The other
    // conditions ignore it.
    engine::ReadNumber(desc._spawnValue, value);
    switch (desc._spawnCondition) {
        case Condition::ELIMINATE_MONSTER:
            // Looks at the block the hero is in. A block that had no enemies to begin with passes
            // too, so a first wave can come at once. _player must be set, which
            // CheckSpawnUnitAndTreasure sees to.
            return std::none_of(_units.begin(), _units.end(), [this](const auto& unit) {
                return unit && unit != _player && unit->Team() != ActorTeam::PLAYER &&
                       unit->BlockId() == _player->CurrentBlockId();
            });
        case Condition::TURN:
            // Asking has an effect: every call counts as a turn. With a value of 3 two calls fail,
            // the third succeeds and the count starts over. The counter belongs to the stage, so
            // unit and treasure rules share it.
            if (++_spawnTurnCount < value) return false;
            _spawnTurnCount = 0;
            return true;
        case Condition::ACTIVE_ALL_GIMMICK: {
            // Without this flag, a block that has no gimmick of the category would pass as having
            // all of them active.
            bool found = false;
            for (const auto& gimmick : _gimmicks) {
                if (!gimmick || gimmick->BlockId() != road.BlockInstanceId) continue;
                if (gimmick->GimmickDesc()->_category_id != value) continue;
                if (!gimmick->IsIn(Gimmick::States::ACTIVE)) return false;
                found = true;
            }
            return found;
        }
        case Condition::CLEAR:
            return road.ClearState() && road.ClearState()->CurrentBlockCondition() == BlockConditionState::CLEAR;
        case Condition::NONE:
        case Condition::KILL_MONSTER:  // counted where monsters die
            break;
    }
    return false;
}

void StageInstance::CheckSpawnUnitAndTreasure(bool forceSpawnTreasure) {
    if (!_player || !_player->InCurrentRoomBlock(true)) return;
    GridRoad* road = _player->GetCurrentRoad();
    if (!road) return;
    // Units go first, so a treasure rule that waits for the monsters' end already sees a wave that
    // has just arrived and holds back.
    SpawnUnitsOf(*road);
    SpawnTreasuresOf(*road, forceSpawnTreasure);
}

void StageInstance::SpawnUnitsOf(GridRoad& road) {
    constexpr auto type = SpawnDescriptor::Type::UNIT;
    const SpawnDescriptor* rule = GetSpawnDesc(road, type, false);
    const auto& state = road.ClearState();
    // A road without a clear state counts as being played.
    if (state && state->CurrentBlockCondition() != BlockConditionState::PLAYING) return;
    if (road.Desc() && road.Desc()->_isBoss && _clearState != StageClearState::NOT_CLEAR) return;
    if (!rule || !IsSpawnable(road, *rule) || road.GetSpawnCount(type, rule->_id) >= rule->_repeat) return;

    // Counted before the draw, so a draw that yields nothing still uses up one repeat.
    road.AddSpawnCount(type, rule->_id);
    const auto* drawn = rule->PickRandomSpawn(1);
    const BlockTemplateDescriptor* things = TemplateOf(road);
    if (!drawn || !things) return;
    // Drawn categories count from the block's own start: 3 with a start of 200 gives 203. Without
    // settings the number is used as it is.
    const int firstId = road.Platforming() ? road.Platforming()->_unitInitId : 0;
    SpawnUnits(*things, road.x, road.y, drawn->_categoryId + firstId, true, true, rule->_limit);
}

void StageInstance::SpawnTreasuresOf(GridRoad& road, bool force) {
    constexpr auto type = SpawnDescriptor::Type::TREASURE;
    const SpawnDescriptor* rule = GetSpawnDesc(road, type, true);
    if (!rule || !IsSpawnable(road, *rule)) return;
    // Force lifts the limit on repeats alone; the rule's condition must still be met.
    if (!force && road.GetSpawnCount(type, rule->_id) >= rule->_repeat) return;

    road.AddSpawnCount(type, rule->_id);
    // The bonuses add up rather than multiply: passives of 1.2 and 1.3 give 1.5, not 1.56. Without
    // any the factor stays 1, the same that units are drawn with.
    float adjProb = 1;
    EachPassive(_player, PassiveType::CRYSTAL_BOX_CHANCE,
                [&](const PassiveSkill& passive) { adjProb += passive.Value() - 1; });
    const auto* drawn = rule->PickRandomSpawn(adjProb);
    const BlockTemplateDescriptor* things = TemplateOf(road);
    if (!drawn || !things) return;
    const int firstId = road.Platforming() ? road.Platforming()->_treasureInitId : 0;
    SpawnTreasures(*things, road.x, road.y, drawn->_categoryId + firstId, true);
}
