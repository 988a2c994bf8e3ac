// Sound: whole sounds and streamed music on at least 32 channels. A Playing names one playing, not a channel,
// so that a late call never touches somebody else's sound.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class SoundData;  // a sound loaded whole

// Nothing when the file is missing or damaged.
std::shared_ptr<const SoundData> loadSound(const std::string& file);
// Reads it beside the game; who plays it too soon waits.
std::shared_ptr<const SoundData> beginSound(const std::string& file);

using Playing = std::uint64_t;  // 0 is silence

// Repeats: 0 plays once, n more times, -1 without end. Returns 0 when no channel is free. `speed` above 1 is
// higher and shorter.
Playing play(const std::shared_ptr<const SoundData>& sound, double volume, int repeats = 0, double speed = 1);

// Streams from disk. `onEnd` comes when the music reached its end, not when it was stopped. With a `follower`
// that file goes on without a gap when the first has ended, and repeats without end; `onFollow` tells.
struct Music {
    std::string file;
    double volume = 1;
    bool loop = false;
    std::string follower = {};
    std::function<void()> onEnd = {};
    std::function<void()> onFollow = {};
};
Playing playMusic(Music music);

void setVolume(Playing playing, double volume);
double volumeOf(Playing playing);
bool isPlaying(Playing playing);
void stop(Playing playing);
// Fades to silence, then stops.
void fadeOut(Playing playing, double ms);

// For tests: keeps the mixed samples (44100 a second, left and right in turn) instead of sending them to a
// device, advancing with the game's time.
void recordSound(bool on);
const std::vector<float>& recordedSound();
// For tests: hears the file of every sound and music as it begins.
void hearSounds(std::function<void(const std::string& file)> listener);
