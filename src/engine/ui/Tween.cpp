/*
 * Moves one value of an object between two ends, a little in every frame. OnFrame turns the time
 * passed into a step of _factor, the part of the way from 0 to 1, and Apply bends that by the
 * curve, mixes the ends and sets the result on the object or its widget. Playing backward lets
 * _factor fall instead of swapping the ends. Play keeps _factor, so a tween that has run to its
 * end needs ResetToBeginning to be seen again.
 */
#include "engine/ui/Tween.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Report.h"
#include "engine/ui/Widget.h"

namespace ui {

REGISTER_COMPONENT(Tween);

namespace {

vec4 ParseEnd(std::string_view text) {
    if (text.starts_with('#')) {
        const auto color = engine::ParseValue<Color>(text);
        return {color.r, color.g, color.b, color.a};
    }
    vec4 value(0);
    const int count = engine::ReadNumbers(text, &value.x, 4);
    if (count < 1) engine::BadValue(text, "one to four numbers, or a colour as #rrggbb");
    // A single number fills all four places, so "0.5" scales both ways alike; with "10 20" the
    // last two stay 0.
    return count == 1 ? vec4(value.x) : value;
}

float Bend(Curve curve, float t) {
    const float rest = 1 - t;
    switch (curve) {
        case Curve::In:
            return t * t;
        case Curve::Out:
            return 1 - rest * rest;
        case Curve::Both:
            return t * t * (3 - 2 * t);
        case Curve::Bounce:
            // Halfway this gives 1.0875, so Apply mixes beyond the far end before it settles
            // there.
            return 1 - rest * rest * (2.7f * rest - 1.7f);  // a little too far, and back
        default:
            return t;
    }
}

}  // namespace

void Tween::Describe(engine::ClassInfo& as) {
    as.Field("kind", &Tween::kind).Field("from", &Tween::SetFrom).Field("to", &Tween::SetTo);
    as.Field("seconds", &Tween::seconds).Field("delay", &Tween::delay).Field("curve", &Tween::curve);
    as.Field("repeat", &Tween::repeat).Field("realTime", &Tween::realTime);
    as.Field("playing", &Tween::SetEnabled).Field("finish", &Tween::_finish);
    as.Inline("tween");
}

void Tween::SetFrom(std::string_view text) { from = ParseEnd(text); }
void Tween::SetTo(std::string_view text) { to = ParseEnd(text); }

void Tween::Play(bool forward) {
    _forward = forward;
    _waited = 0;
    SetEnabled(true);
}

void Tween::ResetToBeginning() {
    // This goes by the direction of the last Play, so when turning round call Play first.
    _factor = _forward ? 0 : 1;
    _waited = 0;
    Apply(_factor);
}

// The first picture shows the start already. One that code has just added has no way to go yet.
void Tween::OnEnable() {
    if (from != to) Apply(_factor);
}

void Tween::OnFrame() {
    const engine::Clock& clock = engine::Clock::Current();
    // After a long load the opening is still seen from its start.
    float passed = std::min(realTime ? clock.RealDelta() : clock.Delta(), 0.05f);
    if (_waited < delay) {
        _waited += passed;
        if (_waited < delay) return;
        // Only what is left after the delay counts: with a delay of 0.1 and frames of 0.04, the
        // third one moves on by 0.02. _waited then stays at or above the delay, so further rounds
        // of a loop don't wait again.
        passed = _waited - delay;
    }
    // Without a duration the first step goes the whole way.
    const float part = seconds > 0 ? passed / seconds : 1;
    _factor += _forward ? part : -part;
    const bool over = _forward ? _factor >= 1 : _factor <= 0;
    if (over && repeat == Repeat::Loop) {
        // Keeps what went beyond the end, so that loops run evenly: 1.1 becomes 0.1 and, backward,
        // -0.1 becomes 0.9.
        _factor -= std::floor(_factor);
    } else if (over) {
        // Stops exactly at the end, so that the last picture shows the full value and a way back
        // starts from there.
        _factor = _forward ? 1 : 0;
        if (repeat == Repeat::PingPong) _forward = !_forward;
    }
    Apply(_factor);
    if (!over || repeat != Repeat::Once) return;
    SetEnabled(false);  // first: whoever hears of the end may play it again
    Report(*this, finished, _finish, &Host());
}

void Tween::Apply(float factor) {
    const vec4 value = glm::mix(from, to, Bend(curve, factor));
    engine::Object& host = Host();
    auto* widget = host.Get<Widget>();
    switch (kind) {
        case TweenKind::Position:
            host.SetLocalPosition({value.x, value.y, host.LocalPosition().z});
            break;
        case TweenKind::Scale: {
            // Never quite flat: places below it couldn't be worked out.
            const vec2 scale = glm::max(vec2(value), vec2(0.001f));
            host.SetLocalScale({scale.x, scale.y, 1});
            break;
        }
        case TweenKind::Rotation:
            host.SetLocalAngles({0, 0, value.x});
            break;
        case TweenKind::Alpha:
            Fade(value.x);
            break;
        case TweenKind::Color:
            if (widget) widget->SetColor({value.r, value.g, value.b, value.a});
            break;
        case TweenKind::Size:
            if (widget) widget->SetSize(value);
            break;
    }
}

// The panel on the object, or else its widget and all that lies on it.
void Tween::Fade(float alpha) {
    if (auto* panel = Host().Get<Panel>()) {
        panel->alpha = alpha;
        return;
    }
    for (Widget* widget : Host().GetAllInChildren<Widget>()) {
        // Widgets further down get the fade in their tint, which leaves the alpha of their own
        // colours as it was.
        if (&widget->Host() == &Host())
            widget->SetAlpha(alpha);
        else
            widget->tint.a = alpha;
    }
}

}  // namespace ui
