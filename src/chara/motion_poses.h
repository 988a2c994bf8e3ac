// MotionPoses: where the parts of a figure are in every frame of a motion, worked out once from its keys, and
// which pictures they show. Parts go by number, the same in all skeletons and motions. Only the files of this
// folder include this.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

int partNumber(std::string_view name);

enum class Joint : std::uint8_t { x, y, rotation, xScale, yScale, alpha };
using Joints = std::array<std::optional<float>, 6>;  // those that a key names

struct MotionPoses {
    // One joint of one part through the whole motion.
    struct Track {
        int part;
        Joint joint;
        int from;           // the first frame that says anything about it
        bool isConstant;    // one value for all frames
        std::size_t first;  // in `values`, that of frame `from`
    };
    // Another picture for a part or an effect, or a run of pictures from `min` to `max`.
    struct Switch {
        std::string effect;  // none: a part
        int part;
        std::optional<int> min = {}, max = {};
        double spd = 0;  // ms for each picture; 0 ends a run
    };
    struct Effect {
        std::string name;
        int imgno;
        bool isBehind;
        Joints joints;
    };
    // What a key does beside posing.
    struct Key {
        int frame;
        std::vector<Switch> switches = {};
        std::vector<Effect> effects = {};
    };

    float value(const Track& track, int frame) const {
        return values[track.first + (track.isConstant ? 0 : std::size_t(frame - track.from))];
    }

    std::vector<Track> tracks;
    std::vector<float> values;
    // The first key's parts as they are written: there the blend leads.
    std::vector<std::pair<int, Joints>> opening;
    std::vector<Key> keys;          // all of them
    bool doesMoreThanPose = false;  // some key does
};

// The member of a display object that a joint moves.
inline double& valueOf(DisplayObject& object, Joint joint) {
    constexpr double DisplayObject::*members[] = {&DisplayObject::x,        &DisplayObject::y,
                                                  &DisplayObject::rotation, &DisplayObject::xScale,
                                                  &DisplayObject::yScale,   &DisplayObject::alpha};
    return object.*members[std::size_t(joint)];
}

// From the `keyframe` record of a motion.
std::shared_ptr<const MotionPoses> readPoses(const Value& keyframes);
