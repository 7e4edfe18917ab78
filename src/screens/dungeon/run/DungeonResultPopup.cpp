/*
 * Shows how a boss run or an arena run has ended. Setting _run leads to Show, which picks the
 * captions by play mode and fills the labels by name; closing the sheet runs the finishCallback
 * that came with the result.
 */
#include "screens/dungeon/run/DungeonResultPopup.h"

#include "engine/files/Localization.h"

namespace {

REGISTER_COMPONENT(DungeonResultPopup);

// A place of 3 gives "3", while 0 or less gives "-".
std::string Rank(int place) { return place > 0 ? std::to_string(place) : "-"; }

}  // namespace

void DungeonResultPopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &DungeonResultPopup::OnClickConfirmButton);
}

void DungeonResultPopup::Show() {
    const auto& [mode, result] = *_run;
    const bool isBossRun = mode == StagePlayMode::BOSSRUN;
    const std::pair<const char*, std::string> texts[] = {
        {"TitleLabel", engine::Localized(isBossRun ? "BOSSRUN_RANKING" : "ARENA_RANKING")},
        {"FloorLabel", engine::Localized(isBossRun ? "CLEAR_FLOOR_NUMBER" : "WAVE_NUMBER")},
        {"FloorValue", std::to_string(result.reached)},
        {"ClearLabel", engine::Localized(isBossRun ? "CLEAR_BOSS_NUMBER" : "DEFEAT_BOSS_NUMBER")},
        {"ClearValue", std::to_string(result.defeated)},
        {"ScoreValue", std::to_string(result.score)},
        {"HighScoreValue", std::to_string(result.bestScore)},
        {"WeeklyRankingValue", Rank(result.weeklyRanking)},
        {"RankingValue", Rank(result.bestRanking)},
    };
    for (const auto& [label, text] : texts) Text("Background/" + std::string(label), text);
}

void DungeonResultPopup::Close() {
    // Once the sheet is closing, a further call ends here, so finishCallback is not run again.
    if (_closing) return;
    PopupBase::Close();
    // Without a setup _run is empty, and there is no callback to run.
    if (_run) _run->result.finishCallback();
}
