/*
 * Turns recordings into 16-bit stereo samples and hands out a clip's samples as a shared future,
 * which is ready from the start for recordings and filled by a worker for clips made on demand.
 */
#include "engine/sound/AudioClip.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <stdexcept>

#include "engine/Runtime.h"
#include "engine/base/Workers.h"

namespace engine {

namespace {

// The library reads recordings into the form that its device takes: without one, it is given one that nobody hears.
class Reading {
public:
    Reading() : _own(Mix_QuerySpec(nullptr, nullptr, nullptr) == 0) {
        if (!_own) return;
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
        Mix_OpenAudioDevice(AudioClip::Rate, AUDIO_S16SYS, 2, 1024, nullptr, 0);
        SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    }
    ~Reading() {
        if (!_own) return;
        Mix_CloseAudio();
        // Otherwise SDL would stay on the dummy driver, and a device opened later would be silent.
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

private:
    bool _own;
};

}  // namespace

std::shared_ptr<AudioClip> AudioClip::Parse(std::string_view bytes, const std::string&) {
    // Declared before the chunk, so that the chunk is freed while the device is still open.
    const Reading reading;
    const std::unique_ptr<Mix_Chunk, void (*)(Mix_Chunk*)> chunk(
        Mix_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1), Mix_FreeChunk);
    if (!chunk) throw std::runtime_error(Mix_GetError());
    // Rounds down to whole pairs: 10 bytes are 5 samples, of which 4 are kept.
    Samples samples(chunk->alen / sizeof(std::int16_t) / 2 * 2);
    std::copy_n(chunk->abuf, samples.size() * sizeof(std::int16_t), reinterpret_cast<Uint8*>(samples.data()));
    return std::make_shared<AudioClip>(std::move(samples));
}

AudioClip::AudioClip(Samples samples) : _count(samples.size()) {
    std::promise<Samples> made;
    made.set_value(std::move(samples));
    _samples = made.get_future();
}

const std::shared_future<AudioClip::Samples>& AudioClip::Made() {
    // Only the first call gets here; it gives `_make` away, and later calls share its future.
    if (!_samples.valid()) _samples = Runtime::Current().Single<Workers>().Start(std::move(_make));
    return _samples;
}

}  // namespace engine
