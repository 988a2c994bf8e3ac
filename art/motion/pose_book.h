// The poses and motions of one table, as the files below art/motion/ write them; README.md tells how. A pose
// that is written again takes the place of the earlier one in everything that is like it: so a hero stands in
// his own way in motions that he shares with others.
#pragma once

#include "art/motion/rig.h"

#include <optional>

namespace art {

// "lean=4"; "lean+=4" and "lean*=.5" go on from what the pose has.
struct Change {
    std::string control;
    char how = '=';
    std::vector<double> values;
};

enum class Arrival {
    Soft,  // stops in the pose
    Pass,  // runs through it
    Hard,  // arrives at full speed and stops dead: hits and landings
    Go,    // leaves at full speed
};

// A part shows another of its pictures from here on; with `speed` (ms) it runs through all up to `last`.
struct Look {
    std::string part;
    int picture = 0, last = 0, speed = 0;
};

// The point of a part that strikes.
struct Tip {
    std::string part = {};
    Spot at = {};
};

// One row of a motion.
struct Moment {
    Line line;
    int frame = 1;
    std::string pose;  // "-": only what it shows changes
    Arrival arrival = Arrival::Soft;
    std::vector<Change> changes = {};
    std::vector<int> blows = {};  // the numbers that the skill's script acts on
    std::string trail = {};       // the streak that a blow leaves in the air
    std::vector<Look> looks = {};
    std::vector<std::pair<std::string, double>> alphas = {};  // weapon layers that appear or vanish
};

// How feet take turns in a run.
struct Gait {
    double stands, front, back, lift, reach, start;
};

struct MotionText {
    Line line;
    std::string name;
    bool isShared = false;  // other tables have it too
    bool loops = false;
    bool isPlain = false;  // without temper
    double late = 0, wind = 0;
    std::vector<int> keys = {};  // fixed ones; none: where they are needed
    std::optional<Gait> gait = {};
    std::vector<Moment> moments = {};
};

class PoseBook {
public:
    void read(const std::vector<Line>& lines, bool isShared = false);

    const std::vector<MotionText>& motions() const { return motions_; }
    const Tip& tip() const { return tip_; }
    Stance stance(const Moment& moment, const Rig& rig) const;
    // Gives a pose the hero's temper.
    void bend(Stance& stance, const Rig& rig) const;

private:
    struct Pose {
        Line line;
        std::string name, like;
        std::vector<Change> changes;
    };

    void readMotion(const Line& line, bool isShared);
    void readMoment(const Line& line);
    // `before`: only poses that stand earlier count.
    void setPose(Stance& stance, const Line& line, const std::string& name, std::size_t before,
                 const Rig& rig, int depth = 0) const;

    Tip tip_;
    std::vector<Pose> poses_;
    std::vector<MotionText> motions_;
    std::vector<std::pair<Line, std::vector<Change>>> bends_;
};

}  // namespace art
