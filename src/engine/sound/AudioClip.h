#pragma once

#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Asset.h"

namespace engine {

// A sound or a piece of music: a recording (WAV, OGG, MP3), or a .tune file, played by the small synthesizer.
class AudioClip final : public Asset {
public:
    static constexpr int Rate = 44100;  // samples a second, two channels

    using Samples = std::vector<std::int16_t>;  // left and right in turn

    // Reads a recording. Raises std::runtime_error for what is none.
    static std::shared_ptr<AudioClip> Parse(std::string_view bytes, const std::string& path);
    // The same for a .tune text. A loop takes long to make, and its length is known: it is made when somebody listens.
    static std::shared_ptr<AudioClip> ParseTune(std::string_view tune, std::string_view instruments);

    explicit AudioClip(Samples samples);
    AudioClip(std::size_t count, std::function<Samples()> make) : _count(count), _make(std::move(make)) {}

    float Seconds() const { return static_cast<float>(_count) / (2 * Rate); }
    const std::shared_future<Samples>& Made();  // beside the frame, unless they are there already

private:
    std::size_t _count;
    std::function<Samples()> _make;
    std::shared_future<Samples> _samples;
};

// Makes the samples of a .tune text; docs/tunes.md has its form. `instruments` describes sounds that the tune may use.
// Raises std::runtime_error with the line of a mistake.
AudioClip::Samples Synthesize(std::string_view tune, std::string_view instruments = "");

}  // namespace engine
