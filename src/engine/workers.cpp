/*
 * Runs tasks from one locked queue on detached threads, oldest first. A thread that waits for a
 * result can take a task through help() and run it itself.
 */
#include "engine/workers.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace {

class Crew {
public:
    Crew() {
        // Counting from 1 leaves one core to the caller: 8 cores give 7 threads. An unknown count
        // is reported as 0 and still gives one.
        for (unsigned i = 1; i < std::max(std::thread::hardware_concurrency(), 2u); i++)
            std::thread([this] { work(); }).detach();
    }

    void add(std::function<void()> task) {
        std::lock_guard guard(lock_);
        tasks_.push_back(std::move(task));
        news_.notify_one();
    }

    // Gives an empty function only if `waits` is false and nothing is queued.
    std::function<void()> take(bool waits) {
        std::unique_lock guard(lock_);
        if (waits) news_.wait(guard, [this] { return !tasks_.empty(); });
        if (tasks_.empty()) return nullptr;
        auto task = std::move(tasks_.front());
        tasks_.pop_front();
        return task;
    }

private:
    // The task runs after take() has released the lock, so it may add others.
    void work() {
        while (true)
            take(true)();
    }

    std::mutex lock_;
    std::condition_variable news_;
    std::deque<std::function<void()>> tasks_;
};

// Lives as long as the process: its threads never end.
Crew& crew() {
    static Crew& all = *new Crew;
    return all;
}

}  // namespace

namespace workers {

void add(std::function<void()> task) { crew().add(std::move(task)); }

bool help() {
    auto task = crew().take(false);
    if (task) task();
    return bool(task);
}

}  // namespace workers
