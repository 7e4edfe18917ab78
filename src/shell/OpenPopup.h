#pragma once

#include <string>
#include <utility>

#include "core/ResourceManager.h"
#include "shell/SceneManagerGame.h"

// Opens a screen: made from its template in Prefab/UI/Popup, set up with the arguments, and pushed. None when there is
// no such template.
template <class Popup, class... Arguments>
Popup* OpenPopupWith(PopupOptions options, const std::string& name, Arguments&&... arguments) {
    SceneManagerGame& manager = *SceneManagerGame::Instance();
    engine::Object* object = ResourceManager::Create("Prefab/UI/Popup/" + name, manager.UIRoot());
    if (!object) return nullptr;
    Popup* popup = object->Get<Popup>();
    popup->Setup(std::forward<Arguments>(arguments)...);
    manager.PushModal(object, options);
    return popup;
}

// The usual way, over a dim layer that closes it:
//
//     OpenPopup<BlackMarketPopup>("BlackMarketPopup", marketId);
template <class Popup, class... Arguments>
Popup* OpenPopup(const std::string& name, Arguments&&... arguments) {
    return OpenPopupWith<Popup>({.fade = true}, name, std::forward<Arguments>(arguments)...);
}
