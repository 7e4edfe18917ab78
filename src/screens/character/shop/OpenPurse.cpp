#include "screens/character/shop/OpenPurse.h"

#include "shell/ResourceUI.h"
#include "shell/SceneManagerGame.h"

namespace {

REGISTER_COMPONENT(OpenPurse);

engine::Object* BarInDungeon() {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (!manager || !manager->IsIn(SceneManagerGame::States::Stage)) return nullptr;
    return manager->ResourceOverlay() ? &manager->ResourceOverlay()->Host() : nullptr;
}

}  // namespace

// Every frame: a shop that has made way for this one puts the bar away only afterwards.
void OpenPurse::OnFrame() {
    engine::Object* bar = BarInDungeon();
    if (!bar || bar->Active()) return;
    bar->SetActive(true);
    _opened = true;
}

void OpenPurse::OnDisable() {
    if (engine::Object* bar = _opened ? BarInDungeon() : nullptr) bar->SetActive(false);
}
