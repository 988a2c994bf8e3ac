/*
 * Puts up to five heroes on a stage in two staggered rows. The order is shuffled, then changed so
 * that tall weapons move from the even places, which are the front row, to the odd ones behind, as
 * far as there is room. Each figure gets a place with its own height, and that height decides who
 * covers whom.
 */
#include "home/standing_party.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "server/equip_type.h"
#include "windows/posing_figure.h"

namespace {

constexpr std::size_t mostHeroes = 5;
constexpr double stepAside = 50, stepBack = 34, size = 1.2;

// Goes by the kind of weapon the hero is dressed with, and names the two kinds that reach above a
// head.
bool hasTallWeapon(const Value& hero) {
    std::string weapon = checkEquipTypeName(dressedAs(hero).type);
    return weapon == "spear" || weapon == "rod";
}

void addFigure(const Ref<Group>& party, const Value& hero, Point place, bool looksLeft) {
    auto spot = Group::make(party, place.x, place.y);
    auto shadow = Circle::make(spot, 0, 1, 9, {0, 0, 0, 50});
    shadow->xScale = 2;
    shadow->yScale = 0.8;
    auto figure = newChara(spot, hero["no"].text(""), "chat", dressedAs(hero));
    // A negative scale mirrors the figure, so one drawing serves both directions; the shadow is
    // outside it and stays as it is.
    figure->xScale = looksLeft ? -size : size;
    figure->yScale = size;
    // Nobody breathes in step.
    figure->setFrame(showRandom().between(1, std::max(1, figure->getMaxFrame())));
}

// Who stands further down stands before the others.
void sortByDepth(const Group& party) {
    auto depth = [](const Ref<DisplayObject>& figure) { return figure->y; };
    if (std::ranges::is_sorted(party.children(), {}, depth)) return;
    // A copy of the list: toFront() reorders the children, which must not happen to the list being
    // walked.
    auto figures = party.children();
    std::ranges::stable_sort(figures, {}, depth);
    for (const auto& figure : figures)
        figure->toFront();
}

}  // namespace

void placeHomeParty(const Ref<Group>& stage, const Value& heroes) {
    stage->clear();
    auto party = Group::make(stage, screenWidth / 2, screenHeight / 2 + 30);
    std::vector<Value> order = heroes.items();
    // Shuffled before the cut, so with more than five it is chance who stays away.
    shuffle(order);
    if (order.size() > mostHeroes) order.resize(mostHeroes);
    // Spears and staffs stand upright: in the back row, where they hide nobody's face.
    for (std::size_t i = 0; i < order.size(); i += 2)
        for (std::size_t back = 1; back < order.size() && hasTallWeapon(order[i]); back += 2)
            if (!hasTallWeapon(order[back])) std::swap(order[i], order[back]);
    // With five heroes the middle is 2: x runs -125, -75, -25, 25, 75, and the last two are
    // mirrored.
    double middle = (double(order.size()) - 1) / 2;
    for (std::size_t i = 0; i < order.size(); i++) {
        // The 0.1 for each place keeps heights in a row apart: 0, 0.2, 0.4 in front, so no two
        // figures tie in the sorting.
        double depth = i % 2 ? -stepBack : 0;
        // They are turned to one another.
        addFigure(party, order[i], {stepAside * (double(i) - middle) - 25, depth + 0.1 * double(i)},
                  double(i) > middle);
    }
    // The callback gets a bare pointer; a counted one would let the group's own callback keep the
    // group alive.
    onEachFrame(party, [party = party.get()] { sortByDepth(*party); });
}
