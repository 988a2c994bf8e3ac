/*
 * Moves numbers from one value to another over time and calls back when the time is up. Starting a
 * tween turns its wanted values into tracks and adds a `Running` to `tweens`, with a pointer to it
 * in `byMover`; both containers must hold the same tweens. `runTweens` shows the present values
 * first, then calls the ends, then erases what is over. Cancelling merely marks a tween and takes
 * its callback away, so pointers to it stay good until that erasing.
 */
#include "engine/tween.h"

#include "engine/display.h"
#include "engine/running.h"

namespace {

// A number that tweens move: how Tween names it, and where an object keeps it, if it has one.
struct Property {
    std::optional<double> Tween::*wanted;
    double* (*place)(DisplayObject&) = nullptr;
};

// Tracks keep pointers into this table, so its entries must not move. `tracksOf` walks it from the
// top, which makes this also the order in which one tween writes its values.
const Property properties[] = {
    {&Tween::x, [](DisplayObject& object) { return &object.x; }},
    {&Tween::y, [](DisplayObject& object) { return &object.y; }},
    {&Tween::xScale, [](DisplayObject& object) { return &object.xScale; }},
    {&Tween::yScale, [](DisplayObject& object) { return &object.yScale; }},
    {&Tween::alpha, [](DisplayObject& object) { return &object.alpha; }},
    {&Tween::rotation, [](DisplayObject& object) { return &object.rotation; }},
    {&Tween::filter, [](DisplayObject& object) { return object.filter ? &object.filter->value : nullptr; }},
    {&Tween::maskX, [](DisplayObject& object) { return object.mask ? &object.mask->x : nullptr; }},
    {&Tween::maskY, [](DisplayObject& object) { return object.mask ? &object.mask->y : nullptr; }},
    {&Tween::maskXScale, [](DisplayObject& object) { return object.mask ? &object.mask->xScale : nullptr; }},
    {&Tween::maskYScale, [](DisplayObject& object) { return object.mask ? &object.mask->yScale : nullptr; }},
    {&Tween::width},  // these two are asked for and set by functions
    {&Tween::height},
};

struct Track {
    const Property* property;  // none: a corner of a FreeImage
    std::size_t corner;
    double from, to;

    bool moves(std::optional<double> Tween::*wanted) const { return property && property->wanted == wanted; }
};

// Null when there is no number to reach directly: for width and height, an absent filter or mask,
// or corners of something that is no FreeImage. `read` then gives 0 and `write` does nothing,
// while the tween still runs its time and calls its end.
double* place(DisplayObject& object, const Track& track) {
    if (track.property) return track.property->place ? track.property->place(object) : nullptr;
    auto image = dynamic_cast<FreeImage*>(&object);
    return image ? &image->corners[track.corner] : nullptr;
}

double read(DisplayObject& object, const Track& track) {
    if (track.moves(&Tween::width)) return object.width();
    if (track.moves(&Tween::height)) return object.height();
    const double* number = place(object, track);
    return number ? *number : 0;
}

void write(DisplayObject& object, const Track& track, double value) {
    if (track.moves(&Tween::width)) object.setWidth(value);
    if (track.moves(&Tween::height)) object.setHeight(value);
    if (double* number = place(object, track)) *number = value;
}

struct Running {
    TweenId id;
    // Keeps the object in memory until the tween is erased, and with it the address that serves as
    // key in `byMover`.
    Ref<DisplayObject> object;
    Owner owner;
    std::vector<Track> tracks;
    bool byDifference = false;
    std::function<void(double)> set;  // tweenNumber: one track of no object
    // Compared with `running::now`. Each pause moves it later by its own length, see `letGo`.
    double begin;                     // when the delay is over
    double time;
    Ease ease;
    bool begun = false;
    bool heldByObject = false, heldByTag = false;
    double heldSince = 0;
    std::string tag;
    std::function<void()> onEnd;
    std::uint64_t bornIn;
    bool isDropped = false;

    bool isOver() const { return isDropped || (owner && owner->ended()); }
    bool isHeld() const { return heldByObject || heldByTag; }
    // The object, or for a bare number its owner, whose `cancelTweens` and `pauseTweens` also stop this one.
    const Life* mover() const { return object ? object.get() : owner.get(); }
};

TweenId lastTween = 0;
// Ids grow with each start and erasing keeps the order, so the list is sorted by id, as the binary
// search in `cancelTween` needs. Each Running has its own allocation and stays in place when the
// vector grows.
std::vector<std::unique_ptr<Running>> tweens;  // in the order of starting
std::unordered_multimap<const Life*, Running*> byMover;

std::vector<Track> tracksOf(const Tween& tween) {
    std::vector<Track> tracks;
    for (const Property& property : properties)
        if (const auto& value = tween.*property.wanted) tracks.push_back({&property, 0, 0, *value});
    for (std::size_t i = 0; tween.corners && i < tween.corners->size(); i++)
        tracks.push_back({nullptr, i, 0, (*tween.corners)[i]});
    return tracks;
}

Running& start(const Ref<DisplayObject>& object, Tween& tween) {
    auto running = std::make_unique<Running>();
    running->id = ++lastTween;
    running->object = object;
    running->owner = tween.owner ? std::move(tween.owner) : object;
    running->begin = running::base() + tween.delay;
    running->time = tween.time;
    running->ease = tween.ease;
    running->tag = std::move(tween.tag);
    running->onEnd = std::move(tween.onEnd);
    running->bornIn = running::frameNumber;
    byMover.emplace(running->mover(), running.get());
    tweens.push_back(std::move(running));
    return *tweens.back();
}

// Runs when the delay is over, so that `from` is what the object shows then. For a difference,
// `to` held the step until now: with x at 40 and a step of 10 it becomes 50.
void begin(Running& tween) {
    tween.begun = true;
    for (Track& track : tween.tracks) {
        track.from = read(*tween.object, track);
        if (tween.byDifference) track.to += track.from;
    }
}

void show(Running& tween, double progress) {
    // The end is set exactly, not through `eased`, so no rounding remains. A tween that goes there
    // and back ends on `from`.
    bool atEnd = progress >= 1;
    double share = atEnd ? 1 : eased(tween.ease, std::max(progress, 0.0));
    for (const Track& track : tween.tracks) {
        double last = tween.ease == Ease::thereAndBack ? track.from : track.to;
        double value = atEnd ? last : track.from + (track.to - track.from) * share;
        if (tween.set)
            tween.set(value);
        else
            write(*tween.object, track, value);
    }
}

void drop(Running& tween) {
    tween.isDropped = true;
    tween.onEnd = nullptr;
}

// Must run while the tween still exists, as it holds the key. `start` made one entry for each
// tween, so the search finds it.
void forget(const Running& tween) {
    auto [first, last] = byMover.equal_range(tween.mover());
    byMover.erase(std::find_if(first, last, [&](const auto& each) { return each.second == &tween; }));
}

template <typename Work>
void forEachOf(const std::string& tag, Work work) {
    // Counts by index and asks for the size again each time, because the work may add tweens to
    // the vector.
    for (std::size_t i = 0; i < tweens.size(); i++)
        if (!tweens[i]->isDropped && tweens[i]->tag == tag) work(*tweens[i]);
}

template <typename Work>
void forEachOf(const Ref<DisplayObject>& object, Work work) {
    if (!object) return;
    auto [first, last] = byMover.equal_range(object.get());
    // What goes with a tween may start others.
    for (const auto& each : std::vector(first, last))
        if (!each.second->isDropped) work(*each.second);
}

void hold(Running& tween, bool Running::*reason) {
    // The first reason to hold notes the time; a second one must not move it.
    if (!tween.isHeld()) tween.heldSince = running::now;
    tween.*reason = true;
}

// Goes on only when nothing else holds the tween.
void letGo(Running& tween, bool Running::*reason) {
    bool wasHeld = std::exchange(tween.*reason, false);
    // Shifts the begin by the whole pause. A tween begun at 1000, held at 1100 and let go at 1400
    // now begins at 1300, so 100 of its time are gone, as before.
    if (wasHeld && !tween.isHeld()) tween.begin += running::now - tween.heldSince;
}

}  // namespace

TweenId tweenTo(const Ref<DisplayObject>& object, Tween tween) {
    if (!alive(object)) return 0;
    auto tracks = tracksOf(tween);
    Running& running = start(object, tween);
    running.tracks = std::move(tracks);
    return running.id;
}

TweenId tweenBy(const Ref<DisplayObject>& object, Tween tween) {
    TweenId id = tweenTo(object, std::move(tween));
    // The tween just started is the last in the list; `byDifference` takes effect later, in
    // `begin`.
    if (id) tweens.back()->byDifference = true;
    return id;
}

TweenId tweenFrom(const Ref<DisplayObject>& object, Tween tween) {
    TweenId id = tweenTo(object, std::move(tween));
    if (!id) return 0;
    Running& running = *tweens.back();
    // `tweenTo` stored the given values as targets, so the two ends are swapped here. With alpha
    // at 1 and 0 given, the track runs from 0 to 1 and 0 is written now, even if a delay follows.
    for (Track& track : running.tracks) {
        track.from = track.to;
        track.to = read(*object, track);
        write(*object, track, track.from);
    }
    // Keeps `begin` from reading `from` anew.
    running.begun = true;
    return id;
}

TweenId tweenNumber(Owner owner, double from, double to, Tween tween, std::function<void(double)> set) {
    tween.owner = std::move(owner);
    Running& running = start(nullptr, tween);
    // A track without property, whose values go to `set`. As there is no object to read from, the
    // tween counts as begun at once.
    running.tracks = {{nullptr, 0, from, to}};
    running.set = std::move(set);
    running.begun = true;
    return running.id;
}

void cancelTween(TweenId& tween) {
    // The caller's id becomes 0 even if the tween is long gone. An id that is no longer in the
    // list finds a neighbour or the end, hence the comparison below.
    TweenId id = std::exchange(tween, 0);
    auto found = std::ranges::lower_bound(tweens, id, {}, [](const auto& each) { return each->id; });
    if (found != tweens.end() && (*found)->id == id) drop(**found);
}

void cancelTweens(const Ref<DisplayObject>& object) { forEachOf(object, drop); }

void cancelTweens(const std::string& tag) { forEachOf(tag, drop); }

void pauseTweens(const Ref<DisplayObject>& object) {
    forEachOf(object, [](Running& each) { hold(each, &Running::heldByObject); });
}

void resumeTweens(const Ref<DisplayObject>& object) {
    forEachOf(object, [](Running& each) { letGo(each, &Running::heldByObject); });
}

void pauseTweens(const std::string& tag) {
    forEachOf(tag, [](Running& each) { hold(each, &Running::heldByTag); });
}

void resumeTweens(const std::string& tag) {
    forEachOf(tag, [](Running& each) { letGo(each, &Running::heldByTag); });
}

namespace running {

void runTweens() {
    struct End {
        Running* tween;
        double due;
    };
    std::vector<End> ended;
    // The count is taken once: tweens that `set` or a setter starts meanwhile wait for a later
    // frame.
    for (std::size_t i = 0, count = tweens.size(); i < count; i++) {
        Running& tween = *tweens[i];
        if (tween.isOver() || tween.isHeld() || tween.bornIn == frameNumber) continue;
        double due = tween.begin + tween.time;
        // Ends at the frame nearest to the due time. With frames of 16, a tween due at 1300 is
        // done from 1292 on, not first at the frame after 1300.
        bool isDone = due <= now + frameLength / 2;
        if (now < tween.begin && !isDone) continue;
        if (!tween.begun) begin(tween);
        // A time of 0 is no division by zero: from its begin on, such a tween is done.
        show(tween, isDone ? 1 : (now - tween.begin) / tween.time);
        if (isDone) ended.push_back({&tween, due});
    }
    // Ends are called by due time, not by order of starting; equal times keep the order of
    // starting.
    std::stable_sort(ended.begin(), ended.end(), [](const End& a, const End& b) { return a.due < b.due; });
    for (const End& end : ended) {
        // An end called earlier in this loop may have cancelled this tween or ended its owner.
        if (end.tween->isOver()) continue;
        // Taken out first, because `drop` clears it. The tween is already over when its end is
        // called, so cancelling it from there changes nothing.
        auto onEnd = std::move(end.tween->onEnd);
        drop(*end.tween);
        if (onEnd) callPlanned(end.due, onEnd);
    }
    std::erase_if(tweens, [](const auto& tween) {
        if (tween->isOver()) forget(*tween);
        return tween->isOver();
    });
}

void clearTweens() {
    tweens.clear();
    byMover.clear();
}

}  // namespace running
