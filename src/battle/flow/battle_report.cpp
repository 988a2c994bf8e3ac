/*
 * Turns the outcome of a fight into a request, sends it, and writes the rewards into the player's
 * tables once the server has accepted it. Victories, reported defeats and lost story fights build
 * different requests, but all go through send and hear, which share one way of repeating and one
 * count of failures. What follows the common part depends on the mode: what is left of both sides,
 * the damage, the draws, or who still stands. The callbacks hold a shared pointer to the report,
 * so it must be owned by a shared_ptr before the first call and lives on until the answer is
 * there.
 */
#include "battle/flow/battle_report.h"

#include "engine/strings.h"
#include "server/local_store.h"
#include "server/request.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/text_helpers.h"
#include "text/rvt_text_data.h"
#include "ui/message.h"
#include "ui/unlock_toast.h"
#include "windows/level_up.h"

namespace {

// The first four failures offer another try, the fifth leads back to the title.
constexpr int mostFailures = 5;
// Added to the hero's number: the soul of hero 12 is item 60012.
constexpr int soulsFrom = 60000;  // the item with a hero's soul

// "null" when there is nothing to count.
std::string counts(const std::map<int, int>& tally) {
    if (tally.empty()) return "null";
    Value all = Value::object();
    // The numbers become member names: two of 101 and one of 205 give "101": 2 and "205": 1.
    for (auto [no, count] : tally)
        all.set(std::to_string(no), count);
    return all.dump();
}

// Rounded up, so that somebody with 1 of 3000 hp still counts as 1 and not as fallen. A whole of 0
// gives 0 instead of a division by zero.
int percent(double value, double whole) { return whole > 0 ? int(std::ceil(value / whole * 100)) : 0; }

// Number, hp and energy, the last two in percent: fighter 12 with 500 of 1000 hp and 333 energy
// gives "12-50-34". Who has fallen loses his energy too and gives "12-0-0".
std::string leftOf(const Fighter& fighter, const BattleOutcome::Left& left) {
    std::string no = std::to_string(fighter.no);
    if (left.hp <= 0) return no + "-0-0";
    return no + "-" + std::to_string(percent(left.hp, fighter.maxhp)) + "-" +
           std::to_string(percent(left.energy, 1000));
}

// Heroes are looked up by their dataIndex, not by their place in the party. One without an entry
// gets a default Left.
BattleOutcome::Left partyLeft(const BattleOutcome& outcome, const Fighter& hero) {
    auto found = outcome.partyLeft.find(hero.dataIndex);
    return found == outcome.partyLeft.end() ? BattleOutcome::Left{} : found->second;
}

// Each toast opens the next one when it is done. The list is captured by value, because the
// caller's own is gone by then; an empty list shows nothing.
void showToasts(const std::vector<std::string>& kinds, std::size_t next = 0) {
    if (next < kinds.size()) makeRareShopView(kinds[next], [=] { showToasts(kinds, next + 1); });
}

// One after another.
void tellOpenedQuests(const Value& quests) {
    std::vector<std::string> opened;
    for (const Value& quest : quests.items()) {
        // Chapter 3, number 2 becomes "hardmode_3_2". Types other than 1 and 6 get no toast.
        if (quest["type"].whole() == 1)
            opened.push_back("hardmode_" + quest["chapter"].text("") + "_" + quest["no"].text(""));
        if (quest["type"].whole() == 6) opened.push_back("subQuest");
    }
    showToasts(opened);
}

// How everybody left the fight, for a ladder on which the next one begins with what is left.
std::string leftovers(const BattlePlan& plan, const BattleOutcome& outcome) {
    std::string fields;
    // Only the first wave is told, and the plan must have at least one.
    const auto &party = plan.party, &firstWave = plan.waves.front();
    for (std::size_t k = 0; k < party.size(); k++)
        fields += "&pt" + std::to_string(k + 1) + "@" + leftOf(party[k], partyLeft(outcome, party[k]));
    // Places count from 1 in the request. The outcome may list fewer enemies than the wave has;
    // the rest get a default Left.
    for (std::size_t k = 0; k < firstWave.size(); k++) {
        BattleOutcome::Left left =
            k < outcome.firstWaveLeft.size() ? outcome.firstWaveLeft[k] : BattleOutcome::Left{};
        fields += "&en" + std::to_string(k + 1) + "@" + leftOf(firstWave[k], left);
    }
    return fields;
}

// Who still stands, on the sides that the guilds call "ga" and "gb".
std::string standing(bool isFirstGuild, const BattlePlan& plan, const BattleOutcome& outcome) {
    std::string fields;
    const auto &party = plan.party, &firstWave = plan.waves.front();
    // Hero 12 in the first place of "ga" gives "&ga1@12-1" while he stands and "&ga1@12-0" once he
    // has fallen.
    auto add = [&](const char* side, std::size_t k, const Fighter& fighter, double hp) {
        fields += "&" + std::string(side) + std::to_string(k + 1) + "@" + std::to_string(fighter.no) +
                  (hp > 0 ? "-1" : "-0");
    };
    // The names belong to the guilds, not to the device: the party is "ga" for the first guild and
    // "gb" for the other, and the enemies get the name that is left.
    for (std::size_t k = 0; k < party.size(); k++)
        add(isFirstGuild ? "ga" : "gb", k, party[k], partyLeft(outcome, party[k]).hp);
    for (std::size_t k = 0; k < firstWave.size(); k++)
        add(isFirstGuild ? "gb" : "ga", k, firstWave[k],
            k < outcome.firstWaveLeft.size() ? outcome.firstWaveLeft[k].hp : 0);
    return fields;
}

// Every draw of the fight: in one row, and by range for whoever watches it again.
std::string drawFields(const BattleOutcome& outcome) {
    std::vector<std::string> row;
    // The row keeps the order in which the numbers were drawn, across all ranges.
    for (int value : outcome.drawList)
        row.push_back(std::to_string(value));
    Value ranges = Value::object();
    for (const auto& [range, values] : outcome.draws)
        ranges.set(range, Value::list({values.begin(), values.end()}));
    return "&random@" + joined(row, ",") + "&newRandom@" +
           escape(outcome.draws.empty() ? "[]" : ranges.dump());
}

std::string damageField(const BattleOutcome& outcome) {
    // Added up over all heroes of the player's side.
    double damage = 0;
    for (const auto& [hero, dealt] : outcome.damagePlayer)
        damage += dealt;
    return "&dmg@" + numberText(damage);
}

}  // namespace

void BattleReport::clearCheck(const BattlePlan& plan, const BattleOutcome& outcome,
                              std::function<void(const Value&)> onDone) {
    // A won fight is reported with at least one star, even if survivorStars is 0.
    std::string request = report(counts(outcome.killTally), counts(outcome.dropTally),
                                 std::max(1, outcome.survivorStars), plan, outcome);
    const std::string& mode = post_.mode->name;
    // Only these modes name the helper in the report: by "chara", or by "no" if the post has no
    // "chara".
    if (mode == "campaign" || mode == "challenge" || mode == "trial" || mode == "timeRift" ||
        mode == "ordeal")
        if (!post_.helper.isAbsent())
            request += "&merno@" + post_.helper["chara"].text(post_.helper["no"].text(""));
    if (mode == "ordeal" || post_.isTogether) request += comrades(plan.party);
    // The outcome is copied, since the answer comes long after this call has returned. Rewards are
    // taken even if the visit has ended meanwhile, because the server has already booked them;
    // only the screen's onDone is left out then.
    send(request, [self = shared_from_this(), outcome, onDone = std::move(onDone)](const Value& reply) {
        self->takeRewards(reply, outcome);
        self->thankHelper();
        self->tellMatch();
        if (!self->visit_->ended()) onDone(reply);
    });
}

// Who has fought; among several players also in which role.
std::string BattleReport::comrades(const std::vector<Fighter>& party) const {
    std::vector<std::string> heroes;
    for (const Fighter& hero : party)
        heroes.push_back(std::to_string(hero.no));
    if (!post_.isTogether) return "&mnos@" + joined(heroes, "*");
    // Several players always send five places, filled up with "0": heroes 12 and 40 give
    // "12*40*0*0*0".
    heroes.resize(5, "0");
    bool isSpecial = post_.mode->name == "ordeal";
    std::string role = isSpecial ? "&multi@1" : "";
    // Only players who don't lead add this. A guest in "ordeal" sends "&multi@1&cliant@1", in
    // other modes just "&cliant@true".
    if (!post_.isHost) role += isSpecial ? "&cliant@1" : "&cliant@true";
    return role + "&mnos@" + joined(heroes, "*");
}

void BattleReport::loseCheck(const BattlePlan& plan, const BattleOutcome& outcome,
                             std::function<void(const Value&)> onDone) {
    const std::string& mode = post_.mode->name;
    // These modes send the same "clear" request as a victory, with empty tallies and one star. How
    // the fight really went is told by the fields that report adds for the mode.
    if (mode == "crusade" || mode == "guildDefense" || mode == "guildCooperation")
        return send(report("null", "null", 1, plan, outcome), std::move(onDone));
    // Nothing is sent here; onDone gets an empty reply at once.
    if (!post_.mode->isRecorded) return onDone({});
    send(command("lose", {{"eid", post_.cid}, {"lid", replayId_}}) + drawFields(outcome), std::move(onDone));
}

void BattleReport::loseEventCheck(int stageRule, std::function<void()> onDone) {
    send(command("loseEV", {{"cid", post_.cid}}), [=](const Value&) {
        // The check is noted only after the server has accepted the report, and only for this one
        // rule.
        constexpr int lostFightSeen = 1;
        if (stageRule == StageRule::lostFight) addCheck("tutoChecks", lostFightSeen);
        onDone();
    });
}

std::string BattleReport::report(const std::string& kills, const std::string& drops, int stars,
                                 const BattlePlan& plan, const BattleOutcome& outcome) const {
    const std::string& mode = post_.mode->name;
    bool isOfGuilds = mode == "guildCooperation";
    // A guild's fight sends the post's cid under the name "gid" and adds "did" and "egid" from the
    // post.
    Value::Members pairs = {{isOfGuilds ? "gid" : "cid", post_.cid}};
    if (isOfGuilds)
        pairs.insert(pairs.end(),
                     {{"did", post_.post["did"].text("")}, {"egid", post_.post["eid"].text("")}});
    pairs.insert(pairs.end(), {{"edata", kills}, {"idata", drops}, {"clear", stars}});
    std::string request = command("clear", pairs);
    // These two modes return before isRecorded is asked, so their reports carry no draws.
    if (mode == "crusade") return request + leftovers(plan, outcome);
    if (mode == "guildDefense") return request + damageField(outcome);
    if (!post_.mode->isRecorded) return request;
    if (!isOfGuilds) return request + drawFields(outcome);
    int type = post_.post["type"].whole();
    // hear searches the request for "&winlose@2" to recognise a lost guild fight, so both places
    // must spell it alike.
    return request + "&line@" + post_.post["line"].text("") + "&type@" + std::to_string(type) + "&winlose@" +
           (outcome.end == BattleEnd::won ? "1" : "2") + drawFields(outcome) +
           standing(type == 1, plan, outcome);
}

// The request is taken by value and passed on to hear, which can send the very same text again.
void BattleReport::send(std::string request, std::function<void(const Value&)> onAccepted) {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL(post_.mode->script), request,
              [=, self = shared_from_this()](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  self->hear(request, event, onAccepted);
              },
              {.bringsLostAnswer = true});
}

void BattleReport::hear(const std::string& request, const ReplyEvent& event,
                        std::function<void(const Value&)> onAccepted) {
    // Another login may have fetched the rewards before they are added here.
    if (event.isError() || visit_->ended()) game.unansweredDeed = visit_;
    // Comes before the test of the visit, so that an accepted report still brings its rewards
    // after the player has gone. After that, nobody is left to read a message or to try again.
    if (event.isDone()) return onAccepted(event.reply);
    if (visit_->ended()) return;
    // Keeps the report alive until the message is closed.
    auto self = shared_from_this();
    // Somebody else of the guild has told the end before.
    if (post_.mode->name == "guildCooperation" && request.find("&winlose@2") != std::string::npos)
        return makeMessage({{.text = getTextData(80065)}}, {.onClose = leave_});
    // The count is never reset, so failures of an earlier report of the same fight use up tries
    // too.
    if (++failures_ < mostFailures) {
        makeMessage({{.text = getTextData(TextId::networkError)}},
                    {.onClose = [=] { self->send(request, onAccepted); }});
        return;
    }
    makeMessage({{.text = getTextData(TextId::networkError) + "\n" + getTextData(TextId::backToTitle)}},
                {.onClose = [] {
                    gameMaster().nowLoading->playFunc();
                    gameMaster().setView("mode_title");
                }});
}

void BattleReport::takeRewards(const Value& reply, const BattleOutcome& outcome) {
    // Stamina and money are new totals and replace the old ones; if the reply lacks them, the
    // present values stay.
    game.STAMINA = reply["stamina"].num(game.STAMINA);
    game.MONEY = reply["money"].num(game.MONEY);
    takeLevelUp(reply);
    // Drops come from the outcome, not from the reply, and are added to what is there. So this
    // must run just once for an accepted report.
    for (auto [item, count] : outcome.dropTally)
        addItem(item, count);
    for (const auto& [hero, entries] : reply["equiplv"].members())
        for (const Value& entry : entries.items())
            if (entry.has("equip")) saveEquip(entry["equip"]);
    // Here the item's number is the member's name and the count its value.
    for (const auto& [item, count] : reply["luckDrop"].members())
        addItem(int(parseNumber(item).value_or(0)), count.whole());
    takeHeroes(reply);
    tellOpenedQuests(reply["newQuest"]);
}

// Who has joined, and what the others have gained.
void BattleReport::takeHeroes(const Value& reply) {
    for (const Value& hero : reply["Hero"].items())
        staging_.push_back(Value::object({{"type", "newHero"}, {"no", hero["no"]}}));
    for (const auto& [hero, values] : reply["herolv"].members()) {
        Value changes = Value::object({{"lv", values["aLv"]}, {"exp", values["aexp"]}});
        // Written only if the reply has them, so that a missing value doesn't overwrite the stored
        // one.
        for (const char* grown : {"power", "maxhp"})
            if (values.has(grown)) changes.set(grown, values[grown]);
        saveHero(int(parseNumber(hero).value_or(0)), changes);
    }
    if (reply["heroRankUp"].isObject()) takeHeroRank(reply["heroRankUp"]);
}

// Paid for with his souls.
void BattleReport::takeHeroRank(const Value& risen) {
    int hero = risen["hero"].whole();
    // For a hero who isn't in the table, no souls are taken and nothing is staged.
    if (localRow("heroes", {{"no = ?", {hero}}}).isAbsent()) return;
    // With a useInfo of 30, hero 12 loses 30 of item 60012.
    addItem(hero + soulsFrom, -risen["useInfo"].whole());
    Value changes = Value::object({{"rank", risen["rank"]}});
    // The reply calls it "apower", the table "power".
    if (risen.has("apower")) changes.set("power", risen["apower"]);
    if (risen.has("maxhp")) changes.set("maxhp", risen["maxhp"]);
    saveHero(hero, changes);
    staging_.push_back(Value::object({{"type", "rankUp"}, {"no", hero}, {"rank", risen["rank"]}}));
}

// Reports that cost the player nothing when they are lost, so he reads no word about it.
static void tellQuietly(const std::string& request) {
    // No waiting sign, no second try, and nothing captured, so the report may be gone when the
    // answer comes.
    getDBdata(scriptURL("friend.php"), request, [](const ReplyEvent&) {});
}

// Who has fought with whom.
void BattleReport::tellMatch() {
    // Only the leader tells it, so that a match is told once and not by each player.
    if (!post_.isHost) return;
    std::vector<std::string> members;
    // Accounts only, without their heroes, filled up to five: 7 and 9 give "7*9*0*0*0".
    for (auto [mid, hero] : members_)
        members.push_back(std::to_string(mid));
    members.resize(5, "0");
    tellQuietly(command("matchCheck", {{"rid", getRoomLink().getRoomID()}, {"eid", joined(members, "*")}}));
}

void BattleReport::thankHelper() {
    if (post_.helper.isAbsent()) return;
    tellQuietly(command("coopClear", {{"emid", post_.helper["mid"]}}));
}
