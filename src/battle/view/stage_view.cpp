/*
 * Keeps one drawn thing, a figure or a picture, for each object on the fight's stage, found by its
 * serial. Each show makes things for newcomers, moves the others and removes those whose object
 * has left, then parts the names and last puts all in order of depth. dim and light come from
 * outside that round; for a picture they only store a brightness, which takes effect at the next
 * show.
 */
#include "battle/view/stage_view.h"

#include "battle/view/leaning_stage.h"
#include "chara/motion_names.h"
#include "server/master_rows.h"
#include "shell/frame_animation.h"

namespace {

constexpr double stepTime = 1000.0 / 60;
constexpr double dimmed = 100.0 / 255, hidden = 0.1;

bool isHeroAmongEnemies(const Actor& actor) {
    return actor.type == Side::enemy && actor.sheet.no < firstMonster;
}

}  // namespace

bool isInSpecial(const Actor& actor) { return actor.motion && actor.motion->name() == MotionName::special; }

void StageView::clear() {
    things_.clear();
    // Otherwise the same serials in the same order would pass for sorted, and their new views
    // would not be stacked.
    order_.clear();
    room_.clear();
}

FigureView* StageView::viewOf(const Actor& actor) {
    auto found = things_.find(actor.serial);
    return found == things_.end() ? nullptr : found->second.figure.get();
}

std::vector<FigureView*> StageView::figures() {
    std::vector<FigureView*> all;
    for (auto& [serial, thing] : things_)
        if (thing.figure) all.push_back(thing.figure.get());
    return all;
}

bool StageView::show(int steps) {
    // Before anything is drawn, as figures and pictures both ask the room how far to stand aside.
    room_.step(battle_.stage(), steps);
    std::set<int> present;
    for (StageObject* object : battle_.stage()) {
        present.insert(object->serial);
        Thing& thing = things_[object->serial];
        if (Actor* actor = asActor(object))
            showFigure(*actor, thing, steps);
        else
            showPicture(static_cast<StagePicture&>(*object), thing);
    }
    for (auto entry = things_.begin(); entry != things_.end();) {
        bool isGone = !present.contains(entry->first);
        // The layer holds the picture too, so dropping the reference alone would leave it on the
        // stage.
        if (isGone) del(entry->second.picture);
        entry = isGone ? things_.erase(entry) : std::next(entry);
    }
    partNames();
    return sortByDepth();
}

void StageView::showFigure(Actor& actor, Thing& thing, int steps) {
    if (!thing.figure) {
        thing.figure = std::make_unique<FigureView>(layers_, flipbooks_, actor,
                                                    options_.tintsEnemyHeroes && isHeroAmongEnemies(actor),
                                                    options_.owns && options_.owns(actor));
        return;
    }
    thing.figure->standAside(room_.aside(actor));
    // Two steps are 33.3 ms of motion; with the flag off the motion gets no time, though the steps
    // still count.
    thing.figure->show(steps, actor.motionPlayFlag ? steps * stepTime : 0);
}

void StageView::showPicture(const StagePicture& picture, Thing& thing) {
    if (!thing.picture) {
        std::vector<std::string> files;
        if (!picture.picture.empty()) files.push_back(picture.picture);
        // A single picture goes before a run. In a run 0 is written without a number: prefix "a"
        // from 0 to 2 gives a.png, a1.png, a2.png.
        for (int n = picture.run.first; picture.picture.empty() && n <= picture.run.last; n++)
            files.push_back(picture.run.prefix + (n ? std::to_string(n) : "") + ".png");
        thing.picture = newAnim(layers_.stage, files);
    }
    auto book = std::static_pointer_cast<FrameAnimation>(thing.picture);
    book->stopAtFrame(picture.frame + 1);
    Point aside = room_.aside(picture);
    book->x = seenX(picture) + aside.x;
    book->y = seenY(picture) + aside.y;
    book->xScale = picture.xScale;
    book->yScale = picture.yScale;
    book->rotation = picture.rotation;
    // Multiplied, so that the picture's own fading goes on while the stage is dim.
    book->alpha = picture.alpha * thing.presence;
}

// Of two that would touch, the further one goes up.
void StageView::partNames() {
    constexpr double line = 11, gap = 4;
    std::vector<Text*> names;
    for (auto& [serial, thing] : things_)
        if (thing.figure && thing.figure->name()) names.push_back(thing.figure->name().get());
    // Lowest on the screen first, so each name gives way to those already placed: of two at 100
    // and 95, the second goes up to 89.
    std::ranges::stable_sort(names, std::greater{}, &Text::y);
    for (std::size_t i = 1; i < names.size(); i++)
        for (std::size_t before = 0; before < i; before++) {
            Text &far = *names[i], &near = *names[before];
            bool isBeside = std::abs(far.x - near.x) >= (far.shownWidth() + near.shownWidth()) / 2 + gap;
            if (!isBeside && std::abs(far.y - near.y) < line) far.y = near.y - line;
        }
}

// Only when somebody has passed another one: bringing to the front costs.
bool StageView::sortByDepth() {
    std::vector<int> order;
    const auto& stage = battle_.stage();
    // Each one brought to the front covers those before it, so the stage's first object has to
    // come last.
    for (auto object = stage.rbegin(); object != stage.rend(); ++object)
        order.push_back((*object)->serial);
    // Whoever has the dark ground to himself stands before the boss whom he strikes.
    std::ranges::stable_partition(order, [this](int serial) {
        const Thing& thing = things_[serial];
        // False for those in a special, which sends them to the end and so to the front; within
        // both groups the order of depth stays.
        return !thing.figure || !isInSpecial(thing.figure->actor());
    });
    if (order == order_) return false;
    order_ = std::move(order);
    for (int serial : order_) {
        Thing& thing = things_[serial];
        if (thing.figure) thing.figure->group()->toFront();
        if (thing.picture) thing.picture->toFront();
    }
    return true;
}

void StageView::dim(Side side) {
    if (battle_.skip()) return;
    for (StageObject* object : battle_.stage()) {
        // An object that has not been shown yet gets an empty entry here, hence the check for a
        // figure.
        Thing& thing = things_[object->serial];
        if (const Actor* actor = asActor(object)) {
            if (thing.figure) thing.figure->light(dimmed, actor->type == side ? hidden : 1);
            continue;
        }
        const Actor* master = static_cast<StagePicture*>(object)->master;
        // Pictures of that side's own fighters fade to 0.1, the rest, also those without a master,
        // to about 0.39.
        thing.presence = master && master->type == side ? hidden : dimmed;
    }
}

void StageView::light() {
    for (auto& [serial, thing] : things_) {
        if (thing.figure) thing.figure->light(1);
        thing.presence = 1;
    }
}
