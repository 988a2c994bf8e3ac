/*
 * Turns a post into a finished plan and hands it to onReady_ with the terms of the fight. The
 * server's first reply brings the rules and the waves; then a question for each fighter's sheet
 * goes out, and the last answer completes the plan. Each question is stored together with an empty
 * place in party_ or waves_, so the answers can come in any order. A demo takes its enemies from a
 * local file, and a replay brings both sides ready-made and asks for no sheets. Once fail has run,
 * all later answers are ignored.
 */
#include "battle/flow/battle_start.h"

#include "battle/battle_records.h"
#include "engine/files.h"
#include "engine/strings.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/request.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/text_helpers.h"
#include "text/rvt_text_data.h"
#include "ui/message.h"

namespace {

// Takes down the waiting sign that begin has put up, because loading ends with this message.
void tell(const std::string& words, std::function<void()> then) {
    gameMaster().nowLoading->stopFunc();
    makeMessage({{.text = words}}, {.onClose = std::move(then)});
}

// Hero 12 of account 7 gives "proc@param&mid@7&cno@12".
std::string sheetRequest(int player, int no) {
    return "proc@param&mid@" + std::to_string(player) + "&cno@" + std::to_string(no);
}

// Leaves out records that make no fighter; the log names them.
std::vector<Fighter> recordsOf(const Value& records) {
    // The result can be shorter than the records. takeReplay relies on this and compares the two
    // sizes.
    std::vector<Fighter> fighters;
    for (const Value& record : records.sequence())
        if (auto fighter = readBattleRecord(record, getITEMMASTER(record["equip"]["weapon"].whole())))
            fighters.push_back(std::move(*fighter));
    return fighters;
}

// The strength that enemyRequest and addGuest send as "epara".
std::string levels(const Value& entry) {
    return Value::object({{"lv", entry["lv"]}, {"color", entry["color"]}, {"rank", entry["rank"]}}).dump();
}

// His special is called as on the page of his weapon; with a plain weapon he has his own.
std::string specialNameOf(const Fighter& fighter) {
    // Numbers from firstMonster on are monsters; their special stays without a name.
    if (fighter.no >= firstMonster) return {};
    const FigureKind& kind = fighter.figure.kind;
    Value skills = fighter.weaponSkillID > 0 ? loadSkillMaster(kind.weapon)
                                             : localRow("skillMasters", {{"id = ?", {kind.id}}});
    return skills["skill1name"].text("");
}

// An object, or its text.
Value wavesOf(const Value& reply) {
    const Value& waves = reply["wave"];
    return waves.isObject() ? waves : Value::parse(waves.text(""));
}

}  // namespace

// Only stores what it gets. The work waits for begin, since shared_from_this needs a shared_ptr
// that already owns the object.
BattleStart::BattleStart(BattlePost post, Owner visit, Ready onReady, std::function<void()> leave)
    : post_(std::move(post)),
      visit_(std::move(visit)),
      onReady_(std::move(onReady)),
      leave_(std::move(leave)) {}

void BattleStart::begin() {
    gameMaster().nowLoading->playFunc();
    // Decided before the mode's script is asked, as a demo has its own source of enemies.
    if (post_.isDemo()) return beginDemo();
    getDBdata(scriptURL(post_.mode->script), post_.startRequest(),
              [self = shared_from_this()](const ReplyEvent& event) {
                  if (!self->visit_->ended()) self->takeReply(event);
              });
}

void BattleStart::takeReply(const ReplyEvent& event) {
    const Value& reply = event.reply;
    // The word is searched for in the raw text, before the reply is judged, and wherever it stands
    // it ends the start and leads home.
    if (event.response.find("stamina") != std::string::npos)
        return tell(getTextData(80001), [] { gameMaster().setView("mode_home"); });
    if (!event.isDone()) return refuse(reply);
    // The order matters: readTerms needs the stageRule that readPlan sets, and the test of the
    // time needs the limit that readPlan gives to shared fights.
    readPlan(reply);
    readTerms(reply);
    // A fight without any time would be lost at once.
    if (plan_.timeLimit <= 0) return fail();
    // The fighters of a replay are in the reply itself, so nobody has to be asked for.
    if (post_.mode->name == "arena_replay") return takeReplay(reply);
    post_.mode->name == "guildCooperation" ? gatherTeams(reply) : gather(reply);
}

void BattleStart::refuse(const Value& reply) {
    if (post_.mode->name == "guildCooperation") return tell(getTextData(80002), leave_);
    // The server's own words come first; only without them does the player read the general
    // network error.
    if (std::string words = reply["messe"].text(""); !words.empty()) return tell(words, leave_);
    fail();
}

void BattleStart::readPlan(const Value& reply) {
    plan_.mode = post_.mode->name;
    // The server's number seeds the fight; without one the seed is 0.
    plan_.seed = std::uint64_t(reply["timeOver"].num(0));
    plan_.stageRule = reply["rules"].whole();
    plan_.timeLimit = reply["timeLimit"].whole();
    plan_.isAuto = post_.mode->isAutoOn;
    plan_.enemySpecialStaging = post_.mode->stagesEnemySpecials;
    plan_.canContinue = post_.isCampaign() || post_.mode->name == "ordeal";
    plan_.keepsDraws = post_.mode->isRecorded;
    // Time is on the party's side if the post has type 1. A replay must decide it from the reply
    // instead: type 2 together with winlose 1.
    if (post_.mode->name == "guildCooperation") plan_.doesTimeWin = post_.post["type"].whole() == 1;
    if (post_.mode->name == "arena_replay")
        plan_.doesTimeWin = reply["type"].whole() == 2 && reply["winlose"].whole() == 1;
    // Has to come after the lines above, because it overrides what they set. A shared fight has no
    // automatic play and no continuing, and its limit is 3599 whatever the reply says.
    if (post_.isTogether) {
        constexpr int longestWave = 3599;
        plan_.isShared = true;
        plan_.canContinue = plan_.isAuto = false;
        plan_.timeLimit = longestWave;
    }
    // Kept aside for keepFighters, which stores them with the fighters.
    for (const char* souls : {"dragonSoul", "dragonSoulEnemy"})
        if (reply[souls].isObject()) souls_.set(souls, reply[souls]);
    if (reply.has("logID")) readViewpoint(reply);
}

void BattleStart::readTerms(const Value& reply) {
    terms_.replayId = reply["logID"].whole();
    terms_.mayReplay = !post_.isTogether && reply["replayOK"].num() == 1;
    terms_.mayAuto = reply["autoOK"].num() == 1;
    // Stars are shown unless the reply turns them off.
    terms_.showsStars = reply["starView"].num(1) == 1;
    // The lesson on specials allows neither speed nor pause, whatever the mode grants.
    bool isLesson = plan_.stageRule == StageRule::lessonOnSpecials;
    terms_.hasSpeed = !post_.isTogether && post_.mode->hasSpeed && !isLesson;
    terms_.hasPause = post_.mode->hasPause && !isLesson;
    // Without "bgm" the music set beforehand stays.
    terms_.music = reply["bgm"].text(terms_.music);
    terms_.grounds = split(reply["battleImg"].text(""), ",");
    // An empty text splits into one empty piece, which is replaced by ground "1".
    if (terms_.grounds.front().empty()) terms_.grounds = {"1"};
}

// Decides whose side of a recorded fight is shown as the player's.
void BattleStart::readViewpoint(const Value& reply) {
    int looked = post_.post["lookID"].whole(game.AID);
    // "mid" and "eid" name the two accounts. With mid 7 and eid 9, account 7 watches from the
    // player's side and account 9 from the enemy's. If "mid" is missing, it counts as the one who
    // looks.
    bool isOurs = reply["mid"].whole(looked) == looked && reply["eid"].whole() != looked;
    // With a guild in the post the accounts don't matter: the fight is seen as the player's if
    // that guild has won.
    if (int guild = post_.post["gid"].whole()) isOurs = reply["winid"].whole() == guild;
    plan_.watched = isOurs ? Side::player : Side::enemy;
}

void BattleStart::beginDemo() {
    constexpr int demoHeroNo = 10001;
    // Case 0 reads "data/demo", case 2 reads "data/demo2".
    std::string number = post_.demoCase ? std::to_string(post_.demoCase) : "";
    auto text = readFile(folders().application / ("data/demo" + number));
    Value fighters = Value::parse(text.value_or(""));
    plan_.mode = post_.mode->name;
    // A fixed seed, so that each run of the demo begins with the same one.
    plan_.seed = 1;
    plan_.timeLimit = 90;
    plan_.stageRule = StageRule::demo;
    plan_.isAuto = true;
    terms_ = {.grounds = {"t_Field", "@t_Field", "t_Field"},
              .showsStars = false,
              .hasSpeed = false,
              .hasPause = false};
    // These enemies are complete already. Their places are filled without questions, so only the
    // hero is asked for later.
    for (const Value& wave : fighters["enemy"].items()) {
        std::vector<Fighter> enemies = recordsOf(wave);
        waves_.emplace_back(enemies.begin(), enemies.end());
    }
    if (waves_.empty()) return fail();
    // Case 0 has its party in the file as well. The other cases ask the server for hero 10001 and
    // make him strong with the values below.
    if (!post_.demoCase) return beginScriptedDemo(fighters["player"]);
    // take writes these over the fields of his sheet.
    Value strength = Value::object({{"maxhp", 99999}, {"atk", 500}, {"ac", 999}});
    addHero(sheetRequest(game.AID, demoHeroNo), std::to_string(demoHeroNo), demoHeroNo, strength);
    askAll();
}

// One against one, and both come with the game.
void BattleStart::beginScriptedDemo(const Value& party) {
    // beginDemo has switched automatic play on; here the player fights himself.
    plan_.isAuto = false;
    std::vector<Fighter> heroes = recordsOf(party);
    if (heroes.empty() || waves_.front().empty()) return fail();
    party_.assign(heroes.begin(), heroes.end());
    terms_.grounds = {"Saloon", "@Saloon", "Saloon"};
    terms_.music = "M6";
    // Goes straight to the end, because no question is open.
    finish();
}

void BattleStart::takeReplay(const Value& reply) {
    Value fighters = Value::parse(reply["replayData"].text(""));
    // The plan is filled directly and finish is passed by, so a watched fight isn't sent to the
    // server for keeping again.
    plan_.party = recordsOf(fighters["player"]);
    plan_.waves = {recordsOf(fighters["enemy"])};
    // Another player's device has written them down.
    auto canFight = [](const std::vector<Fighter>& side, const Value& records) {
        // At most 21 fighters on a side.
        constexpr std::size_t most = 3 * 7;  // in three lines
        // If recordsOf has left out a record, the sizes differ and the replay is refused: with a
        // fighter missing, the recorded draws would no longer fit the fight.
        return !side.empty() && side.size() <= most && side.size() == records.sequence().size();
    };
    if (!canFight(plan_.party, fighters["player"]) || !canFight(plan_.waves.front(), fighters["enemy"]))
        return tell(getTextData(TextId::networkError), [] { gameMaster().setView("mode_home"); });
    Value draws = Value::parse(reply["randomDataB"].text(""));
    // Draws are sorted by range, in the shape that the report sends as "newRandom". Within a range
    // their order is kept.
    for (const auto& [range, values] : draws.members())
        for (const Value& value : values.items())
            plan_.draws[range].push_back(value.whole());
    gameMaster().nowLoading->stopFunc();
    // Plan and terms are moved away, so nothing here may use them afterwards.
    onReady_(std::move(plan_), std::move(terms_));
}

// Both sides are heroes of several players.
void BattleStart::gatherTeams(const Value& reply) {
    constexpr std::size_t mostInTeam = 10;
    auto request = [](const Value& hero) { return sheetRequest(hero["mid"].whole(), hero["no"].whole()); };
    for (const Value& hero : reply["myTeamList"].sequence())
        addHero(request(hero), std::to_string(hero["no"].whole()), hero["no"].whole());
    Value waves = wavesOf(reply);
    // addEnemy writes to the last wave, so an empty one must be there first.
    waves_.emplace_back();
    // Enemies past the tenth are left out.
    for (const Value& hero : waves["1"].sequence())
        if (waves_.front().size() < mostInTeam) addEnemy(request(hero), hero);
    askAll();
}

// Everybody of the whole fight is asked for at once; the answers come in any order.
void BattleStart::gather(const Value& reply) {
    Value waves = wavesOf(reply);
    // Enemies come before the party, so that an empty list of questions below means that there are
    // no enemies. After gatherParty the test would no longer show that.
    gatherWaves(waves);
    if (questions_.empty()) return fail();
    // The first enemy of the first wave goes along, because a guest is made as strong as he is.
    // With several players the heroes must first be fetched from their room, and askMembers calls
    // askAll itself.
    if (post_.isTogether) return askMembers(waves["1"]["1"], reply["heroAdd"].text(""));
    gatherParty(waves["1"]["1"], reply["heroAdd"].text(""));
    askAll();
}

// The party of several players stands in their room.
void BattleStart::askMembers(const Value& firstEnemy, const std::string& guest) {
    getDBdata(scriptURL("multi.php"), command("get", {{"roomid", getRoomLink().getRoomID()}}),
              [=, self = shared_from_this()](const ReplyEvent& event) {
                  if (self->visit_->ended()) return;
                  const Value& room = event.reply;
                  if (room["result"].text("") != "ok") return self->fail();
                  // Members before the guest: take finds a member's name by his place in the
                  // party, and a guest in front would shift them all.
                  self->gatherMembers(room["get"]);
                  self->addGuest(guest, firstEnemy);
                  self->askAll();
              });
}

void BattleStart::gatherMembers(const Value& room) {
    for (const char* place : {"1", "2", "3", "4", "5"}) {
        int mid = room[std::string("player") + place].whole(),
            no = room[std::string("chara") + place].whole();
        // An empty seat in the room is skipped and leaves no gap in the party.
        if (mid <= 0 || no <= 0) continue;
        // Added in step with addHero, so that terms_.members and party_ have the same player at
        // the same place.
        terms_.members.emplace_back(mid, no);
        // Two players can bring the same hero, so the account is part of the index: hero 12 of
        // account 7 is "7_12".
        addHero(sheetRequest(mid, no), std::to_string(mid) + "_" + std::to_string(no), no);
    }
}

void BattleStart::askAll() {
    // Without a party there is nothing to ask, and the player is sent home.
    if (party_.empty())
        return tell(getTextData(TextId::networkError), [] { gameMaster().setView("mode_home"); });
    if (waves_.front().empty()) return fail();
    // Counted before the first question goes out, so that no answer can find the counter too low
    // and finish early.
    unanswered_ = questions_.size();
    // The list is taken out of the member first, so the loop runs over its own copy whatever the
    // answers do.
    for (const Asked& asked : std::exchange(questions_, {}))
        ask(asked);
}

void BattleStart::gatherWaves(const Value& waves) {
    for (const Value& entries : waves.sequence()) {
        waves_.emplace_back();
        for (const Value& entry : entries.sequence())
            addEnemy(enemyRequest(entry), entry);
        // All waves after the first are ignored in such a mode.
        if (post_.mode->isOneWave) return;
    }
}

// The heroes of another player are as he has raised them; all others are as strong as their entry says.
std::string BattleStart::enemyRequest(const Value& entry) const {
    int no = entry["no"].whole();
    std::string player = std::to_string(game.AID), who = "&cno@" + std::to_string(no);
    std::string strength = "&epara@" + levels(entry);
    const std::string& mode = post_.mode->name;
    // An enemy hero 12 of account 9, met by account 7, gives
    // "proc@param&mid@9&cno@12&crusadeMid@7". Only monsters get the strength of their entry here.
    if (mode == "crusade")
        return "proc@param&mid@" + post_.cid + who + "&crusadeMid@" + player +
               (no >= firstMonster ? strength : "");
    if (post_.isAgainstPlayers()) return "proc@param&mid@" + post_.cid + who;
    // All others are asked for under the player's own account, with the strength that the wave
    // names.
    return "proc@param&mid@" + player + strength + who +
           (mode == "guildDefense" ? "&guildDefId@" + post_.cid : "");
}

void BattleStart::gatherParty(const Value& firstEnemy, const std::string& guest) {
    std::string heroes = localRow("parties", {{"id = 1"}})[post_.party].text("");
    if (post_.mode->name == "grandArena") {
        // The column holds several parties, one for each wave: from "1,2/3,4" wave 2 takes "3,4".
        // A wave below 1 counts as 1, and one past the end gives nobody.
        auto parties = split(heroes, "/");
        std::size_t wave = std::size_t(std::max(1, post_.post["wave"].whole(1)));
        heroes = wave <= parties.size() ? parties[wave - 1] : "";
    }
    for (const std::string& hero : split(heroes, ",")) {
        int no = int(parseNumber(hero).value_or(0));
        // Empty or unreadable places are passed over: "12,0,40" gives two heroes.
        if (no <= 0) continue;
        std::string request = sheetRequest(game.AID, no);
        if (post_.mode->name == "crusade") request += "&crusadeMid@" + std::to_string(game.AID);
        addHero(request, std::to_string(no), no);
    }
    // Helper and guest never fight alone. The party stays empty and askAll sends the player home.
    if (party_.empty()) return;
    // take recognises him by the index "helper" and gives him his name from the post.
    if (!post_.helper.isAbsent())
        addHero(sheetRequest(post_.helper["mid"].whole(), post_.helper["no"].whole()), "helper",
                post_.helper["no"].whole());
    addGuest(guest, firstEnemy);
}

void BattleStart::addHero(std::string request, std::string dataIndex, int no, Value changes) {
    // The 0 marks the party instead of a wave. The place is the party's size before it grows, so
    // the question must be stored before the empty place is added.
    questions_.push_back(
        {std::move(request), std::move(dataIndex), no, std::move(changes), 0, party_.size()});
    party_.emplace_back();
}

// To the wave that was begun last.
void BattleStart::addEnemy(std::string request, const Value& entry) {
    auto& wave = waves_.back();
    // Waves count from 1 here, since 0 means the party; the place within the wave counts from 0.
    questions_.push_back(
        {std::move(request), "", entry["no"].whole(), entry, int(waves_.size()), wave.size()});
    wave.emplace_back();
}

void BattleStart::addGuest(const std::string& guest, const Value& firstEnemy) {
    if (guest.empty()) return;
    // "hero-weapon-armour-helmet": he is as strong as the first enemy.
    auto worn = split(guest + "---", "-");
    // The added hyphens make sure of four pieces: "12-305" gives hero 12 with weapon 305, and
    // armour and helmet stay empty.
    int no = int(parseNumber(worn[0]).value_or(0));
    addHero("proc@param&mid@" + std::to_string(game.AID) + "&epara@" + levels(firstEnemy) + "&cno@" +
                std::to_string(no),
            "guest", no,
            Value::object({{"equipWeapon", worn[1]}, {"equipArmor", worn[2]}, {"equipHelmet", worn[3]}}));
}

void BattleStart::ask(Asked asked) {
    // The question is copied into the callback, as the list it came from is gone when the answer
    // arrives.
    getDBdata(scriptURL("heropage.php"), asked.request,
              [self = shared_from_this(), asked](const ReplyEvent& event) {
                  if (!self->visit_->ended() && !self->hasFailed_) self->take(asked, event);
              });
}

void BattleStart::take(const Asked& asked, const ReplyEvent& event) {
    Value sheet = event.reply["sum"];
    // One missing sheet ends the whole start, because a fight can't begin with an empty place.
    if (!event.isAnswered() || !sheet.isObject()) return fail();
    sheet.set("no", asked.no);
    sheet.set("masterNo", asked.no);
    sheet.set("dataIndex", asked.dataIndex);
    // An enemy's sheet is merged with his entry in the wave, his place now counted from 1. For a
    // hero, the changes simply replace the fields of the sheet, such as the demo's maxhp of 99999.
    if (asked.wave)
        sheet = withWaveEntry(sheet, asked.entry, asked.wave, int(asked.place) + 1);
    else
        for (const auto& [field, value] : asked.entry.members())
            sheet.set(field, value);
    // The weapon is looked up only now, since a guest's weapon comes with the changes above.
    auto fighter = toBattleParams(sheet, getITEMMASTER(sheet["equipWeapon"].whole()));
    if (!fighter) return fail();
    if (asked.dataIndex == "helper") fighter->name = post_.helper["name"].text("HELPER");
    // Only a shared fight has members. The guest stands behind them and keeps his own name.
    if (!asked.wave && asked.place < terms_.members.size())
        fighter->name = post_.post["nameList"][std::to_string(terms_.members[asked.place].first)].text("");
    fighter->specialName = specialNameOf(*fighter);
    (asked.wave ? waves_[std::size_t(asked.wave - 1)] : party_)[asked.place] = std::move(fighter);
    // At zero each place has its fighter, which finish relies on.
    if (--unanswered_ == 0) finish();
}

void BattleStart::finish() {
    // Every place must be filled by now, as an empty one is read without a test.
    for (auto& fighter : party_)
        plan_.party.push_back(std::move(*fighter));
    for (auto& wave : waves_) {
        plan_.waves.emplace_back();
        for (auto& fighter : wave)
            plan_.waves.back().push_back(std::move(*fighter));
    }
    gameMaster().nowLoading->stopFunc();
    // Must come before onReady_, which takes the plan away.
    if (post_.mode->isRecorded) keepFighters();
    onReady_(std::move(plan_), std::move(terms_));
}

// The server keeps them beside the draws that the report will bring. Its answer changes nothing here.
void BattleStart::keepFighters() const {
    auto records = [](const std::vector<Fighter>& fighters) {
        std::vector<Value> all;
        for (const Fighter& fighter : fighters)
            all.push_back(toBattleRecord(fighter));
        return Value::list(std::move(all));
    };
    // Only the first wave is kept.
    Value data = Value::object({{"player", records(plan_.party)}, {"enemy", records(plan_.waves.front())}});
    for (const auto& [name, souls] : souls_.members())
        data.set(name, souls);
    Value::Members pairs = {{"id", terms_.replayId}, {"data", escape(data.dump())}};
    const std::string& mode = post_.mode->name;
    // The kinds of recorded fight: "arena" is 0, "grandArena" 1, "cave" 3 and everything else 2.
    pairs.push_back({"type", mode == "arena" ? 0 : mode == "grandArena" ? 1 : mode == "cave" ? 3 : 2});
    if (mode == "grandArena") pairs.push_back({"wave", post_.post["wave"].text("1")});
    if (mode == "guildCooperation") pairs.push_back({"line", post_.post["line"].text("")});
    if (mode == "guildCooperation" || mode == "cave") pairs.push_back({"rules", plan_.stageRule});
    getDBdata(scriptURL(post_.mode->replayScript), command("set", pairs));
}

void BattleStart::fail() {
    // Many questions are open at once and several may fail. Only the first failure shows the
    // message, and the flag makes ask drop the answers still to come.
    if (std::exchange(hasFailed_, true)) return;
    gameMaster().nowLoading->stopFunc();
    NetworkErrorMessage();
}
