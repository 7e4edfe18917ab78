/*
 * Turns the end of a fight into its consequences: scores and popups for a won room, a run's end
 * for a lost one, and a camera scene for a boss. Calls from outside do the immediate part and set
 * the clear state, then start a coroutine for what takes time. Since the state may change while a
 * coroutine waits, most of them look at it again before they go on, and a state that has moved on
 * ends them. A won boss's room passes from WinBossRoom through ShowBossRoomPopup to
 * OnBossRoomPopupClosed, which opens the way out. ResumeClearState picks up whatever a scene on
 * another floor interrupted.
 */
#include "stage/play/StageOutcome.h"

#include <algorithm>

#include "account/BossRun.h"
#include "account/EgoPlayer.h"
#include "account/RecordManager.h"
#include "actors/ActorController.h"
#include "actors/actions/ActorActionAnimation.h"
#include "actors/actions/ActorActionDie.h"
#include "actors/actions/ActorActionWait.h"
#include "core/EventManager.h"
#include "core/GlobalConfiguration.h"
#include "core/SoundManager.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "screens/dungeon/run/ResurrectionPopup.h"
#include "shell/OpenPopup.h"
#include "shell/SceneManagerGame.h"
#include "shell/native/AchievementManager.h"
#include "shell/native/NativeHelper.h"
#include "stage/StageInstance.h"
#include "stage/hud/BossRoomPopup.h"
#include "stage/hud/StageHud.h"
#include "stage/map/GridRoom.h"
#include "stage/map/Map.h"
#include "stage/map/StageGrid.h"
#include "stage/play/BlockClearState.h"
#include "stage/play/RoomPlay.h"
#include "stage/play/StageExits.h"
#include "stage/play/StageSpawner.h"
#include "stage/play/StageStory.h"
#include "stage/view/StageAtmosphere.h"
#include "stage/view/StageCamera.h"
#include "units/Unit.h"

namespace {

using DungeonType = DungeonDescriptor::DungeonType;

constexpr float ZOOM_IN = -200, ZOOM_OUT = 40;          // degrees a second
constexpr float SLOW_MOTION = 0.01f, LAST_BLOW = 1.5f;  // real seconds
constexpr int EXIT_PORTAL = 100200011;
constexpr int RESURRECTION_EFFECT = 32;
constexpr int STONES = 4;  // that bury a hero

// From the blow on: the fall itself begins a step or two later.
bool IsFalling(const Unit& unit) { return !unit.IsAlive() && !unit.State().IsCurrentState(Unit::States::DEAD); }

}  // namespace

// The one place that writes _clearState, so the log shows each change in order. It doesn't check
// whether a change makes sense: callers test the old state first where that matters.
void StageOutcome::Become(StageClearState state) {
    _clearState = state;
    engine::log::Info("-> StageClearState." + EnumName(state));
}

// A reserved scene counts here just in NOT_CLEAR. During a victory IsBeingWon already answers
// true, and after POST_CLEAR or FAIL a scene that is still reserved doesn't keep the floor open.
bool StageOutcome::IsOpen() const {
    const bool sceneFollows = _clearState == StageClearState::NOT_CLEAR && Floor().Story().HasReservedEvent();
    return IsCounting() || IsBeingWon() || sceneFollows;
}

// CLEAR_POPUP is left out, because WinRoom reports the score in the same call that sets it.
// PRE_CLEAR is in, because the room may yet be won.
bool StageOutcome::IsCounting() const {
    return !Floor().Phase().IsCurrentState(StageInstance::States::Control) || IsSomebodyFalling() ||
           _clearState == StageClearState::PRE_CLEAR;
}

// The hero is left out, as ShowResurrectionPopup waits for that fall by itself. Entries of the
// list may be null.
bool StageOutcome::IsSomebodyFalling() const {
    return std::ranges::any_of(Floor().Units(),
                               [this](const auto& unit) { return unit && unit != Hero() && IsFalling(*unit); });
}

// A block is decided

void StageOutcome::OnLevelClear(CustomEvent& event) {
    using enum BlockConditionState;
    // The outcome travels as the name of a BlockConditionState. It starts as IDLE, which neither
    // wins nor loses the room further down.
    const auto type = event.Get<std::string>("ClearType");
    engine::log::Info("LEVEL CLEARED !! type=" + type);
    BlockConditionState outcome = IDLE;
    EnumFromName(type, outcome);
    const auto state = event.Get<std::shared_ptr<BlockClearState>>("ClearState");
    if (!state) return;
    // Set before the room is looked up, so the objective changes even for a block that isn't a
    // room.
    Floor().Hud().SetObjective(state);
    GridRoom* room = FloorMap()->RoomOf(state->BlockId());
    if (!room) return;
    // Must come before the popup is started: a won boss's room becomes CLEAR_POPUP in here, and
    // OnBossRoomPopupClosed goes by that state to tell a victory from a mere announcement.
    if (outcome == CLEAR) WinRoom(*room, event.Get<int>("ClearScore"));
    if (outcome == FAIL) LoseRoom(*room);
    if (outcome != FAIL && (room->Desc()->_isBoss || room->BlockInstanceId == Floor().BossRoomId()))
        Run(ShowBossRoomPopup(room));
    else
        Floor().Hud().ShowObjective();
}

// Clears the room of its enemies, then books the win. The score that came with the event counts
// for BOSSRUN alone, and there just for rooms without a boss; SURVIVAL takes its points from the
// room's platforming settings instead.
void StageOutcome::WinRoom(GridRoom& room, int score) {
    EgoPlayer& account = EgoPlayer::Instance();
    BossRun& run = BossRun::Instance();
    KillAllEnemyUnit(room.BlockInstanceId);
    if (Floor().Mode() == StagePlayMode::SURVIVAL) {
        // Counted before the popup opens, because GoOnAfterWave reads it when the popup closes:
        // after the first wave it finds 1.
        ++_waveCount;
        if (room.Platforming()) run.AddScore(room.Platforming()->_score);
    }
    if (room.Desc()->_isBoss) {
        WinBossRoom(room);
    } else {
        account.AddLeaderboardPuzzle();
        if (Floor().Mode() == StagePlayMode::BOSSRUN) {
            run.AddClearRoom();
            run.AddScore(score);
        }
    }
    Floor().Exits().ReportScore(true);
}

// CLEAR_POPUP also replaces the PRE_CLEAR that PowerWordKill may have set. That is how
// AwaitVictory learns that the room is won and that it has nothing left to do.
void StageOutcome::WinBossRoom(const GridRoom& room) {
    EgoPlayer& account = EgoPlayer::Instance();
    Become(StageClearState::CLEAR_POPUP);
    if (SoundManager::HasInstance()) SoundManager::Instance()->PlayBGM("BGM/Victoryismine", false);
    account.Record().SendToClearLevel(Floor().Desc()->_id, Floor().LevelDesc()->_id, room.Desc()->_bossInfoId,
                                      TrophyType::BRONZE);
    NativeGroup::AchievementManager::CheckAchievement(Floor().Desc()->_id, Floor().LevelDesc()->_id,
                                                      Floor().FloorDesc()->_passageLevel);
    account.AddLeaderboardBoss();

    constexpr int dungeon = 1101, level = 50;  // far enough to have an opinion
    if (!engine::Preferences::Current().Has("RateMe") && account.CurrentClass() == ActorClass::ARCHER &&
        Floor().Desc()->_id == dungeon && Floor().LevelDesc()->_id == level && Floor().FloorDesc()->_passageLevel == 0)
        NativeGroup::NativeHelper::ShowRatingPopup();
}

// Not every lost room costs the hero's life. If its clear state says that nobody dies, the music
// is all that changes; otherwise the run ends at once, or, in COLLAPSE, the ceiling comes down
// first.
void StageOutcome::LoseRoom(const GridRoom& room) {
    if (!Floor().IsDungeon()) return;
    if (!room.ClearState()->Die()) return Floor().Atmosphere().PlayMusic();
    if (Floor().Mode() != StagePlayMode::COLLAPSE) {
        EndRun();
        return ShowResurrection();
    }
    // Set before the stones fall, as the coroutine takes any other state to mean that the hero has
    // got up in the meantime.
    Become(StageClearState::FAIL);
    Run(DungeonCollapseDeadEffect_Coroutine());
}

// Goes by the block a unit belongs to, not by where it stands now, and takes everybody who isn't
// on the PLAYER team, neutral units included.
void StageOutcome::KillAllEnemyUnit(int blockId) {
    // A copy, so the loop isn't upset if a death changes the floor's own list.
    const auto units = Floor().Units();
    for (const auto& unit : units)
        if (unit && unit->BlockId() == blockId && unit->Team() != ActorTeam::PLAYER) ActorActionDie::Kill(*unit);
}

// Bosses

void StageOutcome::MeetBoss(GridRoom& room) {
    // Must precede the coroutine, which gives the floor back at its end just if it still finds
    // BOSS_CINEMA.
    Become(StageClearState::BOSS_CINEMA);
    Run(PlayBossCinema_Coroutine(&room));
    if (!Floor().IsDungeon()) return;
    Floor().Atmosphere().PlayMusic();
    // The HUD gets the first boss found in the room; the return ends the search there.
    for (const auto& unit : Floor().Units())
        if (unit && unit->IsBoss() && unit->CurrentBlockId() == room.BlockInstanceId)
            return Floor().Hud().MeetBoss(*unit);
}

// Moves the camera to the boss, closes in, lets the boss play its appearance, and draws back.
// Without a boss in the hero's block all of this is skipped and the popup follows directly.
engine::Routine StageOutcome::PlayBossCinema_Coroutine(GridRoom* room) {
    StageCamera& camera = Floor().Camera();
    const auto isBoss = [this](const auto& unit) {
        return unit && unit->IsBoss() && unit->BlockId() == Hero()->CurrentBlockId();
    };
    if (const auto found = std::ranges::find_if(Floor().Units(), isBoss); found != Floor().Units().end()) {
        // A Ref of its own, not the list's element: the list may change during the waits, and the
        // boss may be gone by the time the zoom is done, hence the second check below.
        const engine::Ref<Unit> boss = *found;
        camera.SetCameraTarget(boss, 1);
        co_await engine::Seconds(1);
        while (camera.Zoom(ZOOM_IN)) co_await engine::NextFrame();
        if (boss) {
            const auto appearance = std::make_shared<ActorActionWait>(boss);
            appearance->Setup(ActorActionWait::WaitType::APPEARANCE);
            boss->Controller()->AddActionQueue(appearance);
        }
        co_await engine::Seconds(2);
        while (camera.Zoom(ZOOM_OUT)) co_await engine::NextFrame();
        camera.SetCameraTarget(nullptr, 1);
        co_await engine::Seconds(1);
    }
    // Without this check NOT_CLEAR would overwrite a CLEAR_POPUP or FAIL that came during the
    // scene, and the victory or defeat would be lost.
    if (_clearState != StageClearState::BOSS_CINEMA) co_return;  // the boss is no more
    Become(StageClearState::NOT_CLEAR);
    Run(ShowBossRoomPopup(room));
}

engine::Routine StageOutcome::ShowBossRoomPopup(GridRoom* room) {
    // The last one may still fall, if there is no turn left, and do a quest, whose banner is read first. So is whatever
    // the player has opened; but a scene stays open while it is played. The way out waits for a won boss's room alone.
    const engine::Ref<engine::Object> banner = SceneManagerGame::Instance()->QuestPopup();
    // The first line that applies decides. A running scene never holds the popup back; leaving the
    // floor does, unless the floor is being won; otherwise an open popup or an offer to resurrect
    // does.
    const auto isBusy = [this] {
        if (Floor().Story().IsPlaying()) return false;
        if (Floor().Exits().IsLeaving()) return !IsBeingWon();
        return Manager()->OrdinaryPopupCount() > 0 || IsOfferingResurrection();
    };
    while (IsSomebodyFalling() || (banner && banner->Active()) || isBusy()) co_await engine::NextFrame();
    if (room->ClearState()->CurrentBlockCondition() == BlockConditionState::IDLE) co_return;  // the hero begins anew
    const auto& bosses = Floor().LevelDesc()->_bossInfos;
    // The room holds just the id of its boss info. If the level doesn't list it, the popup gets a
    // null bossInfo; else a pointer into the level's own data, which the popup doesn't own.
    const auto boss = std::ranges::find(bosses, room->Desc()->_bossInfoId, &DungeonBossInfoDescriptor::_id);
    const BossRoomPopup::Room shown{
        .owner = &Floor(), .clearState = room->ClearState(), .bossInfo = boss == bosses.end() ? nullptr : &*boss};
    // When no popup can be opened, nobody would close it either. The handler is then called
    // directly, or the floor would stay in CLEAR_POPUP.
    if (auto* popup = OpenPopupWith<BossRoomPopup>(*Manager(), {}, "BossRoomPopup", shown))
        popup->ShowBossRoom(0);
    else
        OnBossRoomPopupClosed();
}

// Reached after a victory and also after a boss or wave was announced. Any state but CLEAR_POPUP
// means that the fight is still to come or that another wave may follow.
void StageOutcome::OnBossRoomPopupClosed() {
    if (_clearState != StageClearState::CLEAR_POPUP) {
        if (Floor().Mode() == StagePlayMode::SURVIVAL) GoOnAfterWave();
        return Floor().Rooms().EnterBossRoom();
    }
    StageStory& story = Floor().Story();
    if (!story.IsOnScreen() && Hero()) AddExitPortal();
    if (story.HasReservedEvent()) {
        // Set before the scene starts, so IsBeingWon holds while it plays. ResumeClearState later
        // turns it into POST_CLEAR.
        Become(StageClearState::CLEAR_EVENT);
        story.ExecuteReservedEvent();
    } else {
        Become(StageClearState::POST_CLEAR);
    }
}

// The next one waits for the hero's steps. After the last, the way home opens.
void StageOutcome::GoOnAfterWave() {
    const GridRoom* ring = RoomAroundHero();
    // The popup that announces a wave closes through here too, when its room isn't CLEAR yet. With
    // three waves, the first win shows the message, the second shows nothing, and the third opens
    // the portal.
    if (!ring || ring->ClearState()->CurrentBlockCondition() != BlockConditionState::CLEAR) return;
    if (!ring->HasNextChallenge())
        AddExitPortal();
    else if (_waveCount == 1)
        Manager()->ShowMessage(engine::Localized("NEXT_WAVE_WAITS"), 4);
}

// In the middle of the room, or where the hero is. In the ring, whose middle may be out of sight, some steps away.
void StageOutcome::AddExitPortal() {
    constexpr int steps = 2;
    GridCell cell = Hero()->Cell();
    if (Floor().Mode() == StagePlayMode::SURVIVAL) {
        // If no cell is free within two steps, the hero's own cell stays, and AddProp looks for a
        // neighbour.
        const auto free = Floor().GetNearEmptyGrids({.x = cell.x, .y = cell.y, .distance = steps});
        if (!free.empty()) cell = free.back();
    } else if (const GridRoom* room = FloorMap()->RoomOf(Hero()->CurrentBlockId())) {
        // Offsets are in cells from the room's first block. A wide room gets (12, 6); a tall one,
        // and a square one as well, gets (6, 12).
        const bool isWide = room->Width > room->Height;
        cell = {room->x * Map::BLOCK_WIDTH + (isWide ? 12 : 6), room->y * Map::BLOCK_HEIGHT + (isWide ? 6 : 12)};
    }
    // Both flags are needed: forceUseNearGrid has the cell checked even if the portal wouldn't
    // block it, and useNearGrid lets it move aside when the hero or somebody else stands there.
    Floor().Spawner().AddProp(
        {.id = EXIT_PORTAL, .x = cell.x, .y = cell.y, .useNearGrid = true, .forceUseNearGrid = true});
}

// Asking for NOT_CLEAR makes a second call do nothing while the first is still being played out. A
// hero in an ordinary room stops it too, but one who is in no room at all doesn't.
void StageOutcome::PowerWordKill(int blockId) {
    if (!Hero() || _clearState != StageClearState::NOT_CLEAR) return;
    const GridRoom* room = FloorMap()->RoomOf(Hero()->CurrentBlockId());
    if (room && !room->Desc()->_isBoss) return;
    KillAllEnemyUnit(blockId);
    if (SoundManager::HasInstance()) SoundManager::Instance()->StopBGM();
    Become(StageClearState::PRE_CLEAR);
    // Sent before the slow motion, so the result doesn't depend on the coroutine reaching its end.
    Floor().Exits().SendDataToServer(true, "");
    Run(PlayClearPhase_Coroutine());
}

engine::Routine StageOutcome::PlayClearPhase_Coroutine() {
    while (Floor().Camera().Zoom(ZOOM_IN)) co_await engine::NextFrame();
    engine::Clock::Current().SetTimeScale(SLOW_MOTION);
    // The wait runs on the slowed clock: 1.5 × 0.01 = 0.015 of its seconds, which last 1.5 real
    // ones. Without the factor it would take 150.
    co_await engine::Seconds(LAST_BLOW * SLOW_MOTION);
    engine::Clock::Current().SetTimeScale(GlobalConfiguration::Current().BaseTimeScale);
    // A routine of its own, because ResumeClearState has to start this part again without the slow
    // motion.
    Run(AwaitVictory());
}

// When the last of the fallen has gone, the room is won. But the hero may stand outside of it, or it asks for more than
// its boss: then the floor goes on.
engine::Routine StageOutcome::AwaitVictory() {
    const StageStory& story = Floor().Story();
    while (Floor().Camera().Zoom(ZOOM_OUT)) co_await engine::NextFrame();
    while (!story.IsPlaying() && IsSomebodyFalling()) co_await engine::NextFrame();
    // A won room has become CLEAR_POPUP by now. Just a floor that is still in PRE_CLEAR has more
    // to ask, and goes back to NOT_CLEAR.
    if (_clearState != StageClearState::PRE_CLEAR) co_return;
    Become(StageClearState::NOT_CLEAR);
    // PowerWordKill stopped the music, so it has to be started again.
    if (!story.IsPlaying()) Floor().Atmosphere().PlayMusic();
}

// The hero's end

engine::Routine StageOutcome::DungeonCollapseDeadEffect_Coroutine() {
    // Four stones, each followed by 0.1 to 0.3 seconds, and then half a second more: the hero has
    // roughly 0.9 to 1.7 seconds from the first stone to the end.
    StageAtmosphere& atmosphere = Floor().Atmosphere();
    Floor().Camera().ShakeCamera(3, 1, 1);
    for (int i = 0; i < STONES; ++i) {
        GridCell cell = atmosphere.DrawCellNearHero();
        while (FloorMap()->IsCollision(cell)) cell = atmosphere.DrawCellNearHero();
        atmosphere.DropFragment("Prefab/Prop/cliff/cavefragment_01", cell);
        co_await engine::Seconds(Well512::Next(0.1f, 0.3f));
    }
    co_await engine::Seconds(0.5f);
    if (_clearState != StageClearState::FAIL) co_return;  // who fell before the stones is up again
    ActorActionDie::Kill(*Hero());
    co_await engine::Seconds(2);
    if (_clearState == StageClearState::FAIL) ShowResurrection();
}

// Nobody gets up there, nor by closing the game now.
void StageOutcome::EndRun() { Floor().Exits().ReportScore(false); }

// The flag covers the time between the decision and the popup; from then on the popup's category
// is taken, which CanAddPopup reports.
bool StageOutcome::IsOfferingResurrection() const {
    return _playingResurrection || (Manager() && !Manager()->CanAddPopup(SceneManagerGame::RESURRECTION_CATEGORY));
}

void StageOutcome::ShowResurrection() {
    if (IsOfferingResurrection()) return;
    // The floor's type decides whether there is an offer at all: none in PVP and PUB. The popup's
    // enable flag is true just for a DUNGEON played in neither SURVIVAL nor BOSSRUN mode.
    switch (Floor().Desc()->_type) {
        case DungeonType::DUNGEON:
            Run(ShowResurrectionPopup(Floor().Mode() != StagePlayMode::SURVIVAL &&
                                      Floor().Mode() != StagePlayMode::BOSSRUN));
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

engine::Routine StageOutcome::ShowResurrectionPopup(bool enable) {
    _playingResurrection = true;
    co_await engine::Seconds(1);
    // Who goes is offered nothing, unless the exit fails. Who falls must lie before he can get up.
    while (Floor().Exits().IsLeaving() || IsFalling(*Hero())) co_await engine::NextFrame();
    _playingResurrection = false;
    if (!Manager()) co_return;
    Manager()->CloseQuestions();  // whether to leave, or what else the hero was asked

    // Looked up after the waits, so the tip and the choice to begin anew fit the place where the
    // hero lies now. Without a room the tip is 0.
    const GridRoom* room = RoomAroundHero();
    ResurrectionPopup::Offer offer{.currentStage = &Floor(),
                                   .resurrectionCount = _resurrectionCount,
                                   .tipDesc = room && room->ClearState() ? room->ClearState()->TipDescNo() : 0,
                                   .enable = enable,
                                   .anew = RoomToRepeat() != nullptr};
    offer.cancel = engine::Bind(this, &StageOutcome::OnClickCancelResurrection);
    offer.confirm = engine::Bind(this, &StageOutcome::OnClickConfirmResurrection);
    OpenPopupWith<ResurrectionPopup>(*Manager(),
                                     {.smartClose = false, .categoryId = SceneManagerGame::RESURRECTION_CATEGORY},
                                     "Prefab/UI/ResurrectionPopup", std::move(offer));
}

void StageOutcome::OnClickCancelResurrection() { Floor().Exits().ExitStage(); }

void StageOutcome::OnClickConfirmResurrection() {
    ++_resurrectionCount;
    // A room that can be repeated is reset; anywhere else the hero gets up in the cell where he
    // fell.
    if (GridRoom* room = RoomToRepeat())
        Floor().Rooms().ResetRoom(*room);
    else
        Floor().PlaceHero(Hero()->Cell());

    // Brings FAIL or BOSS_CINEMA back to NOT_CLEAR. A victory in progress keeps its state, so its
    // popup and portal still follow.
    if (!IsCalm() && !IsBeingWon()) Become(StageClearState::NOT_CLEAR);
    Hero()->State().SendEvent("RESURRECT");
    Hero()->Restore(0);
    Hero()->ResetAbnormality();
    Hero()->ClearSkillCool();
    Hero()->AddEffect(RESURRECTION_EFFECT);
    const auto rise = std::make_shared<ActorActionAnimation>(Hero());
    rise->Setup("_buff");
    Hero()->Controller()->AddActionQueue(rise);
    if (!Floor().Story().IsPlaying()) Floor().Atmosphere().PlayMusic();

    Floor().CheckPlayerEngaged();  // those who were after the hero may be gone
    Floor().Phase().SendEvent("END_TURN");
    Floor().Camera().UpdateCameraTransform();
    Floor().UpdateVisibility();
    // Comes last, so listeners find the hero restored and the floor's turn, camera and visibility
    // up to date.
    EventManager::Instance().DispatchEvent({StageInstance::PLAYER_RESURRECTED});
}

GridRoom* StageOutcome::RoomAroundHero() const {
    return Floor().Grid().CheckIndoor(*Hero()) ? FloorMap()->RoomOf(Hero()->CurrentBlockId()) : nullptr;
}

// Null means that the hero gets up without a new start: outside of a room, in one that is already
// won or being won, or in one whose Reset() says no. The state is const here, so that call just
// asks.
GridRoom* StageOutcome::RoomToRepeat() const {
    GridRoom* room = RoomAroundHero();
    const BlockClearState* state = room ? room->ClearState().get() : nullptr;
    const bool isLeft = state && state->CurrentBlockCondition() != BlockConditionState::CLEAR && !IsBeingWon();
    return isLeft && state->Reset() ? room : nullptr;
}

// A scene has played on a floor above this one. What it broke off, and the popups that it closed, don't come back.
void StageOutcome::ResumeClearState() {
    using enum StageClearState;
    // The coroutine that would have cleared this may have been broken off. Left true, it would
    // make ShowResurrection refuse each later offer.
    _playingResurrection = false;
    if (_clearState == CLEAR_EVENT)
        Become(POST_CLEAR);
    else if (_clearState == CLEAR_POPUP)
        OnBossRoomPopupClosed();
    else if (_clearState == PRE_CLEAR)
        Run(AwaitVictory());
    else if (!IsCalm())
        Become(NOT_CLEAR);
    // After the flag is cleared and the state settled, since the offer that a dead hero was
    // waiting for has to be started afresh.
    if (Hero() && !Hero()->IsAlive()) ShowResurrection();
}
