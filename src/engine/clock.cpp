/*
 * Moves two clocks on with each frame: the real one by the frame's full length, the game's by at
 * most 50 ms. Single delays wait on the game's clock, repeating timers on the real one, and both
 * end up in callPlanned(), which lets new timers count from the planned moment instead of the
 * frame's. advanceClock() has to come before the timers and listeners of a frame, since they
 * compare with the times it sets. Whatever is cancelled during a walk only loses its action; the
 * lists are cleaned afterwards.
 */
#include "engine/clock.h"

#include "engine/running.h"
#include "engine/steps.h"

namespace {

constexpr double longestStep = 50;  // an opening animation is not skipped after a slow build

struct Timer {
    TimerId id;
    double due;     // single delays run on the tweens' time, endless timers on the real one
    double period;  // 0: once
    Owner owner;
    bool owned;
    std::function<void()> action;
    // The frame it was started in; runTimers() passes it over until a later one.
    std::uint64_t bornIn;

    bool isOver() const { return !action || (owned && owner->ended()); }
};

struct Listener {
    FrameListener id;
    std::function<void()> action;
};

bool isStepped = false;  // in tests every clock follows the frames
double realTime = 0;
TimerId lastTimer = 0;
std::vector<Timer> timers;
FrameListener lastListener = 0;
std::vector<Listener> listeners;
std::int64_t turnedClock = 0;  // what the device's clock showed at `turnedAt`; 0: the true one
double turnedAt = 0;
double sleptInTests = 0;

// Ids only rise and new timers go to the end, so the list stays sorted by id, as the binary search
// in findTimer() needs.
TimerId startTimer(double due, double period, Owner owner, std::function<void()> action) {
    assert(action && std::isfinite(due));
    bool owned = owner != nobody;
    timers.push_back(
        {++lastTimer, due, period, std::move(owner), owned, std::move(action), running::frameNumber});
    return lastTimer;
}

// Nothing for 0 or for a timer already erased. The pointer holds only until the next timer is
// started, since the list may then move in memory.
Timer* findTimer(TimerId id) {
    auto found = std::lower_bound(timers.begin(), timers.end(), id,
                                  [](const Timer& timer, TimerId wanted) { return timer.id < wanted; });
    return found != timers.end() && found->id == id ? &*found : nullptr;
}

// Ends a timer without touching the list, which may be walked at this moment.
void dropTimer(Timer& timer) {
    timer.owner = nullptr;
    timer.owned = false;
    timer.period = 0;
    timer.due = std::numeric_limits<double>::infinity();
    timer.action = nullptr;
}

// The action is taken out and the timer dropped before the call, so the action may cancel its own
// handle or start timers that move the list.
void runSingle(TimerId id, double due) {
    Timer* timer = findTimer(id);
    if (!timer || timer->isOver()) return;
    auto action = std::move(timer->action);
    dropTimer(*timer);
    running::callPlanned(due, action);
}

void runEndless(TimerId id) {
    Timer* timer = findTimer(id);
    // Short periods tick several times, so that their rate holds; what a stall has missed is skipped.
    double last = realTime + running::frameLength / 2;
    // At least one period stays to be run. With a period of 20, `last` at 1000 and a tick due at
    // 500, `missed` is 950: the due time moves on by 23 periods to 960, and the ticks of 960, 980
    // and 1000 are called.
    double missed = last - std::max(timer->period, longestStep);
    if (timer->due <= missed)
        timer->due += (std::floor((missed - timer->due) / timer->period) + 1) * timer->period;
    while (timer && !timer->isOver() && timer->due <= last) {
        // A copy, as the action is needed again and may cancel its own timer while it runs.
        auto action = timer->action;
        double due = timer->due;
        timer->due += timer->period;
        // The due time is on the real clock, callPlanned() expects the game's: the distance from
        // now is carried over. The call may have moved the list, so the timer is looked up anew.
        running::callPlanned(due - realTime + running::now, action);
        timer = findTimer(id);
    }
}

void runTimers() {
    struct Due {
        TimerId id;
        double due;
        bool endless;
    };
    // Collected first and called later, because actions may add to `timers`. What is kept is the
    // distance from now, which makes due times of both clocks comparable; equal ones run in the
    // order of their start.
    std::vector<Due> due;
    for (const Timer& timer : timers) {
        double now = timer.period > 0 ? realTime : running::now;
        // Half a frame ahead counts as due, which picks the nearest frame: with frames of 16 ms, a
        // timer due in 7 ms runs now, one due in 9 ms waits.
        if (timer.bornIn < running::frameNumber && timer.due <= now + running::frameLength / 2)
            due.push_back({timer.id, timer.due - now, timer.period > 0});
    }
    std::stable_sort(due.begin(), due.end(), [](const Due& a, const Due& b) { return a.due < b.due; });
    for (const Due& each : due) {
        if (each.endless)
            runEndless(each.id);
        else
            runSingle(each.id, each.due + running::now);
    }
    std::erase_if(timers, [](const Timer& timer) { return timer.isOver(); });
}

}  // namespace

namespace running {

double now = 0;
std::uint64_t frameNumber = 0;

namespace {
// Set only while a planned action runs; outside, base() is the frame's time.
std::optional<double> plannedNow;
}

double base() { return plannedNow.value_or(now); }

// A delay due at 100 may run in the frame at 108; after(50) called inside it is then due at 150,
// not 158. A moment more than a frame back is moved up to one frame back.
void callPlanned(double due, const std::function<void()>& action) {
    auto before = std::exchange(plannedNow, std::max(due, now - frameLength));
    action();
    plannedNow = before;
}

}  // namespace running

double gameTime() { return running::now; }

double monotonicTime() {
    if (isStepped) return realTime;
    using namespace std::chrono;
    return duration<double, std::milli>(steady_clock::now().time_since_epoch()).count();
}

std::int64_t deviceSeconds() {
    if (turnedClock) return turnedClock + std::int64_t((realTime - turnedAt) / 1000);
    return std::time(nullptr);
}

std::tm deviceDate(std::int64_t epochSeconds) {
    std::time_t seconds = epochSeconds;
    std::tm date = {};
    localtime_r(&seconds, &date);
    return date;
}

// Of the two clocks only one goes on meanwhile.
double secondsAsleep() {
    if (isStepped) return sleptInTests;
    auto read = [](clockid_t clock) {
        std::timespec time = {};
        clock_gettime(clock, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    };
    return read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC);
}

double processorSeconds() { return isStepped ? realTime / 1000 : double(std::clock()) / CLOCKS_PER_SEC; }

TimerId after(double ms, Owner owner, std::function<void()> action) {
    return startTimer(running::base() + ms, 0, std::move(owner), std::move(action));
}

TimerId every(double ms, Owner owner, std::function<void()> action) {
    // A period of 0 would mark a single delay, and runEndless() divides by it.
    double period = std::max(ms, 1.0);
    // The planned moment, brought from the game's clock to the real one.
    double start = realTime + running::base() - running::now;
    return startTimer(start + period, period, std::move(owner), std::move(action));
}

void cancel(TimerId& timer) {
    if (Timer* found = findTimer(std::exchange(timer, 0))) dropTimer(*found);
}

FrameListener onEachFrame(std::function<void()> action) {
    listeners.push_back({++lastListener, std::move(action)});
    return lastListener;
}

// The action needs its own handle to stop itself, but the handle exists only after the action is
// handed over; so both share a place that is filled in afterwards.
FrameListener onEachFrame(Owner owner, std::function<void()> action) {
    auto listener = std::make_shared<FrameListener>();
    *listener = onEachFrame(
        [=, action = std::move(action)] { owner->ended() ? stopEachFrame(*listener) : action(); });
    return *listener;
}

// Only empties the action, because runFrameListeners() may be walking the list by index.
void stopEachFrame(FrameListener& listener) {
    FrameListener id = std::exchange(listener, 0);
    auto found = std::ranges::lower_bound(listeners, id, {}, &Listener::id);
    if (found != listeners.end() && found->id == id) found->action = nullptr;
}

void turnDeviceClock(std::int64_t epochSeconds) {
    turnedClock = epochSeconds;
    turnedAt = realTime;
}

void sleepThrough(std::int64_t seconds) {
    turnDeviceClock(deviceSeconds() + seconds);
    sleptInTests += double(seconds);
}

namespace steps {

// Ids and the frame number run on, so a handle from before the reset meets no new timer.
void resetClock(bool stepped) {
    isStepped = stepped;
    timers.clear();
    listeners.clear();
    running::clearTweens();
    running::now = realTime = turnedAt = sleptInTests = 0;
    turnedClock = 0;
}

void advanceClock(double ms) {
    running::frameNumber++;
    realTime += ms;
    // A frame of 200 ms adds 200 to the real time but 50 here, so a delay of 100 ms still has
    // frames before its end.
    running::now += std::min(ms, longestStep);
}

void runTimersAndTweens() {
    runTimers();
    running::runTweens();
}

void runFrameListeners() {
    // Listeners added meanwhile start in the next frame; removed ones are not called again.
    for (std::size_t i = 0, count = listeners.size(); i < count; i++)
        if (auto action = listeners[i].action) action();
    std::erase_if(listeners, [](const Listener& each) { return !each.action; });
}

}  // namespace steps
