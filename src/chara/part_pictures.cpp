/*
 * Shows one picture of a row by its number and can run through a range of them. Keys start and end
 * runs through `reach` and `hold`, and `passTime` moves a run on; `msEach_` above 0 marks that one
 * is going.
 */
#include "chara/part_pictures.h"

#include "engine/log.h"

// Numbers follow the order of adding, beginning at `first_`.
void PartPictures::add(Ref<Image> image) {
    image->visible = images_.empty();
    images_.push_back(std::move(image));
}

void PartPictures::rest() {
    if (msEach_ == 0) show(first_);
}

void PartPictures::prepare(const MotionPoses::Switch& change) {
    if (change.spd <= 0) msEach_ = 0;
    if (change.min) show(*change.min);
}

void PartPictures::reach(const MotionPoses::Switch& change) {
    prepare(change);
    startRun(change);
}

void PartPictures::hold(const MotionPoses::Switch& change) {
    if (change.min && msEach_ == 0) show(*change.min);
    startRun(change);
}

void PartPictures::startRun(const MotionPoses::Switch& change) {
    bool isRun = change.min && change.max && *change.min != *change.max && change.spd > 0;
    // A run that is going isn't started over by a key that asks for one.
    if (!isRun || msEach_ > 0) return;
    from_ = now_ = *change.min;
    to_ = *change.max;
    msEach_ = change.spd;
    msShown_ = 0;
}

void PartPictures::passTime(double ms) {
    if (msEach_ == 0) return;
    // At 50 ms a picture, 120 ms move the run on by two and leave 20 for the next call. A run from
    // 3 to 1 goes 3, 2, 1, 3.
    for (msShown_ += ms; msShown_ >= msEach_; msShown_ -= msEach_) {
        now_ = now_ == to_ ? from_ : now_ + (from_ < to_ ? 1 : -1);
        show(now_);
    }
}

// One that nobody drew leaves the other in its place: a figure must not lose its head over a missing wink.
void PartPictures::show(int number) {
    if (images_.empty()) return;
    if (!has(number)) return report("no picture " + std::to_string(number) + " beside " + images_[0]->file());
    for (std::size_t i = 0; i < images_.size(); i++)
        images_[i]->visible = int(i) + first_ == number;
}
