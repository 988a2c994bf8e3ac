/*
 * Holds the steps that act on whole sounds: adding, scaling, folding, halving the rate, shaping
 * peaks and ends, and reading and writing files through libsndfile. Most of them change the vector
 * they are given in place, while halveRate and readWav return a new one. Lengths are counted in
 * frames of two floats, and samples turn into separate channels only at the files.
 */
#include "art/sound/composing/samples.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sndfile.hh>
#include <stdexcept>

namespace composing {

namespace {

// Half of a symmetric lowpass at a quarter of the rate; its even taps are zero but for the middle one.
constexpr int halfTaps = 32;

// Tap i belongs to the samples 2i + 1 away on both sides, from 1 to 63. The signs alternate, and
// the window would reach zero at 65, just past the last tap.
std::array<float, halfTaps> oddTaps() {
    std::array<float, halfTaps> taps{};
    for (int i = 0; i < halfTaps; i++) {
        int distance = 2 * i + 1;
        double sinc = (i % 2 == 0 ? 1 : -1) / (std::numbers::pi * distance);
        double window = 0.5 + 0.5 * std::cos(std::numbers::pi * distance / (2 * halfTaps + 1));
        taps[std::size_t(i)] = float(sinc * window);
    }
    return taps;
}

// Up to 0.75 a sample stays as it is; above that tanh bends it towards 0.97. A sample of 1.0 comes
// out at about 0.93, with its sign kept.
float roundPeak(float sample) {
    constexpr float knee = 0.75f, room = 0.22f;
    float over = std::abs(sample) - knee;
    return over <= 0 ? sample : std::copysign(knee + room * std::tanh(over / room), sample);
}

}  // namespace

float louder(Frame frame) { return std::max(std::abs(frame[0]), std::abs(frame[1])); }

std::size_t samplesIn(double seconds) {
    // A negative time counts as zero, as it would wrap to a huge size.
    return std::size_t(std::lround(std::max(seconds, 0.0) * sampleRate));
}

void mix(Stereo& whole, const Stereo& part, std::size_t at, double gain) {
    if (whole.size() < at + part.size()) whole.resize(at + part.size());
    Frame factor = both(float(gain));
    for (std::size_t i = 0; i < part.size(); i++)
        whole[at + i] += factor * part[i];
}

void scale(Stereo& sound, double gain) {
    Frame factor = both(float(gain));
    for (Frame& frame : sound)
        frame *= factor;
}

void foldTail(Stereo& sound, std::size_t length) {
    // With a length of 100, sample 250 is added to sample 50. The length must be above zero if
    // there is a tail. A sound shorter than the length is filled up with silence.
    for (std::size_t i = length; i < sound.size(); i++)
        sound[i % length] += sound[i];
    sound.resize(length);
}

Stereo halveRate(const Stereo& sound) {
    // Silence of 64 frames on both sides lets the farthest tap, 63 away, read past either end of
    // the sound without a check.
    constexpr std::size_t reach = 2 * halfTaps;
    Stereo framed(reach);
    framed.insert(framed.end(), sound.begin(), sound.end());
    framed.resize(sound.size() + 2 * reach);
    auto taps = oddTaps();
    Stereo halved(sound.size() / 2);
    for (std::size_t i = 0; i < halved.size(); i++) {
        const Frame* middle = &framed[reach + 2 * i];
        Frame sum = both(0.5f) * *middle;
        for (int tap = 0; tap < halfTaps; tap++)
            sum += both(taps[std::size_t(tap)]) * (middle[-2 * tap - 1] + middle[2 * tap + 1]);
        halved[i] = sum;
    }
    return halved;
}

void roundPeaks(Stereo& sound) {
    for (Frame& frame : sound)
        frame = Frame{roundPeak(frame[0]), roundPeak(frame[1])};
}

void trimAndFade(Stereo& sound, double fadeOut) {
    constexpr float silence = 0.0006f;  // -64 dB
    // One frame stays even when all is silent.
    while (sound.size() > 1 && louder(sound.back()) < silence)
        sound.pop_back();
    // Both fades are cut to the length of the sound, so a very short one is not overrun; there
    // they overlap and multiply.
    std::size_t rise = std::min(samplesIn(0.0005), sound.size());
    for (std::size_t i = 0; i < rise; i++)
        sound[i] *= both(float(i) / float(rise));
    std::size_t fall = std::min(samplesIn(fadeOut), sound.size());
    for (std::size_t i = 0; i < fall; i++)
        sound[sound.size() - 1 - i] *= both(float(i) / float(fall));
}

void writeSmall(const std::filesystem::path& file, const Stereo& sound, Recipe recipe) {
    constexpr std::size_t pieceLength = 4096;  // the encoder keeps a whole piece on the stack
    std::filesystem::create_directories(file.parent_path());
    int channels = recipe.mono ? 1 : 2;
    SndfileHandle out(file.string(), SFM_WRITE, SF_FORMAT_OGG | SF_FORMAT_VORBIS, channels, recipe.rate);
    // libsndfile takes the quality only before the first samples are written.
    out.command(SFC_SET_VBR_ENCODING_QUALITY, &recipe.quality, sizeof recipe.quality);
    std::vector<float> piece;
    for (std::size_t at = 0; at < sound.size(); at += pieceLength) {
        piece.clear();
        for (std::size_t i = at; i < std::min(at + pieceLength, sound.size()); i++) {
            Frame frame = sound[i];
            piece.push_back(recipe.mono ? (frame[0] + frame[1]) / 2 : frame[0]);
            if (!recipe.mono) piece.push_back(frame[1]);
        }
        // The count is in single floats, not frames: a full stereo piece must give 8192.
        if (out.write(piece.data(), sf_count_t(piece.size())) != sf_count_t(piece.size()))
            throw std::runtime_error("cannot write " + file.string());
    }
}

Stereo readWav(const std::filesystem::path& file, int& rate) {
    SndfileHandle wav(file.string());
    // This catches a file that could not be opened as well as an empty one.
    if (wav.frames() <= 0) throw std::runtime_error("cannot read " + file.string());
    rate = wav.samplerate();
    auto channels = std::size_t(wav.channels());
    std::vector<float> samples(std::size_t(wav.frames()) * channels);
    wav.read(samples.data(), sf_count_t(samples.size()));
    Stereo sound(std::size_t(wav.frames()));
    // A mono file gives the same sample to both sides; with more than two channels the first and
    // the last are taken.
    for (std::size_t i = 0; i < sound.size(); i++)
        sound[i] = Frame{samples[i * channels], samples[i * channels + channels - 1]};
    return sound;
}

}  // namespace composing
