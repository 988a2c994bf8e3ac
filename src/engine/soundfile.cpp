/*
 * Decodes sound files through libsndfile into 16-bit stereo. The constructor opens the file and
 * notes its rate, frames and channels; each read goes on where the last one stopped, and rewind
 * returns to the start.
 */
#include "engine/soundfile.h"

#include "engine/files.h"
#include "engine/log.h"

#include <sndfile.h>

std::filesystem::path SoundFile::find(const std::string& name) {
    auto path = assetPath(name);
    std::error_code fault;
    // With an error code is_regular_file doesn't throw; a path that can't be examined counts as
    // missing.
    if (std::filesystem::is_regular_file(path, fault)) return path;
    noteMissingAsset(name);
    return "";
}

SoundFile::SoundFile(const std::string& name, const std::filesystem::path& path) : name_(name) {
    SF_INFO info = {};
    file_ = path.empty() ? nullptr : sf_open(path.c_str(), SFM_READ, &info);
    rate_ = info.samplerate;
    frames_ = info.frames;
    channels_ = info.channels;
    if (!path.empty() && !file_) report("damaged sound: " + name);
}

SoundFile::~SoundFile() { sf_close(file_); }

std::int64_t SoundFile::read(Samples& samples, std::int64_t count) {
    count = std::min(count, frames_);
    std::vector<float> raw(std::size_t(count * channels_));
    std::int64_t got = sf_readf_float(file_, raw.data(), count);
    hasSounded_ |= got > 0;
    if (!hasSounded_) report("damaged sound: " + name_);
    auto add = [&](float level) {
        // 0.5 becomes 16384. A full 1.0 would be 32768, one more than 16 bits hold, hence the
        // clamp.
        samples.push_back(std::int16_t(std::clamp(level * 32768, -32768.0f, 32767.0f)));
    };
    for (std::int64_t i = 0; i < got; i++) {
        const float* all = &raw[std::size_t(i * channels_)];
        add(all[0]);
        // A single channel is heard on both sides; of more than two, the first two are kept.
        add(all[channels_ > 1 ? 1 : 0]);
    }
    return got;
}

bool SoundFile::rewind() {
    sf_seek(file_, 0, SEEK_SET);
    return std::exchange(hasSounded_, false);
}
