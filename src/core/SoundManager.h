#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/Singleton.h"
#include "engine/base/Enum.h"
#include "engine/sound/Audio.h"

// Plays every sound and the music, at the volumes that the player has set. Sounds share a pool of sources, children of
// the manager's object; the music has the source on the object itself. Paths are those of resources: "Sound/UI/Sell".
class SoundManager final : public MonoSingleton<SoundManager> {
public:
    MEMBER_ENUM(BGMStates, int, IDLE = 0, FADE_IN = 1, PLAYING = 2, FADE_OUT = 3, FADE_OUT_FOR_NEXT = 4)
    using Clip = std::shared_ptr<engine::AudioClip>;

    // Each gives the source that plays it, or none: no such sound, muted, too far away, started twice in this frame
    // already, or too many sounds at once.
    engine::AudioSource* PlaySound(std::string_view path, float volume = 1, bool loop = false);
    engine::AudioSource* PlaySound(std::string_view path, vec3 position, float volume = 1, bool loop = false);
    engine::AudioSource* PlaySound(const Clip& clip, float volume = 1, bool loop = false);
    engine::AudioSource* PlaySound(const Clip& clip, vec3 position, float volume = 1, bool loop = false);
    // Once, on a source of the caller's own, whatever else plays.
    void PlaySound(const Clip& clip, engine::AudioSource* source, float volume = 1);

    // Sounds with a position are heard up to this distance from the listener; 0, or no listener: from everywhere.
    float MaxDistance() const { return _maxDistance; }
    void SetMaxDistance(float distance) { _maxDistance = distance; }
    engine::Object* ListenerObj() const { return _listenerObj; }
    void SetListenerObj(engine::Object* listener);

    // Music fades out before the next one starts. The piece that plays already goes on as it is; an empty path means
    // the last one, for when the music was off.
    void PlayBGM(std::string path, bool loop = true);
    void StopBGM();
    void SetBGMVolume(float volume);  // at once, while the player moves the slider
    const std::string& CurrentBGM() const { return _currentBGM; }
    BGMStates CurrentBGMState() const { return _bgmState; }

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    static constexpr int MIN_SOUND_BUFFER = 8, MAX_SOUND_BUFFER = 32;
    static constexpr int PLAY_NUMBER_OVERLAPPED_SOUND = 2;

    engine::AudioSource* Play(const Clip& clip, const vec3* position, float volume, bool loop);
    bool IsAudible(vec3 position) const;
    engine::AudioSource* AddSoundBuffer();
    engine::AudioSource* GetUsableSoundBuffer() const;
    void StartBGM();

    std::vector<engine::Ref<engine::AudioSource>> _soundBuffers;
    std::unordered_map<const engine::AudioClip*, int> _playDict;  // starts in this frame
    float _maxDistance = 0;
    engine::Ref<engine::Object> _listenerObj;

    engine::Ref<engine::AudioSource> _music;
    std::string _currentBGM;
    bool _currentBGMLoop = true;
    BGMStates _bgmState = BGMStates::IDLE;
};
