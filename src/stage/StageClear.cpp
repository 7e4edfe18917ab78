/*
 * Decides how a block, and with it a floor, ends. OnLevelClear takes the verdict and hands it to
 * WinRoom or LoseRoom; a boss room also goes through a popup, whose closing brings either the
 * fight or the exit portal and a reserved scene. These steps share _clearState: the coroutines for
 * the boss, the clear phase and the collapse compare it after waiting and stop when something else
 * has moved it on. A fallen hero goes through ShowResurrection to a popup, and from there to the
 * exit or back to his feet. ResumeClearState mends the shared state after a scene.
 */
#include <algorithm>

#include "account/EgoPlayer.h"
#include "account/EventQuestTrigger.h"
#include "account/QuestManager.h"
#include "account/RecordManager.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionAnimation.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionWait.h"
#include "actors/actions/Walking.h"
#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/economy/TutorialDescriptor.h"
#include "data/store/TableManager.h"
#include "data/world/DungeonDescriptor.h"
#include "data/world/EventSceneDescriptor.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/draw/Camera.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Label.h"
#include "screens/dungeon/event/EventPopup.h"
#include "screens/dungeon/run/ResurrectionPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/TutorialPopup.h"
#include "shell/native/AchievementManager.h"
#include "shell/native/NativeHelper.h"
#include "stage/BlockClearState.h"
#include "stage/GridRoom.h"
#include "stage/Map.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/hud/BossRoomPopup.h"
#include "stage/hud/ObjectiveOverlay.h"
#include "units/Gimmick.h"
#include "units/Unit.h"

using engine::Localized;
using engine::Object;

namespace {

using DungeonType = DungeonDescriptor::DungeonType;

constexpr float WIDE_VIEW = 30, NARROW_VIEW = 15;       // degrees
// A negative speed narrows the view. The full way of 15 degrees takes 15 / 200 = 0.075 seconds in
// and 15 / 40 = 0.375 seconds out.
constexpr float ZOOM_IN = -200, ZOOM_OUT = 40;          // degrees a second
constexpr float SLOW_MOTION = 0.01f, LAST_BLOW = 1.5f;  // real seconds
constexpr float LONGEST_DEATH = 5;                      // seconds
constexpr int EXIT_PORTAL = 100200011;
constexpr int RESURRECTION_EFFECT = 32;
constexpr int STONES = 4, STONE_DISTANCE = 3;  // from the hero, at most

// Help that the player gets at a boss's door, as long as the quest there isn't done.
constexpr struct {
    // The first three must all match. The first row opens tutorial 1101 on floor 3 of level 10 in
    // dungeon 1101, until objective 17 of quest 1001 is complete.
    int dungeonId, levelId, floorId;
    int questId, objectiveId;
    int tutorialId;
} BOSS_TUTORIALS[] = {
    {1101, 10, 3, 1001, 17, 1101}, {1101, 30, 7, 1020, 7, 1101}, {1101, 50, 12, 1030, 7, 1102},
    {1102, 20, 7, 1060, 8, 1102},  {1201, 1, 2, 1080, 3, 1103},  {1201, 10, 4, 1080, 5, 1103},
};

}  // namespace

// A block is decided

void StageInstance::OnLevelClear(CustomEvent& event) {
    const auto type = event.Get<std::string>("ClearType");
    engine::log::Info("LEVEL CLEARED !! type=" + type);
    const auto state = event.Get<std::shared_ptr<BlockClearState>>("ClearState");
    GridRoom* room = state ? _map->RoomOf(state->BlockId()) : nullptr;
    auto* banner = _objectiveOverlay ? _objectiveOverlay->Get<ObjectiveOverlay>() : nullptr;
    if (banner && state) banner->Setup(state);
    if (!room) return;
    // Comes before the popup: for a boss room it sets CLEAR_POPUP, by which OnBossRoomPopupClosed
    // tells a victory from an entrance.
    if (type == "CLEAR") WinRoom(*room, event.Get<int>("ClearScore"));
    if (type == "FAIL") LoseRoom(*room);
    // In a boss room the popup takes the place of the banner, except after a failure.
    if (type != "FAIL" && (room->Desc()->_isBoss || room->BlockInstanceId == _bossRoomId))
        ShowBossRoomPopup(*room);
    else if (banner)
        banner->ShowObjectiveOverlay();
}

void StageInstance::WinRoom(GridRoom& room, int score) {
    EgoPlayer& account = EgoPlayer::Instance();
    KillAllEnemyUnit(room.BlockInstanceId);
    if (_mode == StagePlayMode::SURVIVAL) {
        ++_waveCount;
        // Survival adds the score of the room's descriptor; a boss run, further down, adds the one
        // that came with the event.
        if (room.Platforming()) account.BossrunCurrentScore += room.Platforming()->_score;
    }
    // A boss room leaves here, so it counts neither as a puzzle nor towards the boss run's rooms
    // and ranking.
    if (room.Desc()->_isBoss) return WinBossRoom(room);
    account.AddLeaderboardPuzzle();
    if (_mode != StagePlayMode::BOSSRUN) return;
    ++account.BossrunClearRoom;
    account.BossrunCurrentScore += score;
    if (_scoreLabel) _scoreLabel->SetText(std::to_string(account.BossrunCurrentScore));
    using enum EgoPlayer::RankingType;
    const bool isArcher = account.CurrentClass() == ActorClass::ARCHER;
    account.SendToSubmitRanking(isArcher ? BOSSRUN_RANKING_ARCHER : BOSSRUN_RANKING_FIGHTER,
                                account.BossrunCurrentScore, {}, {}, true);
}

void StageInstance::WinBossRoom(const GridRoom& room) {
    EgoPlayer& account = EgoPlayer::Instance();
    // A running PlayClearPhase_Coroutine goes on only while it finds PRE_CLEAR, so this also tells
    // it that the room has been decided already.
    _clearState = StageClearState::CLEAR_POPUP;
    engine::log::Info("-> StageClearState.CLEAR_POPUP");
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlayBGM("BGM/Victoryismine", false);
    account.Record().SendToClearLevel(_desc->_id, _levelDesc->_id, room.Desc()->_bossInfoId, TrophyType::BRONZE);
    NativeGroup::AchievementManager::CheckAchievement(_desc->_id, _levelDesc->_id, _floorDesc->_passageLevel);
    account.AddLeaderboardBoss();

    constexpr int DUNGEON = 1101, LEVEL = 50;  // far enough to have an opinion
    if (!engine::Preferences::Current().Has("RateMe") && account.CurrentClass() == ActorClass::ARCHER &&
        _desc->_id == DUNGEON && _levelDesc->_id == LEVEL && _floorDesc->_passageLevel == 0)
        NativeGroup::NativeHelper::ShowRatingPopup();
}

void StageInstance::LoseRoom(const GridRoom& room) {
    if (_desc->_type != DungeonType::DUNGEON) return;
    // A block whose failure doesn't kill costs the hero nothing here; the floor goes on with its
    // music.
    if (!room.ClearState()->Die()) return PlayMusic();
    if (_mode != StagePlayMode::COLLAPSE) return ShowResurrection();
    // Set before the coroutine starts, which offers the resurrection at its end only if it still
    // finds FAIL.
    _clearState = StageClearState::FAIL;
    Run(DungeonCollapseDeadEffect_Coroutine());
}

void StageInstance::KillAllEnemyUnit(int blockId) {
    // Walks a copy, so that _units may change while its members die without upsetting the loop.
    const auto units = _units;
    for (const auto& unit : units)
        if (unit && unit->BlockId() == blockId && unit->Team() != ActorTeam::PLAYER) ActorActionDie::Kill(*unit);
}

void StageInstance::OnClickFailButton() {
    _manager->ShowAlertPopup({.title = Localized("FAIL"),
                              .message = Localized("FAIL_MISSION"),
                              .confirmStr = Localized("YES"),
                              .cancelStr = Localized("NO"),
                              .confirmCallback = engine::Bind(this, &StageInstance::FailRoom)});
}

bool StageInstance::FailRoom(AlertPopup&) {
    // Looked up when the player confirms, not when the popup opens: if the clear phase has ended
    // by then or the hero is gone, nothing is failed.
    const GridRoad* road = _isRoomClearPhase && _player ? _player->GetCurrentRoad() : nullptr;
    if (!road || !road->ClearState()) return false;
    road->ClearState()->ForceFail();
    if (_phase.IsCurrentState(States::Control)) SkipTurn();
    return true;
}

// Bosses

// Changes the field of view. False when it has arrived.
bool StageInstance::Zoom(float degreesPerSecond) {
    auto* camera = _mainCamera ? _mainCamera->Get<engine::Camera>() : nullptr;
    // No camera counts as arrived, or the coroutines that loop on Zoom would never get past it.
    if (!camera) return false;
    camera->fieldOfView =
        std::clamp(camera->fieldOfView + degreesPerSecond * engine::Clock::Current().Delta(), NARROW_VIEW, WIDE_VIEW);
    // An exact comparison will do, since clamp returns the limit itself. At 16 degrees, ZOOM_IN
    // and a frame of 0.1 seconds give 16 - 20 = -4, clamped to 15: arrived.
    return camera->fieldOfView != (degreesPerSecond < 0 ? NARROW_VIEW : WIDE_VIEW);
}

engine::Routine StageInstance::PlayBossCinema_Coroutine(GridRoom* room) {
    const auto isBoss = [this](const auto& unit) {
        return unit && unit->IsBoss() && unit->BlockId() == _player->CurrentBlockId();
    };
    if (const auto found = std::ranges::find_if(_units, isBoss); found != _units.end()) {
        // Copied out of the list, because an iterator need not outlast the waits below. The boss
        // may be gone after them too, hence the second test.
        const engine::Ref<Unit> boss = *found;
        SetCameraTarget(boss, 1);
        co_await engine::Seconds(1);
        while (Zoom(ZOOM_IN)) co_await engine::NextFrame();
        if (boss) {
            const auto appearance = std::make_shared<ActorActionWait>(boss);
            appearance->Setup(ActorActionWait::WaitType::APPEARANCE);
            boss->Controller()->AddActionQueue(appearance);
        }
        co_await engine::Seconds(2);
        while (Zoom(ZOOM_OUT)) co_await engine::NextFrame();
        SetCameraTarget(nullptr, 1);
        co_await engine::Seconds(1);
    }
    if (_clearState != StageClearState::BOSS_CINEMA) co_return;  // the boss is no more
    // Must be set before the popup: on closing, anything but CLEAR_POPUP is taken as an entrance
    // and leads to EnterBossRoom.
    _clearState = StageClearState::NOT_CLEAR;
    ShowBossRoomPopup(*room);
}

void StageInstance::ShowBossRoomPopup(GridRoom& room) {
    Object* popup = ResourceManager::Create("Prefab/UI/Popup/BossRoomPopup", _manager->UIRoot());
    // With no popup there is nothing to close, so the step that follows the closing is taken at
    // once; otherwise the floor would wait for it forever.
    if (!popup) return OnBossRoomPopupClosed();
    const auto& bosses = _levelDesc->_bossInfos;
    // A boss without an entry in the level's list gives the popup a null bossInfo.
    const auto boss = std::ranges::find(bosses, room.Desc()->_bossInfoId, &DungeonBossInfoDescriptor::_id);
    auto* content = popup->Get<BossRoomPopup>();
    content->Setup(
        {.owner = this, .clearState = room.ClearState(), .bossInfo = boss == bosses.end() ? nullptr : &*boss});
    content->ShowBossRoom(0);
    _manager->PushModal(popup);
}

void StageInstance::OnBossRoomPopupClosed() {
    // The same popup serves before the fight and after the victory; the state tells which one was
    // closed.
    if (_clearState != StageClearState::CLEAR_POPUP) return EnterBossRoom();
    if (!_eventPopup && _player) AddExitPortal();
    // A reserved scene plays before the floor reaches POST_CLEAR. If it played on a floor above,
    // ResumeClearState turns CLEAR_EVENT into POST_CLEAR afterwards.
    if (_reservedEvent) {
        _clearState = StageClearState::CLEAR_EVENT;
        engine::log::Info("-> StageClearState.CLEAR_EVENT");
        ExecuteReservedEvent();
    } else {
        _clearState = StageClearState::POST_CLEAR;
        engine::log::Info("-> StageclearState.POST_CLEAR");
    }
}

// In the middle of the room, or where the hero is.
void StageInstance::AddExitPortal() {
    GridCell cell = _player->Cell();
    if (const GridRoom* room = _map->RoomOf(_player->CurrentBlockId())) {
        // Room positions count in blocks, cells in tiles. A wide room at block (2, 1) gives the
        // cell (2 * BLOCK_WIDTH + 12, BLOCK_HEIGHT + 6); one that isn't wider than high swaps the
        // 12 and the 6.
        const bool isWide = room->Width > room->Height;
        cell = {room->x * Map::BLOCK_WIDTH + (isWide ? 12 : 6), room->y * Map::BLOCK_HEIGHT + (isWide ? 6 : 12)};
    }
    AddProp({.id = EXIT_PORTAL, .x = cell.x, .y = cell.y, .useNearGrid = true, .forceUseNearGrid = true});
}

void StageInstance::EnterBossRoom() {
    // Taken and cleared in one step, so a reserved entrance is reported once, however often a
    // popup closes afterwards. 0 means that none is reserved.
    const int roomId = std::exchange(_reservedEnterBossRoomId, 0);
    if (roomId == 0) return;
    const EgoPlayer& account = EgoPlayer::Instance();
    account.Trigger().UpdateEnterDungeon(_desc->_id, _levelDesc->_id, _floorDesc->_id, roomId);
    for (const auto& help : BOSS_TUTORIALS)
        if (help.dungeonId == _desc->_id && help.levelId == _levelDesc->_id && help.floorId == _floorDesc->_id &&
            !account.Quest().IsCompleteQuest(help.questId, help.objectiveId))
            TutorialPopup::Open(help.tutorialId, 2.5f);
}

void StageInstance::PowerWordKill(Actor&, int blockId) {
    // Once the state is PRE_CLEAR, another call ends here and can't start a second clear phase.
    if (!_player || _clearState != StageClearState::NOT_CLEAR) return;
    const GridRoom* room = _map->RoomOf(_player->CurrentBlockId());
    // Refused in an ordinary room; a hero who stands in no room at all may go on.
    if (room && !room->Desc()->_isBoss) return;
    KillAllEnemyUnit(blockId);
    if (SoundManager::HasInstance()) SoundManager::Instance()->StopBGM();
    // Has to be set before the coroutine runs, which gives up if it finds another state after its
    // zooms.
    _clearState = StageClearState::PRE_CLEAR;
    SendDataToServer(true, "");
    Run(PlayClearPhase_Coroutine());
}

engine::Routine StageInstance::PlayClearPhase_Coroutine() {
    while (Zoom(ZOOM_IN)) co_await engine::NextFrame();
    engine::Clock::Current().SetTimeScale(SLOW_MOTION);
    // The wait runs in slowed time: 1.5 * 0.01 = 0.015 seconds on the game's clock last 1.5 real
    // seconds.
    co_await engine::Seconds(LAST_BLOW * SLOW_MOTION);
    // Back to the speed of the account, which need not be 1.
    engine::Clock::Current().SetTimeScale(EgoPlayer::Instance().BaseTimeScale());
    while (Zoom(ZOOM_OUT)) co_await engine::NextFrame();
    if (_eventId == 0 && _clearState != StageClearState::PRE_CLEAR) co_return;  // the room was faster

    // As soon as the fallen have gone, the room is cleared, and the popup comes. But the hero may stand outside of it,
    // or it asks for more than its boss: then the floor goes on.
    const GridRoad* road = _eventId == 0 && _player ? _player->GetCurrentRoad() : nullptr;
    // Holds the state itself, not the road, so that it outlives the frames waited below. Without a
    // road, or during an event scene, it is null and isPlaying is false.
    const std::shared_ptr<BlockClearState> state = road ? road->ClearState() : nullptr;
    const auto isPlaying = [&] { return state && state->CurrentBlockCondition() == BlockConditionState::PLAYING; };
    if (isPlaying()) {
        // Set while the block is still undecided. That is why ResumeClearState asks for a block
        // that is CLEAR before it acts as if the popup had been closed.
        _clearState = StageClearState::CLEAR_POPUP;
        engine::log::Info("-> StageClearState.CLEAR_POPUP");
        // The limit keeps the floor from hanging when the block asks for more than the boss's
        // death: after 5 seconds of game time play resumes.
        for (float waited = 0; isPlaying() && waited < LONGEST_DEATH; waited += engine::Clock::Current().Delta())
            co_await engine::NextFrame();
        // If the block was decided, or another step has changed the state, that one has the say
        // from here on. Only a block still playing after the full wait falls through to NOT_CLEAR.
        if (!isPlaying() || _clearState != StageClearState::CLEAR_POPUP) co_return;
    }
    _clearState = StageClearState::NOT_CLEAR;
    engine::log::Info("-> StageClearState.NOT_CLEAR");
    if (_eventId == 0) PlayMusic();
}

// The hero's end

engine::Routine StageInstance::DungeonCollapseDeadEffect_Coroutine() {
    ShakeCamera(3, 1, 1);
    for (int i = 0; i < STONES; ++i) {
        GridCell cell;
        // Draws until a cell without collision comes up, so at least one must lie within reach.
        // For a hero at x = 10 the bounds are 7 and 14, the second being one past the farthest
        // column.
        do {
            cell.x = Well512::Next(_player->x() - STONE_DISTANCE, _player->x() + STONE_DISTANCE + 1);
            cell.y = Well512::Next(_player->y() - STONE_DISTANCE, _player->y() + STONE_DISTANCE + 1);
        } while (_map->IsCollision(cell));
        DropFragment("Prefab/Prop/cliff/cavefragment_01", cell);
        co_await engine::Seconds(Well512::Next(0.1f, 0.3f));
    }
    // The four pauses between stones add up to about 0.4 to 1.2 seconds, so the hero falls roughly
    // 0.9 to 1.7 seconds after the shaking began.
    co_await engine::Seconds(0.5f);
    ActorActionDie::Kill(*_player);
    co_await engine::Seconds(2);
    if (_clearState == StageClearState::FAIL) ShowResurrection();  // the player may have been quick
}

bool StageInstance::IsOfferingResurrection() const {
    // The flag covers the time in which the coroutine waits and no popup exists yet; after that
    // the popup's category does. Both are needed to keep a second offer from coming.
    return _playingResurrection || (_manager && !_manager->CanAddPopup(SceneManagerGame::RESURRECTION_CATEGORY));
}

void StageInstance::ShowResurrection() {
    if (IsOfferingResurrection()) return;
    switch (_desc->_type) {
        case DungeonType::DUNGEON:
            // Survival and boss runs get the popup too, but with enable false. Stages of the types
            // PVP and PUB get none.
            Run(ShowResurrectionPopup(_mode != StagePlayMode::SURVIVAL && _mode != StagePlayMode::BOSSRUN));
            return;
        case DungeonType::PVE:
        case DungeonType::SURVIVAL:
            Run(ShowResurrectionPopup(false));
            return;
        case DungeonType::PVP:
        case DungeonType::PUB:
            return;
    }
}

engine::Routine StageInstance::ShowResurrectionPopup(bool enable) {
    _playingResurrection = true;
    co_await engine::Seconds(1);
    while (_isLeaving) co_await engine::NextFrame();  // who goes is offered nothing, unless the exit fails
    _playingResurrection = false;
    Object* popup = ResourceManager::Create("Prefab/UI/ResurrectionPopup", _manager->UIRoot());
    if (!popup) co_return;
    // The tip is that of the block the hero fell in; out of doors, or in a room without a clear
    // state, it is 0.
    const GridRoom* room = CheckIndoor(*_player) ? _map->RoomOf(_player->CurrentBlockId()) : nullptr;

    const bool isBossRun = _mode == StagePlayMode::BOSSRUN;
    ResurrectionPopup::Offer offer{.currentStage = this,
                                   .resurrectionCount = _resurrectionCount,
                                   .tipDesc = room && room->ClearState() ? room->ClearState()->TipDescNo() : 0,
                                   .enable = enable};
    // In a boss run the only way out of the popup is the score: cancel shows it, and confirm stays
    // unset.
    offer.cancel =
        engine::Bind(this, isBossRun ? &StageInstance::ShowBossRunScore : &StageInstance::OnClickCancelResurrection);
    if (!isBossRun) offer.confirm = engine::Bind(this, &StageInstance::OnClickConfirmResurrection);
    popup->Get<ResurrectionPopup>()->Setup(std::move(offer));
    _manager->PushModal(popup, {.smartClose = false, .categoryId = SceneManagerGame::RESURRECTION_CATEGORY});
}

void StageInstance::OnClickCancelResurrection() { ExitStage(); }

void StageInstance::OnClickConfirmResurrection() {
    ++_resurrectionCount;
    GridRoom* room = CheckIndoor(*_player) ? _map->RoomOf(_player->CurrentBlockId()) : nullptr;
    const BlockClearState* state = room ? room->ClearState().get() : nullptr;
    // The room starts over only if its block asks for that and hasn't been won. Otherwise it stays
    // as it is, and the hero gets a cell where he fell or near it.
    if (state && state->Reset() && state->CurrentBlockCondition() != BlockConditionState::CLEAR)
        ResetRoom(*room);
    else
        PlaceHero(_player->Cell());

    // A floor that was won stays so, even if the popup of its boss is still to be closed.
    if (_clearState != StageClearState::CLEAR_POPUP && _clearState != StageClearState::POST_CLEAR)
        _clearState = StageClearState::NOT_CLEAR;
    _player->State().SendEvent("RESURRECT");
    _player->Restore(0);
    _player->ResetAbnormality();
    _player->ClearSkillCool();
    _player->AddEffect(RESURRECTION_EFFECT);
    const auto rise = std::make_shared<ActorActionAnimation>(_player);
    rise->Setup("_buff");
    _player->Controller()->AddActionQueue(rise);
    if (_eventId == 0) PlayMusic();

    CheckPlayerEngaged();  // those who were after the hero may be gone
    _phase.SendEvent("END_TURN");
    UpdateCameraTransform();
    UpdateVisibility();
    EventManager::Instance().DispatchEvent({PLAYER_RESURRECTED});
}

// The hero stands before the door again, and whoever belongs to the room is in it.
void StageInstance::ResetRoom(GridRoom& room) {
    const int blockId = room.BlockInstanceId;
    SetBossHpBar(nullptr);
    // Ends the room's phase for those who listen, before its units and gimmicks are exchanged.
    EventManager::Instance().DispatchEvent(
        {ROOM_PHASE_CHANGED, {{"blockId", blockId}, {"on", false}, {"closeDoor", true}}});
    room.ClearState()->SetStateChange(false);
    room.ResetSpawnCount();
    _spawnTurnCount = 0;

    // The hero moves out before the room is filled again. If there is no entry cell, or no place
    // at it, he is placed last instead, once the spawned units have theirs.
    const bool isOutside = room.RoomEnterIndex && PlaceHero(*room.RoomEnterIndex);
    // A copy again: RemoveUnit works on the units while the loop is still running.
    const auto units = _units;
    for (const auto& unit : units) {
        if (!unit || unit == _player || unit->BlockId() != blockId) continue;
        // Gives the cell back before the unit goes, so that those spawned below can have it.
        ReleaseGrid(*unit);
        RemoveUnit(unit);
        std::erase(_bossList, unit);
    }
    RemoveGimmicksOf(blockId);
    // Without a template the room stays empty.
    if (const BlockTemplateDescriptor* things = TemplateOf(room)) {
        SpawnUnits(*things, room.x, room.y, room.UnitCategoryId(), false, false);
        SpawnGimmicks(*things, room.x, room.y, room.GimmickCategoryId());
    }
    if (!isOutside) PlaceHero(_player->Cell());
}

// There, or as near as there is room: somebody may have stepped over the fallen hero.
bool StageInstance::PlaceHero(GridCell cell) {
    bool placed = TryAcquireGrid(*_player, cell);
    // The list is empty when the cell itself was free, so the loop is skipped. Otherwise
    // NearArea's defaults apply: distance 1, without the origin, and cells with units don't count
    // as free.
    for (const GridCell& near : placed ? std::vector<GridCell>() : GetNearEmptyGrids({.x = cell.x, .y = cell.y})) {
        placed = TryAcquireGrid(*_player, near);
        if (placed) break;
    }
    // On failure the hero isn't moved, and callers rely on the result: ResetRoom tries another
    // place, TeleportHero leaves the camera alone.
    if (placed) StandOnCell(*_player);
    return placed;
}

// Scenes

void StageInstance::OnEventSceneFinished(CustomEvent& event) {
    using Mode = EventSceneDescriptor::FinishModeType;
    _eventId = 0;
    InvalidateUI();
    const int nextId = event.Get<int>("eventId");
    switch (event.Get<Mode>("finishMode")) {
        case Mode::EVENT:
            if (nextId == 0) return;
            // Reserved before the pop, because PopInstance takes the id and starts that scene. It
            // also ends this very floor, so nothing may follow it here; the same holds for the pop
            // below.
            _parent->SetReservedEventId(nextId);
            return _parent->PopInstance();
        case Mode::EXIT:
            return ExitStage();
        case Mode::NORMAL:
            // A scene that names no dungeon, with an id of 0, leaves this floor in place.
            if (event.Get<int>("dungeonId") != 0) _parent->PopInstance();
            return;
        case Mode::STAY:
            return;
    }
}

// A scene has played on a floor above this one. What it broke off, and the popups that it closed, don't come back.
void StageInstance::ResumeClearState() {
    using enum StageClearState;
    // A coroutine that was broken off in its wait can't clear the flag any more; left true, it
    // would make ShowResurrection refuse from then on.
    _playingResurrection = false;
    const GridRoad* road = _player ? _player->GetCurrentRoad() : nullptr;
    // Needed for CLEAR_POPUP: if the block is won, the lost popup's closing is made up for, which
    // brings the portal. If not, the floor falls back to NOT_CLEAR unless it is calm.
    const bool isCleared =
        road && road->ClearState() && road->ClearState()->CurrentBlockCondition() == BlockConditionState::CLEAR;
    if (_clearState == CLEAR_EVENT)
        _clearState = POST_CLEAR;
    else if (_clearState == CLEAR_POPUP && isCleared)
        OnBossRoomPopupClosed();
    else if (!IsCalm())
        _clearState = NOT_CLEAR;
    // The popup that offered it was closed by the scene, so a hero who still lies there is offered
    // it again.
    if (_player && !_player->IsAlive()) ShowResurrection();
}
