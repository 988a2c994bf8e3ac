// Time: the clocks of the game, timers, and the per-frame event. In tests all clocks follow the frames, and
// the device's can be turned.
#pragma once

#include "engine/life.h"

#include <cstdint>
#include <ctime>
#include <functional>

// Milliseconds that the game has run, suspensions left out, a slow frame counted as 50; stands still within a
// frame.
double gameTime();
// Milliseconds of a clock that never jumps; for measuring frames.
double monotonicTime();
// The device's own clock: whole epoch seconds, and the local date and time, of now or of any moment.
std::int64_t deviceSeconds();
std::tm deviceDate(std::int64_t epochSeconds = deviceSeconds());
// Seconds that the machine has slept so far. A clock that is set doesn't change them.
double secondsAsleep();
// Seconds of processor time; for decoration only.
double processorSeconds();

using TimerId = std::uint64_t;  // 0 is no timer

// Calls once, in the frame nearest to the planned moment, at the earliest in the next frame. A timer
// started from inside a timer or a tween's end counts from that one's planned moment, so that chains keep
// their sum.
TimerId after(double ms, Owner owner, std::function<void()> action);
// Calls again and again, to plan. Several ticks may fall into one frame; those missed in a stall are skipped.
TimerId every(double ms, Owner owner, std::function<void()> action);
// Ends a timer, also from inside its own call, and sets the handle to 0; cancelling nothing is fine.
void cancel(TimerId& timer);

using FrameListener = std::uint64_t;  // 0 is no listener

// Called once a frame, after timers and tweens, before drawing; first in the next frame.
FrameListener onEachFrame(std::function<void()> action);
FrameListener onEachFrame(Owner owner, std::function<void()> action);
void stopEachFrame(FrameListener& listener);

// For tests: what the device's clock shows from now on, counted on by the game's time.
void turnDeviceClock(std::int64_t epochSeconds);
// For tests: as if the machine had slept between two frames.
void sleepThrough(std::int64_t seconds);
