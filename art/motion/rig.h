// A rig moves the parts of a figure by what an eye sees in a pose: where the body is, how it leans, how arms
// are bent, where the feet stand. It is described below "rig" in a skeleton's file; README.md lists the
// words.
#pragma once

#include "art/motion/skeleton.h"

#include <array>

namespace art {

// What a key says of a part. x and y count from its place at rest, the turn against the part it hangs from.
enum Property { X, Y, Turn, XScale, YScale, Alpha };
using Properties = std::array<double, 6>;
constexpr Properties atRest = {0, 0, 0, 1, 1, 1};

// Something that poses set by name, with up to six numbers.
struct Control {
    std::string name;
    std::size_t numbers = 1;
    Properties rest = {};
    double late = 0;  // in loops it follows the body by that share of the motion's "late"

    bool isFoot = false;
    double step = 0;   // of a run: where this foot is in it, 0 to 1
    double under = 0;  // and how far from its place at rest the middle of its way lies
};

// The values of all controls at one moment, in the order of the rig's list.
using Stance = std::vector<Properties>;

// What the legs ask for in a stance: how far the hips must sink, how far each shin leans. Smoothed over the
// frames of a motion, knees and hips move without corners.
struct Footing {
    double sink = 0;
    std::vector<double> shins;
};

// Angles of two bones, from hanging.
struct Bend {
    double upper, lower;
};
// How two bones, the second from its joint to `tip`, bring that tip from `hip` to `goal`.
Bend bendTowards(Spot hip, Spot goal, double upper, Spot tip, int knee);

class Rig {
public:
    explicit Rig(const Skeleton& skeleton);

    const std::vector<Control>& controls() const { return controls_; }
    int find(std::string_view control) const;  // -1: there is none
    Stance rest() const;
    int trunk() const { return trunk_; }               // the control that leans the body
    const std::string& face() const { return face_; }  // the part whose pictures are faces

    const std::vector<int>& hands() const { return hands_; }  // the parts that show what is held
    // What the figure carries when no equipment says otherwise.
    const std::vector<std::string>& holds() const { return holds_; }

    // Where feet touch the ground, from the joint of their part.
    struct Sole {
        int part;
        Spot heel, ball;
    };
    const std::vector<Sole>& soles() const { return soles_; }

    Footing footing(const Stance& stance) const;
    // For the whole figure ("base") and then each part of the skeleton.
    std::vector<Properties> pose(const Stance& stance, const Footing& footing) const;

private:
    enum class Kind { Trunk, Part, Hand, Arm, Leg };
    // One line of the description: a part, or a limb of several.
    struct Member {
        Kind kind;
        std::vector<int> parts;
        int control = -1;  // of a limb; each part has one of its own beside it
        int carrier = -1;  // the part that it rides on; -1: the hips
        bool isFree = false, isFist = false, stands = false;
        int turnsWith = -1;
        double turnShare = 0;
        double swing = 0, behind = 0;
        int slide = -1;
        double slideShare = 0;
        int draws = -1;   // the bow whose string this hand can draw
        Spot about = {};  // of a trunk; of a leg in one piece: where its tip stands
        double ball = 0, heel = 0, sole = 0, rollBack = 24, rollAhead = 24;
        int knee = 1;
        double restShin = 0;
        double mostLean = -1;  // of a standing shin; below 0: as far as it rolls
        bool hasToe() const { return parts.size() > 2; }
        bool isStilt() const { return parts.size() == 1; }
    };
    struct Placed {
        Spot at;  // of the point that the part turns about
        double turn = 0, xScale = 1, yScale = 1, alpha = 1;
    };
    class Stage;

    bool readSetting(const Line& line);
    void readMember(const Line& line);
    void readOption(const Line& line, std::string_view word, Member& member, int control);
    void stand(Member& leg);
    int partIn(const Line& line, std::string_view name) const;
    int addControl(Control control);
    Spot reach(int part, int next) const;

    const Skeleton& skeleton_;
    std::vector<Control> controls_;
    std::vector<Member> members_;
    std::vector<Spot> hinges_;     // what each part turns about, at rest
    std::vector<int> ownControl_;  // of each part
    // Of people, whose limbs are drawn hanging: the way to the next joint, and the angle that poses count
    // from.
    std::vector<Spot> bones_;
    std::vector<double> drawnHang_;
    std::string face_;
    int trunk_ = -1;
    std::vector<int> hands_;
    std::vector<std::string> holds_;
    std::vector<Sole> soles_;
};

}  // namespace art
