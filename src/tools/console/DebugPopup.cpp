/*
 * Drives the testers' panel. A slider is described by a Setting: OnStart turns the stored value
 * into a slider position, and Store turns a moved slider back into a value, shows it and keeps it
 * in the preferences. Gifts, haste and the quest skip act directly on the account or the clock,
 * while Execute passes text lines to the console popup. The event buttons share _eventIds and
 * _selectedEventIdIndex, which OnStart prepares.
 */
#include "tools/console/DebugPopup.h"

#include <cstdio>

#include "account/EgoPlayer.h"
#include "account/heroes/SkillItem.h"
#include "account/quests/QuestManager.h"
#include "core/GlobalConfiguration.h"
#include "core/PlayerSettings.h"
#include "data/store/TableManager.h"
#include "engine/Clock.h"
#include "engine/base/Parse.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/ui/Controls.h"
#include "shell/SceneManagerBase.h"
#include "tools/console/ConsolePopup.h"

namespace {

REGISTER_COMPONENT(DebugPopup);

constexpr int GIFT_OF_GOLD = 10000, GIFT_OF_CRYSTALS = 100;

// Takes the ids from the table names, so "eventScene_12" gives 12, and a name whose rest doesn't
// read as a number is left out. An empty result is allowed for by the event buttons.
std::vector<int> WrittenScenes() {
    constexpr std::string_view prefix = "eventScene_";
    std::vector<int> ids;
    for (const std::string& name : engine::Resources::Current().NamesIn(TableManager::TABLE_PATH))
        if (int id; name.starts_with(prefix) && engine::ReadNumber(name.substr(prefix.size()), id)) ids.push_back(id);
    // Sorted, so that the left and right buttons step through the ids in rising order.
    std::ranges::sort(ids);
    return ids;
}

}  // namespace

// A stored number with a slider.
struct DebugPopup::Setting {
    const char *key, *row;
    // The range is a width, not an upper end: position 0 means least, and position 1 means least +
    // range. WALK_SPEED thus runs from 0.5 to 2.5, and its usual 1.2 sits at (1.2 - 0.5) / 2 =
    // 0.35.
    float least, range, usual;
    int decimals;
    const char* unit = "";

    std::string Path(const char* part) const { return std::string("Background/Control/") + row + "/" + part; }
};

const DebugPopup::Setting DebugPopup::MOVE_THRESHOLD{"MOVE_THRESHOLD", "MoveThreshold", 0.02f, 0.1f, 0.07f, 3};
const DebugPopup::Setting DebugPopup::ROTATION_TIME{"ROTATION_TIME", "RotationTime", 0, 1, 0, 2, "sec"};
const DebugPopup::Setting DebugPopup::WALK_SPEED{"WALK_SPEED", "WalkSpeed", 0.5f, 2, 1.2f, 2};
const DebugPopup::Setting DebugPopup::RUN_SPEED{"RUN_SPEED", "RunSpeed", 0.5f, 2, 1.7f, 2};

void DebugPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnMoveThresholdChanged", &DebugPopup::OnMoveThresholdChanged)
        .Method("OnRotationTimeChanged", &DebugPopup::OnRotationTimeChanged)
        .Method("OnWalkSpeedChanged", &DebugPopup::OnWalkSpeedChanged)
        .Method("OnRunSpeedChanged", &DebugPopup::OnRunSpeedChanged)
        .Method("OnClickResetButton", &DebugPopup::OnClickResetButton)
        .Method("OnClickResetQuestButton", &DebugPopup::OnClickResetQuestButton)
        .Method("OnClickResetRecordButton", &DebugPopup::OnClickResetRecordButton)
        .Method("OnClickHasteButton", &DebugPopup::OnClickHasteButton)
        .Method("OnClickAddGold", &DebugPopup::OnClickAddGold)
        .Method("OnClickAddCrystal", &DebugPopup::OnClickAddCrystal)
        .Method("OnClickSkipQuest", &DebugPopup::OnClickSkipQuest)
        .Method("OnClickCheatButton", &DebugPopup::OnClickCheatButton)
        .Method("OnClickSection1Button", &DebugPopup::OnClickSection1Button)
        .Method("OnClickSection2Button", &DebugPopup::OnClickSection2Button)
        .Method("OnClickSection3Button", &DebugPopup::OnClickSection3Button)
        .Method("OnClickSection4Button", &DebugPopup::OnClickSection4Button)
        .Method("OnClickSection5Button", &DebugPopup::OnClickSection5Button)
        .Method("OnClickEventLeftButton", &DebugPopup::OnClickEventLeftButton)
        .Method("OnClickEventRightButton", &DebugPopup::OnClickEventRightButton)
        .Method("OnClickEventButton", &DebugPopup::OnClickEventButton);
}

// Builds the skill first, because its descriptor is what tells whether the id exists and whether
// the bag already holds the same skill. Nothing is added on either nullptr path, so a caller can
// take a result as proof of a new entry.
std::shared_ptr<SkillItem> DebugPopup::AddSkill(int skillId) {
    const auto skill = std::make_shared<SkillItem>(skillId, 1);
    if (!skill->SkillDesc()) return nullptr;
    ItemBag& known = EgoPlayer::Instance().Current()->SkillBag();
    for (const auto& slot : known.Slots())
        if (!slot->IsEmpty() && slot->Item()->Desc() == skill->Desc()) return nullptr;
    known.AddItem(skill, 1, true);
    return skill;
}

void DebugPopup::OnStart() {
    for (const Setting* setting : {&MOVE_THRESHOLD, &ROTATION_TIME, &WALK_SPEED, &RUN_SPEED}) {
        // A key that was never stored falls back to the usual value, which is shown but not
        // written.
        const float value = engine::Preferences::Current().GetFloat(setting->key, setting->usual);
        Part<ui::Slider>(setting->Path("Slider")).Set((value - setting->least) / setting->range);
        Show(*setting, value);
    }
    _eventIds = WrittenScenes();
    // A step of 0 keeps the index and only puts the first id on the label.
    TurnEvents(0);
}

void DebugPopup::Show(const Setting& setting, float value) {
    char text[32];
    // The precision comes from the setting: 0.5 for ROTATION_TIME, with two decimals, reads
    // "0.50sec".
    std::snprintf(text, sizeof text, "%.*f%s", setting.decimals, value, setting.unit);
    Text(setting.Path("ValueLabel"), text);
}

void DebugPopup::Store(const Setting& setting, float position) {
    // The exact reverse of the sum in OnStart, so the two must change together. For
    // MOVE_THRESHOLD, position 0.5 gives 0.5 * 0.1 + 0.02 = 0.07.
    const float value = position * setting.range + setting.least;
    Show(setting, value);
    // Written before UpdatePrefs, so that whatever it reads from the preferences is already the
    // new value.
    engine::Preferences::Current().SetFloat(setting.key, value);
    PlayerSettings::Instance().UpdatePrefs();
}

// Only the confirm button gets a callback, so a refusal changes nothing here. The callback is
// bound to this popup.
void DebugPopup::AskToReset(const std::string& what, void (DebugPopup::*reset)()) {
    Manager()->ShowAlertPopup({.message = "Do you really want to RESET your " + what + " data?",
                               .confirmStr = engine::Localized("YES"),
                               .cancelStr = engine::Localized("NO"),
                               .confirmCallback = engine::Bind(this, reset)});
}

void DebugPopup::OnResetCharacterData() { EgoPlayer::Instance().Reset(); }

void DebugPopup::OnClickHasteButton() {
    float& speed = GlobalConfiguration::Current().BaseTimeScale;
    // Goes round 1, 1.5, 2 and back to 1; a scale from elsewhere, such as 3, also returns to 1.
    // Comparing floats with == works because 1 and 1.5 are exact in binary. The reference writes
    // to the shared configuration, and the clock is then set to match.
    speed = speed == 1 ? 1.5f : speed == 1.5f ? 2 : 1;
    engine::Clock::Current().SetTimeScale(speed);
    Manager()->ShowMessage("Haste set timeScale=" + engine::NumberText(speed));
}

// The server learns of these gifts only when it is next told all of the player's values.
void DebugPopup::OnClickAddGold() { EgoPlayer::Instance().SetGold(EgoPlayer::Instance().Gold() + GIFT_OF_GOLD); }
void DebugPopup::OnClickAddCrystal() {
    EgoPlayer::Instance().SetCrystal(EgoPlayer::Instance().Crystal() + GIFT_OF_CRYSTALS);
}

// Changes the quest state first, so that the sync that follows is asked for after the step is
// done.
void DebugPopup::OnClickSkipQuest() {
    QuestManager& quests = EgoPlayer::Instance().Quest();
    quests.ClearCurrentMainQuest();
    quests.SendToSyncQuest();
}

void DebugPopup::TurnEvents(int step) {
    const int count = static_cast<int>(_eventIds.size());
    if (count == 0) return;
    // Adding count keeps the sum from going below zero when stepping left: with 5 ids, index 0 and
    // step -1 give (0 - 1 + 5) % 5 = 4. That holds for steps down to -count. The return above also
    // keeps the modulo from dividing by zero.
    _selectedEventIdIndex = (_selectedEventIdIndex + step + count) % count;
    Text("Background/EventButton/EventId", std::to_string(_eventIds[_selectedEventIdIndex]));
}

void DebugPopup::OnClickEventButton() {
    // With no ids the index, still 0, points at nothing, hence the check.
    if (!_eventIds.empty()) Execute("/playevent " + std::to_string(_eventIds[_selectedEventIdIndex]));
}

// The line is dropped when the manager has no console object. Otherwise the console applies its
// own test-build check, so callers here need none.
void DebugPopup::Execute(const std::string& line) {
    if (engine::Object* console = Manager()->ConsolePopup()) console->Get<ConsolePopup>()->ExecuteConsoleCommand(line);
}
