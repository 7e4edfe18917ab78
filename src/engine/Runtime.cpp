/*
 * Owns the services of one run and drives them frame by frame. Single makes a service on first use
 * and notes it in _order, from which the destructor ends them backwards. Run calls Frame with the
 * measured time until _quitting is set, which is looked at between frames.
 */
#include "engine/Runtime.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/base/Workers.h"
#include "engine/draw/Display.h"
#include "engine/files/Localization.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/net/Http.h"
#include "engine/net/TcpSocket.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Scene.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Pointer.h"

namespace engine {

namespace {
Runtime* current = nullptr;
}

Runtime& Runtime::Current() {
    if (!current) throw std::logic_error("no runtime is current");
    return *current;
}

std::size_t Runtime::NextSlot() {
    // A number belongs to a type for the whole program, so each runtime finds a type at the same
    // place in its own _singles.
    static std::size_t next = 0;
    return next++;
}

Runtime::Runtime(Options options) : _options(std::move(options)), _outer(current) {
    // Must come before the services: Screen's constructor already asks Current for the settings.
    current = this;
    // Made in this order, ended in the reverse: the scene's objects still reach every service while they end.
    Single<Workers>();  // what they make is waited for until the end
    Single<Clock>();
    Single<Screen>();
    Single<Input>();
    Single<Preferences>();
    Single<Resources>();
    Single<Localization>();
    Single<Display>();
    Single<Audio>();
    Single<Http>();
    Single<Sockets>();
    Single<Routines>();
    // Whatever is first asked for after this stands behind the scene in _order and so ends before
    // it.
    Single<Scene>();
}

Runtime::~Runtime() {
    _quitting = true;
    Single<Scene>().Quit();
    while (!_order.empty()) {
        // Holds the service until the end of this pass, so its slot is cleared before its
        // destructor runs.
        const auto last = std::move(_order.back());
        _order.pop_back();
        for (void*& single : _singles)
            if (single == last.get()) single = nullptr;
    }
    // Comes last, because ending services may still call Current.
    current = _outer;
}

void Runtime::Frame(float seconds) {
    Clock& clock = Single<Clock>();
    Scene& scene = Single<Scene>();
    Display& display = Single<Display>();

    clock.Advance(seconds);
    if (!_quitting) display.TakeInput();
    _inFrame = true;
    Single<Input>().BeginFrame();
    Single<Http>().Deliver();
    Single<Sockets>().Deliver();
    Single<ui::Pointer>().Update();
    Single<Input>().TellPinch();
    while (clock.TakeStep()) scene.Steps();
    // Once a frame, however many fixed steps were taken, even none.
    scene.Frame();
    Animation::AdvanceAll(clock.Delta());
    Single<Routines>().Tick();
    scene.StartPending();
    scene.Bury();
    Single<Audio>().Update();
    Single<Preferences>().WriteWhenDue();
    _inFrame = false;
    // A Quit during this frame also drops its picture.
    if (!_quitting && !display.onlyForPictures) display.Draw();
    Single<Input>().EndFrame();
}

void Runtime::Run() {
    using namespace std::chrono;
    auto last = steady_clock::now();
    while (!_quitting) {
        const auto now = steady_clock::now();
        // After a long halt (a breakpoint, a sleeping laptop) the game goes on where it was.
        Frame(std::min(duration<float>(now - last).count(), 0.25f));
        // Taken before Frame ran, so the time a frame costs counts towards the next one.
        last = now;
        Single<Display>().WaitForNextFrame(now);
    }
}

}  // namespace engine
