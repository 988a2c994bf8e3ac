/*
 * Turns the names of keys and chords into semitone numbers and picks the notes to play from them.
 * A key is kept as one count of fifths, from which alteration() works out the sharp or flat of a
 * letter; has() and move() build on that. A chord is a root, a bass and a list of distances.
 * readChord() fills it in, and voiceChord() tries selections of its notes and keeps the one that
 * strain() rates lowest.
 */
#include "art/sound/composing/harmony.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>

namespace composing {

namespace {

const std::string fifths = "fcgdaeb";  // sharps come in this order, flats in the other
constexpr std::array<int, 7> semitonesOfLetters = {9, 11, 0, 2, 4, 5, 7};  // a to g

int letterClass(char letter) { return semitonesOfLetters[std::size_t(letter - 'a')]; }

// The order of the tones matters: strain() weighs a missing tone by its place in the list. Ninths
// stand at 13 or 14, above the octave, where degree() looks for them.
const std::map<std::string, std::vector<int>>& chordKinds() {
    static const std::map<std::string, std::vector<int>> kinds = {
        {"", {0, 4, 7}},          {"m", {0, 3, 7}},          {"7", {0, 4, 7, 10}},
        {"maj7", {0, 4, 7, 11}},  {"m7", {0, 3, 7, 10}},     {"sus4", {0, 5, 7}},
        {"sus2", {0, 2, 7}},      {"7sus4", {0, 5, 7, 10}},  {"dim", {0, 3, 6}},
        {"dim7", {0, 3, 6, 9}},   {"m7b5", {0, 3, 6, 10}},   {"aug", {0, 4, 8}},
        {"6", {0, 4, 7, 9}},      {"m6", {0, 3, 7, 9}},      {"5", {0, 7}},
        {"9", {0, 4, 7, 10, 14}}, {"m9", {0, 3, 7, 10, 14}}, {"maj9", {0, 4, 7, 11, 14}},
        {"add9", {0, 4, 7, 14}},  {"madd9", {0, 3, 7, 14}},  {"7b9", {0, 4, 7, 10, 13}},
        {"mmaj7", {0, 3, 7, 11}},
    };
    return kinds;
}

// Reads "F#" or "Bb" off the front of a chord's name; -1 when there is none.
int takeRoot(std::string& name) {
    if (name.empty() || name[0] < 'A' || name[0] > 'G') return -1;
    int root = letterClass(char(name[0] - 'A' + 'a'));
    name.erase(0, 1);
    for (; !name.empty() && (name[0] == '#' || name[0] == 'b'); name.erase(0, 1))
        root += name[0] == '#' ? 1 : -1;
    // "Cb" comes to 0 - 1; wrapped to 11, it can't be taken for the -1 of a missing root.
    return pitchClass(root);
}

// How badly a choice of voices sounds after the last one.
double strain(const Chord& chord, const std::vector<int>& voices, double centre,
              const std::vector<int>& last) {
    // Lower is better. For C major, 60 64 67 after 59 62 67 costs 1 + 2 + 0 for the moves, nothing
    // for gaps or missing tones, and with a centre of 64 another 0.7 * 0.33, about 3.2 in all.
    double sum = 0, middle = 0;
    for (std::size_t i = 0; i < voices.size(); i++) {
        middle += voices[i] / double(voices.size());
        if (i > 0 && voices[i] - voices[i - 1] < 3) sum += 4;
        // Voices are compared by position from the bottom; without a last chord, moving costs
        // nothing.
        if (i < last.size()) sum += std::abs(voices[i] - last[i]);
    }
    for (std::size_t tone = 0; tone < chord.tones.size(); tone++) {
        bool there = std::any_of(voices.begin(), voices.end(), [&](int voice) {
            return pitchClass(voice - chord.root - chord.tones[tone]) == 0;
        });
        // A missing second tone, mostly the third, costs most; the fifth is the easiest to do
        // without.
        if (!there) sum += tone == 1 ? 12 : tone == 2 ? 3 : 6;
    }
    return sum + 0.7 * std::abs(middle - centre);
}

}  // namespace

// In C++ the remainder of a negative number is negative or zero, hence the second step: -1 gives
// 11.
int pitchClass(int key) { return (key % 12 + 12) % 12; }

std::string keyName(int key) {
    static const std::array<const char*, 12> names = {"c",  "c#", "d",  "eb", "e",  "f",
                                                      "f#", "g",  "ab", "a",  "bb", "b"};
    return names[std::size_t(pitchClass(key))] + std::to_string(key / 12 - 1);
}

Key::Key(const Line& line) {
    static const std::map<std::string, int> modes = {{"lydian", 1},  {"major", 0},  {"mixolydian", -1},
                                                     {"dorian", -2}, {"minor", -3}, {"phrygian", -4}};
    const std::string& tonic = line.word(1);
    std::string mode = line.words.size() > 2 ? line.words[2] : "major";
    auto place = fifths.find(char(std::tolower(tonic[0])));
    if (place == std::string::npos || !modes.contains(mode)) line.fail("unknown key");
    // C major is 0, each sharp adds one and each flat takes one away. D major is 3 - 1 = 2, D
    // dorian 3 - 1 - 2 = 0.
    fifths_ = int(place) - 1 + modes.at(mode);
    // Raising the tonic by a semitone moves the key seven fifths up: B is 5, Bb is -2.
    if (tonic.size() > 1) fifths_ += tonic[1] == '#' ? 7 : -7;
}

// With 2 fifths, f (place 0) and c (place 1) are sharp. With -1, only b (place 6) is flat, as -1 <
// 0.
int Key::alteration(char letter) const {
    int place = int(fifths.find(letter));
    if (fifths_ > place) return 1;
    return fifths_ < place - 6 ? -1 : 0;
}

bool Key::has(int key) const {
    return std::any_of(fifths.begin(), fifths.end(), [&](char letter) {
        return pitchClass(letterClass(letter) + alteration(letter) - key) == 0;
    });
}

// Walks by semitones and counts only notes of the scale, so `key` itself may lie outside it. From
// 62 in D major, two steps up pass 63 and 65 and end at 66. Zero steps return `key` unchanged.
int Key::move(int key, int steps) const {
    int direction = steps < 0 ? -1 : 1;
    for (int left = std::abs(steps); left > 0;) {
        key += direction;
        if (has(key)) --left;
    }
    return key;
}

bool Chord::has(int key) const {
    return std::any_of(tones.begin(), tones.end(),
                       [&](int tone) { return pitchClass(key - root - tone) == 0; });
}

// Numbers start at 1. Root and bass are taken at their lowest place from `low` up, so 1 and 8 can
// differ by more than an octave when the bass isn't the root.
int Chord::degree(int number, int low, const Key& key) const {
    int rootKey = low + pitchClass(root - low);
    if (number == 1) return low + pitchClass(bass - low);
    int octave = (number - 1) / 7, step = (number - 1) % 7;
    if (step == 0) return rootKey + 12 * octave;
    // The semitones that count as each step: a third may be 5, so that a sus4 chord gives its
    // fourth there.
    static const std::array<std::pair<int, int>, 7> ranges = {
        {{0, 0}, {13, 14}, {3, 5}, {5, 6}, {6, 8}, {8, 9}, {10, 11}}};
    for (int tone : tones) {
        if (tone >= ranges[std::size_t(step)].first && tone <= ranges[std::size_t(step)].second)
            return rootKey + tone % 12 + 12 * octave;
    }
    // No tone of the chord fits, so the scale supplies it: the sixth of C major in its own key is
    // five steps above 60, which is 69.
    return key.move(rootKey, step) + 12 * octave;
}

std::vector<int> Chord::between(int low, int high) const {
    std::vector<int> keys;
    for (int key = low; key <= high; key++) {
        if (has(key)) keys.push_back(key);
    }
    return keys;
}

Chord readChord(const std::string& name, const Line& line) {
    auto halves = split(name, '/');
    std::string kind = halves[0];
    // takeRoot() also strips the root from `kind`, so this has to come before the search: "Am7"
    // leaves "m7", "A" leaves the empty name of a major chord.
    Chord chord{name, takeRoot(kind), 0, {}};
    auto found = chordKinds().find(kind);
    if (chord.root < 0 || found == chordKinds().end()) line.fail("unknown chord \"" + name + "\"");
    chord.tones = found->second;
    chord.bass = chord.root;
    if (halves.size() > 1) {
        std::string bass = halves[1];
        chord.bass = takeRoot(bass);
        if (chord.bass < 0) line.fail("unknown bass in \"" + name + "\"");
    }
    return chord;
}

std::vector<int> voiceChord(const Chord& chord, int voices, int low, const std::vector<int>& last) {
    auto keys = chord.between(low, low + 8 + 4 * voices);
    double centre = low + 3 + 2 * voices;
    std::vector<int> best;
    double least = std::numeric_limits<double>::max();
    std::vector<bool> chosen(keys.size());
    // Starting with all the chosen ones in front, prev_permutation visits each selection once and
    // then stops. If there are fewer keys than voices, all of them are taken.
    std::fill_n(chosen.begin(), std::min(std::size_t(voices), keys.size()), true);
    do {
        std::vector<int> choice;
        for (std::size_t i = 0; i < keys.size(); i++) {
            if (chosen[i]) choice.push_back(keys[i]);
        }
        double badness = strain(chord, choice, centre, last);
        // Of equally good choices the first one stays, so the result is the same each time.
        if (badness < least) {
            least = badness;
            best = choice;
        }
    } while (std::prev_permutation(chosen.begin(), chosen.end()));
    return best;
}

}  // namespace composing
