// PartPictures: the pictures of one part of a body, or of one effect, of which one shows. Motions choose it,
// or let several follow each other in a run that goes on until a key ends it. Only the files of this folder
// include this.
#pragma once

#include "chara/motion_poses.h"
#include "engine/display.h"

class PartPictures {
public:
    // `first`: the number of the first picture. Parts count from 0, effects from 1.
    explicit PartPictures(int first) : first_(first) {}

    // The first one shows.
    void add(Ref<Image> image);
    const std::vector<Ref<Image>>& images() const { return images_; }

    // A motion blends in: the first picture again, unless a run goes on; then what its first key says.
    void rest();
    void prepare(const MotionPoses::Switch& change);
    // A key is reached.
    void reach(const MotionPoses::Switch& change);
    // A loop is past its first key again, which it did not reach anew: nothing ends.
    void hold(const MotionPoses::Switch& change);

    void passTime(double ms);

private:
    bool has(int number) const { return number >= first_ && number < first_ + int(images_.size()); }
    void show(int number);
    void startRun(const MotionPoses::Switch& change);

    std::vector<Ref<Image>> images_;
    int first_;
    int from_ = 0, to_ = 0, now_ = 0;  // of the run
    double msEach_ = 0, msShown_ = 0;  // 0: no run
};
