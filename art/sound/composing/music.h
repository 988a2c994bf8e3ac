// Lets a band play a score: from the arrangement to the finished files.
#pragma once

#include "art/sound/composing/samples.h"
#include "art/sound/composing/score.h"
#include "art/sound/composing/sound.h"

namespace composing {

struct Recording {
    Stereo intro;  // empty when there is none; flows into the loop without a seam
    Stereo main;   // the loop, whose end flows into its start; or a piece that ends
};

Recording record(const Score& score, SoundLibrary& library);

}  // namespace composing
