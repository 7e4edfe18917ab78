#pragma once

#include "engine/draw/Camera.h"
#include "engine/scene/Object.h"

// Keeps a widget above something in the world. When that is gone, the widget stays where it was seen last.
class UIFollowTarget final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    engine::Ref<engine::Object> target;
    engine::Ref<engine::Camera> gameCamera, uiCamera;  // unset: those that draw the target and the widget
    bool disableIfInvisible = true;                    // hides it while the target is out of the picture
    float yOffset = 0;                                 // above the target, in the world
    vec2 offset{0};                                    // from there, on the screen
    Rect roof;                                         // on its panel: it stays below that. Empty: there is none
    float linger = 10;                                 // seconds that it stays when the target has left

    vec2 PlaceOf(vec3 world) const;  // where that is seen, in the units of the widget's parent
    void Destroy();                  // forgets the target, and goes when what it shows has been read

    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Show(bool visible);
    engine::Routine DestroyLater();

    bool _isVisible = false, _isLeaving = false;
    vec3 _targetPos{0};
};
