// How loud a sound is to the ear, in dB below full scale: LUFS as ITU-R BS.1770 measures them. Deep tones
// count less, high ones more.
#pragma once

#include "art/sound/composing/samples.h"

namespace composing {

// Of music: the average of all that isn't silence or a pause.
double loudness(const Stereo& sound);
// Of short sounds: the loudest fifth of a second.
double loudestMoment(const Stereo& sound);

// Brings loud and soft passages half way to `target` dB, slowly enough that nobody hears a hand at work.
void evenOut(Stereo& sound, double target, bool loop);

}  // namespace composing
