// Keys and chords: which notes belong together, for scores and for whoever plays along with them.
#pragma once

#include "art/sound/composing/curve.h"

#include <string>
#include <vector>

namespace composing {

// Notes are numbered by semitones, 60 is the middle c. A pitch class is such a number from 0 to 11.
int pitchClass(int key);
std::string keyName(int key);  // "f#5"

class Key {
public:
    Key() = default;
    explicit Key(const Line& line);  // "key D", "key A minor", "key G dorian"
    // How many semitones the key raises a letter: the f of D major gives 1.
    int alteration(char letter) const;
    bool has(int key) const;
    // The note of the scale that lies `steps` below or above.
    int move(int key, int steps) const;

private:
    int fifths_ = 0;
};

struct Chord {
    std::string name;
    int root = 0;            // pitch class
    int bass = 0;            // pitch class
    std::vector<int> tones;  // semitones above the root, from the root up

    bool has(int key) const;
    // The tone that musicians call by this number: 1 is the bass, 3 the third, 8 the octave.
    int degree(int number, int low, const Key& key) const;
    // Every tone of the chord from `low` to `high`, upwards.
    std::vector<int> between(int low, int high) const;
};

// "Am7", "F#dim", "Bb/D". Fails with the line's place when it is no chord.
Chord readChord(const std::string& name, const Line& line);

// The voices of a chord that lie nearest to those of the last one.
std::vector<int> voiceChord(const Chord& chord, int voices, int low, const std::vector<int>& last);

}  // namespace composing
