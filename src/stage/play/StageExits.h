#pragma once

#include <string>
#include <string_view>

#include "stage/StagePart.h"

class AlertPopup;
class DungeonFloorDescriptor;

// The ways off a floor: stairs, passages, portals and the back key, and the scores that end a run for points. None is
// taken before the server has confirmed what was done here.
class StageExits final : public StagePart {
public:
    bool IsLeaving() const { return _isLeaving; }
    void CheckExit();  // each frame: one that has failed is no longer under way
    // Sends the user log. With a message for the scenes it is an exit, which the server's yes completes.
    void SendDataToServer(bool background, std::string eventMessage);

    // Out of the dungeon.
    void OnPressBackButton();  // asks first
    void ExitStage();          // wherever this kind of floor leads
    void GoToTown();
    bool OnEnterTownPortal(AlertPopup& popup);

    // To another floor.
    void UseStairs();  // whatever the hero stands on. Who has fallen stays
    void ExitDown();
    void GotoFloor(int floorId);
    void EnterHardPassage();
    void EnterNightmarePassage();

    // Runs for points: the score, then the ranking, then out.
    void ShowBossRunScore();
    void ReportBossRun(bool continuing);  // its score so far, with nothing to see
    void ShowSurvivalScore();
    bool SaveBossrunAndExit(AlertPopup& popup);

private:
    engine::Routine Leave(std::string eventMessage);
    void AskToExit();
    void GoBack();
    void TownPortal();

    void Refuse(const std::string& words);
    void GoToFloor(const DungeonFloorDescriptor& floor, const Unit* hero = nullptr);  // a hero keeps wounds and all
    const DungeonFloorDescriptor* FloorBehindPassage() const;
    void ExitPassage();
    bool OnClickEnterPassage(AlertPopup& popup);
    void EnterPassage(int passageLevel);

    void GiveFloorBonus();
    void ExitStage_BossRun();
    void ExitStage_Survival();
    void OnCloseRankingPopup();

    bool _isLeaving = false;
    bool _floorCounted = false, _floorBonusGiven = false;  // once, however often the player tries to leave
};
