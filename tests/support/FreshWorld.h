#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

// A fresh, headless game world for a test. Off-screen, it also makes pictures.
class FreshWorld : public testing::Test {
protected:
    explicit FreshWorld(engine::Runtime::Mode mode = engine::Runtime::Mode::Headless)
        : runtime({.mode = mode, .content = PROJECT_ROOT "/content"}) {}

    // Lets so many game seconds pass, in frames of 0.02 s.
    void Pass(float seconds) {
        for (int frames = static_cast<int>(seconds / 0.02f + 0.5f); frames > 0; --frames) runtime.Frame(0.02f);
    }
    // Frames go on until the condition holds, which waits for something outside of the game. False when it never does.
    bool Until(const std::function<bool()>& condition, float frame = 0.02f) {
        using namespace std::chrono;
        for (const auto end = steady_clock::now() + seconds(20); steady_clock::now() < end;) {
            if (condition()) return true;
            runtime.Frame(frame);
            std::this_thread::sleep_for(milliseconds(1));
        }
        return false;
    }
    engine::Object& Make(std::string name, engine::Object* parent = nullptr) {
        return engine::Scene::Current().Create(std::move(name), parent);
    }

    engine::Runtime runtime;
};
