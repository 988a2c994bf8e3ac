/*
 * Draws the five places of the lobby from plain LobbySlot values. show() compares each value with
 * the one drawn last and passes only changed places to draw(), which clears that place and builds
 * it anew. Each place owns one group in each of three shared layers, so every frame lies below
 * every figure, and every figure below the words and buttons. A press reports the number of the
 * place, from 1 to 5, through the callback given at construction.
 */
#include "coop/lobby_slots.h"

#include "shell/images.h"
#include "shell/motions.h"
#include "shell/setting.h"
#include "ui/label.h"
#include "ui/push.h"
#include "ui/waiting_plate.h"

#include <algorithm>

namespace {

constexpr double nameY = 270, numberY = 168, leaderY = 152;  // a stamp covers the upper two

// Under words that stand before the bright sky of a place.
void addShade(const Ref<Group>& words, double x, double y, double height) {
    Rectangle::make(words, x - 26, y - height / 2, 52, height, {62, 33, 18, 190}, 4);
}

void addWaiting(const Ref<Group>& frames, double x, const LobbySlot& slot) {
    // A place that the party can't do without gets its own picture and a turning sign; an optional
    // one stands still.
    const char* picture = slot.isNeeded ? "frameinfo1" : "frameinfo2";
    setImage(frames, "image/ui/setparty/" + std::string(picture) + ".png", x, PartyPlace::middleY, 0.5)
        ->alpha = 0.85;
    if (slot.isNeeded)
        repeateRotation(setImage(frames, "image/ui/setparty/reload.png", x, PartyPlace::middleY + 22, 0.35),
                        1000, Ease::linear);
}

void addMember(const Ref<Group>& figures, const Ref<Group>& words, int place, const LobbySlot& slot) {
    double x = PartyPlace::x(place);
    if (slot.hero) {
        addPartyFigure(figures, x, *slot.hero);
        addPartyStrength(words, x, *slot.hero);
    } else {
        addShade(words, x, PartyPlace::middleY, 36);
        auto text = newText(words, "キャラ\n選択中", x, PartyPlace::middleY,
                            {.size = 12, .outline = setting().fontColor});
        repeatMotionB(text, 800, {.alpha = 0.2});
    }
    // The shade is 52 wide and the name is fitted to 50, so a long name stays within it.
    addShade(words, x, nameY, 13);
    fitWords(newText(words, slot.name, x, nameY, {.size = 10, .color = white}), 50);
    setImage(words, "image/ui/setparty/string/" + std::to_string(place) + ".png", x - 22, numberY, 0.5);
    if (slot.isHost) setImage(words, "image/ui/setparty/string/host.png", x, leaderY, 0.5);
    // Plates and button share the same height, so a place with a button shows no plate. The second
    // plate goes on top of the first, and only when there is a hero as well as readiness.
    if (slot.button != LobbySlot::Button::none) return;
    setImage(words, "image/ui/setparty/plate1.png", x, PartyPlace::buttonY, 0.5);
    if (slot.isReady && slot.hero)
        setImage(words, "image/ui/setparty/plate2.png", x, PartyPlace::buttonY, 0.5);
}

// Only to be asked when there is a button: Button::none would get a picture for choosing.
const char* buttonOf(const LobbySlot& slot) {
    if (slot.button == LobbySlot::Button::fill) return "hozyu";
    return slot.hero ? "charaselectB" : "charaselectA";
}

}  // namespace

LobbySlots::LobbySlots(const Ref<Group>& parent, std::function<void(int place)> onChoose)
    : onChoose_(std::move(onChoose)) {
    auto frames = Group::make(parent), figures = Group::make(parent), words = Group::make(parent);
    // From the last place, so that the first one's figure stands before its neighbours.
    for (auto place = places_.rbegin(); place != places_.rend(); ++place)
        *place = {Group::make(frames), Group::make(figures), Group::make(words)};
}

void LobbySlots::show(const std::array<LobbySlot, 5>& slots) {
    for (int place = 1; place <= 5; place++) {
        Place& there = places_[std::size_t(place - 1)];
        const LobbySlot& slot = slots[std::size_t(place - 1)];
        // At first there.slot is empty and differs from any value, so the first call draws all
        // five places.
        if (there.slot == slot) continue;
        // Must be stored before draw(), which reads the slot from there.
        there.slot = slot;
        draw(place, there);
    }
}

void LobbySlots::draw(int place, const Place& there) {
    const LobbySlot& slot = *there.slot;
    double x = PartyPlace::x(place);
    for (const Ref<Group>& layer : {there.frame, there.figure, there.words})
        layer->clear();
    if (slot.isTaken) {
        // The own place keeps its frame whether or not a hero is chosen; for the others the frame
        // depends on the hero.
        const char* frame = slot.isOwn ? "frame_my" : slot.hero ? "frame" : "frame1";
        setImage(there.frame, "image/ui/setparty/" + std::string(frame) + ".png", x, PartyPlace::middleY,
                 0.5);
        addMember(there.figure, there.words, place, slot);
    } else {
        addWaiting(there.frame, x, slot);
    }
    // Free places get this far too, since a button doesn't depend on isTaken.
    if (slot.button == LobbySlot::Button::none) return;
    auto button = setImage(there.words, "image/ui/button/" + std::string(buttonOf(slot)) + ".png", x,
                           PartyPlace::buttonY, 0.5);
    if (slot.button == LobbySlot::Button::fill) repeatMotionB(button, 800, {.xScale = 0.53, .yScale = 0.53});
    // The whole area of the place is handed over, not just the picture. The handler keeps its own
    // copy of the callback and doesn't refer to this object.
    pushAround(button, PartyPlace::area(place), [=, choose = onChoose_](PressEvent&) { choose(place); });
}
