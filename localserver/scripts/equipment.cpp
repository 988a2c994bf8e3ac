/*
 * Changes what heroes wear and how far their equipment has grown. Wearing goes through
 * call.own.wear, and the reply then reads hero and piece again, so that it shows the new state.
 * Growth has two separate tracks: evolution raises `star` by spending materials at once, while
 * promotion first needs six slots filled one by one and then takes nothing more. Checks and
 * payments may stand in any order, since a refused command leaves no change behind.
 */
#include "localserver/growth.h"
#include "localserver/masters.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr int improvableGrade = 3;  // materials from this grade on can be improved

// Reads the hero's row at the moment of the call, so it belongs after the change that it reports.
Value totalsOf(Call& call, int hero) {
    Value row = call.own.hero(hero);
    return Value::object({{"power", row["power"]}, {"maxhp", row["maxhp"]}});
}

// How a change of quantity is told: before and after.
Value counted(Call& call, int item, int before) {
    // `before` must be read ahead of the change, the second figure is read here after it.
    return Value::object({{"bqty", before}, {"aqty", call.own.qty(item)}});
}

// A count equal to the limit still passes; only more than equipMax is refused.
Value checkRoom(Call& call) { return call.own.equipCount() <= call.player.equipMax ? ok() : refuse("max"); }

// --- wearing ---------------------------------------------------------------------------------------------

// The figure of the player shows the helmet of its hero, who may also have lost it to another.
void followHelmet(Call& call, Value& reply) {
    // The avatar text begins with the hero's number, up to the first '-'. That hero need not be
    // the one being changed, since a helmet may have been taken from him.
    std::string avatar = avatarOf(call.own.hero(wholeNumber(split(call.player.avatar, '-')[0])));
    if (avatar.empty() || avatar == call.player.avatar) return;
    call.player.avatar = avatar;
    reply.set("avatar", avatar);
}

// After taking off, `no` is 0 while `equip` is the removed piece, so the client learns that it is
// free again.
Value wornReply(Call& call, int hero, int slot, int no, const Value& equip) {
    Value reply =
        ok({{"equipno", no}, {"equippos", slot}, {"equipview", ""}, {"statustotal", totalsOf(call, hero)}});
    if (!equip.isAbsent()) reply.set("equipdata", equip);
    followHelmet(call, reply);
    return reply;
}

Value putOn(Call& call) {
    int hero = call.whole("char"), slot = call.whole("type");
    Value equip = call.own.equip(call.whole("equip"));
    if (equip.isAbsent() || call.own.hero(hero).isAbsent()) return refuse("equip");
    int no = equip["no"].whole(), wearer = equip["heroNo"].whole();
    // The slot is checked against the piece's number, not taken from the client on trust: a
    // mismatch would put a piece where it doesn't belong.
    if (slotOf(no) != slot || !canWear(call.world.content, hero, no)) return refuse("dontequiptype");
    if (wearer == hero) return refuse("myequip");
    // Slot 1 holds the weapon, which takeOff never leaves empty either; taking it from its wearer
    // would leave him unarmed.
    if (wearer && slot == 1) {
        Value refusal = refuseSaying("他の人が使っている武器です。\nその人の武器を先に替えてください。");
        refusal.set("info", "alreadyNG");
        return refusal;
    }
    // Other pieces may change hands, but only once the client sends must=1; without it the reply
    // "already" tells that somebody wears the piece.
    if (wearer && call.text("must") != "1") return refuse("already");
    call.own.wear(hero, slot, equip);
    return wornReply(call, hero, slot, no, call.own.equip(equip["id"].whole()));
}

Value takeOff(Call& call) {
    int hero = call.whole("char"), slot = call.whole("type");
    Value row = call.own.hero(hero);
    int worn = row["equip" + std::to_string(slot) + "id"].whole();
    // The row holds 0 for an empty slot.
    if (!worn) return refuse("none");
    if (slot == 1) return refuseSaying("武器は外せません");
    call.own.wear(hero, slot, {});
    return wornReply(call, hero, slot, 0, call.own.equip(worn));
}

// Out of the pieces that nobody else wears, those in which he is strongest: a weapon of his favourite kind is
// worth more to him than its own power tells. Among equal ones he keeps what he has.
Value recommend(Call& call) {
    int hero = call.whole("heroNO");
    if (call.own.hero(hero).isAbsent()) return refuse("equip");
    Value changed = Value::list();
    // Slots are settled one after another and the row is read anew each time, so a later slot is
    // judged together with the pieces chosen for the earlier ones.
    for (int slot = 1; slot <= 4; slot++) {
        Value best, row = call.own.hero(hero);
        std::vector<Value> others = call.own.wornBy(row);
        // What he wears in this slot is left out, so that each candidate is measured in its place
        // and not on top of it.
        std::erase_if(others, [slot](const Value& worn) { return slotOf(worn["no"].whole()) == slot; });
        std::pair<int, bool> most;
        for (const Value& equip : call.own.equips()) {
            int no = equip["no"].whole(), wearer = equip["heroNo"].whole();
            bool isFree = !wearer || wearer == hero;
            if (!isFree || slotOf(no) != slot || !canWear(call.world.content, hero, no)) continue;
            std::vector<Value> worn = others;
            worn.push_back(equip);
            // Pairs compare by power first and by "already worn" second: at equal power 500, (500,
            // true) beats (500, false), and his own piece stays.
            std::pair worth(powerOf(heroSheet(call.world.content, row, worn)), wearer == hero);
            // An equal pair doesn't replace the best, so among free pieces of the same worth the
            // first in the list wins.
            if (!best.isAbsent() && worth <= most) continue;
            best = equip;
            most = worth;
        }
        if (best.isAbsent() || best["heroNo"].whole() == hero) continue;
        // Read before wear replaces it, because the client must also be told of the piece that
        // became free.
        int before = call.own.hero(hero)["equip" + std::to_string(slot) + "id"].whole();
        call.own.wear(hero, slot, best);
        changed.push(call.own.equip(best["id"].whole()));
        if (before) changed.push(call.own.equip(before));
    }
    Value reply = ok({{"equip", changed}});
    if (!changed.empty()) reply.set("statustotal", totalsOf(call, hero));
    followHelmet(call, reply);
    return reply;
}

// --- evolution -------------------------------------------------------------------------------------------

struct Need {
    int item = 0;  // 0: fully evolved
    int qty = 0;
};

// Each kind of equipment has three materials of its own, for ever higher stars.
Need evolutionNeed(const Content& content, const Value& equip) {
    // Indexed by the present star, each entry gives the material's serial and the quantity. Number
    // 10001 at star 2 is of kind 1 and meets {2, 3}: it needs 3 of (1000 + 1) * 10000 + 2 =
    // 10010002.
    constexpr std::array<std::pair<int, int>, 5> steps = {{{1, 3}, {1, 6}, {2, 3}, {2, 6}, {3, 3}}};
    int kind = equip["no"].whole() / 10000, star = equip["star"].whole();
    // The grade caps the stars, and the table caps the grade: a piece of grade 3 evolves at stars
    // 0, 1 and 2 and is finished at 3, while grade 6 would still stop at 5.
    int top = std::min<int>(content.item(equip["no"].whole())["grade"].whole(), int(steps.size()));
    // Pieces of slot 4 don't evolve at all. This check also keeps `star` within the table below.
    if (slotOf(equip["no"].whole()) == 4 || star >= top) return {};
    auto [serial, qty] = steps[std::size_t(star)];
    return {(1000 + kind) * 10000 + serial, qty};
}

Value checkEvolution(Call& call) {
    Value equip = call.own.equip(call.whole("equipid"));
    if (equip.isAbsent()) return refuse("equip");
    Need need = evolutionNeed(call.world.content, equip);
    Value stats = Value::list();
    for (const std::string& stat : materialStats(equip["no"].whole()))
        stats.push(stat);
    Value reply = ok({{"star", equip["star"]}, {"statusList", stats}, {"improveGrade", improvableGrade}});
    // For a finished piece the reply carries "max" and none of the material fields.
    if (!need.item) {
        reply.set("info", "max");
        return reply;
    }
    reply.set("itemno", need.item);
    reply.set("useQty", need.qty);
    reply.set("nowQty", call.own.qty(need.item));
    return reply;
}

Value evolve(Call& call) {
    Value equip = call.own.equip(call.whole("equipid"));
    if (equip.isAbsent()) return refuse("equip");
    Need need = evolutionNeed(call.world.content, equip);
    int before = call.own.qty(need.item);
    // The item is tested first, so a fully evolved piece is refused without anything being taken.
    if (!need.item || !call.own.take(need.item, need.qty)) return refuse("item");
    equip.set("star", equip["star"].whole() + 1);
    countTask(call, Task::growth);
    equip = call.own.save(equip);
    return ok({{"star", equip["star"]},
               {"itemno", need.item},
               {"itembqty", before},
               {"itemaqty", before - need.qty},
               {"equip", equip}});
}

// Makes evolution materials from the next lower ones.
Value mixLower(Call& call) {
    int made = call.whole("makeno"), qty = call.whole("qty");
    // `value` of the lower material tells how many of it make one of the next: with a value of 3,
    // making 2 takes 6.
    int lower = made - 1, each = call.world.content.item(lower)["value"].whole();
    // Lets through numbers whose leading part is 1001 to 1299, such as 10010002, so other items
    // can't be made by this way.
    bool isEvolutionMaterial = made / 10000 > 1000 && made / 10000 < 1300;
    if (!isEvolutionMaterial || each <= 0 || qty <= 0 || qty > 9999) return refuse("error");
    int lowerBefore = call.own.qty(lower), before = call.own.qty(made);
    // Having none and having too few are told apart: "noitem" here, "itemqty" below.
    if (!lowerBefore) return refuse("noitem");
    if (!call.own.take(lower, each * qty)) return refuse("itemqty");
    call.own.add(made, qty);
    return ok({{"item", Value::object({{std::to_string(lower), counted(call, lower, lowerBefore)},
                                       {std::to_string(made), counted(call, made, before)}})}});
}

// --- materials and promotion -----------------------------------------------------------------------------

bool isFilled(const Value& equip, const Value& needed, int slot) {
    // A slot counts as filled when it carries the very material that the piece needs now, so a
    // change of the needed material opens it again.
    return equip[slotName(slot) + "no"].whole() == needed[slotName(slot) + "no"].whole();
}

// Only writes the slot into this copy of the piece: the caller takes the material and saves. Level
// and experience start from 0.
void fill(Value& equip, const Value& needed, int slot) {
    equip.set(slotName(slot) + "no", needed[slotName(slot) + "no"]);
    equip.set(slotName(slot) + "lv", 0);
    equip.set(slotName(slot) + "exp", 0);
}

Value setMaterial(Call& call) {
    Value equip = call.own.equip(call.whole("eqid"));
    const Value& needed = materialsFor(call.world.content, equip);
    int slot = call.whole("eq"), item = call.whole("item");
    // The client names both slot and material, and they must agree with what the content asks for
    // in that slot.
    if (equip.isAbsent() || slot < 1 || slot > 6 || needed[slotName(slot) + "no"].whole() != item)
        return refuseSaying("この素材はセットできません");
    if (isFilled(equip, needed, slot)) return refuseSaying("すでにセットしています");
    int level = call.world.content.item(item)["equipLevel"].whole();
    if (equip["lv"].whole() < level)
        return refuseSaying("熟練Lv" + std::to_string(level) + "からセットできます");
    if (!call.own.take(item, 1)) return refuseSaying("素材を持っていません");
    fill(equip, needed, slot);
    // The first promotion is part of the tutorial, which shows the player one slot only.
    bool isGuided = !call.player.hasFlag("weaponMix") && !call.player.notes.has("guidedSlots");
    // The other slots are filled without taking any material. The note set below lets this happen
    // once only.
    for (int other = 1; isGuided && other <= 6; other++)
        if (!isFilled(equip, needed, other)) fill(equip, needed, other);
    if (isGuided) call.player.notes.set("guidedSlots", 1);
    if (call.player.isInTutorial()) call.player.setFlag("weaponSlotSet");
    return ok({{"no", item}, {"qty", call.own.qty(item)}, {"equip", call.own.save(equip)}});
}

Value setAllMaterials(Call& call) {
    Value equip = call.own.equip(call.whole("eqid")), used = Value::list();
    const Value& needed = materialsFor(call.world.content, equip);
    if (equip.isAbsent() || needed.isAbsent()) return ok({{"item", used}});
    for (int slot = 1; slot <= 6; slot++) {
        int item = needed[slotName(slot) + "no"].whole(), before = call.own.qty(item);
        bool isReady = equip["lv"].whole() >= call.world.content.item(item)["equipLevel"].whole();
        // The order matters: `take` comes last, so a material is spent only when the slot is open
        // and the level suffices. A slot that fails any of the three is passed over and the rest
        // go on.
        if (isFilled(equip, needed, slot) || !isReady || !call.own.take(item, 1)) continue;
        fill(equip, needed, slot);
        used.push(Value::object({{"no", item}, {"beforeqty", before}, {"afterqty", before - 1}}));
    }
    Value reply = ok({{"item", used}});
    // One save covers all slots; with nothing set the piece is neither saved nor sent.
    if (!used.empty()) reply.set("equip", call.own.save(equip));
    return reply;
}

Value promote(Call& call) {
    Value equip = call.own.equip(call.whole("eqid"));
    const Content& content = call.world.content;
    const Value& needed = materialsFor(content, equip);
    if (equip.isAbsent() || needed.isAbsent()) return refuse("equipCheck");
    // Nothing is taken here, as the materials were spent when they were set; one open slot is
    // enough to refuse.
    for (int slot = 1; slot <= 6; slot++)
        if (!isFilled(equip, needed, slot)) return Value::object({{"result", "NG"}});
    promoteEquip(content, equip);
    // A player who promotes before the story has come to this point doesn't skip ahead in it.
    if (call.player.story >= storyPromotion) call.player.reachStory(storyPromoted);
    countTask(call, Task::growth);
    return ok({{"equip", call.own.save(equip)}});
}

Value compose(Call& call) {
    int made = call.whole("no");
    Value recipe = recipeOf(call.world.content, made);
    if (recipe.isAbsent()) return refuse("recipe");
    // Paid before the ingredients are checked; if one is missing, the refusal below gives back the
    // money and the ingredients already taken.
    if (!call.player.payMoney(recipe["cost"].whole())) return refuse("money");
    int before = call.own.qty(made);
    Value changed = Value::object();
    for (const Value& ingredient : recipe["recipe"].items()) {
        int no = ingredient["no"].whole(), had = call.own.qty(no);
        if (!call.own.take(no, ingredient["qty"].whole())) return refuse("item");
        changed.set(std::to_string(no), counted(call, no, had));
    }
    call.own.add(made, 1);
    changed.set(std::to_string(made), counted(call, made, before));
    return ok({{"item", changed}});
}

}  // namespace

Script equipment() {
    return {"equipment.php",
            {
                {"checkEquipMax", checkRoom},
                {"equipeq", putOn},
                {"removeeq", takeOff},
                {"recommendEq", recommend},
                {"strengeqCheck", checkEvolution},
                {"strengeq", evolve},
                {"strengItemMix", mixLower},
                {"seteq", setMaterial},
                {"seteqall", setAllMaterials},
                {"promoeq", promote},
                {"composition", compose},
            }};
}

}  // namespace localserver
