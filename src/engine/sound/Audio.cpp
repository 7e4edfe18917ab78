/*
 * Keeps a list of voices, one for each sound started, and adds them up in the stereo buffer that
 * SDL_mixer asks for. Sources start, stop and loop their voices from the game's side;
 * Audio::Update turns volumes and distances into target gains and drops finished voices;
 * Device::Fill, called by the mixer, glides towards those targets while mixing. Both sides share
 * the voices, so they touch them only under the device's mutex. Whether a voice counts as playing
 * follows from clock and flags, not from how far the mixer has come.
 */
#include "engine/sound/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cmath>
#include <mutex>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/files/Resources.h"

namespace engine {

namespace {

REGISTER_COMPONENT(AudioSource);

// LoudnessOver gives 1 / (1 + 1) = 0.5 here, and 1 / 17, about 0.06, at twice the distance.
constexpr float halfLoudAt = 55;  // units from the listener
constexpr float bothEars = 6;     // up to here, a sound comes from no side
constexpr float sideways = 0.6f;  // how far a sound may move to one ear

double Now() { return Clock::Current().RealNow(); }

}  // namespace

// A clip that is being played. Whether it has ended is told by the game's clock, with a sound device or without.
struct Audio::Voice {
    Ref<AudioSource> source;
    std::shared_ptr<const AudioClip> clip;
    float volume;
    bool once;  // beside the clip of its source
    bool loop;
    double start, end;
    bool stopped = false;

    // What the device has of it.
    vec2 gain, target;  // left and right
    std::shared_future<AudioClip::Samples> made;
    std::size_t at = 0;
    bool played = false;

    bool Playing() const { return !stopped && (loop || Now() < end - 1e-4); }
    void SetLoop(bool on) {
        const double length = clip->Seconds();
        // While looping, `end` is ignored and may be long past, so it is set anew to the end of
        // the current round: with a length of 4 s, 10 s after the start, 2 s of the round are over
        // and 2 s remain.
        if (loop && !on) end = Now() + length - std::fmod(Now() - start, length);
        loop = on;
    }
    void Mix(std::vector<float>& out);
};

struct Audio::Device {
    std::mutex mutex;  // samples are asked for on a thread of their own
    std::vector<Voice> voices;
    std::vector<float> mix;
    Limiter limiter;
    bool heard = false;

    Device();
    ~Device();
    void Fill(std::int16_t* out, std::size_t count);
};

Audio::Device::Device() {
    if (Runtime::Current().Settings().mode != Runtime::Mode::Window) return;
    heard = Mix_OpenAudioDevice(AudioClip::Rate, AUDIO_S16SYS, 2, 1024, nullptr, 0) == 0;
    if (!heard) {
        log::Warning(std::string("no sound: ") + Mix_GetError());
        return;
    }
    const auto fill = [](void* self, Uint8* out, int bytes) {
        static_cast<Device*>(self)->Fill(reinterpret_cast<std::int16_t*>(out), bytes / sizeof(std::int16_t));
    };
    // The mixer keeps this pointer, so the Device must stay where it is until the hook is removed.
    Mix_HookMusic(fill, this);
}

Audio::Device::~Device() {
    if (!heard) return;
    // Unhooked first, so that Fill can't run on members that are being destroyed.
    Mix_HookMusic(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Audio::Device::Fill(std::int16_t* out, std::size_t count) {
    const std::lock_guard lock(mutex);
    mix.assign(count, 0);
    for (Voice& voice : voices) voice.Mix(mix);
    limiter.Calm(mix);
    // Calm has brought every sample within -1 to 1, so the product fits 16 bits.
    for (std::size_t i = 0; i < count; ++i) out[i] = static_cast<std::int16_t>(mix[i] * 32767);
}

void Limiter::Calm(std::vector<float>& mix) {
    constexpr float free = 0.7f, memory = 0.9999f;  // half of a peak is forgotten within 0.16 s
    constexpr float haste = 0.1f;
    for (std::size_t i = 0; i + 1 < mix.size(); i += 2) {
        _peak = std::max({std::abs(mix[i]), std::abs(mix[i + 1]), _peak * memory});
        // Aims at the volume that brings the peak down to `free`: a peak of 1.4 leads to 0.5, one
        // below 0.7 to 1. Each pair of samples closes a tenth of the gap.
        _volume += (free / std::max(_peak, free) - _volume) * haste;
        // What comes before the volume has sunk is squeezed together.
        for (float* sample : {&mix[i], &mix[i + 1]}) {
            const float loud = std::abs(*sample) * _volume;
            // Up to 0.7 a sample stays as it is; above, it nears 1 without passing it: 1.0 becomes
            // 0.7 + 0.3 * tanh(1), about 0.93.
            const float level = loud < free ? loud : free + (1 - free) * std::tanh((loud - free) / (1 - free));
            *sample = std::copysign(level, *sample);
        }
    }
}

void Audio::Voice::Mix(std::vector<float>& out) {
    if (played) return;
    // Asks without waiting, since the device needs its buffer in time. Until the samples are there
    // the voice is silent and `at` stays 0, so it starts late but from its beginning. If stopped
    // before that, it is done at once.
    if (made.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        played = stopped;
        return;
    }
    const AudioClip::Samples& samples = made.get();
    for (std::size_t i = 0; i + 1 < out.size(); i += 2) {
        if (at + 1 >= samples.size()) {
            // A clip without a full pair ends even when looped, as going back to 0 would read past
            // its end.
            played = !loop || samples.size() < 2;
            if (played) return;
            at = 0;
        }
        gain += (target - gain) / 300.f;  // a jump would click
        out[i] += gain.x * static_cast<float>(samples[at]) / 32768;
        out[i + 1] += gain.y * static_cast<float>(samples[at + 1]) / 32768;
        at += 2;
    }
    // A stopped voice is mixed on until it has faded; from a gain of 1 that takes some 2800 pairs,
    // about 0.06 s.
    played = stopped && std::max(gain.x, gain.y) < 1e-4f;
}

Audio& Audio::Current() { return Runtime::Current().Single<Audio>(); }
Audio::Audio() : _device(std::make_unique<Device>()) {}
Audio::~Audio() = default;

// Within reach it hardly matters how far away a sound is; beyond, it soon fades.
float LoudnessOver(float distance) { return 1 / (1 + std::pow(distance / halfLoudAt, 4.f)); }

// How loud a voice is in the left and the right ear.
vec2 Audio::Gain(const AudioSource& source, float volume) const {
    float side = 0;
    if (_listener && source.spatial > 0) {
        const vec3 way = source.Host().Position() - _listener->Position();
        const float distance = glm::length(way);
        volume *= glm::mix(1.f, LoudnessOver(distance), source.spatial);
        side = glm::dot(_listener->Right(), Normalized(way)) * std::min(distance / bothEars, 1.f) * sideways *
               source.spatial;
    }
    // The squares of both gains add up to the same sum wherever the sound is. For a fully spatial
    // source 3 units to the right, side is 0.5 * 0.6 = 0.3, which gives about 0.84 left and 1.14
    // right.
    return source.Volume() * volume * vec2(std::sqrt(1 - side), std::sqrt(1 + side));
}

void Audio::Start(AudioSource& source, std::shared_ptr<AudioClip> clip, float volume, bool once) {
    const vec2 gain = Gain(source, volume);
    const double end = Now() + clip->Seconds();
    // Without a device nobody reads the samples, so a clip that is made on demand isn't made for
    // this.
    const auto made = _device->heard ? clip->Made() : std::shared_future<AudioClip::Samples>();
    const std::lock_guard lock(_device->mutex);
    _device->voices.push_back(
        {&source, std::move(clip), volume, once, !once && source.Loop(), Now(), end, false, gain, gain, made});
}

template <class Work>
void Audio::ForVoices(const AudioSource& source, const Work& work) {
    // The lock is held while `work` runs: it must not call Start or ForVoices, which would lock
    // the same mutex again.
    const std::lock_guard lock(_device->mutex);
    for (Voice& voice : _device->voices)
        if (voice.source == &source && voice.Playing()) work(voice);
}

void Audio::Update() {
    const std::lock_guard lock(_device->mutex);
    for (Voice& voice : _device->voices) voice.stopped |= voice.loop && !voice.source;  // nobody else will stop it
    // With a device, a voice must also be mixed to its end, or a fade or a late start would be cut
    // off. Without one, the clock alone decides.
    std::erase_if(_device->voices,
                  [&](const Voice& voice) { return !voice.Playing() && (voice.played || !_device->heard); });
    // A voice that plays once and has lost its source keeps its last target.
    for (Voice& voice : _device->voices) {
        if (voice.stopped)
            voice.target = vec2(0);
        else if (voice.source)
            voice.target = Gain(*voice.source, voice.volume);
    }
}

void AudioSource::Describe(ClassInfo& as) {
    as.Field("clip", &AudioSource::LoadClip)
        .Field("volume", &AudioSource::SetVolume)
        .Field("loop", &AudioSource::SetLoop);
    as.Field("spatial", &AudioSource::spatial);
}

void AudioSource::LoadClip(std::string path) { _clip = Resources::Current().Load<AudioClip>(path); }

void AudioSource::SetClip(std::shared_ptr<AudioClip> clip) {
    if (clip != _clip) StopClip();
    _clip = std::move(clip);
}

void AudioSource::SetLoop(bool loop) {
    _loop = loop;
    Audio::Current().ForVoices(*this, [&](Audio::Voice& voice) {
        if (!voice.once) voice.SetLoop(loop);
    });
}

void AudioSource::Play() {
    // The old clip fades out while the new one starts; sounds from PlayOnce go on.
    StopClip();
    if (_clip && Host().ActiveInScene()) Audio::Current().Start(*this, _clip, 1, false);
}

void AudioSource::PlayOnce(std::shared_ptr<AudioClip> clip, float volume) {
    if (clip && Host().ActiveInScene()) Audio::Current().Start(*this, std::move(clip), volume, true);
}

void AudioSource::Stop() {
    Audio::Current().ForVoices(*this, [](Audio::Voice& voice) { voice.stopped = true; });
}

void AudioSource::StopClip() {
    Audio::Current().ForVoices(*this, [](Audio::Voice& voice) { voice.stopped = voice.stopped || !voice.once; });
}

bool AudioSource::IsPlaying() const {
    bool playing = false;
    // ForVoices skips stopped voices, so a sound that is still fading no longer counts.
    Audio::Current().ForVoices(*this, [&](const Audio::Voice&) { playing = true; });
    return playing;
}

}  // namespace engine
