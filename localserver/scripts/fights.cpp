// Fights that stand alone, one a row of content/fights.csv: tactics training, trials and the time rift.
#include "localserver/rooms.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value start(Call& call, const char* mode) {
    const Value& fight = call.world.content.table("fights")[call.whole("cid")];
    if (fight["mode"].text("") != mode) return refuseSaying("まだいけません");
    Battle battle = {.mode = mode,
                     .id = fight["no"].text(""),
                     .stamina = fight["stamina"].whole(),
                     .waves = fight["waves"].text(""),
                     .level = fight["lv"].whole(),
                     .rules = fight["rules"].whole(),
                     .background = fight["background"].text(""),
                     .drops = numbersIn(fight["drops"].text(""))};
    return call.form.has("multi") ? startTogether(call, battle) : startBattle(call, battle);
}

Value clear(Call& call, const char* mode) {
    return isCredible(call, mode) ? rewardBattle(call) : refuse("error");
}

Value loseForStory(Call& call, const char* mode) {
    return isLostForStory(call, mode) ? ok() : refuse("error");
}

}  // namespace

Script tacticsTraining() {
    return {"tacticstraining.php",
            {{"start", [](Call& call) { return start(call, "challenge"); }},
             {"clear", [](Call& call) { return clear(call, "challenge"); }},
             {"loseEV", [](Call& call) { return loseForStory(call, "challenge"); }}}};
}

Script trial() {
    return {"trial.php",
            {{"start", [](Call& call) { return start(call, "trial"); }},
             {"clear", [](Call& call) { return clear(call, "trial"); }},
             {"loseEV", [](Call& call) { return loseForStory(call, "trial"); }}}};
}

Script timeRift() {
    return {"timeRift.php",
            {{"start", [](Call& call) { return start(call, "timeRift"); }},
             {"clear", [](Call& call) { return clear(call, "timeRift"); }},
             {"loseEV", [](Call& call) { return loseForStory(call, "timeRift"); }}}};
}

}  // namespace localserver
