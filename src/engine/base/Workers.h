#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// A few threads for what would hold a frame up. The work owns all that it needs, and touches nothing of the game.
// Whoever drops a future doesn't wait for it.
class Workers {
public:
    enum class Turn { Last, First };

    template <class Work>
    auto Start(Work work, Turn turn = Turn::Last) {
        const auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
        auto result = task->get_future();
        Add([task] { (*task)(); }, turn);
        return result;
    }

private:
    void Add(std::function<void()> job, Turn turn);
    void Serve(const std::stop_token& stop);

    std::mutex _mutex;
    std::condition_variable_any _added;
    std::deque<std::function<void()>> _jobs;
    std::vector<std::jthread> _threads;  // the first to end
};

}  // namespace engine
