// ElbowRoom: heroes of one side who crowd together are drawn a little apart, so that everybody's face is seen
// over whoever stands before him. The rules know nothing of it.
#pragma once

#include "battle/actor.h"
#include "engine/display.h"

#include <map>

class ElbowRoom {
public:
    void step(const std::vector<StageObject*>& stage, int steps);
    // How far from his place somebody or something is drawn: what is at a hero goes aside with him.
    Point aside(const Actor& actor) const;
    Point aside(const StagePicture& picture) const;
    void clear() { rooms_.clear(); }

private:
    struct Room {
        const Actor* actor;
        Point place;  // where he would stand alone
        Point aside;
    };
    static void part(Room& behind, Room& before);
    Point near(Point feet) const;

    std::map<int, Room> rooms_;  // by the hero's serial
};
