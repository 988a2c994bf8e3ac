/*
 * Holds a fight still while a story is told, then lets it go on and asks for the wave's banner.
 * beginWave looks the scene up; without one it announces at once, otherwise frame waits for the
 * fight to run and calls tell, whose callback releases the fight, restarts the music and
 * announces. As long as scene_ is there, a story is still due.
 */
#include "battle/flow/wave_stories.h"

#include "battle/view/battle_show.h"
#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/shields.h"
#include "ui/wave_banner.h"
#include "windows/story/story_player.h"

namespace {

constexpr int stepsBeforeStory = 90;

constexpr int demoBegins = 1003, demoEnds = 1004;  // told every time

Value storyOf(const BattlePost& post, const std::string& timing) {
    if (post.isDemo() && !post.demoCase) return {};
    if (post.isDemo() && timing == "wave1Begin") return checkExistADV({.no = demoBegins}, true);
    if (post.isDemo() && timing == "battleEnd") return checkExistADV({.no = demoEnds}, true);
    if (!post.isCampaign()) return {};
    return checkExistADV({.campno = Value(post.cid).whole(), .timing = timing});
}

}  // namespace

WaveStories::WaveStories(Battle& battle, const BattlePost& post, const Ref<Group>& layer, Owner visit,
                         std::function<void()> playMusic)
    : battle_(battle), post_(post), visit_(std::move(visit)), playMusic_(std::move(playMusic)) {
    if (post.demoCase || (post.post["opening"].isGiven() && post.cid == "1"))
        openingCover_ = Rectangle::make(layer, -50, -50, 420, 580, black);
}

void WaveStories::beginWave(int wave) {
    wave_ = wave;
    begunAt_.reset();
    isToAnnounce_ = false;
    scene_ = storyOf(post_, "wave" + std::to_string(wave) + "Begin");
    if (scene_.isAbsent()) return announce();
    if (post_.isDemo()) del(openingCover_);
    if (wave == 1 && post_.cid == "1") gameMaster().bgm->free();
}

void WaveStories::frame() {
    showBanner();
    if (scene_.isAbsent() || battle_.isOver()) return;
    if (!begunAt_ && battle_.isRunning()) begunAt_ = battle_.steps();
    // The first wave's story comes as soon as the fight is seen running. A later wave moves for 90
    // steps first: begun at step 200, it is interrupted from step 290 on.
    std::uint64_t wait = wave_ == 1 ? 0 : stepsBeforeStory;
    if (begunAt_ && battle_.steps() >= *begunAt_ + wait) tell();
}

void WaveStories::tell() {
    battle_.hold();
    BattleTime::hold();
    // The scene is taken out of scene_ before it plays, so the next frames find none and don't
    // tell it twice.
    readCheckADV(std::exchange(scene_, {}), [this, visit = visit_] {
        // The visit can end while the story plays. The captured copy lets this be checked before
        // anything is reached through `this`.
        if (visit->ended()) return;
        battle_.release();
        BattleTime::goOn();
        playMusic_();
        announce();
    });
}

void WaveStories::announce() {
    del(openingCover_);
    isToAnnounce_ = !post_.isDemo();
}

// A special has the screen to itself: a banner that nobody could read by then comes again after it.
void WaveStories::showBanner() {
    if (battle_.isSpecialRunning()) {
        if (alive(banner_) && gameTime() < bannerRead_) isToAnnounce_ = true;
        return del(banner_);
    }
    if (!isToAnnounce_ || battle_.mode() >= FightMode::waveWon) return;
    isToAnnounce_ = false;
    banner_ = waveStartEffect(wave_, battle_.waveCount());
    bannerRead_ = gameTime() + 900;
}

void tellBattleEnd(const BattlePost& post, const Ref<Group>& layer, std::function<void()> next) {
    Value scene = storyOf(post, "battleEnd");
    if (scene.isAbsent()) return next();
    gameMaster().bgm->free();
    auto cover = Rectangle::make(layer, 0, 0, screenWidth, screenHeight, black);
    touchOff(cover);
    // The story starts only when the cover has faded in. By then this function has returned, so
    // scene and next are captured by copy.
    tweenFrom(cover, {.time = 300, .alpha = 0.01, .onEnd = [=] { readCheckADV(scene, next); }});
}
