/*
 * Shows a text with one or two answers and keeps the resource bar hidden meanwhile. Show hides the
 * bar and Close brings it back; an answer runs its callback and then closes.
 */
#include "shell/RulePopup.h"

#include "engine/ui/Label.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(RulePopup);

// None outside the game, where the popup works without the bar.
ResourceUI* ResourceBar() {
    return SceneManagerGame::HasInstance() ? SceneManagerGame::Instance()->ResourceOverlay() : nullptr;
}

}  // namespace

void RulePopup::Describe(engine::ClassInfo& as) {
    PopupBase::Describe(as);
    as.Method("OnClickConfirmButton", &RulePopup::OnClickConfirmButton);
    as.Method("OnClickCancelButton", &RulePopup::OnClickCancelButton);
}

void RulePopup::Show() {
    Text("Background/TitleLabel", _options->title);
    ShowAnswers(_options->confirmStr, _options->cancelStr);
    if (Find("Background/ScrollView")) Text("Background/ScrollView/Label", _options->message);
    if (ResourceUI* bar = ResourceBar()) bar->Hide();
}

void RulePopup::Close() {
    if (ResourceUI* bar = ResourceBar()) bar->Show();
    PopupBase::Close();
}

void RulePopup::Answer(const engine::Handler<void()>& callback) {
    // The callback belongs to this popup's options, so it runs before the closing can end the
    // popup's life.
    callback();
    Close();
}
