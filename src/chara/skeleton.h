// Skeleton: the parts of a body, from the back to the front, and where its pictures lie. Read once for each
// character. Only the files of this folder include this.
#pragma once

#include "engine/geometry.h"

#include <memory>
#include <string>
#include <vector>

struct Skeleton {
    struct Part {
        std::string name;
        int number;        // partNumber(name)
        int parent;        // its place in `parts`; -1: the body itself
        Point joint;       // where it hangs, from its parent's joint
        Point picture;     // the middle of its picture, from the joint
        double scale = 1;  // of the picture
        double rotation = 0;
    };

    std::string folder;  // "image/document/01_Lanta"
    std::vector<Part> parts;
};

// The skeleton of a body; for one that was never made that of a mannequin, or of its species.
std::shared_ptr<const Skeleton> skeletonOf(const std::string& id);
