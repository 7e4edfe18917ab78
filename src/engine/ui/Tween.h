#pragma once

#include <string>
#include <string_view>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

namespace ui {

ENUM(TweenKind, int, Position, Scale, Rotation, Alpha, Color, Size)
ENUM(Curve, int, Even, In, Out, Both, Bounce)
ENUM(Repeat, int, Once, Loop, PingPong)

// Takes a value of its object from one end to the other: openings of popups, pulses, flights. It plays as long as it is
// switched on and its object is shown, and switches itself off at the end. In a template it plays from the first time
// that its object is shown, unless it has playing="false".
class Tween final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    TweenKind kind = TweenKind::Position;
    // Places, sizes and scales need two numbers, alpha and the turn about the view axis one. In a template one number
    // stands for all, and "#rrggbb" for a colour.
    vec4 from{0}, to{0};
    float seconds = 0.2f, delay = 0;
    Curve curve = Curve::Out;
    Repeat repeat = Repeat::Once;
    bool realTime = true;  // popups open at their own speed, however slow the game runs

    engine::Handlers<> finished;  // once for every play; may be changed, and its object destroyed, from inside

    void PlayForward() { Play(true); }
    void PlayBackward() { Play(false); }  // from where it stands
    void Play(bool forward);
    void ResetToBeginning();   // of the way that it goes: the far end when it was last played backward
    void Apply(float factor);  // shows the value at this part of the way

    void OnEnable() override;
    void OnFrame() override;

private:
    void SetFrom(std::string_view text);
    void SetTo(std::string_view text);
    void Fade(float alpha);

    std::string _finish;
    float _factor = 0, _waited = 0;
    bool _forward = true;
};

}  // namespace ui
