// Writes a sound file that holds one level all along, so that a test can read volumes off the mixed samples.
#pragma once

#include <filesystem>
#include <sndfile.h>
#include <vector>

constexpr int toneRate = 44100;

inline void writeTone(const std::filesystem::path& file, double level, double seconds,
                      int container = SF_FORMAT_WAV, int channels = 1) {
    std::filesystem::create_directories(file.parent_path());
    SF_INFO info = {};
    info.samplerate = toneRate;
    info.channels = channels;
    info.format = container | SF_FORMAT_PCM_16;
    SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
    auto count = std::size_t(seconds * toneRate);
    std::vector<float> samples(count * std::size_t(channels), float(level));
    sf_writef_float(out, samples.data(), sf_count_t(count));
    sf_close(out);
}
