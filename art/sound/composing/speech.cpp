/*
 * Reads a voice's page into a Voice and renders one of its sayings as stereo sound. Speaker turns
 * the syllables into a list of Mouth moments with rising times, and the last of them fixes the
 * length. Throat makes the samples one by one and is set anew for each block from the mouth's
 * position and the mood's tune at that time. Afterwards the sound is coloured, evened out, given a
 * room and scaled, in that order. One Chance, seeded from the saying's name, feeds both the
 * pitch's wobble and the air, so extra draws change the sound.
 */
#include "art/sound/composing/speech.h"

#include "art/sound/composing/chance.h"
#include "art/sound/composing/filters.h"
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/room.h"
#include "art/sound/composing/sound.h"
#include "art/sound/composing/synth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>

namespace composing {

namespace {

constexpr double voiceLoudness = -12;
constexpr std::size_t blockLength = 32;

// The three resonances that make a vowel, in Hz, of a grown man.
using Formants = std::array<double, 3>;

const std::map<char, Formants> vowelSounds = {{'a', {760, 1230, 2600}},
                                              {'i', {310, 2200, 2950}},
                                              {'u', {350, 1300, 2350}},
                                              {'e', {500, 1850, 2550}},
                                              {'o', {490, 880, 2500}}};

// Its stages follow one another: closed, hiss, breath, glide. A stage whose time is 0 is left out;
// the glide comes with each consonant.
struct Consonant {
    double closed = 0;    // seconds with the mouth shut
    double murmur = 0;    // voice that is heard meanwhile
    double hiss = 0;      // noise at the teeth
    double hissTime = 0;  // seconds
    double hissPitch = 0;
    double breath = 0;     // seconds of air before the voice
    double glide = 0.045;  // seconds until the vowel is reached
    Formants from{};       // where the mouth starts from; 0 is the vowel itself
};

// The key is what stands before the vowel, empty when there is nothing, and the numbers follow the
// order of the fields. "n" and "y" must stay, as hum() and the softened consonants borrow their
// mouth shapes.
const std::map<std::string, Consonant> consonants = {
    {"", {0, 0, 0, 0, 0, 0, 0.025, {}}},
    {"h", {0, 0, 0, 0, 0, 0.045, 0.025, {}}},
    {"f", {0, 0, 0.12, 0.04, 1700, 0.012, 0.025, {}}},
    {"k", {0.032, 0, 0.5, 0.014, 1900, 0.012, 0.03, {300, 1900, 2300}}},
    {"t", {0.032, 0, 0.5, 0.01, 4200, 0.008, 0.028, {300, 1700, 2700}}},
    {"p", {0.035, 0, 0.35, 0.008, 900, 0.006, 0.028, {300, 900, 2300}}},
    {"g", {0.022, 0.3, 0.15, 0.008, 1800, 0, 0.032, {280, 1900, 2300}}},
    {"d", {0.022, 0.3, 0.15, 0.007, 3800, 0, 0.03, {280, 1700, 2700}}},
    {"b", {0.025, 0.3, 0.1, 0.007, 800, 0, 0.03, {280, 850, 2300}}},
    {"s", {0, 0, 0.3, 0.06, 6300, 0, 0.028, {300, 1600, 2700}}},
    {"sh", {0, 0, 0.4, 0.06, 3300, 0, 0.03, {300, 2000, 2700}}},
    {"ch", {0.025, 0, 0.45, 0.036, 3400, 0, 0.03, {300, 2000, 2700}}},
    {"ts", {0.025, 0, 0.35, 0.036, 5800, 0, 0.028, {300, 1600, 2700}}},
    {"z", {0, 0.4, 0.16, 0.04, 5600, 0, 0.028, {280, 1600, 2700}}},
    {"j", {0.008, 0.4, 0.2, 0.034, 3200, 0, 0.03, {280, 2000, 2700}}},
    {"n", {0.036, 0.55, 0, 0, 0, 0, 0.028, {280, 1550, 2500}}},
    {"m", {0.04, 0.55, 0, 0, 0, 0, 0.03, {270, 950, 2200}}},
    {"r", {0.014, 0.4, 0, 0, 0, 0, 0.026, {340, 1500, 2300}}},
    {"y", {0, 0, 0, 0, 0, 0, 0.055, {290, 2200, 2950}}},
    {"w", {0, 0, 0, 0, 0, 0, 0.052, {320, 720, 2300}}},
};

// How a word is sung: semitones over its length, its strength, and how long its vowels last.
struct Mood {
    // Pairs of a share of the word, 0 to 1, and semitones. Shares must rise, and at least one pair
    // is needed, since tuneAt falls back on the last.
    std::vector<std::pair<double, double>> tune;
    double effort;
    double vowel;
    double lastVowel;
    double level = 0;  // dB
};

const std::map<std::string, Mood> moods = {
    {"calm", {{{0, 1}, {0.3, 2}, {1, -2}}, 0.35, 0.055, 0.11}},
    {"breath", {{{0, 1}, {0.3, 2}, {1, -1}}, 0.2, 0.05, 0.09, -5}},
    {"call", {{{0, 1}, {0.45, 5}, {0.75, 5}, {1, 2}}, 0.6, 0.055, 0.16}},
    {"cheer", {{{0, 2}, {0.35, 4}, {0.8, 8}, {1, 7}}, 0.65, 0.052, 0.17}},
    {"shout", {{{0, 5}, {0.25, 8}, {1, 3}}, 0.9, 0.05, 0.14}},
    {"ask", {{{0, 0}, {0.5, 1}, {1, 6}}, 0.4, 0.055, 0.13}},
    {"hurt", {{{0, 7}, {0.2, 9}, {1, 1}}, 0.75, 0.048, 0.11}},
    {"faint", {{{0, 6}, {0.3, 5}, {1, -5}}, 0.5, 0.085, 0.32}},
};

// What the mouth does at one moment; between two of them it moves evenly.
struct Mouth {
    double time = 0;
    double voice = 0, breath = 0, hiss = 0;
    double hissPitch = 4000;
    Formants formants{};
};

// Turns syllables into movements of the mouth.
class Speaker {
public:
    Speaker(const Saying& saying, const Mood& mood, double speed)
        : saying_(saying), mood_(mood), speed_(speed) {}

    // Hands its list away, so a Speaker is good for one call. The closing move means that the list
    // is never empty, even for a saying without syllables.
    std::vector<Mouth> speak() {
        for (std::size_t i = 0; i < saying_.syllables.size(); i++)
            speakSyllable(saying_.syllables[i], i + 1 == saying_.syllables.size());
        now_.voice = now_.breath = 0;
        move(0.07);
        return std::move(moves_);
    }

private:
    void speakSyllable(const std::string& syllable, bool last) {
        if (syllable == "n") return hum(last);
        if (syllable == "q") return stop();
        std::size_t vowelAt = syllable.find_first_of("aiueo");
        if (vowelAt == std::string::npos) saying_.line.fail("\"" + syllable + "\" has no vowel");
        const Formants& vowel = vowelSounds.at(syllable[vowelAt]);
        articulate(syllable.substr(0, vowelAt), vowel);
        if (!last) return move(mood_.vowel);
        move(0.5 * mood_.lastVowel);
        now_.voice = 0.6;
        move(0.5 * mood_.lastVowel);
    }

    void articulate(std::string name, const Formants& vowel) {
        // "ky" is "k" that starts from the mouth shape of "y" and glides longer. A lone "y" is
        // found in the table itself.
        bool soft = name.size() > 1 && name.back() == 'y';
        if (soft) name.pop_back();
        auto found = consonants.find(name);
        if (found == consonants.end()) saying_.line.fail("nobody can say \"" + name + "\"");
        Consonant consonant = found->second;
        if (soft) consonant.from = consonants.at("y").from;
        if (soft) consonant.glide = 0.07;
        Formants start = consonant.from[0] > 0 ? consonant.from : vowel;

        if (moves_.empty()) now_.formants = start;
        // Who begins with "k" or "t" has shut his mouth before; only a murmur is heard meanwhile.
        if (consonant.closed > 0 && (!moves_.empty() || consonant.murmur > 0)) {
            now_.voice = consonant.murmur;
            now_.breath = 0;
            move(0.014, start);
            move(consonant.closed);
        }
        if (consonant.hissTime > 0) {
            now_.voice = consonant.murmur;
            now_.hissPitch = consonant.hissPitch;
            now_.hiss = consonant.hiss;
            // Short bursts must rise faster: "t" reaches its hiss in 0.01 / 3 = 0.0033 s, while
            // "s" takes the full 0.02 s.
            move(std::min(0.02, consonant.hissTime / 3), start);
            move(consonant.hissTime);
            now_.hiss = 0;
        }
        if (consonant.breath > 0) {
            now_.voice = 0;
            now_.breath = 1;
            move(0.012, start);
            move(consonant.breath);
        }
        now_.voice = 1;
        now_.breath = 0;
        // At the start of a word "y", "w" and bare vowels get here without a move. Without this
        // one the first moment would already have the vowel's shape, and the glide of "y" or "w"
        // would be lost.
        if (moves_.empty()) move(0.02, start);
        move(consonant.glide, vowel);
    }

    void hum(bool last) {
        now_.voice = 0.55;
        now_.breath = 0;
        move(0.025, consonants.at("n").from);
        move(last ? 0.12 : 0.075);
    }

    void stop() {
        now_.voice = now_.breath = 0;
        move(0.01);
        move(0.06);
    }

    // Ends a stretch of time with the state in now_, so its fields must be set before the call.
    // The first call also puts a silent moment at time 0, from which the sound can rise.
    void move(double seconds) {
        if (moves_.empty()) {
            Mouth silent;
            silent.formants = now_.formants;
            moves_.push_back(silent);
        }
        now_.time += seconds / speed_;
        moves_.push_back(now_);
    }

    void move(double seconds, const Formants& formants) {
        now_.formants = formants;
        move(seconds);
    }

    const Saying& saying_;
    const Mood& mood_;
    double speed_;
    Mouth now_;
    std::vector<Mouth> moves_;
};

double between(double from, double to, double share) { return from + (to - from) * share; }

// Blends the two moments around a time; before the first or after the last it gives that moment
// itself. The next one is strictly later than the time and the last one is not, so the division
// can't be by zero.
Mouth mouthAt(const std::vector<Mouth>& moves, double time) {
    auto next = std::find_if(moves.begin(), moves.end(), [&](const Mouth& m) { return m.time > time; });
    if (next == moves.begin()) return moves.front();
    if (next == moves.end()) return moves.back();
    const Mouth& last = *std::prev(next);
    double share = (time - last.time) / (next->time - last.time);
    // The hiss pitch is taken from the next moment unblended. It can jump unheard, as a glide has
    // brought the hiss to 0 before another consonant sets its pitch.
    Mouth mouth = *next;
    mouth.voice = between(last.voice, next->voice, share);
    mouth.breath = between(last.breath, next->breath, share);
    mouth.hiss = between(last.hiss, next->hiss, share);
    for (std::size_t i = 0; i < mouth.formants.size(); i++)
        mouth.formants[i] = between(last.formants[i], next->formants[i], share);
    return mouth;
}

double tuneAt(const Mood& mood, double share) {
    for (std::size_t i = 1; i < mood.tune.size(); i++) {
        const auto& [end, high] = mood.tune[i];
        const auto& [start, low] = mood.tune[i - 1];
        if (share <= end) return between(low, high, (share - start) / (end - start));
    }
    return mood.tune.back().second;
}

// One resonance of the throat; several in a row make the vowel.
class Cavity {
public:
    // Sets up a two-pole resonator. A positive width keeps the radius below 1, so the ringing dies
    // away, and input_ lets a constant signal pass at its own level. last_ and before_ are kept,
    // so that a new tuning doesn't break the wave.
    void tune(double pitch, double width) {
        double radius = std::exp(-std::numbers::pi * width / sampleRate);
        second_ = -radius * radius;
        first_ = 2 * radius * std::cos(2 * std::numbers::pi * pitch / sampleRate);
        input_ = 1 - first_ - second_;
    }
    double step(double sample) {
        double out = input_ * sample + first_ * last_ + second_ * before_;
        before_ = last_;
        last_ = out;
        return out;
    }

private:
    double input_ = 1, first_ = 0, second_ = 0, last_ = 0, before_ = 0;
};

// The edge of a saw tooth, rounded so that it has no tones that the rate can't carry.
double rounded(double phase, double step) {
    double saw = 2 * phase - 1;
    // For one step on each side of the jump a parabola bends the saw, so that both ends meet at 0
    // instead of -1 and 1. Half a step after the jump it is raised by 0.25.
    if (phase < step) {
        double t = phase / step;
        return saw - (2 * t - t * t - 1);
    }
    if (phase > 1 - step) {
        double t = (phase - 1) / step;
        return saw - (t * t + 2 * t + 1);
    }
    return saw;
}

// Cords that swing, air that rushes past them, and the hollow of the mouth above.
class Throat {
public:
    Throat(const Voice& voice, double effort, Chance& chance)
        : voice_(voice), effort_(effort), chance_(chance) {
        ringing_ = between(0.16, 0.6, 0.5 * voice.bright + 0.5 * effort);
    }

    void set(const Mouth& mouth, double pitch) {
        mouth_ = mouth;
        step_ = pitch / sampleRate;
        double open = 1 + 0.1 * effort_;  // who shouts opens the mouth
        // Held at 0.9 times the pitch or more, or a high note would lie far above it and turn
        // thin. At effort 0.9 and throat 1 the "i" lies at 1.09 * 310 = 338 Hz; a pitch of 400 Hz
        // lifts it to 360.
        cavities_[0].tune(std::max(open * mouth.formants[0] / voice_.throat, 0.9 * pitch), 70 + 60 * effort_);
        cavities_[1].tune(mouth.formants[1] / voice_.throat, 100);
        cavities_[2].tune(mouth.formants[2] / voice_.throat, 160);
        for (std::size_t i = 3; i < cavities_.size(); i++)
            cavities_[i].tune((500 + 1000 * double(i)) / voice_.throat, 100 * double(i));
        teeth_.tune(mouth.hissPitch, 1.2);
    }

    Frame next() {
        phase_ += step_;
        if (phase_ >= 1) {
            phase_ -= 1;
            weak_ = !weak_;
        }
        double air = chance_.noise();
        double passing = phase_ < 0.6 ? 1 : 0.3;  // while the cords are apart
        cords_ += ringing_ * (rounded(phase_, step_) * (weak_ ? 1 - voice_.growl : 1) - cords_);
        double sample = mouth_.voice * (cords_ + voice_.breath * passing * air) + 0.3 * mouth_.breath * air;
        for (Cavity& cavity : cavities_)
            sample = cavity.step(sample);
        // The hiss skips the cavities. Its filter runs even while no hiss is heard, so that it is
        // already in motion when one begins.
        teeth_.step(both(float(air)));
        return both(float(sample)) + both(float(mouth_.hiss)) * teeth_.band();
    }

private:
    const Voice& voice_;
    double effort_;
    Chance& chance_;
    Mouth mouth_;
    std::array<Cavity, 7> cavities_;
    Filter teeth_;
    double ringing_ = 0, step_ = 0, phase_ = 0, cords_ = 0;
    bool weak_ = false;
};

// A mouth close to the ear: what is soft comes only half as far behind what is loud. Without it "i" and "u"
// lie 10 dB below "a" and an "s" 22 dB, and a fight leaves nothing but vowels.
void comeClose(Stereo& sound) {
    constexpr double reach = 0.01, most = 12;  // seconds, dB
    double forget = std::exp(-1 / (reach * sampleRate));
    std::vector<double> energy(sound.size());
    double now = 0, loudest = 1e-12;
    // Only the left side is measured. That is enough here, as the throat gives both sides the same
    // samples and no room has been added yet.
    for (std::size_t i = 0; i < sound.size(); i++)
        energy[i] = now = forget * now + (1 - forget) * sound[i][0] * sound[i][0];
    now = 0;
    for (std::size_t i = sound.size(); i-- > 0;) {  // and backwards, so that the gain is there in time
        now = forget * now + (1 - forget) * energy[i];
        energy[i] = now;
        loudest = std::max(loudest, now);
    }
    for (std::size_t i = 0; i < sound.size(); i++) {
        // The floor of 1e-12 keeps the logarithm finite in silence. Half the distance is made up,
        // at most 12 dB: 10 dB behind gains 5, 40 dB behind gains 12 and not 20.
        double behind = 10 * std::log10(loudest / std::max(energy[i], 1e-12));
        sound[i] *= both(float(gainOf(std::min(behind / 2, most))));
    }
}

}  // namespace

Voice readVoice(const std::vector<Line>& page) {
    Voice voice;
    const std::map<std::string, double*> traits = {{"pitch", &voice.pitch},   {"throat", &voice.throat},
                                                   {"breath", &voice.breath}, {"bright", &voice.bright},
                                                   {"lively", &voice.lively}, {"speed", &voice.speed},
                                                   {"growl", &voice.growl}};
    for (const Line& line : page) {
        if (line.words[0] == "say") {
            // Checked here because say() looks the mood up with at(). Syllables are checked only
            // when they are spoken, which is why the line is kept for Speaker's complaints.
            if (!moods.contains(line.word(2))) line.fail("nobody feels \"" + line.word(2) + "\"");
            voice.sayings.push_back({line.word(1), line.word(2), split(line.word(3), '-'), line});
        } else if (const auto trait = traits.find(line.words[0]); trait != traits.end()) {
            *trait->second = line.number(1);
        } else {
            line.fail("unknown word \"" + line.words[0] + "\"");
        }
    }
    return voice;
}

Stereo say(const Voice& voice, const Saying& saying) {
    const Mood& mood = moods.at(saying.mood);
    auto moves = Speaker(saying, mood, voice.speed).speak();
    double length = moves.back().time;

    Chance chance(seedOf(saying.name));
    Throat throat(voice, mood.effort, chance);
    Stereo sound(samplesIn(length));
    double unsteady = 0;
    for (std::size_t i = 0; i < sound.size(); i++) {
        if (i % blockLength == 0) {
            double time = double(i) / sampleRate;
            // A slow random wobble in semitones. Each block keeps 0.97 of it, so it can't go
            // beyond 0.06 / 0.03 = 2 times the largest noise value.
            unsteady = 0.97 * unsteady + 0.06 * chance.noise();
            double vibrato = 0.25 * std::clamp((time - 0.35) / 0.3, 0.0, 1.0) * std::sin(36 * time);
            double tune = voice.lively * tuneAt(mood, time / length) + unsteady + vibrato;
            throat.set(mouthAt(moves, time), voice.pitch * std::exp2(tune / 12));
        }
        sound[i] = throat.next();
    }
    colour(sound, {{2900, 9, 2600}, {6000, 7, 4000}});  // what the lips add
    // In a fight, and from a small loudspeaker, only the overtones of a deep voice are heard.
    double deep = std::clamp(std::log2(200 / voice.pitch), 0.0, 1.5);
    colour(sound, {{1300, 6 * deep, 1500}});
    comeClose(sound);
    mix(sound, reverberate(sound, 0.35), 0, 0.08);
    // The loudest moment is measured with the room in it and moved to -12 dB plus the mood's
    // level, so -17 for "breath". Peaks are rounded afterwards, since scaling decides how high
    // they are.
    scale(sound, gainOf(voiceLoudness + mood.level - loudestMoment(sound)));
    roundPeaks(sound);
    trimAndFade(sound, 0.03);
    return sound;
}

}  // namespace composing
