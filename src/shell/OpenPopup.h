#pragma once

#include <string>
#include <utility>

#include "core/ResourceManager.h"
#include "shell/SceneManagerGame.h"

// Opens a screen the usual way: made from its template in Prefab/UI/Popup, set up with the arguments, and pushed over
// a dim layer that closes it. None when there is no such template.
//
//     OpenPopup<BlackMarketPopup>("BlackMarketPopup", marketId);
template <class Popup, class... Arguments>
Popup* OpenPopup(const std::string& name, Arguments&&... arguments) {
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    engine::Object* object = ResourceManager::Create("Prefab/UI/Popup/" + name, manager.UIRoot());
    if (!object) return nullptr;
    Popup* popup = object->Get<Popup>();
    popup->Setup(std::forward<Arguments>(arguments)...);
    manager.PushModal(object, {.fade = true});
    return popup;
}
