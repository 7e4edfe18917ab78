#pragma once

#include <string>

#include "engine/base/Enum.h"
#include "engine/base/Handler.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/Object.h"

namespace ui {

ENUM(TweenKind, int, Position, Scale, Rotation, Alpha, Color, Size)
ENUM(Curve, int, Even, In, Out, Both, Bounce)
ENUM(Style, int, Once, Loop, PingPong)

// Takes a value of its object from one end to the other: openings of popups, pulses, flights. It starts by itself when
// its object is first shown, unless `playing` is off.
class Tween final : public engine::Component {
public:
    static void Describe(engine::ClassInfo& as);

    TweenKind kind = TweenKind::Position;
    vec4 from{0}, to{0};  // alpha and scale need the first number only
    float seconds = 0.2f, delay = 0;
    Curve curve = Curve::Out;
    Style style = Style::Once;
    bool realTime = true;  // popups open at their own speed, however slow the game runs

    engine::Handlers<> finished;  // once for every play; may be changed, and its object destroyed, from inside

    void PlayForward() { Play(true); }
    void PlayBackward() { Play(false); }  // from where it stands
    void Play(bool forward);
    void ResetToBeginning();  // of the way that it goes: the far end when it was last played backward
    void Apply(float factor);

    void OnStart() override;
    void OnFrame() override;

private:
    void SetFrom(std::string text);
    void SetTo(std::string text);
    std::string _finish;
    float _factor = 0, _waited = 0;
    bool _forward = true, _playing = true;
};

}  // namespace ui
