/*
 * Plays the parts of a score, or single notes of an instrument, and prints how they sound by
 * themselves and together. checkMix renders the musicians dry over the whole order, then measures
 * each section within those tracks and lets a Balance weigh the tune against the rest. A Balance
 * has to be given the tracks by add before print reads its sums. Tracks and Balance refer to
 * musicians and sections inside the score, which must outlive them.
 */
#include "art/sound/checking/checks.h"
#include "art/sound/checking/measures.h"
#include "art/sound/checking/tunes.h"
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/orchestra.h"
#include "art/sound/composing/room.h"
#include "art/sound/composing/synth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <set>

namespace composing {

namespace {

struct Track {
    const Musician* musician;
    Stereo sound;  // dry, as loud as in the mix
};

std::vector<Track> playTracks(const Score& score, const Arrangement& music, SoundLibrary& library) {
    std::vector<Track> tracks;
    for (const Musician& musician : score.band) {
        auto tones = music.tones.find(musician.name);
        if (tones == music.tones.end() || tones->second.empty()) continue;
        std::vector<Note> notes;
        for (const Tone& tone : tones->second) {
            // The length is the difference of two moments, so both ends follow the music's own
            // clock; the delay shifts the start and leaves the length.
            double start = music.secondsAt(tone.at), length = music.secondsAt(tone.at + tone.length) - start;
            notes.push_back({start + tone.delay, length, pitchOf(tone.key), tone.strength, tone.seed});
        }
        Stereo sound = playPart(library.instrument(musician.instrument), notes);
        // Brings the loudness to 20 below the musician's level: level -3 and a sound at -18 ask
        // for -5 dB.
        scale(sound, gainOf(musician.level - 20 - loudness(sound)));
        tracks.push_back({&musician, std::move(sound)});
    }
    return tracks;
}

// The tune of a section against everything else.
class Balance {
public:
    Balance(const Section& section, std::string lead) : section_(section), lead_(std::move(lead)) {}

    void add(const Track& track, std::size_t from, std::size_t to) {
        // A track may be shorter than the piece, and a cut that began past its end would be out of
        // range.
        if (track.sound.size() <= from) return;
        Stereo cut(track.sound.begin() + long(from),
                   track.sound.begin() + long(std::min(to, track.sound.size())));
        Bands bands = bandsOf(track.sound, sampleRate, 3, from, to);
        // Loudness is added up as energy, since decibels cannot be summed: two parts at -20 make
        // about -17.
        bool leads = sings(track.musician->name);
        (leads ? leadLoud_ : restLoud_) += std::pow(10, loudness(cut) / 10);
        for (std::size_t i = 0; i < thirds; i++)
            (leads ? tune_ : rest_)[i] += bands.at(i);
        if (!leads) others_.emplace_back(track.musician->name, bands);
    }

    void print(double notesPerBar) const {
        // Both sums are taken in the bands where the tune is strongest, so a loud bass far below
        // does not count as covering it. The floor guards the divisions when nothing else plays.
        double over = inOwnBands([&](std::size_t i) { return tune_[i]; }),
               under = std::max(inOwnBands([&](std::size_t i) { return rest_[i]; }), 1e-12);
        std::string worst;
        double most = 0;
        for (const auto& [other, bands] : others_) {
            // One part's energy in those same bands; over that of all the rest it gives the
            // percentage printed.
            double share = inOwnBands([&bands = bands](std::size_t i) { return bands.at(i); });
            if (share > most) most = share, worst = other;
        }
        std::printf(
            "  %-9s %5.1f LUFS %2zu players %4.0f notes/bar  tune %-9s %+5.1f dB against the rest; in its "
            "own bands %+5.1f (most covered by %s %.0f%%)\n",
            section_.name.c_str(), db(leadLoud_ + restLoud_), section_.parts.size(), notesPerBar,
            lead_.c_str(), db(leadLoud_ / std::max(restLoud_, 1e-9)), db(over / under), worst.c_str(),
            100 * most / under);
    }

private:
    static constexpr std::size_t thirds = 30;  // of octaves
    using Energies = std::array<double, thirds>;

    // Whoever doubles the lead belongs to the tune, or the tune would seem covered by its own
    // doubling.
    bool sings(const std::string& musician) const {
        auto part = section_.parts.find(musician);
        return musician == lead_ || (part != section_.parts.end() && part->second.verb == "doubles" &&
                                     part->second.line.word(2) == lead_);
    }
    // In the six bands that hold most of the tune.
    template <typename EnergyOf>
    double inOwnBands(EnergyOf energyOf) const {
        // Band numbers are sorted by the tune's energy, whatever energyOf measures, so the calls
        // in print compare the same six thirds.
        std::array<std::size_t, thirds> strong;
        std::iota(strong.begin(), strong.end(), 0);
        std::sort(strong.begin(), strong.end(), [&](auto a, auto b) { return tune_[a] > tune_[b]; });
        double sum = 0;
        for (std::size_t i = 0; i < 6; i++)
            sum += energyOf(strong[i]);
        return sum;
    }

    const Section& section_;
    std::string lead_;
    Energies tune_ = {}, rest_ = {};
    double leadLoud_ = 0, restLoud_ = 0;
    std::vector<std::pair<std::string, Bands>> others_;
};

}  // namespace

void checkMix(const Path& file) {
    SoundLibrary library(instrumentsNear(file));
    Score score = readScore(file);
    // The loop is measured where the score has one, otherwise the order that is played once.
    const auto& order = score.loop.empty() ? score.once : score.loop;
    Arrangement music = arrange(score, order);
    std::vector<Track> tracks = playTracks(score, music, library);
    std::printf("%s: level and octaves 31 63 125 250 500 1k 2k 4k 8k 16k of each part, dry\n",
                file.stem().c_str());
    for (const auto& [musician, sound] : tracks) {
        std::printf("  %-9s %6.1f", musician->name.c_str(), musician->level);
        printOctaves(bandsOf(sound, sampleRate));
        std::printf("\n");
    }
    double at = 0;
    std::set<std::string> seen;
    for (const std::string& name : order) {
        // Each chord stands for one bar, so their count gives the section's length.
        double bars = double(score.sections.at(name).chords.size()), end = at + bars * score.bar;
        auto from = samplesIn(music.secondsAt(at)), to = samplesIn(music.secondsAt(end - 0.001));
        at = end;
        // A repeated section is measured where it first comes. The place has already moved on by
        // then, or the sections after a repeat would be cut too early.
        if (!seen.insert(name).second) continue;
        std::string who;
        leadOf(score, name, who);
        Balance balance(score.sections.at(name), who);
        for (const Track& track : tracks)
            balance.add(track, from, to);
        double notes = 0;
        // Arranged alone, the section yields its own tones, counted here over all musicians.
        for (const auto& [musician, tones] : arrange(score, {name}).tones)
            notes += double(tones.size());
        balance.print(notes / bars);
    }
}

void checkNote(const Path& file) {
    SoundLibrary library(instrumentsNear(file));
    auto sound = library.instrument(file.stem().string());
    Player player(sound);
    std::printf("%-12s", file.stem().c_str());
    for (int key : {60, 67, 72, 79}) {
        Stereo part;
        player.play({0, 1.6, pitchOf(key), 0.8, unsigned(key)}, part);
        colour(part, sound->body);
        // Cuts off what rings on after the note, or pads a short one with silence, so every key is
        // measured over the same time.
        part.resize(samplesIn(1.6));
        std::vector<double> levels;  // every 20 ms, over 40
        // 1764 and 882 samples are 40 and 20 ms at 44100 a second; another sampleRate needs other
        // numbers here.
        for (std::size_t at = 0; at + 1764 <= part.size(); at += 882) {
            double energy = 0;
            for (std::size_t i = at; i < at + 1764; i++)
                energy += part[i][0] * part[i][0] + part[i][1] * part[i][1];
            levels.push_back(db(energy / 1764));
        }
        // Leaves out the first 15 values, 300 ms, so that the attack does not count in the median
        // and the wobble of the held tone.
        std::vector<double> held(levels.begin() + 15, levels.end());
        std::sort(held.begin(), held.end());
        double middle = held[held.size() / 2];
        // Counts the moments before the level first comes within 3 dB of the median; two of them
        // print as 40 ms.
        std::size_t speaks = 0;
        while (speaks < levels.size() && levels[speaks] < middle - 3)
            speaks++;
        Bands bands = bandsOf(part, sampleRate);
        double bright = 0;
        // The upper four octaves, which begin at 64 times 22.1 Hz, about 1414 Hz.
        for (std::size_t i = 6; i < 10; i++)
            bright += bands.at(i);
        std::printf("  %s speaks %3zu ms wobbles %4.1f dB above 1.4k %4.0f dB", keyName(key).c_str(),
                    speaks * 20, held[held.size() * 95 / 100] - held[held.size() * 5 / 100],
                    db(bright / bands.all()));
    }
    std::printf("\n");
}

}  // namespace composing
