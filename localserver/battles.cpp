#include "localserver/battles.h"

#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr int secondsOfWave = 90;

struct Enemy {
    int no = 0;
    bool isBoss = false;
};

std::vector<std::vector<Enemy>> readWaves(const std::string& text) {
    std::vector<std::vector<Enemy>> waves(1);
    for (const std::string& word : split(text, ' ')) {
        bool isBoss = word.ends_with('!');
        if (word == "|")
            waves.emplace_back();
        else if (!word.empty())
            waves.back().push_back(
                {wholeNumber(std::string_view(word).substr(0, word.size() - isBoss)), isBoss});
    }
    return waves;
}

using Deal = std::function<void(Value& entry, const Enemy& enemy)>;

Value makeWaves(const Battle& battle, const Deal& deal) {
    Value waves = Value::object();
    for (const auto& enemies : readWaves(battle.waves)) {
        Value wave = Value::object();
        for (const Enemy& enemy : enemies) {
            Value entry = Value::object({{"no", enemy.no},
                                         {"lv", battle.level},
                                         {"color", 1},
                                         {"rank", 1},
                                         {"drop", Value::list()},
                                         {"gold", goldOf(battle.level) * (enemy.isBoss ? 10 : 1)}});
            if (deal) deal(entry, enemy);
            wave.set(std::to_string(wave.size() + 1), entry);
        }
        waves.set(std::to_string(waves.size() + 1), wave);
    }
    return waves;
}

// The same with what chance puts into purses and chests.
Value dealWaves(Call& call, const Battle& battle) {
    Draws& draws = call.world.draws;
    return makeWaves(battle, [&](Value& entry, const Enemy& enemy) {
        int chests = enemy.isBoss ? 2 : draws.percent(dropChance) ? 1 : 0;
        for (int i = 0; i < chests && !battle.drops.empty(); i++)
            entry.member("drop").push(
                battle.drops[std::size_t(draws.between(0, int(battle.drops.size()) - 1))]);
        int gold = entry["gold"].whole();
        entry.set("gold", draws.between(gold * 9 / 10, gold * 11 / 10));
    });
}

// The same field from three sides.
std::string backgroundsOf(const std::string& name, std::size_t waves) {
    std::string names = name;
    for (std::size_t i = 1; i < waves; i++)
        names += (i % 2 ? ",@" : ",") + name;
    return names;
}

// Of what the client reports, only as much as the waves held.
struct Spoils {
    int gold = 0;
    std::map<int, int> items;
};

Spoils countSpoils(const Value& waves, const Value& kills, const Value& chests) {
    Spoils spoils;
    std::map<int, int> killed, offered;
    for (const auto& [number, wave] : waves.members()) {
        for (const auto& [place, enemy] : wave.members()) {
            int no = enemy["no"].whole();
            if (killed[no]++ < kills[std::to_string(no)].whole()) spoils.gold += enemy["gold"].whole();
            for (const Value& item : enemy["drop"].items())
                offered[item.whole()]++;
        }
    }
    for (const auto& [item, qty] : offered)
        if (int taken = std::clamp(chests[std::to_string(item)].whole(), 0, qty)) spoils.items[item] = taken;
    return spoils;
}

// EXP of a worn piece, with what the result screen shows of it.
Value growPiece(Call& call, const Value& piece, int exp) {
    const Content& content = call.world.content;
    int level = piece["lv"].whole();
    Value grown = addProficiency(call, piece, exp);
    Value entry = Value::object({{"no", piece["no"]},
                                 {"getexp", exp},
                                 {"bexp", piece["exp"]},
                                 {"bmax", proficiencyExp(content, level)},
                                 {"equip", grown}});
    if (level >= proficiencyCap(content, call.player.lv) || !proficiencyExp(content, level))
        entry.set("option", "max");
    else if (int next = proficiencyExp(content, level + 1))
        entry.set("amax", next);
    return entry;
}

Value growHero(Call& call, Value hero, int exp) {
    addLevels(call, hero, exp);
    hero = call.own.saveHero(hero);
    return Value::object({{"aLv", hero["lv"]}, {"aexp", hero["exp"]}, {"power", hero["power"]}});
}

// Lucky parties find more: every hundred points of luck is one more try.
void addLuck(Call& call, const std::vector<Value>& heroes, const Spoils& spoils, Value& reply) {
    constexpr double chance = 35;
    int luck = 0, found = 0;
    for (const Value& hero : heroes)
        luck += call.world.content.table("masters/heroMasters")[hero["no"].whole()]["defLUC"].whole();
    Value items = Value::object(), view = Value::list();
    for (int tries = luck / 100; tries > 0 && !spoils.items.empty(); tries--) {
        if (!call.world.draws.percent(chance)) continue;
        auto item =
            std::next(spoils.items.begin(), call.world.draws.between(0, int(spoils.items.size()) - 1));
        std::string no = std::to_string(item->first);
        call.own.add(item->first, 1);
        items.set(no, items[no].whole() + 1);
        view.push(Value::object({{no, 1}}));
        found++;
    }
    reply.set("luckTotal", luck);
    reply.set("luckDropCnt", found);
    reply.set("luckDrop", found ? items : Value(""));
    reply.set("luckDropView", view);
}

}  // namespace

Value wavesOf(const Battle& battle) { return makeWaves(battle, nullptr); }

Value startBattle(Call& call, const Battle& battle) {
    Value waves = dealWaves(call, battle);
    int seed = call.world.draws.between(1, 99999999);
    call.player.notes.set(
        "battle",
        Value::object(
            {{"mode", battle.mode}, {"id", battle.id}, {"waves", waves}, {"time", call.world.now()}}));
    Value reply = ok({{"timeOver", seed},
                      {"timeLimit", secondsOfWave},
                      {"wave", waves.dump()},
                      {"rules", battle.rules},
                      {"battleImg", backgroundsOf(battle.background, waves.size())},
                      {"autoOK", 1},
                      {"replayOK", 1},
                      {"starView", 1}});
    if (!battle.music.empty()) reply.set("bgm", battle.music);
    return reply;
}

bool isOpenBattle(const Call& call, const std::string& mode) {
    const Value& battle = call.player.notes["battle"];
    return battle["mode"].text("") == mode && battle["id"].text("") == call.text("cid");
}

Value rewardBattle(Call& call, int battleLevel, const std::vector<Value>& heroes) {
    int exp = partyExp(call.world.content, battleLevel) / 2;
    int growth = proficiencyExp(call.world.content, battleLevel) / 2;
    Spoils spoils = countSpoils(call.player.notes["battle"]["waves"], Value::parse(call.text("edata")),
                                Value::parse(call.text("idata")));
    closeBattle(call);
    int level = call.player.lv;
    Value levelup = addPartyExp(call, exp);
    call.player.money += spoils.gold;
    for (const auto& [item, qty] : spoils.items)
        giveItem(call, item, qty);
    Value pieces = Value::object(), grown = Value::object();
    for (const Value& hero : heroes) {
        Value list = Value::list();
        for (const Value& piece : call.own.wornBy(hero))
            list.push(growPiece(call, piece, growth));
        pieces.set(hero["no"].text(""), list);
        grown.set(hero["no"].text(""), growHero(call, call.own.hero(hero["no"].whole()), growth));
    }
    Value reply = ok({{"stamina", call.player.stamina},
                      {"money", call.player.money},
                      {"lv", level},
                      {"campexp", exp},
                      {"equiplv", pieces},
                      {"herolv", grown}});
    if (!levelup.isAbsent()) reply.set("levelup", levelup);
    addLuck(call, heroes, spoils, reply);
    countDeed(call, "battle");
    return reply;
}

void closeBattle(Call& call) { call.player.notes.remove("battle"); }

std::vector<Value> partyOf(Call& call, const std::string& type) {
    std::vector<Value> heroes;
    for (int no : numbersIn(call.player.notes["parties"][type].text("")))
        if (Value hero = call.own.hero(no); !hero.isAbsent()) heroes.push_back(hero);
    return heroes.empty() ? call.own.heroes() : heroes;
}

Value describeEnemies(const std::string& waves) {
    constexpr std::size_t most = 5;  // the window has room for so many
    std::map<int, bool> kinds;
    for (const auto& wave : readWaves(waves))
        for (const Enemy& enemy : wave)
            kinds[enemy.no] |= enemy.isBoss;
    Value shown = Value::object();
    for (auto kind = kinds.rbegin(); kind != kinds.rend() && shown.size() < most; ++kind) {
        Value fix = Value::object();
        if (kind->second) fix.set("icon", "boss");
        shown.set(std::to_string(shown.size() + 1),
                  Value::object({{"no", kind->first}, {"rank", 1}, {"color", 1}, {"fix", fix}}));
    }
    return shown;
}

Value describeDrops(const std::vector<int>& drops) {
    Value shown = Value::object();
    for (int item : drops)
        shown.set(std::to_string(shown.size() + 1), item);
    return shown;
}

std::vector<int> numbersIn(const std::string& text) {
    std::vector<int> numbers;
    int number = -1;
    for (char sign : text + " ") {
        if (sign >= '0' && sign <= '9' && number < 100000000)
            number = std::max(0, number) * 10 + (sign - '0');
        else if (number >= 0)
            numbers.push_back(std::exchange(number, -1));
    }
    return numbers;
}

}  // namespace localserver
