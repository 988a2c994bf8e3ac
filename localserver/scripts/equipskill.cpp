/*
 * Tells and raises the levels of a piece's three skills. Both commands take the price from costOf
 * and the limit from skillCap, so what `check` shows is what `raise` applies while the piece stays
 * the same.
 */
#include "localserver/missions.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

std::string skillName(int skill) { return "skill" + std::to_string(skill); }

int costOf(Call& call, const Value& equip, int skill) {
    // The price table holds the skills one after another, levelsOfSkill rows apart, and the row is
    // that of the next level: skill 2 at level 4 reads row 5 + levelsOfSkill.
    int level = equip[skillName(skill) + "lv"].whole() + 1 + levelsOfSkill * (skill - 1);
    return call.world.content.table("csv/skillcosttable")[level]["gold"].whole();
}

Value check(Call& call) {
    Value equip = call.own.equip(call.whole("eqid"));
    if (equip.isAbsent()) return refuse("equip");
    Value reply = ok();
    for (int skill = 1; skill <= 3; skill++) {
        std::string name = skillName(skill);
        reply.set(name + "lv", equip[name + "lv"]);
        reply.set(name + "_Maxlv", skillCap(call.world.content, equip, skill));
        reply.set(name + "_Startlv", skillStarts[std::size_t(skill - 1)]);
        reply.set(name + "_Cost", costOf(call, equip, skill));
    }
    return reply;
}

Value raise(Call& call) {
    Value equip = call.own.equip(call.whole("eqid"));
    int skill = call.whole("sno");
    if (equip.isAbsent() || skill < 1 || skill > 3) return refuse("error");
    int level = equip[skillName(skill) + "lv"].whole();
    if (level >= skillCap(call.world.content, equip, skill)) return refuse("lvmax");
    // Priced while `equip` still has the old level; after the set below, costOf would give the
    // price of the level after.
    if (!call.player.payMoney(costOf(call, equip, skill))) return refuse("money");
    equip.set(skillName(skill) + "lv", level + 1);
    call.own.save(equip);
    countTask(call, Task::growth);
    return ok({{"skilllv", level + 1}});
}

}  // namespace

Script equipskill() { return {"equipskill.php", {{"check", check}, {"skillup", raise}}}; }

}  // namespace localserver
