/*
 * Presents one hero above all screens, in steps that must keep their order because each uses what
 * the one before has made. `begin` silences the music and shows the portrait, `slideIn` brings a
 * band with the news, and a tap leads to `introduce`. From there `leave` clears the scene, gives
 * the music its volume back and calls `onEnd`; after a rise in rank it follows at once, without an
 * introduction. The callbacks of the tweens hold the Arrival and keep it alive between the steps.
 */
#include "windows/new_hero.h"

#include "chara/voice.h"
#include "engine/clock.h"
#include "server/master_rows.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/particles.h"
#include "shell/scroll_view.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "ui/label.h"
#include "ui/popup.h"
#include "ui/tap_mark.h"

namespace {

// Must belong to a shared_ptr before `begin` is called, since `shared_from_this` throws otherwise.
class Arrival : public std::enable_shared_from_this<Arrival> {
public:
    Arrival(int hero, int rank, std::function<void()> onEnd)
        : hero_(hero), rank_(rank), master_(getHEROMASTER(hero)), onEnd_(std::move(onEnd)) {}

    void begin();

private:
    void slideIn();
    void introduce();
    void leave();

    const int hero_;
    const int rank_;  // which he has reached; 0 when he is new
    const Value master_;
    const std::function<void()> onEnd_;
    // `invitation_` holds the tap mark by itself, so that `leave` can take it away at once while
    // the rest still fades.
    Ref<Group> scene_, invitation_;
    Ref<Rectangle> ground_, band_;
    Ref<Image> portrait_;
    // Empty until the band has opened. `leave` relies on it, which holds because the tap that
    // leads there is accepted only after the banner has come to rest.
    Ref<Text> banner_;
};

// Weak, so that it doesn't keep a finished scene; it tells the next arrival whether one is still
// running.
std::weak_ptr<Group> current;
double volumeBefore = 1;  // of the music, while an arrival keeps it silent

void Arrival::begin() {
    Bgm& music = *gameMaster().bgm;
    // An arrival that is cut short by the next one has silenced the music already.
    auto before = current.lock();
    // With music at 0.6, the first arrival stores 0.6 and sets 0. If the second stored the volume
    // again, it would keep 0, and the music would stay silent afterwards.
    if (before && alive(before))
        before->remove();
    else
        volumeBefore = music.volume;
    scene_ = Group::make(stage());
    current = scene_;
    music.volume = 0;
    music.volchange(0);

    ground_ = Rectangle::make(scene_, -50, -50, screenWidth + 100, screenHeight + 100, {10, 10, 10});
    touchOff(ground_);
    tweenFrom(setImage(scene_, "image/ui/bg/arrival.png", 160, 240, 0.5), {.time = 600, .alpha = 0});
    portrait_ = setImage(scene_, "image/document/chara_b/" + std::to_string(hero_) + ".png", 160, 240, 0.5);
    // The filter runs from 1 to 0 here, and back to 1 in `leave`.
    portrait_->filter = Filter::brightness(1);
    tweenTo(portrait_,
            {.time = 1000, .ease = Ease::inQuad, .filter = 0, .onEnd = [self = shared_from_this()] {
                 sayYes(self->hero_);
                 self->slideIn();
             }});
    auto burst = Emitter::make(scene_, loadParticles("data/particle/particleNewHero/"), 160, 240);
    after(300, burst, [burst] { burst->stop(); });
    gameMaster().sound->play("sound/newhero.wav");
}

void Arrival::slideIn() {
    // At first a sliver at the right edge. It takes 200 ms to stretch across the screen and 200
    // more to open to its height; then the name comes.
    band_ = Rectangle::make(scene_, 0, 215, screenWidth, 50, black);
    band_->alpha = 0.75;
    band_->x = screenWidth;
    band_->xScale = 0.01;
    band_->yScale = 0.1;
    invitation_ = Group::make(scene_);
    std::string news = rank_ ? "のランクが" + std::to_string(rank_) + "に上がりました" : "が仲間になりました";
    auto showName = [self = shared_from_this(), news] {
        auto banner = newText(self->scene_, self->master_["name"].text("") + news, 0, 240,
                              {.size = 15, .outline = Outline::Kind::dark});
        // A banner 400 wide is squeezed to 0.75 and so to 300. Half the shown width is then the
        // distance that hides it just beyond the left edge.
        if (banner->width() > 300) banner->xScale = 300 / banner->width();
        banner->x = -banner->shownWidth() / 2;
        self->banner_ = banner;
        // Quickly to 110, then slowly on to the middle. The tap is accepted only at the end of
        // both.
        tweenTo(banner, {.time = 100, .x = 110, .onEnd = [=] {
                             tweenTo(banner, {.time = 800, .ease = Ease::outQuad, .x = 160, .onEnd = [=] {
                                                  addTapMark(self->invitation_, 160, 257);
                                                  self->ground_->onTap = [=](TouchEvent&) {
                                                      self->introduce();
                                                      return true;
                                                  };
                                              }});
                         }});
    };
    tweenTo(band_, {.time = 200, .x = 160, .xScale = 1, .onEnd = [band = band_, showName] {
                        tweenTo(band, {.time = 200, .yScale = 1, .onEnd = showName});
                    }});
}

void Arrival::introduce() {
    constexpr double height = 242, top = 44 - height / 2;  // his face stays free
    // Takes the place of the tap that led here, so that a second one can't open the introduction
    // again.
    ground_->onTap = [](TouchEvent&) { return true; };
    if (rank_) return leave();
    auto cover = addShield(scene_);
    cover->onTap = [self = shared_from_this(), isLeaving = false](TouchEvent&) mutable {
        // `exchange` gives false for the first tap alone. Later ones are swallowed; a second
        // `leave` would start the tweens anew and could call `onEnd` twice.
        if (!std::exchange(isLeaving, true)) self->leave();
        return true;
    };
    auto popup =
        makePopupWindow(Group::make(scene_),
                        {.y = screenHeight / 2 + 100, .height = height, .close = PopupStyle::Close::cross});
    fitWords(newText(popup, master_["name"].text(""), 0, top - 18, {.size = 16, .color = white}), 250);
    std::string words = master_["intro"].text("");
    // Without an introduction in the master row, the popup shows just the name.
    if (words.empty()) return;
    auto body = Group::make(popup), text = Group::make(body, 0, top);
    placeTop(newText(text, words, 0, 0, {.size = 14, .color = white, .width = 260}), 0);
    ScrollView::set({.group = text, .maskGroup = body, .controlRect = {0, top, 280, height - 56}});
}

// The way in, reversed. Banner and band are done after 900 ms, the scene has faded at 700 + 300 =
// 1000, and the portrait's tween, also 1000 long, ends the whole.
void Arrival::leave() {
    invitation_->remove();
    tweenTo(banner_, {.time = 800, .ease = Ease::inQuad, .x = 210, .onEnd = [banner = banner_] {
                          tweenTo(banner, {.time = 100, .x = screenWidth + banner->shownWidth()});
                      }});
    tweenTo(band_, {.time = 900, .yScale = 0.001});
    tweenTo(scene_, {.time = 300, .delay = 700, .alpha = 0});
    tweenTo(portrait_,
            {.time = 1000, .ease = Ease::inQuad, .filter = 1, .onEnd = [self = shared_from_this()] {
                 // Scene and music are put right before `onEnd`, so that it may start the next
                 // arrival, which then stores the true volume.
                 self->scene_->remove();
                 Bgm& music = *gameMaster().bgm;
                 music.volume = volumeBefore;
                 music.volchange(volumeBefore);
                 if (self->onEnd_) self->onEnd_();
             }});
}

}  // namespace

void stagingHeroes(const std::vector<Value>& list, std::function<void()> onEnd) {
    // With nobody to present, `onEnd` is called at once, so a caller can go on from there in
    // either case.
    if (list.empty()) return callIf(onEnd);
    const Value& first = list.front();
    // No owner is kept here: the tween started in `begin` holds the Arrival from then on.
    std::make_shared<Arrival>(first["no"].whole(), first["rank"].whole(), std::move(onEnd))->begin();
}
