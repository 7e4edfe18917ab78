/*
 * Puts up the wait as soon as the component is enabled, and takes everything down in End. Show and
 * Cover add what they create to _shown, which End goes through before it destroys the component
 * itself.
 */
#include "screens/ActionEffect.h"

#include "core/ResourceManager.h"
#include "core/SoundManager.h"
#include "engine/ui/Panel.h"
#include "shell/PopupBase.h"
#include "shell/SceneManagerGame.h"

void ActionEffect::OnEnable() { SceneManagerGame::Instance()->ShowWait(*this, false); }

void ActionEffect::Show(std::string_view name, const engine::Object& over) {
    const SceneManagerGame& manager = *SceneManagerGame::Instance();
    engine::Object* effect = ResourceManager::Create("Prefab/Effect/Fx_Ui/" + std::string(name), manager.UI3DRoot());
    if (!effect) return;
    // The template's own local position is kept as an offset from the converted place.
    effect->SetPosition(effect->LocalPosition() + manager.TransformUIToUI3D(over.Position()));
    effect->SetRotation(manager.UX3DCamera()->Host().Rotation());
    _shown.emplace_back(effect);
}

void ActionEffect::Cover(std::string_view name) {
    engine::Object* figure = ResourceManager::Create("Prefab/Spine/" + std::string(name), &Host());
    if (!figure) return;
    // One above the popup's depth, so the host must have a PopupBase.
    figure->Get<ui::Panel>()->SetSortingOrder(Host().Get<PopupBase>()->Depth() + 1);
    _shown.emplace_back(figure);
}

void ActionEffect::Play(std::string_view sound) {
    if (SoundManager* sounds = SoundManager::Instance()) sounds->PlaySound("Sound/UI/" + std::string(sound));
}

void ActionEffect::End() {
    // Destroying the component disables it, and OnDisable calls End again; only the first call
    // gets past this line.
    if (std::exchange(_ended, true)) return;
    for (const auto& effect : _shown)
        if (effect) effect->Destroy();
    Destroy();  // and with it the wait
}
