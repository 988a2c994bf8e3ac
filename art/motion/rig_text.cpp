// How a rig is read from its description.
#include "art/motion/rig.h"

#include <algorithm>

namespace art {

namespace {

// "01_tail" is "tail" in poses.
std::string shortName(const std::string& part) {
    // "01_" alone stays whole, since more than three characters are asked for, so no name is cut
    // down to nothing.
    const bool isNumbered =
        part.size() > 3 && std::isdigit(part[0]) && std::isdigit(part[1]) && part[2] == '_';
    return isNumbered ? part.substr(3) : part;
}

// "Torso:.35": a name and a share.
std::pair<std::string_view, double> shareIn(const Line& line, std::string_view value) {
    // The first colon splits. The name handed back is a view into the caller's text and must not
    // outlive it.
    std::size_t colon = value.find(':');
    if (colon == std::string_view::npos)
        line.fail("\"" + std::string(value) + "\" needs a share, \"name:0.5\"");
    return {value.substr(0, colon), line.toNumber(value.substr(colon + 1))};
}

}  // namespace

// Sizes the lists that are indexed by part before any line is read, since readSetting and
// readMember use them at once. The lines then work in order: "hinges" and "bone" must stand above
// the hands and legs they concern, because readMember takes hinges_ and bones_ as they are at that
// moment.
Rig::Rig(const Skeleton& skeleton) : skeleton_(skeleton) {
    for (const BodyPart& part : skeleton.parts)
        hinges_.push_back(part.joint);
    ownControl_.assign(skeleton.parts.size(), -1);
    bones_.resize(skeleton.parts.size());
    drawnHang_.resize(skeleton.parts.size());
    // These seven belong to the whole figure and take places 0 to 6, so the controls of parts and
    // limbs start at 7.
    addControl({.name = "body", .numbers = 2});
    addControl({.name = "air"});
    addControl({.name = "home"});
    addControl({.name = "spin"});
    addControl({.name = "fade", .rest = {1}});
    addControl({.name = "size", .numbers = 2, .rest = {1, 1}});
    addControl({.name = "sway"});
    for (const Line& line : *skeleton.rig) {
        if (!readSetting(line)) readMember(line);
    }
    // -1 still marks a part that no line has claimed.
    for (std::size_t part = 0; part < ownControl_.size(); part++) {
        if (ownControl_[part] < 0)
            skeleton.rig->front().fail("the rig does not move " + skeleton.parts[part].name);
    }
}

// Hands back a place, not a reference, because readOption may add controls while it works on one,
// and the list can then move in memory.
int Rig::addControl(Control control) {
    controls_.push_back(std::move(control));
    return int(controls_.size()) - 1;
}

int Rig::find(std::string_view control) const {
    auto found = std::ranges::find(controls_, control, &Control::name);
    return found == controls_.end() ? -1 : int(found - controls_.begin());
}

// An unknown name fails at its line, so callers use the result as an index without a test.
int Rig::partIn(const Line& line, std::string_view name) const {
    int part = skeleton_.find(name);
    if (part < 0) line.fail("the skeleton has no part " + std::string(name));
    return part;
}

// What holds for the whole figure or for one part, and moves nothing.
bool Rig::readSetting(const Line& line) {
    const std::string& word = line.word(0);
    if (word == "hinges") {  // drawn round the middle of their pictures, wherever the joints lie
        // Replaces the hinges of all parts, even one that a hand further up has shifted. A joint
        // at (10, -80) with its picture at (0, 5) gives (10, -75).
        for (std::size_t i = 0; i < hinges_.size(); i++)
            hinges_[i] = skeleton_.parts[i].joint + skeleton_.parts[i].picture;
    } else if (word == "face") {
        face_ = skeleton_.parts[partIn(line, line.word(1))].name;
    } else if (word == "holds") {
        holds_.push_back(skeleton_.parts[partIn(line, line.word(1))].name);
    } else if (word == "bone") {
        // The words are part, length and angle. The length counts in the picture's own size: 40 at
        // a scale of 0.5 is 20 in the body. A y other than 0 in bones_ later tells readMember and
        // stand that the limb is drawn hanging.
        int part = partIn(line, line.word(1));
        drawnHang_[part] = line.number(3);
        bones_[part] = hanging(line.number(3), line.number(2) * skeleton_.parts[part].pictureScale);
    } else {
        return false;
    }
    return true;
}

// "part Head as=head on=Torso", "leg near Thigh Foot": what moves, its parts, and how.
void Rig::readMember(const Line& line) {
    static const std::map<std::string_view, Kind> kinds = {{"trunk", Kind::Trunk},
                                                           {"part", Kind::Part},
                                                           {"hand", Kind::Hand},
                                                           {"arm", Kind::Arm},
                                                           {"leg", Kind::Leg}};
    auto kind = kinds.find(line.word(0));
    if (kind == kinds.end()) line.fail("a rig has no \"" + line.word(0) + "\"");
    Member member{.kind = kind->second, .parts = {}};
    bool isLimb = member.kind == Kind::Arm || member.kind == Kind::Leg;

    // Word 1 of a limb is the name of its control, so its parts start one word later.
    std::size_t next = isLimb ? 2 : 1;
    // The first word that names no part begins the options. A misspelt second part therefore ends
    // up in readOption, which refuses it.
    for (; next < line.words.size() && skeleton_.find(line.words[next]) >= 0; next++)
        member.parts.push_back(skeleton_.find(line.words[next]));
    if (member.parts.empty()) line.fail("which part?");
    for (int part : member.parts) {
        if (ownControl_[part] >= 0) line.fail(skeleton_.parts[part].name + " is moved already");
        ownControl_[part] = addControl(
            {.name = shortName(skeleton_.parts[part].name), .numbers = 6, .rest = {0, 0, 0, 1, 1, 1}});
    }
    int own = ownControl_[member.parts[0]];
    if (isLimb) {
        bool isLeg = member.kind == Kind::Leg;
        member.control =
            addControl({.name = line.word(1), .numbers = isLeg ? 3 : member.parts.size(), .isFoot = isLeg});
        // The ground lies at y 0 and y grows downwards, so a foot whose hinge is at -12 has its
        // sole 12 below. This is set before the options are read, so that "sole=" can replace it.
        if (isLeg && member.parts.size() == 2) member.sole = -hinges_[member.parts[1]].y;
    } else if (member.kind == Kind::Hand) {
        hands_.push_back(member.parts[0]);
    } else if (member.kind == Kind::Trunk) {
        const BodyPart& part = skeleton_.parts[member.parts[0]];
        member.about = part.joint + part.picture;
        if (trunk_ < 0) trunk_ = own;
    }
    // Options such as "as=" and "late=" go to the control of the whole limb, or else to that of
    // the part.
    for (; next < line.words.size(); next++)
        readOption(line, line.words[next], member, isLimb ? member.control : own);
    // "on=" may stand anywhere among the options, so this waits until all are read. The lines
    // below use the carrier as an index.
    if (member.kind == Kind::Hand && member.carrier < 0) line.fail("a hand needs \"on=\", the part it ends");
    // A forearm is drawn so that its hand lies on the joint of what it holds.
    if (member.kind == Kind::Hand && !member.isFist && bones_[member.carrier].y != 0)
        hinges_[member.carrier] = hinges_[member.parts[0]] - bones_[member.carrier];
    // Needs the options and hinges in their final state, and must come before the member is moved
    // into the list. A leg in one piece has no lower part to work with.
    if (member.kind == Kind::Leg && !member.isStilt()) stand(member);
    members_.push_back(std::move(member));
}

void Rig::readOption(const Line& line, std::string_view word, Member& member, int control) {
    static const std::map<std::string_view, bool Member::*> signs = {
        {"free", &Member::isFree}, {"fist", &Member::isFist}, {"stands", &Member::stands}};
    static const std::map<std::string_view, double Member::*> numbers = {
        {"swing", &Member::swing}, {"behind", &Member::behind}, {"flat", &Member::mostLean},
        {"ball", &Member::ball},   {"heel", &Member::heel},     {"sole", &Member::sole}};
    static const std::map<std::string_view, double Control::*> timing = {
        {"late", &Control::late}, {"step", &Control::step}, {"under", &Control::under}};

    const auto [name, value] = setting(word);
    if (const auto sign = signs.find(name); sign != signs.end()) {
        member.*sign->second = true;
    } else if (const auto number = numbers.find(name); number != numbers.end()) {
        // A bare word counts as 0, which matters for "flat": it turns mostLean from -1, no limit
        // of its own, into a limit of 0.
        member.*number->second = value.empty() ? 0 : line.toNumber(value);
    } else if (const auto time = timing.find(name); time != timing.end()) {
        controls_[control].*time->second = line.toNumber(value);
    } else if (name == "as") {
        controls_[control].name = value;
    } else if (name == "on") {
        member.carrier = partIn(line, value);
    } else if (name == "with") {
        // A part that turns with another by a share also counts as free, without the word "free".
        const auto [part, share] = shareIn(line, value);
        member.turnsWith = partIn(line, part);
        member.turnShare = share;
        member.isFree = true;
    } else if (name == "slide") {
        const auto [slider, share] = shareIn(line, value);
        // A control that exists already is shared, so several members can slide by the same one.
        member.slide = find(slider) >= 0 ? find(slider) : addControl({.name = std::string(slider)});
        member.slideShare = share;
    } else if (name == "draws") {
        member.draws = partIn(line, value);
        addControl({.name = "pull", .numbers = 2});
    } else if (name == "about") {
        std::vector<double> spot = line.toNumbers(value);
        if (spot.size() != 2) line.fail("\"about\" is a place: x,y");
        member.about = {spot[0], spot[1]};
    } else if (name == "roll") {
        std::vector<double> roll = line.toNumbers(value);
        // One number serves both ways: "roll=20" is 20 back and 20 ahead, "roll=20,30" is 20 back
        // and 30 ahead.
        member.rollBack = roll.front();
        member.rollAhead = roll.back();
    } else if (name == "knee") {
        member.knee = value == "back" ? -1 : 1;
    } else {
        line.fail("a rig has no \"" + std::string(name) + "\"");
    }
}

// A leg that is drawn straight or bent stands so when nothing asks for more.
void Rig::stand(Member& leg) {
    int upper = leg.parts[0], lower = leg.parts[1], foot = leg.parts.back();
    // With a toe, the shin runs from knee to ankle. In a leg of two parts the foot and the lower
    // part are the same, and the shin goes straight down to the sole.
    Spot shin = leg.hasToe() ? hinges_[foot] - hinges_[lower] : Spot{0, leg.sole};
    bool isHanging = bones_[upper].y != 0;
    if (!isHanging) {
        // Solves the leg for the place where its tip is drawn, which gives the lean that the shin
        // has at rest. Hanging legs keep 0.
        double thigh = length(reach(upper, lower));
        leg.restShin = bendTowards(hinges_[upper], hinges_[lower] + shin, thigh, shin, leg.knee).lower;
    }
    // Counts from the joint, not from the hinge. With a toe, a joint at y -14 and a hinge at -10
    // give 4 + 10 = 14, which is the ground again. Heel and ball then differ from it in x alone.
    const Spot ground =
        hinges_[foot] - skeleton_.parts[foot].joint + Spot{0, leg.hasToe() ? -hinges_[foot].y : leg.sole};
    soles_.push_back({foot, ground + Spot{leg.heel, 0}, ground + Spot{leg.ball, 0}});
}

}  // namespace art
