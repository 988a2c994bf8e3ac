/*
 * Builds the land from the server's reply: places in the order of the reply, each joined by a road
 * to the one before it, in layers inside one sliding group. places_ holds their state by number,
 * order_ their sequence. Tap areas carry only a number; tap() looks up the place as it is at that
 * moment and hands it to onTap_. open(), showScreen() and walkTo() change the finished map later,
 * and paint() brings a place's look in line with its node.
 */
#include "quest/chapter_map.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "server/loaders.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/particles.h"
#include "shell/sound_effects.h"
#include "shell/text_helpers.h"
#include "ui/push.h"
#include "ui/title.h"
#include "windows/posing_figure.h"

#include <numbers>

namespace {

// A place that nobody tells of yet is grey as a pencil's drawing on paper.
const Filter untold = Filter::duotone({0.44, 0.4, 0.48, 1}, {0.97, 0.95, 0.94, 1});

constexpr double figureScale = 0.67;
// The figure stops before its place, so that this can be seen.
constexpr double figureAside = 30;

// A part that is no number becomes 0 and is kept.
std::vector<int> numbersIn(const std::string& list) {
    std::vector<int> numbers;
    for (const std::string& each : split(list, ","))
        numbers.push_back(int(parseNumber(each).value_or(0)));
    return numbers;
}

}  // namespace

MapNode MapNode::of(const Value& record) {
    MapNode node;
    node.no = record["no"].whole();
    node.screen = record["screen"].whole(1);
    // The position is text within the record and is parsed on its own; missing coordinates become
    // 0.
    Value position = Value::parse(record["position"].text(""));
    node.at = {position["x"].num(0), position["y"].num(0)};
    node.picture = record["img"].text("");
    node.name = record["name"].text("");
    node.isSingle = record["type"].num(0) <= -1;
    node.isSpent = node.isSingle && record["flag"].num(0) <= -1;
    node.isOpen = record["open"].num(0) != 0;
    node.isHard = record["hard"].whole() == 1;
    node.speaker = record["charImg"].text("");
    node.tip = record["tips"].text("");
    node.record = record;
    return node;
}

ChapterMap::ChapterMap(const Ref<Group>& parent, const Value& reply,
                       std::function<void(const MapNode&)> onTap)
    : onTap_(std::move(onTap)), number_(reply["chap"]["no"].whole(1)), standsAt_(reply["orePos"].whole()) {
    content_ = Group::make(parent);
    int backgrounds = 0;
    for (const Value& screen : Value::parse(reply["chap"]["img"].text("")).sequence())
        setImage(content_, "image/document/map/" + screen["img"].text("") + ".png",
                 screenWidth * (0.5 + backgrounds++), screenHeight / 2, 0.5);
    // A screen without a background is not counted, however many the reply names.
    screens_ = std::min(reply["screen"].whole(1), backgrounds);
    // The order of creation is the order of drawing: roads lowest, then icons, name plates, the
    // figure and the arrows.
    for (Ref<Group>* layer : {&roads_, &icons_, &plates_, &figures_, &arrows_})
        *layer = Group::make(content_);

    // Read before the loop, because addPlace must be told whether its place is among them.
    next_ = numbersIn(reply["nextPos"].text(""));
    std::optional<MapNode> before;
    for (const Value& record : reply["map"].items()) {
        MapNode node = MapNode::of(record);
        addPlace(node, before ? &*before : nullptr, order_.size(), std::ranges::count(next_, node.no) > 0);
        order_.push_back(node.no);
        before = node;
    }
    // Lower places stand before higher ones.
    std::vector<const Place*> byHeight;
    for (const auto& [no, place] : places_)
        byHeight.push_back(&place);
    std::ranges::stable_sort(byHeight, {}, [](const Place* place) { return place->node.at.y; });
    for (const Place* place : byHeight)
        place->group->toFront();
    addFigure();
}

void ChapterMap::addPlace(const MapNode& node, const MapNode* before, std::size_t index, bool isNext) {
    Place& place = places_[node.no];
    place.node = node;
    if (before) {
        double dx = node.at.x - before->at.x, dy = node.at.y - before->at.y;
        place.road = setImage(roads_, "image/maptest/line.png", before->at.x + dx / 2, before->at.y + dy / 2);
        // Stretches the line to the distance: 30 across and 40 down need 50, so a picture 100 wide
        // gets 0.5.
        place.road->xScale = std::hypot(dx, dy) / place.road->width();
        place.road->yScale = 0.4;
        place.road->rotation = std::atan2(dy, dx) * 180 / std::numbers::pi;
        // Each road starts 90 ms after the one before it, that of the second place at 2180 ms, and
        // all repeat every 2400 ms, so the flash travels along the way.
        after(90 * double(index + 1) + 2000, place.road, [road = place.road] {
            flash(road, 400, 1, 0.8);
            every(2400, road, [road] { flash(road, 400, 1, 0.8); });
        });
    }
    place.group = Group::make(icons_, node.at.x, node.at.y);
    std::string picture = node.picture;
    if (picture.empty()) picture = showRandom().between(0, 1) ? "city02" : "dragon02";
    place.icon = setImage(place.group, "image/document/map/" + picture + ".png", 0, 0, 0.5);
    // The icon reaches 10 below the place's point; the tap area further down counts from the same
    // 10.
    placeBottom(place.icon, 10);
    if (!node.isSingle && node.isOpen) addPlate(node);
    if (isNext && !tutorialEndCheck()) addArrow(place);

    // All that is drawn of it, and nothing of its neighbours.
    double share = node.isSingle ? 1 : 0.9;
    double width = share * place.icon->shownWidth(), height = share * place.icon->shownHeight();
    tapsAt(Rectangle::make(place.group, -width / 2, 10 - height, width, height, {0, 0, 0, 1}), node.no);
    paint(place);
}

void ChapterMap::addPlate(const MapNode& node) {
    constexpr double height = 15, frame = 7;
    if (node.isHard) {
        auto fire =
            Emitter::make(plates_, loadParticles("data/particle/particleF/"), node.at.x, node.at.y - 5);
        fire->xScale = fire->yScale = 0.35;
        fire->alpha = 0.8;
    }
    auto plate = setWindowTitle(plates_, node.name, node.at.x, node.at.y + 5, node.isHard ? "red" : "");
    // The parts are measured unscaled, and the whole plate is shrunk afterwards: a title 30 high
    // gets 0.5 to end up 15 high.
    double size = height / plate->img->shownHeight();
    // As wide as its word, so that the roads stay in sight.
    plate->text->xScale = plate->text->yScale = 1.3;
    plate->img->xScale *= (plate->text->shownWidth() + 44) / plate->img->shownWidth();
    plate->xScale = plate->yScale = size;
    double half = plate->img->shownWidth() * size / 2;
    // Keeps the right end 7 inside the place's own screen: with a half of 40 the middle stays at
    // least 47 left of that edge. The icon and the tap area below use the moved x.
    plate->x = std::min(plate->x, screenWidth * node.screen - frame - half);
    tweenFrom(plate, {.time = 500, .delay = 50, .ease = Ease::inExpo, .xScale = 0.01 * size});
    if (node.isHard) setImage(plates_, "image/ui/map/ico_hard.png", plate->x - half, plate->y, 0.3);
    // Whoever taps a name means its place, also where a neighbour's wide area reaches beneath it.
    tapsAt(Rectangle::make(plates_, plate->x - half, plate->y - height / 2, 2 * half, height, {0, 0, 0, 1}),
           node.no);
}

void ChapterMap::addArrow(const Place& place) {
    constexpr double highest = 70;
    const Point& at = place.node.at;
    // The arrow goes above the icon if there is room, else below it and upside down: an icon 60
    // high at y 120 gives 52, less than 70, so the arrow lands at 150.
    double y = at.y + 10 - place.icon->shownHeight() - 18;
    bool isBelow = y < highest;
    auto arrow = setImage(arrows_, "image/ui/map/nextarrow.png", at.x, isBelow ? at.y + 30 : y, 0.5);
    if (isBelow) arrow->yScale = -0.5;
    repeatMotion(arrow, 800, {.y = arrow->y - 5, .alpha = 0.7});
    flashing(arrow);
    // Whoever follows the arrow touches it, or the figure between it and its place.
    constexpr double width = 50, reach = 18;
    // In that example the area runs from 120 to 168, from the place's point to a little past the
    // arrow.
    double top = isBelow ? at.y : y - reach, bottom = isBelow ? at.y + 30 + reach : at.y;
    tapsAt(Rectangle::make(arrows_, at.x - width / 2, top, width, bottom - top, {0, 0, 0, 1}), place.node.no);
}

// The area keeps the number and not the node, because open() may change the node later.
void ChapterMap::tapsAt(const Ref<Rectangle>& area, int no) {
    area->onTap = [this, no](TouchEvent&) {
        tap(no);
        return true;
    };
}

void ChapterMap::paint(Place& place) const {
    // Clears the old look first, so that a place that has just been opened loses its grey.
    resetEffect(place.icon);
    if (!place.node.isOpen) place.icon->filter = untold;
    if (place.node.isSpent) changeEffect(place.icon, "dark");
    if (place.road) place.road->visible = place.node.isOpen;
}

void ChapterMap::appear(int screen) {
    // Goes up only for places of this screen: the first starts after 10 ms, the third after 50.
    int count = 0;
    for (int no : order_)
        if (const Place& place = places_.at(no); place.node.screen == screen)
            tweenFrom(place.group, {.time = 300,
                                    .delay = 10.0 + 20 * count++,
                                    .ease = Ease::outBack,
                                    .xScale = 0.8,
                                    .yScale = 0.8,
                                    .alpha = 0});
}

int ChapterMap::screenOf(int node) const {
    const MapNode* found = find(node);
    return found ? found->screen : 0;
}

void ChapterMap::showScreen(int screen, bool slides) {
    // Screens count from 1: screen 3 moves the land two widths to the left.
    double x = -screenWidth * (screen - 1);
    if (!slides) {
        content_->x = x;
        return;
    }
    gameMaster().sound->play("sound/ui/turn.wav");
    tweenTo(content_, {.time = 500, .delay = 50, .ease = Ease::outCirc, .x = x});
}

const MapNode* ChapterMap::find(int no) const {
    auto found = places_.find(no);
    return found == places_.end() ? nullptr : &found->second.node;
}

void ChapterMap::open(int no) {
    auto found = places_.find(no);
    if (found == places_.end()) return;
    // Asked before paint(), which makes the road visible. The first place has no road, and a place
    // already open shows its own, so both stay silent.
    bool wasHidden = found->second.road && !found->second.road->visible;
    found->second.node.isOpen = true;
    paint(found->second);
    if (!wasHidden) return;
    gameMaster().sound->play("sound/ui/notice.wav");
    tweenFrom(found->second.road, {.time = 350, .alpha = 0.1});
}

void ChapterMap::tap(int no) {
    const MapNode* node = find(no);
    if (!node) return;
    gameMaster().sound->play("sound/click.wav");
    onTap_(*node);
}

// --- the player's figure ---------------------------------------------------------------------------------

void ChapterMap::addFigure() {
    // Only the part before the first "-" counts: "10205-3" loads 10205, and an empty name falls
    // back on 10001.
    std::string who = split(game.AVATAR.empty() ? "10001" : game.AVATAR, "-").front();
    Hero hero = loadHerosData(int(parseNumber(who).value_or(0)));
    if (!hero.no) return;
    figure_ = newChara(figures_, who, "walk", dressedAs(hero));
    figure_->xScale = figure_->yScale = figureScale;
    figure_->visible = false;
    auto here = std::ranges::find(order_, standsAt_);
    // Facing comes before putFigure, since besides() chooses the side by it. At the last place, or
    // an unknown one, the figure keeps looking right.
    if (here != order_.end() && here + 1 != order_.end()) face(find(*here)->at.x, find(*(here + 1))->at.x);
    putFigure(standsAt_);
    constexpr double width = 60, height = 104;
    tapsAt(Rectangle::make(figure_, -width / 2, -height, width, height, {0, 0, 0, 1}), standsAt_);
}

void ChapterMap::face(double from, double to) { figure_->xScale = to >= from ? figureScale : -figureScale; }

double ChapterMap::besides(const MapNode& node) const {
    // For a place at x 200, a figure that looks right stands at 170, one that looks left at 230.
    return node.at.x + (figure_->xScale > 0 ? -figureAside : figureAside);
}

void ChapterMap::putFigure(int no) {
    const MapNode* node = find(no);
    if (!node || !alive(figure_)) return;
    figure_->x = besides(*node);
    figure_->y = node->at.y;
    figure_->visible = true;
}

void ChapterMap::walkTo(int no, double ms, std::function<void()> onArrived) {
    const MapNode* node = find(no);
    // onArrived is called at once if the place or the figure is missing, else when the walk ends,
    // so a caller may wait for it.
    if (!node || !alive(figure_)) return onArrived();
    // Turned first, because the goal depends on the side the figure looks to.
    face(figure_->x, node->at.x);
    gameMaster().sound->play("sound/ui/steps.wav");
    tweenTo(figure_, {.time = ms, .x = besides(*node), .y = node->at.y, .onEnd = std::move(onArrived)});
}
