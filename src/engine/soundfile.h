// SoundFile: a sound on disk, read piece by piece as two channels of 16 bits. Only the sound service includes
// this.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

struct sf_private_tag;

using Samples = std::vector<std::int16_t>;  // left and right in turn

class SoundFile {
public:
    // Where it lies; "" when there is no such file, which is noted. Only the game's thread may ask.
    static std::filesystem::path find(const std::string& name);
    // Any thread. False in a condition when there is none at that path or a damaged one, which is reported.
    SoundFile(const std::string& name, const std::filesystem::path& path);
    ~SoundFile();
    SoundFile(const SoundFile&) = delete;
    SoundFile& operator=(const SoundFile&) = delete;

    explicit operator bool() const { return file_; }
    int rate() const { return rate_; }
    double seconds() const { return double(frames_) / rate_; }
    // Adds up to so many samples of each channel; answers how many there were.
    std::int64_t read(Samples& samples, std::int64_t count);
    // Back to the start; false when nothing could be read since the last one.
    bool rewind();

private:
    const std::string name_;
    sf_private_tag* file_;
    std::int64_t frames_ = 0;
    int rate_ = 0, channels_ = 0;
    bool hasSounded_ = false;
};
