/*
 * Turns the keys of a motion into a value for each joint in each frame, so that playing needs only
 * a lookup. `readPoses` sorts the key records, gives each part they name a place, and lets
 * `everyFrame` carry one pose from frame to frame, laid from a key or worked out between two.
 * `addTrack` then packs each joint's values behind one another in `values`. Picture switches and
 * effects are not spread over the frames; they stay with their keys.
 */
#include "chara/motion_poses.h"

namespace {

// A place for each part that the motion names; in a key, parts that it leaves out have none.
using Pose = std::vector<Joints>;

struct PoseKey {
    int frame;
    std::vector<std::optional<Joints>> parts;
    bool hasParts;
};

// The words stand in the order of `Joint`, since their position becomes the index. Unknown words
// and values that are no numbers leave the joint empty, which is not the same as 0.
Joints readJoints(const Value& record) {
    constexpr std::string_view words[] = {"x", "y", "rotation", "xScale", "yScale", "alpha"};
    Joints joints;
    for (const auto& [word, value] : record.members())
        if (auto found = std::ranges::find(words, word); found != std::end(words) && value.num())
            joints[std::size_t(found - words)] = float(*value.num());
    return joints;
}

// The order comes from `index`, not from the names of the members, and records with an index below
// 1 are dropped. The pointers lead into `keyframes`, which has to outlive them.
std::vector<const Value*> sorted(const Value& keyframes) {
    std::vector<const Value*> records;
    for (const auto& [frame, record] : keyframes.members())
        if (record["index"].whole() >= 1) records.push_back(&record);
    std::ranges::sort(records, {}, [](const Value* record) { return (*record)["index"].whole(); });
    return records;
}

// The position of a part in this list is its place in every `Pose` and `PoseKey` of the motion.
std::vector<int> partsOf(const std::vector<const Value*>& records) {
    std::vector<int> parts;
    for (const Value* record : records)
        for (const auto& [name, joints] : (*record)["parts"].members())
            if (int part = partNumber(name); std::ranges::find(parts, part) == parts.end())
                parts.push_back(part);
    return parts;
}

PoseKey readKey(const Value& record, const std::vector<int>& parts) {
    const Value& given = record["parts"];
    PoseKey key = {record["index"].whole(), {}, !given.empty()};
    // One slot for each part of the whole motion; those this key leaves out stay empty. The search
    // below always finds a place, because `parts` was gathered from the same records.
    key.parts.resize(parts.size());
    for (const auto& [name, joints] : given.members())
        key.parts[std::size_t(std::ranges::find(parts, partNumber(name)) - parts.begin())] =
            readJoints(joints);
    return key;
}

MotionPoses::Key readPictures(const Value& record) {
    MotionPoses::Key key = {record["index"].whole()};
    for (const auto& [name, change] : record["img"].members()) {
        bool isEffect = change["type"].text("") == "effects";
        // An effect goes by its name with part -1, a part by its number with an empty name.
        MotionPoses::Switch next = {isEffect ? name : "", isEffect ? -1 : partNumber(name)};
        if (change["min"].num()) next.min = change["min"].whole();
        if (change["max"].num()) next.max = change["max"].whole();
        next.spd = change["spd"].num(0);
        key.switches.push_back(next);
    }
    for (const auto& [name, effect] : record["effects"].members())
        key.effects.push_back(
            {name, effect["imgno"].whole(), effect["depth"].whole() == 0, readJoints(effect)});
    return key;
}

// Only joints that the key names are overwritten; the others keep what the frame before left in
// `pose`.
void lay(Pose& pose, const PoseKey& key) {
    for (std::size_t part = 0; part < pose.size(); part++)
        for (std::size_t i = 0; key.parts[part] && i < pose[part].size(); i++)
            if ((*key.parts[part])[i]) pose[part][i] = (*key.parts[part])[i];
}

// A joint that one of the keys leaves out comes from rest, or goes there. A part that the earlier key leaves
// out keeps still, also when the later one names it.
void layBetween(Pose& pose, const PoseKey& before, const PoseKey& after, int frame) {
    // Between keys at 1 and 5, frame 3 has a share of 0.5. An x of 10 that the later key leaves
    // out is then on its way to rest at 0 and stands at 5.
    float share = float(frame - before.frame) / float(after.frame - before.frame);
    for (std::size_t part = 0; part < pose.size(); part++) {
        if (!before.parts[part]) continue;
        Joints start = *before.parts[part], end = after.parts[part].value_or(Joints());
        for (std::size_t i = 0; i < start.size(); i++) {
            if (!start[i] && !end[i]) continue;
            bool isScale = Joint(i) == Joint::xScale || Joint(i) == Joint::yScale;
            float rest = isScale || Joint(i) == Joint::alpha ? 1 : 0;
            float from = start[i].value_or(rest), value = from + (end[i].value_or(rest) - from) * share;
            // A scale never becomes exactly 0 here, only 0.001.
            pose[part][i] = isScale && value == 0 ? 0.001f : value;
        }
    }
}

// The first frame shows nothing squeezed.
void raiseScales(Pose& pose) {
    for (Joints& joints : pose)
        for (Joint scale : {Joint::xScale, Joint::yScale})
            if (auto& value = joints[std::size_t(scale)]) value = std::max(*value, 1.0f);
}

// `keys` must be sorted and not empty. Entry 0 of the result is frame 1, and the last entry is the
// frame of the last key. Before the first key, and on the way to a key without parts, the pose is
// repeated unchanged.
std::vector<Pose> everyFrame(const std::vector<PoseKey>& keys, std::size_t partCount) {
    std::vector<Pose> frames;
    frames.reserve(std::size_t(keys.back().frame));
    Pose pose(partCount);
    std::size_t next = 0;  // the first key beyond the last frame
    for (int frame = 1; frame <= keys.back().frame; frame++) {
        if (keys[next].frame == frame)
            lay(pose, keys[next++]);
        else if (next > 0 && keys[next].hasParts)
            layBetween(pose, keys[next - 1], keys[next], frame);
        if (frame == 1) raiseScales(pose);
        frames.push_back(pose);
    }
    return frames;
}

void addTrack(MotionPoses& poses, const std::vector<Pose>& frames, std::size_t place, int part, Joint joint) {
    std::vector<float> values;
    for (const Pose& pose : frames)
        if (auto value = pose[place][std::size_t(joint)]) values.push_back(*value);
    if (values.empty()) return;
    // A joint that has got a value never loses it, so the values found belong to the last frames
    // without a gap. With 10 frames and 7 values the track begins at frame 4.
    int from = int(frames.size() - values.size()) + 1;
    bool isConstant = std::ranges::all_of(values, [&](float value) { return value == values[0]; });
    if (isConstant) values.resize(1);
    // `first` is the size of `values` before this track is appended, so the push has to come
    // before the insert.
    poses.tracks.push_back({part, joint, from, isConstant, poses.values.size()});
    poses.values.insert(poses.values.end(), values.begin(), values.end());
}

}  // namespace

// Numbers are given in the order in which names are first asked for and hold while the program
// runs. They may differ in the next run, so they are not fit for storing.
int partNumber(std::string_view name) {
    static std::map<std::string, int, std::less<>> numbers;
    auto known = numbers.find(name);
    return known != numbers.end() ? known->second : numbers.emplace(name, int(numbers.size())).first->second;
}

std::shared_ptr<const MotionPoses> readPoses(const Value& keyframes) {
    auto poses = std::make_shared<MotionPoses>();
    auto records = sorted(keyframes);
    // Without a usable key the result is empty but not null; `everyFrame` needs at least one.
    if (records.empty()) return poses;
    auto parts = partsOf(records);
    std::vector<PoseKey> keys;
    for (const Value* record : records) {
        keys.push_back(readKey(*record, parts));
        poses->keys.push_back(readPictures(*record));
        const MotionPoses::Key& key = poses->keys.back();
        poses->doesMoreThanPose |= !key.switches.empty() || !key.effects.empty();
    }
    auto frames = everyFrame(keys, parts.size());
    for (std::size_t place = 0; place < parts.size(); place++) {
        // Taken from the key itself and not from `frames`, where the scales of frame 1 are already
        // raised.
        if (keys[0].parts[place]) poses->opening.emplace_back(parts[place], *keys[0].parts[place]);
        for (int joint = 0; joint <= int(Joint::alpha); joint++)
            addTrack(*poses, frames, place, parts[place], Joint(joint));
    }
    return poses;
}
