/*
 * Plays the mascot's change as a chain of timed stages over the whole screen. A dimmed scene waits
 * for a tap, light and then white cover it, the figures are exchanged behind the white, and the
 * new one moves aside. Everything drawn hangs on one group, so removing that group at the end
 * clears the scene before the caller's action runs.
 */
#include "quest/mascot_change.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/particles.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "ui/tap_mark.h"
#include "windows/guide/mascot.h"

namespace {

// Handlers and tweens hold the object by shared pointer from stage to stage, as its maker keeps
// none.
class MascotChange : public std::enable_shared_from_this<MascotChange> {
public:
    explicit MascotChange(std::function<void()> onEnd) : onEnd_(std::move(onEnd)) {}

    void begin() {
        scene_ = Group::make(gameMaster().front_ui, screenWidth / 2, screenHeight / 2);
        auto dim = cover({0, 0, 0, 120});
        // Called before onTap is set, so that it cannot undo the handler.
        touchOff(dim);
        tweenFrom(dim, {.time = 150, .alpha = 0});
        dim->onTap = [self = shared_from_this(), dim](TouchEvent&) {
            // This copy keeps the object at hand in case touchOff replaces the handler that is
            // running, captures and all.
            auto change = self;
            touchOff(dim);
            change->grow();
            return true;
        };
        figure_ = makeNaviChara(scene_, "tips", 39);
        invitation_ = Group::make(scene_);
        addTapMark(invitation_, 0, 52);
    }

private:
    Ref<Rectangle> cover(Color color) const {
        // The scene's origin is the middle of the screen, so a full cover starts half a screen to
        // the left and above.
        return Rectangle::make(scene_, -screenWidth / 2, -screenHeight / 2, screenWidth, screenHeight, color);
    }

    void grow() {
        invitation_->remove();
        auto glow = Emitter::make(scene_, loadParticles("data/particle/pellynEvolution/"));
        glow->xScale = glow->yScale = 0.7;
        // The glow ends after 3000, just when the white, which starts at 1500 and takes 1500, is
        // full.
        tweenTo(glow, {.time = 3000, .xScale = 1.5, .yScale = 1.5, .onEnd = [glow] { glow->remove(); }});
        gameMaster().sound->play("sound/common/buff_up.wav");
        after(1500, scene_, [self = shared_from_this()] {
            auto white = self->cover({255, 255, 255});
            white->alpha = 0;
            // reveal() starts when nothing shows through the white any more; both fade from that
            // moment on.
            tweenTo(white, {.time = 1500, .ease = Ease::inOutCubic, .alpha = 1, .onEnd = [=] {
                                tweenTo(white, {.time = 1500, .alpha = 0, .onEnd = [=] { white->remove(); }});
                                self->reveal();
                            }});
        });
    }

    void reveal() {
        auto portrait = setImage(scene_, "image/document/chara_b/pellyn@wara.png", 0, 0, 0.5);
        // A new picture would lie on top of everything. Moved down, it stays beneath the old
        // figure and the white.
        scene_->insertAt(1, portrait);
        portrait->alpha = 0;
        figure_->alpha = 0.5;
        tweenTo(figure_, {.time = 2300, .alpha = 0});
        after(1000, scene_, [scene = scene_] {
            auto burst = Emitter::make(scene, loadParticles("data/particle/particleNewHero/"));
            burst->xScale = burst->yScale = 0.35;
            burst->alpha = 0.8;
            burst->setStartColor({5, 5, 0});
            // The burst is stopped after 200, which ends new particles but lets those in flight
            // live out.
            after(200, burst, [burst] { burst->stop(); });
            gameMaster().sound->play("sound/newhero.wav");
        });
        // It goes to where the guide will stand.
        tweenTo(portrait,
                {.time = 2000, .ease = Ease::inOutCubic, .alpha = 1, .onEnd = [=, self = shared_from_this()] {
                     // The wait and the move begin once the portrait is full, at 2000, and end at
                     // 3300. The white is gone by 1500 and the old figure by 2300. As x counts
                     // from the middle, 70 - screenWidth / 2 lies 70 from the left edge.
                     tweenTo(portrait, {.time = 650,
                                        .delay = 650,
                                        .ease = Ease::inOutCubic,
                                        .x = 70 - screenWidth / 2,
                                        .y = 45,
                                        .onEnd = [self] {
                                            self->scene_->remove();
                                            self->onEnd_();
                                        }});
                 }});
    }

    const std::function<void()> onEnd_;
    Ref<Group> scene_, invitation_;
    Ref<FrameAnimation> figure_;
};

}  // namespace

void changeMascot(std::function<void()> onEnd) { std::make_shared<MascotChange>(std::move(onEnd))->begin(); }
