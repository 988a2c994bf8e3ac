/*
 * Reads the words of a sound file into a Sound with its layers, and holds the conversions between
 * decibels, keys and Hz. SoundLibrary::read handles the words for the whole sound itself and
 * passes the others to a table of small functions, which write into the layer begun last. A layer
 * may name an instrument, which the library reads from its folder and keeps, so reading one sound
 * can lead to reading others. takeOf then makes variations of a finished sound without touching
 * the first.
 */
#include "art/sound/composing/sound.h"

#include "art/sound/composing/chance.h"

#include <array>
#include <cmath>
#include <functional>

namespace composing {

namespace {

constexpr int sawHarmonics = 400;

// Gives the strength of each harmonic, with the fundamental first. A saw falls as 1/n, a square
// does so on odd harmonics only, and a triangle goes 1, -1/9, 1/25. Any other wave is written as
// its own list of strengths.
std::vector<double> harmonicsOf(const Line& line) {
    const std::string& name = line.word(1);
    if (name == "sine") return {1};
    std::vector<double> harmonics;
    if (name == "saw" || name == "square" || name == "triangle") {
        for (int n = 1; n <= sawHarmonics; n++) {
            bool sounds = name == "saw" || n % 2 == 1;
            double fall = name == "triangle" ? (n % 4 == 1 ? 1.0 : -1.0) / n : 1.0;
            // Silent harmonics are stored as zero, because the place in the list tells which
            // harmonic is meant.
            harmonics.push_back(sounds ? fall / n : 0);
        }
        return harmonics;
    }
    for (std::size_t i = 1; i < line.words.size(); i++)
        harmonics.push_back(line.number(i));
    return harmonics;
}

// "2.76:-6:0.4" in every word.
std::vector<std::array<double, 3>> triplesIn(const Line& line) {
    std::vector<std::array<double, 3>> triples;
    for (std::size_t i = 1; i < line.words.size(); i++) {
        // The pieces become a Line with the same place, so a bad number in them is reported where
        // it stands in the page.
        Line parts{line.place, split(line.words[i], ':')};
        triples.push_back({parts.number(0), parts.number(1), parts.number(2)});
    }
    return triples;
}

std::vector<Mode> modesIn(const Line& line) {
    std::vector<Mode> modes;
    // A mode's decibels become a factor here, -6 giving about 0.5, while resonances keep theirs as
    // decibels.
    for (const auto& [ratio, decibels, ring] : triplesIn(line))
        modes.push_back({ratio, gainOf(decibels), ring});
    return modes;
}

std::vector<Resonance> resonancesIn(const Line& line) {
    std::vector<Resonance> resonances;
    for (const auto& [pitch, decibels, width] : triplesIn(line))
        resonances.push_back({pitch, decibels, width});
    return resonances;
}

// "0.1:c5:0.6": when, which pitch, how strong (0.8 when not said); without the pitch for what has none.
std::vector<Note> notesIn(const Line& line, bool pitched) {
    std::vector<Note> notes;
    for (std::size_t i = 1; i < line.words.size(); i++) {
        Line parts{line.place, split(line.words[i], ':')};
        Note note;
        note.start = parts.number(0);
        if (pitched) note.pitch = readPitch(parts.word(1));
        // Without a pitch the note keeps its 330 Hz and passes this check.
        if (note.pitch <= 0) line.fail("\"" + line.words[i] + "\" names no pitch");
        // The strength moves up one place when no pitch is written: "0.1:c5:0.6" and "0.1:0.6"
        // both end with it.
        note.strength = parts.number(pitched ? 2 : 1, 0.8);
        // The word's place gives each note of the line a seed of its own, so that equal notes
        // don't sound the same.
        note.seed = unsigned(i);
        notes.push_back(note);
    }
    return notes;
}

using Reader = std::function<void(Layer&, const Line&)>;

// The table is built once, at the first call. Each function overwrites what it sets, so of two
// equal words in a layer the later one counts.
const std::map<std::string, Reader>& layerWords() {
    static const std::map<std::string, Reader> words = {
        {"wave", [](Layer& l, const Line& line) { l.harmonics = harmonicsOf(line); }},
        {"noise", [](Layer& l, const Line&) { l.source = Layer::Source::Noise; }},
        {"pluck",
         [](Layer& l, const Line& line) {
             l.source = Layer::Source::Pluck;
             l.pluckAt = line.number(1, 0.2);
         }},
        {"modes",
         [](Layer& l, const Line& line) {
             l.source = Layer::Source::Modes;
             l.modes = modesIn(line);
         }},
        {"taps",
         [](Layer& l, const Line& line) {
             l.source = Layer::Source::Taps;
             l.taps = Curve(line, 1);
         }},
        {"uneven", [](Layer& l, const Line& line) { l.uneven = line.number(1); }},
        {"ring", [](Layer& l, const Line& line) { l.ring = line.number(1); }},
        {"dark", [](Layer& l, const Line& line) { l.dark = line.number(1); }},
        {"level", [](Layer& l, const Line& line) { l.level = line.number(1); }},
        {"pan", [](Layer& l, const Line& line) { l.pan = line.number(1); }},
        {"tune", [](Layer& l, const Line& line) { l.tune = line.number(1); }},
        {"pitch", [](Layer& l, const Line& line) { l.fixedPitch = readPitch(line.word(1)); }},
        {"bend", [](Layer& l, const Line& line) { l.bend = Curve(line, 1); }},
        {"vibrato",
         [](Layer& l, const Line& line) {
             l.vibratoRate = line.number(1);
             l.vibratoDepth = line.number(2);
             l.vibratoDelay = line.number(3, 0);
         }},
        {"flutter",
         [](Layer& l, const Line& line) {
             l.flutterRate = line.number(1);
             l.flutterDepth = line.number(2);
         }},
        {"players",
         [](Layer& l, const Line& line) {
             // "players 5" alone also sets a detune of 0.1 and a width of 0.6. A "width" line must
             // therefore come after this one to have its say.
             l.players = int(line.number(1));
             l.detune = line.number(2, 0.1);
             l.width = line.number(3, 0.6);
         }},
        {"attack", [](Layer& l, const Line& line) { l.attack = line.number(1); }},
        {"fall",
         [](Layer& l, const Line& line) {
             // "fall 0.3" alone lets the sound die away to nothing, though a layer without this
             // word holds its full level.
             l.fall = line.number(1);
             l.sustain = line.number(2, 0);
         }},
        {"release", [](Layer& l, const Line& line) { l.release = line.number(1); }},
        {"shape", [](Layer& l, const Line& line) { l.shape = Curve(line, 1); }},
        {"lowpass", [](Layer& l, const Line& line) { l.lowpass = Curve(line, 1); }},
        {"highpass", [](Layer& l, const Line& line) { l.highpass = Curve(line, 1); }},
        {"band", [](Layer& l, const Line& line) { l.band = Curve(line, 1); }},
        {"narrow", [](Layer& l, const Line& line) { l.narrow = line.number(1); }},
        {"follow", [](Layer& l, const Line& line) { l.follow = line.number(1); }},
        {"touch", [](Layer& l, const Line& line) { l.touch = line.number(1); }},
        {"resonances", [](Layer& l, const Line& line) { l.resonances = resonancesIn(line); }},
        {"drive", [](Layer& l, const Line& line) { l.drive = line.number(1); }},
        {"play", [](Layer& l, const Line& line) { l.notes = notesIn(line, true); }},
        {"at", [](Layer& l, const Line& line) { l.notes = notesIn(line, false); }},
        {"lasts", [](Layer& l, const Line& line) { l.lasts = line.number(1); }},
        {"width", [](Layer& l, const Line& line) { l.width = line.number(1); }},
    };
    return words;
}

}  // namespace

std::shared_ptr<const Sound> SoundLibrary::instrument(const std::string& name) {
    // The reference stays good while the read below adds other instruments, as a std::map does not
    // move its entries. The entry is empty until that read ends, so an instrument must not lead
    // back to itself. If the read throws, the next call tries again.
    auto& kept = instruments_[name];
    if (!kept) kept = std::make_shared<const Sound>(read(readPage(folder_ / (name + ".sound"))));
    return kept;
}

Sound SoundLibrary::read(const std::vector<Line>& page) {
    Sound sound;
    for (const Line& line : page) {
        const std::string& word = line.words[0];
        // Words for the whole sound are checked before the layers, so they may also stand below a
        // layer.
        if (word == "layer") {
            sound.layers.emplace_back();
        } else if (word == "loudness") {
            sound.loudness = line.number(1);
        } else if (word == "takes") {
            sound.takes = int(line.number(1));
        } else if (word == "room") {
            sound.roomSize = line.number(1);
            sound.roomShare = line.number(2);
        } else if (word == "recorded") {
            sound.recorded = {int(line.number(1)), int(line.number(2, 0)), int(line.number(3, 0))};
        } else if (word == "body") {
            sound.body = resonancesIn(line);
        } else if (sound.layers.empty()) {
            line.fail("\"" + word + "\" must follow a layer");
        } else if (word == "instrument") {
            // This word is handled here and not in the table, because it needs the library to find
            // the other sound.
            sound.layers.back().source = Layer::Source::Instrument;
            sound.layers.back().instrument = instrument(line.word(1));
        } else if (const auto reader = layerWords().find(word); reader != layerWords().end()) {
            reader->second(sound.layers.back(), line);
        } else {
            line.fail("unknown word \"" + word + "\"");
        }
    }
    return sound;
}

// Another place is struck, harder or softer, and has partials of its own. The second take does the opposite.
Sound takeOf(Sound sound, int take) {
    if (take == 0) return sound;
    // Takes 1 and 2 share seed 1, takes 3 and 4 share seed 2, and so on. Each pair draws the same
    // numbers in the same order.
    Chance chance{unsigned(take + 1) / 2};
    // Odd takes go one way and even takes the other: where take 1 is tuned 3 semitones up, take 2
    // goes 3 down.
    double side = take % 2 == 0 ? -1 : 1;
    // Only the sign of the noise is used, so each change has its full size and no take comes out
    // nearly like the written sound.
    auto upOrDown = [&](double most) { return side * (chance.noise() < 0 ? -most : most); };
    for (Layer& layer : sound.layers) {
        double higher = upOrDown(3);  // semitones
        layer.level += upOrDown(4);
        layer.tune += higher;
        for (Mode& mode : layer.modes)
            mode.gain *= gainOf(upOrDown(4));
        for (Note& note : layer.notes) {
            note.seed += unsigned(take);
            // Noise has no pitch to be tuned, so the step goes into the note, at about 523 or 370
            // Hz in place of 440, and the filters are made to follow it.
            if (layer.source == Layer::Source::Noise) note.pitch = pitchOf(69 + higher);
        }
        if (layer.source == Layer::Source::Noise) layer.follow = 1;
    }
    return sound;
}

std::filesystem::path instrumentsNear(const std::filesystem::path& file) {
    // The path is made absolute first, since a bare file name has no folders above it to climb.
    std::filesystem::path folder = std::filesystem::absolute(file).parent_path();
    while (!std::filesystem::exists(folder / "instruments") && folder.has_relative_path())
        folder = folder.parent_path();
    // When no folder is found up to the root, this is a path that does not exist.
    return folder / "instruments";
}

// For amplitudes, not power: 20 dB is a factor of 10.
double gainOf(double decibels) { return std::pow(10, decibels / 20); }

double pitchOf(double midiKey) { return 440 * std::exp2((midiKey - 69) / 12); }

// The result is in Hz for both ways of writing: "c#5" is key 12 * 6 + 0 + 1 = 73, about 554 Hz,
// and "440" is taken as it stands. What is neither gives 0, which callers test for.
double readPitch(const std::string& word) {
    static const std::string letters = "c d ef g a b";
    // A letter's place in this string is its distance from c in semitones, so the spaces stand for
    // the black keys and must stay.
    auto step = letters.find(word.empty() ? '?' : word[0]);
    if (step == std::string::npos) return std::atof(word.c_str());
    bool sharp = word.find('#') != std::string::npos;
    // The search starts at the second character, so that the note b is not taken for a flat: "b3"
    // is key 59 and "bb3" is 58.
    bool flat = word.find('b', 1) != std::string::npos;
    // The octave is the last character and a single digit, so a note name must end with it.
    int octave = word.back() - '0';
    return pitchOf(12 * (octave + 1) + int(step) + sharp - flat);
}

}  // namespace composing
