/*
 * Turns samples into figures for loudness, peak, spectrum and the smoothness of a join. Loudness
 * passes the sound through two filters into parts of a tenth of a second, then averages these over
 * longer windows behind a gate. Spectra are FFT windows summed into bands of equal musical width,
 * middle and side apart. Energies stay linear until db makes decibels of them, where silence stops
 * at -120.
 */
#include "art/sound/checking/measures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstdio>
#include <numbers>
#include <numeric>

namespace composing {

namespace {

constexpr double pi = std::numbers::pi;

// The two filters by which broadcasters weigh loudness, for any rate.
struct Biquad {
    // The factors are scaled so that a0 is 1. s1 and s2 carry the state of each side from sample
    // to sample, so one object serves a single sound, fed in order.
    double b0, b1, b2, a1, a2;
    std::array<double, 2> s1{}, s2{};
    double step(double x, int side) {
        double y = b0 * x + s1[side];
        s1[side] = b1 * x - a1 * y + s2[side];
        s2[side] = b2 * x - a2 * y;
        return y;
    }
};
// Leaves low tones as they are and raises high ones by about 4 dB (vh is 1.58).
Biquad shelf(int rate) {
    double k = std::tan(pi * 1681.974450955533 / rate), q = 0.7071752369554196;
    double vh = std::pow(10, 3.999843853973347 / 20), vb = std::pow(vh, 0.4996667741545416);
    double a0 = 1 + k / q + k * k;
    return {(vh + vb * k / q + k * k) / a0, 2 * (k * k - vh) / a0, (vh - vb * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}
// The first three factors add up to 0, so a constant offset is removed entirely.
Biquad rumbleCut(int rate) {
    double k = std::tan(pi * 38.13547087602444 / rate), q = 0.5003270373238773;
    double a0 = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

// Works in place and does not scale the result; the size must be a power of two.
void fft(std::vector<std::complex<double>>& a) {
    std::size_t n = a.size();
    // Moves each entry to the index with its bits reversed: of 8, number 1 (001) trades with 4
    // (100). The test i < j keeps a pair from being swapped back.
    for (std::size_t i = 1, j = 0; i < n; i++) {
        std::size_t bit = n >> 1;
        for (; j & bit; bit >>= 1)
            j ^= bit;
        j ^= bit;
        if (i < j) std::swap(a[i], a[j]);
    }
    for (std::size_t len = 2; len <= n; len <<= 1) {
        auto turn = std::polar(1.0, -2 * pi / double(len));
        for (std::size_t i = 0; i < n; i += len) {
            std::complex<double> w = 1;
            for (std::size_t k = 0; k < len / 2; ++k, w *= turn) {
                auto u = a[i + k], v = a[i + k + len / 2] * w;
                a[i + k] = u + v;
                a[i + k + len / 2] = u - v;
            }
        }
    }
}

}  // namespace

double db(double energy) { return 10 * std::log10(std::max(energy, 1e-12)); }

Loud lufs(const Stereo& sound, int rate) {
    Biquad a = shelf(rate), b = rumbleCut(rate);
    std::size_t step = rate / 10;
    std::vector<double> parts(sound.size() / step + 1);
    for (std::size_t i = 0; i < sound.size(); i++)
        for (int side = 0; side < 2; side++) {
            double y = b.step(a.step(sound[i][side], side), side);
            parts[i / step] += y * y / double(step);
        }
    // Windows move on by one part. The division is by the full width even when the sound is
    // shorter, so a brief sound counts as if silence followed it.
    auto windows = [&](std::size_t width) {
        std::vector<double> sums;
        for (std::size_t i = 0; i == 0 || i + width <= parts.size(); i++) {
            auto end = std::min(i + width, parts.size());
            sums.push_back(std::accumulate(parts.begin() + long(i), parts.begin() + long(end), 0.0) /
                           double(width));
        }
        return sums;
    };
    auto gated = [](const std::vector<double>& all, double least) {
        double sum = 0;
        int count = 0;
        for (double each : all)
            if (each > least) sum += each, ++count;
        return count ? sum / count : 1e-12;
    };
    auto moments = windows(4);
    // The energy that reads as -70 LUFS, with the 0.691 taken off below added back.
    double floor = std::pow(10, (-70 + 0.691) / 10);
    Loud loud;
    // Gates twice: at -70 LUFS, then at a tenth (10 dB less) of the mean that leaves, so that
    // pauses do not pull the figure down.
    loud.whole = db(gated(moments, std::max(floor, 0.1 * gated(moments, floor)))) - 0.691;
    loud.loudest = db(*std::max_element(moments.begin(), moments.end())) - 0.691;
    auto longer = windows(30);
    double least = std::max(floor, 0.01 * gated(longer, floor));
    std::erase_if(longer, [&](double each) { return each < least; });
    std::sort(longer.begin(), longer.end());
    // From the 10th to the 95th percentile: of 21 windows, numbers 2 and 19 counted from 0. If
    // none passes the gate, the range stays 0.
    if (!longer.empty())
        loud.range = db(longer[std::size_t(0.95 * double(longer.size() - 1))]) -
                     db(longer[std::size_t(0.1 * double(longer.size() - 1))]);
    return loud;
}

double truePeak(const Stereo& sound) {
    double peak = 0;
    constexpr int reach = 12;
    // Phase 0 gives back the samples themselves, phases 1 to 3 the values a quarter, a half and
    // three quarters of the way to the next.
    std::array<std::array<float, 2 * reach>, 4> taps{};
    for (int phase = 0; phase < 4; phase++)
        for (int i = 0; i < 2 * reach; i++) {
            double x = i - reach + 1 - phase / 4.0;
            double sinc = std::abs(x) < 1e-9 ? 1 : std::sin(pi * x) / (pi * x);
            taps[phase][i] = float(sinc * (0.5 + 0.5 * std::cos(pi * x / (reach + 1))));
        }
    // A sound of 24 frames or fewer never enters the loop and reads as -120 dB.
    for (std::size_t i = 0; i + 2 * reach < sound.size(); i++)
        for (const auto& phase : taps) {
            Frame sum{};
            for (int tap = 0; tap < 2 * reach; tap++)
                sum += both(phase[tap]) * sound[i + tap];
            peak = std::max<double>(peak, louder(sum));
        }
    return 20 * std::log10(std::max(peak, 1e-6));
}

double Bands::all() const {
    return std::accumulate(middle.begin(), middle.end(), 0.0) +
           std::accumulate(side.begin(), side.end(), 0.0);
}

Bands bandsOf(const Stereo& sound, int rate, int perOctave, std::size_t from, std::size_t to) {
    constexpr std::size_t n = 8192;
    if (to == 0 || to > sound.size()) to = sound.size();
    Bands bands{std::vector<double>(10 * perOctave), std::vector<double>(10 * perOctave)};
    int count = 0;
    // The first window runs in any case, so count is never 0; later ones run where they fit whole.
    for (std::size_t start = from; start == from || start + n <= to; start += n / 2, ++count) {
        std::vector<std::complex<double>> both(n);
        for (std::size_t i = 0; i < n && start + i < to; i++) {
            // With fewer than n samples the window narrows to them, and the rest of the transform
            // stays zero.
            double window = 0.5 - 0.5 * std::cos(2 * pi * double(i) / double(std::min(n, to - from)));
            Frame frame = sound[start + i];
            // Middle and side are both real signals, so one transform can carry them as real and
            // imaginary part.
            both[i] = window * std::complex<double>((frame[0] + frame[1]) / 2, (frame[0] - frame[1]) / 2);
        }
        fft(both);
        for (std::size_t i = 1; i < n / 2; i++) {
            double pitch = double(i) * rate / n;
            // 440 Hz lies 4.3 octaves above the lower edge of 22.1 Hz: band 4 by octaves, band 12
            // by thirds.
            int band = int(std::floor(perOctave * std::log2(pitch / (31.25 / std::numbers::sqrt2))));
            if (band < 0 || band >= 10 * perOctave) continue;
            // A real signal has its conjugate mirrored at n - i, so the sum leaves twice the
            // middle and the difference twice the side.
            auto a = both[i], b = std::conj(both[n - i]);
            bands.middle[std::size_t(band)] += std::norm(a + b);
            bands.side[std::size_t(band)] += std::norm(a - b);
        }
    }
    for (auto* all : {&bands.middle, &bands.side})
        for (double& each : *all)
            each /= count;
    return bands;
}

void printOctaves(const Bands& bands) {
    double whole = bands.all();
    for (std::size_t i = 0; i < 10; i++)
        std::printf("%5.0f", std::max(-99.0, db(bands.at(i) / std::max(whole, 1e-12))));
}

double cornerAt(const Stereo& before, const Stereo& after, int rate) {
    std::vector<Frame> near;
    std::size_t reach = std::min({std::size_t(rate / 4), before.size(), after.size()});
    near.insert(near.end(), before.end() - long(reach), before.end());
    near.insert(near.end(), after.begin(), after.begin() + long(reach));
    // The game lets the step between them fade (engine/music_reader.cpp).
    Frame step = near[reach] - near[reach - 1] - (near[reach + 1] - near[reach]);
    // Lets the second sound go on from the first at its own slope, then return to its true course.
    // After an end at 0.5, a start of 0.1, 0.1 makes the step -0.4 and the samples 0.5 and 0.496.
    // Both sounds need at least two frames.
    for (std::size_t i = reach; i < near.size(); ++i, step = both(0.99f) * step)
        near[i] = near[i] - step;
    std::vector<double> corners;
    double join = 0;
    for (std::size_t i = 2; i < near.size(); i++) {
        double corner = louder(near[i] - both(2) * near[i - 1] + near[i - 2]);
        corners.push_back(corner);
        // A corner spans three samples, so these two are the ones that reach across the join.
        if (i == reach || i == reach + 1) join = std::max(join, corner);
    }
    std::nth_element(corners.begin(), corners.begin() + long(corners.size() * 99 / 100), corners.end());
    return join / std::max(corners[corners.size() * 99 / 100], 1e-6);
}

}  // namespace composing
