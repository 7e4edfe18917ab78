/*
 * Writes the client's version on the login screen and starts its music when the scene is switched
 * on. Cleanup removes the loading picture, if one is still under the UI root.
 */
#include "shell/Login.h"

#include "core/SoundManager.h"
#include "engine/ui/Label.h"
#include "shell/ClientVersion.h"
#include "shell/SceneManagerBase.h"

namespace {

const engine::Registered<Login> registered{"Login"};

constexpr const char* Theme = "BGM/Showroom";

}  // namespace

void Login::OnEnable() {
    Manager()->UIRoot()->Find("LoginUI(Clone)/InfoLabel")->Get<ui::Label>()->SetText(" Ver " + ClientVersion);
    SoundManager::Instance()->PlayBGM(Theme);
}

void Login::Cleanup() {
    if (engine::Object* picture = Manager()->UIRoot()->Find("loading2(Clone)")) picture->Destroy();
    SceneBase::Cleanup();
}
