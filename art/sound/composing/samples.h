// Samples of two channels at the rate in which everything is made, and what is done with them as a whole.
#pragma once

#include <cstddef>
#include <filesystem>
#include <vector>

namespace composing {

constexpr int sampleRate = 44100;

// Left and right at once: the processor counts both in one step.
using Frame = float __attribute__((vector_size(8)));
using Stereo = std::vector<Frame>;

inline Frame both(float sample) { return Frame{sample, sample}; }
float louder(Frame frame);  // of the two sides

std::size_t samplesIn(double seconds);

// Adds `part` from the sample `at` on; `whole` grows as needed.
void mix(Stereo& whole, const Stereo& part, std::size_t at = 0, double gain = 1);
void scale(Stereo& sound, double gain);

// What lies behind `length` is sounded again from the start, as it is heard when the music goes round.
void foldTail(Stereo& sound, std::size_t length);

// Every second sample, cleanly.
Stereo halveRate(const Stereo& sound);

// Peaks above three quarters bend softly and never reach full scale.
void roundPeaks(Stereo& sound);

// Silence at the end is cut off, and both ends rise from and fall to nothing.
void trimAndFade(Stereo& sound, double fadeOut = 0.02);

// How a file is written: `quality` from 0 to 1.
struct Recipe {
    int rate = sampleRate;
    double quality = 0.4;
    bool mono = false;
};
// Ogg Vorbis, a tenth as large as plain samples, for whoever looks at what a file holds and not at its name.
// Every sample stays in its place.
void writeSmall(const std::filesystem::path& file, const Stereo& sound, Recipe recipe);
Stereo readWav(const std::filesystem::path& file, int& rate);

}  // namespace composing
