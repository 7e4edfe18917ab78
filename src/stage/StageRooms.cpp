#include <cstdlib>

#include "account/EgoPlayer.h"
#include "account/EventQuestTrigger.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionDie.h"
#include "core/SoundManager.h"
#include "data/store/TableManager.h"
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
#include "units/PassiveSkill.h"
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

void StageInstance::EndTurnPlatforming() {
    if (!_player) return;
    GridRoad* const* found = _map->PlatformingBlocks().Find(_player->CurrentBlockId());
    if (!found) {
        _isRoomClearPhase = false;
        return;
    }
    GridRoad& road = **found;
    const std::shared_ptr<BlockClearState> state = road.ClearState();
    if (!state) return;
    if (state->CurrentBlockCondition() == BlockConditionState::PLAYING) {
        state->SetTurnCount(state->TurnCount() - 1);
        state->CheckClearCondition();
        if (_turnCountLabel && _turnCountLabel->Host().Active()) ShowTurnCount(*state);
    } else if (state->CurrentBlockCondition() == BlockConditionState::IDLE) {
        StartChallenge(road);
    }

    const BlockConditionState outcome = state->CurrentBlockCondition();
    if (outcome != BlockConditionState::CLEAR && outcome != BlockConditionState::FAIL) return;
    ShowMinimapAndQuests(true);
    ShowRoomClearPhase(false);
    if (outcome == BlockConditionState::FAIL) return;
    CheckSpawnUnitAndTreasure(false);
    StartNextChallenge(road);
}

void StageInstance::StartChallenge(GridRoad& road) {
    GridRoom* room = _map->RoomOf(road.BlockInstanceId);
    if (room && !CheckIndoor(*_player)) return;
    const auto gimmicks = _gimmicks;
    for (const auto& gimmick : gimmicks)
        if (gimmick) gimmick->WakePreIdle(_player->CurrentBlockId());

    const std::shared_ptr<BlockClearState> state = road.ClearState();
    state->SetStateChange(true);
    if (_turnCountLabel && state->ClearTurnLimit() > 0 &&
        state->ClearTurnLimit() < PlatformingDescriptor::NO_TURN_LIMIT) {
        _turnCountLabel->Host().SetActive(true);
        ShowTurnCount(*state);
        Show(_turnCountLabel->Find("Gauge/Edge"), false);
    }
    if (!room) return;
    if (room->Desc()->_isBoss) {
        _clearState = StageClearState::BOSS_CINEMA;
        Run(PlayBossCinema_Coroutine(room));
        return;
    }
    if (auto* banner = _objectiveOverlay ? _objectiveOverlay->Get<ObjectiveOverlay>() : nullptr) {
        banner->Setup(state);
        banner->ShowObjectiveOverlay();
    }
    const PlatformingDescriptor* challenge = TableManager::Instance().FindPlatformingData(road.PlatformingSetId());
    Show(_failButton, challenge && challenge->_skippable);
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
    const int left = state.TurnCount(), limit = state.ClearTurnLimit();
    _turnCountLabel->SetText("TURN " + std::to_string(left) + " / " + std::to_string(limit));
    auto* gauge = _turnCountLabel->Find<ui::Sprite>("Gauge");
    if (!gauge) return;
    const int width = static_cast<int>(static_cast<float>(left) / static_cast<float>(limit) * GAUGE_WIDTH);
    gauge->SetWidth(width);
    if (engine::Object* edge = gauge->Find("Edge")) {
        edge->SetLocalPosition({width, 0, 0});
        edge->SetActive(true);
    }
}

// Phases

void StageInstance::OnRoomPhaseChanged(CustomEvent& event) {
    const GridRoom* room = _player ? _map->RoomOf(_player->CurrentBlockId()) : nullptr;
    if (!room) return;
    const bool on = event.Get<bool>("on");
    if (_isRoomClearPhase == on) return;
    _isRoomClearPhase = on;
    if (!on) return ShowMinimapAndQuests(true);

    const bool isBossRoom = room->Desc()->_isBoss;
    if (_desc->_type == DungeonDescriptor::DungeonType::DUNGEON) {
        ShowMinimapAndQuests(false);
        if (isBossRoom) MeetBoss(*room);
    }
    if (isBossRoom)
        _reservedEnterBossRoomId = room->Desc()->_id;
    else
        EgoPlayer::Instance().Trigger().UpdateEnterDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id,
                                                           room->Desc()->_id);
}

void StageInstance::MeetBoss(const GridRoom& room) {
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlayBGM("BGM/Ruthless Encounter");
    for (const auto& unit : _units) {
        if (!unit || !unit->IsBoss() || unit->CurrentBlockId() != room.BlockInstanceId) continue;
        _lastHitBoss = unit;
        return SetBossHpBar(unit);
    }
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
