#include "engine/sound/Audio.h"

#include "engine/Runtime.h"

namespace engine {

struct Audio::Impl {};

Audio& Audio::Current() { return Runtime::Current().Single<Audio>(); }
Audio::Audio() = default;
Audio::~Audio() = default;
void Audio::Update() {}

}  // namespace engine
