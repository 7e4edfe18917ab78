#pragma once

#include <cstdint>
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

    // Reads a recording. Raises std::runtime_error for what is none.
    static std::shared_ptr<AudioClip> Parse(std::string_view bytes, const std::string& path);

    float Seconds() const { return static_cast<float>(samples.size()) / (2 * Rate); }

    std::vector<std::int16_t> samples;  // left and right in turn
};

// Makes the samples of a .tune text; docs/tunes.md has its form. `instruments` describes sounds that the tune may use.
// Raises std::runtime_error with the line of a mistake.
std::vector<std::int16_t> Synthesize(std::string_view tune, std::string_view instruments = "");

}  // namespace engine
