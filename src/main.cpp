#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <optional>

#include "engine/Replay.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/draw/Display.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "tools/LocalServer.h"

namespace {

constexpr const char* help = R"(harrowfen [options]
  --offscreen           draw into memory; no display is needed
  --headless            draw nothing at all
  --touches FILE        play the taps, drags and keys of this file
  --pictures DIR        where the file's pictures are saved (pictures)
  --size WxH            of the window or picture (1280x720)
  --start PATH          the template to begin with (Prefab/Game)
  --stage JSON          where the player comes from the login, as {"spotId": 1101, "levelId": 10} (the world map)
  --test                a test build, with the developer console and a server that obeys it (docs/tools.md)
  --data DIR            where preferences are kept (~/.local/share/harrowfen)
)";

struct Command {
    engine::Runtime::Options options;
    std::filesystem::path touches, pictures = "pictures";
    std::string start = "Prefab/Game", stage;
    bool test = false;
};

std::filesystem::path HomeData() {
    if (const char* data = std::getenv("XDG_DATA_HOME")) return std::filesystem::path(data) / "harrowfen";
    if (const char* home = std::getenv("HOME")) return std::filesystem::path(home) / ".local/share/harrowfen";
    return {};
}

std::optional<Command> Read(int count, char** arguments) {
    Command command;
    command.options.mode = engine::Runtime::Mode::Window;
    command.options.data = HomeData();
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const auto value = [&]() -> std::string {
            if (++i == count) engine::BadValue(name, "complete: its value is missing");
            return arguments[i];
        };
        if (name == "--offscreen")
            command.options.mode = engine::Runtime::Mode::Offscreen;
        else if (name == "--headless")
            command.options.mode = engine::Runtime::Mode::Headless;
        else if (name == "--touches")
            command.touches = value();
        else if (name == "--pictures")
            command.pictures = value();
        else if (name == "--start")
            command.start = value();
        else if (name == "--stage")
            command.stage = value();
        else if (name == "--test")
            command.test = true;
        else if (name == "--data")
            command.options.data = value();
        else if (name == "--size") {
            if (std::sscanf(value().c_str(), "%dx%d", &command.options.width, &command.options.height) != 2)
                engine::BadValue(arguments[i], "a size like 1280x720");
        } else {
            return {};
        }
    }
    return command;
}

bool HasDisplay() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

int Play(Command command) {
    using Mode = engine::Runtime::Mode;
    if (command.options.mode == Mode::Window && !HasDisplay()) {
        std::puts("There is no display here: playing a short run off-screen instead.");
        command.options.mode = Mode::Offscreen;
        if (command.touches.empty()) command.touches = "tests/play/start.touches";
    }
    engine::Runtime runtime(command.options);
    if (!command.stage.empty()) engine::Settings::Current().Set("stage", command.stage);
    if (command.test) engine::Settings::Current().Set("testing", "1");
    const LocalServer server(command.options.data);
    const auto start = engine::Resources::Current().Load<engine::Template>(command.start);
    if (!engine::Scene::Current().Instantiate(start.get())) {
        throw std::runtime_error("there is no template " + command.start);
    }
    if (command.touches.empty()) {
        runtime.Run();
        return 0;
    }
    engine::Replay replay(command.touches, command.pictures);
    engine::Display::Current().onlyForPictures = command.options.mode != Mode::Window;
    constexpr float frame = 1 / 60.f;
    while (!runtime.Quitting() && replay.Step(frame)) {
        const auto start = std::chrono::steady_clock::now();
        runtime.Frame(frame);
        if (command.options.mode == Mode::Window) engine::Display::Current().WaitForNextFrame(start);
    }
    return replay.Failed() ? 1 : 0;
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const auto command = Read(count, arguments);
        if (!command) {
            std::fputs(help, stdout);
            return count == 2 && std::string_view(arguments[1]) == "--help" ? 0 : 2;
        }
        return Play(*command);
    } catch (const std::exception& e) {
        engine::log::Error(e.what());
        return 1;
    }
}
