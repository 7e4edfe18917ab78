#include "core/LocalPlayer.h"

#include "engine/Runtime.h"

namespace {

struct Seat {
    engine::Ref<LocalPlayer> player;
};

}  // namespace

void LocalPlayer::BecomeCurrent() { engine::Runtime::Current().Single<Seat>().player = this; }

LocalPlayer* LocalPlayer::Current() { return engine::Runtime::Current().Single<Seat>().player; }
