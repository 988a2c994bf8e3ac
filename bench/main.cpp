// bench: prints one figure a line, NAME VALUE UNIT. With names as arguments, only those.
#include "bench/measure.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/layers.h"
#include "engine/picture.h"
#include "engine/random.h"
#include "engine/steps.h"
#include "engine/touching.h"
#include "engine/tween.h"
#include "tests/harness.h"

#include <iostream>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

namespace {

// Orders of this program to itself.
constexpr const char *onlyAFrame = "only-a-frame", *onlyTheHome = "only-the-home";

const std::filesystem::path folder =
    std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()));

Engine::Options options() {
    return {.folders = {folder / "documents", folder / "application", folder / "temporary"},
            .headless = true};
}

void makePictures() {
    std::filesystem::create_directories(folder / "application");
    for (int i = 0; i < 100; i++) {
        Pixels pixels{64, 64};
        for (int place = 0; place < 64 * 64; place++)
            for (int part : {i * 2, place % 256, 255 - i, 255})
                pixels.bytes.push_back(std::uint8_t(part));
        writePng(folder / "application" / (std::to_string(i) + ".png"), pixels);
    }
}

std::vector<Ref<Image>> fillStage(int count) {
    std::vector<Ref<Image>> images;
    Random random(1);
    for (int i = 0; i < count; i++) {
        auto image = Image::make(stage(), std::to_string(i % 100) + ".png", random.between(0, 320),
                                 random.between(0, 480));
        image->xScale = image->yScale = 0.125;  // a quarter of its pixels on a window of 640 x 960
        images.push_back(image);
    }
    return images;
}

void pictures(int count, const char* name, const char* callsName) {
    Engine engine(options());
    auto images = fillStage(count);
    int step = 0;
    auto frame = [&] {
        step++;
        for (std::size_t i = 0; i < images.size(); i++) {
            images[i]->x += i % 2 ? 0.5 : -0.5;
            images[i]->rotation = step * 3.0 + double(i);
        }
        engine.wholeFrame();
    };
    for (int i = 0; i < 10; i++)
        frame();
    print(name, typical(101, frame), "ms");
    if (callsName) print(callsName, engine.drawCalls(), "calls");
}

void tweens() {
    steps::resetClock(false);
    std::vector<Ref<Group>> objects;
    for (int i = 0; i < 5000; i++) {
        objects.push_back(Group::make(stage()));
        tweenTo(objects.back(),
                {.time = 1e9, .ease = Ease(i % int(Ease::thereAndBack)), .x = 100, .alpha = 0.5});
    }
    print("tweens-5000",
          typical(101,
                  [] {
                      steps::advanceClock(1000.0 / 60);
                      steps::runTimersAndTweens();
                  }),
          "ms");
    steps::resetClock(false);
    layers::reset();
}

void touches() {
    for (int i = 0; i < 500; i++) {
        auto group = Group::make(stage(), i % 20 * 16, i / 20 * 19);
        for (int k = 0; k < 9; k++) {
            auto shape = Rectangle::make(group, k * 2, 0, 16, 19);
            shape->rotation = k;
            shape->onTouch = [](TouchEvent&) { return false; };
        }
    }
    print("touch-5000",
          typical(101,
                  [] {
                      touching::handle(TouchEvent::Phase::began, {160, 240});
                      touching::reset();
                  }),
          "ms");
    layers::reset();
}

// Runs this program once more with that order; answers the most memory that it took, in MB.
double runAlone(std::string order, std::string place = "") {
    std::string program = "/proc/self/exe";
    char* arguments[] = {program.data(), order.data(), place.data(), nullptr};
    pid_t child = 0;
    rusage used = {};
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments, environ)) return 0;
    wait4(child, nullptr, 0, &used);
    return double(used.ru_maxrss) / 1024;
}

// From the start of a process to its first frame.
void firstFrame() {
    std::vector<double> times;
    for (int i = 0; i < 5; i++) {
        double start = monotonicTime();
        runAlone(onlyAFrame);
        times.push_back(monotonicTime() - start);
    }
    std::sort(times.begin(), times.end());
    print("first-frame", times[2], "ms");
}

void showAFrame() {
    makePictures();
    {
        Engine engine(options());
        fillStage(100);
        engine.wholeFrame();
    }
    std::filesystem::remove_all(folder);
}

// The first start downloads everything; the second is what a player has each day.
void memoryHome() {
    runAlone(onlyTheHome, folder);
    print("memory-home", runAlone(onlyTheHome, folder), "MB");
}

void goHome(const std::filesystem::path& place) {
    Harness player({.documents = place / "player", .serverState = place / "server"});
    player.comeHome();
    player.frames(120);
}

}  // namespace

double threadMs() {
    timespec time = {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

// The median of several runs of `work`, in processor time of this thread.
double typical(int runs, const std::function<void()>& work) {
    std::vector<double> times;
    for (int i = 0; i < runs; i++) {
        double start = threadMs();
        work();
        times.push_back(threadMs() - start);
    }
    std::nth_element(times.begin(), times.begin() + runs / 2, times.end());
    return times[std::size_t(runs / 2)];
}

void print(const char* name, double value, const char* unit) {
    std::printf("%s %.4g %s\n", name, value, unit);
    std::fflush(stdout);
}

int main(int count, char** arguments) {
    std::vector<std::string> wanted(arguments + 1, arguments + count);
    if (count > 1 && wanted[0] == onlyAFrame) return showAFrame(), 0;
    if (count > 2 && wanted[0] == onlyTheHome) return goHome(wanted[1]), 0;
    auto wants = [&](const char* name) {
        return wanted.empty() || std::find(wanted.begin(), wanted.end(), name) != wanted.end();
    };
    // Before all others: the system counts what this process held among the memory of the next one.
    if (wants("memory-home")) memoryHome();
    makePictures();
    if (wants("pictures-500")) pictures(500, "pictures-500", "draw-calls-500");
    if (wants("pictures-5000")) pictures(5000, "pictures-5000", nullptr);
    if (wants("tweens-5000")) tweens();
    if (wants("touch-5000")) touches();
    if (wants("first-frame")) firstFrame();
    if (wants("figures-100")) figures();
    if (wants("battle-speed")) battles();
    std::filesystem::remove_all(folder);
}
