#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

class Component;

// Waits of a routine: `co_await Seconds(2)` counts game time, `co_await NextFrame()` goes on in the next frame.
struct Seconds {
    explicit Seconds(float s) : seconds(s) {}
    float seconds;
};
struct NextFrame {};

// Work that takes several frames, written as one function with waits in it. Take arguments by value: they outlive the
// call. Hand it to Component::Run.
class Routine {
public:
    struct promise_type {
        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }

        std::suspend_always await_transform(Seconds wait) {
            seconds = wait.seconds;
            return {};
        }
        std::suspend_always await_transform(NextFrame) {
            seconds = 0;
            return {};
        }

        float seconds = 0;
        std::exception_ptr failure;
    };

    Routine(Routine&& other) noexcept : _work(std::exchange(other._work, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_work, other._work);
        return *this;
    }
    ~Routine() {
        if (_work) _work.destroy();
    }

private:
    friend class Routines;
    explicit Routine(std::coroutine_handle<promise_type> work) : _work(work) {}
    std::coroutine_handle<promise_type> _work;
};

using RoutineId = std::uint64_t;  // 0 is no routine

// All routines that are under way, in the order in which they began.
class Routines {
public:
    RoutineId Start(Component& owner, Routine routine);
    void Stop(RoutineId id);
    void StopAll(const Component& owner);
    void Tick();   // resumes what is due
    void Sweep();  // lets go of those that have ended, and of all that they hold

private:
    struct Entry {
        RoutineId id;
        Component* owner;
        Routine routine;
        double due = 0;           // game time
        std::uint64_t frame = 0;  // goes on in a later frame than this one
        bool stopped = false;
    };
    void Resume(Entry& entry);

    std::vector<std::unique_ptr<Entry>> _entries;
    RoutineId _last = 0;
};

}  // namespace engine
