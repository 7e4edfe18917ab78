#include "engine/draw/Display.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <stdexcept>
#include <thread>
#include <utility>

#include "engine/Input.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/base/Workers.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Finish.h"
#include "engine/draw/Graphics.h"
#include "engine/draw/Keyboard.h"
#include "engine/draw/Mouse.h"
#include "engine/draw/WorldPainter.h"
#include "engine/ui/Canvas.h"

// The headers of X11 make macros of everyday words: they come last, and this file is compiled by itself.
#include <SDL.h>
#include <SDL_syswm.h>

namespace engine {

namespace {

[[noreturn]] void FailInSdl(const std::string& what) { throw std::runtime_error(what + ": " + SDL_GetError()); }

// A place for a window as large as that, or as the desktop has room for beside its panels and below the window's title.
// How high a title is, nobody tells before there is one.
SDL_Rect Fit(vec2 size, int display) {
    SDL_Rect room{0, 0, static_cast<int>(size.x), static_cast<int>(size.y)};
    SDL_GetDisplayUsableBounds(display, &room);
    room.h -= room.h / 12;
    const vec2 free(room.w, room.h);
    const glm::ivec2 shown(size * std::min({1.f, free.x / size.x, free.y / size.y}));
    return {room.x + (room.w - shown.x) / 2, room.y + (room.h - shown.y) / 2, shown.x, shown.y};
}

// Whether a window that has asked for another size still has this one, as where windows are tiled. Only X11 knows.
bool Keeps(SDL_Window* window, glm::ivec2 size) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return false;
    for (int i = 0; i < 10; ++i) {  // a busy window manager takes its time
        ::Window root;
        int x, y;
        unsigned width, height, border, depth;
        XGetGeometry(system.info.x11.display, system.info.x11.window, &root, &x, &y, &width, &height, &border, &depth);
        if (glm::ivec2(width, height) != size) return false;
        SDL_Delay(50);
        SDL_PumpEvents();  // the next SDL asks only once the window is restored
    }
    return true;
}

}  // namespace

struct Display::Impl {
    explicit Impl(const Runtime::Options& options) : windowed(options.mode == Runtime::Mode::Window) {
        SDL_SetMainReady();
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // Input does that itself
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        if (!windowed) {
            SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
            SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
            // Drawing without a graphics card takes the same large buffers in every frame: they aren't given back
            // between.
            mallopt(M_TRIM_THRESHOLD, 1 << 28);
            mallopt(M_MMAP_THRESHOLD, 1 << 25);
        }
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) FailInSdl("no display to draw on");
        try {
            Open(options);
        } catch (...) {
            Close();
            throw;
        }
    }
    ~Impl() {
        MakeCurrent();
        tools.reset();
        Close();
    }

    void Open(const Runtime::Options& options) {
        // Phones, tablets and small computers have the second.
        if (!TryOpen(options, SDL_GL_CONTEXT_PROFILE_CORE, 3, 3) && !TryOpen(options, SDL_GL_CONTEXT_PROFILE_ES, 3, 0))
            FailInSdl("can't open a window with OpenGL 3.3 or OpenGL ES 3.0");
        static unsigned made = 0;
        number = ++made;
        gl::SetContext(number);
        SDL_GL_SetSwapInterval(0);  // the game keeps the pace itself
        tools = std::make_unique<Tools>();
    }

    bool TryOpen(const Runtime::Options& options, int profile, int major, int minor) {
        if (window) SDL_DestroyWindow(window);  // it belongs to the kind of OpenGL that it was made for
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, profile);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, major);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // the picture is drawn apart, and has its own
        const Uint32 flags = SDL_WINDOW_OPENGL | (windowed ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : 0);
        const SDL_Rect at = windowed ? Fit(vec2(options.width, options.height), 0) : SDL_Rect{0, 0, 16, 16};
        window = SDL_CreateWindow(options.title.c_str(), at.x, at.y, at.w, at.h, flags);
        if (!window) return false;
        if (windowed) TakeSize();
        context = SDL_GL_CreateContext(window);
        return context;
    }

    void Close() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        gl::SetContext(0);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void MakeCurrent() const {
        if (gl::Context() == number) return;
        SDL_GL_MakeCurrent(window, context);
        gl::SetContext(number);
    }

    // Pixels for each unit in which the window tells places.
    vec2 Density() const {
        int width = 1, height = 1, pixelWidth = 1, pixelHeight = 1;
        SDL_GetWindowSize(window, &width, &height);
        SDL_GL_GetDrawableSize(window, &pixelWidth, &pixelHeight);
        return vec2(pixelWidth, pixelHeight) / vec2(std::max(width, 1), std::max(height, 1));
    }

    bool IsHidden() const {
        return windowed && SDL_GetWindowFlags(window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED);
    }
    void TakeSize() const {
        int width, height;
        SDL_GL_GetDrawableSize(window, &width, &height);
        if (width > 0 && height > 0) Screen::Current().Resize(width, height);
    }
    // All that was drawn for the sizes of a dragged window is free after a while, but the allocator would keep it.
    void GiveMemoryBack() {
        if (!resized || std::chrono::steady_clock::now() - *resized < std::chrono::seconds(6)) return;
        resized.reset();
        Runtime::Current().Single<Workers>().Start([] { malloc_trim(0); });
    }
    void Take(const SDL_Event& event);

    bool windowed;
    Keyboard keyboard;
    Mouse mouse;
    std::optional<std::chrono::steady_clock::time_point> resized;
    glm::ivec2 turnedFrom{0}, turnedTo{0};  // sizes of the window at its last turn
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    unsigned number = 0;
    struct Tools {  // all that lives on the graphics card
        gl::Target picture;
        Finish finish;
        WorldPainter world{finish};
    };
    std::unique_ptr<Tools> tools;
    std::vector<Camera*> cameras;
    bool drawn = false;
};

Display& Display::Current() { return Runtime::Current().Single<Display>(); }

// Where the display that is named has gone, SDL falls back on a driver that shows nothing.
bool Display::IsThere() {
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return false;
    SDL_SetMainReady();
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    const std::string driver = SDL_GetCurrentVideoDriver();
    const char* wanted = std::getenv("SDL_VIDEODRIVER");
    const bool shows = (wanted && driver == wanted) || (driver != "offscreen" && driver != "dummy");
    // Else it stays open for the window: an X server that its last client leaves starts anew, and meanwhile takes none.
    if (!shows) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return shows;
}

Display::Display() {
    const Runtime::Options& options = Runtime::Current().Settings();
    if (options.mode != Runtime::Mode::Headless) _impl = std::make_unique<Impl>(options);
    keepsPace = options.mode == Runtime::Mode::Window;
}

Display::~Display() = default;

void Display::TakeInput() {
    if (!_impl || !_impl->windowed) return;
    _impl->keyboard.BeginFrame();
    SDL_Event event;
    while (SDL_PollEvent(&event)) _impl->Take(event);
    _impl->keyboard.EndFrame();
    _impl->mouse.EndFrame(!_impl->IsHidden());
    _impl->GiveMemoryBack();
}

void Display::Turn() {
    const Screen& screen = Screen::Current();
    if (!_impl || !_impl->windowed || screen.Allows(screen.DeviceOrientation())) return;
    SDL_Window* window = _impl->window;
    glm::ivec2 size(0);
    SDL_GetWindowSize(window, &size.y, &size.x);
    // Who had to shrink to fit in gets the old size back.
    const glm::ivec2 shown(size.y, size.x), before = std::exchange(_impl->turnedFrom, shown);
    if (shown == _impl->turnedTo) size = before;
    const SDL_Rect at = Fit(size, std::max(SDL_GetWindowDisplayIndex(window), 0));
    _impl->turnedTo = {at.w, at.h};
    SDL_RestoreWindow(window);  // a maximised one keeps its size
    SDL_SetWindowSize(window, at.w, at.h);
    // SDL takes what it has asked for as given, and no event tells it better.
    if (Keeps(window, shown)) return SDL_SetWindowSize(window, shown.x, shown.y);
    int title = 0;
    SDL_GetWindowBordersSize(window, &title, nullptr, nullptr, nullptr);
    SDL_SetWindowPosition(window, at.x, at.y + title);
}

void Display::Impl::Take(const SDL_Event& event) {
    Input& input = Input::Current();
    const Screen& screen = Screen::Current();
    const auto upwards = [&](float x, float y) { return vec2(x, static_cast<float>(screen.Height()) - y); };
    const auto place = [&](int x, int y) {
        const vec2 pixel = vec2(x, y) * Density();
        return upwards(pixel.x, pixel.y);
    };
    keyboard.Take(event);
    switch (event.type) {
        case SDL_QUIT:
            return Runtime::Current().Quit();
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                TakeSize();
                resized = std::chrono::steady_clock::now();
            }
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) mouse.LetGo();
            return;
        case SDL_MOUSEMOTION:
            return input.Point(place(event.motion.x, event.motion.y));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            input.Point(place(event.button.x, event.button.y));
            return mouse.Take(event.button);
        case SDL_MOUSEWHEEL:
            return input.Roll(event.wheel.preciseY);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const SDL_TouchFingerEvent& finger = event.tfinger;
            const vec2 at =
                upwards(finger.x * static_cast<float>(screen.Width()), finger.y * static_cast<float>(screen.Height()));
            return input.Touch(finger.fingerId, at, event.type != SDL_FINGERUP);
        }
    }
}

void Display::Draw() {
    if (!_impl) return;
    _cost = {};
    if (_impl->IsHidden()) return;
    _deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(12);
    _impl->MakeCurrent();
    const Screen& screen = Screen::Current();
    auto& [picture, finish, world] = *_impl->tools;
    picture.Resize(screen.Width(), screen.Height(), screen.Quality() > 0 ? 4 : 0);
    picture.Bind();
    glDisable(GL_SCISSOR_TEST);
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);

    auto& cameras = _impl->cameras;
    cameras.assign(Camera::All().begin(), Camera::All().end());
    std::sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) { return a->order < b->order; });
    for (const Camera* camera : cameras) {
        if (camera->panels) {
            picture.Bind();
            _cost.drawCalls += ui::Canvas::Current().Draw(*camera);
            _cost.quads += ui::Canvas::Current().QuadCount();
        } else {
            world.Draw(*camera, picture, _cost);
        }
    }
    _cost.drawCalls += finish.DrawFades(picture);

    picture.ResolveLast();
    _impl->drawn = true;
    if (!_impl->windowed) return;
    int width, height;
    SDL_GL_GetDrawableSize(_impl->window, &width, &height);
    picture.CopyToWindow(width, height);
    SDL_GL_SwapWindow(_impl->window);
}

void Display::WaitForNextFrame(std::chrono::steady_clock::time_point frameStart) {
    const std::chrono::duration<double> length(1.0 / std::max(Screen::Current().FrameRate(), 1));
    std::this_thread::sleep_until(frameStart + std::chrono::duration_cast<std::chrono::nanoseconds>(length));
}

Pixels Display::Picture() const {
    if (!_impl || !_impl->drawn) return {};
    _impl->MakeCurrent();
    Pixels picture{_impl->tools->picture.Width(), _impl->tools->picture.Height(), {}};
    const std::size_t row = static_cast<std::size_t>(picture.width) * 4;
    picture.rgba.resize(row * static_cast<std::size_t>(picture.height));
    _impl->tools->picture.Read(picture.rgba.data());
    for (auto upper = picture.rgba.begin(), lower = picture.rgba.end(); upper < lower; upper += row) {
        lower -= row;
        if (upper < lower) std::swap_ranges(upper, upper + row, lower);
    }
    for (std::size_t alpha = 3; alpha < picture.rgba.size(); alpha += 4) picture.rgba[alpha] = 255;
    return picture;
}

bool Display::SavePicture(const std::string& file) {
    if (onlyForPictures) Draw();
    const Pixels picture = Picture();
    return picture.width > 0 && WritePng(file, picture);
}

}  // namespace engine
