#include "arena/traveller.h"

#include "arena/drawn_fight.h"
#include "battle/battle_records.h"
#include "engine/strings.h"
#include "localserver/campaign.h"
#include "localserver/form.h"
#include "localserver/own.h"
#include "shell/text_helpers.h"

#include <stdexcept>
#include <unistd.h>

namespace {

constexpr const char* identity = "AAAAAAAA-0000-4000-8000-000000000001-1700000000";
constexpr std::int64_t firstMorning = 1704070800;  // a Monday, 10 o'clock in Japan
constexpr std::size_t places = 5;                  // in a party
constexpr int minute = 60, day = 24 * 60 * minute;
constexpr int fightsOfDay = 8;   // then he has other things to do
constexpr int spareGold = 2000;  // what he keeps for the shop

std::filesystem::path emptyFolder() {
    auto folder = std::filesystem::temp_directory_path() / ("campaign_" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "downloads");
    return folder;
}

bool isOk(const Value& reply) { return reply["result"].text("") == "OK"; }

// Rules that take all force from one kind of hero.
bool isUseless(const localserver::Content& content, const Value& hero, int rules) {
    const Value& master = content.table("masters/heroMasters")[hero["no"].whole()];
    std::string type = content.item(hero["equip1no"].whole())["attackType"].text("");
    if (type.empty()) type = master["attackType"].text("");
    std::string gender = master["gender"].text("");
    return (rules == 1 && type == "p") || (rules == 2 && type == "m") || (rules == 3 && gender == "m") ||
           (rules == 4 && gender == "f");
}

std::string tallyOf(const std::map<int, int>& counts) {
    Value tally = Value::object();
    for (const auto& [no, count] : counts)
        tally.set(std::to_string(no), count);
    return counts.empty() ? "null" : tally.dump();
}

}  // namespace

Traveller::Traveller(unsigned seed)
    : folder_(emptyFolder()),
      content_(CONTENT_FOLDER),
      server_({folder_ / "state", CONTENT_FOLDER, folder_ / "downloads"}) {
    server_.seed(seed);
    server_.order(Value::parse(skipTutorial));
    server_.setClock([] { return firstMorning; });
    signUp();
    visitTown();
}

Traveller::~Traveller() { std::filesystem::remove_all(folder_); }

std::string Traveller::send(const std::string& script, const std::string& request) {
    std::string text = request;
    replaceAll(text, "MID", std::to_string(account_));
    return server_.answer({"/php/" + script, escape(text) + "=" + identity}).body;
}

Value Traveller::ask(const std::string& script, const std::string& request) {
    return Value::parse(send(script, request));
}

void Traveller::pass(int seconds) { server_.order(Value::object({{"order", "clock"}, {"ahead", seconds}})); }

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

// --- the road --------------------------------------------------------------------------------------------

bool Traveller::mayEnter(const Value& stage) {
    return isOk(ask("main_campaign.php", "t@opencheck&mid@MID&cid@" + stage["no"].text("")));
}

int Traveller::nextStage() {
    const Value* next = nullptr;
    for (const Value& stage : content_.table("stages").rows) {
        int no = stage["no"].whole();
        bool isEasier = !next || stage["lv"].whole() < (*next)["lv"].whole();
        if (isEasier && !won_.contains(no) && !givenUp_.contains(no) && mayEnter(stage)) next = &stage;
    }
    return next ? (*next)["no"].whole() : 0;
}

int Traveller::trainingStage(int before) {
    const auto& stages = content_.table("stages").rows;
    int last = 0;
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

// The five strongest of those whom the stage's rule leaves their force.
std::vector<Value> Traveller::partyFor(const Value& stage) {
    std::vector<Value> party = heroes();
    std::ranges::stable_partition(
        party, [&](const Value& hero) { return !isUseless(content_, hero, stage["rules"].whole()); });
    if (party.size() > places) party.resize(places);
    return party;
}

Fighter Traveller::sheetOf(int no, const std::string& place, const Value& levels) {
    std::string request = "proc@param&mid@MID&cno@" + std::to_string(no);
    if (levels.isObject()) request += "&epara@" + levels.dump();
    Value sheet = ask("heropage.php", request)["sum"];
    sheet.set("no", no);
    sheet.set("masterNo", no);
    sheet.set("dataIndex", place);
    return fighterOf(content_, sheet);
}

BattlePlan Traveller::enter(int no) {
    const Value& stage = content_.table("stages")[no];
    stage_ = no;
    std::string heroes;
    power_ = 0;
    std::vector<Value> party = partyFor(stage);
    for (const Value& hero : party) {
        heroes += (heroes.empty() ? "" : ",") + hero["no"].text("");
        power_ += hero["power"].whole();
    }
    send("party.php", "proc@save&mid@MID&type@campaign&data@" + heroes);

    std::string request = "t@start&mid@MID&cid@" + std::to_string(no), text;
    while ((text = send("proc_campaign.php", request)).find("stamina") != std::string::npos) {
        sleep();
    }
    Value reply = Value::parse(text), waves = Value::parse(reply["wave"].text(""));
    if (!isOk(reply)) throw std::runtime_error("stage " + std::to_string(no) + ": " + text);

    BattlePlan plan;
    plan.seed = std::uint64_t(reply["timeOver"].num(0));
    plan.stageRule = reply["rules"].whole();
    plan.timeLimit = reply["timeLimit"].whole();
    plan.auto_ = true;
    for (const Value& hero : party)
        plan.party.push_back(sheetOf(hero["no"].whole(), hero["no"].text("")));
    if (int guest = localserver::wholeNumber(split(reply["heroAdd"].text(""), "-")[0]); guest > 0)
        plan.party.push_back(sheetOf(guest, "guest", waves["1"]["1"]));
    std::map<std::string, Value> sheets;
    for (const Value& wave : waves.sequence()) {
        auto& enemies = plan.waves.emplace_back();
        for (const Value& entry : wave.sequence()) {
            Value& sheet = sheets[entry["no"].text("")];
            if (sheet.isAbsent())
                sheet = ask("heropage.php", "proc@param&mid@MID&cno@" + entry["no"].text("") + "&epara@" +
                                                entry.dump())["sum"];
            int place = int(enemies.size()) + 1;
            enemies.push_back(
                fighterOf(content_, withWaveEntry(sheet, entry, int(plan.waves.size()), place)));
        }
    }
    return plan;
}

void Traveller::leave(const BattleOutcome& outcome, int seconds) {
    pass(seconds);
    report(outcome);
    if (++fightsToday_ == fightsOfDay) sleep();
}

void Traveller::report(const BattleOutcome& outcome) {
    std::string id = "&mid@MID&cid@" + std::to_string(stage_);
    bool isStory = localserver::isMeantToBeLost(content_.table("stages")[stage_]);
    if (!isStory && outcome.end != BattleEnd::won) return;
    Value reply = isStory ? ask("proc_campaign.php", "t@loseEV" + id)
                          : ask("proc_campaign.php", "t@clear" + id + "&edata@" + tallyOf(outcome.killTally) +
                                                         "&idata@" + tallyOf(outcome.dropTally) + "&clear@" +
                                                         std::to_string(std::max(1, outcome.survivorStars)));
    if (!isOk(reply))
        throw std::runtime_error("stage " + std::to_string(stage_) + " is not paid: " + reply.dump());
    won_.insert(stage_);
    level_ = reply["levelup"]["aLv"].whole(reply["lv"].whole(level_));
    visitTown();
}

// --- what happens at home --------------------------------------------------------------------------------

void Traveller::sleep() {
    pass(day);
    fightsToday_ = 0;
    visitTown();
}

void Traveller::visitTown() {
    pass(3 * minute);
    send("loginpresent.php", "t@check&mid@MID");
    send("add_loginpresent.php", "t@check&mid@MID");
    claimMissions();
    draw();
    send("present.php", "t@allget&mid@MID");
    putOnTheBest();
    buyMissingGear();
    sellOldGear();
    tendGear();
}

void Traveller::claimMissions() {
    for (const char* script : {"mission.php", "dailymission.php", "limitedmission.php"}) {
        Value missions = ask(script, "t@check&mid@MID");
        for (const auto& [key, mission] : missions.members()) {
            std::string id = script == std::string_view("mission.php") ? mission["no"].text("") : key;
            if (mission["flag"].whole() == 1) send(script, "t@get&mid@MID&no@" + id);
        }
    }
}

int Traveller::gold() { return ask("playerdata_proc.php", "t@mainStatus&mid@MID")["money"].whole(); }

// What is free, all that his gems pay for, and gold that he can spare.
void Traveller::draw() {
    Value gachas = ask("gacha_proc.php", "t@check&mid@MID")["data"];
    for (const Value& gacha : gachas.items()) {
        bool isForGold = gacha["gachatype"].text("") == "0";
        auto mayDraw = [&] { return !isForGold || gacha["free"].whole() || gold() > spareGold; };
        std::string roll = "t@roll&mid@MID&gid@" + gacha["id"].text("") + "&cnt@1";
        for (int most = 10; most > 0 && mayDraw(); most--)
            if (!isOk(ask("gacha_proc.php", roll))) break;
    }
}

// The strongest heroes choose first.
void Traveller::putOnTheBest() {
    for (const Value& hero : heroes())
        send("equipment.php", "t@recommendEq&mid@MID&heroNO@" + hero["no"].text("") + "&check@0");
}

void Traveller::buyMissingGear() {
    Value shop = ask("store.php", "t@check&mid@MID");
    for (const Value& product : shop["list"].items()) {
        int no = product["no"].whole(), slot = localserver::slotOf(no);
        std::string place = "equip" + std::to_string(slot) + "id";
        for (const Value& hero : heroes()) {
            if (!slot || hero[place].whole() || !localserver::canWear(content_, hero["no"].whole(), no))
                continue;
            send("store.php", "t@buy&mid@MID&no@" + std::to_string(no) + "&q@1");
            putOnTheBest();
            break;
        }
    }
}

void Traveller::sellOldGear() {
    constexpr int worthKeeping = 3;  // from this grade on
    std::string list;
    Value pieces = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    for (const Value& piece : pieces.items())
        if (!piece["heroNo"].whole() && content_.item(piece["no"].whole())["grade"].whole() < worthKeeping)
            list += (list.empty() ? "" : "-") + piece["id"].text("") + "*" + piece["no"].text("") + "*1";
    if (!list.empty()) send("inventory.php", "t@sell&mid@MID&type@eq&list@" + list);
}

// What the five strongest wear.
void Traveller::tendGear() {
    std::map<int, Value> pieces;
    Value all = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    for (const Value& piece : all.items())
        pieces.emplace(piece["id"].whole(), piece);
    std::vector<Value> party = heroes();
    party.resize(std::min(party.size(), places));
    for (const Value& hero : party)
        for (int slot = 1; slot <= 4; slot++)
            if (auto piece = pieces.find(hero["equip" + std::to_string(slot) + "id"].whole());
                piece != pieces.end())
                tendPiece(piece->second);
}

void Traveller::tendPiece(const Value& piece) {
    std::string id = piece["id"].text("");
    while (isOk(ask("equipment.php", "t@strengeq&mid@MID&equipid@" + id))) {
    }
    for (bool isDone = true; isDone; isDone = isOk(ask("equipment.php", "t@promoeq&mid@MID&eqid@" + id)))
        send("equipment.php", "t@seteqall&mid@MID&eqid@" + id);
    if (localserver::slotOf(piece["no"].whole()) != 1) return;
    for (const char* hammer : {"26010003", "26010002", "26010001"})
        while (isOk(ask("inventory.php", "t@lvupeq&mid@MID&eqid@" + id + "&use@" + hammer + "*1"))) {
        }
    for (const char* skill : {"1", "2", "3"})
        while (gold() > spareGold &&
               isOk(ask("equipskill.php", "t@skillup&mid@MID&eqid@" + id + "&sno@" + skill))) {
        }
}
