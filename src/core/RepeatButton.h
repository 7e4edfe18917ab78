#pragma once

#include <string>

#include "engine/scene/Object.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Sprite.h"

// A button that acts again and again while it is held, in real time. A finger that slides onto it presses it, and one
// that slides off lets it go: so a thumb rolls over the direction pad.
class RepeatButton final : public engine::Component, public ui::Touchable {
public:
    static void Describe(engine::ClassInfo& as);

    float Interval = 0.25f;
    // Called by name with the number of actions since the press.
    engine::Ref<engine::Object> Target;
    std::string MethodName, ReleaseMethodName;

    void OnStart() override;
    void OnPress(bool pressed) override;
    bool IsRestedOn() const override { return true; }
    void OnFrame() override;
    void OnDisable() override;  // lets go: nobody would tell a hidden button of the finger

private:
    void TakeOver() const;
    void Act();
    void Release();

    bool _isPressed = false;
    double _nextClickTime = 0;
    engine::Ref<ui::Sprite> _sprite;
    Color _srcColor;
    int _count = 0;
};
