#include "screens/character/shop/OpenPurse.h"

#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"
#include "stage/Stage.h"
#include "stage/StageInstance.h"
#include "stage/hud/StageHud.h"

namespace {

REGISTER_COMPONENT(OpenPurse);

engine::Object* BarInDungeon() {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (!manager || !manager->IsIn(SceneManagerGame::States::Stage)) return nullptr;
    return manager->ResourceOverlay() ? &manager->ResourceOverlay()->Host() : nullptr;
}

// It lies where the hero's life is told.
void ShowBar(engine::Object& bar, bool show) {
    bar.SetActive(show);
    const auto* stage = dynamic_cast<const Stage*>(SceneManagerGame::Instance()->CurrentScene());
    if (const StageInstance* floor = stage ? stage->CurrentStageInstance() : nullptr) floor->Hud().ShowLife(!show);
}

}  // namespace

// Every frame: a shop that has made way for this one puts the bar away only afterwards.
void OpenPurse::OnFrame() {
    engine::Object* bar = BarInDungeon();
    if (!bar || bar->Active()) return;
    ShowBar(*bar, true);
    _opened = true;
}

void OpenPurse::OnDisable() {
    if (engine::Object* bar = _opened ? BarInDungeon() : nullptr) ShowBar(*bar, false);
}
