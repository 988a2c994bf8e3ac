/*
 * Plays notes through sounds made of layers and renders whole effects from them. For a note,
 * playLayer has the layer's source fill a part of its own, filters it, shapes its loudness and
 * mixes it in at the note's start; a layer that borrows an instrument goes through a Player of its
 * own instead. The constructor builds those Players first and then measures each layer once to
 * find its gain, so later notes only look it up. renderEffect plays a sound's own notes and adds
 * body, room and final loudness.
 */
#include "art/sound/composing/synth.h"

#include "art/sound/composing/chance.h"
#include "art/sound/composing/filters.h"
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/room.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace composing {

namespace {

constexpr std::size_t blockLength = 64;  // pitch, filters and loudness move in steps of this many samples
constexpr std::size_t tableSize = 4096;
constexpr double layerLoudness = -24;
constexpr double fullTurn = 2 * std::numbers::pi;

double timeOf(std::size_t sample) { return double(sample) / sampleRate; }

double pitchOf(const Layer& layer, const Note& note) {
    return (layer.fixedPitch > 0 ? layer.fixedPitch : note.pitch) * std::exp2(layer.tune / 12);
}

// One of several who play the same note: no two hands are alike.
struct Hand {
    double tune = 0;  // semitones
    double phase = 0;
    double vibratoRate = 0, vibratoPhase = 0;
    double drift = 0.02, driftRate = 0.5, driftPhase = 0;
    Frame side = both(1);
};

Hand handOf(const Layer& layer, int player, Chance& chance) {
    Hand hand;
    hand.vibratoRate = layer.vibratoRate;
    // A lone player gets no random draws and keeps the plain defaults. Leaving here also keeps
    // last from being 0 below.
    if (layer.players == 1) return hand;
    int last = layer.players - 1;
    // Neighbours in tune don't sit side by side.
    int seat = 2 * player <= last ? 2 * player : (2 * player - layer.players) | 1;
    double angle = (1 + layer.width * (2.0 * seat / last - 1)) * fullTurn / 8;
    // The squares of both sides add up to 2 for all hands together, as for a lone player, so more
    // hands don't add power.
    double share = std::sqrt(2.0 / layer.players);
    hand.side = Frame{float(share * std::cos(angle)), float(share * std::sin(angle))};
    hand.tune = layer.detune * (double(player) / last - 0.5);
    hand.phase = chance.between(0, 1);
    hand.vibratoRate *= chance.between(0.9, 1.1);
    hand.vibratoPhase = chance.between(0, 1);
    hand.drift = 0.2 * layer.detune;
    hand.driftRate = chance.between(0.3, 0.9);
    hand.driftPhase = chance.between(0, 1);
    return hand;
}

// Semitones from the written note.
double bendOf(const Layer& layer, const Hand& hand, double time) {
    double drift = hand.drift * std::sin(fullTurn * (hand.driftRate * time + hand.driftPhase));
    double grown = std::clamp((time - layer.vibratoDelay) / 0.4, 0.0, 1.0);
    double vibrato = grown * std::sin(fullTurn * (hand.vibratoRate * time + hand.vibratoPhase));
    return layer.bend.at(time) + hand.tune + drift + layer.vibratoDepth * vibrato;
}

double longestRing(const Layer& layer) {
    double ring = 0;
    for (const Mode& mode : layer.modes)
        ring = std::max(ring, mode.ring);
    return ring;
}

double durationOf(const Layer& layer, const Note& note) {
    if (layer.shape) return layer.shape->end();
    double held = note.length + layer.release;
    if (layer.source == Layer::Source::Modes) return std::min(held, longestRing(layer));
    if (layer.source == Layer::Source::Pluck) return std::min(held, 1.2 * layer.ring);
    // After seven falls exp(-7) = 0.0009 is left, about -61 dB, and the rest isn't worth
    // computing.
    if (layer.fall > 0 && layer.sustain == 0) return std::min(held, layer.attack + 7 * layer.fall);
    return held;
}

double loudnessAt(const Layer& layer, const Note& note, double time) {
    if (layer.shape) return std::max(0.0, layer.shape->at(time));
    double level = 1;
    if (time < layer.attack) {
        level = std::sin(fullTurn / 4 * time / layer.attack);
    } else if (layer.fall > 0) {
        level = layer.sustain + (1 - layer.sustain) * std::exp(-(time - layer.attack) / layer.fall);
    }
    // Runs from 0 at the note's end to 1 at the end of the release, where durationOf lets a held
    // note stop, so the level is exactly 0 there and doesn't click. Halfway it is 0.5 * exp(-1) =
    // 0.18 of the level.
    double letGo = (time - note.length) / layer.release;
    return letGo <= 0 ? level : level * std::max(0.0, 1 - letGo) * std::exp(-2 * letGo);
}

// What happens to the wave on a string each time that it has run to the bridge and back.
struct Turn {
    std::size_t length;  // whole samples; the bridge delays by the rest
    float smooth;        // how much of the upper partials is lost
    float loss;
    float bridge;
};

// The string's loop must take one wave of the pitch in all. The smoothing delays the wave a
// little, which is worked out from its response at that pitch and taken off; whole samples go into
// the length and the rest into the bridge.
Turn turnOf(const Layer& layer, double pitch) {
    double wave = sampleRate / pitch, angle = fullTurn / wave;
    double smooth = 0.5 * layer.dark;
    double real = 1 - smooth + smooth * std::cos(angle), imaginary = smooth * std::sin(angle);
    double delay = wave - std::atan2(imaginary, real) / angle;
    // Leaves 0.3 to 1.3 samples to the bridge: a delay of 100.2 gives length 99 and rest 1.2, one
    // of 100.5 gives 100 and 0.5.
    double length = std::floor(std::max(2.0, delay - 0.3));
    double ring = layer.ring * std::sqrt(262 / pitch);  // high strings are short
    // The tone falls by 60 dB in ring seconds, that is in pitch * ring turns. What the smoothing
    // already takes away is divided out, and the cap below 1 makes the loop die out in the end.
    double loss = std::pow(10, -3 / (pitch * ring)) / std::hypot(real, imaginary);
    double rest = delay - length;
    return {std::size_t(length), float(smooth), float(std::min(0.99995, loss)),
            float((1 - rest) / (1 + rest))};
}

// The string as the finger leaves it: pushed aside on one part of its length.
std::vector<float> pluckedString(const Layer& layer, std::size_t length, unsigned seed) {
    Chance chance(seed);
    std::vector<float> string(length);
    double pushed = std::max(1.0, layer.pluckAt * double(length));
    for (std::size_t i = 0; i < length; i++)
        string[i] = float(std::clamp(pushed - double(i), 0.0, 1.0)) + 0.06f * chance.noise();
    // The smoothing lets a constant offset through, so it would outlast the tone; that is why the
    // middle is taken away.
    float middle = std::accumulate(string.begin(), string.end(), 0.0f) / float(length);
    for (float& place : string)
        place -= middle;
    return string;
}

void pluck(const Layer& layer, const Note& note, Stereo& part) {
    Turn turn = turnOf(layer, pitchOf(layer, note));
    std::vector<float> string = pluckedString(layer, turn.length, note.seed);
    float last = 0, bridgeIn = 0, bridgeOut = 0;
    for (std::size_t i = 0, at = 0; i < part.size(); i++) {
        float out = string[at];
        float smoothed = turn.loss * (out + turn.smooth * (last - out));
        // An all-pass filter: it delays by a fraction of a sample without changing the loudness of
        // any partial. bridgeIn and bridgeOut must still hold the previous sample here.
        bridgeOut = turn.bridge * (smoothed - bridgeOut) + bridgeIn;
        bridgeIn = smoothed;
        last = out;
        string[at] = bridgeOut;
        if (++at == turn.length) at = 0;
        part[i] = both(out);
    }
}

// Each mode is a complex number that is turned and shrunk once a sample. Its imaginary part is
// heard, which starts at 0, so the stroke begins without a jump.
void strike(const Layer& layer, const Note& note, Stereo& part) {
    double pitch = pitchOf(layer, note);
    for (const Mode& mode : layer.modes) {
        // Half the rate is the limit for a tone; stopping at 0.42 leaves room for bends upwards.
        if (pitch * mode.ratio > 0.42 * sampleRate) continue;
        double fall = std::pow(10, -3 / (mode.ring * sampleRate));
        double real = mode.gain, imaginary = 0;
        for (std::size_t start = 0; start < part.size(); start += blockLength) {
            double bent = pitch * mode.ratio * std::exp2(layer.bend.at(timeOf(start)) / 12);
            double turnReal = fall * std::cos(fullTurn * bent / sampleRate);
            double turnImaginary = fall * std::sin(fullTurn * bent / sampleRate);
            for (std::size_t i = start; i < std::min(start + blockLength, part.size()); i++) {
                part[i] += both(float(imaginary));
                double turned = real * turnReal - imaginary * turnImaginary;
                imaginary = real * turnImaginary + imaginary * turnReal;
                real = turned;
            }
            if (std::abs(real) + std::abs(imaginary) < 1e-5) break;
        }
    }
}

void hiss(const Layer& layer, const Note& note, Stereo& part) {
    Chance chance(note.seed);
    float apart = float(layer.width);
    for (std::size_t i = 0; i < part.size(); i++) {
        float left = chance.noise();
        part[i] = Frame{left, (1 - apart) * left + apart * chance.noise()};
    }
}

void tap(const Layer& layer, const Note& note, Stereo& part) {
    Chance chance(note.seed);
    // With 10 taps a second and uneven 0.5 the gaps run from 0.05 to 0.15 s. The floor of one tap
    // a second prevents division by 0, and uneven has to stay below 1 for time to move on.
    for (double time = 0; time < timeOf(part.size());) {
        auto at = samplesIn(time);
        float force = float(chance.between(0.4, 1));
        for (std::size_t i = at; i < std::min(at + 12, part.size()); i++)
            part[i] += both(force);
        time += (1 + layer.uneven * chance.between(-1, 1)) / std::max(1.0, layer.taps.at(time));
    }
}

// The resonances stand side by side on the same input and only their sum is kept, whereas colour()
// adds to the sound.
void resonate(Stereo& part, const std::vector<Resonance>& resonances) {
    std::vector<Filter> filters;
    std::vector<Frame> gains;
    for (const Resonance& resonance : resonances) {
        filters.emplace_back(resonance.pitch, resonance.pitch / resonance.width);
        gains.push_back(both(float(gainOf(resonance.decibels))));
    }
    for (Frame& frame : part) {
        Frame sum{};
        for (std::size_t i = 0; i < filters.size(); i++) {
            filters[i].step(frame);
            sum += gains[i] * filters[i].band();
        }
        frame = sum;
    }
}

template <typename Output>
void sweep(Stereo& part, const Curve& curve, double factor, double sharpness, Output output) {
    Filter filter;
    for (std::size_t start = 0; start < part.size(); start += blockLength) {
        filter.tune(curve.at(timeOf(start)) * factor, sharpness);
        for (std::size_t i = start; i < std::min(start + blockLength, part.size()); i++) {
            filter.step(part[i]);
            part[i] = output(filter);
        }
    }
}

void filter(const Layer& layer, const Note& note, Stereo& part) {
    // With follow 0 the curves stay put; with 1 they move with the note, so 880 Hz doubles them.
    double follow = std::pow(note.pitch / 440, layer.follow);
    // Comes before the filters so that they can tame the overtones it adds.
    if (layer.drive > 0) {
        float drive = float(1 + layer.drive);
        for (Frame& frame : part)
            frame = Frame{std::tanh(drive * frame[0]), std::tanh(drive * frame[1])};
    }
    if (layer.lowpass) {
        // Strength 0.8 leaves the filter as written; with touch 2 a strength of 0.3 halves it.
        double touch = std::exp2(layer.touch * (note.strength - 0.8));
        sweep(part, *layer.lowpass, follow * touch, 0.707, [](const Filter& f) { return f.low(); });
    }
    if (layer.highpass) sweep(part, *layer.highpass, follow, 0.707, [](const Filter& f) { return f.high(); });
    if (layer.band) sweep(part, *layer.band, follow, layer.narrow, [](const Filter& f) { return f.band(); });
    if (!layer.resonances.empty()) resonate(part, layer.resonances);
}

void shape(const Layer& layer, const Note& note, Stereo& part) {
    double gain = std::pow(note.strength, 1.1);
    // Pan -1 is left alone, 1 is right alone, and 0 gives both sides 0.707, so the power stays the
    // same in between.
    double side = layer.pan * fullTurn / 8;
    Frame sides = {float(std::cos(fullTurn / 8 + side)), float(std::sin(fullTurn / 8 + side))};
    auto levelAt = [&](std::size_t sample) {
        double time = timeOf(sample);
        double flutter = 0.5 - 0.5 * std::cos(fullTurn * layer.flutterRate * time);
        return float(gain * loudnessAt(layer, note, time) * (1 - layer.flutterDepth * flutter));
    };
    float level = levelAt(0);
    for (std::size_t start = 0; start < part.size(); start += blockLength) {
        float next = levelAt(start + blockLength);
        float step = (next - level) / blockLength;
        for (std::size_t i = start; i < std::min(start + blockLength, part.size()); ++i, level += step)
            part[i] *= both(level) * sides;
        // Takes the exact value so that rounding errors of the steps don't add up.
        level = next;
    }
}

}  // namespace

Player::Player(std::shared_ptr<const Sound> sound) : sound_(std::move(sound)) {
    for (std::size_t i = 0; i < sound_->layers.size(); i++) {
        if (sound_->layers[i].instrument) instruments_.emplace(i, Player(sound_->layers[i].instrument));
    }
    // weigh() plays through gains_, so the gain of a layer has to be 1 while it is measured. The
    // borrowed instruments must be there by then too.
    gains_.assign(sound_->layers.size(), 1);
    for (std::size_t i = 0; i < gains_.size(); i++)
        gains_[i] = weigh(i);
}

double Player::weigh(std::size_t index) {
    Stereo alone;
    playOwnNotes(index, alone);
    return gainOf(sound_->layers[index].level + layerLoudness - loudestMoment(alone));
}

void Player::play(const Note& note, Stereo& out) {
    for (std::size_t i = 0; i < sound_->layers.size(); i++)
        playLayer(i, note, out);
}

void Player::playOwnNotes(Stereo& out) {
    for (std::size_t i = 0; i < sound_->layers.size(); i++)
        playOwnNotes(i, out);
}

void Player::playOwnNotes(std::size_t index, Stereo& out) {
    const Layer& layer = sound_->layers[index];
    for (Note note : layer.notes) {
        note.length = layer.lasts;
        playLayer(index, note, out);
    }
}

void Player::playLayer(std::size_t index, const Note& note, Stereo& out) {
    const Layer& layer = sound_->layers[index];
    if (layer.source == Layer::Source::Instrument) {
        Stereo borrowed;
        Note tuned = note;
        // The borrowed notes start at 0 here because the mix below moves them to the note's start.
        tuned.start = 0;
        tuned.pitch = pitchOf(layer, note);
        instruments_.at(index).play(tuned, borrowed);
        mix(out, borrowed, samplesIn(note.start), gains_[index]);
        return;
    }
    Stereo part(samplesIn(durationOf(layer, note)));
    if (layer.source == Layer::Source::Wave) bowOrBlow(index, note, part);
    if (layer.source == Layer::Source::Noise) hiss(layer, note, part);
    if (layer.source == Layer::Source::Pluck) pluck(layer, note, part);
    if (layer.source == Layer::Source::Modes) strike(layer, note, part);
    if (layer.source == Layer::Source::Taps) tap(layer, note, part);
    filter(layer, note, part);
    shape(layer, note, part);
    mix(out, part, samplesIn(note.start), gains_[index]);
}

void Player::bowOrBlow(std::size_t index, const Note& note, Stereo& part) {
    const Layer& layer = sound_->layers[index];
    double pitch = pitchOf(layer, note);
    // Chosen for the highest point of the bend, so one table serves the whole note without
    // harmonics that fold back.
    const Table& wave = table(index, pitch * std::exp2(layer.bend.highest() / 12));
    Chance chance(note.seed);
    for (int player = 0; player < layer.players; player++) {
        Hand hand = handOf(layer, player, chance);
        double phase = hand.phase;
        for (std::size_t start = 0; start < part.size(); start += blockLength) {
            double step = pitch * std::exp2(bendOf(layer, hand, timeOf(start)) / 12) / sampleRate;
            for (std::size_t i = start; i < std::min(start + blockLength, part.size()); i++) {
                double place = phase * tableSize;
                auto sample = std::size_t(place);
                float rest = float(place - double(sample));
                part[i] += hand.side * both(wave[sample] + rest * (wave[sample + 1] - wave[sample]));
                phase += step;
                if (phase >= 1) phase -= 1;
            }
        }
    }
}

// One turn of the wave, without the harmonics that the rate can't carry.
const Player::Table& Player::table(std::size_t index, double highestPitch) {
    const auto& harmonics = sound_->layers[index].harmonics;
    int most = std::min(int(harmonics.size()), std::max(1, int(0.42 * sampleRate / highestPitch)));
    // Few tables serve many pitches; what the instrument's own list ends with is kept.
    int count = most < 12 || most == int(harmonics.size()) ? most : most - most % 8;
    Table& wave = tables_[{index, count}];
    if (!wave.empty()) return wave;
    // The extra samples repeat the start of the wave, so reading sample + 1 at the end needs no
    // wrap.
    wave.resize(tableSize + 2);
    for (int n = 1; n <= count; n++) {
        if (harmonics[n - 1] == 0) continue;
        for (std::size_t i = 0; i < wave.size(); i++)
            wave[i] += float(harmonics[n - 1] * std::sin(fullTurn * double(n * i % tableSize) / tableSize));
    }
    return wave;
}

Stereo renderEffect(std::shared_ptr<const Sound> sound) {
    Stereo effect;
    Player(sound).playOwnNotes(effect);
    colour(effect, sound->body);
    if (sound->roomShare > 0) mix(effect, reverberate(effect, sound->roomSize), 0, sound->roomShare);
    // Measured after body and room, as both change the level. Peaks are rounded after scaling,
    // which decides how high they are.
    scale(effect, gainOf(sound->loudness - loudestMoment(effect)));
    roundPeaks(effect);
    trimAndFade(effect);
    return effect;
}

void colour(Stereo& sound, const std::vector<Resonance>& body) {
    for (const Resonance& bump : body) {
        // The band is added to the sound that is already there, so 0 dB adds nothing, +6 dB adds
        // about 1.0 times the band and a negative value takes some away.
        Frame gain = both(float(gainOf(bump.decibels) - 1));
        Filter filter(bump.pitch, bump.pitch / bump.width);
        for (Frame& frame : sound) {
            filter.step(frame);
            frame += gain * filter.band();
        }
    }
}

}  // namespace composing
