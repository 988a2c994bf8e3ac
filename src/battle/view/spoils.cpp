/*
 * Lays a chest on the ground for each dropped item and counts it when the chest, or the item's
 * picture, has flown to the counter. A tap and collectAll both end in collect, which takes a chest
 * once, and arrive then raises the number. Gold has no chest: drop adds it to a sum towards which
 * a timer runs the shown number. beginWave makes the ground on which chests are laid, so it must
 * come before the first drop and before toFront.
 */
#include "battle/view/spoils.h"

#include "battle/view/hud.h"
#include "engine/clock.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

constexpr double groundY = 310, chestWidth = 35;

// Chests come to lie side by side, turning back at the edges of the screen.
double landing(double x, std::size_t before) {
    constexpr double apart = 45, left = 20, right = 300;
    double direction = 1;
    // With x = 290 and two chests before it: 335 is past 300 and turns back to 265, then the next
    // step goes left to 220.
    for (std::size_t i = 0; i < before; i++) {
        x += apart * direction;
        if (x < left) {
            x = 2 * left - x;
            direction = 1;
        } else if (x > right) {
            x = 2 * right - x;
            direction = -1;
        }
    }
    return x;
}

Ref<Group> addGlints(const Ref<Group>& stage, double x) {
    auto glints = Group::make(stage, x, groundY);
    constexpr double small = 0.06, large = 0.32;
    for (auto [side, from, to] : {std::tuple(-1, small, large), std::tuple(1, large, small)}) {
        auto glint = setImage(glints, "image/battle/glint.png", 12 * side, 8 * side - 4, from);
        repeatMotionB(glint, 900, {.xScale = to, .yScale = to});
    }
    // Unseen until addChest fades them in, once the chest has landed.
    glints->alpha = 0;
    return glints;
}

// `width`: from the middle of its picture to the end of the number.
void writeCounter(Ref<Text>& text, const Ref<Group>& hud, double number, Point place, double width) {
    if (!alive(text))
        text = newText(hud, "", 0, place.y, {.size = 12, .color = white, .outline = Outline::Kind::dark});
    text->setText(numberText(number));
    // Placed anew after each writing, since the width changes with the digits.
    placeRight(text, place.x + width);
}

}  // namespace

Spoils::Spoils(Ref<Group> stage, Ref<Group> front, Ref<Group> hud, const BattleTime& time)
    : stage_(std::move(stage)), front_(std::move(front)), hud_(std::move(hud)), time_(time) {
    showCount();
    showGold();
}

void Spoils::beginWave() {
    chests_.clear();
    ground_ = Group::make(stage_);
    collected_ = dropped_;  // those still on their way have arrived
    showCount();
}

void Spoils::drop(double x, double y, const std::vector<int>& items, double gold) {
    for (int item : items)
        addChest(x, y, item);
    goldEarned_ += gold;
    // One timer serves all drops: while it runs, a new drop only moves its goal.
    if (gold > 0 && !counting_) counting_ = every(10, front_, [this] { showGold(); });
}

void Spoils::addChest(double x, double y, int item) {
    auto chest = setImage(ground_, "image/battle/chest70.png", x, y + 0.1 * double(chests_.size()), 0.2);
    double size = chestWidth / chest->width();
    chest->alpha = 0;
    gameMaster().sound->play("sound/ui/chest.wav");
    time_.tr(chest, {.time = 300,
                     .x = landing(x, chests_.size()),
                     .y = groundY,
                     .xScale = size,
                     .yScale = size,
                     .alpha = 1});
    // The tap keeps an index, not a reference, which would dangle when the vector grows.
    std::size_t index = chests_.size();
    chest->onTouch = [](TouchEvent&) { return true; };
    chest->onTap = [this, index](TouchEvent&) {
        collect(index, true);
        return true;
    };
    // The count is still the one used for the chest above, so both get one place; push_back must
    // come after.
    auto glints = addGlints(ground_, landing(x, chests_.size()));
    time_.tr(glints, {.time = 200, .delay = 300, .alpha = 1});
    chests_.push_back({chest, glints, item});
    dropped_++;
}

void Spoils::followWinners() {
    constexpr double middle = screenWidth / 2, closer = 0.77;
    for (const Chest& chest : chests_) {
        if (chest.isTaken) continue;
        // Reckoned from the glints, which stand at the landing place from the start, while the
        // chest may still be falling. One that is 100 from the middle comes to 77.
        double x = middle + closer * (chest.glints->x - middle);
        for (const Ref<DisplayObject>& moved :
             {Ref<DisplayObject>(chest.image), Ref<DisplayObject>(chest.glints)})
            time_.tr(moved, {.time = 500, .delay = 300, .x = x});
    }
}

void Spoils::collectAll() {
    double delay = 300;
    for (std::size_t i = 0; i < chests_.size(); i++) {
        if (chests_[i].isTaken) continue;
        // This timer does not go by the fight's speed, so the delay is divided by it: at 2 the
        // first goes after 150, the next 75 later. A chest tapped meanwhile is passed over by
        // collect.
        after(delay / time_.speed, chests_[i].image, [this, i] { collect(i, false); });
        delay += 150;
    }
}

void Spoils::collect(std::size_t index, bool isTapped) {
    if (index >= chests_.size() || std::exchange(chests_[index].isTaken, true)) return;
    auto chest = chests_[index].image;
    del(chests_[index].glints);
    Ref<DisplayObject> flying = chest;
    double delay = 0;
    // When tapped, the chest fades and its item rises for 500 before it flies; otherwise the chest
    // itself flies at once.
    if (isTapped) {
        flying = makeItemThum(front_, chest->x, chest->y, chests_[index].item);
        gameMaster().sound->play("sound/chest_tap.wav");
        time_.tr(chest, {.time = 200, .alpha = 0, .tag = "font", .onEnd = [chest] { chest->remove(); }});
        time_.tr(flying, {.time = 500, .ease = Ease::outCirc, .y = chest->y - 30, .tag = "font"});
        delay = 500;
    }
    Point goal = counterOnStage();
    time_.tr(flying, {.time = 300,
                      .delay = delay,
                      .x = goal.x,
                      .y = goal.y,
                      .xScale = 0.2,
                      .yScale = 0.2,
                      .alpha = 0.2,
                      .tag = "font",
                      .onEnd = [this, flying] {
                          flying->remove();
                          arrive();
                      }});
}

// The camera may have moved the stage.
Point Spoils::counterOnStage() const { return front_->fromScreen(hud_->toScreen(Hud::chestCounter)); }

void Spoils::arrive() {
    gameMaster().sound->play("sound/touch.wav");
    collected_++;
    showCount();
    Point place = counterOnStage();
    auto ring = setImage(front_, "image/battle/ring.png", place.x, place.y, 0.1);
    time_.tr(ring, {.time = 200, .xScale = 0.5, .yScale = 0.5, .alpha = 0, .tag = "font", .onEnd = [ring] {
                        ring->remove();
                    }});
}

void Spoils::showCount() { writeCounter(count_, hud_, collected_, Hud::chestCounter, 45); }

// The counter runs towards the sum, a fifth of the way at a time.
void Spoils::showGold() {
    // The step is rounded up, so it never stalls: towards 100 it shows 20, 36, 49, 60. The last
    // bit is jumped, or a sum with a fraction would never be met and the timer would not end.
    goldShown_ = std::floor(goldShown_ + std::ceil(0.2 * (goldEarned_ - goldShown_)));
    if (goldShown_ >= goldEarned_ - 1) goldShown_ = goldEarned_;
    if (goldShown_ == goldEarned_) cancel(counting_);
    writeCounter(gold_, hud_, goldShown_, Hud::goldCounter, 75);
}
