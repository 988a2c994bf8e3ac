/*
 * Reads motion tables and puts them together into the set of one kind of figure. `motionsOf` looks
 * for a finished set and otherwise has `assemble` lay several tables over each other, where a
 * later motion replaces an earlier one of the same name. Tables and sets are both kept in
 * `characterData`, so kinds that differ only in their weapon's number share the tables they have
 * in common.
 */
#include "chara/motion_set.h"

#include "chara/character_files.h"
#include "chara/motion_names.h"
#include "chara/motion_poses.h"

namespace {

using Motions = std::vector<Motion>;

struct Known {
    std::map<std::string, Motions> tables;
    std::map<FigureKind, std::shared_ptr<const MotionSet>> sets;
};

Motion readMotion(const std::string& name, const Value& record) {
    Motion motion = {
        .name = name, .loop = record["loop"].whole() == 1, .keys = int(record["keylist"].size())};
    for (const auto& [frame, key] : record["keyframe"].members())
        motion.lastFrame = std::max(motion.lastFrame, key["index"].whole());
    for (const auto& [frame, numbers] : record["action"].members())
        for (const Value& number : numbers.sequence())
            motion.actions.emplace_back(Value(frame).whole(), number.whole());
    motion.poses = readPoses(record["keyframe"]);
    // The frames are sorted as numbers, and blows on the same frame keep the order in which they
    // are written.
    std::ranges::stable_sort(motion.actions, {}, &std::pair<int, int>::first);
    return motion;
}

// An empty table is kept as well, so its file isn't read again. The reference stays good while
// other tables are added, as a `std::map` doesn't move its entries.
const Motions& tableOf(const std::string& name) {
    auto& tables = characterData<Known>().tables;
    auto known = tables.find(name);
    if (known != tables.end()) return known->second;
    Motions motions;
    Value table = readCharacterFile(name);
    for (const auto& [motion, record] : table.members())
        motions.push_back(readMotion(motion, record));
    return tables[name] = std::move(motions);
}

void addTable(MotionSet& set, const std::string& name) {
    for (const Motion& motion : tableOf(name))
        set.add(motion);
}

std::shared_ptr<const MotionSet> assemble(const FigureKind& kind) {
    auto set = std::make_shared<MotionSet>();
    std::string table = (kind.weaponType.empty() ? "" : "/" + kind.weaponType) + "/m_data";
    // A sword fighter "10001" reads "10001/sword/m_data", a figure without weapon type
    // "20500/m_data". If the figure's own table is empty, the folder that `builtLike` names takes
    // its place.
    addTable(*set, (tableOf(kind.id + table).empty() ? builtLike(kind.id) : kind.id) + table);
    if (!kind.weaponType.empty()) {
        constexpr std::array skills = {MotionName::second, MotionName::third, MotionName::special};
        // The skills go first, so that one missing from the common table isn't filled by the
        // figure's own.
        for (std::string_view skill : skills)
            set->remove(skill);
        bool isLarge =
            kind.onScreen && kind.weaponType == "knuckle" && (kind.id == "10007" || kind.id == "10011");
        for (const Motion& motion : tableOf("common/" + kind.weaponType + (isLarge ? "/m_dataB" : "/m_data")))
            if (std::ranges::count(skills, motion.name)) set->add(motion);
    }
    if (kind.hasUniqueWeapon)
        for (const Motion& motion : tableOf(kind.id + "/" + std::to_string(kind.weapon) + "/m_data"))
            if (motion.keys > 1) set->add(motion);  // a single key is a placeholder
    // Whatever is missing, everybody can stand.
    if (!set->find(MotionName::idle)) set->add({.name = std::string(MotionName::idle), .loop = true});
    return set;
}

}  // namespace

const Motion* MotionSet::find(std::string_view name) const {
    auto found = motions_.find(name);
    return found == motions_.end() ? nullptr : &found->second;
}

void MotionSet::add(Motion motion) {
    // The name is copied before the motion that holds it is moved away.
    std::string name = motion.name;
    motions_.insert_or_assign(std::move(name), std::move(motion));
}

void MotionSet::remove(std::string_view name) {
    if (auto found = motions_.find(name); found != motions_.end()) motions_.erase(found);
}

std::shared_ptr<const MotionSet> motionsOf(const FigureKind& kind) {
    auto& set = characterData<Known>().sets[kind];
    if (!set) set = assemble(kind);
    return set;
}

bool showsSecondBlade(const MotionSet& motions, int weapon) {
    constexpr int pairOfBlades = 20402;
    const Motion* idle = motions.find(MotionName::idle);
    if (weapon != pairOfBlades || !idle || !idle->poses) return false;
    // An alpha left out counts as 1, so the blade shows; an alpha of 0 hides it. If the first key
    // doesn't name the part at all, the blade shows too.
    for (const auto& [part, joints] : idle->poses->opening)
        if (part == partNumber("L_Weapon")) return joints[std::size_t(Joint::alpha)].value_or(1) == 1;
    return true;
}
