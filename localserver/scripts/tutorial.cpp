/*
 * Keeps the player's progress through the tutorial and runs its two draws. saveStory and saveFlag
 * write what the client reports, after checking it against a list or a pattern. Each draw sets its
 * own flag, moves the story on, counts as a gacha task and hands out a fixed item; the flag makes
 * a second try end in an error.
 */
#include "localserver/gachas.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// All that a client may name.
constexpr std::array storySteps = {1000, 1200, 1300, 1400, 1500, 1600, 1700,
                                   1800, 1900, 2000, 2100, 2200, 7777, 10000};

Value saveStory(Call& call) {
    int story = call.whole("story");
    if (std::find(storySteps.begin(), storySteps.end(), story) == storySteps.end()) return refuse("error");
    call.player.reachStory(story);
    // Tells the story as the player record has it after the call, not the number that was asked
    // for.
    return ok({{"story", call.player.story}});
}

Value saveFlag(Call& call) {
    constexpr std::size_t longest = 40;
    const std::string& flag = call.text("flags");
    // Flags are stored side by side in brackets, as in "[gacha1st][gacha2nd]", so a bracket within
    // a name would read as another flag. The unsigned type matters because isalnum is undefined
    // for negative values other than EOF.
    auto isPlain = [](unsigned char sign) { return sign < 128 && std::isalnum(sign); };
    if (flag.empty() || flag.size() > longest || !std::all_of(flag.begin(), flag.end(), isPlain))
        return refuse("error");
    constexpr std::size_t longestOfAll = 4000;
    if (call.player.flags.size() > longestOfAll) return refuse("error");
    call.player.setFlag(flag);
    return ok({{"flags", call.player.flags}});
}

// The tutorial's gachas hold one thing each. The first is a blade that lacks a single material for its first
// promotion, which the player is shown next; the second is as rare as can be, so that everybody has seen that
// once.
constexpr int firstDraw = 20002, secondDraw = 2010004;

// Both tutoGacha commands show this same page; which item comes out is settled by the draw command
// that follows.
Value tutorialGacha(Call&) {
    Value gacha = Value::object({{"id", 1},
                                 {"title", "はじめての流れ星"},
                                 {"gachatype", "1"},
                                 {"price", R"({"1":{"qty":0,"no":"0"}})"},
                                 {"free", 1},
                                 {"freeMax", 1},
                                 {"freeCnt", 1},
                                 {"freeTime", 0},
                                 {"img", R"(["image/document/gacha/star.png"])"},
                                 {"pickup", ""},
                                 {"provide", Value::list()},
                                 {"content", Value::list()}});
    return ok({{"data", Value::list({gacha})}});
}

Value drawFirst(Call& call) {
    if (call.player.hasFlag("gacha1st")) return refuse("error");
    call.player.setFlag("gacha1st");
    call.player.reachStory(storyWeapon);
    countTask(call, Task::gacha);
    Value reply = handOut(call, {firstDraw});
    Value equip = reply["equips"][0]["equip"];
    const Value& needed = materialsFor(call.world.content, equip);
    // Starting at 2 leaves slot 1 as the one still open. The piece is then saved and takes the
    // place of the one in the reply, so that the client sees the filled slots.
    for (int slot = 2; slot <= 6; slot++)
        equip.set(slotName(slot) + "no", needed[slotName(slot) + "no"]);
    reply.set("equips", Value::list({Value::object({{"equip", call.own.save(equip)}})}));
    return reply;
}

Value drawSecond(Call& call) {
    if (call.player.hasFlag("gacha2nd")) return refuse("error");
    call.player.setFlag("gacha2nd");
    call.player.reachStory(storyLastDraw);
    countTask(call, Task::gacha);
    return handOut(call, {secondDraw});
}

}  // namespace

Script tutorial() {
    return {"tutorial.php",
            {
                {"storySave", saveStory},
                {"flagsSave", saveFlag},
                {"tutoGacha1", tutorialGacha},
                {"tutoGacha2", tutorialGacha},
                {"gacha1st", drawFirst},
                {"gacha2nd", drawSecond},
            }};
}

}  // namespace localserver
