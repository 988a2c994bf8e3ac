#include "art/motion/trail.h"

#include <algorithm>

namespace art {

namespace {

// The kinds, in the order of their pictures. `width` is how long the streak is drawn; one that is bent has
// its highest point `height` above its ends. Those without a width burst where the tip is, and those that
// last longer spread meanwhile.
struct Kind {
    std::string_view name;
    double width, height;
    bool isBehind = true;  // of the figure, so that faces stay free
    int length = 3;        // frames
    bool isOnGround = false;
    double smallest = 0.5;  // of those that spread, at once
};
constexpr Kind kinds[] = {{"cut", 200, 60},
                          {"thrust", 200, 0},
                          {"fist", 160, 0},
                          {"heavy", 200, 60},
                          {"claws", 200, 60},
                          {"snap", 0, 0, false},
                          {"glow", 0, 0, false},
                          {"story", 200, 60},
                          {"dust", 0, 0, false, 9, true},
                          {"call", 0, 0, false, 9},
                          {"nova", 0, 0, true, 5, false, 0.9},
                          {"tale", 0, 0, true, 11, false, 0.95}};

// What moves where it points has thrust, all else has cut.
std::string_view swing(Spot way, Spot weapon) {
    double along = way.x * weapon.x + way.y * weapon.y;
    return along > 0.95 * art::length(way) * art::length(weapon) ? "thrust" : "cut";
}

}  // namespace

Spot spotOf(const Skeleton& skeleton, const Pose& pose, int part, Spot point) {
    for (int i = part; i >= 0; i = skeleton.parts[i].parent) {
        const BodyPart& here = skeleton.parts[i];
        Spot rest = here.parent < 0 ? here.joint : here.joint - skeleton.parts[here.parent].joint;
        const Properties& p = pose[std::size_t(i) + 1];
        point = rest + Spot{p[X], p[Y]} + turned({point.x * p[XScale], point.y * p[YScale]}, p[Turn]);
    }
    const Properties& base = pose.front();
    return Spot{base[X], base[Y]} + turned({point.x * base[XScale], point.y * base[YScale]}, base[Turn]);
}

Trail::Trail(const Moment& moment, const Tip& tip, const std::vector<Pose>& poses, const Skeleton& skeleton)
    : frame_(moment.frame) {
    int part = skeleton.find(tip.part);
    if (part < 0) moment.line.fail("a trail needs a \"tip\", the point that strikes");
    auto at = [&](int frame, Spot point) {
        return spotOf(skeleton, poses[std::size_t(std::max(1, frame)) - 1], part, point);
    };
    Spot begin = at(frame_ - 2, tip.at), before = at(frame_ - 1, tip.at), end = at(frame_, tip.at);

    const std::string_view name =
        moment.trail == "swing" ? swing(end - begin, end - at(frame_, {})) : moment.trail;
    auto kind = std::ranges::find(kinds, name, &Kind::name);
    if (kind == std::end(kinds)) moment.line.fail("there is no trail \"" + moment.trail + "\"");
    picture_ = int(kind - kinds) + 1;
    isBehind_ = kind->isBehind;
    length_ = kind->length;
    if (kind->width == 0) {
        place_[X] = end.x;
        place_[Y] = kind->isOnGround ? 0 : end.y;
        spreads_ = kind->length > 3;
        smallest_ = kind->smallest;
        return;
    }
    Spot way = end - begin, middle = begin + way * 0.5;
    double far = art::length(way), turn = degrees(std::atan2(way.y, way.x));
    if (far < 30) moment.line.fail("nothing moves fast enough here to leave a trail");
    place_ = {middle.x, middle.y, turn, far / kind->width, 1, 1};
    if (kind->height == 0) return;
    // The side on which the tip came round, and how far from the straight way.
    double round = -turned(before - begin, -turn).y;
    place_[YScale] = std::copysign(std::max(std::abs(round), 0.12 * far), round) / kind->height;
}

Properties Trail::at(int frame) const {
    Properties place = place_;
    place[Alpha] = std::clamp((lastFrame() - frame) / double(length_ - 1), 0.0, 1.0);
    if (spreads_) place[XScale] = place[YScale] = 1.3 - (1.3 - smallest_) * place[Alpha];
    return place;
}

}  // namespace art
