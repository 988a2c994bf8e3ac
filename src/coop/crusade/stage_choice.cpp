/*
 * Lays out five plates, each with the name and power from the reply or a fallback, and marks each
 * by comparing its number with the player's best stage. The plates unfold one after another and
 * take touches only once they stand; then each gets a chest button of its own. Presses go back to
 * the caller through StageChoice.
 */
#include "coop/crusade/stage_choice.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/title.h"

namespace {

// Stage `map` has index map - 1. A place counts only where the reply gives no coordinate.
constexpr std::array<Point, 5> usualPlaces = {{{90, 330}, {230, 265}, {110, 225}, {225, 160}, {140, 110}}};

// The names stay readable: the stamp lies on the upper corner, the lock at the edge.
void markPlate(const Ref<WindowTitle>& plate, int map, int bestMap) {
    double left = -plate->img->shownWidth() / 2;
    // With a bestMap of 3, plates 1 and 2 are stamped, 3 flashes, and 4 and 5 get the lock.
    if (map < bestMap) {
        auto stamp = setImage(plate, "image/ui/crusade/clear.png", left + 14, -17, 0.25);
        stamp->rotation = -10;
        stamp->alpha = 0.9;
    }
    if (map == bestMap) flashing(plate->img);
    if (map <= bestMap) return;
    changeEffect(plate->img);
    setImage(plate, "image/ui/general/thum_lock.png", left + 18, 0, 0.5);
}

void addDropButton(const Ref<WindowTitle>& plate, std::function<void()> onPress) {
    double right = plate->img->shownWidth() / 2, top = -plate->img->shownHeight() / 2;
    auto chest = setImage(plate, "image/ui/crusade/chest_bt.png", right - 10, top, 0.5);
    tweenFrom(chest, {.time = 200, .ease = Ease::outExpo, .xScale = 0.4, .yScale = 0.4});
    Push(chest, [onPress = std::move(onPress)](PressEvent&) { onPress(); });
}

}  // namespace

void showStageChoice(const Ref<Group>& page, const CrusadeState& state, const Value& stages,
                     const StageChoice& choice) {
    for (int map = 1; map <= int(usualPlaces.size()); map++) {
        const Value& stage = stages[std::to_string(map)];
        Point place = usualPlaces[std::size_t(map - 1)];
        auto plate =
            setWindowTitle(page, "", stage["pos"]["x"].num(place.x), stage["pos"]["y"].num(place.y), "stage");
        std::string name = stage["name"].text("ステージ" + std::to_string(map));
        double room = plate->img->shownWidth() - 58;
        fitWords(newLabel(plate, name, 4, -9.5, 11), room);
        auto power = newText(plate, "推奨" + getWord("power") + "：" + stage["power"].text("0"), 4, 4.5,
                             {.size = 9.5, .color = Color{255, 240, 150}, .outline = Color{50, 20, 0}});
        fitWords(power, room);
        markPlate(plate, map, state.bestMap);
        // The handlers copy `choice` with its callbacks, so the caller's object need not outlive
        // this call.
        Push(plate, [=](PressEvent&) { choice.onChoose(map, name); });
        press(plate).touchFlag = false;
        // Delays of 15 to 75 let the last plate finish at 375. The chest is added only at the end:
        // as a child of the plate it would be squeezed along with it.
        tweenFrom(plate,
                  {.time = 300, .delay = 15.0 * map, .ease = Ease::inExpo, .xScale = 0.01, .onEnd = [=] {
                       press(plate).touchFlag = true;
                       addDropButton(plate, [=] { choice.onDrops(map); });
                   }});
    }
}
