// Fights that stand alone, one a row of content/fights.csv: tactics training, trials and the time rift.
#include "localserver/rooms.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

template <const char* mode>
Value start(Call& call) {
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

template <const char* mode>
Value clear(Call& call) {
    return isCredible(call, mode) ? rewardBattle(call) : refuse("error");
}

template <const char* mode>
Value loseForStory(Call& call) {
    return isLostForStory(call, mode) ? ok() : refuse("error");
}

// `mode` is the word by which clients, and the rows of the content, call such a fight.
template <const char* mode>
std::vector<Command> commands() {
    return {{"start", start<mode>}, {"clear", clear<mode>}, {"loseEV", loseForStory<mode>}};
}
constexpr char challenge[] = "challenge", trialFight[] = "trial", riftFight[] = "timeRift";

}  // namespace

Script tacticsTraining() { return {"tacticstraining.php", commands<challenge>()}; }
Script trial() { return {"trial.php", commands<trialFight>()}; }
Script timeRift() { return {"timeRift.php", commands<riftFight>()}; }

}  // namespace localserver
