#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

class SceneManagerBase;

// One of the places that the game takes turns in: loading, login, world, town, stage. It is set up first, then switched
// on, and cleaned up before it is switched off.
class SceneBase : public engine::Component {
public:
    virtual void Setup(SceneManagerBase& manager, std::string setupJson);
    virtual void Cleanup() {}
    virtual bool FogEnabled() const { return _fogEnabled; }  // for screens that switch the fog off for a while
    virtual bool IsCalm() const { return true; }             // else reserved popups wait

    SceneManagerBase* Manager() const { return _manager; }
    void SetManager(SceneManagerBase* manager);

    void OnDestroy() override;

protected:
    engine::Ref<SceneManagerBase> _manager;
    std::string _setupJson;
    bool _fogEnabled = false;
};
