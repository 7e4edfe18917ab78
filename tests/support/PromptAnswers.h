#pragma once

#include <chrono>
#include <thread>

#include "engine/net/Http.h"
#include "engine/scene/Object.h"

// While this is in the scene, no time passes in the game until the server has answered. With it, and a seed for the
// dice, a run doesn't depend on how fast the server is.
class PromptAnswers final : public engine::Component {
public:
    void OnFrame() override {
        for (engine::Http& http = engine::Http::Current(); http.IsBusy(); http.Deliver())
            std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
};
