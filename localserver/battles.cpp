/*
 * Starts battles and judges what the client reports about them. The start takes the stamina and
 * writes a note "battle" for the player, with the waves exactly as they are sent out. The report
 * is later held against this note: the same battle, enough time, heroes who could be there, and no
 * more enemies or items than were dealt. A player has one such note, so a new start replaces the
 * one before, and closing the battle removes it.
 */
#include "localserver/battles.h"

#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

constexpr int secondsOfWave = 90;

// One field after the other, a single one from three sides.
std::string backgroundsOf(const std::string& names, std::size_t waves) {
    // "forest" with three waves gives "forest,@forest,forest"; "a|b" gives "a,b,a".
    std::vector<std::string> fields = split(names, '|');
    if (fields.size() == 1) fields.push_back("@" + names);
    std::string all = fields[0];
    for (std::size_t i = 1; i < waves; i++)
        all += "," + fields[i % fields.size()];
    return all;
}

std::string numbersOf(const std::vector<Value>& heroes) {
    std::string numbers;
    for (const Value& hero : heroes)
        numbers += (numbers.empty() ? "" : ",") + hero["no"].text("");
    return numbers;
}

// Nobody wins faster, at the highest speed of the battle's buttons and with a special ready in every wave but
// the first.
double shortestFight(std::size_t waves) {
    constexpr double topSpeed = 2.5, steps = 60;
    constexpr double walkIn = 93 / steps, blow = 40 / steps, change = 1.05, victory = 3;
    // Three waves give (1.55 + 2 + 2.1) / 2.5 + 3 = 5.26 seconds. The speed does not shorten the
    // victory at the end.
    return (walkIn + double(waves) * blow + double(waves - 1) * change) / topSpeed + victory;
}

// How often each number stands in the waves, as an enemy or in a chest.
std::map<int, int> count(const Value& waves, bool areItems) {
    std::map<int, int> found;
    for (const Value& wave : waves.sequence())
        for (const Value& enemy : wave.sequence()) {
            // An enemy that stands in two waves counts twice, and so does an item that lies in two
            // chests.
            if (!areItems) found[enemy["no"].whole()]++;
            for (const Value& item : enemy["drop"].items())
                if (areItems) found[item.whole()]++;
        }
    return found;
}

// `there` is a copy because looking up an unknown number adds it with 0, which then allows no more
// than 0. A quantity that cannot be read becomes -1 and fails. Reporting fewer than were dealt is
// fine, and so is an empty report.
bool isWithin(const Value& reported, std::map<int, int> there) {
    return std::ranges::all_of(reported.members(), [&](const auto& entry) {
        int qty = entry.second.whole(-1);
        return qty >= 0 && qty <= there[wholeNumber(entry.first)];
    });
}

// "10001*10005*0": who the report says has fought. In a room others' heroes stand beside one's own.
bool canHaveFought(const Call& call, const Value& battle) {
    if (battle.has("isShared")) return true;
    std::vector<int> others = numbersIn(battle["guest"].text(""));
    // Keeps only the first number of the guest. Without a guest it adds a 0 instead, so that a 0
    // among the reported heroes passes.
    others.resize(1);
    others.push_back(call.whole("merno"));
    return std::ranges::all_of(numbersIn(call.text("mnos")), [&](int hero) {
        return std::ranges::find(others, hero) != others.end() || !call.own.hero(hero).isAbsent();
    });
}

}  // namespace

Value startBattle(Call& call, const Battle& battle) {
    return startBattle(call, battle, dealWaves(call.world.draws, battle.waves, battle.level, battle.drops));
}

Value startBattle(Call& call, const Battle& battle, const Value& waves) {
    // Comes before the note is written: a refused start leaves the note of an earlier battle as it
    // was.
    if (!spendStamina(call, battle.stamina)) return refuse("stamina");
    call.player.notes.set("battle",
                          Value::object({{"mode", battle.mode},
                                         {"id", battle.id},
                                         {"lv", battle.level},
                                         {"rules", battle.rules},
                                         {"waves", waves},
                                         {"guest", battle.guest},
                                         {"party", numbersOf(partyOf(call.player, call.own, battle.mode))},
                                         {"time", call.world.now()}}));
    // "timeOver" is just a random number here, while the limit for a wave is in "timeLimit". The
    // waves travel as text inside the reply.
    Value reply = ok({{"timeOver", call.world.draws.between(1, 99999999)},
                      {"timeLimit", secondsOfWave},
                      {"wave", waves.dump()},
                      {"rules", battle.rules},
                      {"battleImg", backgroundsOf(battle.background, waves.size())},
                      {"autoOK", 1},
                      {"replayOK", battle.mode == "campaign" && !call.player.isInTutorial() ? 1 : 0},
                      {"starView", 1}});
    if (!battle.music.empty()) reply.set("bgm", battle.music);
    if (!battle.guest.empty()) reply.set("heroAdd", battle.guest);
    return reply;
}

bool isCredible(const Call& call, const std::string& mode, const char* idName) {
    const Value& battle = call.player.notes["battle"];
    // `idName` says which field of the call carries the battle's id. After closeBattle there is no
    // note and its mode reads as empty, so the same report does not count twice.
    if (battle["mode"].text("") != mode || battle["id"].text("") != call.text(idName) ||
        isMeantToBeLost(battle))
        return false;
    const Value& waves = battle["waves"];
    // The clock counts whole seconds, and can be set back.
    double taken = double(call.world.now()) - battle["time"].num(0) + 1;
    // For three waves 5.26 seconds are needed: a difference of 5 on the clock makes 6 and passes,
    // 4 makes 5 and fails. Below 1 the clock has gone back since the start, and the time is not
    // judged.
    bool isLongEnough = taken < 1 || taken >= shortestFight(waves.size());
    return isLongEnough && canHaveFought(call, battle) &&
           isWithin(Value::parse(call.text("edata")), count(waves, false)) &&
           isWithin(Value::parse(call.text("idata")), count(waves, true));
}

void closeBattle(Call& call) { call.player.notes.remove("battle"); }

bool isMeantToBeLost(const Value& battle) {
    int rules = battle["rules"].whole();
    return rules == 99 || rules == 100;
}

bool isLostForStory(Call& call, const std::string& mode) {
    const Value& battle = call.player.notes["battle"];
    // Decided before the note is closed, because `battle` refers into that note. A second call for
    // the same battle answers false.
    bool isMeant = battle["mode"].text("") == mode && battle["id"].text("") == call.text("cid") &&
                   isMeantToBeLost(battle);
    if (isMeant) closeBattle(call);
    return isMeant;
}

std::vector<Value> partyOf(const Player& player, const Own& own, const std::string& type) {
    constexpr std::size_t places = 5;
    const Value& parties = player.notes["parties"];
    std::vector<Value> heroes;
    // A type without a party of its own uses that of the campaign. Numbers of heroes the player
    // does not have are left out, and if nobody remains, all his heroes are taken in their order,
    // cut to five.
    for (int no : numbersIn(parties[parties.has(type) ? type : "campaign"].text("")))
        if (Value hero = own.hero(no); !hero.isAbsent()) heroes.push_back(hero);
    if (heroes.empty()) heroes = own.heroes();
    if (heroes.size() > places) heroes.resize(places);
    return heroes;
}

std::vector<int> numbersIn(const std::string& text) {
    std::vector<int> numbers;
    // -1 means that no number is being read, which keeps a real 0 apart from nothing:
    // "10001*10005*0" gives 10001, 10005 and 0. The space added to the text closes a number at its
    // very end.
    int number = -1;
    for (char sign : text + " ") {
        // The bound lets a number grow to nine digits, which fits an int. A further digit ends the
        // number and is itself dropped.
        if (sign >= '0' && sign <= '9' && number < 100000000)
            number = std::max(0, number) * 10 + (sign - '0');
        else if (number >= 0)
            numbers.push_back(std::exchange(number, -1));
    }
    return numbers;
}

}  // namespace localserver
