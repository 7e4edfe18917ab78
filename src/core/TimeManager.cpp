/*
 * Updates the local player once a frame, if there is one.
 */
#include "core/TimeManager.h"

#include "core/LocalPlayer.h"

REGISTER_COMPONENT(TimeManager);

void TimeManager::OnFrame() {
    if (LocalPlayer* player = LocalPlayer::Current()) player->Update();
}
