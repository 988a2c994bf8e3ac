#include "shell/bgm.h"

#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/small_files.h"

#include <algorithm>
#include <array>

Bgm::Bgm() : volume(parseNumber(dataLoadSys("bgmVol")).value_or(1)) {}

Bgm::~Bgm() { free(); }

void Bgm::loadPlay(const std::string& file, int frames) {
    if (file == filename) return;
    filename = file;
    fadeFinish();
    fadeTo(playMusic({.file = file, .volume = 0, .loop = true}), frames);
}

void Bgm::loadPlayABLoop(const std::string& intro, const std::string& loop, int frames) {
    std::string key = intro + "__" + loop;
    if (key == filename) return;
    filename = key;
    fadeFinish();
    // Once the intro is over, the same request starts it again.
    auto forget = [this, key] {
        if (filename == key) filename.clear();
    };
    fadeTo(playMusic({.file = intro, .volume = 0, .follower = loop, .onEnd = forget, .onFollow = forget}),
           frames);
}

void Bgm::load(const std::string& file) {
    if (file == filename) return;
    filename = file;
    fadeFinish();
    loaded_ = file;
}

// Without a new track the old one comes in again from silence.
void Bgm::fadeTo(Playing next, int frames) {
    loaded_.clear();
    next_ = next ? next : std::exchange(playing_, 0);
    startFade(frames);
}

void Bgm::play(int frames) {
    fadeFinish();
    fadeTo(loaded_.empty() ? 0 : playMusic({.file = loaded_, .volume = 0, .loop = true}), frames);
}

void Bgm::stop(int frames) {
    fadeFinish();
    if (frames <= 0) return free();
    startFade(frames);
}

void Bgm::startFade(int frames) {
    fadeFrames_ = framesLeft_ = frames;
    oldVolume_ = volumeOf(playing_);
    fader_ = onEachFrame([this] { fade(); });
    if (frames <= 0) fadeFinish();
}

void Bgm::fade() {
    double rest = double(framesLeft_) / fadeFrames_;
    setVolume(playing_, oldVolume_ * rest);
    setVolume(next_, volume * (1 - rest));
    if (framesLeft_-- <= 0) fadeFinish();
}

void Bgm::fadeFinish() {
    if (!isFade()) return;
    stopEachFrame(fader_);
    if (!next_) return setVolume(playing_, 0);
    setVolume(next_, volume);
    ::stop(playing_);
    playing_ = std::exchange(next_, 0);
}

void Bgm::volchange(double level) { setVolume(playing_, level); }

void Bgm::free() {
    stopEachFrame(fader_);
    ::stop(std::exchange(playing_, 0));
    ::stop(std::exchange(next_, 0));
    loaded_.clear();
    filename.clear();
}

namespace {

std::string trackOf(const std::string& key) {
    Value tracks = game.APPMASTERS["bgm"];
    if (tracks.isText()) tracks = Value::parse(tracks.text(""));
    return tracks[key].text("");
}

}  // namespace

void checkBGM(const std::string& key, int frames) {
    std::string track = trackOf(key);
    if (!track.empty()) gameMaster().bgm->loadPlay("bgm/" + track + ".wav", frames);
}

void playMapMusic(int chapter) {
    std::string own = "map" + std::to_string(chapter);
    checkBGM(trackOf(own).empty() ? "map" : own);
}

void bgmPlayFunc(const std::string& bgmName) {
    constexpr std::array withIntro = {"M2", "M3", "M4", "M5", "M6", "M8", "M9"};
    Bgm& bgm = *gameMaster().bgm;
    std::string file = "bgm/" + bgmName;
    if (std::ranges::find(withIntro, bgmName) != withIntro.end())
        bgm.loadPlayABLoop(file + ".wav", file + "_Loop.wav", 0);
    else
        bgm.loadPlay(file + ".wav", 0);
}
