#include "battle/view/figure_view.h"

#include "battle/view/leaning_stage.h"
#include "battle/view/status_looks.h"
#include "chara/character_data.h"
#include "chara/motion_names.h"
#include "engine/tween.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/label.h"

#include <numbers>

namespace {

constexpr double gaugeWidth = 42, gaugeHeight = 3;  // less than lies between two heroes
constexpr double gaugeY = -98, barrierY = -93;      // from the feet
constexpr double highestGauge = 80;                 // below the buttons
constexpr double gaugeFade = 0.01;                  // a step
constexpr double feet = 32;                         // how far they lie behind a fallen hero
constexpr Color green = {96, 226, 0}, red = {235, 45, 0}, blue = {50, 135, 255};

double bigness(const Actor& actor) { return actor.sheet.bigUnit ? 2 : 1; }

bool hasFallen(const Actor& actor) {
    return !actor.aliveFlag && actor.motion && actor.motion->name() == MotionName::die;
}

// The shadow of the fallen is gone a little before they lie still.
double shadowLeft(const Actor& actor) {
    if (!hasFallen(actor)) return 1;
    const MotionClock& fall = *actor.motion;
    return std::clamp(1 - (fall.frame() + MotionClock::morphing) / (0.9 * fall.motion()->lastFrame), 0.0,
                      1.0);
}

Figure secondFigure(const std::string& id) { return {.kind = {.id = id}}; }

}  // namespace

FigureView::FigureView(const Layers& layers, Flipbooks& flipbooks, Actor& actor, bool isTinted, bool isOwn)
    : actor_(actor), flipbooks_(flipbooks), isTinted_(isTinted), shownHealth_(actor.hp) {
    group_ = Group::make(layers.stage, seenX(actor), seenY(actor));
    if (actor.type == Side::enemy) addMark();
    bottomShadow_ = setImage(group_, "image/battle/bottom_shadow.png");
    img_ = Group::make(group_);
    body_ = std::make_unique<CharacterBody>(img_, actor.sheet.figure);
    for (const std::string& id : changesInto(actor.sheet.figure.kind.id))
        subBody_ = std::make_unique<CharacterBody>(img_, secondFigure(id));
    if (!actor.sheet.name.empty()) {
        // Before everybody: whoever stands in front would hide it.
        Color color = isOwn                               ? Color{255, 226, 90}
                      : actor.sheet.dataIndex == "helper" ? Color{200, 255, 200}
                                                          : white;
        name_ = newText(layers.gauges, actor.sheet.name, 0, 0,
                        {.size = 10, .color = color, .outline = Outline::Kind::dark});
        fitWidth(name_, 50);
    }
    HPgauge_ = makeGauge(layers.gauges, 0, 0, gaugeWidth, gaugeHeight, black,
                         actor.type == Side::enemy ? red : green);
    BRgauge_ = makeGauge(layers.gauges, 0, 0, gaugeWidth, gaugeHeight, black, blue);
    HPgauge_->alpha = BRgauge_->alpha = 0;
    showLook();
    show(0, 0);
}

FigureView::~FigureView() {
    del(group_);
    del(name_);
    del(HPgauge_);
    del(BRgauge_);
}

void FigureView::addMark() {
    auto mark = Group::make(group_);
    double size = std::abs(actor_.imgXScale) * bigness(actor_);
    mark->xScale = 0.55 * size;
    mark->yScale = 0.1815 * size;
    mark->alpha = 0.75;
    enemyMark_ = setImage(mark, "image/battle/enemy_mark.png");
    repeatMotion(enemyMark_, 1000, {.rotation = -360});
}

void FigureView::show(int steps, double ms) {
    group_->x = seenX(actor_) + aside_.x;
    // A hero who lies at the edge of the screen has his feet on it.
    if (hasFallen(actor_) && isHero()) group_->x = std::clamp(group_->x, feet, screenWidth - feet);
    group_->y = seenY(actor_) + aside_.y;
    group_->alpha = actor_.alpha * presence_;
    group_->xScale = actor_.xScale;
    group_->yScale = actor_.yScale;
    img_->xScale = actor_.imgXScale;
    img_->yScale = actor_.imgYScale;
    img_->y = actor_.imgY;
    if (subBody_) {
        subBody_->group()->visible = actor_.isChanged;
        body_->group()->visible = !actor_.isChanged;
    }
    if (goal_) showLeap(steps);
    if (name_) placeName();
    showJolt(steps);
    if (actor_.motion) body().show(*actor_.motion, ms);
    if (light_ < 1) body().removeEffects();  // the streak of a blow that a special holds up
    showShadow();
    showGauges(steps);
    placeStatusIcons();
}

bool FigureView::isHero() const { return actor_.sheet.no < firstMonster; }

void FigureView::showShadow() {
    double size = actor_.aliveFlag ? body().shadow() : 1;
    bottomShadow_->visible = !actor_.isShadow;
    bottomShadow_->x = body().offset().x * actor_.imgXScale;
    if (enemyMark_) enemyMark_->parent()->x = bottomShadow_->x;
    bottomShadow_->alpha = 0.8 * size * shadowLeft(actor_);
    bottomShadow_->xScale = 0.4 * size * bigness(actor_);
    bottomShadow_->yScale = 0.132 * size * bigness(actor_);
}

// On his own body: beside him or at his feet it would lie on another one, and be taken for that one's.
// The winners stand apart: there it lies at his feet, between the bodies in front.
void FigureView::placeName() {
    constexpr double chest = 42, farthest = 5;
    // Nobody's name waits at the edge for him to come in.
    name_->x = group_->x + std::clamp(name_->shownWidth() / 2 + 2 - group_->x, 0.0, farthest);
    name_->y = goal_ ? group_->y + 10 : group_->y - chest;
    name_->alpha = group_->alpha;
}

void FigureView::hideHealth() {
    HPgauge_->alpha = 0;
    shownHealth_ = actor_.hp;
}

void FigureView::showGauges(int steps) {
    // Poison bites without a word.
    if (std::exchange(shownHealth_, actor_.hp) != actor_.hp) showHealth();
    HPgauge_->x = BRgauge_->x = group_->x;
    HPgauge_->y = std::max(group_->y + gaugeY, highestGauge);
    BRgauge_->y = HPgauge_->y + barrierY - gaugeY;
    HPgauge_->alpha = actor_.aliveFlag ? std::max(0.0, HPgauge_->alpha - gaugeFade * steps) : 0;
    if (actor_.clon && actor_.aliveFlag) HPgauge_->alpha = 1;
    updateGauge(HPgauge_, actor_.hp, actor_.sheet.maxhp);
    bool hasBarrier = actor_.aliveFlag && actor_.barrier > 0;
    BRgauge_->alpha = hasBarrier ? 1 : 0;
    if (hasBarrier) updateGauge(BRgauge_, actor_.barrier, actor_.maxbarrier);
}

void FigureView::jolt(double strength) { jolt_ = strength / bigness(actor_); }

// He leans away about his feet, white for the first steps, and swings back.
void FigureView::showJolt(int steps) {
    if (jolt_ == 0) return;
    constexpr double lean = 9, shove = 5, glare = 1.1, left = 0.78, least = 0.06;
    img_->rotation = lean * jolt_;
    img_->x = shove * jolt_;
    img_->filter = Filter::exposure(glare * std::abs(jolt_));
    jolt_ *= std::pow(left, steps);
    if (std::abs(jolt_) > least) return;
    jolt_ = img_->rotation = img_->x = 0;
    img_->filter.reset();
}

// For the winners' picture, in which icons would lie on the faces of the row behind.
void FigureView::leapTo(Point place) {
    goal_ = place;
    for (auto& [key, icon] : icons_)
        if (icon.isInRow) icon.sprite->visible = false;
}

void FigureView::showLeap(int steps) {
    constexpr double leap = 30, height = 34;
    // Once everybody has cheered in his own way, one after the other; and again while the result is awaited.
    constexpr double hop = 20, low = 9, firstHop = 125, apart = 7, hops = 2, rest = 110;
    sinceLeap_ += steps;
    double way = std::min(1.0, sinceLeap_ / leap);
    group_->x += way * (goal_->x - group_->x);
    group_->y += way * (goal_->y - group_->y);
    double sinceHop = std::fmod(std::max(0.0, sinceLeap_ - firstHop - apart * actor_.index), rest);
    double hopped = std::min(sinceHop / hop, hops);
    img_->y -= 4 * height * way * (1 - way) + low * std::abs(std::sin(hopped * std::numbers::pi));
}

void FigureView::fall() {
    if (!enemyMark_) return;
    auto mark = enemyMark_->parent()->shared_from_this();
    cancelTweens(enemyMark_);
    tweenTo(mark, {.time = 300,
                   .ease = Ease::inExpo,
                   .xScale = 1.5 * mark->xScale,
                   .yScale = 1.5 * mark->yScale,
                   .alpha = 0});
}

void FigureView::light(double share, double presence) {
    light_ = share;
    presence_ = presence;
    showLook();
}

// A status that colours the body lies over the look that he has anyway.
void FigureView::showLook() {
    Color fill = {255 * light_, 255 * light_, 255 * light_};
    std::optional<Filter> filter;
    if (isTinted_) filter = Filter::monotone(0.35, 0, 0.4, 0.5);
    if (actor_.clon)
        filter = actor_.isShadow ? Filter::duotone({0, 0, 0, 1}, {0, 0, 0, 1})
                                 : Filter::monotone(0.2, 0.5, 1, 0.4);
    for (const StatusEntry& entry : actor_.abn)
        if (auto colour = colourOf(entry)) filter = colour;
    for (CharacterBody* each : {body_.get(), subBody_.get()}) {
        if (!each) continue;
        each->setFill(fill);
        each->setFilter(filter);
    }
}

void FigureView::addStatus(const StatusEntry& entry) {
    showLook();
    std::string name = nameOf(entry);
    removeStatus(name);
    StatusLook look = lookOf(entry, actor_.d());
    if (look.prefix.empty()) return;
    Ref<DisplayObject> sprite;
    if (look.isStill)
        sprite = setImage(group_, look.prefix + ".png", look.x, look.y, look.scale);
    else
        sprite = flipbooks_.play(group_, look.prefix,
                                 {.ticks = look.ticks,
                                  .loop = 0,
                                  .x = look.x,
                                  .y = look.y,
                                  .xScale = look.scale * actor_.cd(),
                                  .yScale = look.scale});
    if (!sprite) return;
    icons_[name] = {sprite, {look.x, look.y}, look.isInRow};
    layoutStatusIcons();
}

void FigureView::removeStatus(const std::string& name) {
    if (auto icon = icons_.extract(name)) del(icon.mapped().sprite);
    showLook();
    layoutStatusIcons();
}

void FigureView::breakBarrier() {
    for (Status barrier : {Status::magicAbsorption, Status::physicsAbsorption})
        removeStatus(nameOf(barrier));
}

void FigureView::layoutStatusIcons() {
    constexpr double apart = 20;
    auto count = double(std::ranges::count_if(icons_, [](const auto& icon) { return icon.second.isInRow; }));
    double x = -apart * (count - 1) / 2;
    for (auto& [key, icon] : icons_)
        if (icon.isInRow) icon.place.x = std::exchange(x, x + apart);
    placeStatusIcons();
}

// Those of the topmost row lie below the counters and beside the pause button.
void FigureView::placeStatusIcons() {
    constexpr double counters = 46, button = 82, besideButton = 64;
    double aside = 0;
    for (const auto& [key, icon] : icons_)
        if (group_->y + icon.place.y < button)
            aside = std::max(aside, besideButton - group_->x - icon.place.x);
    for (auto& [key, icon] : icons_) {
        bool isHigh = group_->y + icon.place.y < button;
        icon.sprite->x = icon.place.x + (isHigh ? aside : 0);
        icon.sprite->y = isHigh ? std::max(icon.place.y, counters - group_->y) : icon.place.y;
    }
}
