#pragma once

#include "engine/scene/Object.h"

class Unit;

// Shows a hero's model inside a popup: over an anchor, turned by a finger, hidden while something lies on the popup,
// and as large as the screen allows, however that is held. The popup keeps one, and calls Update in every frame.
class UIModelController {
public:
    void Setup(engine::Object* owner, Unit* target, engine::Object* modelPoint, float zoom = 1);
    void Close();
    void Update(bool isShow);  // whether the popup wants it to be seen now
    void UpdateModelPosition();

private:
    void PlayIdle();

    engine::Ref<engine::Object> _owner, _modelPoint;
    engine::Ref<Unit> _target;
    float _zoom = 1;
    float _mx = 0;  // where the finger was, in pixels
};
