#include "core/TimeManager.h"

#include "core/LocalPlayer.h"

const engine::Registered<TimeManager> registered{"TimeManager"};

void TimeManager::OnFrame() {
    if (LocalPlayer* player = LocalPlayer::Current()) player->Update();
}
