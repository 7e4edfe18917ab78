#include "core/LocalPlayer.h"

#include "engine/Runtime.h"

namespace {

struct Seat {
    engine::Ref<LocalPlayer> player;
};

}  // namespace

// Apart from the constructor: there, newer compilers warn that the virtual base isn't made yet.
void LocalPlayer::BecomeCurrent() { engine::Runtime::Current().Single<Seat>().player = this; }

LocalPlayer* LocalPlayer::Current() { return engine::Runtime::Current().Single<Seat>().player; }
