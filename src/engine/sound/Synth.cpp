#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <map>
#include <thread>
#include <tuple>
#include <utility>

#include "engine/sound/AudioClip.h"
#include "engine/sound/Tune.h"

namespace engine {

namespace {

using tune::Glide;
using tune::Note;
using tune::Part;
using tune::Tune;
using tune::Voice;
using tune::Wave;

constexpr float rate = AudioClip::Rate;
constexpr int block = 32;  // samples between two looks at what moves slowly: pitches and filters
constexpr float silence = 0.001f;

using Samples = std::vector<float>;
struct Stereo {
    Samples left, right;
};

int Count(double seconds) { return static_cast<int>(std::lround(seconds * rate)); }

// Calls work(0) to work(count - 1), on all cores when it is worth it. Each must write to a place of its own.
template <class Work>
void InParallel(int count, const Work& work) {
    std::atomic<int> next = 0;
    const auto run = [&] {
        for (int i; (i = next++) < count;) work(i);
    };
    std::vector<std::jthread> helpers;
    const int cores = static_cast<int>(std::min(std::thread::hardware_concurrency(), 8u));
    for (int i = 1; i < std::min(cores, count / 4); ++i) helpers.emplace_back(run);
    run();
}

// sin(2 pi x) for x from 0 to 1, off by less than can be heard.
float Sine(float x) {
    x -= 0.5f;
    if (std::abs(x) > 0.25f) x = std::copysign(0.5f, x) - x;
    const float p = x * -6.2831853f, q = p * p;
    return p * (1 + q * (-0.16666657f + q * (0.0083330255f + q * -0.00019514f)));
}

// Rounds the corner of a jump at the start of a cycle, which would sound rough in high notes.
float Corner(float phase, float step) {
    if (phase < step) {
        const float t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        const float t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

float SawAt(float phase, float step) { return 2 * phase - 1 - Corner(phase, step); }

// How long the voice is heard for a note held so many samples.
int Length(const Voice& voice, int held) {
    if (voice.wave == Wave::pluck) return Count(voice.decay > 0 ? voice.decay : 2);
    return voice.Rings() ? Count(voice.attack + voice.decay) : held + Count(voice.release);
}

// A falling curve that is nearly even to the ear: it drops by 60 dB in `length` samples and ends at 0.
class Fall {
public:
    explicit Fall(int length) : _factor(std::exp(-6.9f / static_cast<float>(std::max(length, 1)))) {}
    float Next() {
        const float now = (_value - silence) / (1 - silence);
        _value *= _factor;
        return std::max(now, 0.f);
    }

private:
    float _factor, _value = 1;
};

Samples Envelope(const Voice& voice, int held, int length) {
    Samples level(length, 1);
    const int attack = std::min(Count(std::max(voice.attack, 0.001f)), length);
    for (int i = 0; i < attack; ++i) level[i] = static_cast<float>(i) / static_cast<float>(attack);
    if (voice.wave == Wave::pluck) return level;  // a string dies away by itself
    if (voice.decay > 0) {
        Fall fall(Count(voice.decay));
        for (int i = attack; i < length; ++i) level[i] = voice.sustain + (1 - voice.sustain) * fall.Next();
    }
    if (voice.Rings()) return level;
    const float last = held > 0 ? level[held - 1] : 0;
    Fall fall(length - held);
    for (int i = held; i < length; ++i) level[i] = last * fall.Next();
    return level;
}

// A string that was drawn aside and let go: what travels along it loses its sharpness.
Samples Pluck(float frequency, int length) {
    constexpr float place = 0.12f, softening = 0.35f;  // where it is plucked, and what a round takes of its sharpness
    // A round takes the whole samples, a little less for the softening, and the rest for the tuning.
    const float period = rate / frequency, whole = std::floor(period + softening - 0.1f);
    const int size = std::max(static_cast<int>(whole), 2);
    const float rest = period + softening - whole, tuning = (1 - rest) / (1 + rest);
    const float loss = std::pow(silence, static_cast<float>(size) / static_cast<float>(length));
    Samples string(size), out(length);
    for (int i = 0; i < size; ++i) {
        const float x = static_cast<float>(i) / static_cast<float>(size);
        string[i] = (x < place ? x / place : (1 - x) / (1 - place)) * 2 - 1;
    }
    float lastIn = 0, lastOut = 0;
    for (int i = 0, at = 0; i < length; ++i) {
        const int next = at + 1 == size ? 0 : at + 1;
        out[i] = string[at];
        const float in = loss * ((1 - softening) * string[at] + softening * string[next]);
        lastOut = tuning * (in - lastOut) + lastIn;
        lastIn = in;
        string[at] = lastOut;
        at = next;
    }
    return out;
}

// Adds the bare wave of a note.
void Oscillate(const Voice& voice, float frequency, float offTune, const Samples& level, Samples& out) {
    const int length = static_cast<int>(out.size());
    float phase = 0, second = 0;  // of the wave and of what bends it, from 0 to 1
    std::uint32_t noise = 0x9e3779b9;
    for (int from = 0; from < length; from += block) {
        const float time = static_cast<float>(from) / rate,
                    part = static_cast<float>(from) / static_cast<float>(length);
        const float settled = std::min(time / 0.4f, 1.f);  // a player lets a note stand before it trembles
        const float semitones = voice.shift + offTune +
                                voice.vibrato * settled * std::sin(time * voice.vibratoRate * 6.2831853f) +
                                voice.bend * std::max(1 - time / std::max(voice.bendSeconds, 0.001f), 0.f);
        const float base = frequency > 0 ? frequency : voice.pitch.points.empty() ? 262 : voice.pitch.At(part);
        const float step = std::min(base * std::exp2(semitones / 12) / rate, 0.45f);
        const int to = std::min(from + block, length);
        const auto fill = [&](const auto& wave) {
            for (int i = from; i < to; ++i) {
                out[i] += wave(i);
                phase += step;
                phase -= phase >= 1 ? 1 : 0;
            }
        };
        if (voice.wave == Wave::noise) {
            fill([&](int) {
                noise = noise * 1664525 + 1013904223;
                return static_cast<float>(static_cast<std::int32_t>(noise)) / 2147483648.f;
            });
        } else if (voice.wave == Wave::saw) {
            fill([&](int) { return SawAt(phase, step); });
        } else if (voice.wave == Wave::square) {
            fill([&](int) { return SawAt(phase, step) - SawAt(phase < 0.5f ? phase + 0.5f : phase - 0.5f, step); });
        } else if (voice.wave == Wave::triangle) {
            fill([&](int) { return 1 - 4 * std::abs(phase - 0.5f); });
        } else if (voice.fm == 0) {
            fill([&](int) { return Sine(phase); });
        } else {
            const float secondStep = step * voice.fmRatio;
            fill([&](int i) {
                second += secondStep;
                second -= std::floor(second);
                const float bent = phase + voice.fm / 6.2831853f * level[i] * Sine(second);
                return Sine(bent - std::floor(bent));
            });
        }
    }
}

// Takes away what is above (or below) a frequency that may move; `peak` above 1 lets the edge ring.
void Filter(const Glide& edge, float peak, bool high, Samples& samples) {
    if (edge.points.empty()) return;
    const int length = static_cast<int>(samples.size());
    float first = 0, second = 0;
    for (int from = 0; from < length; from += block) {
        const float frequency = std::min(edge.At(static_cast<float>(from) / static_cast<float>(length)), 0.45f * rate);
        const float g = std::tan(3.1415927f * frequency / rate), k = 1 / std::max(peak, 0.1f);
        const float a = 1 / (1 + g * (g + k)), b = g * a, c = g * b;
        for (int i = from; i < std::min(from + block, length); ++i) {
            const float in = samples[i], rest = in - second;
            const float band = a * first + b * rest, low = second + b * first + c * rest;
            first = 2 * band - first;
            second = 2 * low - second;
            samples[i] = high ? in - k * band - low : low;
        }
    }
}

Samples Render(const Voice& voice, float frequency, int held) {
    const int length = Length(voice, held);
    Samples samples(length);
    const Samples level = Envelope(voice, held, length);
    if (voice.wave == Wave::pluck) {
        samples = Pluck(frequency > 0 ? frequency : voice.pitch.points.empty() ? 262 : voice.pitch.At(0), length);
    } else if (voice.detune > 0) {
        Oscillate(voice, frequency, voice.detune / 2, level, samples);
        Oscillate(voice, frequency, -voice.detune / 2, level, samples);
    } else {
        Oscillate(voice, frequency, 0, level, samples);
    }
    Filter(voice.lowpass, voice.peak, false, samples);
    Filter(voice.highpass, voice.peak, true, samples);
    float peak = 0;
    for (int i = 0; i < length; ++i) {
        samples[i] *= level[i] * voice.volume;
        peak = std::max(peak, std::abs(samples[i]));
    }
    int heard = length;  // the rest would be mixed in vain
    while (heard > 0 && std::abs(samples[heard - 1]) < peak * silence) --heard;
    samples.resize(heard);
    return samples;
}

// A note in its place. Many notes sound alike: they share their samples.
struct Placed {
    int sound, start;
    float left, right;
};

class Score {
public:
    explicit Score(const Tune& tune) {
        for (const Part& part : tune.parts)
            for (const Voice& voice : part.voices)
                for (const Note& note : part.notes) Place(part, voice, note);
    }

    // `after` is how many seconds of silence follow.
    Stereo Play(float after) const {
        std::vector<Samples> sounds(_sounds.size());
        InParallel(static_cast<int>(sounds.size()), [&](int i) {
            const auto& [voice, frequency, held] = _sounds[i];
            sounds[i] = Render(*voice, frequency, held);
        });
        int end = 0;
        for (const Placed& note : _notes) end = std::max(end, note.start + static_cast<int>(sounds[note.sound].size()));

        Stereo mix{Samples(end + Count(after)), Samples(end + Count(after))};
        constexpr int slice = 1 << 13;  // stays close to the processor
        InParallel((end + slice - 1) / slice, [&](int i) {
            const int from = i * slice, to = std::min(from + slice, end);
            for (const Placed& note : _notes) {
                const Samples& sound = sounds[note.sound];
                const int first = std::max(from, note.start);
                const int count = std::min(to, note.start + static_cast<int>(sound.size())) - first;
                if (count <= 0) continue;
                const float* samples = &sound[first - note.start];
                float *left = &mix.left[first], *right = &mix.right[first];
                for (int at = 0; at < count; ++at) left[at] += note.left * samples[at];
                for (int at = 0; at < count; ++at) right[at] += note.right * samples[at];
            }
        });
        return mix;
    }

private:
    using Sound = std::tuple<const Voice*, float, int>;  // with its frequency and how long it is held

    void Place(const Part& part, const Voice& voice, const Note& note) {
        const Sound sound{&voice, note.frequency, voice.Rings() ? 0 : Count(note.seconds)};
        const auto [known, isNew] = _known.try_emplace(sound, static_cast<int>(_sounds.size()));
        if (isNew) _sounds.push_back(sound);
        // Echoes come from the other side in turn.
        float volume = note.loudness * part.volume, pan = part.pan;
        for (double start = note.start; volume > 0.02f; start += part.echoSeconds) {
            const float angle = (pan + 1) * 0.78539816f;
            _notes.push_back({known->second, Count(start), volume * std::cos(angle), volume * std::sin(angle)});
            volume *= part.echo;
            pan = pan > 0 ? -0.5f : 0.5f;
        }
    }

    std::map<Sound, int> _known;
    std::vector<Sound> _sounds;
    std::vector<Placed> _notes;
};

// A room: eight walls that throw everything back at each other, a little duller each time. It works on half the
// samples, since nothing of the sharpness that would need them all is left.
class Room {
public:
    static constexpr float Seconds = 1.6f;  // until a sound has died away

    Room() {
        for (int i = 0; i < 8; ++i) _loss[i] = std::pow(silence, static_cast<float>(delays[i]) * 2 / (Seconds * rate));
    }
    void Enter(float left, float right) {
        Walls back;
        for (int i = 0; i < 8; ++i) back[i] = _past[(_now - delays[i]) % memory][i];
        for (int i = 0; i < 8; ++i) heard[i] += 0.6f * (_loss[i] * back[i] - heard[i]);
        float sum = 0;
        for (int i = 0; i < 8; ++i) sum += heard[i];
        Walls& next = _past[_now++ % memory];
        for (int i = 0; i < 8; ++i) next[i] = heard[i] - sum / 4 + (i % 2 ? right : left);
    }
    using Walls = std::array<float, 8>;
    Walls heard{};

private:
    static constexpr unsigned memory = 2048, delays[] = {601, 709, 811, 919, 1031, 1151, 1277, 1399};
    Walls _loss;
    std::vector<Walls> _past = std::vector<Walls>(memory);
    unsigned _now = 0;
};

void AddRoom(float amount, Stereo& mix) {
    if (amount == 0) return;
    Room room;
    float left = 0, right = 0, lowLeft = 0, lowRight = 0;
    for (std::size_t i = 0; i + 1 < mix.left.size(); i += 2) {
        // Low notes would only boom.
        const float inLeft = mix.left[i] + mix.left[i + 1], inRight = mix.right[i] + mix.right[i + 1];
        lowLeft += 0.05f * (inLeft - lowLeft);
        lowRight += 0.05f * (inRight - lowRight);
        room.Enter(inLeft - lowLeft, inRight - lowRight);
        const Room::Walls& w = room.heard;
        const float nextLeft = amount * 0.25f * (w[0] - w[2] + w[4] - w[6]);
        const float nextRight = amount * 0.25f * (w[1] - w[3] + w[5] - w[7]);
        mix.left[i] += (left + nextLeft) / 2;
        mix.right[i] += (right + nextRight) / 2;
        mix.left[i + 1] += left = nextLeft;
        mix.right[i + 1] += right = nextRight;
    }
}

std::int16_t Rounded(float sample) { return static_cast<std::int16_t>(static_cast<int>(sample + 32768.5f) - 32768); }

// What sounds on after the end of a loop is heard at its start: so it has no seam.
void Close(Samples& samples, int length) {
    for (std::size_t i = length; i < samples.size(); ++i) samples[i % length] += samples[i];
    samples.resize(length);
}

// How loud the louder moments are to the ear, which hears low notes less and takes in a tenth of a second at a time.
// Every fourth sample tells enough.
float Loudness(const Stereo& mix) {
    constexpr int few = 4, window = AudioClip::Rate / 10 / few;
    std::vector<float> levels;
    float lowLeft = 0, lowRight = 0, sum = 0;
    int count = 0;
    for (std::size_t i = 0; i < mix.left.size(); i += few) {
        const float left = mix.left[i] - (lowLeft += 0.08f * (mix.left[i] - lowLeft));
        const float right = mix.right[i] - (lowRight += 0.08f * (mix.right[i] - lowRight));
        sum += left * left + right * right;
        if (++count % window == 0 || i + few >= mix.left.size()) levels.push_back(std::exchange(sum, 0));
    }
    if (levels.empty()) return 0;
    // Rests and fading ends don't count.
    const float loudest = *std::max_element(levels.begin(), levels.end());
    std::erase_if(levels, [&](float level) { return level < loudest * 1e-3f; });
    const auto loud = levels.begin() + levels.size() * 9 / 10;
    std::nth_element(levels.begin(), loud, levels.end());
    return std::sqrt(*loud / (2 * window));
}

int LoopLength(const Tune& tune) { return std::max(Count(tune.seconds), 1); }

AudioClip::Samples Perform(const Tune& tune) {
    Stereo mix = Score(tune).Play(tune.room > 0 ? Room::Seconds : 0);
    AddRoom(tune.room, mix);
    if (mix.left.empty()) return {};
    if (tune.loop) {
        const int length = LoopLength(tune);
        Close(mix.left, length);
        Close(mix.right, length);
    }

    // All tunes come out equally loud, but what goes round and round stays in the background.
    constexpr float usual = 0.13f, background = 0.07f, highest = 0.9f;
    float peak = 0;
    for (const Samples* side : {&mix.left, &mix.right})
        for (const float sample : *side) peak = std::max(peak, std::abs(sample));
    const float wanted = tune.volume * (tune.loop ? background : usual) / std::max(Loudness(mix), 1e-6f);
    const float volume = std::min(wanted, highest / std::max(peak, 1e-6f)) * 32767;

    std::vector<std::int16_t> samples(mix.left.size() * 2);
    for (std::size_t i = 0; i < mix.left.size(); ++i) {
        samples[2 * i] = Rounded(mix.left[i] * volume);
        samples[2 * i + 1] = Rounded(mix.right[i] * volume);
    }
    if (!tune.loop) {
        while (samples.size() > 2 && samples.back() == 0 && samples[samples.size() - 2] == 0)
            samples.resize(samples.size() - 2);
    }
    return samples;
}

}  // namespace

std::vector<float> tune::Balance(const Tune& tune) {
    const auto loudness = [](const Tune& tune) { return std::max(Loudness(Score(tune).Play(0)), 1e-6f); };
    const float whole = loudness(tune);
    std::vector<float> levels;
    for (const Part& part : tune.parts) {
        Tune alone;
        alone.parts = {part};
        levels.push_back(20 * std::log10(loudness(alone) / whole));
    }
    return levels;
}

AudioClip::Samples Synthesize(std::string_view text, std::string_view instruments) {
    return Perform(tune::Read(text, instruments));
}

std::shared_ptr<AudioClip> AudioClip::ParseTune(std::string_view text, std::string_view instruments) {
    const auto tune = std::make_shared<const Tune>(tune::Read(text, instruments));
    if (tune->loop) return std::make_shared<AudioClip>(2 * LoopLength(*tune), [tune] { return Perform(*tune); });
    return std::make_shared<AudioClip>(Perform(*tune));
}

}  // namespace engine
