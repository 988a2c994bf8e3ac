/*
 * Draws the row of faces at the bottom with health, energy and a glow when the special is ready,
 * and passes on taps. build() makes one slot for each fighter; the other methods look for the slot
 * by the actor's address and do nothing if he has none. show() reads health and energy afresh from
 * the actors, so these must outlive the row or be replaced through revive().
 */
#include "battle/view/face_row.h"

#include "battle/stage.h"
#include "server/possessions.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"

namespace {

constexpr double slotWidth = 64, portraitY = 450, portraitWidth = 60;
constexpr double healthY = 403, gaugeY = 413;
constexpr double fullBar = 0.5;  // the scale of a full one
constexpr double ofFallen = 0.35;

// Bars move in steps of a hundredth, and never vanish.
void setBar(const Ref<Image>& bar, double left, double value, double maximum) {
    double share = maximum > 0 ? std::clamp(value / maximum, 0.0, 1.0) : 0;
    // With 37 of 100, 0.5 * 0.37 * 100 = 18.5 is cut to 18, a scale of 0.18. An empty bar keeps
    // 0.001.
    bar->xScale = std::max(0.001, std::floor(fullBar * share * 100) * 0.01);
    // A picture is placed by its middle, so it has to move as it shrinks for its left end to stay.
    bar->x = left + bar->width() * bar->xScale / 2;
}

}  // namespace

void FaceRow::build(const std::vector<Actor*>& fighters, OnTap onTap) {
    layer_->clear();
    slots_.clear();
    auto base = setImage(layer_, "image/battle/chara_base.png", 160, 0, 0.5);
    placeBottom(base, screenHeight);
    // The row is centred on 160: five fighters stand at 32, 96, 160, 224 and 288.
    double x = 160 - slotWidth * (double(fighters.size()) - 1) / 2;
    for (Actor* actor : fighters) {
        Slot slot;
        slot.actor = actor;
        slot.portrait =
            makeHeroThum(layer_, x, portraitY, faceOf(actor->sheet.no, actor->sheet.figure.helmet),
                         HeroThumbStyle::none());
        slot.portrait->xScale = slot.portrait->yScale = portraitWidth / slot.portrait->width();
        slot.portrait->alpha = actor->aliveFlag ? 1 : ofFallen;
        setImage(layer_, "image/battle/character_frame.png", x, portraitY, 0.525);
        slot.ready = Group::make(layer_, x, portraitY);
        slot.ready->alpha = 0;
        auto frame = setImage(slot.ready, "image/battle/skill_max.png", 0, 0, 0.5625);
        flashing(frame);
        slot.health = addBar("HP", "gauge_hp", x, healthY);
        slot.gauge = addBar("SP", "gauge_skill", x, gaugeY);
        // In the heat of a fight fingers also land on the frame and the gauges.
        constexpr double top = healthY - 8;
        auto area =
            Rectangle::make(layer_, x - slotWidth / 2, top, slotWidth, screenHeight - top, {0, 0, 0, 1});
        // It remembers the place and not the actor, so that after revive() a tap reaches whoever
        // has the slot now.
        area->onTouch = [this, onTap, place = slots_.size()](TouchEvent& event) {
            if (event.phase == TouchEvent::Phase::ended) onTap(*slots_[place].actor);
            return true;
        };
        slots_.push_back(slot);
        x += slotWidth;
    }
    show();
}

Ref<Image> FaceRow::addBar(const char* word, const char* picture, double x, double y) {
    setImage(layer_, "image/battle/gauge_frame.png", x, y, 0.5);
    auto bar = setImage(layer_, "image/battle/" + std::string(picture) + ".png", x, y, 0.5);
    newLabel(layer_, word, x - 20, y - 3, 7);
    return bar;
}

void FaceRow::show() {
    for (const Slot& slot : slots_) {
        // The left end of a full bar; both bars have the same one.
        double left = slot.portrait->x - slot.health->width() * fullBar / 2;
        setBar(slot.health, left, slot.actor->hp, slot.actor->sheet.maxhp);
        setBar(slot.gauge, left, slot.actor->energy, MAX_ENERGY);
        // isReady outlasts a death, so the glow also asks whether he lives.
        slot.ready->alpha = slot.isReady && slot.actor->aliveFlag ? 1 : 0;
    }
}

bool FaceRow::setReady(const Actor& actor, bool isReady) {
    Slot* slot = slotOf(actor);
    // The new state is stored in any case, and only a change answers true.
    if (!slot || std::exchange(slot->isReady, isReady) == isReady) return false;
    if (isReady) sparkle(*slot);
    return true;
}

void FaceRow::sparkle(const Slot& slot) {
    // Twenty copies rise from one place, each 30 ms slower than the one before, so they draw out
    // into a trail that ends after 600 ms at speed 1.
    for (int i = 1; i <= 20; i++) {
        auto spark = setImage(layer_, "image/battle/skill_max.png", slot.portrait->x, portraitY, 0.5625);
        time_.tr(spark, {.time = 30.0 * i,
                         .ease = Ease::inQuint,
                         .y = portraitY - 50,
                         .alpha = 0,
                         .tag = "font",
                         .onEnd = [spark] { spark->remove(); }});
    }
}

void FaceRow::fall(const Actor& actor) {
    if (Slot* slot = slotOf(actor)) slot->portrait->alpha = ofFallen;
}

void FaceRow::setMissing(const Actor& actor, bool isMissing) {
    if (Slot* slot = slotOf(actor)) isMissing ? changeEffect(slot->portrait) : resetEffect(slot->portrait);
}

void FaceRow::revive(const Actor& fallen, Actor& actor) {
    Slot* slot = slotOf(fallen);
    if (!slot) return;
    // From here the slot is found by the new actor only; the fallen one has none any more.
    slot->actor = &actor;
    slot->portrait->alpha = 1;
    // So that the next setReady() counts as a change and sparkles again.
    slot->isReady = false;
}

void FaceRow::name(const Actor& actor, const std::string& name) {
    constexpr double below = 21;
    // Each call adds a new text that stays until build() clears the layer, so it is called once
    // after each build.
    if (Slot* slot = slotOf(actor))
        fitWidth(newText(layer_, name, slot->portrait->x, portraitY + below,
                         {.size = 10, .color = white, .outline = Outline::Kind::dark}),
                 slotWidth - 4);
}

// The index is the fighter's own, not his position in the row, which may differ when somebody is
// left out.
std::optional<Point> FaceRow::placeOf(int index) const {
    for (const Slot& slot : slots_)
        if (slot.actor->index == index) return Point{slot.portrait->x, portraitY};
    return {};
}

// The pointer holds only until build() fills the slots anew.
FaceRow::Slot* FaceRow::slotOf(const Actor& actor) {
    for (Slot& slot : slots_)
        if (slot.actor == &actor) return &slot;
    return nullptr;
}
