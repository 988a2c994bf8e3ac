/*
 * Shows any number of chapters on ten plates by renumbering them as the wheel turns. The finger,
 * the snapping and the button change the dial's rotation, and show() derives numbers, places and
 * visibility from it in each frame. isOpen_ and isMoving_ decide whether plates are seen at all.
 * The callbacks hold `this`, so the object must stay where it is while its plates live.
 */
#include "quest/chapter_dial.h"

#include "engine/clock.h"
#include "shell/images.h"
#include "ui/label.h"
#include "ui/popup.h"
#include "ui/push.h"

#include <numbers>

namespace {

constexpr Point middle = {290, 378};
constexpr double radius = 60, slotAngle = 36, closing = 0.9 * slotAngle;
constexpr int slotCount = 10;

// Rounds to the nearest slot: 17 degrees is still step 0, 18 is step 1.
int stepOf(double rotation) { return int(std::floor((rotation + slotAngle / 2) / slotAngle)); }

// The finger's angle around the dial's middle, in degrees, clockwise.
double angleOf(const TouchEvent& event) {
    return std::atan2(event.y - middle.y, event.x - middle.x) * 180 / std::numbers::pi;
}

}  // namespace

ChapterDial::ChapterDial(const Ref<Group>& parent, int chapters, int present, std::optional<double> rotation,
                         std::function<void(int chapter, double rotation)> onPick)
    : chapters_(chapters), onPick_(std::move(onPick)) {
    auto area = Circle::make(parent, middle.x, middle.y, 75, {0, 0, 0, 1});
    dial_ = Group::make(parent, middle.x, middle.y);
    // One step per chapter, but at most chapters - 3, the last step that turning allows: chapter 5
    // of 10 rests at 144 degrees, chapter 10 at 252.
    double there = present - 1 >= 3 ? slotAngle * std::min(present - 1, chapters - 3) : 0;
    dial_->rotation = rotation.value_or(there);
    isOpen_ = rotation.has_value();
    addSlots();
    if (chapters > 3) addTurning(area);
    setImage(parent, "image/ui/map/select_frame.png", 225, 368, 0.5);
    auto button = setImage(parent, "image/ui/map/bt_chapterSelect.png", middle.x, middle.y, 0.5);
    onEachFrame(dial_, [this] { show(); });
    show();
    if (chapters == 1)
        button->filter = Filter::duotone({0.3, 0.3, 0.3, 1}, {0.5, 0.5, 0.5, 1});
    else
        Push(button, [this](PressEvent&) { pressButton(); });
}

void ChapterDial::addSlots() {
    for (int i = 1; i <= slotCount; i++) {
        // Slot 1 sits at the top, at -90 degrees here, and the others follow anticlockwise, so a
        // clockwise turn by one slotAngle brings the next one up.
        double angle = slotAngle * (i - 3.5) * std::numbers::pi / 180;
        Slot slot = {.plate = Group::make(dial_),
                     .label = {},
                     .offset = {-radius * std::cos(angle), radius * std::sin(angle)}};
        double share = isOpen_ ? 1 : 0.1;
        slot.plate->x = share * slot.offset.x;
        slot.plate->y = share * slot.offset.y;
        setImage(slot.plate, "image/ui/map/select_chap.png", 0, 0, 0.5);
        slot.label = newText(slot.plate, "", 0, 0, {.size = 10, .outline = Outline::Kind::dark});
        Push(slot.plate,
             [this, i](PressEvent&) { onPick_(chapterOn(i), slotAngle * stepOf(dial_->rotation)); });
        // Comes after Push, because addTurning wraps the touch handler that the plate has by now.
        if (chapters_ > 3) addTurning(slot.plate);
        slots_.push_back(std::move(slot));
    }
}

// Each half-turn brings the next five numbers to the plates that it hides.
int ChapterDial::chapterOn(int slot) const {
    // At 180 degrees slots 1 to 5 go on to 11 to 15, at 360 slots 6 to 10 go on to 16 to 20.
    int tens = 0;
    for (int half = 1; half <= int(std::floor(dial_->rotation / 180)); half++)
        tens += (half % 2 == 1) == (slot <= 5);
    return slot + slotCount * tens;
}

void ChapterDial::show() {
    int step = stepOf(dial_->rotation);
    for (int i = 1; i <= slotCount; i++) {
        Slot& slot = slots_[std::size_t(i - 1)];
        // The second remainder keeps negatives in range: slot 1 at step 3 gives -3, then 7, so
        // place 8.
        int place =
            ((i - step - 1) % slotCount + slotCount) % slotCount + 1;  // 1 is the top, 5 the lowest left
        bool isInSight = place <= 5 || (place >= 9 && step > 0);
        int chapter = chapterOn(i);
        slot.plate->rotation = -dial_->rotation;
        slot.plate->visible = (isOpen_ || isMoving_) && chapters_ > 1 && isInSight && chapter <= chapters_;
        slot.label->setText(std::to_string(chapter) + "章");
        slot.label->xScale = 1;
        fitWidth(slot.label, 25);
    }
}

void ChapterDial::pressButton() {
    constexpr double time = 400;
    if (std::exchange(isMoving_, true)) return;
    soundWindow(isOpen_ ? Popping::del : Popping::set);
    // The spin by `closing` is only for show: the dial returns to this angle and opens again at
    // the same chapters.
    double rest = dial_->rotation;
    double share = isOpen_ ? 0.1 : 1;
    for (const Slot& slot : slots_)
        tweenTo(slot.plate, {.time = time,
                             .ease = isOpen_ ? Ease::inCirc : Ease::outCirc,
                             .x = share * slot.offset.x,
                             .y = share * slot.offset.y});
    if (isOpen_)
        tweenTo(dial_, {.time = time,
                        .ease = Ease::inCirc,
                        .rotation = rest + closing,
                        .onEnd = [dial = dial_, rest] { dial->rotation = rest; }});
    else
        tweenFrom(dial_, {.time = time, .ease = Ease::outCirc, .rotation = rest + closing});
    // Waits a little longer than the tweens, since isMoving_ keeps the plates visible until they
    // have arrived.
    after(time + 10, dial_, [this] {
        isMoving_ = false;
        isOpen_ = !isOpen_;
    });
}

// A finger may come down anywhere on the dial, and most do on a plate: it turns all the same.
void ChapterDial::addTurning(const Ref<DisplayObject>& part) {
    part->onTouch = [this, press = part->onTouch](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::began) setTouchFocus(event.target);
        turn(event);
        if (press) press(event);
        return true;
    };
}

void ChapterDial::turn(const TouchEvent& event) {
    cancelTween(snap_);
    double angle = angleOf(event);
    if (event.phase == TouchEvent::Phase::began) {
        startRotation_ = dial_->rotation;
        lastAngle_ = angle;
        swept_ = lastSwing_ = 0;
    } else if (event.phase == TouchEvent::Phase::moved) {
        // Takes the short way across the seam of atan2: from 179 to -179 is 2 degrees, not -358.
        lastSwing_ = std::remainder(angle - std::exchange(lastAngle_, angle), 360);
        swept_ += lastSwing_;
        double rotation = startRotation_ + swept_;
        // Past either end the dial stays, yet swept_ counts on, so the finger must come back
        // before the dial follows again.
        if (isStepAllowed(stepOf(rotation))) dial_->rotation = rotation;
    } else {
        // Ten times the last movement serves as momentum: 80 degrees with a last swing of 5 aims
        // at 130 and snaps to step 4. This needs more than three chapters, or the bounds of the
        // clamp would cross.
        int step = std::clamp(stepOf(dial_->rotation + 10 * lastSwing_), 0, chapters_ - 3);
        snap_ = tweenTo(dial_, {.time = 500, .ease = Ease::outQuad, .rotation = slotAngle * step});
    }
}
