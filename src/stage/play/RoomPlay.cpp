#include "stage/play/RoomPlay.h"

#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/quests/EventQuestTrigger.h"
#include "account/quests/QuestManager.h"
#include "core/EventManager.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "shell/SceneManagerGame.h"
#include "shell/TutorialPopup.h"
#include "stage/StageInstance.h"
#include "stage/hud/StageHud.h"
#include "stage/map/GridRoom.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/SpawnRules.h"
#include "stage/play/StageOutcome.h"
#include "stage/play/StageSpawner.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

using engine::Localized;

namespace {

// Help that the player gets at a boss's door, as long as the quest there isn't done.
constexpr struct {
    int dungeonId, levelId, floorId;
    int questId, objectiveId;
    int tutorialId;
} BOSS_TUTORIALS[] = {
    {1101, 10, 3, 1001, 17, 1101}, {1101, 30, 7, 1020, 7, 1101}, {1101, 50, 12, 1030, 7, 1102},
    {1102, 20, 7, 1060, 8, 1102},  {1201, 1, 2, 1080, 3, 1103},  {1201, 10, 4, 1080, 5, 1103},
};

}  // namespace

// From its beginning to the next one

GridRoad* RoomPlay::ChallengeHere() const {
    GridRoad* const* road = Hero() ? FloorMap()->PlatformingBlocks().Find(Hero()->CurrentBlockId()) : nullptr;
    return road && (*road)->ClearState() ? *road : nullptr;
}

bool RoomPlay::InPlayedRoom() const { return Hero() && Hero()->IsAlive() && Hero()->IsPlayingRoomBlock(); }

void RoomPlay::EndTurnPlatforming() {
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
    Floor().Rules().CheckSpawnUnitAndTreasure(false);
    StartNextChallenge(*road);
}

void RoomPlay::CheckClearGridBlock() {
    if (const GridRoad* road = ChallengeHere()) {
        const std::shared_ptr<BlockClearState> state = road->ClearState();
        if (state->CurrentBlockCondition() == BlockConditionState::PLAYING) state->CheckClearCondition();
        if (state->CurrentBlockCondition() == BlockConditionState::CLEAR)
            Floor().Rules().CheckSpawnUnitAndTreasure(false);
    }
    ShowRoomClearPhase();
}

// The play of a block begins here and nowhere else: when a turn ends with the hero in it, whatever has led there.
void RoomPlay::StartChallenge(GridRoad& road) {
    const int blockId = Hero()->CurrentBlockId();
    GridRoom* room = FloorMap()->RoomOf(blockId);
    if (!Hero()->IsAlive() || (room && !Floor().Grid().CheckIndoor(*Hero()))) return;
    // First, since what wakes up switched off would have a running challenge checked.
    const auto gimmicks = Floor().Gimmicks();
    for (const auto& gimmick : gimmicks)
        if (gimmick) gimmick->WakePreIdle(blockId);
    const std::shared_ptr<BlockClearState> state = road.ClearState();
    state->SetStateChange(true);
    if (room)
        EventManager::Instance().DispatchEvent(
            {StageInstance::ROOM_PHASE_CHANGED, {{"on", true}, {"blockId", blockId}}});

    ShowTurnCount(*state);
    ShowRoomClearPhase();
    if (!room) return;
    if (room->Desc()->_isBoss) {
        Floor().Outcome().MeetBoss(*room);
    } else {
        Floor().Hud().SetObjective(state);
        Floor().Hud().ShowObjective();
    }
}

// A block may have several, with some turns of rest between them. Each brings its own monsters and mechanisms.
void RoomPlay::StartNextChallenge(GridRoad& road) {
    if (!road.HasNextChallenge()) return;
    if (++road.PlatformingWaitTurnCount < road.Platforming()->_waitTurn) return;
    ++road.PlatformingIndex;
    road.PlatformingWaitTurnCount = 0;
    const int blockId = road.ClearState()->BlockId();
    if (!road.SetupPlatforming(&Floor(), road.Platforming(), &FloorMap()->PlatformingBlocks())) return;

    RemoveGimmicksOf(blockId);
    road.ClearState()->SetBlockId(blockId);
    if (!Floor().Spawner().TemplateOf(road)) return;
    Floor().Spawner().SpawnChallenge(road, true);
    Floor().Rules().Restart(road);
}

// All but its doors, which belong to the walls.
void RoomPlay::RemoveGimmicksOf(int blockId) {
    const auto gimmicks = Floor().Gimmicks();
    for (const auto& gimmick : gimmicks) {
        if (!gimmick || gimmick->BlockId() != blockId || gimmick->IsA(Gimmick::GimmickTypeEnum::DOOR)) continue;
        Floor().Grid().ReleaseGrid(*gimmick);
        Floor().RemoveGimmick(gimmick);
    }
}

// Who is no more

// With the last boss the fight is won. In a scene only its author ends one.
void RoomPlay::OnUnitFalls(Unit& unit) {
    if (unit.IsLocalPlayer()) return Floor().Outcome().EndRun();
    const auto fights = [](const auto& other) { return other && other->IsBoss() && !other->IsFallen(); };
    if (!unit.IsBoss() || Floor().IsEventMode() || std::ranges::any_of(Floor().Units(), fights)) return;
    Floor().PowerWordKill(unit, unit.BlockId());
}

// The last one of a room clears it, unless more are to come.
void RoomPlay::OnUnitGone(const Unit& unit) {
    std::erase_if(Floor().BossList(), [&](const auto& boss) { return boss == &unit; });
    if (!unit.InSpawnRoomBlock(true)) return;
    const int blockId = unit.BlockId();
    GridRoom* room = FloorMap()->RoomOf(blockId);
    if (room && Floor().Rules().CountDeath(*room)) return;
    const auto isThere = [&](const auto& other) { return other && other != &unit && other->BlockId() == blockId; };
    if (std::ranges::any_of(Floor().Units(), isThere)) return;

    if (room) {
        engine::log::Info("Room has been eliminated. id=" + std::to_string(blockId));
        if (room->Desc()->_isBoss) EndBossFight(unit);
        return;
    }
    EventManager::Instance().DispatchEvent(
        {StageInstance::LEVEL_CLEAR, {{"ClearType", "CLEAR"}, {"blockId", blockId}}});
    const auto isHere = [=](const GridRoad& road) { return road.BlockInstanceId == blockId; };
    if (std::ranges::any_of(FloorMap()->EndRoads(), isHere)) Floor().Rules().CheckSpawnUnitAndTreasure(false);
}

// Unless a boss from elsewhere stands in the room.
void RoomPlay::EndBossFight(const Unit& last) {
    const auto fights = [&](const auto& other) {
        return other && other != &last && !other->IsLocalPlayer() && other->CurrentBlockId() == last.BlockId() &&
               other->IsBoss();
    };
    const auto& units = Floor().Units();
    if (const auto boss = std::ranges::find_if(units, fights); boss != units.end())
        return Floor().Hud().SetLastHitBoss(*boss);
    Floor().Hud().SetBossHpBar(nullptr);
    EventManager::Instance().DispatchEvent(
        {StageInstance::ROOM_PHASE_CHANGED, {{"blockId", last.BlockId()}, {"on", false}}});
}

// What the player sees of it

void RoomPlay::ShowTurnCount(const BlockClearState& state) {
    if (state.HasTurnLimit()) Floor().Hud().SetTurnsLeft(state.TurnCount(), state.ClearTurnLimit());
}

// The HUD follows the challenge, however that begins or ends: it shows the turns that are left, and in a room the
// button to give up, for which the minimap and the quests make way.
void RoomPlay::ShowRoomClearPhase() {
    const GridRoad* road = ChallengeHere();
    const bool isPlayed = road && road->IsPlayed(), inRoom = InPlayedRoom();
    StageHud& hud = Floor().Hud();
    hud.ShowChallenge(isPlayed && road->ClearState()->HasTurnLimit(), inRoom && road->ClearState()->Skippable());
    if (std::exchange(_showsRoom, inRoom) != inRoom) hud.ShowMinimapAndQuests(!inRoom);
    if (_giveUp && !inRoom) _giveUp->Close();
}

// What the quests hear of it

// Of a room at once; of a boss's room, when the boss has been introduced.
void RoomPlay::OnRoomPhaseChanged(CustomEvent& event) {
    const GridRoom* room = event.Get<bool>("on") ? FloorMap()->RoomOf(event.Get<int>("blockId")) : nullptr;
    if (!room) return;
    if (room->Desc()->_isBoss)
        _reservedEnterBossRoomId = room->Desc()->_id;
    else
        ReportRoom(room->Desc()->_id);
}

void RoomPlay::ReportRoom(int roomId) const {
    EgoPlayer::Instance().Trigger().UpdateEnterDungeon(Floor().Desc()->_id, Floor().LevelDesc()->_id,
                                                       Floor().FloorDesc()->_id, roomId);
}

void RoomPlay::EnterBossRoom() {
    const int roomId = std::exchange(_reservedEnterBossRoomId, 0);
    if (roomId == 0) return;
    ReportRoom(roomId);
    for (const auto& help : BOSS_TUTORIALS)
        if (help.dungeonId == Floor().Desc()->_id && help.levelId == Floor().LevelDesc()->_id &&
            help.floorId == Floor().FloorDesc()->_id &&
            !EgoPlayer::Instance().Quest().IsCompleteQuest(help.questId, help.objectiveId))
            TutorialPopup::Open(help.tutorialId, 2.5f);
}

// Given up, and begun anew

void RoomPlay::OnClickFailButton() {
    _giveUp = Manager()->ShowAlertPopup({.title = Localized("FAIL"),
                                         .message = Localized("FAIL_MISSION"),
                                         .confirmStr = Localized("YES"),
                                         .cancelStr = Localized("NO"),
                                         .confirmCallback = engine::Bind(this, &RoomPlay::FailRoom)});
}

bool RoomPlay::FailRoom() {
    if (!InPlayedRoom()) return false;
    Hero()->GetCurrentRoad()->ClearState()->ForceFail();
    if (Floor().Phase().IsCurrentState(SimultaneousTurnSystem::States::Control)) Floor().EndTurn();
    return true;
}

void RoomPlay::ResetRoom(GridRoom& room) {
    const int blockId = room.BlockInstanceId;
    Floor().Hud().SetBossHpBar(nullptr);
    EventManager::Instance().DispatchEvent(
        {StageInstance::ROOM_PHASE_CHANGED, {{"blockId", blockId}, {"on", false}, {"closeDoor", true}}});
    room.ClearState()->SetStateChange(false);
    Floor().Rules().Restart(room);

    const bool isOutside = room.RoomEnterIndex && Floor().PlaceHero(*room.RoomEnterIndex);
    const auto units = Floor().Units();
    for (const auto& unit : units) {
        if (!unit || unit == Hero()) continue;
        if (unit->BlockId() == blockId) {
            Floor().Grid().ReleaseGrid(*unit);
            Floor().RemoveUnit(unit);
            std::erase(Floor().BossList(), unit);
        } else if (isOutside && unit->IsAlive() && unit->IsSameTeam(Hero()) &&
                   Floor().CheckIndoor(unit->x(), unit->y(), blockId)) {
            Floor().PlaceUnit(*unit, Hero()->Cell());  // a companion comes along
        }
    }
    RemoveGimmicksOf(blockId);
    Floor().Spawner().SpawnChallenge(room, false);
    if (!isOutside) Floor().PlaceHero(Hero()->Cell());
}
