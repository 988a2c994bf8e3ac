/*
 * Plays sounds by file name from a cache and varies blows by take, speed and loudness. Playing
 * goes through find, which loads what is not cached yet; prepare fills the same cache ahead, and
 * drawTake looks only there for further takes. SoundSensor polls one channel each frame and calls
 * back once it has fallen silent.
 */
#include "shell/sound_effects.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/random.h"
#include "shell/small_files.h"

// Full volume when nothing readable is stored.
SoundEffects::SoundEffects() : volume(parseNumber(dataLoadSys("seVol")).value_or(1)) {}

std::shared_ptr<const SoundData> SoundEffects::find(const std::string& file) {
    if (file.empty()) return nullptr;
    auto& sound = loaded_[file];
    if (!sound) sound = loadSound(file);  // a missing file may be there at the next call
    return sound;
}

void SoundEffects::prepare(const std::string& folder) {
    for (const std::string& name : listFolder(assetPath("sound/" + folder)))
        if (auto& sound = loaded_["sound/" + folder + "/" + name]; !sound && name.ends_with(".wav"))
            sound = beginSound("sound/" + folder + "/" + name);
}

Playing SoundEffects::play(const std::string& file, int loop) { return ::play(find(file), volume, loop); }

// "slash.wav" may have takes beside it, "slash_2.wav" and so on.
std::string SoundEffects::drawTake(const std::string& file) const {
    const std::string name = file.substr(0, file.rfind('.'));
    auto take = [&](int number) { return name + "_" + std::to_string(number) + ".wav"; };
    int count = 1;
    // Takes must be numbered without a gap: with _2, _3 and _5 cached, count stops at 3 and _5 is
    // never drawn.
    while (loaded_.contains(take(count + 1)))
        count++;
    int drawn = showRandom().between(1, count);
    return drawn == 1 ? file : take(drawn);
}

Playing SoundEffects::playBlow(const std::string& file) {
    // Speed runs from 0.92 to 1.08, loudness from 0.7 to 1 times the volume.
    double speed = 1 + 0.01 * showRandom().between(-8, 8);
    double softer = 0.01 * showRandom().between(0, 30);  // up to 3 dB
    return ::play(find(drawTake(file)), (1 - softer) * volume, 0, speed);
}

void SoundEffects::stop(Playing channel) { ::stop(channel); }

void SoundEffects::fadeOut(Playing channel, double ms) { ::fadeOut(channel, ms); }

// The listener captures this object, so it must not outlive it.
SoundSensor::~SoundSensor() { stopEachFrame(listener_); }

bool SoundSensor::isFinishWait(Playing channel, std::function<void()> onComplete) {
    if (!channel) return false;
    end_check_channel_ = channel;
    // A new watch replaces the one before, whose callback is then never called.
    onComplete_ = std::move(onComplete);
    if (!listener_) listener_ = onEachFrame([this] { finishCheck(); });
    return true;
}

void SoundSensor::finishCheck() {
    if (isPlay(end_check_channel_)) return;
    stopEachFrame(listener_);
    // Emptied before the call, so a callback that begins another watch here does not lose its new
    // one.
    if (auto onComplete = std::exchange(onComplete_, nullptr)) onComplete();
}
