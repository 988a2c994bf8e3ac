/*
 * Lights the cells of a bar one after another, each timer starting the next, and lets them all
 * flash at the end. The shared Filling carries the state from step to step and is held only by the
 * pending timer and its callback.
 */
#include "battle/flow/luck_bar.h"

#include "engine/clock.h"
#include "shell/images.h"
#include "ui/label.h"

namespace {

constexpr int cells = 16;
constexpr double luckOfACell = 25, rightEdge = 148;

void writeCount(const Ref<Text>& counter, std::size_t count) {
    counter->setText(std::to_string(count) + "/" + std::to_string(cells));
    placeRight(counter, rightEdge);
}

struct Filling {
    Ref<Group> bar;
    Ref<Text> counter;
    int lit;
    std::function<int()> pause;
    std::vector<Ref<Image>> filled = {};
};

void fillNext(const std::shared_ptr<Filling>& filling) {
    auto& filled = filling->filled;
    // With no cell to light this ends at once and the counter stays at 0/16. Otherwise the flashes
    // run along the bar, 12 ms apart.
    if (int(filled.size()) >= filling->lit) {
        for (std::size_t k = 0; k < filled.size(); k++)
            after(12 * double(k), filled[k], [cell = filled[k]] { flash(cell, 250); });
        return;
    }
    after(filling->pause(), filling->bar, [filling] {
        auto cell = setImage(filling->bar, "image/ui/result/luckbonus.png", 0, 0, 0.523);
        // The place follows from the cells already there, so it is worked out before this one is
        // added.
        cell->x = -139 + (cell->shownWidth() + 0.49) * double(filling->filled.size());
        filling->filled.push_back(cell);
        writeCount(filling->counter, filling->filled.size());
        fillNext(filling);
    });
}

}  // namespace

void fillLuckBar(const Ref<Group>& bar, double luck, std::function<int()> pause) {
    setImage(bar, "image/ui/result/luckbonus_base.png", 0, 0, 0.5);
    auto counter = newText(bar, "", 0, -29, {.size = 13, .color = white, .outline = Outline::Kind::dark});
    // Luck of 130 lights 5 cells, as parts of a cell are dropped; from 400 on all 16 are lit.
    writeCount(counter, 0);
    fillNext(std::make_shared<Filling>(
        Filling{bar, counter, std::min(int(luck / luckOfACell), cells), std::move(pause)}));
}
