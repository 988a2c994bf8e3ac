// What flies in the shots of data/skills, by name: its pictures, and where it leaves the shooter.
#pragma once

#include "battle/skills/cast.h"

struct ShotLook {
    struct Images {
        int first, last;
        int steps = 2;  // that each of them shows
    };

    std::string_view name;
    std::string_view file;  // below image/document, of one picture or the beginning of several
    std::optional<Images> images = {};
    std::string_view ofWeapon = {};  // the end of a picture that some weapons have in place of it
    bool isColoured = false;         // each attribute has pictures of its own
    bool isOwn = false;              // its pictures lie with those of his body
    Point from = {};                 // the middle of his body: ahead of him and down
    double scale = 1;
    std::optional<Point> widths = {};  // the scale across, as it leaves him and soon after
    bool growsWithBody = false;
    bool isUpright = false;   // flying to the left, it does not stand on its head
    bool isMirrored = false;  // nor does it look back
    double turn = -90;        // pictures are drawn flying to the right
    bool spins = false;
    double nearer = 0;  // to us than the shooter
    bool isBeforeAll = false;
    bool isUnseen = false;
};

// Nothing for a name that nobody knows.
const ShotLook* findShotLook(std::string_view name);
// Sends it on its way, starting so much `lower` than usual. `atb`: the attribute of its blow.
void launch(const Cast& cast, const ShotLook& look, double lower, int atb, Shot shot);
