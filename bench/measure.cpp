/*
 * Runs a piece of work many times, sorts the times and prints one figure a line. The median and
 * the worst are picked by index, so they rely on that sorting. Times are processor time of the
 * calling thread, except in stopForFrame, which goes by the wall clock because a player also waits
 * while the thread does not run. Scenes that need a fresh process start this same executable again
 * through runAlone.
 */
#include "bench/measure.h"

#include "engine/network.h"
#include "tools/folders.h"

#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern char** environ;

double threadMs() {
    timespec time = {};
    // This clock stands still while the thread sleeps or waits, and leaves out the work of other
    // threads.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

namespace {

// From the shortest to the longest.
std::vector<double> timesOf(int runs, const std::function<void()>& work) {
    std::vector<double> times;
    for (int i = 0; i < runs; i++) {
        double start = threadMs();
        work();
        times.push_back(threadMs() - start);
    }
    std::sort(times.begin(), times.end());
    return times;
}

}  // namespace

double stopForFrame(Engine& engine) {
    auto start = std::chrono::steady_clock::now();
    engine.wholeFrame();
    std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
    // The time has been taken already, so these 2 ms are not part of the answer.
    if (openRequests() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    return passed.count();
}

double typical(int runs, const std::function<void()>& work) {
    // Of 101 runs this is the 51st, the exact middle; of an even number, the upper of the two
    // middle ones. There must be at least one run.
    return timesOf(runs, work)[std::size_t(runs / 2)];
}

void print(const std::string& name, double value, const char* unit) {
    std::printf("%s %.4g %s\n", name.c_str(), value, unit);
    // Processes started by runAlone write to the same output; without the flush, lines kept in
    // this buffer could come after theirs.
    std::fflush(stdout);
}

void printFrames(const std::string& name, Engine& engine, const std::function<void()>& play) {
    auto frame = [&] {
        if (play) play();
        engine.wholeFrame();
    };
    timesOf(30, frame);  // shaders, letters and memory are there from now on
    auto times = timesOf(600, frame);
    print(name, times[300], "ms");
    print(name + "-worst", times.back(), "ms");
}

// Only the path is made up here; whoever writes into the folder creates it first.
const std::filesystem::path& scratchFolder() {
    static const struct Folder {
        std::filesystem::path path =
            std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()));
        ~Folder() { std::filesystem::remove_all(path); }
    } folder;
    return folder.path;
}

Engine::Options withAssets() {
    const std::filesystem::path output = outputFolder();
    return {.folders = {scratchFolder() / "documents", output / "app", scratchFolder(), output / "downloads"},
            .headless = true};
}

void runAlone(std::vector<std::string> order) {
    std::string program = "/proc/self/exe";
    std::vector<char*> arguments = {program.data()};
    for (std::string& word : order)
        arguments.push_back(word.data());
    // The list must end with a null pointer. The others point into the strings of `order`, which
    // is this function's own copy and outlives the wait.
    arguments.push_back(nullptr);
    pid_t child = 0;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments.data(), environ) == 0)
        waitpid(child, nullptr, 0);
}
