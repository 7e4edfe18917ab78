#pragma once

#include "stage/StageClearState.h"
#include "stage/StagePart.h"

class CustomEvent;
class GridRoom;

// What follows when a room is won or lost, a boss is met or falls, or the hero does: scores, scenes, popups, and the
// offer to get up again. It alone writes the floor's clear state, which leaves NOT_CLEAR in three ways:
//
//   a boss is met           BOSS_CINEMA → NOT_CLEAR
//   the last boss falls     PRE_CLEAR → CLEAR_POPUP → (CLEAR_EVENT, while a scene follows) → POST_CLEAR;
//                           back to NOT_CLEAR if the room asks for more than its boss
//   the floor collapses     FAIL → NOT_CLEAR, when the hero gets up
class StageOutcome final : public StagePart {
public:
    StageClearState ClearState() const { return _clearState; }
    bool IsCalm() const {  // nothing is being won or lost: the hero may be steered, a hit may stop the time
        return _clearState == StageClearState::NOT_CLEAR || _clearState == StageClearState::POST_CLEAR;
    }
    bool IsBeingWon() const {  // from the last blow until its scene is over
        using enum StageClearState;
        return _clearState == PRE_CLEAR || _clearState == CLEAR_POPUP || _clearState == CLEAR_EVENT;
    }
    bool IsOpen() const;      // what has been done isn't over: a turn, a fall, a victory, or the scene that follows
    bool IsCounting() const;  // what that wins isn't all counted yet
    int WaveCount() const { return _waveCount; }  // that the hero has survived
    bool IsOfferingResurrection() const;          // or about to

    void OnLevelClear(CustomEvent& event);  // a block is decided
    void MeetBoss(GridRoom& room);
    void PowerWordKill(int blockId);  // the last boss has fallen there
    void EndRun();                    // one for points: the hero falls
    void OnBossRoomPopupClosed();
    void ShowResurrection();
    void ResumeClearState();  // when the floor is on top again

private:
    void Become(StageClearState state);
    void WinRoom(GridRoom& room, int score);
    void WinBossRoom(const GridRoom& room);
    void LoseRoom(const GridRoom& room);
    void KillAllEnemyUnit(int blockId);
    bool IsSomebodyFalling() const;  // but for the hero

    engine::Routine PlayBossCinema_Coroutine(GridRoom* room);
    engine::Routine PlayClearPhase_Coroutine();
    engine::Routine AwaitVictory();
    engine::Routine ShowBossRoomPopup(GridRoom* room);
    void GoOnAfterWave();
    void AddExitPortal();

    engine::Routine DungeonCollapseDeadEffect_Coroutine();
    engine::Routine ShowResurrectionPopup(bool enable);
    void OnClickCancelResurrection();
    void OnClickConfirmResurrection();
    GridRoom* RoomAroundHero() const;  // none outside of its walls
    GridRoom* RoomToRepeat() const;    // for who gets up now

    StageClearState _clearState = StageClearState::NOT_CLEAR;
    int _waveCount = 0, _resurrectionCount = 0;
    bool _playingResurrection = false;  // the offer is about to come
};
