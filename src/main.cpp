/*
 * Starts the game from the command line and sees it to its end. Read turns the arguments into a
 * Command, and Play sets up the runtime, the local server and the first template, then either runs
 * freely or plays a file of touches. Signals only leave a note in endingSignal, which the
 * Caretaker looks at in each frame. At a normal end Play sends the last log while the runtime
 * still lives; when X11 breaks off, EndWithoutDesktop does the same work and exits on the spot.
 */
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <nlohmann/json.hpp>
#include <optional>

#include "account/log/UserlogManager.h"
#include "engine/Replay.h"
#include "engine/Runtime.h"
#include "engine/base/Log.h"
#include "engine/base/Parse.h"
#include "engine/draw/Display.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/files/Settings.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "shell/net/NetworkManager.h"
#include "stage/Stage.h"
#include "tools/LocalServer.h"

// Of X11, whose own header makes macros of everyday words.
extern "C" int (*XSetIOErrorHandler(int (*handler)(struct _XDisplay*)))(struct _XDisplay*);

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
  --data DIR            where preferences and accounts are kept (~/.local/share/harrowfen)
)";

struct Command {
    engine::Runtime::Options options;
    std::filesystem::path touches, pictures = "pictures";
    std::string start = "Prefab/Game", stage;
    std::optional<std::filesystem::path> data;
    bool test = false;
};

// The one that holds content/: above the program's own, or else where the user stands.
std::filesystem::path ProjectFolder() {
    // Two steps up from the program itself: /games/harrowfen/build/harrowfen gives
    // /games/harrowfen.
    const auto above = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    // The empty path makes "content" relative to the current folder.
    return is_directory(above / "content") ? above : "";
}

std::filesystem::path HomeData() {
    const auto folder = [](const char* variable) {
        // getenv gives null for a variable that isn't set, so that is tested before the first
        // letter.
        const char* path = std::getenv(variable);
        return std::filesystem::path(path && *path == '/' ? path : "");  // a relative one is as good as none
    };
    if (const auto data = folder("XDG_DATA_HOME"); !data.empty()) return data / "harrowfen";
    if (const auto home = folder("HOME"); !home.empty()) return home / ".local/share/harrowfen";
    return {};
}

void ReadSize(std::string_view text, engine::Runtime::Options& options) {
    constexpr int smallest = 16, largest = 8192;
    const auto read = [](std::string_view side, int& pixels) {
        return engine::ReadNumber(side, pixels) && pixels >= smallest && pixels <= largest;
    };
    const auto by = text.find('x');
    // "1280x720" splits at the first x into 1280 and 720. Both limits are allowed, and a missing x
    // or anything but a number in range is refused.
    if (by == text.npos || !read(text.substr(0, by), options.width) || !read(text.substr(by + 1), options.height))
        engine::BadValue(text, "a size like 1280x720, from " + std::to_string(smallest) + " to " +
                                   std::to_string(largest) + " each way");
}

// None when the user asks for help.
std::optional<Command> Read(int count, char** arguments) {
    Command command;
    command.options.mode = engine::Runtime::Mode::Window;
    command.options.content = ProjectFolder() / "content";
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const auto value = [&]() -> std::string {
            // This counts on BadValue not returning, because arguments[count] is a null pointer.
            // The next argument is taken as the value whatever it looks like, even when it starts
            // with dashes.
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
            command.data = value();
        else if (name == "--size")
            ReadSize(value(), command.options);
        else if (name == "--help")
            return {};
        else
            engine::BadValue(name, "an option: --help lists them");
    }
    // With exceptions switched off, broken JSON parses to a discarded value, which is no object
    // either. So one test refuses both bad text and things like a bare number.
    if (!command.stage.empty() && !Json::parse(command.stage, nullptr, false).is_object())
        engine::BadValue(command.stage, R"(a stage like {"spotId": 1101, "levelId": 10})");
    // This may be empty, when neither --data nor the environment names a folder; Play reports that
    // for a game in a window.
    command.options.data = command.data.value_or(HomeData());
    return command;
}

void DoWithoutDisplay(Command& command) {
    command.options.mode = engine::Runtime::Mode::Offscreen;
    // A file of touches that the user named is played as it is, with the data folder that Read
    // chose.
    if (!command.touches.empty()) return engine::log::Info("there is no display here: playing off-screen");
    std::puts("There is no display here: playing a short run off-screen instead.");
    // Only a folder given by --data is kept. The one that Read found through HomeData is dropped
    // for this run.
    command.options.data = command.data.value_or("");
    std::error_code ignored;
    // The error code keeps exists from throwing; a folder that can't be looked into counts as new.
    const bool known = command.data && exists(*command.data / "preferences.json", ignored);
    // Another start template gets a run of its own. Otherwise it depends on whether the data
    // folder has preferences from an earlier game.
    const char* run = command.start != Command().start ? "look.touches" : known ? "return.touches" : "start.touches";
    command.touches = ProjectFolder() / "tests/play" / run;
}

// A signal can arrive between any two instructions, and this is the type that a handler may set
// without harm to the reader. It holds the signal's number, or 0 for none.
volatile std::sig_atomic_t endingSignal = 0;

// Looks after what lies outside of the game.
struct Caretaker : engine::Component {
    void OnFrame() override {
        server->Watch();
        if (endingSignal) engine::Runtime::Current().Quit();
    }
    LocalServer* server = nullptr;
};

// The exit code of the program.
int PlayTouches(const Command& command) {
    engine::Runtime& runtime = engine::Runtime::Current();
    const bool watched = command.options.mode == engine::Runtime::Mode::Window;
    engine::Replay replay(command.touches, command.pictures);
    engine::Display::Current().onlyForPictures = !watched;
    constexpr float frame = 1 / 60.f;
    // Each step counts as a sixtieth of a second, however long it really took, so a run doesn't
    // depend on the speed of the machine. Only a window is held to real time.
    while (!runtime.Quitting() && replay.Step(frame)) {
        const auto start = std::chrono::steady_clock::now();
        runtime.Frame(frame);
        if (watched) engine::Display::Current().WaitForNextFrame(start);
    }
    runtime.Quit();
    // The shell's custom for a program ended by a signal: SIGINT, which is 2, gives 130. It comes
    // before the replay's own result, as a run cut short proves nothing.
    if (endingSignal) return 128 + endingSignal;  // not all of them were played
    return replay.Failed() ? 1 : 0;
}

// The log isn't kept on the device: what the server doesn't hear now is lost. So the last blow is counted first.
void SendLastLog() {
    if (!NetworkManager::HasInstance()) return;
    // EndWithoutDesktop can call this from the middle of a frame, and then the stage isn't played
    // out.
    if (auto* stage = engine::Scene::Current().First<Stage>(); stage && !engine::Runtime::Current().IsInFrame())
        stage->PlayOut();
    // The log has to be handed over before the network manager is told to send what is left.
    UserlogManager::Instance().SendToSyncUserlog(false);
    NetworkManager::Instance()->SendTheRest(std::chrono::seconds(2));
}

// Where the desktop goes before the game, as at a log-out, X11 ends the program from within a frame: as a rule while
// that takes its input or draws.
int EndWithoutDesktop(struct _XDisplay*) {
    engine::log::Info("the desktop has gone");
    engine::Runtime::Current().Quit();
    // Guarded, so that a failure here doesn't keep the preferences from being written.
    engine::log::Guarded("the last log", SendLastLog);
    engine::Preferences::Current().Write();
    if (!engine::Runtime::Current().IsInFrame()) engine::Scene::Current().Quit();  // the map editor saves its work
    // Xlib ends the program itself if this handler returns. std::exit doesn't destroy the local
    // objects of Play, so whatever must be kept has to be saved above.
    std::exit(0);
}

int Play(Command command) {
    // With a handler in place, writing to a closed pipe gives an error instead of ending the
    // program. A program started from here gets the default back, whereas an ignored signal would
    // stay ignored.
    std::signal(SIGPIPE, [](int) {});  // whoever read the log has gone. Ignored, it would be so for a browser, too
    // Set before the runtime is built: a signal during loading is remembered and acted on in the
    // first frame.
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int which) { endingSignal = which; });
    // Must come before the runtime, which is built from these options. It also changes the mode,
    // so the complaint about a missing folder is only for a real window.
    if (command.options.mode == engine::Runtime::Mode::Window && !engine::Display::IsThere()) DoWithoutDisplay(command);
    if (command.options.mode == engine::Runtime::Mode::Window && command.options.data.empty())
        engine::log::Error("neither XDG_DATA_HOME nor HOME names a folder: all is forgotten at the end");
    engine::Runtime runtime(command.options);
    if (!command.stage.empty()) engine::Settings::Current().Set("stage", command.stage);
    if (command.test) engine::Settings::Current().Set("testing", "1");
    LocalServer server(command.options.data);
    // The Caretaker holds a bare pointer to this local server, so frames may only run while Play
    // hasn't returned.
    engine::Scene::Current().Create("Caretaker").Add<Caretaker>().server = &server;
    const auto start = engine::Resources::Current().Load<engine::Template>(command.start);
    if (!engine::Scene::Current().Instantiate(start.get())) {
        throw std::runtime_error("there is no template " + command.start);
    }
    // Only now, since the handler uses the current runtime, scene and preferences.
    XSetIOErrorHandler(&EndWithoutDesktop);
    int result = 0;
    if (command.touches.empty())
        runtime.Run();
    else
        result = PlayTouches(command);
    SendLastLog();
    return result;
}

}  // namespace

int main(int count, char** arguments) {
    std::optional<Command> command;
    // A command line that can't be read gives 2, to tell it from a game that failed, which gives
    // 1.
    if (!engine::log::Guarded("harrowfen", [&] { command = Read(count, arguments); })) return 2;
    if (!command) {
        std::fputs(help, stdout);
        return 0;
    }
    try {
        return Play(*command);
    } catch (const std::exception& e) {
        engine::log::Error(e.what());
        return 1;
    }
}
