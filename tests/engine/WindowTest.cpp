/*
 * Runs the game with an SDL window on SDL's offscreen and dummy drivers and drives it through
 * SDL's event queue. The fixture's helpers turn a click or an input method's text into events,
 * which wait in the queue until the test lets time go by with Pass. The tests look at the window's
 * size, at text still being composed when a click comes, and at the answer of the browser opener.
 */
#include <SDL.h>

#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/files/Resources.h"
#include "engine/ui/Controls.h"
#include "support/Folder.h"
#include "support/UiWorld.h"

namespace window_test {

// Window names this base before UiWorld, so the variables are set before the engine starts and
// taken back after it has gone. As a member of Window it would come too late.
struct Unseen {
    Unseen() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
    }
    ~Unseen() {
        unsetenv("SDL_VIDEODRIVER");
        unsetenv("SDL_AUDIODRIVER");
    }
};

// The game in a window that nobody sees. Events come as the system sends them.
class Window : Unseen, public UiWorld {
protected:
    Window() : UiWorld(engine::Runtime::Mode::Window) {}

    void Click(const engine::Object& object) {
        const vec2 place = Finger::MiddleOf(object);
        SDL_Event event{.type = SDL_MOUSEBUTTONDOWN};
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = static_cast<int>(place.x);
        // SDL counts y from the top and the engine from the bottom: in a window 720 high, a place
        // at y 100 is sent as 620.
        event.button.y = engine::Screen::Current().Height() - static_cast<int>(place.y);
        SDL_PushEvent(&event);
        event.type = SDL_MOUSEBUTTONUP;
        SDL_PushEvent(&event);
    }
    // Of an input method: what it composes, and what it hands over.
    static void Compose(const char* text) {
        SDL_Event event{.type = SDL_TEXTEDITING_EXT};
        // Whoever takes this event from the queue has to free its text with SDL_free, so it must
        // be a copy on SDL's heap.
        event.editExt.text = SDL_strdup(text);
        SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);
    }
    static void HandOver(const char* text) {
        SDL_Event event{.type = SDL_TEXTINPUT};
        SDL_strlcpy(event.text.text, text, sizeof event.text.text);
        SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);
    }
};

TEST_F(Window, FitsTheDesktopFromTheStart) {
    SDL_Rect desktop;
    ASSERT_EQ(SDL_GetDisplayUsableBounds(0, &desktop), 0);
    ASSERT_LT(desktop.w, engine::Runtime::Current().Settings().width);
    const engine::Screen& screen = engine::Screen::Current();
    EXPECT_EQ(screen.Width(), desktop.w);
    EXPECT_EQ(screen.Height(), desktop.w * 9 / 16);
}

TEST_F(Window, HasTheLastSyllableBeforeAClickIsHeard) {
    const engine::Object& shown = Show(R"(
        <panel><input name="Name"><label name="Label"/></input><button name="Confirm" at="0 -150"/></panel>)");
    const engine::Object &name = *shown.Find("Name"), &confirm = *shown.Find("Confirm");
    const auto& field = *name.Get<ui::InputField>();
    std::string confirmed;
    confirm.Get<ui::Button>()->clicked.Set([&] { confirmed = field.Text(); });
    Click(name);
    Pass(0.1f);
    engine::Input::Current().Type("홍길");
    Compose("동");
    Pass(0.02f);
    EXPECT_EQ(field.Text(), "홍길동");

    // Both events are queued before time goes on: the click has to find the whole name, and the
    // late syllable must not be added a second time.
    Click(confirm);
    HandOver("동");  // the field has it already
    Pass(0.1f);
    EXPECT_EQ(confirmed, "홍길동");
    Click(name);
    Pass(0.1f);
    EXPECT_EQ(field.Text(), "홍길동");
}

TEST_F(Window, HearsWhetherABrowserHasOpened) {
    const Folder bin;
    const std::string path = std::getenv("PATH");
    setenv("PATH", (bin.path.string() + ":" + path).c_str(), 1);
    for (const int code : {0, 3}) {
        // The folder stands first in PATH, so this script is found before a real xdg-open; exit
        // code 0 must give true and 3 false.
        engine::WriteFile(bin.path / "xdg-open", "#!/bin/sh\nexit " + std::to_string(code) + "\n");
        permissions(bin.path / "xdg-open", std::filesystem::perms::owner_all);
        EXPECT_EQ(engine::platform::OpenAddress("https://example.com").get(), code == 0);
    }
    setenv("PATH", path.c_str(), 1);
}

}  // namespace window_test
