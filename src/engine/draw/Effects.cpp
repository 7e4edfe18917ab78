/*
 * Moves two effects on by one step per frame: a cover over the screen and the swing of a camera.
 * Neither draws; they keep numbers, Cover, Offset and Turn, for others to read. Play starts an
 * effect, OnFrame advances it, and its handler is called at the end.
 */
#include "engine/draw/Effects.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"

namespace engine {

REGISTER_COMPONENT(ScreenFade);
REGISTER_COMPONENT(CameraShake);

void ScreenFade::Describe(ClassInfo& as) {
    as.Field("mask", &ScreenFade::LoadMask);
    as.Element("fade");
}

void ScreenFade::LoadMask(std::string path) {
    _mask = Resources::Current().Load<Texture>(path);
    if (!_mask) log::Warning("no texture \"" + path + "\" to fade along");
}

void ScreenFade::Play(float seconds, float to) {
    if (to == 0 && !_playing) _cover = 1;  // what fades in was hidden before
    _to = to;
    _left = seconds;
    _playing = true;
}

void ScreenFade::OnFrame() {
    if (!_playing) return;
    // Real time: the screen comes back even while the game holds its breath.
    const float passed = Clock::Current().RealDelta();
    // Each step takes its share of what remains, which makes the fade even: with 1 second left,
    // two steps of 0.25 give 0.25 and then 0.5. A length of 0 goes straight to the end and never
    // divides.
    _cover = passed < _left ? _cover + (_to - _cover) * passed / _left : _to;
    _left -= passed;
    if (_left > 0) return;
    // Cleared before the call, so that the handler can start the next fade.
    _playing = false;
    _finished();
}

void CameraShake::Describe(ClassInfo& as) { as.Inline("shake"); }

void CameraShake::Play(Shake shake) { _shakes.push_back({std::move(shake)}); }

void CameraShake::OnFrame() {
    if (_shakes.empty()) return;
    _offset = _turn = vec3(0);
    const Clock& clock = Clock::Current();
    for (Swinging& running : _shakes) {
        const Shake& shake = running.shake;
        // At speed 50 that is 5000 degrees a second, so two shakes of 360 degrees last 0.144
        // seconds.
        running.swing += shake.speed * 100 * (shake.scaledTime ? clock.Delta() : clock.RealDelta());
        const float gone = running.swing / (360.f * static_cast<float>(std::max(shake.count, 1)));
        if (gone >= 1) continue;
        // Whole swings on every axis, so that the picture starts and ends where it was.
        const float angle = glm::radians(running.swing);
        const vec3 swing = vec3(std::sin(angle), std::sin(angle * 2), std::sin(angle)) * (1 - shake.decay * gone);
        _offset += swing * shake.position * shake.distance;
        _turn += swing * shake.rotation;
    }
    for (std::size_t i = 0; i < _shakes.size();) {
        if (_shakes[i].swing < 360.f * static_cast<float>(std::max(_shakes[i].shake.count, 1))) {
            ++i;
            continue;
        }
        // The handler is moved out because erasing destroys its shake. It may call Play, which the
        // index survives.
        const Handler<void()> finished = std::move(_shakes[i].shake.finished);
        _shakes.erase(_shakes.begin() + static_cast<std::ptrdiff_t>(i));
        finished();
    }
}

}  // namespace engine
