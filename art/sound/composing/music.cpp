#include "art/sound/composing/music.h"

#include "art/sound/composing/arrange.h"
#include "art/sound/composing/filters.h"
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/orchestra.h"
#include "art/sound/composing/room.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace composing {

namespace {

constexpr double seamTime = 0.06;  // seconds in which an intro goes over into the loop's own end

std::vector<Note> notesOf(const std::vector<Tone>& tones, const Arrangement& arrangement) {
    std::vector<Note> notes;
    for (const Tone& tone : tones) {
        double start = arrangement.secondsAt(tone.at);
        double length = arrangement.secondsAt(tone.at + tone.length) - start;
        notes.push_back({start + tone.delay, length, pitchOf(tone.key), tone.strength, tone.seed});
    }
    return notes;
}

// Moves the whole part to one side without losing what its other side plays.
void place(Stereo& part, double pan) {
    double angle = (1 + pan) * std::numbers::pi / 4;
    const Frame sides =
        both(std::numbers::sqrt2_v<float>) * Frame{float(std::cos(angle)), float(std::sin(angle))};
    for (Frame& frame : part) {
        float middle = 0.5f * (frame[0] + frame[1]), side = 0.5f * (frame[0] - frame[1]);
        frame = both(middle) * sides + Frame{side, -side};
    }
}

// Below the lowest string there is only rumble; above the flutes a little more air does the whole good.
void polish(Stereo& whole) {
    Filter rumble(30, 0.7), air(3200, 0.6);
    for (Frame& frame : whole) {
        rumble.step(frame);
        air.step(rumble.high());
        frame = rumble.high() + both(0.45f) * air.high();
    }
}

// The levels are found on the main take, and hold for its intro as well.
class Mixer {
public:
    Mixer(const Score& score, SoundLibrary& library) : score_(score), library_(library) {}

    Stereo play(const Arrangement& arrangement) {
        Stereo dry, send;
        for (const Musician& musician : score_.band) {
            auto tones = arrangement.tones.find(musician.name);
            if (tones == arrangement.tones.end()) continue;
            Stereo part =
                playPart(library_.instrument(musician.instrument), notesOf(tones->second, arrangement));
            const auto [gain, isNew] = gains_.try_emplace(musician.name, 1);
            if (isNew) gain->second = gainOf(musician.level - 20 - composing::loudness(part));
            place(part, musician.pan);
            mix(dry, part, 0, gain->second);
            mix(send, part, 0, gain->second * musician.far);
        }
        mix(dry, reverberate(send, score_.room));
        polish(dry);
        return dry;
    }

private:
    const Score& score_;
    SoundLibrary& library_;
    std::map<std::string, double> gains_;
};

// The last moments of the intro become those of the loop, so that the loop's start follows both alike.
void join(Stereo& intro, const Stereo& loop) {
    auto length = std::size_t(seamTime * sampleRate);
    for (std::size_t i = 0; i < length; i++) {
        float share = float(i + 1) / float(length);
        std::size_t here = intro.size() - length + i, there = loop.size() - length + i;
        intro[here] += both(share) * (loop[there] - intro[here]);
    }
}

std::size_t evenLength(const Arrangement& arrangement) {
    return samplesIn(arrangement.barSeconds.back()) & ~std::size_t(1);
}

}  // namespace

Recording record(const Score& score, SoundLibrary& library) {
    Recording recording;
    Mixer mixer(score, library);
    bool loops = !score.loop.empty();
    Arrangement main = arrange(score, loops ? score.loop : score.once);
    recording.main = mixer.play(main);
    if (loops) foldTail(recording.main, evenLength(main));
    if (!score.intro.empty()) {
        Arrangement intro = arrange(score, score.intro);
        recording.intro = mixer.play(intro);
        recording.intro.resize(evenLength(intro));
    }
    double middle = loudness(recording.main);
    evenOut(recording.main, middle, loops);
    evenOut(recording.intro, middle, false);
    double gain = gainOf(score.loudness - loudness(recording.main));
    for (Stereo* take : {&recording.main, &recording.intro}) {
        scale(*take, gain);
        roundPeaks(*take);
    }
    if (!loops) trimAndFade(recording.main, 0.5);
    if (!score.intro.empty()) join(recording.intro, recording.main);
    return recording;
}

}  // namespace composing
