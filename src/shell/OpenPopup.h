#pragma once

#include <string>
#include <utility>

#include "core/ResourceManager.h"
#include "shell/SceneManagerGame.h"

// Opens a screen: made from its template, set up with the arguments, and pushed. The name is that of a template in
// Prefab/UI/Popup, or a whole path. None when there is no such template, or while one of its category is open.
template <class Popup, class... Arguments>
Popup* OpenPopupWith(SceneManagerBase& manager, PopupOptions options, const std::string& name,
                     Arguments&&... arguments) {
    if (!manager.CanAddPopup(options.categoryId)) return nullptr;
    const std::string path = name.starts_with("Prefab/") ? name : "Prefab/UI/Popup/" + name;
    engine::Object* object = ResourceManager::Create(path, manager.UIRoot());
    if (!object) return nullptr;
    Popup* popup = object->Get<Popup>();
    if constexpr (sizeof...(arguments) > 0 || requires { popup->Setup(); })
        popup->Setup(std::forward<Arguments>(arguments)...);
    manager.PushModal(object, options);
    return popup;
}

// For what opens in the game alone, and in none of the tools.
template <class Popup, class... Arguments>
Popup* OpenPopupWith(PopupOptions options, const std::string& name, Arguments&&... arguments) {
    return OpenPopupWith<Popup>(*SceneManagerGame::Instance(), options, name, std::forward<Arguments>(arguments)...);
}

// The usual way, over a dim layer that closes it:
//
//     OpenPopup<BlackMarketPopup>("BlackMarketPopup", marketId);
template <class Popup, class... Arguments>
Popup* OpenPopup(const std::string& name, Arguments&&... arguments) {
    return OpenPopupWith<Popup>({.fade = true}, name, std::forward<Arguments>(arguments)...);
}
