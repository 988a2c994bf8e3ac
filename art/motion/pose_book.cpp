/*
 * Reads poses, motions, bends and the tip from lines of words and works out the stance for a
 * moment. read sorts the opening lines by their first word and hands indented ones to readMoment,
 * which adds to the motion read last. Names of controls are checked only later, in set, when a rig
 * is at hand. stance starts from the rig's rest, lays the pose and what it is like over it and
 * then the moment's own changes; bends stay apart until bend is called.
 */
#include "art/motion/pose_book.h"

#include <algorithm>

namespace art {

namespace {

Change changeIn(const Line& line, const std::string& word) {
    auto [name, value] = setting(word);
    if (value.empty()) line.fail("\"" + word + "\" sets nothing");
    // "lean+=4" splits at "=" into "lean+" and "4"; the sign is then cut off and kept as the way
    // to change.
    const char how = name.ends_with('+') || name.ends_with('*') ? name.back() : '=';
    if (how != '=') name.remove_suffix(1);
    return {std::string(name), how, line.toNumbers(value)};
}

std::vector<Change> changesIn(const Line& line, std::size_t first) {
    std::vector<Change> changes;
    for (std::size_t i = first; i < line.words.size(); i++)
        changes.push_back(changeIn(line, line.words[i]));
    return changes;
}

void set(Stance& stance, const Line& line, const std::vector<Change>& changes, const Rig& rig) {
    for (const Change& change : changes) {
        int found = rig.find(change.control);
        if (found < 0) line.fail("this figure has no \"" + change.control + "\"");
        const Control& control = rig.controls()[found];
        if (change.values.size() > control.numbers)
            line.fail("\"" + change.control + "\" takes " + std::to_string(control.numbers) +
                      " numbers at most");
        // "=" starts from rest, so numbers left out don't keep earlier values. At {3, 4} with a
        // rest of {0, 0}, "=5" gives {5, 0}, "+=5" gives {8, 4} and "*=2" gives {6, 4}.
        if (change.how == '=') stance[found] = control.rest;
        for (std::size_t i = 0; i < change.values.size(); i++) {
            double& value = stance[found][i];
            value = change.how == '+'   ? value + change.values[i]
                    : change.how == '*' ? value * change.values[i]
                                        : change.values[i];
        }
    }
}

// "head:2", or "wing:1,0,20" for a wing that flutters between its pictures.
Look lookIn(const Line& line, std::string_view value) {
    std::size_t colon = value.find(':');
    if (colon == std::string_view::npos) line.fail("which picture? \"look=PART:1\"");
    std::vector<double> numbers = line.toNumbers(value.substr(colon + 1));
    Look look{std::string(value.substr(0, colon)), int(numbers[0])};
    if (numbers.size() == 3) {
        look.last = int(numbers[1]);
        look.speed = int(numbers[2]);
    }
    return look;
}

}  // namespace

void PoseBook::read(const std::vector<Line>& lines, bool isShared) {
    // Starts afresh with each call, so moments at the top of one text can't slip into the last
    // motion of another.
    bool isInMotion = false;
    for (const Line& line : lines) {
        const std::string& word = line.words[0];
        if (line.isIndented) {
            if (!isInMotion) line.fail("stands below no motion");
            readMoment(line);
            continue;
        }
        isInMotion = word == "motion";
        if (isInMotion) {
            readMotion(line, isShared);
        } else if (word == "bend") {
            bends_.emplace_back(line, changesIn(line, 1));
            for (Change& change : bends_.back().second) {
                // A bend adds to whatever stance it meets, so "lean=4" means 4 more; "*" still
                // multiplies.
                if (change.how == '=') change.how = '+';
            }
        } else if (word == "tip") {
            tip_ = {line.word(1), {line.number(2), line.number(3)}};
        } else if (word == "pose") {
            bool isLike = line.words.size() > 2 && line.words[2] == "like";
            // Poses of the same name pile up rather than replace each other: setPose looks from
            // the back, and a later one may still build on an earlier.
            poses_.push_back(
                {line, line.word(1), isLike ? line.word(3) : "", changesIn(line, isLike ? 4 : 2)});
        } else {
            line.fail("expected \"pose\", \"motion\", \"bend\" or \"tip\"");
        }
    }
}

void PoseBook::readMotion(const Line& line, bool isShared) {
    MotionText motion{.line = line, .name = line.word(1), .isShared = isShared};
    for (std::size_t i = 2; i < line.words.size(); i++) {
        const auto [name, value] = setting(line.words[i]);
        if (name == "loop") {
            motion.loops = true;
        } else if (name == "plain") {
            motion.isPlain = true;
        } else if (name == "late") {
            motion.late = line.toNumber(value);
        } else if (name == "wind") {
            motion.wind = line.toNumber(value);
        } else if (name == "keys") {
            for (double key : line.toNumbers(value))
                motion.keys.push_back(int(key));
        } else if (name == "gait") {
            std::vector<double> gait = line.toNumbers(value);
            if (gait.size() != 6)
                line.fail("a gait has six numbers: stands, front, back, lift, reach, start");
            motion.gait = {gait[0], gait[1], gait[2], gait[3], gait[4], gait[5]};
        } else {
            line.fail("a motion has no \"" + std::string(name) + "\"");
        }
    }
    // A motion read later replaces the earlier one of its name with all its moments.
    std::erase_if(motions_, [&](const MotionText& earlier) { return earlier.name == motion.name; });
    motions_.push_back(std::move(motion));
}

void PoseBook::readMoment(const Line& line) {
    Moment moment{.line = line, .frame = int(line.number(0)), .pose = line.word(1)};
    std::vector<Moment>& moments = motions_.back().moments;
    // weaponAlphas and addPictures walk the moments once from front to back and rely on this
    // order; equal frames fail too.
    if (!moments.empty() && moment.frame <= moments.back().frame) line.fail("frames must grow");
    for (std::size_t i = 2; i < line.words.size(); i++) {
        const auto [name, value] = setting(line.words[i]);
        // A word without a value names the arrival. fail doesn't return, so the Soft after the
        // comma only gives the expression its type.
        if (value.empty()) {
            moment.arrival = name == "soft"   ? Arrival::Soft
                             : name == "pass" ? Arrival::Pass
                             : name == "hard" ? Arrival::Hard
                             : name == "go"
                                 ? Arrival::Go
                                 : (line.fail("no way to arrive is called " + line.words[i]), Arrival::Soft);
        } else if (name == "does") {
            for (double blow : line.toNumbers(value))
                moment.blows.push_back(int(blow));
        } else if (name == "trail") {
            moment.trail = value;
        } else if (name == "face") {
            moment.looks.push_back({"", int(line.toNumber(value))});
        } else if (name == "look") {
            moment.looks.push_back(lookIn(line, value));
        } else if (name == "show" || name == "hide") {
            moment.alphas.emplace_back(value, name == "show" ? 1 : 0);
        } else {
            // Any other name is taken for a control; a misspelt one fails only in set, once a rig
            // is known.
            moment.changes.push_back(changeIn(line, line.words[i]));
        }
    }
    moments.push_back(std::move(moment));
}

void PoseBook::setPose(Stance& stance, const Line& line, const std::string& name, std::size_t before,
                       const Rig& rig, int depth) const {
    // Ends circles such as a like b and b like a, and with them chains deeper than 20.
    if (depth > 20) line.fail("poses that are like each other have no end");
    auto end = poses_.begin() + std::ptrdiff_t(before);
    // Backwards from just before "before": the latest pose of that name wins.
    auto found = std::find_if(std::make_reverse_iterator(end), poses_.rend(),
                              [&](const Pose& pose) { return pose.name == name; });
    if (found == poses_.rend()) line.fail("there is no pose " + name);
    // A pose like an earlier one of its own name adds to that one.
    std::size_t place = std::size_t(poses_.rend() - found) - 1;
    // The base goes in first, then this pose's own changes over it. For a like of its own name the
    // search ends before this entry, at index 3 if found there, or the pose would find itself
    // again and again.
    if (!found->like.empty())
        setPose(stance, found->line, found->like, found->like == name ? place : before, rig, depth + 1);
    set(stance, found->line, found->changes, rig);
}

Stance PoseBook::stance(const Moment& moment, const Rig& rig) const {
    Stance stance = rig.rest();
    setPose(stance, moment.line, moment.pose, poses_.size(), rig);
    set(stance, moment.line, moment.changes, rig);
    return stance;
}

// Runs the bends in the order they were read over a finished stance, through the same set as
// poses.
void PoseBook::bend(Stance& stance, const Rig& rig) const {
    for (const auto& [line, changes] : bends_)
        set(stance, line, changes, rig);
}

}  // namespace art
