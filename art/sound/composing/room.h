// The room in which everything is played: a reverb by a feedback delay network.
#pragma once

#include "art/sound/composing/samples.h"

namespace composing {

// Only what the room gives back; it dies away within `seconds`.
Stereo reverberate(const Stereo& dry, double seconds);

}  // namespace composing
