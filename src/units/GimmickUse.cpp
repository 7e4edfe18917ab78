/*
 * Handles what happens when someone uses a gimmick, and the way through doors. Interact strikes,
 * breaks or snaps back at once; for a door it spends a key if needed and notes in the room where
 * the hero stood. The opening itself comes from the state: entering ACTIVE calls OpenDoor, which
 * frees the two middle cells and then sends the hero inside, and entering IDLE lets an unlocked
 * door take them again. Helpers such as WhyShut and SpendKey use the stage untested, so their
 * callers check it first.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/items/InventoryManager.h"
#include "account/items/ItemBase.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionDamage.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionMoveTo.h"
#include "actors/actions/ActorActionReact.h"
#include "actors/actions/Walking.h"
#include "data/store/TableManager.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/Tell.h"
#include "stage/StageInstance.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "stage/play/BlockClearState.h"
#include "units/ActiveSkill.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

namespace {

// The ways into a room, by where the hero looks: the cell behind the door, as seen from the door's own, and where to
// look for room from there on.
struct WayIn {
    GridCell entry, step;
};
constexpr GridCell UP{0, 1}, DOWN{0, -1}, LEFT{-1, 0}, RIGHT{1, 0};
// LetHeroIn indexes both tables with the number of the hero's direction, so the nine entries must
// keep that order. The last has neither offset nor step, so its search stays on the door's own
// cell.
constexpr WayIn WIDE_DOOR[] = {{{1, 1}, RIGHT}, {{1, 1}, RIGHT}, {{1, 1}, RIGHT}, {{1, -1}, DOWN}, {{1, -1}, DOWN},
                               {{1, -1}, DOWN}, {{-1, 1}, LEFT}, {{1, 1}, UP},    {{0, 0}, {0, 0}}};
constexpr WayIn TALL_DOOR[] = {{{1, 1}, RIGHT}, {{1, 1}, RIGHT}, {{1, 1}, RIGHT}, {{1, 1}, RIGHT}, {{1, -1}, DOWN},
                               {{-1, 1}, LEFT}, {{-1, 1}, LEFT}, {{-1, 1}, LEFT}, {{0, 0}, {0, 0}}};
constexpr int LOOK_FOR_ROOM = 10;  // cells

constexpr float FAST = 3;  // a plate that snaps back

}  // namespace

// Using

bool Gimmick::CanInteract(const Actor* caster) const {
    const StageInstance* stage = CurrentStage();
    if (!stage || !_gimmickDesc || IsIn(States::COMPLETE)) return false;
    switch (_gimmickDesc->_gimmickType) {
        case GimmickTypeEnum::FRACTURE:
            return false;
        case GimmickTypeEnum::PUSH_BOX:
            // The box moves away from the caster, so it is the cell beyond it that must be free.
            return caster && stage->CanAcquireGrid(*this, caster->GetDirectionTo(*this), 1);
        case GimmickTypeEnum::DOOR:
            // A door that is open and unlocked has nothing left to do; a locked one can be used in
            // either state.
            return (_doorLocked || !IsIn(States::ACTIVE)) && !WhyShut();
        default:
            return true;
    }
}

void Gimmick::Interact(Actor* actor) {
    if (!actor || !CurrentStage()) return;
    using enum GimmickTypeEnum;
    // CanInteract decides on the sound alone here; what follows has conditions of its own.
    if (!CanInteract(actor) && !IsA(TRAP) && !_desc->_interactSound.empty()) actor->PlaySound(_desc->_interactSound);
    if (IsA(DOOR)) return UseDoor();
    if (!TestCollision(actor)) return;
    if (IsA(PROP) && !_desc->_blockable && _desc->_destroyable) ActorActionDie::Kill(*this);
    if (IsA(TRAP) && IsIn(States::ACTIVE)) HitWhoeverStandsHere(*actor);
    if (IsA(SWITCH) && Controller()->CanAddActionQueue()) {
        const auto snap = std::make_shared<ActorActionReact>(this);
        snap->Setup(nullptr, FAST);
        Controller()->AddActionQueue(snap);
    }
}

void Gimmick::HitWhoeverStandsHere(Actor& actor) {
    const std::shared_ptr<ActiveSkill> skill = SkillFactory::GetDefaultSkill(*this);
    // A gimmick without a default skill, or with one it can't cast now, strikes nobody.
    if (skill && skill->CheckCanCast()) ActorActionDamage::Give(actor, this, skill);
}

// Whether a door opens

void Gimmick::SetKeyCategory(std::vector<int> categories) {
    _keyCategory = std::move(categories);
    // Asks the member, since the parameter has been moved from. An empty list leaves the lock as
    // it was.
    if (!_keyCategory.empty()) _doorLocked = true;
}

ItemSlot* Gimmick::FindKey() const {
    const std::vector<int> keys = TableManager::Instance().FindUsableItem(_keyCategory);
    // The first fitting slot wins and still belongs to the bag. Empty ones are passed over before
    // their item is read.
    for (const auto& slot : EgoPlayer::Instance().UseBag().Slots())
        if (!slot->IsEmpty() && std::ranges::count(keys, slot->Item()->Desc()->_id)) return slot.get();
    return nullptr;
}

bool Gimmick::IsRoomPhase() const {
    const GridRoom* room = Room();
    return room && room->IsPlayed();
}

const char* Gimmick::WhyShut() const {
    // When several reasons hold, the first in this order is the one told: the room, then the
    // fight, then the key.
    if (IsRoomPhase()) return "NEED_TO_CLEAR_ROOM";
    const StageInstance& stage = *CurrentStage();
    if (stage.IsPlayerEngaged() && stage.Grid().IsPursued(*stage.Player(), stage.Units())) return "NEED_TO_END_FIGHT";
    if (_doorLocked && !_keyCategory.empty() && !FindKey()) return "NEED_A_ROOM_KEY";
    return nullptr;
}

void Gimmick::SayWhyShut() const {
    StageInstance* stage = CurrentStage();
    if (const char* reason = stage && IsA(GimmickTypeEnum::DOOR) ? WhyShut() : nullptr)
        stage->AddHUDChat(stage->Player(), engine::Localized(reason));
}

// Opening it

void Gimmick::UseDoor() {
    if (_doorLocked && !_keyCategory.empty()) SpendKey();
    // Still locked means that no key was spent, so the room gets no place of entry.
    if (_doorLocked) return;
    GridRoom* room = Room();
    const Unit* hero = CurrentStage()->Player();
    if (!room || !hero) return;
    room->RoomEnterIndex = hero->Cell();
}

// One key opens all doors of a room.
void Gimmick::SpendKey() {
    const ItemSlot* slot = FindKey();
    // If the inventory refuses the key, all the doors stay as they were.
    if (!slot || !EgoPlayer::Instance().Inven().SpendKey(slot->Item())) return;
    if (SceneManagerGame::HasInstance()) Tell(engine::Localized("USE_A_ROOM_KEY"));
    Unlock();
    for (const auto& other : CurrentStage()->Gimmicks())
        if (other && other->IsA(GimmickTypeEnum::DOOR) && other->CurrentBlockId() == CurrentBlockId()) other->Unlock();
}

void Gimmick::PlaceDoor() {
    if (IsA(GimmickTypeEnum::DOOR) && IsIn(States::ACTIVE)) HoldDoorway(nullptr);
}

void Gimmick::OpenDoor() {
    // The cells are freed first, so the door doesn't stand in the hero's way when he is sent in.
    HoldDoorway(nullptr);
    LetHeroIn();
}

// The two cells in its middle, where one walks through.
void Gimmick::HoldDoorway(Actor* holder) {
    StageInstance* stage = CurrentStage();
    if (!stage) return;
    for (int i = 1; i <= 2; ++i) {
        // A wide door at (10, 5) gives (11, 5) and (12, 5), a tall one (10, 6) and (10, 7). A
        // square one counts as wide.
        const GridCell cell{x() + (IsWide() ? i : 0), y() + (IsWide() ? 0 : i)};
        // The unit is moved before its cell is overwritten, for afterwards the grid would no
        // longer name it. Without a holder the cells are only freed and nobody is pushed.
        if (auto* unit = dynamic_cast<Unit*>(stage->GetActorOnGrid(cell)); unit && holder) PushIn(*unit);
        stage->SetActorOnGrid(cell.x, cell.y, holder);
    }
}

// Whoever stands in a door that shuts ends up in the room.
void Gimmick::PushIn(Unit& unit) {
    StageInstance& stage = *CurrentStage();
    for (const GridCell cell : stage.GetNearEmptyGrids({.x = unit.x(), .y = unit.y(), .distance = LOOK_FOR_ROOM}))
        if (stage.CheckIndoor(cell.x, cell.y, _blockId) && stage.TryAcquireGrid(unit, cell)) return StandOnCell(unit);
}

// Whoever opens a room with a challenge goes in, if there is any room behind the door.
void Gimmick::LetHeroIn() {
    StageInstance& stage = *CurrentStage();
    Unit* hero = stage.Player();
    const GridRoom* room = Room();
    if (!hero || !room || !room->ClearState() || stage.CheckIndoor(*hero)) return;
    const BlockConditionState state = room->ClearState()->CurrentBlockCondition();
    // In any other state of the challenge the door opens but draws nobody in.
    if (state != BlockConditionState::IDLE && state != BlockConditionState::PLAYING) return;

    const auto& [entry, step] = (IsWide() ? WIDE_DOOR : TALL_DOOR)[static_cast<std::size_t>(hero->Dir())];
    // With entry 3 of WIDE_DOOR, {1, -1} and DOWN, and a door at (10, 5), the search starts at
    // (11, 4), goes on to (11, 3) and ends at (11, -5). If the hero can take none of the ten, he
    // stays where he is.
    const GridCell inside{x() + entry.x, y() + entry.y};
    for (int i = 0; i < LOOK_FOR_ROOM; ++i) {
        const GridCell cell{inside.x + i * step.x, inside.y + i * step.y};
        if (!stage.CanAcquireGrid(*hero, cell)) continue;
        const auto walk = std::make_shared<ActorActionMoveTo>(hero);
        walk->Setup(cell.x, cell.y);
        hero->Controller()->AddActionQueue(walk, ActionAddType::FORCE);
        return;
    }
}
