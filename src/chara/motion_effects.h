// MotionEffects: the pictures that come and go with the motions of one body, behind it or in front: a trail,
// a flash. Only the files of this folder include this.
#pragma once

#include "chara/part_pictures.h"

#include <map>

class MotionEffects {
public:
    MotionEffects(Ref<Group> behind, Ref<Group> before)
        : behind_(std::move(behind)), before_(std::move(before)) {}

    // The effects of a key, at a frame from there up to the next one.
    void show(const MotionPoses::Key& key, const MotionPoses::Key* next, int frame);
    PartPictures* find(const std::string& name);
    void passTime(double ms);
    // They go within a tenth of a second, or at once.
    void fade();
    void clear();

private:
    struct Effect {
        Ref<Group> group;
        int imgno;
        PartPictures pictures{1};
        double fadesFrom = 0, faded = -1;  // ms; below 0: it stays
    };
    Effect make(const MotionPoses::Effect& wanted);

    Ref<Group> behind_, before_;
    std::map<std::string, Effect> effects_;
};
