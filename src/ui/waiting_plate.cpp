/*
 * Builds the plate that covers the view during a wait and the turning mark used beside panels. One
 * plate at most is held in `plate`: setInfomation removes the old one, then stacks a shield, a
 * window, the message and the mark on a new group in the front layer. Both kinds of mark come from
 * addMark and turn by repeateRotation.
 */
#include "ui/waiting_plate.h"

#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/popup.h"
#include "ui/window.h"

namespace {

Ref<Group> plate;

Ref<Image> addMark(const Ref<Group>& parent, double x, double turnTime) {
    auto mark = setImage(parent, "image/ui/setparty/reload.png", x, 0, 0.5);
    repeateRotation(mark, turnTime, Ease::linear);
    return mark;
}

void addMessage(const Ref<Group>& window, const std::string& text) {
    auto message = newText(window, text, 0, 0, {.size = 13, .outline = Outline::Kind::dark});
    constexpr double most = 180;
    // The width is tested before fitWidth changes the text. A message of 180 centred on 20 spans
    // -70 to 110, which leaves the left end to the mark.
    if (message->width() >= most) message->x = 20;  // clear of the mark
    fitWidth(message, most);
    repeatMotion(message, 1300, {.ease = Ease::thereAndBack, .alpha = 0.1});
}

}  // namespace

void setInfomation(const std::string& text) {
    del(plate);
    if (text == "del") return;
    plate = Group::make(gameMaster().front_ui);
    addShield(plate);
    double width = screenWidth - 60;
    auto window =
        makeGeneralWindow(plate, screenWidth / 2, screenHeight / 2 - 10, {.width = width, .height = 50});
    touchOff(window);
    addMessage(window, text);
    auto mark = addMark(window, 0, 1100);
    // The window's origin is its centre, so its left edge is at -width / 2. Half the shown width
    // of the mark is added to keep the mark's left side 20 inside that edge, whatever the
    // picture's size.
    mark->x = 20 - width / 2 + mark->shownWidth() / 2;
    mark->fill = {190, 130, 60};  // the word on it is white
    newText(window, "Loading...", mark->x, 0, {.size = 7, .outline = Outline::Kind::dark});
    makePopupWindowTransition(window, "A");
}

Ref<Group> newLoadingImg(const Ref<Group>& parent, double x, double y) {
    auto loading = Group::make(parent, x, y);
    addMark(loading, 0, 1000)->fill = {128, 128, 255};
    newText(loading, "Loading...", 0, 0, {.size = 10, .outline = Outline::Kind::dark});
    return loading;
}

void repeateRotation(const Ref<DisplayObject>& object, double duration, Ease ease) {
    if (!alive(object)) return;
    // Starting at 0 and ending at 360 looks the same, so the repeats join without a jump.
    object->rotation = 0;
    repeatMotion(object, duration, {.ease = ease, .rotation = 360});
}

void fillspWeapon(const Ref<DisplayObject>& image) {
    if (alive(image)) image->filter = Filter::monotone(2, 0.8, 0);
}
