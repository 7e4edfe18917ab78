#pragma once

#include <functional>
#include <string>

#include "stage/StagePart.h"

class AlertPopup;
class DungeonFloorDescriptor;

// The ways off a floor: stairs, passages, portals and the back key, and the scores that end a run for points. None is
// taken before all is decided that was begun here, and the server has confirmed it.
class StageExits final : public StagePart {
public:
    bool IsLeaving() const { return _isLeaving; }
    bool IsAwaited() const { return _way != nullptr; }  // by whoever leaves: what was begun here isn't decided
    void CheckExit();                                   // at the end of each frame
    void LeaveWithTheGame();                            // whoever is on the way out already goes there
    // Sends the user log, and then, if the server says yes, a message to the scenes.
    void SendDataToServer(bool background, std::string eventMessage);

    // Out of the dungeon.
    void OnPressBackButton();  // asks first
    void ExitStage();          // wherever this kind of floor leads
    bool LeadsToPub() const;   // whoever came from there. Runs for points end on the map
    void GoToTown();
    bool OnEnterTownPortal(AlertPopup& popup);

    // To another floor.
    void UseStairs();  // whatever the hero stands on. Who has fallen stays, and who goes another way does so
    void ExitDown();
    void EnterLevel(std::string setupJson);  // the next one
    void GotoFloor(int floorId);
    void EnterHardPassage();
    void EnterNightmarePassage();

    // Runs for points: the score, then the ranking, then out.
    void ReportScore(bool continuing);  // so far, with nothing to see; elsewhere, nothing happens
    bool SaveBossrunAndExit(AlertPopup& popup);

private:
    void Leave(std::function<void()> way);  // as soon as nothing can be won here any more
    void AskToExit();
    void GoOut();
    void GoBack();
    void TownPortal();
    void GoTo(std::string setupJson, std::string eventMessage);  // whatever the next scene is to begin with

    void Refuse(const std::string& words);
    void GoToFloor(const DungeonFloorDescriptor& floor, const Unit* hero = nullptr);  // a hero keeps wounds and all
    const DungeonFloorDescriptor* FloorBehindPassage() const;
    void ExitPassage();
    bool OnClickEnterPassage(AlertPopup& popup);
    void EnterPassage(int passageLevel);

    void GiveFloorBonus();
    void SaveBossrun();
    void ShowBossRunScore();
    void ShowSurvivalScore();
    void ExitStage_BossRun();
    void ExitStage_Survival();
    void OnCloseRankingPopup();

    bool _isLeaving = false;
    std::function<void()> _way;                            // that waits to be taken
    bool _floorCounted = false, _floorBonusGiven = false;  // once, however often the player tries to leave
};
