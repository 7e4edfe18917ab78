#pragma once

#include "stage/StagePart.h"

class AlertPopup;
class BlockClearState;
class CustomEvent;
class GridRoad;
class GridRoom;
class Unit;

// Leads the challenge of the block where the hero is: begins it, counts its turns, brings on the next one, lets the
// player give up, and sets a room back. Whether it is won or lost is told by the block's BlockClearState; what follows
// from that is the business of StageOutcome.
class RoomPlay final : public StagePart {
public:
    void EndTurnPlatforming();          // at the end of each turn
    void CheckClearGridBlock();         // each frame: between the ends of turns, too, a challenge may be decided
    void OnUnitFalls(Unit& unit);       // whatever kills it
    void OnUnitGone(const Unit& unit);  // its death is over
    void OnRoomPhaseChanged(CustomEvent& event);
    void EnterBossRoom();  // its boss has been introduced
    void OnClickFailButton();
    void ResetRoom(GridRoom& room);  // the hero stands before the door again, and whoever belongs to the room is in it

private:
    GridRoad* ChallengeHere() const;  // the block where the hero is, if it has one
    bool InPlayedRoom() const;        // and alive
    void StartChallenge(GridRoad& road);
    void StartNextChallenge(GridRoad& road);
    void RemoveGimmicksOf(int blockId);
    void EndBossFight(const Unit& last);
    void ShowTurnCount(const BlockClearState& state);
    void ShowRoomClearPhase();
    void ReportRoom(int roomId) const;
    bool FailRoom();

    bool _showsRoom = false;           // the HUD has made way for a room's play
    engine::Ref<AlertPopup> _giveUp;   // whether the player gives up
    int _reservedEnterBossRoomId = 0;  // entered, but the quests haven't heard of it yet
};
