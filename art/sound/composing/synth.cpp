#include "art/sound/composing/synth.h"

#include "art/sound/composing/filters.h"
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/room.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <random>

namespace composing {

namespace {

constexpr std::size_t kBlock = 64;  // pitch, filters and loudness move in steps of this many samples
constexpr std::size_t kTableSize = 4096;
constexpr double kLayerLoudness = -24;
constexpr double kTurn = 2 * std::numbers::pi;

class Chance {
public:
    explicit Chance(unsigned seed) : engine_(seed * 2654435761u + 17) {}
    double between(double low, double high) { return low + (high - low) * (engine_() >> 1) / 2147483648.0; }
    float noise() { return float(between(-1, 1)); }

private:
    std::minstd_rand engine_;
};

double timeOf(std::size_t sample) { return double(sample) / kRate; }

double pitchOf(const Layer& layer, const Note& note) {
    return (layer.fixedPitch > 0 ? layer.fixedPitch : note.pitch) * std::exp2(layer.tune / 12);
}

double vibratoAt(const Layer& layer, double time, double rate, double phase) {
    if (layer.vibratoDepth == 0) return 0;
    const double grown = std::clamp((time - layer.vibratoDelay) / 0.4, 0.0, 1.0);
    return layer.vibratoDepth * grown * std::sin(kTurn * (rate * time + phase));
}

double strongestRing(const Layer& layer) {
    double ring = 0;
    for (const Mode& mode : layer.modes)
        ring = std::max(ring, mode.ring);
    return ring;
}

double durationOf(const Layer& layer, const Note& note) {
    if (layer.shape) return layer.shape->end();
    const double held = note.length + layer.release;
    if (layer.source == Layer::Source::Modes) return std::min(held, strongestRing(layer));
    if (layer.source == Layer::Source::Pluck) return std::min(held, 1.2 * layer.ring);
    if (layer.fall > 0 && layer.sustain == 0) return std::min(held, layer.attack + 7 * layer.fall);
    return held;
}

double loudnessAt(const Layer& layer, const Note& note, double time) {
    if (layer.shape) return std::max(0.0, layer.shape->at(time));
    double level = 1;
    if (time < layer.attack) {
        level = std::sin(kTurn / 4 * time / layer.attack);
    } else if (layer.fall > 0) {
        level = layer.sustain + (1 - layer.sustain) * std::exp(-(time - layer.attack) / layer.fall);
    }
    const double letGo = (time - note.length) / layer.release;
    return letGo <= 0 ? level : level * std::max(0.0, 1 - letGo) * std::exp(-2 * letGo);
}

// A string: the blow runs round in a loop that is as long as one wave and loses its edge on each turn.
void pluck(const Layer& layer, const Note& note, Stereo& part) {
    const double pitch = pitchOf(layer, note);
    const double wave = kRate / pitch;
    const double smooth = 0.5 * layer.dark;
    const double turn = kTurn * pitch / kRate;
    const double real = 1 - smooth + smooth * std::cos(turn), imaginary = smooth * std::sin(turn);
    const double filterDelay = std::atan2(imaginary, real) / turn;
    const auto size = std::size_t(std::max(2.0, wave - filterDelay - 0.3));
    const double rest = wave - filterDelay - double(size);
    const float bridge = float((1 - rest) / (1 + rest));
    const double ring = layer.ring * std::sqrt(262 / pitch);
    const float loss =
        float(std::min(0.99995, std::pow(10, -3 / (pitch * ring)) / std::hypot(real, imaginary)));

    Chance chance(note.seed);
    std::vector<float> string(size);
    const double pushed = std::max(1.0, layer.pluckAt * double(size));
    for (std::size_t i = 0; i < size; ++i) {
        const double edge = std::clamp(pushed - double(i), 0.0, 1.0);
        string[i] = float(edge) + 0.12f * chance.noise();
    }
    const float middle = std::accumulate(string.begin(), string.end(), 0.0f) / float(size);
    for (float& place : string)
        place -= middle;
    float last = 0, bridgeIn = 0, bridgeOut = 0;
    for (std::size_t i = 0, at = 0; i < part.size(); ++i) {
        const float out = string[at];
        const float smoothed = loss * float((1 - smooth) * out + smooth * last);
        last = out;
        bridgeOut = bridge * (smoothed - bridgeOut) + bridgeIn;
        bridgeIn = smoothed;
        string[at] = bridgeOut;
        if (++at == size) at = 0;
        part[i] = both(out);
    }
}

void strike(const Layer& layer, const Note& note, Stereo& part) {
    const double pitch = pitchOf(layer, note);
    for (const Mode& mode : layer.modes) {
        if (pitch * mode.ratio > 0.42 * kRate) continue;
        const double fall = std::pow(10, -3 / (mode.ring * kRate));
        double real = mode.gain, imaginary = 0;
        for (std::size_t start = 0; start < part.size(); start += kBlock) {
            const double bent = pitch * mode.ratio * std::exp2(layer.bend.at(timeOf(start)) / 12);
            const double turnReal = fall * std::cos(kTurn * bent / kRate);
            const double turnImaginary = fall * std::sin(kTurn * bent / kRate);
            for (std::size_t i = start; i < std::min(start + kBlock, part.size()); ++i) {
                part[i] += both(float(imaginary));
                const double turned = real * turnReal - imaginary * turnImaginary;
                imaginary = real * turnImaginary + imaginary * turnReal;
                real = turned;
            }
            if (std::abs(real) + std::abs(imaginary) < 1e-5) break;
        }
    }
}

void hiss(const Layer& layer, const Note& note, Stereo& part) {
    Chance chance(note.seed);
    const float apart = float(layer.width);
    for (std::size_t i = 0; i < part.size(); ++i) {
        const float left = chance.noise();
        part[i] = Frame{left, (1 - apart) * left + apart * chance.noise()};
    }
}

void tap(const Layer& layer, const Note& note, Stereo& part) {
    Chance chance(note.seed);
    for (double time = 0; time < timeOf(part.size());) {
        const auto at = samplesIn(time);
        const float force = float(chance.between(0.4, 1));
        for (std::size_t i = at; i < std::min(at + 12, part.size()); ++i)
            part[i] += both(force);
        time += (1 + layer.uneven * chance.between(-1, 1)) / std::max(1.0, layer.taps.at(time));
    }
}

void resonate(Stereo& part, const std::vector<Resonance>& resonances) {
    std::vector<Filter> filters;
    std::vector<Frame> gains;
    for (const Resonance& resonance : resonances) {
        filters.emplace_back(resonance.pitch, resonance.pitch / resonance.width);
        gains.push_back(both(float(gainOf(resonance.decibels))));
    }
    for (Frame& frame : part) {
        Frame sum{};
        for (std::size_t i = 0; i < filters.size(); ++i) {
            filters[i].step(frame);
            sum += gains[i] * filters[i].band();
        }
        frame = sum;
    }
}

template <typename Output>
void sweep(Stereo& part, const Curve& curve, double factor, double sharpness, Output output) {
    Filter filter;
    for (std::size_t start = 0; start < part.size(); start += kBlock) {
        filter.tune(curve.at(timeOf(start)) * factor, sharpness);
        for (std::size_t i = start; i < std::min(start + kBlock, part.size()); ++i) {
            filter.step(part[i]);
            part[i] = output(filter);
        }
    }
}

void filter(const Layer& layer, const Note& note, Stereo& part) {
    const double follow = std::pow(note.pitch / 440, layer.follow);
    if (layer.drive > 0) {
        const float drive = float(1 + layer.drive);
        for (Frame& frame : part)
            frame = Frame{std::tanh(drive * frame[0]), std::tanh(drive * frame[1])};
    }
    if (layer.lowpass) {
        const double touch = std::exp2(layer.touch * (note.strength - 0.8));
        sweep(part, *layer.lowpass, follow * touch, 0.707, [](const Filter& f) { return f.low(); });
    }
    if (layer.highpass) sweep(part, *layer.highpass, follow, 0.707, [](const Filter& f) { return f.high(); });
    if (layer.band) sweep(part, *layer.band, follow, layer.narrow, [](const Filter& f) { return f.band(); });
    if (!layer.resonances.empty()) resonate(part, layer.resonances);
}

void shape(const Layer& layer, const Note& note, Stereo& part) {
    const double gain = std::pow(note.strength, 1.1);
    const double side = layer.pan * kTurn / 8;
    const Frame sides = {float(std::cos(kTurn / 8 + side)), float(std::sin(kTurn / 8 + side))};
    const auto levelAt = [&](std::size_t sample) {
        const double time = timeOf(sample);
        const double flutter = 0.5 - 0.5 * std::cos(kTurn * layer.flutterRate * time);
        return float(gain * loudnessAt(layer, note, time) * (1 - layer.flutterDepth * flutter));
    };
    float level = levelAt(0);
    for (std::size_t start = 0; start < part.size(); start += kBlock) {
        const float next = levelAt(start + kBlock);
        const float step = (next - level) / kBlock;
        for (std::size_t i = start; i < std::min(start + kBlock, part.size()); ++i, level += step)
            part[i] *= both(level) * sides;
        level = next;
    }
}

}  // namespace

Player::Player(std::shared_ptr<const Sound> sound) : sound_(std::move(sound)) {
    for (std::size_t i = 0; i < sound_->layers.size(); ++i) {
        if (sound_->layers[i].instrument) instruments_.emplace(i, Player(sound_->layers[i].instrument));
    }
    gains_.assign(sound_->layers.size(), 1);
    for (std::size_t i = 0; i < gains_.size(); ++i)
        gains_[i] = weigh(i);
}

double Player::weigh(std::size_t index) {
    Stereo alone;
    playOwnNotes(index, alone);
    return gainOf(sound_->layers[index].level + kLayerLoudness - loudestMoment(alone));
}

void Player::play(const Note& note, Stereo& out) {
    for (std::size_t i = 0; i < sound_->layers.size(); ++i)
        playLayer(i, note, out);
}

void Player::playOwnNotes(Stereo& out) {
    for (std::size_t i = 0; i < sound_->layers.size(); ++i)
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
        tuned.start = 0;
        tuned.pitch = pitchOf(layer, note);
        instruments_.at(index).play(tuned, borrowed);
        mix(out, borrowed, samplesIn(note.start), gains_[index]);
        return;
    }
    Stereo part(samplesIn(durationOf(layer, note)));
    switch (layer.source) {
        case Layer::Source::Wave:
            bowOrBlow(index, note, part);
            break;
        case Layer::Source::Noise:
            hiss(layer, note, part);
            break;
        case Layer::Source::Pluck:
            pluck(layer, note, part);
            break;
        case Layer::Source::Modes:
            strike(layer, note, part);
            break;
        case Layer::Source::Taps:
            tap(layer, note, part);
            break;
        case Layer::Source::Instrument:
            break;
    }
    filter(layer, note, part);
    shape(layer, note, part);
    mix(out, part, samplesIn(note.start), gains_[index]);
}

void Player::bowOrBlow(std::size_t index, const Note& note, Stereo& part) {
    const Layer& layer = sound_->layers[index];
    const double pitch = pitchOf(layer, note);
    const Table& wave = table(index, pitch * std::exp2(layer.bend.highest() / 12));
    Chance chance(note.seed);
    const double share = 1 / std::sqrt(layer.players);
    for (int player = 0; player < layer.players; ++player) {
        const bool alone = layer.players == 1;
        const double place = alone ? 0 : 2.0 * player / (layer.players - 1) - 1;
        const double side = (1 + (player % 2 ? 1 : -1) * std::abs(place) * layer.width) * kTurn / 8;
        const Frame sides =
            both(float(share * std::numbers::sqrt2)) * Frame{float(std::cos(side)), float(std::sin(side))};
        const double rate = layer.vibratoRate * (alone ? 1 : chance.between(0.9, 1.1));
        const double vibratoPhase = alone ? 0 : chance.between(0, 1);
        const double driftRate = chance.between(0.3, 0.9), driftPhase = chance.between(0, 1);
        const double drift = alone ? 0.02 : 0.2 * layer.detune;
        double phase = alone ? 0 : chance.between(0, 1);
        for (std::size_t start = 0; start < part.size(); start += kBlock) {
            const double time = timeOf(start);
            const double bend = layer.bend.at(time) + 0.5 * layer.detune * place +
                                drift * std::sin(kTurn * (driftRate * time + driftPhase)) +
                                vibratoAt(layer, time, rate, vibratoPhase);
            const double step = pitch * std::exp2(bend / 12) / kRate;
            for (std::size_t i = start; i < std::min(start + kBlock, part.size()); ++i) {
                const double place4096 = phase * kTableSize;
                const auto sample = std::size_t(place4096);
                const float rest = float(place4096 - double(sample));
                const float value = wave[sample] + rest * (wave[sample + 1] - wave[sample]);
                part[i] += sides * both(value);
                phase += step;
                if (phase >= 1) phase -= 1;
            }
        }
    }
}

// One turn of the wave, without the harmonics that the rate can't carry.
const Player::Table& Player::table(std::size_t index, double highestPitch) {
    const auto& harmonics = sound_->layers[index].harmonics;
    const int most = std::min(int(harmonics.size()), std::max(1, int(0.42 * kRate / highestPitch)));
    const int count = most < 12 ? most : most - most % 8;
    Table& wave = tables_[{index, count}];
    if (!wave.empty()) return wave;
    wave.resize(kTableSize + 2);
    for (int n = 1; n <= count; ++n) {
        if (harmonics[n - 1] == 0) continue;
        for (std::size_t i = 0; i < wave.size(); ++i)
            wave[i] += float(harmonics[n - 1] * std::sin(kTurn * double(n * i % kTableSize) / kTableSize));
    }
    return wave;
}

Stereo renderEffect(std::shared_ptr<const Sound> sound) {
    Stereo effect;
    Player(sound).playOwnNotes(effect);
    colour(effect, sound->body);
    if (sound->roomShare > 0) mix(effect, reverberate(effect, sound->roomSize), 0, sound->roomShare);
    scale(effect, gainOf(sound->loudness - loudestMoment(effect)));
    roundPeaks(effect);
    trimAndFade(effect);
    return effect;
}

void colour(Stereo& sound, const std::vector<Resonance>& body) {
    for (const Resonance& bump : body) {
        const Frame gain = both(float(gainOf(bump.decibels) - 1));
        Filter filter(bump.pitch, bump.pitch / bump.width);
        for (Frame& frame : sound) {
            filter.step(frame);
            frame += gain * filter.band();
        }
    }
}

}  // namespace composing
