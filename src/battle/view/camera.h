// Camera: while a special runs on dark ground, it closes in on the fighters.
#pragma once

#include "battle/view/stage_view.h"

class Camera {
public:
    // `picture`: what it moves and enlarges, the stage with all that belongs to it.
    Camera(Ref<Group> picture, StageView& stage) : picture_(std::move(picture)), stage_(stage) {}

    void follow(int steps);
    void rest();  // shows the whole field

private:
    const Ref<Group> picture_;
    StageView& stage_;
};
