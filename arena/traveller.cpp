/*
 * Plays an account against the local server by sending it the requests of a client, from signing
 * up to collecting the reward of a fight. nextStage picks a stage, enter chooses the party and
 * lets begin turn the server's reply into a BattlePlan, fightOut can fight it, and leave reports
 * the outcome. begin stores the open fight in quest_, helper_ and plan_, and the report reads
 * them, so leave must follow the begin it belongs to. The victories, defeats and level kept by the
 * reports steer the next choices.
 */
#include "arena/traveller.h"

#include "arena/drawn_fight.h"
#include "battle/battle.h"
#include "battle/battle_records.h"
#include "battle/stage.h"
#include "engine/strings.h"
#include "localserver/campaign.h"
#include "localserver/form.h"
#include "localserver/own.h"
#include "localserver/stats.h"
#include "shell/text_helpers.h"
#include "tools/folders.h"

#include <stdexcept>
#include <unistd.h>

namespace {

constexpr const char* identity = "AAAAAAAA-0000-4000-8000-000000000001-1700000000";
constexpr std::int64_t firstMorning = 1704070800;  // a Monday, 10 o'clock in Japan
constexpr int untilRested = 5 * 3600;              // when he is out of stamina
constexpr std::size_t lessons = 4;                 // the first stages, to which nobody comes along
constexpr std::string_view withoutDraws = R"({"order":"newcomers","set":{"story":10000}})";

std::filesystem::path emptyFolder() {
    // The process id keeps runs side by side apart. Whatever an earlier process with the same id
    // left there is removed first, so that the server starts without old state.
    auto folder = std::filesystem::temp_directory_path() / ("campaign_" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "downloads");
    return folder;
}

bool isOk(const Value& reply) { return reply["result"].text("") == "OK"; }

// Rules that take all force from one kind of hero.
bool isUseless(const localserver::Content& content, const Value& hero, int rules) {
    constexpr std::string_view lines = " mfmbbbffm";  // where each kind of weapon fights: front, middle, back
    constexpr int firstElement = 11, firstLine = 20, onlyElement = 201;
    const Value& master = content.table("masters/heroMasters")[hero["no"].whole()];
    const Value& weapon = content.item(hero["equip1no"].whole());
    std::string type = weapon["attackType"].text(""), gender = master["gender"].text("");
    // The weapon's attack type goes before the hero's own, and so does its element below. The
    // hero's counts only where the weapon has none.
    if (type.empty()) type = master["attackType"].text("");
    int element = weapon["attribute"].whole() ? weapon["attribute"].whole() : master["atb"].whole();
    // Weapon 50012 is of kind 5, and lines[5] is 'b', the back. Without a weapon the index is 0, a
    // blank that matches no line. The remainder keeps the index inside the ten characters.
    char line = lines[std::size_t(hero["equip1no"].whole()) / 10000 % lines.size()];
    // Rule 13 takes the force from element 3 alone, since 11 + 3 - 1 = 13. Rule 203 does the
    // reverse and spares only element 3. Rules 20, 21 and 22 hit the front, middle and back.
    return (rules == 1 && type == "p") || (rules == 2 && type == "m") || (rules == 3 && gender == "m") ||
           (rules == 4 && gender == "f") || rules == firstElement + element - 1 ||
           (rules >= onlyElement && rules < onlyElement + 6 && rules != onlyElement + element - 1) ||
           (rules == firstLine && line == 'f') || (rules == firstLine + 1 && line == 'm') ||
           (rules == firstLine + 2 && line == 'b');
}

// Judged by the weapon in his hand, not by the hero, so another weapon can change the answer.
bool canHeal(const Value& hero) {
    constexpr int rod = 5;
    return hero["equip1no"].whole() / 10000 == rod;
}

// Chapter after chapter. For the hard stages he comes back when he has seen the next one, too.
int turnOf(const Value& stage) {
    int type = stage["type"].whole(), chapter = stage["chapter"].whole();
    bool isOnRoad = type == localserver::normalStage || type == localserver::subQuest;
    // Chapter 3 gives 6 on the road and 2 * 4 + 1 = 9 for its hard stages. That falls after the
    // road of chapter 4, which is 8, and before that of chapter 5, which is 10.
    return isOnRoad ? 2 * chapter : 2 * (chapter + 1) + 1;
}

std::string tallyOf(const std::map<int, int>& counts) {
    Value tally = Value::object();
    for (const auto& [no, count] : counts)
        tally.set(std::to_string(no), count);
    // Without any entries the server is sent the word null and not an empty object. Two of number
    // 101 become {"101":2}.
    return counts.empty() ? "null" : tally.dump();
}

}  // namespace

// The members are built in the order of their declaration, so the folder exists before the server
// is given its paths. Seed, orders and clock are set before signUp, so that the account is already
// made under them.
Traveller::Traveller(unsigned seed, Habits habits)
    : folder_(emptyFolder()),
      content_(contentFolder()),
      server_({folder_ / "state", contentFolder(), folder_ / "downloads"}),
      habits_(habits) {
    server_.seed(seed);
    server_.order(Value::parse(habits.isGuided ? withoutDraws : skipTutorial));
    // This clock stands still, so the hour at which the program runs has no influence. Time moves
    // on through the orders of pass.
    server_.setClock([] { return firstMorning; });
    signUp();
    if (!habits.isGuided) visitTown();  // who is, is led there after his lessons
}

Traveller::~Traveller() { std::filesystem::remove_all(folder_); }

// MID in a request stands for the number of his account: for account 7, "mid@MID" is sent as
// "mid@7". Requests that use it need signUp to have set account_ first.
std::string Traveller::send(const std::string& script, const std::string& request) {
    std::string text = request;
    replaceAll(text, "MID", std::to_string(account_));
    return server_.answer({"/php/" + script, escape(text) + "=" + identity}).body;
}

Value Traveller::ask(const std::string& script, const std::string& request) {
    return Value::parse(send(script, request));
}

bool Traveller::does(const std::string& script, const std::string& request) {
    return isOk(ask(script, request));
}

void Traveller::pass(int seconds) { server_.order(Value::object({{"order", "clock"}, {"ahead", seconds}})); }

// The first request saves a row with his identity, the second reads back the id that it was given.
// Only then can init be sent, because its MID is filled from account_.
void Traveller::signUp() {
    std::string mine = "`oudid` LIKE '" + std::string(identity) + "'";
    send("dbioa.php",
         "findCase@save&table@ids&key@`id`=&values@oudid=" + std::string(identity) + "&autoTime@false");
    account_ = ask("dbioa.php",
                   "type@first&findCase@load&table@ids&key@" + mine + "&limit@1&offset@0&order@id ASC")["id"]
                   .whole();
    if (!account_) throw std::runtime_error("the server takes no new player");
    send("init.php", "proc@init&mid@MID");
}

bool Traveller::mayEnter(const Value& stage) {
    return does("main_campaign.php", "t@opencheck&mid@MID&cid@" + stage["no"].text(""));
}

int Traveller::nextStage() {
    const Value* next = nullptr;
    for (const Value& stage : content_.table("stages").rows) {
        int no = stage["no"].whole();
        bool isSooner = !next || turnOf(stage) < turnOf(*next);
        if (habits_.isGuided && stage["type"].whole() != localserver::normalStage) continue;
        // mayEnter stands last because it costs a request to the server, which is spared for
        // stages that could not be chosen anyway. Among stages of the same turn the first in the
        // table wins.
        if (isSooner && !won_.contains(no) && !givenUp_.contains(no) && mayEnter(stage)) next = &stage;
    }
    return next ? (*next)["no"].whole() : 0;
}

int Traveller::trainingStage(int before) {
    const auto& stages = content_.table("stages").rows;
    int last = 0;
    // Goes backwards and lets before run below zero. With stages 1 to 5 won and before at 2, it
    // passes 5 and 4 and stops at 3. If he has won fewer than that, the earliest one found
    // remains.
    for (auto stage = stages.rbegin(); stage != stages.rend() && before >= 0; ++stage) {
        bool isOnRoad = (*stage)["type"].whole() == localserver::normalStage;
        if (!isOnRoad || localserver::isMeantToBeLost(*stage) || !won_.contains((*stage)["no"].whole()))
            continue;
        last = (*stage)["no"].whole();
        before--;
    }
    return last;
}

std::vector<Value> Traveller::heroes() {
    Value rows = ask("localdbgetfunc.php", "t@getHeros&mid@MID");
    std::vector<Value> heroes(rows.items().begin(), rows.items().end());
    std::ranges::stable_sort(heroes, std::ranges::greater(),
                             [](const Value& hero) { return hero["power"].whole(); });
    return heroes;
}

// The strongest of those whom the rule leaves their force. A helper takes the fifth place,
// and one of them can heal, unless he goes by power alone.
std::vector<Value> Traveller::partyFor(int rules) {
    std::vector<Value> all = heroes();
    // Those who keep their force move to the front, and both groups stay sorted by power. The
    // first five are then taken from the whole list, so weak choices fill up a party that would be
    // too small.
    auto useless = std::ranges::stable_partition(
        all, [&](const Value& hero) { return !isUseless(content_, hero, rules); });
    std::vector<Value> party(all.begin(), all.begin() + std::min(places, all.size()));
    // From here on the list holds only heroes whom the rule spares, so the healer below is one of
    // them too.
    all.erase(useless.begin(), useless.end());
    Value helper = won_.size() < lessons || habits_.isLoner ? Value() : helperFor(rules);
    // In a full party the fifth makes room only for a stronger helper. An absent helper has power
    // 0 and replaces nobody.
    if (party.size() == places && party.back()["power"].whole() < helper["power"].whole()) party.pop_back();
    if (party.size() < places && !helper.isAbsent()) party.push_back(helper);
    if (habits_.goesByPower) return party;
    // The strongest healer takes the fourth place, as the fifth may be the helper's. He cannot be
    // in the party twice, since this is reached only when nobody in it can heal.
    if (std::ranges::none_of(party, canHeal) && party.size() == places)
        if (auto healer = std::ranges::find_if(all, canHeal); healer != all.end())
            party[places - 2] = *healer;
    return party;
}

// Those who can be chosen without scrolling, or all. Friends stand before all others.
Value::Items Traveller::firstHelpers() {
    constexpr std::size_t rowsOfPage = 3;
    Value::Items players = ask("friend.php", "t@coopMember&mid@MID")["list"].items();
    std::ranges::stable_sort(players, std::greater(),
                             [](const Value& player) { return player["follow"].whole(); });
    if (!habits_.goesByPower) players.resize(std::min(rowsOfPage, players.size()));
    return players;
}

// The strongest on the first page, with the columns of a hero. He is asked to follow him, and does.
Value Traveller::helperFor(int rules) {
    Value best;
    for (const Value& player : firstHelpers()) {
        // The columns are named like those of his own heroes, so that isUseless and canHeal can
        // read both. The owner column is what tells begin that this one is borrowed.
        Value hero =
            Value::object({{"no", localserver::wholeNumber(split(player["avatar"].text(""), "-")[0])},
                           {"owner", player["mid"]},
                           {"equip1no", player["weapon"]["no"]},
                           {"power", player["power"]}});
        // An empty best counts as power 0, so the first usable player with any power is taken. A
        // tie keeps the earlier one.
        bool isStronger = hero["power"].whole() > best["power"].whole();
        if (isStronger && !isUseless(content_, hero, rules)) best = hero;
    }
    return best;
}

Value Traveller::sheetOf(int owner, int no, const Value& levels) {
    std::string request = "proc@param&mid@" + std::to_string(owner) + "&cno@" + std::to_string(no);
    // Depends on quest_, which begin therefore sets before it asks for any sheet.
    if (quest_.mode == "crusade") request += "&crusadeMid@MID";
    if (levels.isObject()) request += "&epara@" + levels.dump();
    return ask("heropage.php", request)["sum"];
}

Fighter Traveller::memberOf(int owner, int no, const std::string& place, const Value& levels) {
    Value sheet = sheetOf(owner, no, levels);
    sheet.set("no", no);
    sheet.set("masterNo", no);
    // The place is the key under which the battle's outcome is searched for this fighter, as
    // reportCrusade does.
    sheet.set("dataIndex", place);
    return fighterOf(content_, sheet);
}

BattlePlan Traveller::enter(int no) {
    int rules = content_.table("stages")[no]["rules"].whole();
    return begin({"campaign", "proc_campaign.php", std::to_string(no), rules}, partyFor(rules));
}

BattlePlan Traveller::begin(Quest quest, const std::vector<Value>& party) {
    quest_ = std::move(quest);
    std::string own;
    // Cleared for each fight, or a helper of the last one would be asked to follow again.
    power_ = helper_ = 0;
    for (const Value& hero : party) {
        if (hero.has("owner")) helper_ = hero["owner"].whole();
        // Only his own heroes are saved as the party, as in "10001,10002". The helper's power
        // still counts.
        if (!hero.has("owner")) own += (own.empty() ? "" : ",") + hero["no"].text("");
        power_ += hero["power"].whole();
    }
    send("party.php", "proc@save&mid@MID&type@" + quest_.mode + "&data@" + own);

    std::string text;
    // A reply that speaks of stamina means that he is too tired. He rests five hours and asks
    // again until it no longer does.
    while ((text = send(quest_.script, "t@start&mid@MID&cid@" + quest_.id)).find("stamina") !=
           std::string::npos)
        rest(untilRested);
    // The waves are JSON inside a text of the reply, so they are parsed a second time.
    Value reply = Value::parse(text), waves = Value::parse(reply["wave"].text(""));
    if (!isOk(reply)) throw std::runtime_error(quest_.mode + " " + quest_.id + ": " + text);

    plan_ = {};
    plan_.mode = quest_.mode;
    // The seed comes from the server's reply, so the plan alone fixes it for the fight.
    plan_.seed = std::uint64_t(reply["timeOver"].num(0));
    plan_.stageRule = reply["rules"].whole();
    plan_.timeLimit = reply["timeLimit"].whole();
    plan_.isAuto = true;
    for (const Value& hero : party) {
        int owner = hero["owner"].whole(account_), no = hero["no"].whole();
        plan_.party.push_back(memberOf(owner, no, owner == account_ ? std::to_string(no) : "helper"));
    }
    // A guest of the stage joins after the party and may be a sixth fighter. He gets the levels of
    // the first enemy in the first wave.
    if (int guest = localserver::wholeNumber(split(reply["heroAdd"].text(""), "-")[0]); guest > 0)
        plan_.party.push_back(memberOf(account_, guest, "guest", waves["1"]["1"]));
    std::map<std::string, Value> sheets;
    for (const Value& wave : waves.sequence()) {
        auto& enemies = plan_.waves.emplace_back();
        for (const Value& entry : wave.sequence()) {
            int no = entry["no"].whole(), place = int(enemies.size()) + 1;
            bool isRival = no < localserver::firstMonster;
            // The server is asked once for each enemy number. Later entries with that number reuse
            // the sheet, and withWaveEntry adds what belongs to the single entry.
            Value& sheet = sheets[entry["no"].text("")];
            if (sheet.isAbsent())
                sheet =
                    isRival ? sheetOf(localserver::wholeNumber(quest_.id), no) : sheetOf(account_, no, entry);
            enemies.push_back(
                fighterOf(content_, withWaveEntry(sheet, entry, int(plan_.waves.size()), place)));
        }
    }
    return plan_;
}

void Traveller::leave(const BattleOutcome& outcome, int seconds) {
    // The clock moves before the report, so that the server sees the fight end as late as it did.
    pass(seconds);
    report(outcome);
    // With fightsADay at 0 this never holds, because the count is at least 1 after the increment.
    if (++fightsToday_ == habits_.fightsADay) sleep();
}

void Traveller::report(const BattleOutcome& outcome) {
    if (quest_.mode == "crusade") return reportCrusade(outcome);
    // A stage that is meant to be lost is reported with loseEV and paid whatever the outcome. Any
    // other defeat outside the crusade sends nothing. For a special quest his level is noted, so
    // that specialQuest leaves it alone until that changes.
    bool isStory = localserver::isMeantToBeLost(Value::object({{"rules", quest_.rules}}));
    if (!isStory && outcome.end != BattleEnd::won) {
        if (quest_.mode == "ordeal") lostSpecials_[quest_.id] = level_;
        return;
    }
    takeRewards(ask(quest_.script, isStory ? "t@loseEV&mid@MID&cid@" + quest_.id : victory(outcome)));
}

std::string Traveller::victory(const BattleOutcome& outcome) const {
    // At least one star is reported, even if the outcome counts none.
    return "t@clear&mid@MID&cid@" + quest_.id + "&edata@" + tallyOf(outcome.killTally) + "&idata@" +
           tallyOf(outcome.dropTally) + "&clear@" + std::to_string(std::max(1, outcome.survivorStars));
}

void Traveller::takeRewards(const Value& reply) {
    if (!isOk(reply))
        throw std::runtime_error(quest_.mode + " " + quest_.id + " is not paid: " + reply.dump());
    if (helper_) send("friend.php", "t@gofollow&mid@MID&emid@" + std::to_string(helper_));
    if (quest_.mode == "campaign") won_.insert(localserver::wholeNumber(quest_.id));
    if (quest_.mode == "ordeal") wonSpecials_[quest_.id]++;
    // The level after a rise goes first, then the plain one of the reply. If both are missing, the
    // old level stays.
    level_ = reply["levelup"]["aLv"].whole(reply["lv"].whole(level_));
    victories_++;
    bool isLearning = habits_.isGuided && victories_ <= int(lessons);
    if (isLearning) followTutorial();
    // He walks to town after every second paid report. A guided player is still learning during
    // the first four, so his second brings no walk and his fourth is the first that does.
    if (victories_ % victoriesAWalk == 0 && (!isLearning || victories_ == int(lessons))) visitTown();
}

Fought fightOut(const BattlePlan& plan) {
    Battle battle(plan);
    while (!battle.isOver())
        battle.step();
    return {battle.outcome(), double(battle.steps()) / fps};
}

// The plan is a copy, so turning AUTO off does not reach the caller's. The hand acts before each
// step, so its orders count in that same step.
Fought fightOut(BattlePlan plan, const Hand& hand) {
    plan.isAuto = false;
    Battle battle(plan);
    while (!battle.isOver()) {
        hand.play(battle);
        battle.step();
    }
    return {battle.outcome(), double(battle.steps()) / fps};
}
