#pragma once

#include <memory>

#include "engine/base/Handler.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Object.h"
#include "engine/scene/Roster.h"

namespace engine {

// Covers the whole screen along the shades of a mask texture: its dark parts first. After a fade-out it stays covered.
class ScreenFade final : public Enlisted<ScreenFade> {
public:
    static void Describe(ClassInfo& as);

    void SetMask(std::shared_ptr<Texture> mask) { _mask = std::move(mask); }
    const std::shared_ptr<Texture>& Mask() const { return _mask; }
    void SetFinished(Handler<void()> handler) { _finished = std::move(handler); }  // called after every play
    void FadeOut(float seconds) { Play(seconds, 1); }
    void FadeIn(float seconds) { Play(seconds, 0); }
    float Cover() const { return _cover; }  // 0 nothing, 1 everything

    void OnFrame() override;

private:
    void LoadMask(std::string path);
    void Play(float seconds, float to);

    std::shared_ptr<Texture> _mask;
    Handler<void()> _finished;
    float _cover = 0, _to = 0, _left = 0;
    bool _playing = false;
};

// Shakes the camera that it is on: the picture only, never the place that the game reads. Panels stand still.
class CameraShake final : public Component {
public:
    static void Describe(ClassInfo& as);

    struct Shake {
        int count = 2;
        vec3 position{1};       // largest offsets, in world units
        vec3 rotation{1};       // largest turns, in degrees
        float distance = 0.1f;  // scales the offsets
        float speed = 50;       // degrees of the swing per hundredth of a second
        float decay = 0.2f;     // how much of the swing is lost by the end
        bool scaledTime = true;
        Handler<void()> finished;
    };
    void Play(Shake shake);

    vec3 Offset() const { return _offset; }
    vec3 Turn() const { return _turn; }

    void OnFrame() override;

private:
    struct Swinging {
        Shake shake;
        float swing = 0;  // degrees gone; a full turn is one shake
    };
    std::vector<Swinging> _shakes;
    vec3 _offset{0}, _turn{0};
};

}  // namespace engine
