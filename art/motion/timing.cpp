/*
 * Turns the poses of a motion into one stance for each frame. stancesOverTime gathers the poses
 * and runs a Curve through the numbers of each control; later steps rewrite parts of that result
 * in place. Their order matters: followLate shifts whole controls first, placeFeet then sets place
 * and lift of the feet over what the curves gave, and swing comes last because it reads the
 * shoulders as the others left them. Frame 1 stands at index 0, and in a loop the last frame is
 * taken to repeat the first.
 */
#include "art/motion/timing.h"

#include <algorithm>

namespace art {

namespace {

// The clamp lets callers pass times outside 0 to 1, as stepped does. The way starts and ends at
// rest: a quarter of the time covers 0.156 of it.
double eased(double t) {
    t = std::clamp(t, 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

// One number of one control, from pose to pose.
class Curve {
public:
    // Frames and arrivals are kept by reference, so both must outlive the curve. Frames must rise
    // from pose to pose, because slopes divide by the gap between them.
    Curve(const std::vector<int>& frames, std::vector<double> values, const std::vector<Arrival>& arrivals,
          bool loops)
        : frames_(frames), values_(std::move(values)), arrivals_(arrivals), loops_(loops) {}

    // A cubic Hermite piece between the poses on either side of the frame. The frame must not lie
    // before the first pose, or `from` would wrap below zero. From the last pose on, the last
    // value holds, so a motion of one pose needs no slope.
    double at(int frame) const {
        auto next = std::upper_bound(frames_.begin(), frames_.end(), frame);
        if (next == frames_.end()) return values_.back();
        std::size_t to = std::size_t(next - frames_.begin()), from = to - 1;
        double span = frames_[to] - frames_[from], t = (frame - frames_[from]) / span;
        double leaving = speed(from, from, false), arriving = speed(to, from, true);
        double t2 = t * t, t3 = t2 * t;
        // Speeds are per frame but the cubic wants them per piece, hence the factor span.
        return (2 * t3 - 3 * t2 + 1) * values_[from] + (t3 - 2 * t2 + t) * span * leaving +
               (3 * t2 - 2 * t3) * values_[to] + (t3 - t2) * span * arriving;
    }

private:
    double slope(std::size_t piece) const {
        return (values_[piece + 1] - values_[piece]) / (frames_[piece + 1] - frames_[piece]);
    }

    // Speed at a pose, seen from one of its two sides. Hard comes in faster than the piece's mean
    // speed and leaves from rest, Go does the reverse, and Soft rests on both sides. With 10 units
    // over 5 frames, Hard arrives at 3.4 a frame.
    double speed(std::size_t pose, std::size_t piece, bool isArriving) const {
        switch (arrivals_[pose]) {
            case Arrival::Pass:
                return passing(pose);
            case Arrival::Hard:
                return isArriving ? slope(piece) * 1.7 : 0;
            case Arrival::Go:
                return isArriving ? 0 : slope(piece) * 1.4;
            case Arrival::Soft:
                break;
        }
        return 0;
    }

    // Through a pose without overshooting it; where the direction turns, it stands for a moment.
    double passing(std::size_t pose) const {
        std::size_t last = frames_.size() - 1;
        bool isSeam = pose == 0 || pose == last;
        if (isSeam && !loops_) return 0;
        // At the seam of a loop the last piece meets the first, so first and last pose get the
        // same passing speed and the loop runs on without a jerk.
        std::size_t before = isSeam ? last - 1 : pose - 1, after = isSeam ? 0 : pose;
        double a = slope(before), b = slope(after);
        if (a * b <= 0) return 0;
        double spanA = frames_[before + 1] - frames_[before], spanB = frames_[after + 1] - frames_[after];
        // The shorter piece weighs more in the mean. Slopes of 1 over 12 frames and 10 over 4 give
        // 7.75, which this limit cuts to 3; a steeper speed could carry the cubic past the pose.
        double most = 3 * std::min(std::abs(a), std::abs(b));
        return std::clamp((a * spanB + b * spanA) / (spanA + spanB), -most, most);
    }

    const std::vector<int>& frames_;
    std::vector<double> values_;
    const std::vector<Arrival>& arrivals_;
    bool loops_;
};

// A foot stands, or it lifts, travels and lands; never both. {place, lift}
std::pair<double, double> stepped(const Properties& from, const Properties& to, double t) {
    double way = to[0] - from[0];
    bool stood = from[1] == 0, willStand = to[1] == 0;
    if (stood && willStand) {
        if (std::abs(way) < 1.5) return {from[0] + way * eased(t), 0};
        // Stretched beyond 0 to 1 and clamped in eased, so the foot stays down for about the first
        // and last twentieth of the time.
        double share = eased(t * 1.1 - 0.05);
        // A way of 20 lifts the foot by 6 at its middle; from 35 on the lift stays at 9. The root
        // makes it leave and meet the ground steeply.
        const double lift =
            std::min(9.0, 2 + std::abs(way) * 0.2) * std::pow(std::sin(std::numbers::pi * share), 0.5);
        return {from[0] + way * share, share > 0 && share < 1 ? lift : 0};
    }
    // A rising foot has 7/8 of its height at half time, and a landing one still has 7/8 left, so
    // it comes down late.
    if (stood) return {from[0] + way * eased(t), to[1] * (1 - std::pow(1 - t, 3))};
    if (willStand) return {from[0] + way * (1 - (1 - t) * (1 - t)), from[1] * (1 - t * t * t)};
    return {from[0] + way * t, from[1] + (to[1] - from[1]) * t};
}

// A foot of a run at a moment of its round, 0 to 1. On the ground it moves back evenly; in the air it first
// trails and kicks up, then reaches ahead.
std::pair<double, double> running(const Gait& gait, double moment) {
    // Puts moment 0 in the middle of the stand: with stands at 0.4 it becomes 0.2, halfway from
    // front to back. The floor then wraps it into one round.
    moment += gait.stands / 2;
    moment -= std::floor(moment);
    if (moment < gait.stands) return {gait.front + (gait.back - gait.front) * moment / gait.stands, 0};
    double air = (moment - gait.stands) / (1 - gait.stands), pi = std::numbers::pi;
    double reach = air < 0.5 ? -std::sin(pi * air / 0.5) : std::sin(pi * (air - 0.5) / 0.5);
    double kick = air < 0.6 ? 0.35 * std::sin(pi * air / 0.6) : 0;
    return {gait.back + (gait.front - gait.back) * eased(air) + reach * gait.reach,
            gait.lift * (std::sin(pi * std::pow(air, 0.7)) + kick)};
}

void placeFeet(std::vector<Stance>& frames, const MotionText& motion, const std::vector<Moment>& poses,
               const std::vector<Stance>& stances, const Rig& rig) {
    int last = int(frames.size());
    for (std::size_t foot = 0; foot < rig.controls().size(); foot++) {
        const Control& control = rig.controls()[foot];
        if (!control.isFoot) continue;
        for (int frame = 1; frame <= last; frame++) {
            Properties& value = frames[frame - 1][foot];
            if (motion.gait) {
                // The last frame lies one full round after frame 1 and so repeats it. This needs
                // at least two frames, which the caller checks.
                double moment = double(frame - 1) / (last - 1) + control.step + motion.gait->start;
                std::tie(value[0], value[1]) = running(*motion.gait, moment);
                value[0] += control.under;
                continue;
            }
            const auto next =
                std::ranges::find_if(poses, [&](const Moment& pose) { return pose.frame > frame; });
            // On the frame of the last pose no later one exists, and the foot keeps the curve's
            // value, which is that of the pose.
            if (next == poses.begin() || next == poses.end()) continue;
            std::size_t to = std::size_t(next - poses.begin()), from = to - 1;
            double t = double(frame - poses[from].frame) / (poses[to].frame - poses[from].frame);
            std::tie(value[0], value[1]) = stepped(stances[from][foot], stances[to][foot], t);
        }
    }
}

// In loops, head, arms and what they hold follow the body by some frames.
void followLate(std::vector<Stance>& frames, const MotionText& motion, const Rig& rig) {
    int round = int(frames.size()) - 1;
    for (std::size_t i = 0; i < rig.controls().size(); i++) {
        int late = int(std::lround(motion.late * rig.controls()[i].late));
        if (late == 0) continue;
        // The old values are copied first, since frames written earlier in the loop are read again
        // later.
        std::vector<Properties> earlier;
        for (const Stance& frame : frames)
            earlier.push_back(frame[i]);
        // With 13 frames the round is 12; 3 frames late, both index 0 and index 12 read index 9,
        // so the loop stays closed.
        for (int frame = 0; frame <= round; frame++)
            frames[frame][i] = earlier[(frame - late % round + round) % round];
    }
}

// Cloth and tails: a damped pendulum that the shoulders pull.
void swing(std::vector<Stance>& frames, const MotionText& motion, const Rig& rig) {
    int last = int(frames.size()), body = rig.find("body"), air = rig.find("air"), sway = rig.find("sway");
    auto shoulders = [&](const Stance& stance) {
        double lean = rig.trunk() < 0 ? 0 : stance[rig.trunk()][0];
        return Spot{stance[body][0] + 0.55 * lean, stance[body][1] - stance[air][0]};
    };
    std::vector<double> angles(frames.size());
    double angle = 0, speed = 0;
    // A loop carries angle and speed into the next round, so the start from rest dies away; only
    // the angles of the fourth round remain.
    for (int round = 0; round < (motion.loops ? 4 : 1); round++) {
        for (int frame = 0; frame < last; frame++) {
            Spot pull = frame == 0 ? Spot{} : shoulders(frames[frame]) - shoulders(frames[frame - 1]);
            double drive = motion.wind + 2.6 * pull.x - 1.2 * pull.y;
            for (int half = 0; half < 2; half++) {
                // The angle is drawn towards drive and damped on its way: with still shoulders and
                // a wind of 10 it settles at 10.
                speed += 0.5 * (0.16 * (drive - angle) - 0.55 * speed);
                angle += 0.5 * speed;
            }
            angles[frame] = angle = std::clamp(angle, -5.0, 58.0);
        }
    }
    // What still parts the end of a loop from its start is taken off evenly over the frames, so
    // that both meet.
    double gap = angles.back() - angles.front();
    for (int frame = 0; frame < last; frame++) {
        if (motion.loops) {
            angles[frame] -= gap * frame / std::max(1, last - 1);
        } else if (last > 8) {  // it hangs when the next motion begins
            // Of 20 frames, index 13 keeps its full angle, 16 half and 19 none.
            angles[frame] *= std::min(1.0, (last - 1 - frame) / 6.0);
        }
        frames[frame][sway][0] += angles[frame];
    }
}

}  // namespace

// Each pass mixes a value with a quarter of each neighbour: 0, 4, 0 becomes 1, 2, 1 in a row that
// doesn't loop. In a loop, indices wrap by size less one, which skips the repeated value and keeps
// both ends equal.
void smooth(std::vector<double>& values, bool loops, int times) {
    int last = int(values.size()) - 1;
    for (; last > 0 && times > 0; --times) {
        std::vector<double> old = values;
        auto at = [&](int i) { return loops ? old[(i + last) % last] : old[std::clamp(i, 0, last)]; };
        for (int i = 0; i <= last; i++)
            values[i] = at(i - 1) * 0.25 + old[i] * 0.5 + at(i + 1) * 0.25;
    }
}

std::vector<Stance> stancesOverTime(const MotionText& motion, const PoseBook& book, const Rig& rig) {
    std::vector<Moment> poses;
    std::ranges::copy_if(motion.moments, std::back_inserter(poses),
                         [](const Moment& moment) { return moment.pose != "-"; });
    // Curve and placeFeet look for a pose at or before each frame, so the first must stand at
    // frame 1.
    if (poses.empty() || poses.front().frame != 1) motion.line.fail(motion.name + " has no pose at frame 1");

    std::vector<Stance> stances;
    std::vector<int> frames;
    std::vector<Arrival> arrivals;
    for (const Moment& moment : poses) {
        Stance stance = book.stance(moment, rig);
        if (!motion.isPlain) book.bend(stance, rig);
        stances.push_back(std::move(stance));
        frames.push_back(moment.frame);
        arrivals.push_back(moment.arrival);
    }

    // The last pose sets the length. Numbers that a control doesn't use keep their rest values.
    std::vector<Stance> all(std::size_t(frames.back()), rig.rest());
    for (std::size_t i = 0; i < rig.controls().size(); i++) {
        for (std::size_t number = 0; number < rig.controls()[i].numbers; number++) {
            std::vector<double> values;
            for (const Stance& stance : stances)
                values.push_back(stance[i][number]);
            const Curve curve(frames, std::move(values), arrivals, motion.loops);
            for (int frame = 1; frame <= frames.back(); frame++)
                all[frame - 1][i][number] = curve.at(frame);
        }
    }
    if (motion.loops && motion.late != 0) followLate(all, motion, rig);
    if (all.size() > 1) {
        placeFeet(all, motion, poses, stances, rig);
        swing(all, motion, rig);
    }
    return all;
}

}  // namespace art
