// From the start of a process to its first frame.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/clock.h"

void start() {
    std::vector<double> times;
    for (int i = 0; i < 5; i++) {
        double begin = monotonicTime();
        runAlone({"show-a-frame"});
        times.push_back(monotonicTime() - begin);
    }
    std::sort(times.begin(), times.end());
    print("first-frame", times[2], "ms");
}
