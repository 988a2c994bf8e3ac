// SoundEffects: every short sound of the game: clicks, jingles, battle sounds, voices. Each file is loaded at
// its first use and then kept.
#pragma once

#include "engine/sound.h"

#include <string>
#include <unordered_map>

class SoundEffects {
public:
    SoundEffects();  // with the stored volume

    double volume = 1;  // of sounds that start from now on

    // `loop`: 0 plays once, n more times, -1 without end. 0 for a file that can't be loaded.
    Playing play(const std::string& file, int loop = 0);
    // One of its takes that `prepare` has read, a little higher or lower and softer each time, as no two
    // blows are alike.
    Playing playBlow(const std::string& file);
    // Reads all sounds below "sound/FOLDER" ahead.
    void prepare(const std::string& folder);
    void stop(Playing channel);
    void fadeOut(Playing channel, double ms = 1000);

private:
    std::shared_ptr<const SoundData> find(const std::string& file);
    std::string drawTake(const std::string& file) const;

    std::unordered_map<std::string, std::shared_ptr<const SoundData>> loaded_;
};

// SoundSensor: watches one sound and tells when it has ended.
class SoundSensor {
public:
    ~SoundSensor();

    // False, and no watch, for a silent channel. No screen waits for a sound yet.
    bool isFinishWait(Playing channel, std::function<void()> onComplete);
    bool isPlay(Playing channel) const { return isPlaying(channel); }

private:
    void finishCheck();

    Playing end_check_channel_ = 0;
    std::function<void()> onComplete_;
    std::uint64_t listener_ = 0;
};
