// A thread pool for work which would stop the game: decoding pictures. Only services of the engine include
// this.
#pragma once

#include <functional>
#include <future>
#include <memory>

namespace workers {

void add(std::function<void()> task);
// Carries out a task that nobody has begun; false when none waits.
bool help();

template <typename Work>
auto begin(Work work) {
    auto task = std::make_shared<std::packaged_task<std::invoke_result_t<Work>()>>(std::move(work));
    add([task] { (*task)(); });
    return task->get_future();
}

// Whoever waits for a result works along.
template <typename Result>
Result finish(std::future<Result>& result) {
    while (result.wait_for(std::chrono::seconds(0)) != std::future_status::ready && help()) {
    }
    return result.get();
}

}  // namespace workers
