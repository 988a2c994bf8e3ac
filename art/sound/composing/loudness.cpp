/*
 * Measures loudness from the energy of short moments and uses the same moments to even out a
 * sound. energies() filters and sums the samples, windows() averages neighbouring moments, and
 * decibels() turns the result into a level. Whole pieces are averaged without their quiet windows,
 * short sounds go by their loudest window, and evenOut() derives a slowly moving gain.
 */
#include "art/sound/composing/loudness.h"

#include "art/sound/composing/filters.h"

#include <numeric>

namespace composing {

namespace {

constexpr double silenceLevel = 1e-7;
constexpr std::size_t momentLength = sampleRate / 20;

// Energy of each moment, as the ear weighs it.
std::vector<double> energies(const Stereo& sound) {
    // The extra place takes the unfinished last moment, and gives even an empty sound one moment.
    std::vector<double> sums(sound.size() / momentLength + 1);
    Filter rumble(38, 0.5), treble(1680, 0.707);
    for (std::size_t i = 0; i < sound.size(); i++) {
        treble.step(sound[i]);
        // Adding 0.585 of the high part lifts high tones by up to a factor of 1.585, about 4 dB.
        rumble.step(sound[i] + both(0.585f) * treble.high());
        Frame square = rumble.high() * rumble.high();
        sums[i / momentLength] += (square[0] + square[1]) / momentLength;
    }
    return sums;
}

// Averages over `width` neighbours at a time.
std::vector<double> windows(const std::vector<double>& energies, std::size_t width) {
    std::vector<double> averages;
    // The windows overlap, each starting one moment later. The first is made even if the sound is
    // shorter, and counts what is missing as silence.
    for (std::size_t i = 0; i == 0 || i + width <= energies.size(); i++) {
        auto end = energies.begin() + std::ptrdiff_t(std::min(i + width, energies.size()));
        averages.push_back(std::accumulate(energies.begin() + std::ptrdiff_t(i), end, 0.0) / double(width));
    }
    return averages;
}

// The floor keeps silence at -70.7 instead of minus infinity.
double decibels(double energy) { return 10 * std::log10(std::max(energy, silenceLevel)) - 0.7; }

double averageAbove(const std::vector<double>& values, double least) {
    double sum = 0;
    int count = 0;
    for (double value : values) {
        if (value <= least) continue;
        sum += value;
        count++;
    }
    return count ? sum / count : 0;
}

}  // namespace

double loudness(const Stereo& sound) {
    auto moments = windows(energies(sound), 8);
    // The inner average skips silence, the outer one all that lies 10 dB or more below it. With
    // equally many windows at 0.01 and 0.0001, the limit is about 0.0005 and only the 0.01 counts.
    return decibels(averageAbove(moments, 0.1 * averageAbove(moments, silenceLevel)));
}

double loudestMoment(const Stereo& sound) {
    auto moments = windows(energies(sound), 4);
    return decibels(*std::max_element(moments.begin(), moments.end()));
}

void evenOut(Stereo& sound, double target, bool loop) {
    std::vector<double> moments = energies(sound);
    auto count = std::ptrdiff_t(moments.size());
    constexpr std::ptrdiff_t reach = 50;  // moments to each side
    std::vector<float> gains;
    for (std::ptrdiff_t i = 0; i < count; i++) {
        double sum = 0, weights = 0;
        for (std::ptrdiff_t apart = -reach; apart <= reach; apart++) {
            std::ptrdiff_t at = i + apart;
            if (!loop && (at < 0 || at >= count)) continue;
            double weight = 0.5 + 0.5 * std::cos(std::numbers::pi * double(apart) / reach);
            // Adding `reach * count` keeps the index from going negative, so a loop's start also
            // hears its end.
            sum += weight * moments[std::size_t((at + reach * count) % count)];
            weights += weight;
        }
        // At most 12 dB are made up for, which after halving is a gain of 6 dB.
        double away = std::min(target - decibels(sum / weights), 12.0);
        // Dividing by 20 would close the whole distance, 40 closes half: 6 dB too soft gives a
        // factor of 1.41, or 3 dB.
        gains.push_back(float(std::pow(10, away / 40)));
    }
    for (std::size_t i = 0; i < sound.size(); i++) {
        std::size_t moment = i / momentLength, next = moment + 1 < gains.size() ? moment + 1
                                                      : loop                    ? 0
                                                                                : moment;
        float share = float(i % momentLength) / momentLength;
        // The gain glides from moment to moment, as a jump between two would click.
        sound[i] *= both(gains[moment] + share * (gains[next] - gains[moment]));
    }
}

}  // namespace composing
