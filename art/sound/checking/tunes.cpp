/*
 * Measures the tunes of a score in figures that can be compared: range, moves, rests, rhythms, and
 * likeness to known tunes. It all rests on leadOf, which arranges one section alone and picks the
 * singer who stands out most, so the times of its tones count from that section's own start and
 * can be cut into bars here. checkTune prints the figures section by section, singingOf pools them
 * for a whole score, and checkKnown compares only the moves from note to note.
 */
#include "art/sound/checking/tunes.h"

#include "art/sound/checking/checks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <set>

namespace composing {

namespace {

constexpr double grace = 0.01;  // of an eighth: notes begin a hair before their place, or after it

// Where the notes of each bar begin: bars with the same text have the same rhythm.
std::vector<std::string> rhythmsOf(const Score& score, const std::string& section,
                                   const std::vector<Tone>& tones) {
    // Every bar of the section gets an entry, so one without notes stays an empty text and counts
    // as a rhythm of its own.
    std::vector<std::string> bars(score.sections.at(section).chords.size());
    for (const Tone& tone : tones) {
        char text[32];
        // One decimal hides small inaccuracies: in a bar of 8, a note at 9.5 gives 1.51 and so
        // "1.5", while one at 15.995 already counts as "0.0" of the next bar.
        std::snprintf(text, sizeof text, "%.1f ", std::fmod(tone.at + grace, score.bar));
        bars[std::size_t((tone.at + grace) / score.bar)] += text;
    }
    return bars;
}

// What the ear keeps: bars that move alike (rhythm, and up or down), whatever step they begin on.
std::vector<std::string> gesturesOf(const Score& score, const std::vector<Tone>& tones,
                                    std::vector<std::string> rhythms) {
    // The signs go behind the rhythm, so two bars are alike only if both agree. A move across the
    // bar line is left out. Keys 60, 64, 62 in one bar add a rise and a fall.
    for (std::size_t i = 1; i < tones.size(); i++) {
        auto bar = std::size_t((tones[i].at + grace) / score.bar);
        if (bar != std::size_t((tones[i - 1].at + grace) / score.bar)) continue;
        int apart = tones[i].key - tones[i - 1].key;
        rhythms[bar] += apart > 0 ? '/' : apart < 0 ? '\\' : '-';
    }
    return rhythms;
}

std::size_t kindsIn(const std::vector<std::string>& bars) {
    return std::set<std::string>(bars.begin(), bars.end()).size();
}

// The bar that stands there most often, and its share of all in percent.
std::pair<std::string, double> commonestOf(const std::vector<std::string>& bars) {
    // Among equally common bars the first in sorted order wins. Of the four bars a, b, b, c the
    // answer is b with 50.
    const std::multiset<std::string> counted(bars.begin(), bars.end());
    auto most = std::max_element(counted.begin(), counted.end(), [&](auto& one, auto& other) {
        return counted.count(one) < counted.count(other);
    });
    if (most == counted.end()) return {"", 0};
    return {*most, 100.0 * double(counted.count(*most)) / double(bars.size())};
}

double sungIn(const std::vector<Tone>& tones) {
    double sung = 0;
    for (const Tone& tone : tones)
        sung += tone.length;
    return sung;
}

// The longest stretch without a rest, in eighths.
double longestBreath(const std::vector<Tone>& tones) {
    constexpr double rest = 0.45;
    double phrase = 0, longest = 0, end = 0;
    for (const Tone& tone : tones) {
        if (tone.at > end + rest) phrase = 0;
        // Overlapping notes don't count twice, and a gap too short for a rest adds no more than
        // the grace: after an end at 4, a note at 4.2 of length 1 adds 5.2 - 4.19 = 1.01. The
        // tones must come in order of time.
        phrase += tone.at + tone.length - std::max(end, tone.at - grace);
        longest = std::max(longest, phrase);
        end = tone.at + tone.length;
    }
    return longest;
}

// How many notes repeat the one before, step, move by a third, leap; in percent.
std::array<int, 4> movesIn(const std::vector<Tone>& tones) {
    std::array<int, 4> moves = {};
    for (std::size_t i = 1; i < tones.size(); i++) {
        int apart = std::abs(tones[i].key - tones[i - 1].key);
        ++moves[apart == 0 ? 0 : apart <= 2 ? 1 : apart <= 4 ? 2 : 3];
    }
    // There is one move less than notes; the 1 keeps a single note from dividing by zero.
    // Percentages are rounded down, so three moves of three kinds give 33 each and not 100
    // together.
    for (int& each : moves)
        each = 100 * each / std::max<int>(1, int(tones.size()) - 1);
    return moves;
}

// Needs at least one tone, as the iterators are read without a test. Its callers pass over
// sections with an empty lead first.
std::pair<int, int> rangeOf(const std::vector<Tone>& tones) {
    const auto [low, high] =
        std::minmax_element(tones.begin(), tones.end(), [](auto& a, auto& b) { return a.key < b.key; });
    return {low->key, high->key};
}

// The sections that go round, each once.
std::vector<std::string> sectionsOf(const Score& score) {
    std::vector<std::string> sections;
    for (const std::string& name : score.loop.empty() ? score.once : score.loop)
        if (std::find(sections.begin(), sections.end(), name) == sections.end()) sections.push_back(name);
    return sections;
}

}  // namespace

// Only parts that sing can lead, not those that double or shadow a singer. If nobody sings, the
// result is empty and `who` stays as it was.
std::vector<Tone> leadOf(const Score& score, const std::string& name, std::string& who) {
    const Section& section = score.sections.at(name);
    Arrangement music = arrange(score, {name});
    double best = -1e9;
    std::vector<Tone> lead;
    for (const Musician& musician : score.band) {
        auto part = section.parts.find(musician.name);
        if (part == section.parts.end() || part->second.verb != "sings") continue;
        auto tones = music.tones.at(musician.name);
        if (tones.empty()) continue;
        double weight = musician.level;
        // The level counts first, then height and time: an average key of 72 adds 0.05 * 12 = 0.6,
        // and singing through half of the section adds 4. At equal weight the earlier musician of
        // the band stays.
        for (const Tone& tone : tones)
            weight += 0.05 * (tone.key - 60) / double(tones.size()) + 8 * tone.length / music.length;
        if (weight > best) best = weight, lead = tones, who = musician.name;
    }
    return lead;
}

Singing singingOf(const Score& score) {
    Singing singing;
    double sung = 0;
    std::vector<std::string> rhythms;
    for (const std::string& name : sectionsOf(score)) {
        std::string who;
        auto tones = leadOf(score, name, who);
        // A section that nobody sings counts neither as rest nor among the bars.
        if (tones.empty()) continue;
        const auto [low, high] = rangeOf(tones);
        singing.low = std::min(singing.low, low);
        singing.high = std::max(singing.high, high);
        sung += sungIn(tones);
        auto bars = rhythmsOf(score, name, tones);
        rhythms.insert(rhythms.end(), bars.begin(), bars.end());
    }
    singing.rests = 1 - sung / (double(rhythms.size()) * score.bar);
    singing.commonest = commonestOf(rhythms).second / 100;
    return singing;
}

void checkTune(const Path& file) {
    Score score = readScore(file);
    // Seconds in an eighth at the plain tempo, without the slowing of a section: tempo 120 with 2
    // eighths to the beat gives 0.25.
    double eighth = 60 / score.tempo / score.beat;
    std::printf("%s\n", file.stem().c_str());
    std::vector<std::string> all;
    for (const std::string& name : sectionsOf(score)) {
        std::string who;
        auto tones = leadOf(score, name, who);
        if (tones.empty()) continue;
        auto bars = rhythmsOf(score, name, tones);
        const auto [low, high] = rangeOf(tones);
        const auto [same, steps, thirds, leaps] = movesIn(tones);
        std::printf("  %-9s %-9s %s-%s notes/bar %.1f  same %2d%% steps %2d%% thirds %2d%% leaps %2d%%",
                    name.c_str(), who.c_str(), keyName(low).c_str(), keyName(high).c_str(),
                    double(tones.size()) / double(bars.size()), same, steps, thirds, leaps);
        std::printf(
            "  rests %2.0f%%  breath after %4.1f s  rhythms %zu of %zu, commonest %2.0f%%  gestures %zu\n",
            100 - 100 * sungIn(tones) / (double(bars.size()) * score.bar), longestBreath(tones) * eighth,
            kindsIn(bars), bars.size(), commonestOf(bars).second, kindsIn(gesturesOf(score, tones, bars)));
        all.insert(all.end(), bars.begin(), bars.end());
    }
    const auto [rhythm, share] = commonestOf(all);
    std::printf("  whole: commonest bar rhythm (%s) %.0f%% of %zu bars\n", rhythm.c_str(), share, all.size());
}

namespace {

// Moves in semitones, without repeated notes: what remains of a tune when its rhythm is changed.
std::vector<int> movesOf(const std::vector<int>& keys) {
    // Since only differences remain, a tune in another key gives the same list: both 60 60 62 59
    // and 65 65 67 64 become 2, -3.
    std::vector<int> moves;
    for (std::size_t i = 1; i < keys.size(); i++)
        if (keys[i] != keys[i - 1]) moves.push_back(keys[i] - keys[i - 1]);
    return moves;
}

}  // namespace

void checkKnown(const Path& list, const Path& file) {
    constexpr std::size_t enough = 6;  // moves in a row from its beginning
    Score score = readScore(file);
    for (const Line& line : readPage(list)) {
        std::vector<int> keys;
        for (std::size_t i = 1; i < line.words.size(); i++) {
            // The signs of a word add up to one key: a digit is a step of the major scale, the
            // others shift it. So 3b' is 4 - 1 + 12 = 15. The keynote can be 0, because only moves
            // are compared.
            int key = 0;
            for (char sign : line.words[i]) {
                if (sign >= '1' && sign <= '7')
                    key += std::array{0, 2, 4, 5, 7, 9, 11}[std::size_t(sign - '1')];
                key += sign == 'b' ? -1 : sign == '#' ? 1 : sign == ',' ? -12 : sign == '\'' ? 12 : 0;
            }
            keys.push_back(key);
        }
        auto known = movesOf(keys);
        for (const auto& [name, section] : score.sections) {
            std::string who;
            std::vector<int> own;
            for (const Tone& tone : leadOf(score, name, who))
                own.push_back(tone.key);
            auto moves = movesOf(own);
            std::size_t longest = 0;
            // The known tune counts from its first move, but may turn up anywhere in the section:
            // known 2 2 1 within 5 2 2 1 gives 3. One with fewer moves than `enough` is never
            // reported.
            for (std::size_t at = 0; at < moves.size(); at++) {
                std::size_t alike = 0;
                while (alike < known.size() && at + alike < moves.size() && known[alike] == moves[at + alike])
                    alike++;
                longest = std::max(longest, alike);
            }
            if (longest >= enough)
                std::printf("%s %s: %s begins like %s (%zu moves)\n", file.stem().c_str(), name.c_str(),
                            who.c_str(), line.words[0].c_str(), longest);
        }
    }
}

}  // namespace composing
