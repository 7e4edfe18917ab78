#pragma once

#include "core/Singleton.h"

// Lets the local player's account do its work of each frame.
class TimeManager final : public MonoSingleton<TimeManager> {
public:
    void OnFrame() override;
};
