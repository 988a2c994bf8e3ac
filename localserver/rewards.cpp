// What a victory brings; declared in battles.h.
#include "localserver/battles.h"
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

// The purses of those whom the report calls beaten.
int goldOfBeaten(const Value& waves, const Value& kills) {
    int gold = 0;
    // How many enemies of each number have been looked at so far. With three of number 7 carrying
    // 10, 20 and 30 gold and a report of two kills, the first two count and bring 30. A report of
    // more kills than there were enemies brings no more than the waves hold.
    std::map<int, int> counted;
    for (const Value& wave : waves.sequence())
        for (const Value& enemy : wave.sequence())
            if (counted[enemy["no"].whole()]++ < kills[enemy["no"].text("")].whole())
                gold += enemy["gold"].whole();
    return gold;
}

std::map<int, int> chestsOf(const Value& reported) {
    std::map<int, int> items;
    // Entries of zero or less are dropped, so each item in the result has at least one piece.
    for (const auto& [item, qty] : reported.members())
        if (qty.whole() > 0) items[wholeNumber(item)] = qty.whole();
    return items;
}

// Whoever lags behind learns faster, so that what is new is soon of use. Who stays at home keeps up so far.
constexpr int lagOfRookie = 10, lagAtHome = 6;  // levels below the party's cap
constexpr int zealOfRookie = 4;                 // times the EXP

bool isBehind(Call& call, const Value& row, int levels) {
    // A row without a level counts as level 1. With a cap of 50, a rookie is at level 40 or below,
    // and at home one learns up to level 44.
    return row["lv"].whole(1) + levels <= proficiencyCap(call.world.content, call.player.lv);
}
bool isRookie(Call& call, const Value& row) { return isBehind(call, row, lagOfRookie); }

// EXP of a worn piece, with what the result screen shows of it.
Value growPiece(Call& call, const Value& piece, int exp) {
    const Content& content = call.world.content;
    // Level and rookie state are taken before the EXP is added. The entry shows the bar as it was
    // in bexp and bmax, and the grown piece in equip.
    int level = piece["lv"].whole();
    bool isNew = isRookie(call, piece);
    if (isNew) exp *= zealOfRookie;
    Value grown = addProficiency(call, piece, exp);
    Value entry = Value::object({{"no", piece["no"]},
                                 {"getexp", exp},
                                 {"bexp", piece["exp"]},
                                 {"bmax", proficiencyExp(content, level)},
                                 {"equip", grown}});
    if (isNew) entry.set("bonus", 1);
    // No further level is possible at the cap or where the present level has no EXP to fill.
    // Otherwise amax is the bar of the following level, left out if that has none.
    if (level >= proficiencyCap(content, call.player.lv) || !proficiencyExp(content, level))
        entry.set("option", "max");
    else if (int next = proficiencyExp(content, level + 1))
        entry.set("amax", next);
    return entry;
}

Value growHero(Call& call, Value hero, int exp) {
    addLevels(call, hero, isRookie(call, hero) ? exp * zealOfRookie : exp);
    // The reply takes power and maxhp from what saveHero gives back, not from the hero handed in.
    hero = call.own.saveHero(hero);
    return Value::object(
        {{"aLv", hero["lv"]}, {"aexp", hero["exp"]}, {"power", hero["power"]}, {"maxhp", hero["maxhp"]}});
}

void growParty(Call& call, const std::vector<Value>& heroes, int exp, Value& reply) {
    Value pieces = Value::object(), grown = Value::object();
    for (const Value& hero : heroes) {
        Value list = Value::list();
        for (const Value& piece : call.own.wornBy(hero))
            list.push(growPiece(call, piece, exp));
        pieces.set(hero["no"].text(""), list);
        // The hero is fetched anew after his pieces have grown, not taken from the list gathered
        // before.
        grown.set(hero["no"].text(""), growHero(call, call.own.hero(hero["no"].whole()), exp));
    }
    // Both lists are set as a whole here, while growAtHome adds to them. It must therefore run
    // afterwards, or its entries would be lost.
    reply.set("equiplv", pieces);
    reply.set("herolv", grown);
}

// They hear all about it.
void growAtHome(Call& call, const std::vector<int>& party, int exp, Value& reply) {
    auto isLearning = [&](const Value& row) { return isBehind(call, row, lagAtHome); };
    for (const Value& hero : call.own.heroes()) {
        int no = hero["no"].whole();
        if (std::ranges::find(party, no) != party.end()) continue;
        Value pieces = Value::list();
        // growPiece still applies the rookie factor: with a cap of 50, a piece at level 42 gets
        // the plain EXP and one at level 38 four times as much.
        for (const Value& piece : call.own.wornBy(hero))
            if (isLearning(piece)) pieces.push(growPiece(call, piece, exp));
        // A hero is left out of the reply only when neither he nor a piece of his learns. If just
        // a piece does, he goes through growHero with 0 EXP, so that his values are shown with it.
        if (pieces.empty() && !isLearning(hero)) continue;
        reply.member("equiplv").set(std::to_string(no), pieces);
        reply.member("herolv").set(std::to_string(no),
                                   growHero(call, call.own.hero(no), isLearning(hero) ? exp : 0));
    }
}

// Ten memories of a hero raise his rank, then twenty, and so on. One rises after each fight.
void raiseRank(Call& call, const std::vector<Value>& heroes, Value& reply) {
    constexpr int highest = 5, memoriesEach = 10;
    for (const Value& fighter : heroes) {
        // The memories of hero 12 are item 60012.
        int no = fighter["no"].whole(), memory = no + 60000;
        // The copies in heroes date from before the growth, so the rank is set on a fresh one that
        // has it.
        Value hero = call.own.hero(no);
        // From rank 1 to 2 takes 10 memories, from 4 to 5 takes 40, the whole way 100.
        int rank = hero["rank"].whole(1), needed = memoriesEach * rank;
        // take is asked last, so a hero of the highest rank gives up nothing. Whoever has too few
        // is passed over for the next in the party.
        if (rank >= highest || !call.own.take(memory, needed)) continue;
        hero.set("rank", rank + 1);
        hero = call.own.saveHero(hero);
        reply.set("heroRankUp", Value::object({{"hero", no},
                                               {"rank", rank + 1},
                                               {"useInfo", needed},
                                               {"apower", hero["power"]},
                                               {"maxhp", hero["maxhp"]}}));
        return;
    }
}

// Lucky parties find more: every hundred points of luck is one more try.
void addLuck(Call& call, const std::vector<Value>& heroes, const std::map<int, int>& chests, Value& reply) {
    constexpr double chance = 35;
    int luck = 0, found = 0;
    for (const Value& hero : heroes)
        luck += call.world.content.table("masters/heroMasters")[hero["no"].whole()]["defLUC"].whole();
    Value items = Value::object(), view = Value::list();
    // Luck of 250 gives two tries, and the remaining 50 points do nothing. Without chests there is
    // nothing to copy, so no draw is made.
    for (int tries = luck / 100; tries > 0 && !chests.empty(); tries--) {
        if (!call.world.draws.percent(chance)) continue;
        // Picks among the kinds of item, so one that came ten times is no likelier than one that
        // came once.
        auto item = std::next(chests.begin(), call.world.draws.between(0, int(chests.size()) - 1));
        std::string no = std::to_string(item->first);
        call.own.add(item->first, 1);
        // Two finds of item 5 become one entry with 2 here, but two entries with 1 each in the
        // view.
        items.set(no, items[no].whole() + 1);
        view.push(Value::object({{no, 1}}));
        found++;
    }
    reply.set("luckTotal", luck);
    reply.set("luckDropCnt", found);
    // Without a find this is an empty text, not an empty object.
    reply.set("luckDrop", found ? items : Value(""));
    reply.set("luckDropView", view);
}

}  // namespace

Value rewardBattle(Call& call) {
    // Copied before closeBattle, because level, waves and party are still read from it below.
    Value battle = call.player.notes["battle"];
    closeBattle(call);
    // The party's level before addPartyExp; the reply names this one, while the growth further
    // down reads call.player.lv again for its caps.
    int battleLevel = battle["lv"].whole(), level = call.player.lv;
    int exp = victoryExp(call.world.content, battleLevel);
    Value levelup = addPartyExp(call, exp);
    call.player.money += goldOfBeaten(battle["waves"], Value::parse(call.text("edata")));
    std::map<int, int> chests = chestsOf(Value::parse(call.text("idata")));
    for (const auto& [item, qty] : chests)
        giveItem(call, item, qty);

    std::vector<int> party = numbersIn(battle["party"].text(""));
    std::vector<Value> heroes;
    for (int no : party)
        heroes.push_back(call.own.hero(no));
    Value reply =
        ok({{"stamina", call.player.stamina}, {"money", call.player.money}, {"lv", level}, {"campexp", exp}});
    if (!levelup.isAbsent()) reply.set("levelup", levelup);
    // Half the proficiency EXP of the battle's level, rounded down: 75 gives 37. Party and those
    // at home start from the same amount.
    int learnt = proficiencyExp(call.world.content, battleLevel) / 2;
    growParty(call, heroes, learnt, reply);
    growAtHome(call, party, learnt, reply);
    raiseRank(call, heroes, reply);
    addLuck(call, heroes, chests, reply);
    countTask(call, Task::battle);
    return reply;
}

}  // namespace localserver
