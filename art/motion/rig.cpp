/*
 * Turns a stance, the values of a figure's controls, into shifts, turns and scales for the parts
 * of its skeleton. It takes two passes over the same placing code: footing() finds how far the
 * body must sink and how the shins lean, and pose() takes these as given and works out the key
 * values. y grows downwards with the ground at 0, and limbs are measured from hanging straight
 * down.
 */
#include "art/motion/rig.h"

#include <algorithm>

namespace art {

namespace {

constexpr double slip = 6;  // so far may a thigh go up under the tunic

}  // namespace

// Solves a limb of two bones by the law of cosines. `tip` is the lower bone as drawn, and the sign
// of `knee` chooses the side of the bend. The upper angle is absolute, the lower one a turn from
// the drawn direction. Bones of 30 and 40 with a goal 50 away give a cosine of 0.6: the upper bone
// stands 53 degrees off the straight way.
Bend bendTowards(Spot hip, Spot goal, double upper, Spot tip, int knee) {
    double lower = length(tip), most = (upper + lower) * 0.9995;
    Spot way = goal - hip;
    // A goal out of reach is aimed at but not touched, with the limb a trace short of straight.
    // The lower bound keeps the next line from dividing by 0.
    double distance = std::clamp(length(way), std::abs(upper - lower) + 0.01, most);
    double cosine = (upper * upper + distance * distance - lower * lower) / (2 * upper * distance);
    double angle = hangOf(way) + knee * degrees(std::acos(std::clamp(cosine, -1.0, 1.0)));
    Spot joint = hip + hanging(angle, upper), end = hip + hanging(hangOf(way), distance);
    return {angle, hangOf(end - joint) - hangOf(tip)};
}

// The way from a part's joint to that of the next one, as both are drawn.
Spot Rig::reach(int part, int next) const {
    return bones_[part].y != 0 ? bones_[part] : hinges_[next] - hinges_[part];
}

// One run of the placing, done wholly in the constructor. Without a footing it measures one and
// leaves it in found(); with one it obeys it. Rig, stance and footing are held by reference and
// must live as long.
class Rig::Stage {
public:
    Stage(const Rig& rig, const Stance& stance, const Footing* footing)
        : rig_(rig), stance_(stance), footing_(footing), placed_(rig.hinges_.size()) {
        const Properties& body = stance[rig.find("body")];
        ahead_ = body[0];
        sink_ = body[1];
        air_ = value("air");
        sway_ = value("sway");
        // A given sink comes on top of the stance's own. In the air no foot has to reach the
        // ground.
        if (footing) {
            sink_ += footing->sink;
        } else if (air_ <= 0) {
            sinkUntilFeetReach();
        }
        // A carrier must come before what it carries, since `carried` reads where it has been put.
        for (const Member& member : rig.members_)
            place(member);
    }

    const Footing& found() const { return found_; }
    std::vector<Properties> keyValues() const;

private:
    double value(std::string_view control) const { return stance_[rig_.find(control)][0]; }
    const Properties& own(int part) const { return stance_[rig_.ownControl_[part]]; }

    // Where a point of the resting figure is when it rides on a part.
    Spot carried(int carrier, Spot rest) const {
        if (carrier < 0) return rest + Spot{0, sink_};
        const Placed& by = placed_[carrier];
        Spot way = rest - rig_.hinges_[carrier];
        return by.at + turned({way.x * by.xScale, way.y * by.yScale}, by.turn);
    }

    // The part's own control comes last: it adds to turn and place, but sets scales and alpha.
    void put(int part, Spot at, double turn) {
        const Properties& extra = own(part);
        placed_[part] = {at + Spot{extra[1], extra[2]}, turn + extra[0], extra[3], extra[4], extra[5]};
    }

    void place(const Member& member);
    void placeTrunk(const Member& member);
    void placePart(const Member& member);
    void placeArm(const Member& member);
    void placeLeg(const Member& member);
    struct Shin {
        Spot knee;
        double lean;
    };
    Shin standOnToe(const Member& member, Spot hip, double lift);
    Shin standOnSole(const Member& member, Spot hip, double lift);
    void placeStilt(const Member& member);
    void sinkUntilFeetReach();

    const Rig& rig_;
    const Stance& stance_;
    const Footing* footing_;
    Footing found_;
    std::size_t leg_ = 0;
    double ahead_, sink_, air_, sway_;
    std::vector<Placed> placed_;
};

void Rig::Stage::place(const Member& member) {
    switch (member.kind) {
        case Kind::Trunk:
            return placeTrunk(member);
        case Kind::Part:
        case Kind::Hand:
            return placePart(member);
        case Kind::Arm:
            return placeArm(member);
        case Kind::Leg:
            return member.isStilt() ? placeStilt(member) : placeLeg(member);
    }
}

// Turns about `about` instead of the hinge. The turn is passed as 0 because put adds the part's
// own.
void Rig::Stage::placeTrunk(const Member& member) {
    int part = member.parts[0];
    Spot way = rig_.hinges_[part] - member.about;
    put(part, member.about + Spot{0, sink_} + turned(way, own(part)[0]), 0);
}

void Rig::Stage::placePart(const Member& member) {
    int part = member.parts[0];
    double carrierTurn = member.carrier < 0 ? 0 : placed_[member.carrier].turn;
    Spot at = carried(member.carrier, rig_.hinges_[part]);
    double turn = member.isFree ? 0 : carrierTurn;
    if (member.turnsWith >= 0) turn += member.turnShare * placed_[member.turnsWith].turn;
    // A cape never hangs in front of the back.
    turn += member.behind > 0 ? std::max(member.swing * sway_, member.behind * carrierTurn)
                              : member.swing * sway_;
    if (member.kind == Kind::Hand) {
        at = placed_[member.carrier].at + turned(rig_.reach(member.carrier, part), carrierTurn);
        // What a hand holds keeps its angle in the picture; a knuckle goes on where the forearm points.
        turn = member.isFist ? carrierTurn + 90 - rig_.drawnHang_[member.carrier] : 0;
    }
    put(part, at, turn);
    // put has added the control's angle; here it counts the other way, as in the limbs: 30 is a
    // turn of -30.
    if (member.kind == Kind::Hand && !member.isFist) placed_[part].turn = -own(part)[0];
}

void Rig::Stage::placeArm(const Member& member) {
    const Properties& angles = stance_[member.control];
    Spot at = carried(member.carrier, rig_.hinges_[member.parts[0]]);
    if (member.slide >= 0) at.x += member.slideShare * stance_[member.slide][0];
    double drawn[2] = {angles[0], angles[1]};
    if (member.draws >= 0) {
        // The hand that draws a bow stays on the line through its grip.
        const Properties& pull = stance_[rig_.find("pull")];
        const Placed& bow = placed_[member.draws];
        Spot goal = bow.at + turned({-pull[0], -3}, bow.turn);
        Spot fore = {0, length(rig_.bones_[member.parts[1]])};
        Bend bend = bendTowards(at, goal, length(rig_.bones_[member.parts[0]]), fore, -1);
        // The second value of pull blends from the stance's arm to the one that draws: at 0.25 an
        // angle of 20 with 60 as the goal becomes 30.
        double share = std::min(pull[1], 1.0);
        drawn[0] += (bend.upper - drawn[0]) * share;
        drawn[1] += (bend.lower - drawn[1]) * share;
    }
    for (std::size_t i = 0; i < member.parts.size(); i++) {
        int part = member.parts[i];
        // Fists that carry the body don't sink into the ground.
        if (member.stands && i == 1)
            at.y = std::min(at.y, rig_.hinges_[part].y * std::max(0.0, std::cos(radians(drawn[1]))));
        // Controls give the angle that is wanted, and a part turns from the one it is drawn with:
        // drawn at 15 and wanted at 40 makes -25.
        put(part, at, rig_.drawnHang_[part] - (i < 2 ? drawn[i] : angles[i]));
        if (i + 1 < member.parts.size())
            at = placed_[part].at + turned(rig_.reach(part, member.parts[i + 1]), placed_[part].turn);
    }
}

void Rig::Stage::placeLeg(const Member& member) {
    int upper = member.parts[0], lower = member.parts[1];
    Spot hip = carried(member.carrier, rig_.hinges_[upper]), thigh = rig_.reach(upper, lower);
    // The air raises the whole figure in its first key value, so the foot is lifted only by what
    // goes beyond: 10 at an air of 4 leaves 6.
    double lift = std::max(0.0, stance_[member.control][1] - air_);
    // A leg with a toe keeps this 0, so that shins and leg_ count alike in both passes.
    if (!footing_) found_.shins.push_back(0);
    Shin shin = member.hasToe() ? standOnToe(member, hip, lift) : standOnSole(member, hip, lift);
    leg_++;
    // The thigh joins hip and knee; its upper end may slip some pixels under the clothes.
    double angle = hangOf(shin.knee - hip);
    put(upper, shin.knee - hanging(angle, length(thigh)), hangOf(thigh) - angle);
    put(lower, shin.knee, -shin.lean - (member.hasToe() ? 0 : stance_[member.control][2]));
}

Rig::Stage::Shin Rig::Stage::standOnToe(const Member& member, Spot hip, double lift) {
    int upper = member.parts[0], lower = member.parts[1], toe = member.parts[2];
    const Properties& foot = stance_[member.control];
    Spot shin = rig_.reach(lower, toe);
    // The body's way ahead is added for the whole figure in keyValues; taken off here, it leaves
    // the foot on its spot while the body moves over it.
    Spot ankle = {rig_.hinges_[toe].x + foot[0] - ahead_, rig_.hinges_[toe].y - lift};
    double thigh = length(rig_.reach(upper, lower));
    double lean = bendTowards(hip, ankle, thigh, shin, member.knee).lower - member.restShin;
    put(toe, ankle, -foot[2]);
    // Reckoned back from the ankle, so the foot holds its place even when the hip is too far away.
    return {ankle - turned(shin, -lean), lean};
}

// A standing foot stays flat while it can: the shin leans a little, and further only behind the body, where
// it rolls over the ball. A lifted foot hangs freely.
Rig::Stage::Shin Rig::Stage::standOnSole(const Member& member, Spot hip, double lift) {
    int upper = member.parts[0], lower = member.parts[1];
    double thigh = length(rig_.reach(upper, lower));
    double x = rig_.hinges_[lower].x + stance_[member.control][0] - ahead_;
    auto leanOn = [&](double point, double height) {
        Spot tip = {point, member.sole};
        return bendTowards(hip, {x + point, -height}, thigh, tip, member.knee).lower - member.restShin;
    };
    // Leaning back, the foot stands on its ball, leaning ahead on its heel; `standing` chooses in
    // the same way.
    double ball = member.ball, heel = member.heel, wanted = leanOn(ball, 0);
    if (wanted > 0) wanted = leanOn(heel, 0);
    // A foot far behind the hip may roll further: at 28 behind, 20 count and allow 30 degrees
    // more.
    double back = member.rollBack + std::max(0.0, hip.x - x - 8) * 1.5;
    double flat = std::clamp(wanted, -back, member.rollAhead);
    // Up to a lift of 7 the foot passes gradually from flat to free, and its turning point from
    // ball or heel to the middle; 3.5 is halfway.
    double free = std::min(1.0, lift / 7);
    if (lift > 0) flat += (leanOn(0, lift) - flat) * free;
    ball *= 1 - free;
    heel *= 1 - free;
    // The given lean replaces the wanted one too, so the rising heel below changes nothing in the
    // second pass.
    if (footing_) flat = wanted = footing_->shins[leg_];

    // Deep knees: the heel rises until hip and knee are a thigh apart.
    auto standing = [&](double lean) {
        Spot tip = {lean < 0 ? ball : heel, member.sole};
        return Shin{Spot{x + tip.x, -lift} - turned(tip, -lean), lean};
    };
    Shin shin = standing(flat);
    for (int rise = 1; rise <= 10 && length(shin.knee - hip) < thigh - slip; rise++)
        shin = standing(flat + (wanted - flat) * rise / 10);
    // Below 0 there is no limit. A limit of 0 holds for a lifted leg too, while a greater one
    // widens by up to 180 degrees as the foot comes free.
    if (member.mostLean >= 0) {
        double most = member.mostLean + (member.mostLean > 0 ? free * 180 : 0);
        shin.lean = std::clamp(shin.lean, -most, most);
        shin.knee = Spot{x, -lift} - turned({0, member.sole}, -shin.lean);
    }
    if (!footing_) found_.shins[leg_] = shin.lean;
    return shin;
}

// A leg of one piece leans on its tip, and its upper end slips under the body. Lifted, it may not come out
// there.
void Rig::Stage::placeStilt(const Member& member) {
    int part = member.parts[0];
    const Properties& foot = stance_[member.control];
    double lift = std::max(0.0, foot[1] - air_), free = std::min(1.0, lift / 8);
    Spot hip = carried(member.carrier, rig_.hinges_[part]), drawn = member.about - rig_.hinges_[part];
    Spot tip = member.about + Spot{foot[0] - ahead_, -lift};
    double most = member.mostLean < 0 ? 180 : member.mostLean + free * 180;
    // The remainder takes the short way round: 350 becomes -10.
    double turn = std::clamp(std::remainder(hangOf(drawn) - hangOf(tip - hip), 360), -most, most);
    Spot slip = tip - turned(drawn, turn) - hip;
    // How far the upper end may slip: 224 on the ground, 24 from a lift of 8 on. There a slip of
    // 48 is halved, and the tip misses its spot instead.
    double hidden = 24 + 200 * (1 - free);
    put(part, hip + slip * std::min(1.0, hidden / std::max(1.0, length(slip))), turn - foot[2]);
}

// Lowers the body in steps of 0.25 until the jointed legs reach, or by 22 at most; if 5.1 is
// needed, it stops at 5.25. Trunks are placed anew at each step because hips may ride on them.
// found_ notes just what is added to the stance's own sink.
void Rig::Stage::sinkUntilFeetReach() {
    auto isOutOfReach = [&](const Member& member) {
        if (member.kind != Kind::Leg || member.isStilt()) return false;
        int upper = member.parts[0], lower = member.parts[1];
        int end = member.parts.back();
        const Properties& foot = stance_[member.control];
        Spot hip = carried(member.carrier, rig_.hinges_[upper]);
        double x = rig_.hinges_[end].x + foot[0] - ahead_;
        double below = member.hasToe() ? rig_.hinges_[end].y : 0;
        double shin = member.hasToe() ? length(rig_.reach(lower, end)) : member.sole;
        Spot way = {x - hip.x + (x < hip.x ? member.ball : 0), below - hip.y - foot[1]};
        return length(way) > length(rig_.reach(upper, lower)) + shin + 1;
    };
    for (; found_.sink < 22; found_.sink += 0.25, sink_ += 0.25) {
        for (const Member& member : rig_.members_) {
            if (member.kind == Kind::Trunk) placeTrunk(member);
        }
        if (std::ranges::none_of(rig_.members_, isOutOfReach)) return;
    }
}

// First the whole figure, then the parts in the skeleton's order, each as its difference from rest
// in its parent's axes.
std::vector<Properties> Rig::Stage::keyValues() const {
    const Properties& size = stance_[rig_.find("size")];
    std::vector<Properties> values = {
        {ahead_ + value("home"), -air_, value("spin"), size[0], size[1], value("fade")}};
    for (std::size_t i = 0; i < placed_.size(); i++) {
        const BodyPart& part = rig_.skeleton_.parts[i];
        const Placed& placed = placed_[i];
        // From the point that the part turns about to its joint.
        auto jointOf = [&](int of) {
            const Placed& p = placed_[of];
            Spot way = rig_.skeleton_.parts[of].joint - rig_.hinges_[of];
            return p.at + turned({way.x * p.xScale, way.y * p.yScale}, p.turn);
        };
        Spot at = jointOf(int(i)), rest = part.joint;
        double turn = placed.turn;
        if (part.parent >= 0) {
            const Placed& parent = placed_[part.parent];
            // Undoes the parent in the opposite order to `carried`: first the turn, then the
            // scale.
            at = turned(at - jointOf(part.parent), -parent.turn);
            at = {at.x / parent.xScale, at.y / parent.yScale};
            rest = rest - rig_.skeleton_.parts[part.parent].joint;
            turn -= parent.turn;
        }
        values.push_back({at.x - rest.x, at.y - rest.y, turn, placed.xScale, placed.yScale, placed.alpha});
    }
    return values;
}

Stance Rig::rest() const {
    Stance stance;
    for (const Control& control : controls_)
        stance.push_back(control.rest);
    return stance;
}

Footing Rig::footing(const Stance& stance) const { return Stage(*this, stance, nullptr).found(); }

// The footing needs a shin for each jointed leg, in the order of the members.
std::vector<Properties> Rig::pose(const Stance& stance, const Footing& footing) const {
    return Stage(*this, stance, &footing).keyValues();
}

}  // namespace art
