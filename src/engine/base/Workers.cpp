/*
 * Jobs wait in one queue under a mutex, and up to four threads serve it. Each Add starts another
 * thread until there are four.
 */
#include "engine/base/Workers.h"

namespace engine {

void Workers::Add(std::function<void()> job, Turn turn) {
    constexpr std::size_t threads = 4;
    const std::lock_guard lock(_mutex);
    _jobs.insert(turn == Turn::First ? _jobs.begin() : _jobs.end(), std::move(job));
    if (_threads.size() < threads) _threads.emplace_back([this](const std::stop_token& stop) { Serve(stop); });
    _added.notify_one();
}

void Workers::Serve(const std::stop_token& stop) {
    std::unique_lock lock(_mutex);
    while (_added.wait(lock, stop, [this] { return !_jobs.empty(); }) && !stop.stop_requested()) {
        const std::function<void()> job = std::move(_jobs.front());
        _jobs.pop_front();
        // Let go during the job, or the threads would run one at a time and Add would wait for
        // them.
        lock.unlock();
        job();
        lock.lock();
    }
}

}  // namespace engine
