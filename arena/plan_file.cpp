/*
 * Turns the JSON of a plan into a PlannedFight. readPlanFile reads the text and insists on an
 * object, then readPlan fills in rules, fighters, draws, motions, voices and taps. Some rules that
 * are left out fall back to defaults, but a sheet that can't fight ends the reading with an
 * exception.
 */
#include "arena/plan_file.h"

#include "battle/battle_records.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace {

Fighter readSheet(Value sheet, const std::string& dataIndex) {
    if (!sheet.has("dataIndex")) sheet.set("dataIndex", dataIndex);
    // The number of a weapon begins with that of its type.
    int weapon = sheet["equipWeapon"].whole();
    // Whole division leaves the type: weapon 30012 gives 3.
    auto fighter =
        toBattleParams(sheet, Value::object({{"type", weapon / 10000}, {"onlyEquip", sheet["onlyEquip"]}}));
    if (!fighter) throw std::runtime_error(dataIndex + " can't fight");
    return *fighter;
}

std::shared_ptr<const MotionSet> readMotions(const Value& record) {
    auto set = std::make_shared<MotionSet>();
    for (const auto& [name, times] : record.members()) {
        Motion motion = {
            .name = name, .loop = times["loop"].whole() == 1, .lastFrame = times["last"].whole(1)};
        motion.keys = motion.lastFrame > 1 ? 2 : 1;
        // A frame can carry several numbers: {"10": [1, 4]} becomes the pairs (10, 1) and (10, 4).
        for (const auto& [frame, numbers] : times["actions"].members())
            for (const Value& number : numbers.items())
                motion.actions.emplace_back(Value(frame).whole(), number.whole());
        // The frames were names, and as text "10" comes before "9", so they are sorted as numbers.
        // The sort is stable to keep the numbers of one frame in the order of the file.
        std::ranges::stable_sort(motion.actions, {}, &std::pair<int, int>::first);
        set->add(std::move(motion));
    }
    return set;
}

}  // namespace

PlannedFight readPlan(const Value& file) {
    PlannedFight fight;
    BattlePlan& plan = fight.plan;
    plan.mode = file["mode"].text("campaign");
    plan.stageRule = file["rules"].whole();
    plan.timeLimit = file["timeLimit"].whole(90);
    plan.isAuto = file["auto"].isGiven();
    plan.enemySpecialStaging = file["enemySpecialStaging"].isGiven();
    fight.continues = file["continues"].whole();
    plan.canContinue = fight.continues > 0;
    // Being there is enough: an empty "draws" sets this too.
    plan.drawsMustSuffice = file.has("draws");

    for (const Value& sheet : file["party"].items())
        plan.party.push_back(readSheet(sheet, sheet["no"].text("")));
    for (const Value& wave : file["waves"].items()) {
        // Taken before the wave is added, hence the + 1. The second enemy of the first wave gets
        // "1_2", unless his sheet names a dataIndex itself.
        std::string number = std::to_string(plan.waves.size() + 1) + "_";
        auto& enemies = plan.waves.emplace_back();
        for (const Value& sheet : wave.items())
            enemies.push_back(readSheet(sheet, number + std::to_string(enemies.size() + 1)));
    }
    for (const auto& [range, values] : file["draws"].members())
        for (const Value& value : values.items())
            plan.draws[range].push_back(value.whole());
    for (const auto& [who, motions] : file["motions"].members())
        plan.motions[who] = readMotions(motions);
    for (const auto& [folder, keys] : file["voices"].members()) {
        auto& clips = plan.voices[folder];
        for (const auto& [key, count] : keys.members())
            clips[key] = count.whole();
    }
    for (const Value& tap : file["taps"].items())
        fight.taps.push_back({tap["wave"].whole(1), tap["step"].whole(), tap["tap"].text("")});
    return fight;
}

PlannedFight readPlanFile(const std::filesystem::path& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    Value file = Value::parse(text.str());
    if (!file.isObject()) throw std::runtime_error(path.string() + " is no plan");
    return readPlan(file);
}
