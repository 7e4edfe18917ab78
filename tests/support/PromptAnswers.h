#pragma once

#include <chrono>
#include <thread>

#include "engine/net/Http.h"
#include "engine/scene/Object.h"

// While this is in the scene, no time passes in the game until the server has answered. With it, and a seed for the
// dice, a run falls out alike on a fast machine and on a busy one.
class PromptAnswers final : public engine::Component {
public:
    void OnFrame() override {
        for (engine::Http& http = engine::Http::Current(); http.IsBusy(); http.Deliver())
            std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
};
