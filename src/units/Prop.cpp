/*
 * Runs the plain things of a stage, the items lying on it and its treasure boxes. Setup gives a
 * thing its record, model and controller; CustomUpdate then lets a dropped item fly to the hero
 * until it counts as no longer alive. For boxes, the price and the difficulty both come from the
 * boss's floor, and the contents are rolled once and kept, so that repeated questions get the same
 * answer.
 */
#include "units/Prop.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionDropItem.h"
#include "core/PlayerSettings.h"
#include "data/economy/EquippableItemDescriptor.h"
#include "data/economy/Prices.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/DungeonFloorDescriptor.h"
#include "engine/Clock.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "units/Unit.h"

namespace {

REGISTER_COMPONENT(Prop);

// A picked-up item rests for a moment, then flies to the hero's chest, faster and faster.
constexpr float FLIGHT_BEGIN = 0.5f, FLIGHT_END = 2, FLIGHT_GOAL_HEIGHT = 1, ARRIVED = 0.9f;

// The record of the floor where the boss of this stage lives; none without a boss.
const DungeonFloorDescriptor* BossFloor(const StageInstance* stage) {
    // The stage, its map or the room may be missing; the callers then use a default of their own.
    const GridRoom* room = stage && stage->CurrentMap() ? stage->CurrentMap()->RoomOf(stage->BossRoomId()) : nullptr;
    return room ? room->FloorDesc() : nullptr;
}

bool IsSpecial(const ItemData& item) {
    if (item.Type != ItemDescriptor::ItemType::EQUIPPABLE) return false;
    const EquippableItemDescriptor* desc = TableManager::Instance().FindEquippableItem(item.Id);
    // An id that the table lacks counts as ordinary.
    return desc && desc->_iconType == EquippableItemDescriptor::ItemIconType::REGION;
}

}  // namespace

void Prop::OnCreate() {
    _state.Setup<States>();
    _state.AddTransition(States::IDLE, States::ACTIVE, "ACTIVATE");
    _state.AddTransition(States::ACTIVE, States::IDLE, "DEACTIVATE");
    _state.Init(States::IDLE);
}

bool Prop::Setup(ActorManager* manager, int id, Direction dir, ActorTeam team, int level, bool lazyInit) {
    if (!TakeRecord(manager, id, TableManager::Instance().FindProp(id), dir, team, level)) return false;
    // A record with 0 hit points still gives 1.
    _hp = std::max(1, _hp);
    // The preset of the manager's record picks the look; without such a record the prop takes its
    // own prefab.
    TakeModel(manager && manager->Desc() ? _desc->GetPresetPrefab(manager->Desc()->_preset) : _desc->_prefab, lazyInit);
    SetController(std::make_unique<ActorController>());
    return true;
}

void Prop::SetItem(ItemDescriptor::ItemType itemType, int itemId) {
    _itemType = itemType;
    _itemId = itemId;
}

// Plain decoration is left out where the device is slow.
bool Prop::IsShow() const {
    // What blocks the way isn't left out, or one would run into something unseen.
    const bool isDecoration = _desc->_type == ActorDescriptor::ActorType::PROP && !_desc->_blockable;
    if (isDecoration && PlayerSettings::Instance().GraphicQuality() == 0) return false;
    return Actor::IsShow();
}

bool Prop::RemoveFrom(StageInstance& stage) { return stage.RemoveProp(this); }

void Prop::CustomUpdate() {
    if (!CurrentStage()) return;
    if (_desc->_type == ActorDescriptor::ActorType::ITEM && _dropCount > 0) FlyToPlayer();
    Actor::CustomUpdate();
}

void Prop::FlyToPlayer() {
    const Unit* hero = CurrentStage()->Player();
    if (!hero) return;
    _dropTime += engine::Clock::Current().Delta();
    // Taken anew each frame, so the item follows a hero who walks.
    const vec3 goal = hero->Host().Position() + vec3(0, FLIGHT_GOAL_HEIGHT, 0);
    // After 1.25 seconds this is (1.25 - 0.5) / 1.5 = 0.5, so the frame covers half of the way
    // still left. Mixing from the present place, not from the start, adds to the speed. From 2
    // seconds on it is 1, which puts the item on the goal.
    const float part = std::clamp((_dropTime - FLIGHT_BEGIN) / (FLIGHT_END - FLIGHT_BEGIN), 0.f, 1.f);
    if (part == 0) return;
    const vec3 place = glm::mix(Host().Position(), goal, part);
    Host().SetPosition(place);
    if (glm::distance(place, goal) < ARRIVED) _alive = false;
}

int Prop::GetCrystalCountToOpen() const {
    const DungeonFloorDescriptor* floor = BossFloor(CurrentStage());
    return floor ? economy::TreasureBoxPrice(TableManager::Instance(), floor->_passageLevel)
                 : economy::USUAL_TREASURE_BOX_PRICE;
}

int Prop::GetBossDifficulty() const {
    const DungeonFloorDescriptor* floor = BossFloor(CurrentStage());
    return floor ? floor->_passageLevel : 0;
}

bool Prop::IsSpecialItemBox() {
    // The first call may roll the contents, so asking isn't without effect and the method isn't
    // const.
    return std::ranges::any_of(BoxRewards(), [](const Loot& loot) { return IsSpecial(loot.item); });
}

const std::vector<Actor::Loot>& Prop::BoxRewards() {
    // Rolled for the class of that moment. A roll that yields nothing is kept as an empty list, so
    // it isn't tried again.
    if (!_boxRewards)
        _boxRewards =
            GenerateRewards(EgoPlayer::Instance().CurrentClass(), ActorActionDropItem::SMART_DROP_LIMIT_LEVEL_MAX)
                .value_or(std::vector<Loot>());
    return *_boxRewards;
}
