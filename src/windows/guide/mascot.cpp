/*
 * Shows the mascot with a bubble of tips that change by a timer, and lets it jump and call out
 * when tapped. makeTips replaces the bubble in `current`, has Tips lay out figure, plate and text
 * area, and then only exchanges the text in that area. Tips holds shared references, so the copy
 * in the timer works on the same display objects after the local one is gone.
 */
#include "windows/guide/mascot.h"

#include "engine/random.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/setting.h"
#include "shell/sound_effects.h"
#include "ui/label.h"

namespace {

constexpr int lastOfTips = 39, lastOfJump = 10;
constexpr double turnTime = 3500;

// Pictures are numbered from 00, so `last` 39 means 40 files. The figure is not started here: the
// caller may first set how often it runs.
Ref<FrameAnimation> makeFigure(const Ref<Group>& parent, const std::string& name, int last) {
    std::vector<std::string> files;
    for (int i = 0; i <= last; i++)
        files.push_back("image/navi/" + name + "/" + (i < 10 ? "0" : "") + std::to_string(i) + ".png");
    auto figure = newAnim(parent, files);
    figure->xScale = -0.5;
    figure->yScale = 0.5;
    figure->fps = 2;
    return figure;
}

class Tips {
public:
    explicit Tips(const Ref<Group>& group) : group_(group) {
        figure_ = makeNaviChara(group, "tips", lastOfTips);
        figure_->x = 25;
        auto plate = setImage(group, "image/ui/home/tipsbg.png", 0, 0, 0.5);
        double width = plate->shownWidth(), height = plate->shownHeight();
        // The plate's lower edge overlaps the figure's top by 20 points. With a figure 100 high
        // and a plate 60 high, y is -60: the plate ends at -30, the figure begins at -50.
        plate->y = 20 - (figure_->shownHeight() + height) / 2;
        group->x = screenWidth - width / 2 - 2;
        group->y = screenHeight - setting().FOOTER_HEIGHT - height / 2;
        textWidth_ = width - 20;
        textHeight_ = height - 30;
        area_ = Group::make(group, 10 - width / 2, plate->y - height / 2 + 12);
    }

    void setTipsMessage(const std::string& words, bool isMoving) const {
        area_->clear();
        auto tip = Group::make(area_);
        auto text = newText(tip, words, 0, 0, {.size = 10, .color = Color{64, 25, 18}, .width = textWidth_});
        placeLeft(text, 0);
        placeTop(text, 0);
        // The mask lies on the area, not on the tip, so it stands still while the text slides in.
        // The extra 0.2 gives it 10 points more on the left and on the right.
        area_->setMask("image/mask/mask_100.png", textWidth_ / 100 + 0.2, textHeight_ / 100);
        if (area_->mask) {
            area_->mask->x = textWidth_ / 2;
            area_->mask->y = textHeight_ / 2;
        }
        if (isMoving) tweenFrom(tip, {.time = 300, .ease = Ease::outBack, .y = 5, .alpha = 0.2});
    }

    // Whoever taps the mascot hears from it.
    void reactToTaps() const {
        // Takes copies of the references instead of `this`, since the Tips object in makeTips ends
        // before the first tap.
        figure_->onTap = [figure = figure_, group = group_](TouchEvent&) {
            constexpr const char* clips[] = {"001", "011", "014", "017"};
            figure->visible = false;
            auto jump = makeFigure(group, "pellynTap", lastOfJump);
            jump->x = figure->x;
            jump->loop = 1;
            transSimpleAnimationFunc(jump, [figure] { figure->visible = true; });
            // The bounds must go with the number of clips above.
            gameMaster().sound->play("sound/other/pellyn_" + std::string(clips[showRandom().between(0, 3)]) +
                                     ".wav");
            return true;
        };
    }

private:
    const Ref<Group> group_;
    Ref<FrameAnimation> figure_;
    Ref<Group> area_;
    double textWidth_, textHeight_;
};

Ref<Group> current;

}  // namespace

Ref<FrameAnimation> makeNaviChara(const Ref<Group>& parent, const std::string& name, int last) {
    auto figure = makeFigure(parent, name, last);
    transSimpleAnimationFunc(figure);
    return figure;
}

Ref<Group> makeTips(const Ref<Group>& parent, const Value& messages) {
    del(current);
    auto group = current = Group::make(parent);
    Tips tips(group);
    tips.reactToTaps();
    std::vector<std::string> texts;
    for (const Value& message : messages.isList() ? messages.items() : std::vector{messages})
        texts.push_back(message.text(""));
    // Only an empty list comes here. A single value that is no list makes one text, even if it
    // holds no words.
    if (texts.empty()) {
        group->visible = false;
        return group;
    }
    tips.setTipsMessage(texts.front(), false);
    if (texts.size() > 1)
        every(turnTime, group, [tips, texts, shown = std::make_shared<std::size_t>(0)] {
            *shown = (*shown + 1) % texts.size();
            // With three texts the order is 0, 1, 2, 0. The first one was set without motion,
            // because the whole bubble moves in then.
            tips.setTipsMessage(texts[*shown], true);
        });
    tweenFrom(group, {.ease = Ease::outBack, .xScale = 0.85, .yScale = 0.85, .alpha = 0.2});
    return group;
}
