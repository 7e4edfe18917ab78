#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <thread>

struct event;
struct event_base;

namespace server {

// What libevent has made, and the function that frees it.
template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

// The one thread of the server. It waits for all sockets at once and for none alone, and runs what they ask for.
class Loop {
public:
    Loop();
    ~Loop();
    event_base* Base() const { return _base.get(); }
    void Start();
    void Stop();  // before anything ends that is served by it

private:
    Owned<event_base> _base;
    int _bell;  // rung from outside, for the end
    std::thread _thread;
};

// Calls from the loop, once for each time that it is set. The call may destroy it.
class Timer {
public:
    Timer(Loop& loop, std::function<void()> call);
    Timer(const Timer&) = delete;
    void Set(std::chrono::milliseconds after);  // in place of an earlier time
    void Soon();                                // before the sockets are looked at again

private:
    std::function<void()> _call;
    Owned<event> _event;
};

}  // namespace server
