/*
 * Lays out what a fight has brought in rows of six thumbnails under a heading, with a line
 * beneath. Drops slide in one after another, while bonus items come out of chests that open in an
 * animation; a tap on an item shows its name. Both entry points only schedule the items and return
 * at once with the place of the closing line, so the caller can lay out what follows before the
 * items have appeared. With nothing to show they draw nothing and return an empty optional.
 */
#include "battle/flow/victory_goods.h"

#include "battle/flow/luck_bar.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/sound_effects.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

constexpr int inARow = 6;
constexpr double apart = 48, thumbWidth = 45;

// Index 7 with `top` 100 is the second place of the second row: x = 40 + 48 = 88, y = 100 + 48 =
// 148.
Point placeOf(int index, double top) {
    return {40 + apart * (index % inARow), top + apart * (index / inARow)};
}

// The name of what was tapped, for a second.
void showName(const Ref<Group>& content, const Ref<DisplayObject>& item, int no) {
    auto tip = Group::make(content, item->x, item->y - 32);
    auto words = newText(tip, getITEMMASTER(no)["name"].text(""), 0, 0, {.size = 12, .color = white});
    double width = words->width() + 16, half = width / 2 + 15;
    // The box takes its width from the finished text, so it is made second and the text has to be
    // brought in front of it again.
    auto box = Rectangle::make(tip, -width / 2, -11, width, 22, {18, 24, 60, 235}, 6);
    box->stroke = {210, 210, 220};
    box->strokeWidth = 1;
    words->toFront();
    // Near the side of the screen the tip moves inwards, so that its box keeps 15 from the edge.
    tip->x = std::clamp(tip->x, half, screenWidth - half);
    tweenTo(tip, {.time = 300, .delay = 1000, .alpha = 0, .onEnd = [tip] { tip->remove(); }});
}

Ref<ItemThumb> addItem(const Ref<Group>& content, Point place, int no, int count) {
    auto thumb = makeItemThum(content, place.x, place.y, no, {.qty = double(count)});
    thumb->xScale = thumb->yScale = thumbWidth / 50;
    Push(thumb, [=](PressEvent&) { showName(content, thumb, no); });
    return thumb;
}

// The heading over things whose first row lies at `top`, and the line under them. Gives the line's place.
double addFrame(const Ref<Group>& content, const std::string& heading, double y, double top, int count) {
    newLabel(content, heading, screenWidth / 2, y + 5, 16);
    // The last item decides the row, hence count - 1: six items end at top + 32, seven at top +
    // 80. Both callers pass a count of at least 1.
    double end = placeOf(count - 1, top).y + 32;
    setImage(content, "image/ui/result/line01.png", screenWidth / 2, end, 0.5);
    return end;
}

void openChest(const Ref<Group>& content, Point place, int no, int count) {
    auto closed = setImage(content, "image/ui/result/luckbox/box1.png", place.x, place.y);
    scaleToWidth(closed, 50);
    // Read after the picture was fitted to 50 wide. The tweens below multiply this scale, and the
    // open chest takes it over so that both pictures match in size.
    double size = closed->xScale;
    tweenFrom(closed,
              {.time = 400, .ease = Ease::outBack, .xScale = 0.1 * size, .yScale = 0.1 * size, .alpha = 0.1});
    tweenTo(closed, {.time = 400, .delay = 400, .xScale = 1.1 * size, .yScale = 0.8 * size});
    tweenTo(closed, {.time = 400,
                     .delay = 800,
                     .xScale = 0.8 * size,
                     .yScale = 1.2 * size,
                     .alpha = 0,
                     .onEnd = [closed] { closed->remove(); }});
    // At 800 ms the closed chest, squashed by now, begins to stretch and fade. The open one fades
    // in over it during the same 400 ms, and the item follows 100 ms later.
    after(800, content, [=] {
        gameMaster().sound->play("sound/chest_tap.wav");
        auto open = setImage(content, "image/ui/result/luckbox/box2.png", place.x, place.y, size);
        open->rotation = 4;
        tweenFrom(open, {.time = 400, .alpha = 0});
        tweenTo(open,
                {.time = 300, .delay = 400, .alpha = 0, .rotation = 0, .onEnd = [open] { open->remove(); }});
        auto thumb = addItem(content, place, no, count);
        tweenFrom(
            thumb,
            {.time = 400, .delay = 100, .ease = Ease::outBack, .xScale = 0.5, .yScale = 0.5, .alpha = 0});
        after(300, thumb, [thumb] { thumb->flash(); });
    });
}

}  // namespace

std::optional<double> addDrops(const Ref<Group>& content, double y, const std::map<int, int>& drops) {
    if (drops.empty()) return {};
    double top = y + 42;
    int index = 0;
    for (auto [no, count] : drops) {
        Point place = placeOf(index, top);
        // The items come 110 ms apart, in ascending order of their number, as the map is sorted.
        // The place is worked out beforehand because `index` moves on.
        after(100 + 110 * index, content, [=, no = no, count = count] {
            auto thumb = addItem(content, place, no, count);
            gameMaster().sound->play("sound/touch.wav");
            tweenFrom(thumb,
                      {.time = 350, .ease = Ease::outBack, .x = place.x + 70, .alpha = 0, .onEnd = [thumb] {
                           thumb->flash();
                       }});
        });
        index++;
    }
    // By now `index` is the number of different items, not the sum of their counts.
    return addFrame(content, "獲得戦利品", y, top, index);
}

std::optional<double> addLuckyChests(const Ref<Group>& content, double y, const Value& reply) {
    double top = y + 110;
    int index = 0;
    // The index runs on across the groups, so an item found in two groups gets two chests. A count
    // that can't be read is taken as 1.
    for (const Value& group : reply["luckDropView"].sequence())
        for (const auto& [no, count] : group.members()) {
            Point place = placeOf(index, top);
            after(100 + 150 * index, content,
                  [=, no = int(parseNumber(no).value_or(0)), count = count.whole(1)] {
                      openChest(content, place, no, count);
                  });
            index++;
        }
    // Tested before the label and the luck bar are made, so that a reply without chests leaves no
    // trace on the screen.
    if (index == 0) return {};
    newLabel(content, "ボーナス宝箱" + reply["luckDropCnt"].text(std::to_string(index)) + "個獲得!",
             screenWidth / 2, y + 71, 12);
    auto bar = Group::make(content, screenWidth / 2, y + 40);
    after(250, bar, [bar, luck = reply["luckTotal"].num(0)] { fillLuckBar(bar, luck, [] { return 50; }); });
    return addFrame(content, "運ボーナス", y, top, index);
}
