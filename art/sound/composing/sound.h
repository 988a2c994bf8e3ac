// A sound as its file describes it: layers that ring together. Effects are sounds with their own notes;
// instruments are sounds that get their notes from a score. The README beside this folder lists the words.
#pragma once

#include "art/sound/composing/curve.h"

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace composing {

// What a layer is asked to play.
struct Note {
    double start = 0;     // seconds
    double length = 0.5;  // until the key is let go
    double pitch = 330;   // Hz
    double strength = 0.8;
    unsigned seed = 0;  // equal notes with equal seeds give equal samples
};

// One partial of a struck body: wood, metal, skin.
struct Mode {
    double ratio;
    double gain;
    double ring;  // seconds until it has fallen by 60 dB
};

// A bump or a dip in the sound of a body, or the resonance of a throat.
struct Resonance {
    double pitch;
    double decibels;
    double width;  // Hz
};

struct Sound;

struct Layer {
    enum class Source { Wave, Noise, Pluck, Modes, Taps, Instrument };
    Source source = Source::Wave;
    std::vector<double> harmonics{1};
    std::vector<Mode> modes;
    std::shared_ptr<const Sound> instrument;
    Curve taps;            // blows a second of a creaking or crackling thing
    double uneven = 0.06;  // how irregular they are: a hinge hardly, a fire wholly
    double pluckAt = 0.2;  // where on the string
    double ring = 2;
    double dark = 0.3;  // how fast the string loses its upper partials, 0 to 1

    double level = 0;  // dB against the other layers, as the ear hears it
    double pan = 0;
    double tune = 0;        // semitones from the note
    double fixedPitch = 0;  // Hz, for layers that don't follow the note
    Curve bend;             // semitones over time
    double vibratoRate = 0, vibratoDepth = 0, vibratoDelay = 0;
    double flutterRate = 0, flutterDepth = 0;  // of the loudness
    int players = 1;
    double detune = 0;  // semitones between the outermost players
    double width = 0;   // how far the players sit apart, 0 to 1

    double attack = 0.002, fall = 0, sustain = 1, release = 0.03;
    std::optional<Curve> shape;  // loudness over time, in place of the four above
    std::optional<Curve> lowpass, highpass, band;
    double narrow = 1;  // the band's width: higher is narrower
    double follow = 0;  // how far filters go with the note: 0 not at all, 1 wholly
    double touch = 0;   // octaves that the lowpass opens from the softest to the strongest note
    std::vector<Resonance> resonances;
    double drive = 0;

    std::vector<Note> notes{Note{}};  // of an effect; of an instrument: the note that it is weighed by
    double lasts = 1.5;               // how long these keys are held
};

// A recorded instrument by its number in the soundfont; drums lie on the keys of bank 128.
struct Recorded {
    int program = 0, bank = 0, key = 0;  // a key: in place of the written note
};

struct Sound {
    std::optional<Recorded> recorded;  // plays in scores, in place of the layers
    double loudness = -20;
    int takes = 1;  // how many of it are made, for what is heard again and again
    double roomSize = 0, roomShare = 0;
    std::vector<Resonance> body;
    std::vector<Layer> layers;
};

// Reads effects and instruments; keeps the instruments, which scores and effects share.
class SoundLibrary {
public:
    explicit SoundLibrary(std::filesystem::path instruments) : folder_(std::move(instruments)) {}
    std::shared_ptr<const Sound> instrument(const std::string& name);
    Sound read(const std::vector<Line>& page);

private:
    std::filesystem::path folder_;
    std::map<std::string, std::shared_ptr<const Sound>> instruments_;
};

// The same blow once more, as no two are alike: 0 is the sound as it is written.
Sound takeOf(Sound sound, int take);

// The instruments' folder stands beside the file's, or further up.
std::filesystem::path instrumentsNear(const std::filesystem::path& file);

double gainOf(double decibels);
double pitchOf(double midiKey);             // 69 is 440 Hz
double readPitch(const std::string& word);  // "c#5" or Hz; 0 when it is neither

}  // namespace composing
