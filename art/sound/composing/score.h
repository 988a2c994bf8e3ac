// A piece of music as its file writes it: a band, sections with chords, and for each player what it does
// in each bar. The README beside this folder tells how a score is written.
#pragma once

#include "art/sound/composing/curve.h"
#include "art/sound/composing/harmony.h"

#include <map>
#include <string>
#include <vector>

namespace composing {

struct Musician {
    std::string name, instrument;
    double level = 0;  // dB against the whole, as the ear hears it
    double pan = 0;
    double far = 0.25;  // how much of the room is heard, 0 to 1
    int low = 60;       // the lowest note for chords; the pitch of a drum
};

// What one player does in a section: a verb with its words, and bars that repeat until the section ends.
struct Part {
    Line line;
    std::string verb;
    std::vector<std::string> bars;
};

struct Section {
    std::string name;
    Key key;
    double power = 0.7, grow = 0;  // how strong it starts, and what it gains until its end
    double slower = 0;             // share of the tempo that is lost until its end
    std::vector<std::string> chords;
    Line chordLine;
    std::map<std::string, Part> parts;  // by musician
};

struct Score {
    double tempo = 100;     // beats a minute
    int bar = 8, beat = 2;  // in eighths
    double swing = 0;       // how late every second eighth comes, in eighths
    double loudness = -18;
    double room = 1.8;
    std::vector<Musician> band;
    std::map<std::string, Section> sections;
    // The order of the sections: an intro that is heard once, then a loop; or a piece that ends.
    std::vector<std::string> intro, loop, once;
};

Score readScore(const std::vector<Line>& page);
Score readScore(const std::filesystem::path& file);
// A file may begin with "like M0": it is that piece, with what follows changed.
std::vector<Line> scorePage(const std::filesystem::path& file);

}  // namespace composing
