#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/draw/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/Panel.h"
#include "support/FreshWorld.h"
#include "support/Touch.h"

// A world with an empty screen of 1280 x 720 units, for tests of single widgets and screens.
class UiWorld : public FreshWorld {
protected:
    explicit UiWorld(engine::Runtime::Mode mode = engine::Runtime::Mode::Headless) : FreshWorld(mode) {
        auto& camera = root.AddChild("Camera").Add<engine::Camera>();
        camera.orthographic = camera.panels = true;
        camera.size = 1;
        camera.Host().SetLocalPosition({0, 0, -10});
    }

    // What a template file would say; a frame later it is there, and has started.
    engine::Object& Show(std::string_view xml) {
        templates.push_back(engine::Template::Parse(xml, "Test"));
        engine::Object* shown = engine::Scene::Current().Instantiate(templates.back().get(), &root);
        runtime.Frame(0.02f);
        return *shown;
    }

    engine::Object& root = Make("UI Root");
    ui::Root& screen = root.Add<ui::Root>();

private:
    std::vector<std::shared_ptr<engine::Template>> templates;
};
