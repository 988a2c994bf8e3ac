#include "shell/sound_effects.h"

#include "engine/clock.h"
#include "shell/small_files.h"

SoundEffects::SoundEffects() : volume(parseNumber(dataLoadSys("seVol")).value_or(1)) {}

Playing SoundEffects::play(const std::string& file, int loop) {
    if (file.empty()) return 0;
    auto& sound = loaded_[file];
    if (!sound) sound = loadSound(file);  // a missing file may be there at the next call
    return sound ? ::play(sound, volume, loop) : 0;
}

void SoundEffects::stop(Playing channel) { ::stop(channel); }

void SoundEffects::fadeOut(Playing channel, double ms) { ::fadeOut(channel, ms); }

SoundSensor::~SoundSensor() { stopEachFrame(listener_); }

bool SoundSensor::isFinishWait(Playing channel, std::function<void()> onComplete) {
    if (!channel) return false;
    end_check_channel_ = channel;
    onComplete_ = std::move(onComplete);
    if (!listener_) listener_ = onEachFrame([this] { finishCheck(); });
    return true;
}

void SoundSensor::finishCheck() {
    if (isPlay(end_check_channel_)) return;
    stopEachFrame(listener_);
    if (auto onComplete = std::exchange(onComplete_, nullptr)) onComplete();
}
