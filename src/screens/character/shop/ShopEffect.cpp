/*
 * Plays a prefab as a timed show in front of a popup and holds the player until it is over. Play
 * creates the object and starts Perform, which waits, sounds and cleans up. The hold is kept in
 * _holdsPlayer, so Release can run from both Perform and OnDisable and still let go once.
 */
#include "screens/character/shop/ShopEffect.h"

#include <utility>

#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "engine/ui/Panel.h"
#include "shell/SceneManagerGame.h"

namespace {
const engine::Registered<ShopEffect> registered{"ShopEffect"};
}

void ShopEffect::Describe(engine::ClassInfo& as) {
    as.Field("seconds", &ShopEffect::_seconds)
        .Field("sound", &ShopEffect::_sound)
        .Field("soundAt", &ShopEffect::_soundAt);
}

void ShopEffect::Play(std::string_view path, PopupBase& screen, engine::Handler<void()> finished) {
    engine::Object* show = ResourceManager::Create(path, &screen.Host());
    // Without a prefab there is nothing to wait for, so the caller goes on at once.
    if (!show) return finished();
    show->Get<ui::Panel>()->SetSortingOrder(screen.Depth() + 1);
    auto* effect = show->Get<ShopEffect>();
    effect->Run(effect->Perform(std::move(finished)));
}

engine::Routine ShopEffect::Perform(engine::Handler<void()> finished) {
    SceneManagerGame::Instance()->ShowWait(false);
    _holdsPlayer = true;
    if (_soundAt > 0) co_await engine::Seconds(_soundAt);
    SoundManager::Instance()->PlaySound(_sound);
    // The sound lies within the total: with _seconds 3 and _soundAt 1 it waits 1, then 2.
    co_await engine::Seconds(_seconds - _soundAt);
    Release();
    Host().Destroy();
    finished();
}

void ShopEffect::Release() {
    SceneManagerGame* manager = SceneManagerGame::Instance();
    if (std::exchange(_holdsPlayer, false) && manager) manager->HideWait();
}
