/*
 * Raises the level of the material in one slot of a piece, either step by step with fed items and
 * gold or at one stroke with gems. Both commands start from slotOf, which pairs the player's piece
 * with the content's entry for the material. The check command only tells levels, prices and
 * experience; improve changes the level and the gathered experience on the piece, hands it to
 * own.save and counts a growth task.
 */
#include "localserver/missions.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr int gemsOfLevel = 20;
constexpr int goldOfUnit = 50;
constexpr std::array levelExp = {100, 200, 400, 800, 1600};  // to the first level, to the second ...
constexpr std::array gradeExp = {10, 25, 60, 150, 400};      // one unit of a refinement material

// The material in one slot of a piece.
struct Slot {
    Value equip;
    std::string name;
    int top = 0;  // highest level
    int level() const { return equip[name + "lv"].whole(); }
    // With top 5 and level 2 the way up costs (5 - 2) * 20 = 60 gems. A level at or above top
    // costs 0.
    int gems() const { return std::max(0, top - level()) * gemsOfLevel; }
};

Slot slotOf(Call& call) {
    Slot slot{.equip = call.own.equip(call.whole("eqid")), .name = slotName(call.whole("slot"))};
    const Value& material = call.world.content.item(slot.equip[slot.name + "no"].whole());
    // The grade is the highest level, held to the five entries of levelExp, so that a level from 0
    // to below top is a valid index there. Both commands refuse a top of 0 as "item".
    slot.top = std::min<int>(material["grade"].whole(), int(levelExp.size()));
    return slot;
}

Value check(Call& call) {
    Slot slot = slotOf(call);
    if (!slot.top) return refuse("item");
    Value steps = Value::list(), grades = Value::object();
    for (int level = 0; level < slot.top; level++)
        steps.push(levelExp[std::size_t(level)]);
    for (std::size_t grade = 0; grade < gradeExp.size(); grade++)
        grades.set(std::to_string(grade + 1), gradeExp[grade]);
    return ok({{"slotno", slot.equip[slot.name + "no"]},
               {"slotlv", slot.level()},
               {"slotexp", slot.equip[slot.name + "exp"]},
               {"lvexp", steps},
               {"statusup", improvementPercent},
               {"usegem", slot.gems()},
               {"usegold", goldOfUnit},
               {"grade", grades}});
}

// The item's own value goes first. Without one its grade decides, clamped to 1 to 5: grade 3 gives
// 60, and a 9 counts as 5 and gives 400.
int expOf(const Value& item) {
    if (item["value"].whole()) return item["value"].whole();
    return gradeExp[std::size_t(std::clamp<int>(item["grade"].whole(), 1, int(gradeExp.size())) - 1)];
}

// Experience runs on from level to level: 50 gathered at level 0 and 300 new make 350, of which
// 100 and 200 pay for two levels and 50 stay. At the top level the rest is dropped.
void addExp(Slot& slot, int exp) {
    int level = slot.level(), gathered = slot.equip[slot.name + "exp"].whole() + exp;
    for (; level < slot.top && gathered >= levelExp[std::size_t(level)]; level++)
        gathered -= levelExp[std::size_t(level)];
    slot.equip.set(slot.name + "lv", level);
    slot.equip.set(slot.name + "exp", level < slot.top ? gathered : 0);
}

// "27010001*2-24010001*0": takes the units and their gold; a word says what is missing.
std::string feed(Call& call, Slot& slot) {
    int exp = 0, units = 0;
    for (const std::string& entry : split(call.text("use"), '-')) {
        std::vector<std::string> pair = split(entry, '*');
        // Without a '*' back() is the first part again, which the size check below refuses. The
        // kind is the number without its last four digits, 2701 for 27010001.
        int no = wholeNumber(pair[0]), qty = wholeNumber(pair.back()), kind = no / 10000;
        bool isFood = kind == 2401 || kind == 2402 || kind == 2701 || kind == 2702;
        if (pair.size() != 2 || qty < 0 || qty > 9999 || !isFood) return "error";
        if (!call.own.take(no, qty)) return "qty";
        exp += expOf(call.world.content.item(no)) * qty;
        units += qty;
    }
    // An entry of 0 units passes the loop; only a sum of 0 is refused.
    if (!units) return "qty";
    if (!call.player.payMoney(units * goldOfUnit)) return "gold";
    addExp(slot, exp);
    return "";
}

Value improve(Call& call) {
    Slot slot = slotOf(call);
    if (!slot.top) return refuse("item");
    if (slot.level() >= slot.top) return refuse("lvmax");
    if (call.form.has("gem")) {
        // The price sent must be the one worked out now, or nothing is paid.
        if (call.whole("gem") != slot.gems()) return refuse("error");
        if (!call.player.payGems(slot.gems())) return refuse("gem");
        slot.equip.set(slot.name + "lv", slot.top);
        slot.equip.set(slot.name + "exp", 0);
    } else if (std::string missing = feed(call, slot); !missing.empty()) {
        return refuse(missing);
    }
    Value equip = call.own.save(slot.equip);
    countTask(call, Task::growth);
    return ok({{"power", equip["power"]}, {"equip", equip}});
}

}  // namespace

Script materialimprove() { return {"materialimprove.php", {{"check", check}, {"improve", improve}}}; }

}  // namespace localserver
