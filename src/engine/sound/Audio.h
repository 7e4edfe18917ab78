#pragma once

#include <memory>

#include "engine/base/Ref.h"
#include "engine/scene/Object.h"
#include "engine/sound/AudioClip.h"

namespace engine {

// Where a sound comes from. The clip plays to its end, or round and round, in real time: no time scale changes it. It
// falls silent when the source is switched off.
class AudioSource final : public Component {
public:
    static void Describe(ClassInfo& as);

    const std::shared_ptr<AudioClip>& Clip() const { return _clip; }
    void SetClip(std::shared_ptr<AudioClip> clip);
    float Volume() const { return _volume; }
    void SetVolume(float volume) { _volume = volume; }
    bool Loop() const { return _loop; }
    void SetLoop(bool loop);

    void Play();
    void PlayOnce(std::shared_ptr<AudioClip> clip, float volume);  // beside what it plays already
    void Stop();
    bool IsPlaying() const;  // the clip or a sound beside it

    // How much the distance to the listener counts: 0 not at all, 1 fully.
    float spatial = 0;

    void OnDisable() override { Stop(); }

private:
    void LoadClip(std::string path);
    void StopClip();

    std::shared_ptr<AudioClip> _clip;
    float _volume = 1;
    bool _loop = false;
};

// How loud a sound is so many units from the listener, from 1 down to 0.
float LoudnessOver(float distance);

// Keeps many sounds at once from being cut off: for a moment, all are softer.
class Limiter {
public:
    void Calm(std::vector<float>& mix);  // left and right in turn, of which up to 1 can be heard

private:
    float _peak = 0, _volume = 1;
};

// Mixes all sources. Without a window or a sound device they play all the same, unheard.
class Audio {
public:
    static Audio& Current();
    Audio();
    ~Audio();

    void SetListener(Object* listener) { _listener = listener; }
    void Update();  // once a frame: ends, volumes, distances

private:
    friend class AudioSource;
    struct Voice;
    struct Device;

    vec2 Gain(const AudioSource& source, float volume) const;
    void Start(AudioSource& source, std::shared_ptr<AudioClip> clip, float volume, bool once);
    template <class Work>
    void ForVoices(const AudioSource& source, const Work& work);  // those that are playing

    std::unique_ptr<Device> _device;
    Ref<Object> _listener;
};

}  // namespace engine
