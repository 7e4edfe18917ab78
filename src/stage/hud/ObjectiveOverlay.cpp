/*
 * Writes and plays the banner that tells of a room's challenge. Show is the callback of the
 * deferred field that Setup fills, and it writes the texts from the room's state;
 * ShowObjectiveOverlay makes the banner visible and starts its tweens. When the tween on the
 * banner's own object has finished, the banner switches itself off.
 */
#include "stage/hud/ObjectiveOverlay.h"

#include "engine/files/Localization.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/Tween.h"
#include "shell/MessagePopup.h"
#include "shell/SceneManagerGame.h"
#include "stage/play/BlockClearState.h"

namespace {

REGISTER_COMPONENT(ObjectiveOverlay);

constexpr struct {
    const char *title, *line;
} NEWS[] = {
    // by BlockConditionState
    {"NEW_OBJECTIVE", "line_objective_00"},
    {"NEW_OBJECTIVE", "line_objective_00"},
    {"OBJECTIVE_COMPLETE", "line_objective_01"},
    {"OBJECTIVE_FAIL", "line_objective_00"},
};

}  // namespace

void ObjectiveOverlay::OnCreate() {
    if (auto* tween = Host().Get<ui::Tween>())
        tween->finished.Add(engine::Bind(this, [this] { Host().SetActive(false); }));
}

void ObjectiveOverlay::Show() {
    const BlockClearState* state = _clearState->get();
    if (!state) return;
    // The condition's value is the index, so the rows of NEWS must stay in the order of that enum:
    // 2 picks OBJECTIVE_COMPLETE with line_objective_01.
    const auto& news = NEWS[static_cast<int>(state->CurrentBlockCondition())];
    Part<ui::Label>("Background/TitleLabel").SetText(engine::Localized(news.title));
    Part<ui::Label>("Background/ObjectLabel").SetText(state->GetClearDescString());
    Part<ui::Sprite>("Background/Sprite").SetName(news.line);
}

void ObjectiveOverlay::ShowObjectiveOverlay() {
    // A note would lie over it.
    if (const engine::Object* root = SceneManagerGame::HasInstance() ? SceneManagerGame::Instance()->UIRoot() : nullptr)
        if (auto* note = root->Find<MessagePopup>("MessagePopup")) note->Close();
    Host().SetActive(true);
    for (ui::Tween* tween : Host().GetAllInChildren<ui::Tween>()) {
        tween->PlayForward();
        tween->ResetToBeginning();
    }
}
