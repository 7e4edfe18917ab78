#pragma once

#include <memory>
#include <string>

#include "shell/PopupBase.h"

class SkillItem;

// Buttons and sliders for testers; the options lead here. Test sets, event scenes and the resets of quests and records
// are lines for the console, so they work in test builds alone. All else works wherever the panel is shown.
class DebugPopup final : public PopupBase {
public:
    static void Describe(engine::ClassInfo& as);

    // Teaches the present hero a skill, on this device alone. None when the hero knows it, or there is no such skill.
    static std::shared_ptr<SkillItem> AddSkill(int skillId);

    void OnStart() override;

private:
    struct Setting;
    static const Setting MOVE_THRESHOLD, ROTATION_TIME, WALK_SPEED, RUN_SPEED;

    void Show(const Setting& setting, float value);
    void Store(const Setting& setting, float position);
    void OnMoveThresholdChanged(float position) { Store(MOVE_THRESHOLD, position); }
    void OnRotationTimeChanged(float position) { Store(ROTATION_TIME, position); }
    void OnWalkSpeedChanged(float position) { Store(WALK_SPEED, position); }
    void OnRunSpeedChanged(float position) { Store(RUN_SPEED, position); }

    void AskToReset(const std::string& what, void (DebugPopup::*reset)());
    void OnClickResetButton() { AskToReset("current character", &DebugPopup::OnResetCharacterData); }
    void OnClickResetQuestButton() { AskToReset("quest progress", &DebugPopup::OnResetQuestData); }
    void OnClickResetRecordButton() { AskToReset("clear record", &DebugPopup::OnResetRecordData); }
    void OnResetCharacterData();
    void OnResetQuestData() { Execute("/resetquest"); }
    void OnResetRecordData() { Execute("/resetrecord"); }

    void OnClickHasteButton();
    void OnClickAddGold();
    void OnClickAddCrystal();
    void OnClickSkipQuest();

    void OnClickCheatButton() { Execute("/testset 2804"); }
    void OnClickSection1Button() { Execute("/testset 1101"); }
    void OnClickSection2Button() { Execute("/testset 2301"); }
    void OnClickSection3Button() { Execute("/testset 2901"); }
    void OnClickSection4Button() { Execute("/testset 3501"); }
    void OnClickSection5Button() { Execute("/testset 4001"); }

    void TurnEvents(int step);
    void OnClickEventLeftButton() { TurnEvents(-1); }
    void OnClickEventRightButton() { TurnEvents(1); }
    void OnClickEventButton();

    void Execute(const std::string& line);

    std::vector<int> _eventIds;
    int _selectedEventIdIndex = 0;
};
