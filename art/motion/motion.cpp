/*
 * Turns the poses of an animator's motion text into the keys that the game plays and then into
 * JSON. compile works out a pose for each frame, picks the frames that need a key, hangs pictures
 * and trails on them and notes in "told" which properties leave their rest. recordOf relies on
 * that note to leave out what stays at rest. Frames count from 1, so frame f lies at index f - 1;
 * in a pose, index 0 is "base" and part i of the skeleton stands at i + 1.
 */
#include "art/motion/motion.h"

#include "art/motion/record.h"

#include <algorithm>

namespace art {

namespace {

// How far a part may stray from its way before a key must hold it: pixels, degrees, shares.
constexpr Properties tolerance = {1, 1, 2.6, 0.012, 0.012, 0.03};
constexpr double idleCare = 2.5;  // whom one looks at for long must not jerk

// Which layers show a weapon in each frame.
std::vector<std::vector<double>> weaponAlphas(const MotionText& text, const Rig& rig,
                                              const Skeleton& skeleton,
                                              const std::vector<std::string>& weapons, int last) {
    std::vector<std::vector<double>> alphas(std::size_t(last), std::vector<double>(rig.hands().size()));
    for (std::size_t hand = 0; hand < rig.hands().size(); hand++) {
        const std::string& part = skeleton.parts[rig.hands()[hand]].name;
        // Hands in the given weapons start visible, the rest hidden; each value holds until a
        // moment shows or hides that part. With "hide" at frame 5, frames 1 to 4 keep the old
        // value.
        double alpha = std::ranges::count(weapons, part) > 0 ? 1 : 0;
        auto moment = text.moments.begin();
        for (int frame = 1; frame <= last; frame++) {
            for (; moment != text.moments.end() && moment->frame <= frame; moment++) {
                for (const auto& [name, value] : moment->alphas) {
                    if (name == part) alpha = value;
                }
            }
            alphas[frame - 1][hand] = alpha;
        }
    }
    return alphas;
}

std::vector<Pose> posesOverTime(const MotionText& text, const PoseBook& book, const Rig& rig,
                                const Skeleton& skeleton, const std::vector<std::string>& weapons) {
    std::vector<Stance> stances = stancesOverTime(text, book, rig);
    std::vector<Footing> footings;
    for (const Stance& stance : stances)
        footings.push_back(rig.footing(stance));
    // Gathers one number of the footing across all frames, smooths that row and writes it back;
    // valueOf returns a reference so that one function serves both ways.
    auto smoothNeed = [&](auto&& valueOf, int times) {
        std::vector<double> values;
        for (Footing& footing : footings)
            values.push_back(valueOf(footing));
        smooth(values, text.loops, times);
        for (std::size_t i = 0; i < footings.size(); i++)
            valueOf(footings[i]) = values[i];
    };
    smoothNeed([](Footing& footing) -> double& { return footing.sink; }, 3);
    for (std::size_t leg = 0; leg < footings.front().shins.size(); leg++)
        smoothNeed([leg](Footing& footing) -> double& { return footing.shins[leg]; }, 2);

    auto alphas = weaponAlphas(text, rig, skeleton, weapons, int(stances.size()));
    std::vector<Pose> poses;
    for (std::size_t frame = 0; frame < stances.size(); frame++) {
        Pose pose = rig.pose(stances[frame], footings[frame]);
        for (std::size_t hand = 0; hand < rig.hands().size(); hand++) {
            Properties& layer = pose[rig.hands()[hand] + 1];
            layer[Alpha] = alphas[frame][hand];
            // A hidden weapon stands still at one fixed place, so its unseen movement can't call
            // for keys in addKeys.
            if (layer[Alpha] == 0) layer = {0, 0, 0, 1, 1, 0};
        }
        // Brings angles into -180 to 180: 181 becomes -179. The jump from 179 to -179 that this
        // makes is caught in fixedFrames.
        for (Properties& part : pose)
            part[Turn] = std::remainder(part[Turn], 360);
        poses.push_back(std::move(pose));
    }
    // The player goes from the last frame back to 1, so both must hold the same pose or the loop
    // would jerk.
    if (text.loops) poses.back() = poses.front();
    return poses;
}

// Frames that need a key whatever the poses do: what they show, what they strike, and both ends of a turn
// that has gone past half a circle.
std::set<int> fixedFrames(const MotionText& text, const std::vector<Pose>& poses,
                          const std::vector<Trail>& trails) {
    int last = int(poses.size());
    std::set<int> frames = {1, last};
    for (const Moment& moment : text.moments) {
        if (!moment.blows.empty() || !moment.looks.empty()) frames.insert(moment.frame);
        // Showing at frame 12 needs keys at 11 and 12, or the straight line from an earlier key
        // would fade the part in slowly. Frame 1 has none before it.
        if (!moment.alphas.empty() && moment.frame > 1) frames.insert({moment.frame - 1, moment.frame});
    }
    // Only keys carry trails, so a trail needs one where it begins and ends; one that outlasts the
    // motion is cut at the last frame.
    for (const Trail& trail : trails)
        frames.insert(
            {trail.firstFrame(), std::min(trail.firstFrame() + 1, last), std::min(trail.lastFrame(), last)});
    for (int frame = 2; frame <= last; frame++) {
        for (std::size_t part = 0; part < poses[0].size(); part++) {
            // With keys on both sides of the jump no frame lies between them, and the part never
            // spins back the long way.
            if (std::abs(poses[frame - 1][part][Turn] - poses[frame - 2][part][Turn]) > 180)
                frames.insert({frame - 1, frame});
        }
    }
    return frames;
}

// Adds keys between two others until nothing strays from its way.
void addKeys(std::set<int>& keys, const std::vector<Pose>& poses, int from, int to, double care) {
    double worst = 1;
    int at = 0;
    const Pose &start = poses[from - 1], &end = poses[to - 1];
    for (int frame = from + 1; frame < to; frame++) {
        double t = double(frame - from) / (to - from);
        for (std::size_t part = 0; part < start.size(); part++) {
            for (std::size_t p = 0; p < start[part].size(); p++) {
                double straight = start[part][p] + (end[part][p] - start[part][p]) * t;
                // Example: x runs from 0 at frame 1 to 8 at frame 9, so the line has 4 at frame 5.
                // If the pose has 7 there, the stray is 3 / 1 * 1 = 3, and 7.5 with a care of 2.5;
                // above 1 it calls for a key.
                double stray = std::abs(straight - poses[frame - 1][part][p]) / tolerance[p] * care;
                if (stray > worst) {
                    worst = stray;
                    at = frame;
                }
            }
        }
    }
    if (at == 0) return;
    keys.insert(at);
    addKeys(keys, poses, from, at, care);
    addKeys(keys, poses, at, to, care);
}

std::set<int> keyFrames(const MotionText& text, const std::vector<Pose>& poses,
                        const std::vector<Trail>& trails) {
    std::set<int> frames(text.keys.begin(), text.keys.end());
    if (frames.empty()) {
        frames = fixedFrames(text, poses, trails);
        // A copy, because addKeys inserts into the set while this loop needs only the first frames
        // as its bounds.
        const std::vector<int> fixed(frames.begin(), frames.end());
        for (std::size_t i = 1; i < fixed.size(); i++)
            addKeys(frames, poses, fixed[i - 1], fixed[i], text.name == "idle" ? idleCare : 1);
    }
    int last = int(poses.size());
    // Sorted as they are, checking both ends proves that all lie among the poses, which compile
    // counts on when it reads poses[frame - 1].
    if (*frames.begin() != 1 || *frames.rbegin() != last)
        text.line.fail("fixed keys begin at 1 and end with the last pose, at " + std::to_string(last));
    return frames;
}

// The player repeats what the last key showed; so each key tells all that is due.
void addPictures(Motion& motion, const MotionText& text, const Rig& rig, const Skeleton& skeleton) {
    std::map<std::string, Look> looks;
    auto moment = text.moments.begin();
    for (Key& key : motion.keys) {
        // A look between two fixed keys waits for the next one: set at 6 with keys at 5 and 9, it
        // shows at 9.
        for (; moment != text.moments.end() && moment->frame <= key.frame; moment++) {
            for (Look look : moment->looks) {
                // "face=" leaves the part empty, as PoseBook doesn't know the rig while it reads.
                if (look.part.empty()) look.part = rig.face();
                if (skeleton.find(look.part) < 0)
                    moment->line.fail("there is no part \"" + look.part + "\" to look at");
                looks[look.part] = look;
            }
        }
        for (const auto& [part, look] : looks)
            key.looks.push_back(look);
        for (std::size_t i = 0; i < motion.trails.size(); i++) {
            const Trail& trail = motion.trails[i];
            if (key.frame >= trail.firstFrame() && key.frame <= trail.lastFrame())
                key.trails.emplace_back(i, trail.at(key.frame));
        }
    }
}

}  // namespace

const std::vector<std::string>& shownWeapons(std::string_view weaponType) {
    static const std::map<std::string, std::vector<std::string>, std::less<>> shown = {
        {"sword", {"R_Weapon"}},  {"blade", {"L_Weapon"}}, {"spear", {"R_Weapon"}},
        {"bow", {"L_Weapon"}},    {"rod", {"R_Weapon"}},   {"whip", {"L_Weapon"}},
        {"dagger", {"L_Weapon"}}, {"axe", {"R_Weapon"}},   {"knuckle", {"L_WeaponB", "R_WeaponB"}}};
    return shown.find(weaponType)->second;
}

Motion compile(const MotionText& text, const PoseBook& book, const Rig& rig, const Skeleton& skeleton,
               const std::vector<std::string>& weapons) {
    std::vector<Pose> poses = posesOverTime(text, book, rig, skeleton, weapons);
    // Frames of moments only grow, so the last one vouches for all before it.
    if (text.moments.back().frame > int(poses.size()))
        text.moments.back().line.fail("stands after the motion's last pose");

    Motion motion{.name = text.name, .loops = text.loops, .tip = book.tip(), .line = text.line};
    for (const Moment& moment : text.moments) {
        if (!moment.blows.empty()) motion.blows.emplace_back(moment.frame, moment.blows);
        if (!moment.trail.empty()) motion.trails.emplace_back(moment, book.tip(), poses, skeleton);
    }
    for (int frame : keyFrames(text, poses, motion.trails))
        motion.keys.push_back({.frame = frame, .parts = poses[frame - 1]});
    addPictures(motion, text, rig, skeleton);
    for (const Key& key : motion.keys) {
        for (std::size_t part = 0; part < key.parts.size(); part++) {
            for (int p = 0; p < int(atRest.size()); p++) {
                // One key that leaves its rest by more than this makes the property told in all
                // keys, so it can't drift in the others. A departure of 0.003 counts as rest.
                if (std::abs(key.parts[part][p] - atRest[p]) > 0.004) motion.told.insert({part, p});
            }
        }
    }
    return motion;
}

Motion placeholder(std::string name, const Skeleton& skeleton, const std::vector<std::string>& weapons) {
    Key key = {.frame = 1, .parts = Pose(skeleton.parts.size() + 1, atRest)};
    for (std::size_t i = 0; i < skeleton.parts.size(); i++) {
        const std::string& part = skeleton.parts[i].name;
        // Matches "L_WeaponB" as well as "L_Weapon", so all weapon layers are hidden except those
        // asked for by their full name.
        if (part.find("_Weapon") != std::string::npos && std::ranges::count(weapons, part) == 0)
            key.parts[i + 1][Alpha] = 0;
        if (part != "HeadB") key.looks.push_back({.part = part});
    }
    return {.name = std::move(name), .keys = {std::move(key)}, .line = {}};
}

static void addProperty(Json& values, const Properties& from, int p) {
    static constexpr const char* names[] = {"x", "y", "rotation", "xScale", "yScale", "alpha"};
    // 12.347 becomes 12.3 below XScale; from there on 0.98765 becomes 0.988, since shares need
    // finer steps.
    double steps = p < XScale ? 10 : 1000;
    values[names[p]] = shortNumber(std::round(from[p] * steps) / steps);
}

static Json recordOf(const Motion& motion, const Key& key, const Skeleton& skeleton) {
    Json parts = Json::object(), looks = Json::object(), effects = Json::object();
    for (std::size_t part = 0; part < key.parts.size(); part++) {
        std::string name = part == 0 ? "base" : skeleton.parts[part - 1].name;
        Json& values = parts[name] = Json::object();
        // A property that one key leaves out drifts to its rest: the first key names all of them, the others
        // what ever leaves it.
        for (int p = 0; p < int(atRest.size()); p++) {
            bool isTold = key.frame == 1 || motion.told.contains({part, p}) ||
                          (p == Alpha && name.find("_Weapon") != std::string::npos);
            if (isTold) addProperty(values, key.parts[part], p);
        }
    }
    for (const Look& look : key.looks) {
        // "wing:1,0,20" gives min 1, max 0 and spd 20; a look without speed has neither spd nor
        // max.
        Json& shown = looks[look.part] = {{"type", look.picture > 0 ? "parts" : ""}, {"min", look.picture}};
        if (look.speed > 0) {
            shown["spd"] = shortNumber(look.speed);
            shown["max"] = look.last;
        }
    }
    for (const auto& [trail, place] : key.trails) {
        Json& shown = effects["trail" + std::to_string(trail + 1)] = {
            {"imgno", motion.trails[trail].picture()}, {"depth", int(!motion.trails[trail].isBehind())}};
        for (int p = 0; p < int(place.size()); p++)
            addProperty(shown, place, p);
    }
    return {{"index", key.frame}, {"parts", parts}, {"img", looks}, {"effects", effects}};
}

Json recordOf(const Motion& motion, const Skeleton& skeleton) {
    Json record = {{"loop", int(motion.loops)}};
    // A motion of a single key, such as a placeholder, gets no keylist.
    if (motion.keys.size() > 1) {
        for (const Key& key : motion.keys)
            record["keylist"].push_back(key.frame);
    }
    for (const Key& key : motion.keys)
        record["keyframe"][std::to_string(key.frame)] = recordOf(motion, key, skeleton);
    for (const auto& [frame, numbers] : motion.blows)
        record["action"][std::to_string(frame)] = numbers;
    return record;
}

}  // namespace art
