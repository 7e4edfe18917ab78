#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>

#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/draw/Display.h"
#include "support/FreshWorld.h"

// Its macros are everyday words: it comes last, and this file is compiled by itself.
#include <X11/Xlib.h>

namespace desktop_test {

// A desktop that gives each window the same place, whatever it asks for.
class TilingDesktop {
public:
    TilingDesktop() : _server(popen("echo $$; exec Xvfb -displayfd 1 -screen 0 800x600x24 2>/dev/null", "r")) {
        int display;
        if (!_server || fscanf(_server, "%d %d", &_process, &display) != 2) return;
        setenv("DISPLAY", (":" + std::to_string(display)).c_str(), 1);
        setenv("SDL_VIDEODRIVER", "x11", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        _connection = XOpenDisplay(nullptr);
        XSelectInput(_connection, DefaultRootWindow(_connection), SubstructureRedirectMask);
        XSync(_connection, false);
        _manager = std::thread([this] { Manage(); });
    }
    ~TilingDesktop() {
        _ended = true;
        if (_manager.joinable()) _manager.join();
        if (_connection) XCloseDisplay(_connection);
        if (_process) kill(_process, SIGTERM);
        if (_server) pclose(_server);
        for (const char* name : {"DISPLAY", "SDL_VIDEODRIVER", "SDL_AUDIODRIVER"}) unsetenv(name);
    }
    bool IsThere() const { return _connection; }

    // The window hears of the left button, whatever that really does.
    void Tell(int change) const {
        XEvent event{};
        event.xbutton = {.type = change, .window = _window, .x = 300, .y = 200, .button = Button1, .same_screen = true};
        ::Display* connection = XOpenDisplay(nullptr);  // the other belongs to the manager's thread
        XSendEvent(connection, _window, false, ButtonPressMask | ButtonReleaseMask, &event);
        XCloseDisplay(connection);
    }

    static constexpr int Width = 600, Height = 400;

private:
    void Manage() {
        for (; !_ended; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
            while (XPending(_connection)) {
                XEvent event;
                XNextEvent(_connection, &event);
                if (event.type != MapRequest) continue;
                _window = event.xmaprequest.window;
                XMoveResizeWindow(_connection, _window, 0, 0, Width, Height);
                XMapWindow(_connection, _window);
            }
        }
    }

    FILE* _server;
    int _process = 0;
    ::Display* _connection = nullptr;
    std::atomic<::Window> _window = 0;
    std::atomic<bool> _ended = false;
    std::thread _manager;
};

TEST(Desktop, DecidesHowLargeTheWindowIs) {
    const TilingDesktop desktop;
    if (!desktop.IsThere()) GTEST_SKIP() << "there is no Xvfb here";
    engine::Runtime runtime({.mode = engine::Runtime::Mode::Window, .content = PROJECT_ROOT "/content"});
    engine::Screen& screen = engine::Screen::Current();
    for (const char* way : {"as it opens", "refused to turn"}) {
        for (int frame = 0; frame < 20; ++frame) {
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        EXPECT_EQ(screen.Width(), TilingDesktop::Width) << way;
        EXPECT_EQ(screen.Height(), TilingDesktop::Height) << way;
        screen.Allow(engine::Orientation::LandscapeLeft, false);
        engine::Display::Current().Turn();
    }
}

// A window that is out of sight may not hear that a button is let go. SDL takes it for held then, and swallows the next
// press.
TEST(Desktop, LetsGoOfAButtonThoughTheWindowDoesNotHearOfIt) {
    const TilingDesktop desktop;
    if (!desktop.IsThere()) GTEST_SKIP() << "there is no Xvfb here";
    engine::Runtime runtime({.mode = engine::Runtime::Mode::Window, .content = PROJECT_ROOT "/content"});
    const engine::Input& input = engine::Input::Current();
    int pressed = 0, frames = 0;
    const auto pass = [&](auto until) {
        for (frames = 0; frames < 100 && !until(); ++frames) {
            const bool held = input.ButtonHeld(0);
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            pressed += input.ButtonHeld(0) && !held;
        }
        return until();
    };
    pass([&] { return frames == 20; });
    desktop.Tell(ButtonPress);
    ASSERT_TRUE(pass([&] { return pressed == 1; }));
    EXPECT_TRUE(pass([&] { return !input.ButtonHeld(0); }));
    desktop.Tell(ButtonPress);
    desktop.Tell(ButtonRelease);
    EXPECT_TRUE(pass([&] { return pressed == 2 && !input.ButtonHeld(0); })) << "a click that counts";
    pass([&] { return frames == 10; });
    EXPECT_EQ(pressed, 2);
}

}  // namespace desktop_test
