/*
 * Runs libevent's event loop on a thread of its own and lets timers call functions from it. The
 * constructor makes the loop and an eventfd as its bell; Start runs the loop, and Stop rings the
 * bell and waits for the thread. A Timer belongs to the loop that it was made with.
 */
#include "server/Loop.h"

#include <event2/event.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

#include "engine/base/Log.h"

namespace server {

Loop::Loop() : _base(event_base_new(), event_base_free), _bell(eventfd(0, EFD_CLOEXEC)) {
    if (!_base || _bell < 0) throw std::runtime_error("too many files are open");
    const auto end = [](int, short, void* base) { event_base_loopbreak(static_cast<event_base*>(base)); };
    // Stays pending until the bell rings, so the loop goes on even while nothing else is
    // registered.
    event_base_once(Base(), _bell, EV_READ, end, Base(), nullptr);
}

Loop::~Loop() {
    // The base goes first, while the descriptor that it watches is still open.
    _base.reset();
    close(_bell);
}

void Loop::Start() {
    _thread = std::thread([this] {
        sigset_t all;
        sigfillset(&all);
        pthread_sigmask(SIG_BLOCK, &all, nullptr);  // writing to somebody who has gone would end the program
        event_base_dispatch(Base());
    });
}

void Loop::Stop() {
    eventfd_write(_bell, 1);
    if (_thread.joinable()) _thread.join();
}

Timer::Timer(Loop& loop, std::function<void()> call) : _call(std::move(call)), _event(nullptr, event_free) {
    const auto due = [](int, short, void* self) {
        // A copy is called, since the call may destroy the timer and _call with it.
        engine::log::Guarded("the server", std::function(static_cast<Timer*>(self)->_call));
    };
    _event.reset(evtimer_new(loop.Base(), due, this));
}

void Timer::Set(std::chrono::milliseconds after) {
    const timeval time{.tv_sec = after.count() / 1000, .tv_usec = after.count() % 1000 * 1000};
    event_base_update_cache_time(event_get_base(_event.get()));  // from now, however long the loop has been busy
    evtimer_add(_event.get(), &time);
}

void Timer::Soon() { event_active(_event.get(), EV_TIMEOUT, 0); }

}  // namespace server
