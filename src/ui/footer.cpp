#include "ui/footer.h"

#include "shell/fade.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/screen_pages.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "ui/account_check.h"
#include "ui/label.h"
#include "ui/push.h"

struct Footer::Place {
    const char *name, *view;
    Value post = {};
};

namespace {

void openTab(View& view, const std::string& name, std::string target, const Value& post) {
    if (view.gm.fade->isFading()) return;
    if (target == "mode_adventure" && !services.tutorialEndCheck()) target = "mode_map";
    if (!game.MULTI_MODE) game.BUTTONCASE = name;  // a member of a party is first asked whether he leaves it
    view.gm.setView(target, post);
    checkLoadFileTime();
}

}  // namespace

Footer::Footer(const Ref<Group>& parent, View& view) {
    static const Place places[] = {
        {"home", "mode_home"},  {"camp", "mode_adventure"}, {"multi", "mode_adventure", toQuestsTogether()},
        {"party", "mode_hero"}, {"gacha", "mode_gacha"},    {"kingdom", "mode_kingdom"}};
    group_ = Group::make(parent, screenWidth / 2, screenHeight);
    double slot = (screenWidth - 6) / 6, x = 3 - screenWidth / 2 + slot / 2;
    for (const Place& place : places) {
        addTab(place, x, view);
        x += slot;
    }
}

void Footer::addTab(const Place& place, double x, View& view) {
    Tab& tab = tabs_[place.name];
    tab.image = setImage(group_, "image/globalnavi/footer/" + std::string(place.name) + ".png", x, 0, 0.5);
    double width = tab.image->shownWidth(), height = tab.image->shownHeight();
    placeBottom(tab.image, 0);
    changeEffect(tab.image);
    tab.image->alpha = 0.7;
    setting().FOOTER_HEIGHT = height;
    tab.touchArea = Rectangle::make(group_, x - width / 2, -height, width, height, {255, 255, 255, 1});
    tab.notice = setImage(group_, "image/ui/general/notice.png", x + width / 2 - 5, 11 - height, 0.5);
    tab.notice->visible = false;
    Push(tab.touchArea, [&view, &place](PressEvent&) { openTab(view, place.name, place.view, place.post); });
    press(tab.touchArea).face = tab.image;
}

Footer::Tab* Footer::tab(const std::string& name) {
    auto found = tabs_.find(name);
    return found == tabs_.end() || !alive(group_) ? nullptr : &found->second;
}

void Footer::Tab::enable() {
    isKeptOpen = true;
    resetEffect(image);
    image->alpha = 1;
    press(touchArea).touchFlag = true;
}

void Footer::show(const Value& reply) {
    if (!alive(group_)) return;
    bool hasBadges = services.tutorialEndCheck();
    for (auto& [name, tab] : tabs_) {
        tab.image->alpha = 1;
        tab.notice->visible = hasBadges && reply[name]["flag"] == Value(1) && name != game.BUTTONCASE;
        const Value& lock = reply["open"][name];
        if (lock.isAbsent() || tab.isKeptOpen) continue;
        bool isOpen = lock["flag"].num() != 0;
        press(tab.touchArea).touchFlag = isOpen;
        isOpen ? resetEffect(tab.image) : changeEffect(tab.image);
    }
    markPresent();
}

void Footer::markPresent() {
    Tab* current = tab(game.BUTTONCASE);
    if (!current) return;
    current->image->filter = Filter::exposure(0.65);
    auto marker = newText(group_, "▲", current->image->x, -6,
                          {.size = 10, .color = Color{255, 0, 0}, .outline = Outline::Kind::white});
    marker->xScale = 3;
    repeatMotion(marker, 800, {.ease = Ease::thereAndBack, .y = marker->y - 2});
}
