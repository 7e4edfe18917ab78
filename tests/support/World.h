#pragma once

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

// A fresh, headless game world for a test.
class World : public testing::Test {
protected:
    // Lets so many game seconds pass, in frames of 0.02 s.
    void Pass(float seconds) {
        for (int frames = static_cast<int>(seconds / 0.02f + 0.5f); frames > 0; --frames) runtime.Frame(0.02f);
    }
    engine::Object& Make(std::string name, engine::Object* parent = nullptr) {
        return engine::Scene::Current().Create(std::move(name), parent);
    }

    engine::Runtime runtime{{.content = PROJECT_ROOT "/content"}};
};
