/*
 * Checks a score against a few rules of harmony and returns what it finds as lines of text.
 * study() gives each section to a new Teacher and lastly arranges intro, loop and once as one
 * piece for the ranges and the duration. Within a section, read() arranges it first, because the
 * checks work on section_ and music_, then looks for leaps, foreign notes and parallels in the
 * parts that sing, and at last compares the players with one another.
 */
#include "art/sound/composing/study.h"

#include "art/sound/composing/arrange.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace composing {

namespace {

constexpr int widestLeap = 12;

class Teacher {
public:
    explicit Teacher(const Score& score) : score_(score) {}

    // Good for one call: the remarks are moved out at the end. A section name that the score lacks
    // makes at() throw.
    std::vector<std::string> read(const std::string& section) {
        section_ = &score_.sections.at(section);
        music_ = arrange(score_, {section});
        for (const auto& [musician, part] : section_->parts) {
            if (part.verb != "sings") continue;
            readTune(musician);
            findParallels(musician);
        }
        findRubs();
        return std::move(remarks_);
    }

private:
    // Counts from 0 inside and from 1 in the text: with a beat of 1 and a bar of 4, 6.5 becomes
    // bar 2 beat 3.5.
    std::string place(double at) const {
        int bar = int(at / score_.bar);
        double beat = std::fmod(at, score_.bar) / score_.beat;
        char text[64];
        std::snprintf(text, sizeof text, "%s bar %d beat %.3g over %s: ", section_->name.c_str(), bar + 1,
                      beat + 1, music_.chordAt(at).name.c_str());
        return text;
    }

    void readTune(const std::string& musician) {
        const auto& tones = music_.tones.at(musician);
        for (std::size_t i = 0; i < tones.size(); i++) {
            // The last tone is its own successor, so it neither leaps nor resolves.
            int next = i + 1 < tones.size() ? tones[i + 1].key : tones[i].key;
            // Resolving is a step of one or two semitones; a repeated tone doesn't count.
            bool resolves = std::abs(next - tones[i].key) <= 2 && next != tones[i].key;
            bool heavy = std::fmod(tones[i].at, score_.beat) < 0.3 && tones[i].length >= score_.beat;
            const Chord& chord = music_.chordAt(tones[i].at);
            if (heavy && !resolves && !chord.has(tones[i].key))
                remarks_.push_back(place(tones[i].at) + musician + "'s " + keyName(tones[i].key) +
                                   " belongs to no chord and goes nowhere");
            if (std::abs(next - tones[i].key) > widestLeap)
                remarks_.push_back(place(tones[i].at) + musician + " leaps from " + keyName(tones[i].key) +
                                   " to " + keyName(next));
        }
    }

    // Tune and bass an octave or a fifth apart, twice in a row on heavy beats: they melt into one.
    void findParallels(const std::string& musician) {
        std::set<int> bars;
        int last = 0, lastBass = 0;
        for (double at = 0; at < music_.length; at += 2.0 * score_.beat) {
            int bass = music_.chordAt(at).bass;
            int top = 0;
            // The tone heard 0.3 after the heavy beat counts, so a slightly late entry isn't
            // missed. A top of 0 stands for a rest and breaks the chain.
            for (const Tone& tone : music_.tones.at(musician))
                if (tone.at <= at + 0.3 && tone.at + tone.length > at + 0.3) top = tone.key;
            int apart = pitchClass(top - bass);
            bool moves = top && last && top != last && bass != lastBass;
            // Bass 48 to 50 under 67 to 69 is 19 semitones both times, a fifth above an octave,
            // and is marked.
            if (moves && (apart == 0 || apart == 7) && apart == pitchClass(last - lastBass))
                bars.insert(int(at / score_.bar) + 1);
            last = top;
            lastBass = bass;
        }
        if (bars.empty()) return;
        std::string where;
        for (int bar : bars)
            where += " " + std::to_string(bar);
        remarks_.push_back(section_->name + ": " + musician + " and the bass move in parallel, bars" + where);
    }

    // Two players a semitone (or an octave and a semitone) apart for a beat or longer, or close together in
    // the depth.
    void findRubs() {
        struct Sounding {
            const std::string* musician;
            const Tone* tone;
        };
        std::vector<Sounding> all;
        for (const auto& [musician, tones] : music_.tones) {
            auto part = section_->parts.find(musician);
            if (part == section_->parts.end() || part->second.verb == "beats") continue;
            for (const Tone& tone : tones)
                all.push_back({&musician, &tone});
        }
        // A set drops equal remarks and sorts the rest by their text, not by time.
        std::set<std::string> found;
        // Each pair comes up in both orders, but only a positive distance leads to a remark, so it
        // counts once. Tones that don't overlap have no positive length in common.
        for (const Sounding& high : all) {
            for (const Sounding& low : all) {
                int apart = high.tone->key - low.tone->key;
                double start = std::max(high.tone->at, low.tone->at);
                const double end =
                    std::min(high.tone->at + high.tone->length, low.tone->at + low.tone->length);
                const Chord& chord = music_.chordAt(start);
                bool meant = chord.has(high.tone->key) && chord.has(low.tone->key);
                // Low thirds are mud even inside the chord, so this stands before the test of
                // meant. Keys 40 and 43 are 3 apart and count; with a lower key of 43 or more none
                // do.
                if (apart > 0 && apart < 5 && low.tone->key < 43 && end - start >= score_.beat)
                    found.insert(place(start) + *high.musician + "'s " + keyName(high.tone->key) +
                                 " is mud on " + *low.musician + "'s " + keyName(low.tone->key));
                if ((apart != 1 && apart != 13) || end - start < score_.beat - 0.3 || meant) continue;
                found.insert(place(start) + *high.musician + "'s " + keyName(high.tone->key) +
                             " rubs against " + *low.musician + "'s " + keyName(low.tone->key));
            }
        }
        remarks_.insert(remarks_.end(), found.begin(), found.end());
    }

    const Score& score_;
    const Section* section_ = nullptr;
    Arrangement music_;
    std::vector<std::string> remarks_;
};

void addRanges(const Score& score, std::vector<std::string>& remarks) {
    std::vector<std::string> order = score.intro;
    order.insert(order.end(), score.loop.begin(), score.loop.end());
    order.insert(order.end(), score.once.begin(), score.once.end());
    Arrangement music = arrange(score, order);
    for (const auto& [musician, tones] : music.tones) {
        const auto [low, high] =
            std::minmax_element(tones.begin(), tones.end(), [](auto& a, auto& b) { return a.key < b.key; });
        remarks.push_back(musician + ": " + keyName(low->key) + " to " + keyName(high->key));
    }
    remarks.push_back(std::to_string(std::lround(music.barSeconds.back())) + " seconds");
}

}  // namespace

std::vector<std::string> study(const Score& score) {
    std::vector<std::string> remarks;
    for (const auto& [name, section] : score.sections) {
        auto found = Teacher(score).read(name);
        remarks.insert(remarks.end(), found.begin(), found.end());
    }
    addRanges(score, remarks);
    return remarks;
}

}  // namespace composing
