// Invitations: a code that friends enter, and what both get for it. content/invite.json has the rewards.
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/neighbours.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

const Value& page(Call& call) { return call.world.content.page("invite"); }

// Actions are accepted in lower case here.
Value done() { return Value::object({{"result", "ok"}}); }

// --- codes -----------------------------------------------------------------------------------------------

constexpr int lettersOfCode = 6;

// A neighbour's follows from his number.
std::string codeOfNeighbour(int neighbour) {
    std::string code;
    // Builds the code from the lowest digit up, in base codeSigns.size(). 64 bits are needed:
    // 300000 * 7919 is already more than an int holds. When rest reaches 0, the loop fills up with
    // the first sign until there are six. The code is worked out anew each time, so changing the
    // factor or the signs changes all neighbours' codes.
    for (std::int64_t rest = std::int64_t(neighbour) * 7919; int(code.size()) < lettersOfCode;
         rest /= std::int64_t(codeSigns.size()))
        code += codeSigns[std::size_t(rest) % codeSigns.size()];
    return code;
}

// The code is drawn when first asked for and then kept in the notes, so later calls return the
// same one.
std::string codeOf(Call& call) {
    Value& code = call.player.notes.member("invite").member("code");
    if (code.isAbsent()) code = call.world.draws.code(lettersOfCode);
    return code.text("");
}

// Neighbours are tried first by working out their codes, since those are not looked up in notes.
// Real players are found by the stored code. 0 means that nobody has it.
int ownerOf(Call& call, const std::string& code) {
    for (const Value& neighbour : call.world.content.table("players").rows)
        if (codeOfNeighbour(neighbour["no"].whole()) == code) return neighbour["no"].whole();
    auto rows = call.world.state->rows(
        "SELECT id FROM players WHERE json_extract(data, '$.notes.invite.code') = ?", {code});
    return rows.empty() ? 0 : rows[0]["id"].whole();
}

// --- who has come ----------------------------------------------------------------------------------------

std::vector<Player> invitedBy(Call& call, int inviter) {
    // The tie is kept with the guest, not the inviter: his notes name who invited him. A removed
    // guest has a negative number there and is no longer found.
    std::vector<Player> players;
    for (const Value& row : call.world.state->rows(
             "SELECT id FROM players WHERE json_extract(data, '$.notes.invitedBy') = ?", {inviter}))
        players.push_back(*Player::load(*call.world.state, row["id"].whole()));
    return players;
}

// Looks for eid among the player's own guests, so letters and removal can't reach anybody else.
// The result is a loaded copy: whoever changes it must save it.
std::optional<Player> memberAsked(Call& call) {
    for (Player& member : invitedBy(call, call.player.id))
        if (member.id == call.whole("eid")) return member;
    return std::nullopt;
}

// Whole days, rounded down: 47 hours count as 1.
int daysAway(Call& call, const Player& member) {
    return int((call.world.now() - member.lastSeen) / (24 * 3600));
}

// remove uses the same limit that removeMember checks, so the client offers only what would be
// accepted at that moment.
Value members(Call& call) {
    Value list = Value::list();
    for (const Player& member : invitedBy(call, call.player.id))
        list.push(Value::object({{"mid", member.id},
                                 {"name", member.name},
                                 {"avatar", member.avatar},
                                 {"lv", member.lv},
                                 {"vip", 0},
                                 {"remove", daysAway(call, member) >= page(call)["daysAway"].whole() ? 1 : 0},
                                 {"login", member.lastSeen},
                                 {"mail", 0}}));
    if (list.empty()) return refuse("none");
    return ok({{"list", list}, {"mail", Value::list({Value::object({{"type", 1}})})}});
}

// Who stays away makes room for another.
Value removeMember(Call& call) {
    auto member = memberAsked(call);
    if (!member) return refuse("none");
    if (daysAway(call, *member) < page(call)["daysAway"].whole()) return refuse("login");
    // Inviter 12 becomes -12. The guest no longer counts as one of his, which frees the place, but
    // the note still exists, so enterCode keeps refusing him a second invitation.
    member->notes.set("invitedBy", -call.player.id);
    member->save(*call.world.state);
    return done();
}

// --- letters ---------------------------------------------------------------------------------------------

Value& lettersSent(Call& call) { return call.player.notes.member("invite").member("letters"); }

// The notes keep the day of the last letter for each guest. One letter a day is allowed, and a
// guest without an entry can be written to.
bool mayWriteTo(Call& call, int member) {
    return lettersSent(call)[std::to_string(member)].whole() != dayOf(call.world.now());
}

// Makes the same checks as sendLetter but records nothing, so looking at the letter doesn't use up
// the day.
Value readLetter(Call& call) {
    if (!memberAsked(call)) return refuse("none");
    if (!mayWriteTo(call, call.whole("eid"))) return refuse("mail");
    return ok({{"title", page(call)["mail"]["title"]}, {"data", page(call)["mail"]["text"]}});
}

// It comes into the present box, with something for the way.
Value sendLetter(Call& call) {
    auto member = memberAsked(call);
    if (!member) return refuse("none");
    if (!mayWriteTo(call, member->id)) return refuse("mail");
    // Kept in the sender's notes under the guest's id, where mayWriteTo looks it up.
    lettersSent(call).set(std::to_string(member->id), dayOf(call.world.now()));
    sendPresent(call.world, member->id, page(call)["mail"]["reward"], call.player.name + "さんからの手紙");
    return done();
}

// --- rewards ---------------------------------------------------------------------------------------------

Value rewardRow(const Value& reward, int flag) {
    Value shown = reward["reward"];
    // The client's list knows free gems as "gem". Only the row shown is meant for it; claim sends
    // the present from the reward's own entry.
    shown.set("type", shown["t"].text("") == "gemfree" ? Value("gem") : shown["t"]);
    Value row = reward;
    // 1 can be claimed, 0 not yet, -1 has been claimed as often as possible.
    row.set("flag", flag);
    row.set("reward", Value::list({shown}));
    return row;
}

int received(Call& call, const std::string& key) {
    return call.player.notes["invite"]["received"][key].whole();
}

// How often a reward can be claimed now: one by the number of guests, another once for each guest's level.
int due(Call& call, const Value& reward, const std::vector<Player>& guests) {
    // With three guests, a reward for cnt 2 is earned once, as the comparison gives 1. With guests
    // at levels 12, 20 and 31, one for lv 20 is earned twice; after one claim, 1 is left. The
    // result can fall below 0 when a guest is removed after a claim, so callers test for more than
    // 0 or raise it to 0.
    int earned = reward.has("cnt") ? int(guests.size()) >= reward["cnt"].whole()
                                   : int(std::ranges::count_if(guests, [&](const Player& guest) {
                                         return guest.lv >= reward["lv"].whole();
                                     }));
    return earned - received(call, reward["key"].text(""));
}

Value rewards(Call& call) {
    std::vector<Player> guests = invitedBy(call, call.player.id);
    Value list = Value::object();
    for (const auto& [page, kind] : {std::pair("byCount", "cnt"), std::pair("byLevel", "lv")}) {
        // The loop variable page hides the function of that name, hence the qualified call.
        for (const Value& reward : localserver::page(call)[page].items()) {
            int most = reward.has("cnt") ? 1 : localserver::page(call)["most"].whole();
            int claimed = received(call, reward["key"].text(""));
            bool isDue = due(call, reward, guests) > 0, isOver = claimed >= most;
            Value row = rewardRow(reward, isDue ? 1 : isOver ? -1 : 0);
            row.set("now", claimed);
            row.set("max", most);
            // How many have been earned so far; the max keeps a negative due from pulling it below
            // the number claimed.
            if (reward.has("lv")) row.set("num", claimed + std::max(0, due(call, reward, guests)));
            // The group's name joins state and kind: "okcnt", "cnt" or "endcnt", and likewise for
            // "lv". claim expects "okcnt" back as its type.
            list.member((isDue ? "ok" : isOver ? "end" : "") + std::string(kind)).push(row);
        }
    }
    return ok({{"list", list}});
}

Value claim(Call& call) {
    std::vector<Player> guests = invitedBy(call, call.player.id);
    // Any type but "okcnt" is looked up among the level rewards.
    for (const Value& reward : page(call)[call.text("type") == "okcnt" ? "byCount" : "byLevel"].items()) {
        std::string key = reward["key"].text("");
        if (key != call.text("key") || due(call, reward, guests) <= 0) continue;
        // Raises the count by one, so a reward due twice takes two requests.
        call.player.notes.member("invite").member("received").set(key, received(call, key) + 1);
        sendPresent(call.world, call.player.id, reward["reward"], reward["name"].text("") + "のお礼");
        return done();
    }
    return refuse("error");
}

// --- the two windows -------------------------------------------------------------------------------------

Value check(Call& call) {
    std::vector<Player> guests = invitedBy(call, call.player.id);
    bool isAnyDue = false;
    // One reward due in either group is enough to light the flag.
    for (const char* kind : {"byCount", "byLevel"})
        for (const Value& reward : page(call)[kind].items())
            isAnyDue |= due(call, reward, guests) > 0;
    return ok({{"text", page(call)["text"]},
               {"text3", page(call)["footnote"]},
               {"rewardFlag", isAnyDue ? 1 : 0},
               {"okcntMax", page(call)["most"]},
               {"okcnt", guests.size()},
               {"inviteId", codeOf(call)},
               {"auto", call.player.notes["invite"]["auto"].whole()}});
}

// Whether one's code stands on the public list.
Value toggleListing(Call& call) {
    // Called for its effect: it makes sure that a code exists, because publicCodes reads the
    // stored one and would otherwise list the player without it.
    codeOf(call);
    Value& listed = call.player.notes.member("invite").member("auto");
    // Switches between 0 and 1.
    listed = 1 - listed.whole();
    return ok({{"auto", listed}});
}

Value describe(Call& call, const Player& player, const std::string& code) {
    Value hero = Own(call.world, player.id).hero(wholeNumber(split(player.avatar, '-')[0]));
    // login is a point in time here, worked back from how long the player has been away.
    return Value::object({{"name", player.name},
                          {"avatar", player.avatar},
                          {"lv", player.lv},
                          {"vip", 0},
                          {"power", hero["power"].whole()},
                          {"login", call.world.now() - awayFor(call.world, player)},
                          {"inviteId", code}});
}

Value publicCodes(Call& call) {
    constexpr std::size_t most = 5;
    Value list = Value::list();
    // At most ten real players, picked at random among those who have listed their code, without
    // the one who asks. Neighbours follow them, so the list has entries even when no player is
    // listed.
    for (const Value& row : call.world.state->rows(R"(SELECT id FROM players WHERE id <> ?
            AND json_extract(data, '$.notes.invite.auto') = 1 ORDER BY random() LIMIT 10)",
                                                   {call.player.id})) {
        auto player = Player::load(*call.world.state, row["id"].whole());
        list.push(describe(call, *player, player->notes["invite"]["code"].text("")));
    }
    for (int neighbour : neighboursNear(call.world.content, call.player.lv, most))
        list.push(describe(call, *findPlayer(call.world, neighbour), codeOfNeighbour(neighbour)));
    return list;
}

// The highest level itself may still enter a code.
bool isTooHigh(Call& call) { return call.player.lv > page(call)["highestLevel"].whole(); }

Value codeWindow(Call& call) {
    // 0 has been invited already, -1 is too high, 1 may enter a code. Having been invited wins
    // over the level, as in enterCode.
    int flag = call.player.notes.has("invitedBy") ? 0 : isTooHigh(call) ? -1 : 1;
    return ok({{"inviteFlag", flag},
               {"text", page(call)["codeText"]},
               {"text2", page(call)["listTitle"]},
               {"list", publicCodes(call)}});
}

Value codeList(Call& call) { return ok({{"list", publicCodes(call)}}); }

Value enterCode(Call& call) {
    // Tests whether the note exists, not its value, so it also holds for a guest whom his inviter
    // has removed.
    if (call.player.notes.has("invitedBy")) return refuse("already");
    if (isTooHigh(call)) return refuse("lv");
    int inviter = ownerOf(call, call.text("inviteId"));
    // 0 is a code that nobody has; one's own code gets the same answer.
    if (!inviter || inviter == call.player.id) return refuse("inviteId");
    // Counts present guests only, so removing one makes room. Neighbours take in as many as come.
    if (int(invitedBy(call, inviter).size()) >= page(call)["most"].whole() && !isNeighbour(inviter))
        return refuse("inviteMax");
    // Set before the presents, and it is what makes a second code fail. The inviter needs no
    // update, since his guests are found through this note.
    call.player.notes.set("invitedBy", inviter);
    sendPresent(call.world, call.player.id, page(call)["welcome"], "招待のお礼");
    if (!isNeighbour(inviter))
        sendPresent(call.world, inviter, page(call)["thanks"], call.player.name + "さんを招待したお礼");
    return done();
}

}  // namespace

Script invite() {
    return {"invite.php",
            {
                {"check", check},
                {"auto", toggleListing},
                {"inviteReward", rewards},
                {"rewardGet", claim},
                {"inviteMember", members},
                {"inviteMailCheck", readLetter},
                {"inviteMail", sendLetter},
                {"inviteRemove", removeMember},
                {"inviteCheck", codeWindow},
                {"inviteList", codeList},
                {"inviteInput", enterCode},
            }};
}

}  // namespace localserver
