/*
 * Plays each tune given on the command line into a stereo WAV file and prints its length, loudness
 * and peak, then the level of each part beside the whole. Listen reads the tune together with the
 * shared instruments, and WriteRecording saves the samples. Paths such as content/ and pictures/
 * are relative, so it has to be started from the folder that holds them.
 */
#include <cmath>
#include <cstdio>
#include <fstream>

#include "engine/files/Resources.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/Tune.h"

// Turns tunes into recordings in pictures/, and says how loud they are: for authors.
namespace {

using engine::AudioClip;

void WriteRecording(const std::filesystem::path& file, const std::vector<std::int16_t>& samples) {
    const auto size = static_cast<std::uint32_t>(samples.size() * sizeof samples[0]);
    // The header is eleven words, 44 bytes, and the second word counts all that follows the first
    // two: 36 bytes and the samples. Words and samples are written as they lie in memory, which
    // suits the format on little-endian machines. Four bytes make one moment: two channels of 16
    // bits.
    const std::uint32_t header[] = {0x46464952,      36 + size,           0x45564157, 0x20746d66, 16,  0x00020001,
                                    AudioClip::Rate, AudioClip::Rate * 4, 0x00100004, 0x61746164, size};
    std::string bytes(reinterpret_cast<const char*>(header), sizeof header);
    bytes.append(reinterpret_cast<const char*>(samples.data()), size);
    if (!engine::WriteFile(file, bytes)) throw std::runtime_error("can't write " + file.string());
}

void Listen(const std::filesystem::path& file) {
    const std::string text = engine::ReadFile(file), instruments = engine::ReadFile("content/Instruments.tune");
    const std::vector<std::int16_t> samples = engine::Synthesize(text, instruments);
    const std::filesystem::path out = std::filesystem::path("pictures") / file.stem().concat(".wav");
    WriteRecording(out, samples);

    // Not quite zero, as silence has no logarithm. An empty recording comes out at about -180 dB.
    double sum = 1e-9;
    int peak = 0;
    // As int, since the size of -32768 doesn't fit into 16 bits.
    for (const int sample : samples) {
        sum += static_cast<double>(sample) * sample;
        peak = std::max(peak, std::abs(sample));
    }
    // 90.3 dB is the level of a steady 32768, so full scale reads as 0 dB and a tenth of it as
    // -20.
    std::printf("%s: %.2f s, %.0f dB, peak %.2f, in %s\n", file.c_str(), samples.size() / 2.0 / AudioClip::Rate,
                10 * std::log10(sum / std::max<std::size_t>(samples.size(), 1)) - 90.3, peak / 32768.0, out.c_str());
    const engine::tune::Tune tune = engine::tune::Read(text, instruments);
    const std::vector<float> levels = engine::tune::Balance(tune);
    for (std::size_t i = 0; i < levels.size(); ++i)
        std::printf("  line %d: %.0f dB beside the whole\n", tune.parts[i].line, levels[i]);
}

}  // namespace

int main(int count, char** arguments) {
    int failed = count < 2;
    if (failed) std::puts("scripts/listen content/BGM/Showroom.tune ...");
    for (int i = 1; i < count; ++i) {
        // A tune that fails is reported and the others still get their turn, but the exit code
        // becomes 1.
        try {
            Listen(arguments[i]);
        } catch (const std::exception& e) {
            std::printf("%s: %s\n", arguments[i], e.what());
            failed = 1;
        }
    }
    return failed;
}
