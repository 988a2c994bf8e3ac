// A throat that says short words: battle cries, cheers, groans. A voice file describes the throat and what it
// says, in syllables: "say 10001_001 call i-ku-zo" gives the file 10001_001.wav.
#pragma once

#include "art/sound/composing/curve.h"
#include "art/sound/composing/samples.h"

#include <string>
#include <vector>

namespace composing {

struct Saying {
    std::string name;
    std::string mood;  // calm, breath, call, cheer, shout, ask, hurt, faint
    std::vector<std::string> syllables;
    Line line;
};

struct Voice {
    double pitch = 180;   // Hz, when calm
    double throat = 1;    // its length against a grown man's: shorter sounds smaller and younger
    double breath = 0.1;  // how much air is heard
    double bright = 0.5;  // from veiled to ringing, 0 to 1
    double lively = 1;    // how far the tune of a word rises and falls
    double speed = 1;
    double growl = 0;  // every second beat of the voice is weaker, as in a beast's throat
    std::vector<Saying> sayings;
};

Voice readVoice(const std::vector<Line>& page);
Stereo say(const Voice& voice, const Saying& saying);

}  // namespace composing
