// Motions: what a figure can do, by name, as the art build has compiled it. Read once, constant afterwards,
// shared by every figure that moves alike. The fight needs only their times; what they look like belongs to
// CharacterBody.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct MotionPoses;  // motion_poses.h: where the parts are in every frame

struct Motion {
    std::string name;
    bool loop = false;
    int lastFrame = 1;  // frames count from 1, 30 a second in a fight
    int keys = 1;       // a special needs more than one
    // Frame and number of each blow, in their order: the numbers that skill scripts act on.
    std::vector<std::pair<int, int>> actions = {};
    std::shared_ptr<const MotionPoses> poses = {};  // none when only the times are known
};

class MotionSet {
public:
    // Nothing when the figure can't do that.
    const Motion* find(std::string_view name) const;
    void add(Motion motion);  // in place of the one of the same name
    void remove(std::string_view name);

private:
    std::map<std::string, Motion, std::less<>> motions_;
};

// Who moves, and with what in his hands.
struct FigureKind {
    std::string id;                // "10001", "20500", "mannequin_f": the folder of his motions
    std::string weaponType = {};   // "sword", "bow", ...; none: the figure's own motions
    int weapon = 0;                // item number
    bool hasUniqueWeapon = false;  // a weapon that only he can carry, with a special of its own
    // On screens the large knuckle fighters have skill motions that fit their build.
    bool onScreen = false;

    auto operator<=>(const FigureKind&) const = default;
};

// Put together once for each kind. A table that is missing is named in the log once; the figure then stands
// in "idle".
std::shared_ptr<const MotionSet> motionsOf(const FigureKind& kind);
// Whether the figure raises a second blade in the hand that would be empty.
bool showsSecondBlade(const MotionSet& motions, int weapon);
