// How work of other threads comes back to the game's thread. Only services of the engine include this.
#pragma once

#include <functional>

// Runs the answer on the game's thread, at the earliest in the next frame, in the order of calling. Any
// thread.
void answerLater(std::function<void()> answer);
