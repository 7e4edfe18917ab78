#include "screens/character/hud/CharacterPopup.h"

#include "account/EgoPlayer.h"
#include "shell/SceneManagerGame.h"

CharacterPopup* CharacterPopup::Shared() {
    const engine::Object* screen = SceneManagerGame::Instance()->CharacterPopup();
    return screen ? screen->Get<CharacterPopup>() : nullptr;
}

CharacterPopup* CharacterPopup::Open(bool stageMode, bool skipTweening) {
    CharacterPopup* screen = Shared();
    if (!screen) return nullptr;
    screen->Setup(EgoPlayer::Instance().Current(), stageMode);
    SceneManagerGame::Instance()->PushModal(&screen->Host(), {.fade = true, .skipTweening = skipTweening});
    return screen;
}

void CharacterPopup::Setup(Character*, bool) {}
