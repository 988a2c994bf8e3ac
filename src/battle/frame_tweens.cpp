/*
 * Keeps a list of running changes and advances each by one step per call of ownTransPlay. The
 * adding methods put targets, duration and end callback into an Entry; play moves its values and
 * says whether it stays. Entries hold bare pointers to the values, so these must outlive them.
 */
#include "battle/frame_tweens.h"

#include "battle/stage.h"

void FrameTweens::add(double& value, std::optional<double> target, Entry& entry) {
    assert(std::isfinite(value) && std::isfinite(target.value_or(0)));
    if (target) entry.moves[std::size_t(entry.count++)] = {&value, 0, *target};
}

void FrameTweens::ownTransSet(StageObject& object, FrameTween tween) {
    Entry entry = {.object = &object,
                   .time = inSteps(tween.time),
                   .holdsInSpecials = tween.holdsInSpecials,
                   .onEnd = std::move(tween.onEnd)};
    add(object.x, tween.x, entry);
    add(object.y, tween.y, entry);
    add(object.xScale, tween.xScale, entry);
    add(object.yScale, tween.yScale, entry);
    add(object.alpha, tween.alpha, entry);
    add(object.rotation, tween.rotation, entry);
    entries_.push_back(std::move(entry));
}

void FrameTweens::move(double& value, double target, double ms, std::function<void()> onEnd) {
    Entry entry = {.time = inSteps(ms), .onEnd = std::move(onEnd)};
    add(value, target, entry);
    entries_.push_back(std::move(entry));
}

void FrameTweens::wait(double ms, std::function<void()> onEnd) {
    entries_.push_back({.time = inSteps(ms), .onEnd = std::move(onEnd)});
}

void FrameTweens::ownTransPlay() {
    std::size_t kept = 0, last = entries_.size();
    // By index, because an end callback may add entries and so reallocate the vector. Those lie
    // from `last` on: they aren't played in this pass, and the erase below spares them.
    for (std::size_t i = 0; i < last; i++) {
        if (!play(i)) continue;
        if (kept != i) entries_[kept] = std::move(entries_[i]);
        kept++;
    }
    entries_.erase(entries_.begin() + std::ptrdiff_t(kept), entries_.begin() + std::ptrdiff_t(last));
}

// False when it is over.
bool FrameTweens::play(std::size_t place) {
    Entry& entry = entries_[place];
    if (isHeld_ && entry.holdsInSpecials) return true;
    // Once its object has left the stage, a tween is dropped without calling onEnd. One without
    // targets is a mere wait and still ends.
    if (entry.count && entry.object && !entry.object->isOnStage) return false;
    if (++entry.steps > entry.time) {
        // Its end may add others, which moves all entries.
        if (auto end = std::move(entry.onEnd)) end();
        return false;
    }
    for (int i = 0; i < entry.count; i++) {
        auto& [value, start, target] = entry.moves[std::size_t(i)];
        // The start is read in the first step, not when the tween was added. From 10 to 40 in 3
        // steps gives 20, 30, 40; onEnd follows in the fourth.
        if (entry.steps == 1) start = *value;
        *value = entry.steps == entry.time ? target : start + (target - start) / entry.time * entry.steps;
    }
    return true;
}

void FrameTweens::clear() {
    entries_.clear();
    isHeld_ = false;
}
