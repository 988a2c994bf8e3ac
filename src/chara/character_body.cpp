/*
 * Builds a figure from groups, one for each part of its skeleton, and poses them by a MotionClock
 * that it only reads. A new start of the clock, known by its number, makes startMotion jump to the
 * opening pose and note the turns; blend then carries the rotations over, and afterwards play
 * follows the tracks. Pictures and effects change along the way through the switches of the
 * motion's keys. The state that joins one call to the next is start, frame, blended and turns.
 */
#include "chara/character_body.h"

#include "chara/motion_effects.h"
#include "chara/motion_names.h"
#include "chara/skeleton.h"
#include "chara/wardrobe.h"

namespace {

constexpr double shownAt = 0.5;  // pictures have two pixels a point

struct Part {
    Ref<Group> group;
    Point rest;
    bool isWeapon = false;
    PartPictures pictures{0};

    // A position counts from the part's place of rest, while the other joints are taken as they
    // are: with rest.x = 12, a value of 3 puts the group at 15.
    void set(Joint joint, double value) {
        if (joint == Joint::x) value += rest.x;
        if (joint == Joint::y) value += rest.y;
        valueOf(*group, joint) = value;
    }
};

// While a motion blends in.
struct Turn {
    // Points into the vector of parts, which must not grow while turns are kept; parts are added
    // during construction only.
    Part* part;
    double from, to;
};

using PictureChange = void (PartPictures::*)(const MotionPoses::Switch&);

// Which hand carries another blade than the first.
char secondBladeOf(const FigureKind& kind) {
    // 0 means that there is no second blade: either this kind may not carry one here, or its
    // motions and weapon show none.
    bool canCarry = kind.onScreen || kind.id == "10004";
    if (!canCarry || !showsSecondBlade(*motionsOf(kind), kind.weapon)) return 0;
    return kind.weaponType == "blade" ? 'R' : 'L';
}

}  // namespace

struct CharacterBody::Parts {
    Parts(const Ref<Group>& parent, const Figure& figure);
    void addParts(const Figure& figure);
    void add(const std::string& name, Part part);
    Part* find(int number);

    void startMotion(const MotionClock& clock);
    void takeUpWeapons(const MotionClock& clock);
    void blend(double ms);
    void play(const MotionPoses& poses, int next);
    void reachKeys(const MotionPoses& poses, int next);
    void changePictures(const MotionPoses::Key& key, PictureChange change);

    const std::shared_ptr<const Skeleton> skeleton;
    const Ref<Group> group, root, behind, before;
    MotionEffects effects{behind, before};
    std::vector<Part> parts;           // the root, on which the others stand, is the last one
    std::vector<std::int16_t> places;  // in `parts`, by the number of a part; -1: not of this body

    // Stays 0 until a first motion is shown, by which show knows a body without a pose.
    std::uint32_t start = 0;  // of the clock
    int frame = 0;            // whose pose shows; 0 before the first
    double blended = 0;       // ms
    std::vector<Turn> turns;
};

CharacterBody::Parts::Parts(const Ref<Group>& parent, const Figure& figure)
    : skeleton(skeletonOf(figure.kind.id)),
      group(Group::make(parent)),
      root(Group::make(group)),
      behind(Group::make(group)),
      before(Group::make(group)) {
    group->xScale = group->yScale = shownAt;
    // In a fight the effects behind go beneath the figure; on screens their group stays where it
    // was made.
    if (!figure.kind.onScreen) behind->toBack();
    addParts(figure);
}

void CharacterBody::Parts::addParts(const Figure& figure) {
    Wardrobe wardrobe(figure, skeleton->folder, secondBladeOf(figure.kind));
    // One more than the skeleton has, for the root that comes last.
    parts.reserve(skeleton->parts.size() + 1);
    for (const Skeleton::Part& each : skeleton->parts) {
        Part part = {Group::make(root, each.joint.x, each.joint.y), each.joint,
                     each.name.find("_Weapon") != std::string::npos};
        for (const std::string& file : wardrobe.picturesOf(each.name)) {
            auto image = Image::make(part.group, file, each.picture.x, each.picture.y);
            // The first picture that can't be made ends the list: those after it are left out as
            // well.
            if (!image) break;
            image->xScale = image->yScale = each.scale;
            image->rotation = each.rotation;
            part.pictures.add(image);
        }
        add(each.name, std::move(part));
    }
    // A second pass, because a parent may be listed after its child and would not exist yet in the
    // first. Until the root is added, an index in parts is the same as in the skeleton; adding
    // "base" earlier would shift them all.
    for (std::size_t i = 0; i < skeleton->parts.size(); i++)
        if (int parent = skeleton->parts[i].parent; parent >= 0) {
            // Who is listed before his parent is drawn behind him.
            const auto& above = parts[std::size_t(parent)].group;
            above->insertAt(int(i) < parent ? 0 : above->children().size(), parts[i].group);
        }
    add("base", {root, {}});
}

// Numbers may have gaps: when places has 3 entries and number 7 comes, it grows to 8, and 3 to 6
// stay -1.
void CharacterBody::Parts::add(const std::string& name, Part part) {
    auto number = std::size_t(partNumber(name));
    if (places.size() <= number) places.resize(number + 1, -1);
    places[number] = std::int16_t(parts.size());
    parts.push_back(std::move(part));
}

// A negative number becomes a huge one here and is not found, just like a part that this body
// lacks. Motions may name such parts, so callers must expect null.
Part* CharacterBody::Parts::find(int number) {
    auto known = std::size_t(number);
    return known < places.size() && places[known] >= 0 ? &parts[std::size_t(places[known])] : nullptr;
}

// Everything but the turns jumps to the motion's first key.
void CharacterBody::Parts::startMotion(const MotionClock& clock) {
    const MotionPoses& poses = *clock.motion()->poses;
    start = clock.starts();
    frame = 0;
    blended = 0;
    effects.fade();
    for (Part& part : parts)
        part.pictures.rest();
    // After the rest above, or that would undo what the first key prepares.
    changePictures(poses.keys[0], &PartPictures::prepare);
    root->rotation = 0;
    turns.clear();
    for (const auto& [number, joints] : poses.opening) {
        Part* part = find(number);
        for (std::size_t i = 0; part && i < joints.size(); i++) {
            if (!joints[i]) continue;
            // Turns from wherever the part stands now, even in the middle of an earlier blend, so
            // nothing snaps.
            if (Joint(i) == Joint::rotation)
                turns.push_back({part, part->group->rotation, *joints[i]});
            else
                part->set(Joint(i), *joints[i]);
        }
    }
    // Comes after the opening, whose alpha for a weapon it replaces wherever idle has an opening
    // for that weapon.
    takeUpWeapons(clock);
}

// Every motion starts with the weapons as he holds them when he stands.
void CharacterBody::Parts::takeUpWeapons(const MotionClock& clock) {
    const Motion* idle = clock.motions().find(MotionName::idle);
    if (!idle || !idle->poses) return;
    for (const auto& [number, joints] : idle->poses->opening)
        if (Part* part = find(number); part && part->isWeapon)
            part->set(Joint::alpha, joints[std::size_t(Joint::alpha)].value_or(1));
}

// Time adds up over the calls and the share stops at 1. After a quarter of blendTime a turn from
// 10 to 50 degrees stands at 20.
void CharacterBody::Parts::blend(double ms) {
    blended += ms;
    double share = std::min(blended / MotionHost::blendTime, 1.0);
    for (const Turn& turn : turns)
        turn.part->group->rotation = turn.from + (turn.to - turn.from) * share;
}

// Goes from the pose of frame to that of next, which may lie several frames on. The same frame
// again costs nothing, as the pose already stands.
void CharacterBody::Parts::play(const MotionPoses& poses, int next) {
    if (next == frame) return;
    if (next < frame) {  // a loop goes on from its first key without reaching it again
        effects.fade();
        changePictures(poses.keys[0], &PartPictures::hold);
        // The first key counts as reached, since hold has just dealt with it. When frame 20 is
        // followed by 3, the keys at 2 and 3 are reached now.
        frame = 1;
    }
    if (frame == 0)  // what the last motion has squeezed stands up
        for (const auto& [number, joints] : poses.opening)
            if (Part* part = find(number)) {
                part->group->xScale = std::max(part->group->xScale, 1.0);
                part->group->yScale = std::max(part->group->yScale, 1.0);
            }
    for (const MotionPoses::Track& track : poses.tracks) {
        // A constant track is written when its first frame is reached and then left alone until
        // the motion starts again or loops.
        bool standsAlready = track.isConstant && frame >= track.from;
        if (next < track.from || standsAlready) continue;
        if (Part* part = find(track.part)) part->set(track.joint, poses.value(track, next));
    }
    if (poses.doesMoreThanPose) reachKeys(poses, next);
    frame = next;
}

// Visits the keys up to next, so that none is lost when frames were skipped. With keys at 1, 5 and
// 9, going from 4 to 10 shows effects for 5 as of frame 5 and for 9 as of frame 10, and switches
// the pictures of both. Going from 6 to 7 shows the effects of key 5 again as of frame 7, but
// switches nothing.
void CharacterBody::Parts::reachKeys(const MotionPoses& poses, int next) {
    auto end = std::ranges::upper_bound(poses.keys, next, {}, &MotionPoses::Key::frame);
    for (auto key = poses.keys.begin(); key != end; ++key) {
        bool isReached = key->frame > frame, isLast = key + 1 == end;
        const MotionPoses::Key* following = isLast && end != poses.keys.end() ? &*end : nullptr;
        if (isReached || isLast) effects.show(*key, following, isLast ? next : key->frame);
        if (isReached) changePictures(*key, &PartPictures::reach);
    }
}

void CharacterBody::Parts::changePictures(const MotionPoses::Key& key, PictureChange change) {
    // A switch that names an effect goes to the effect's pictures, any other to those of a part.
    // Where no pictures are found it is passed over.
    for (const MotionPoses::Switch& each : key.switches) {
        Part* part = each.effect.empty() ? find(each.part) : nullptr;
        PartPictures* pictures = part ? &part->pictures : effects.find(each.effect);
        if (pictures) (pictures->*change)(each);
    }
}

CharacterBody::CharacterBody(const Ref<Group>& parent, const Figure& figure)
    : parts_(std::make_unique<Parts>(parent, figure)) {}

CharacterBody::~CharacterBody() = default;

void CharacterBody::show(const MotionClock& clock, double ms) {
    Parts& body = *parts_;
    const Motion* motion = clock.motion();
    // The group may be gone from the display before this object is. startMotion and play rely on
    // poses with at least one key.
    if (!alive(body.group) || !motion || !motion->poses || motion->poses->keys.empty()) return;
    // Pictures and effects age before a new motion is looked at, so they run on even in the frame
    // that waits for the blend.
    for (Part& part : body.parts)
        part.pictures.passTime(ms);
    body.effects.passTime(ms);
    // The number of the start is compared and not the motion, because the same motion may have
    // been started again.
    if (clock.starts() != body.start) {
        bool isNew = body.start == 0;  // and has no pose to come from
        // The blend begins with the host's next frame.
        if (!isNew && clock.frame() == -MotionClock::morphing) return;
        body.startMotion(clock);
        // A first motion that blends gets the whole blendTime at once and stands in its pose; a
        // later one begins at share 0.
        ms = isNew ? MotionHost::blendTime : 0;
    }
    if (clock.isBlending())
        body.blend(ms);
    else
        body.play(*motion->poses, clock.pose());
}

void CharacterBody::setFill(Color fill) {
    for (Part& part : parts_->parts)
        for (const auto& image : part.pictures.images())
            image->fill = fill;
}

void CharacterBody::setFilter(const std::optional<Filter>& filter) { parts_->root->filter = filter; }

void CharacterBody::removeEffects() { parts_->effects.clear(); }

// The root moves in the pixels of the drawing: 20 of them are 10 points.
Point CharacterBody::offset() const { return {parts_->root->x * shownAt, parts_->root->y * shownAt}; }

double CharacterBody::shadow() const {
    // It keeps its size up to 10 pixels above the ground and is nearly gone at 70.
    double left = 1 + (parts_->root->y + 10) / 60;
    return left <= 0 ? 0.01 : std::min(left, 1.0);
}

const Ref<Group>& CharacterBody::group() const { return parts_->group; }

const std::string& CharacterBody::folder() const { return parts_->skeleton->folder; }
