/*
 * Shows the drawn items as rows of thumbnails that rise and fade in one after another. showSummary
 * walks the list, takes a spot from summaryPlace and builds a cell there with fillCell; when the
 * first item is rare, rays light up at its place. The tweens carry showTag, so cancelling that tag
 * reaches them too.
 */
#include "shop/gacha/summary_grid.h"

#include "shell/images.h"
#include "ui/item_thumb.h"
#include "ui/push.h"

namespace {

constexpr double size = 37.5, pitch = 40.5;
constexpr double frameSize = 50;  // of a thumbnail as it is made
constexpr int columns = 4;

void addRays(const Ref<RevealStage>& stage, Point place) {
    auto rays = setImage(stage, "image/ui/gacha/anim/flash3/cardlight1.png", place.x, place.y, 0.2);
    rays->alpha = 0;
    tweenTo(rays, {.time = 500, .alpha = 0.8, .tag = showTag});
}

// Its middle is the thumbnail's.
void fillCell(const Ref<Group>& cell, const DrawnItem& item, const std::function<void(int)>& onTap) {
    auto thumb = makeItemThum(cell, 0, 0, item.no);
    thumb->xScale = thumb->yScale = size / frameSize;
    Push(thumb, [onTap, no = item.no](PressEvent&) { onTap(no); });
    // Grades above 2 stay bright. The others get a dark sheet over the thumbnail, 50 for grade 2
    // and 80 below it.
    if (item.grade > 2) return;
    Rectangle::make(cell, -size / 2, -size / 2, size, size, {10, 6, 36, item.grade == 2 ? 50.0 : 80.0}, 4);
}

}  // namespace

Point summaryPlace(std::size_t index, std::size_t count) {
    if (count == 1) return {0, -85};
    bool isTen = count == 10;
    // Ten stand as two, four and four, the two in the middle.
    std::size_t slot = isTen && index >= 2 ? index + 2 : index;
    // The four columns are centred on 0: x is -60.75, -20.25, 20.25 or 60.75.
    double x = -1.5 * pitch + pitch * double(slot % columns);
    // One pitch to the right puts the first two at -20.25 and 20.25; index 2 then takes slot 4,
    // which opens the second row.
    if (isTen && index < 2) x += pitch;
    return {x, -160 + pitch * double(slot / columns + 1)};
}

void showSummary(const Ref<RevealStage>& stage, const std::vector<DrawnItem>& items,
                 std::function<void(int)> onTap) {
    constexpr int rare = 4;
    // Reads the first item unasked, so the list must hold at least one.
    if (items[0].grade >= rare) addRays(stage, summaryPlace(0, items.size()));
    for (std::size_t i = 0; i < items.size(); i++) {
        Point place = summaryPlace(i, items.size());
        auto cell = Group::make(stage, place.x, place.y - 15);
        cell->alpha = 0;
        fillCell(cell, items[i], onTap);
        auto mark = [cell, isPresent = items[i].isPresent] {
            if (!isPresent) return;
            auto gift = setImage(cell, "image/ui/home/icon_present.png", 0, 0, 0.25);
            placeRight(gift, size / 2 + 5);
            placeTop(gift, -size / 2 - 5);
        };
        tweenTo(cell, {.time = 200,
                       .delay = 10 + 100 * double(i),
                       .y = place.y,
                       .alpha = 1,
                       .tag = showTag,
                       .onEnd = mark});
    }
}
