/*
 * Opens the engine's real window on a private X server and checks what it makes of a desktop that
 * doesn't obey it. A helper starts Xvfb and plays the window manager on its own thread, while the
 * test runs frames and xdotool moves the mouse. Frames alternate with short sleeps, since server
 * and manager answer in their own time. Where Xvfb or xdotool is missing the tests are skipped.
 */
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
    // The shell prints its process id and then becomes Xvfb by exec, so the id stays right. Xvfb
    // writes its display number once it is ready, so reading both numbers also waits for the
    // server. Without Xvfb the second number never comes and IsThere() stays false.
    TilingDesktop() : _server(popen("echo $$; exec Xvfb -displayfd 1 -screen 0 800x600x24 2>/dev/null", "r")) {
        int display;
        if (!_server || fscanf(_server, "%d %d", &_process, &display) != 2) return;
        setenv("DISPLAY", (":" + std::to_string(display)).c_str(), 1);
        setenv("SDL_VIDEODRIVER", "x11", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        _connection = XOpenDisplay(nullptr);
        // Whoever selects this on the root window is the window manager: a window that wants to
        // show itself causes a MapRequest instead. XSync makes sure it holds before the engine
        // opens its window.
        XSelectInput(_connection, DefaultRootWindow(_connection), SubstructureRedirectMask);
        XSync(_connection, false);
        _manager = std::thread([this] { Manage(); });
    }
    ~TilingDesktop() {
        // The thread uses the connection, so it must have ended before that is closed. The server
        // is told to end before pclose, which waits for it.
        _ended = true;
        if (_manager.joinable()) _manager.join();
        if (_connection) XCloseDisplay(_connection);
        if (_process) kill(_process, SIGTERM);
        if (_server) pclose(_server);
        for (const char* name : {"DISPLAY", "SDL_VIDEODRIVER", "SDL_AUDIODRIVER"}) unsetenv(name);
    }
    bool IsThere() const { return _connection; }

    static constexpr int Width = 600, Height = 400;

private:
    void Manage() {
        for (; !_ended; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
            // XNextEvent would block on an empty queue, and the thread would not see _ended.
            while (XPending(_connection)) {
                XEvent event;
                XNextEvent(_connection, &event);
                if (event.type != MapRequest) continue;
                XMoveResizeWindow(_connection, event.xmaprequest.window, 0, 0, Width, Height);
                XMapWindow(_connection, event.xmaprequest.window);
            }
        }
    }

    FILE* _server;
    int _process = 0;
    ::Display* _connection = nullptr;
    std::atomic<bool> _ended = false;
    std::thread _manager;
};

TEST(Desktop, DecidesHowLargeTheWindowIs) {
    const TilingDesktop desktop;
    if (!desktop.IsThere()) GTEST_SKIP() << "there is no Xvfb here";
    engine::Runtime runtime({.mode = engine::Runtime::Mode::Window, .content = PROJECT_ROOT "/content"});
    engine::Screen& screen = engine::Screen::Current();
    // The first round checks the size at opening and then asks for a turn; the second checks that
    // the window is still 600 by 400.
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
TEST(Desktop, LetsGoOfAButtonWhileTheWindowIsHidden) {
    if (std::system("command -v xdotool >/dev/null") != 0) GTEST_SKIP() << "there is no xdotool here";
    const TilingDesktop desktop;
    if (!desktop.IsThere()) GTEST_SKIP() << "there is no Xvfb here";
    engine::Runtime runtime({.mode = engine::Runtime::Mode::Window, .content = PROJECT_ROOT "/content"});
    const engine::Input& input = engine::Input::Current();
    int presses = 0;
    // Runs one xdotool command, then 30 frames, and counts each change from up to held. The count
    // goes on from call to call, so "3 held" means the third press, still down.
    const auto after = [&](const std::string& commands) {
        EXPECT_EQ(std::system(("xdotool " + commands).c_str()), 0) << commands;
        for (int frame = 0; frame < 30; ++frame) {
            const bool held = input.ButtonHeld(0);
            runtime.Frame(0.02f);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            presses += input.ButtonHeld(0) && !held;
        }
        return std::to_string(presses) + (input.ButtonHeld(0) ? " held" : "");
    };
    EXPECT_EQ(after("mousemove 300 200"), "0");
    EXPECT_EQ(after("mousedown 1"), "1 held");
    // The state right after hiding is left open. What matters is that the button is up after the
    // unseen release and that showing the window adds no press.
    after("search --name Harrowfen windowunmap");
    EXPECT_EQ(after("mouseup 1"), "1");
    EXPECT_EQ(after("search --name Harrowfen windowmap"), "1");
    EXPECT_EQ(after("click 1"), "2") << "the first click counts";
    EXPECT_EQ(after("mousedown 1"), "3 held");
    EXPECT_EQ(after("mouseup 1"), "3");
}

}  // namespace desktop_test
