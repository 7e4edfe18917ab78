/*
 * Keeps what a scene is set up with, its manager and a JSON text, for the derived scenes to use,
 * and logs its destruction.
 */
#include "shell/SceneBase.h"

#include "engine/base/Log.h"
#include "shell/SceneManagerBase.h"

REGISTER_COMPONENT(SceneBase);

void SceneBase::Setup(SceneManagerBase& manager, std::string setupJson) {
    _manager = &manager;
    _setupJson = std::move(setupJson);
}

void SceneBase::SetManager(SceneManagerBase* manager) { _manager = manager; }

void SceneBase::OnDestroy() { engine::log::Info(Host().Name() + " has been destroyed."); }
