// mode_kingdom: the town, from which the player goes to the shops, to his friends and to the crusade.
#include "engine/random.h"
#include "engine/tween.h"
#include "home/town_guide.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/main_screen.h"
#include "ui/notice.h"
#include "ui/title.h"

namespace {

// A building of the picture, with the side of the area around it that can be tapped.
struct Place {
    const char *key, *label;
    double x, y, side;
    const char* view;
    const char* page = nullptr;  // of that screen
};

constexpr Place places[] = {
    {"shop", "黄金商会", 95, 295, 125, "mode_shop"},
    {"rareShop", "旅商人", 250, 360, 110, "mode_shop", "rareshop"},
    {"friend", "フレンド", 100, 135, 100, "mode_friend"},
    {"crusade", "討伐依頼", 260, 180, 120, "mode_crusade"},
};

// The plate unfolds, then bobs, each in its own time.
void enliven(const Ref<WindowTitle>& label) {
    constexpr double unfolding = 300, longestPause = 300;
    tweenFrom(label, {.time = unfolding, .ease = Ease::inExpo, .xScale = 0.01});
    after(unfolding + showRandom().between(0, int(longestPause)), label,
          [label] { repeatMotionB(label, 1500, {.y = label->y + 3}); });
}

class Town final : public MainScreen {
public:
    Town() : MainScreen({.tab = "kingdom", .music = "kingdom", .ground = "image/ui/bg/kingdom.png"}) {}

    void open(const Value&) override {
        ask("home_main.php", command("kingdom"), [this](const Value& reply) { build(reply); });
    }

private:
    void build(const Value& reply) {
        setTitle(listGroup, "kingdom");
        if (isOpen(reply, "rareShop")) showMerchant();
        for (const Place& place : places)
            if (place.key != std::string("rareShop") || isOpen(reply, place.key)) addPlace(place, reply);
        setBackButton(listGroup, [this](PressEvent&) { gm.setView("mode_home"); });
        if (tutorialEndCheck() && !checkPlayerFlags("kingdom1st")) showTownGuide();
    }

    static bool isOpen(const Value& reply, const char* place) {
        return reply["open"][place]["flag"].num(0) != 0;
    }

    // His stall is part of another picture of the town.
    void showMerchant() {
        constexpr const char* picture = "image/ui/bg/kingdom_merchant.png";
        bgGroup->insertAt(1, setImage(bgGroup, picture, screenWidth / 2, screenHeight / 2, 0.5));
    }

    void addPlace(const Place& place, const Value& reply) {
        auto group = Group::make(listGroup, place.x, place.y);
        double edge = -place.side / 2;
        auto label = setWindowTitle(group, place.label, 0, 0);
        label->xScale = label->yScale = 0.7;
        placeTop(label, edge);
        label->x = std::min(0.0, screenWidth - 2 - place.x - label->shownWidth() / 2);
        double width = std::max(place.side, label->shownWidth());  // its name is wider than a small building
        auto area = Rectangle::make(group, label->x - width / 2, edge, width, place.side, {0, 0, 0, 1});
        if (reply[place.key]["flag"].num(0) == 1)
            setImage(label, "image/ui/general/notice.png", -label->width() / 2, -label->height() / 2, 0.55);
        enliven(label);
        Push(area, [this, &place, state = reply["open"][place.key]](PressEvent&) { go(place, state); });
    }

    void go(const Place& place, const Value& state) {
        if (state["flag"].num(0) == 0) return makeNotice(messageOf(state, "今は行けません"));
        gm.setView(place.view, place.page ? Value::object({{"startPage", place.page}}) : Value());
    }
};

}  // namespace

std::unique_ptr<View> makeTown() { return std::make_unique<Town>(); }
