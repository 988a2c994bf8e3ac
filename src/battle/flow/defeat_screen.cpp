/*
 * Lays a dark veil, the moving word, two hints side by side and one or two buttons over the lost
 * fight; the buttons only run the actions handed in.
 */
#include "battle/flow/defeat_screen.h"

#include "engine/tween.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

void addHint(const Ref<Group>& layer, int number, double x) {
    setImage(layer, "image/ui/result/hint_frame.png", x, 240, 0.5);
    auto picture = setImage(layer, "image/ui/result/" + std::to_string(number) + ".png", x, 220);
    // Tall pictures become 50 high, all others 100 wide: 100 by 200 shrinks to 25 by 50, and 200
    // by 100 to 100 by 50.
    picture->xScale = picture->yScale =
        picture->height() > picture->width() ? 50 / picture->height() : 100 / picture->width();
    // Title and text of a hint have neighbouring ids: hint 1 uses 80067 and 80068, hint 2 uses
    // 80069 and 80070.
    int words = 80065 + 2 * number;
    auto title = newText(layer, getTextData(words), x, 190,
                         {.size = 13, .color = Color{220, 250, 150}, .outline = Outline::Kind::dark});
    fitWidth(title, 120);
    auto text = newText(layer, getTextData(words + 1), x, 250, {.size = 10, .color = white, .width = 110});
    // Set by its top edge, so the text starts at 250 however many lines it wraps into.
    placeTop(text, 250);
}

void addButton(const Ref<Group>& layer, const char* picture, double x, std::function<void()> action) {
    auto button = setImage(layer, "image/ui/result/" + std::string(picture) + ".png", x, 420, 0.5);
    tweenFrom(button, {.time = 500, .alpha = 0});
    Push(button, [action = std::move(action)](PressEvent&) { action(); });
}

}  // namespace

void showDefeatScreen(const Ref<Group>& layer, DefeatScreen actions) {
    auto cover = addVeil(layer, 200);
    tweenFrom(cover, {.time = 300, .alpha = 0.01});
    auto word = setImage(layer, "image/ui/result/Lose.png", 163, 80, 0.5);
    repeatMotionB(word, 1000, {.y = 85, .alpha = 0.75});
    addHint(layer, 1, 90);
    addHint(layer, 2, 230);
    addButton(layer, "next", 270, std::move(actions.leave));
    // An empty function would leave a button that can't be run, so the button is left out.
    if (actions.repeat) addButton(layer, "repeat", 180, std::move(actions.repeat));
}
