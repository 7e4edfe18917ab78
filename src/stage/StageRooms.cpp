#include <cstdlib>

#include "account/EgoPlayer.h"
#include "account/EventQuestTrigger.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "core/SoundManager.h"
#include "data/battle/PassiveSkill.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "stage/BlockClearState.h"
#include "stage/GridRoom.h"
#include "stage/Map.h"
#include "stage/Minimap.h"
#include "stage/StageInstance.h"
#include "stage/hud/ObjectiveOverlay.h"
#include "units/Gimmick.h"
#include "units/Prop.h"
#include "units/Unit.h"

namespace {

using PropType = ActorDescriptor::ActorType;

constexpr int GAUGE_WIDTH = 260;     // of the turns left
constexpr int CALLING_DISTANCE = 7;  // from which things come along to another stage

int SumOf(const Unit& hero, PassiveType type) {
    int sum = 0;
    for (const auto& passive : hero.Passives())
        if (passive->Desc()._type == type) sum += static_cast<int>(passive->Value());
    return sum;
}

// Whether a thing stands on the hero, or at most so many cells away.
bool IsInReach(const Unit& hero, int x, int y, const Prop& prop, int reach) {
    return prop.x() >= x - reach && prop.x() < x + reach + hero.Width() && prop.y() >= y - reach &&
           prop.y() < y + reach + hero.Height();
}

bool IsBreakable(const Prop& prop) {
    const ActorDescriptor& desc = *prop.Desc();
    return desc._blockable && desc._destroyable && desc._type != PropType::TREASURE_BOX &&
           desc._type != PropType::CRYSTAL_BOX;
}

}  // namespace

// Things around the hero

void StageInstance::InteractProp(Actor& actor, int x, int y, bool pickupItems) {
    const Unit* hero = pickupItems && &actor == _player ? _player.Get() : nullptr;
    const int pickUp = hero ? 1 + SumOf(*hero, PassiveType::GET_ITEM_RANGE) : 0;
    const int breaking = hero ? SumOf(*hero, PassiveType::DESTROY_NEARBY_PROP) : 0;
    const auto props = _props;
    for (const auto& prop : props) {
        if (!prop) continue;
        if (hero ? IsInReach(*hero, x, y, *prop, pickUp) : prop->TestCollision(&actor)) prop->Interact(&actor);
        if (hero && prop && IsBreakable(*prop) && IsInReach(*hero, x, y, *prop, breaking) &&
            !_map->IsCollision(prop->Cell()))
            ActorActionDie::Kill(*prop, &actor);
    }
}

void StageInstance::PickAllNearbyItems(Actor& target) {
    const auto props = _props;
    for (const auto& prop : props) {
        if (!prop || prop->Desc()->_type != PropType::ITEM) continue;
        int distance = 0;
        Actor::CalcDirection(target.x(), target.y(), prop->x(), prop->y(), distance);
        if (distance <= CALLING_DISTANCE) prop->Interact(&target);
    }
}

// Challenges

GridRoad* StageInstance::ChallengeHere() const {
    GridRoad* const* road = _player ? _map->PlatformingBlocks().Find(_player->CurrentBlockId()) : nullptr;
    return road && (*road)->ClearState() ? *road : nullptr;
}

void StageInstance::EndTurnPlatforming() {
    GridRoad* road = ChallengeHere();
    if (!road) return;
    const std::shared_ptr<BlockClearState> state = road->ClearState();
    if (state->CurrentBlockCondition() == BlockConditionState::PLAYING) {
        state->SetTurnCount(state->TurnCount() - 1);
        state->CheckClearCondition();
        ShowTurnCount(*state);
    } else if (state->CurrentBlockCondition() == BlockConditionState::IDLE) {
        StartChallenge(*road);
    }
    if (state->CurrentBlockCondition() != BlockConditionState::CLEAR) return;
    CheckSpawnUnitAndTreasure(false);
    StartNextChallenge(*road);
}

// Between the ends of turns, too, a challenge may be decided.
void StageInstance::CheckClearGridBlock() {
    if (const GridRoad* road = ChallengeHere()) {
        const std::shared_ptr<BlockClearState> state = road->ClearState();
        if (state->CurrentBlockCondition() == BlockConditionState::PLAYING) state->CheckClearCondition();
        if (state->CurrentBlockCondition() == BlockConditionState::CLEAR) CheckSpawnUnitAndTreasure(false);
    }
    ShowRoomClearPhase();
}

// The play of a block begins here and nowhere else: when a turn ends with the hero in it, whatever has led there.
void StageInstance::StartChallenge(GridRoad& road) {
    const int blockId = _player->CurrentBlockId();
    GridRoom* room = _map->RoomOf(blockId);
    if (!_player->IsAlive() || (room && !CheckIndoor(*_player))) return;
    // First, since what wakes up switched off would have a running challenge checked.
    const auto gimmicks = _gimmicks;
    for (const auto& gimmick : gimmicks)
        if (gimmick) gimmick->WakePreIdle(blockId);
    if (room) EventManager::Instance().DispatchEvent({ROOM_PHASE_CHANGED, {{"on", true}, {"blockId", blockId}}});

    const std::shared_ptr<BlockClearState> state = road.ClearState();
    state->SetStateChange(true);
    ShowTurnCount(*state);
    ShowRoomClearPhase();
    if (!room) return;
    if (room->Desc()->_isBoss) {
        MeetBoss(*room);
    } else if (auto* banner = _objectiveOverlay ? _objectiveOverlay->Get<ObjectiveOverlay>() : nullptr) {
        banner->Setup(state);
        banner->ShowObjectiveOverlay();
    }
}

// A block may have several, with some turns of rest between them. Each brings its own monsters and mechanisms.
void StageInstance::StartNextChallenge(GridRoad& road) {
    if (road.PlatformingIndex >= road.Desc()->GetPlatformingCount() - 1) return;
    if (++road.PlatformingWaitTurnCount < road.Platforming()->_waitTurn) return;
    ++road.PlatformingIndex;
    road.PlatformingWaitTurnCount = 0;
    const int blockId = road.ClearState()->BlockId();
    if (!road.SetupPlatforming(this, road.Platforming(), &_map->PlatformingBlocks())) return;

    RemoveGimmicksOf(blockId);
    road.ClearState()->SetBlockId(blockId);
    const BlockTemplateDescriptor* things = TemplateOf(road);
    if (!things) return;
    SpawnUnits(*things, road.x, road.y, road.UnitCategoryId(), true, true);
    SpawnGimmicks(*things, road.x, road.y, road.GimmickCategoryId());
    road.ResetSpawnCount();
    _spawnTurnCount = 0;
}

// All but its doors, which belong to the walls.
void StageInstance::RemoveGimmicksOf(int blockId) {
    const auto gimmicks = _gimmicks;
    for (const auto& gimmick : gimmicks) {
        if (!gimmick || gimmick->BlockId() != blockId || gimmick->IsA(Gimmick::GimmickTypeEnum::DOOR)) continue;
        ReleaseGrid(*gimmick);
        RemoveGimmick(gimmick);
    }
}

void StageInstance::ShowTurnCount(const BlockClearState& state) {
    if (!_turnCountLabel || !state.HasTurnLimit()) return;
    const int left = state.TurnCount(), limit = state.ClearTurnLimit();
    _turnCountLabel->SetText("TURN " + std::to_string(left) + " / " + std::to_string(limit));
    auto* gauge = _turnCountLabel->Find<ui::Sprite>("Gauge");
    if (!gauge) return;
    const int width = static_cast<int>(static_cast<float>(left) / static_cast<float>(limit) * GAUGE_WIDTH);
    gauge->SetWidth(width);
    if (engine::Object* edge = gauge->Find("Edge")) {
        edge->SetLocalPosition({width, 0, 0});
        edge->SetActive(left < limit);
    }
}

// Phases

// The quests hear of a room at once; of a boss's room, when the boss has been introduced.
void StageInstance::OnRoomPhaseChanged(CustomEvent& event) {
    const GridRoom* room = event.Get<bool>("on") ? _map->RoomOf(event.Get<int>("blockId")) : nullptr;
    if (!room) return;
    if (room->Desc()->_isBoss)
        _reservedEnterBossRoomId = room->Desc()->_id;
    else
        EgoPlayer::Instance().Trigger().UpdateEnterDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id,
                                                           room->Desc()->_id);
}

void StageInstance::MeetBoss(GridRoom& room) {
    _clearState = StageClearState::BOSS_CINEMA;
    Run(PlayBossCinema_Coroutine(&room));
    if (_desc->_type != DungeonDescriptor::DungeonType::DUNGEON) return;
    PlayMusic();
    for (const auto& unit : _units)
        if (unit && unit->IsBoss() && unit->CurrentBlockId() == room.BlockInstanceId) {
            _lastHitBoss = unit;
            return SetBossHpBar(unit);
        }
}

// The dungeon's, unless the hero is shut in with a boss. A scene chooses its own.
void StageInstance::PlayMusic() const {
    if (IsEventMode() || !SoundManager::HasInstance()) return;
    const bool facesBoss = _player && _player->IsPlayingRoomBlock() && _player->GetCurrentRoad()->Desc()->_isBoss;
    SoundManager::Instance()->PlayBGM(facesBoss ? "BGM/Ruthless Encounter" : "BGM/" + _desc->_bgm);
}

// The HUD follows the challenge, however that begins or ends: it shows the turns that are left, and in a room the
// button to give up, for which the minimap and the quests make way.
void StageInstance::ShowRoomClearPhase() {
    const GridRoad* road = ChallengeHere();
    const bool isPlayed = road && road->ClearState()->CurrentBlockCondition() == BlockConditionState::PLAYING;
    const bool inRoom = isPlayed && _player->IsAlive() && _player->IsPlayingRoomBlock();
    Show(_turnCountLabel ? &_turnCountLabel->Host() : nullptr, isPlayed && road->ClearState()->HasTurnLimit());
    Show(_failButton, inRoom && road->ClearState()->Skippable());
    if (std::exchange(_isRoomClearPhase, inRoom) != inRoom && _desc->_type == DungeonDescriptor::DungeonType::DUNGEON)
        ShowMinimapAndQuests(!inRoom);
}

void StageInstance::ShowMinimapAndQuests(bool show) {
    Show(_minimap ? &_minimap->Host() : nullptr, show);
    if (!show || engine::Preferences::Current().GetBool("SHOW_QUEST_INFO", true)) Show(_questInfoUI, show);
}

// Who fights can't tidy up: while an enemy is after the hero, the pad stops, and the whole stage hears of it.
void StageInstance::CheckPlayerEngaged() {
    if (!_player) return;
    engine::Object* skills = HudPart("UIPanel-Common/Background/Buttons/SkillButton");
    if (auto* button = skills ? skills->Get<ui::Button>() : nullptr)
        button->SetEnabled(_player->SkillCoolDict().size() == 0);
    const bool engaged = std::ranges::any_of(_units, [this](const auto& unit) {
        return unit && _player->IsEnemy(unit) && unit->Controller()->IsEngaged() && !unit->IsFallen();
    });
    if (engaged) _controlDirection = Direction::NONE;
    SetPlayerEngaged(engaged);
}
