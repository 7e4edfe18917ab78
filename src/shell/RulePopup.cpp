#include "shell/RulePopup.h"

#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(RulePopup);

void Raise(engine::Object* part, const ui::Panel& above, int steps, int orderSteps) {
    if (!part) return;
    auto* panel = part->Get<ui::Panel>();
    panel->SetDepth(above.Depth() + steps);
    panel->SetSortingOrder(above.SortingOrder() + orderSteps);
}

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
    const ui::Panel& panel = *Host().Get<ui::Panel>();
    Raise(Find("Background/ScrollView"), panel, 1, 1);
    Raise(Find("Background/ScrollBar"), panel, 2, 2);
    if (Find("Background/ScrollView")) Text("Background/ScrollView/Label", _options->message);
    if (ResourceUI* bar = ResourceBar()) bar->Hide();
}

void RulePopup::Close() {
    if (ResourceUI* bar = ResourceBar()) bar->Show();
    PopupBase::Close();
}

void RulePopup::Answer(const engine::Handler<void()>& callback) {
    callback();
    Close();
}
