#pragma once

#include <memory>

#include "engine/base/Ref.h"
#include "engine/scene/Object.h"
#include "engine/sound/AudioClip.h"

namespace engine {

// Where a sound comes from. The clip plays to its end, or round and round; headless too, in game-independent time.
class AudioSource final : public Component {
public:
    static void Describe(ClassInfo& as);

    const std::shared_ptr<AudioClip>& Clip() const { return _clip; }
    void SetClip(std::shared_ptr<AudioClip> clip);
    float Volume() const { return _volume; }
    void SetVolume(float volume);
    bool Loop() const { return _loop; }
    void SetLoop(bool loop);

    void Play();
    void PlayOnce(std::shared_ptr<AudioClip> clip, float volume);  // beside what it plays already
    void Stop();
    bool IsPlaying() const;

    // How much the distance to the listener counts: 0 not at all, 1 fully.
    float spatial = 0;

    void OnDisable() override;

private:
    void LoadClip(std::string path);
    friend class Audio;

    std::shared_ptr<AudioClip> _clip;
    float _volume = 1;
    bool _loop = false;
    int _voice = 0;  // 0: silent
};

// Mixes all sources. Without a sound device they play all the same, unheard.
class Audio {
public:
    static Audio& Current();
    Audio();
    ~Audio();

    void SetListener(Object* listener) { _listener = listener; }
    void Update();  // once a frame: ends, distances

private:
    friend class AudioSource;
    struct Impl;
    std::unique_ptr<Impl> _impl;
    Ref<Object> _listener;
};

}  // namespace engine
