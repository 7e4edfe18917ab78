/*
 * Composes the names of dungeon, section and floor, writes them on the labels and plays the banner
 * as a timed routine. Attach has to find the labels first, and Write has to fill them before
 * ShowTitleLabel, because the routine looks at the tip's text when it starts. How often a tip has
 * been picked is kept in the preferences and so outlasts the stage.
 */
#include "stage/hud/FloorBanner.h"

#include "core/EngineHelper.h"
#include "core/GlobalConfiguration.h"
#include "core/StringHelper.h"
#include "core/Well512.h"
#include "data/world/DungeonDescriptor.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Label.h"
#include "engine/ui/Tween.h"
#include "shell/SceneManagerBase.h"
#include "stage/StageInstance.h"

using engine::Localized;

namespace {

constexpr int PLAY_TIPS = 8, TIP_DRAWS = 10, TIP_SHOWS = 2;

void WriteOn(ui::Label* label, std::string_view text) {
    if (label) label->SetText(text);
}

// A part is switched on before its tween plays. Fading out leaves it switched on, so the caller
// has to hide it once the tween has had its time.
void Fade(engine::Object* part, bool in) {
    if (!part) return;
    if (in) part->SetActive(true);
    if (auto* tween = part->Get<ui::Tween>()) {
        tween->Play(in);
        tween->ResetToBeginning();
    }
}

}  // namespace

void FloorBanner::Attach(engine::Object& stageUI) {
    _entrance = stageUI.Find("Entrance");
    _dungeonLabel = stageUI.Find<ui::Label>("Entrance/DungeonLabel");
    _titleLabel = stageUI.Find<ui::Label>("Entrance/StageLabel");
    _placeLabel = stageUI.Find<ui::Label>("UIPanel-Common/Background/StageLabel");
    _tipLabel = stageUI.Find<ui::Label>("TipLabel");
}

void FloorBanner::Write() {
    WriteTitle();
    WritePlayTip();
    Show(_entrance, false);
}

void FloorBanner::WriteTitle() {
    const DungeonLevelDescriptor& level = *Floor().LevelDesc();
    // A level with no neighbours goes by the dungeon's name alone. Otherwise the section stands in
    // the title, in brackets, with the dungeon on a line of its own.
    const bool isAlone = !level._prevLevel && !level._nextLevel;
    const std::string dungeon = Localized(Floor().Desc()->_name);
    const std::string section = Localized("Section_name_" + std::to_string(level._descId));
    std::string title = isAlone ? dungeon : "[" + section + "]", place = isAlone ? dungeon : section;

    // A single floor needs no number. Floor 2 of 5 gives "[section] 2/5" in the banner and
    // "section 2/5" in the lasting line.
    if (const int count = level.FloorCount(); count > 1) {
        static constexpr const char* passages[] = {"HARD_DIFFICULTY", "NIGHTMARE_DIFFICULTY", "HELL_DIFFICULTY"};
        const int passage = Floor().FloorDesc()->_passageLevel, number = level.GetFloorNumber(Floor().FloorDesc());
        std::string floor = std::to_string(number) + "/" + std::to_string(count);
        if (Floor().Mode() == StagePlayMode::BOSSRUN) {
            const bool isEnglish = GlobalConfiguration::GetLocalization() == "English";
            floor = StringHelper::Replace(Localized("FLOOR"), "@number",
                                          isEnglish ? EngineHelper::AddOrdinal(number) : std::to_string(number));
        }
        // Level 0 is an ordinary floor. Levels 1 to 3 pick a word from the table for the banner
        // only, and a higher one adds nothing.
        if (passage == 0)
            title += " " + floor, place += " " + floor;
        else if (passage <= static_cast<int>(std::size(passages)))
            title += " " + Localized(passages[passage - 1]);
    }
    WriteOn(_dungeonLabel, isAlone ? "" : dungeon);
    WriteOn(_titleLabel, title);
    WriteOn(_placeLabel, place);
    if (_placeLabel) _placeLabel->Host().SetActive(isAlone || Floor().IsDungeon());
}

// On the first floor of a dungeon, one that this player hasn't seen too often. Elsewhere their advice is of no use.
void FloorBanner::WritePlayTip() {
    // Cleared before the early return, or the tip of an earlier floor would stay on later ones.
    if (_tipLabel) _tipLabel->SetKey("");
    WriteOn(_tipLabel, "");
    if (!Floor().IsDungeon() || Floor().LevelDesc()->GetFloorNumber(Floor().FloorDesc()) != 1) return;
    engine::Preferences& stored = engine::Preferences::Current();
    // Draws may repeat, so ten of them can all hit tips that were picked twice already. The label
    // then stays empty, and the loop ends even when no tip is left.
    for (int draw = 0; draw < TIP_DRAWS; ++draw) {
        const std::string key = "PLAY_TIP_" + std::to_string(Well512::Next(PLAY_TIPS) + 1);
        const int shown = stored.GetInt(key);
        if (shown >= TIP_SHOWS) continue;
        if (_tipLabel) _tipLabel->SetKey(key);
        stored.SetInt(key, shown + 1);
        return;
    }
}

// The handler is taken by value because the routine lives on after the call that started it.
engine::Routine FloorBanner::FadeInAndOut(engine::Handler<void()> afterwards) {
    const bool hasTip = _tipLabel && !_tipLabel->Text().empty();
    const engine::Ref<engine::Object> tip = hasTip ? &_tipLabel->Host() : nullptr;
    co_await engine::Seconds(0.5f);
    while (Manager() && Manager()->PopupCount() > 0) co_await engine::NextFrame();  // to arrive may have done a quest
    // From here the banner begins to fade at 4 seconds and is hidden at 6. The tip comes at 2,
    // begins to fade at 11 and is hidden at 12. The waits are the same without a tip, so the
    // handler runs equally late.
    Fade(_entrance, true);
    co_await engine::Seconds(2);
    Fade(tip, true);
    co_await engine::Seconds(2);
    Fade(_entrance, false);
    co_await engine::Seconds(2);
    Show(_entrance, false);
    co_await engine::Seconds(5);
    Fade(tip, false);
    co_await engine::Seconds(1);
    Show(tip, false);
    afterwards();
}
