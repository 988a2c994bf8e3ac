/*
 * Brings the player from a bare device identity to loaded tables, in a chain where each reply
 * starts the next step: clock, pending takeover, account, master data, init, player, tables.
 * Unclear answers about the account lead back to the takeover check after a pause, and an account
 * is created only when the server says outright that there is none. The callbacks keep the object
 * alive, and a visit that has ended breaks the chain. The caller hears of the end once three
 * tables have been reloaded.
 */
#include "start/login.h"

#include "engine/clock.h"
#include "engine/device.h"
#include "server/app_masters.h"
#include "server/device_identity.h"
#include "server/last_party.h"
#include "server/local_store.h"
#include "server/player_story.h"
#include "server/remote_table.h"
#include "server/reply.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/local_data.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "shell/text_helpers.h"
#include "start/old_layout.h"
#include "ui/account_check.h"
#include "ui/menu.h"

namespace {

// A device's own words keep their signs, but may not look like pairs of the request.
std::string asValue(const std::string& words) {
    // Goes byte by byte, which leaves letters of several bytes whole: in UTF-8 none of their bytes
    // equals one of these five signs.
    std::string out;
    for (char sign : words)
        out += std::string_view("%&@\r\n").find(sign) == std::string_view::npos
                   ? std::string(1, sign)
                   : escape(std::string(1, sign));
    return out;
}

std::string storeWord() {
    const std::string& edition = setting().deviceCase;
    // A tester's edition has no store of its own and goes by the platform. Editions not named here
    // send an empty word.
    if (edition == "tester") return device().platform == "iPhone OS" ? "iOS" : "Google";
    return edition == "Google" || edition == "iOS" || edition == "vude" ? edition : "";
}

void reportDevice() {
    getDBdata(scriptURL("deviceProfiles.php"),
              command("save", {{"model", asValue(device().model)},
                               {"name", asValue(device().name)},
                               {"platform", escape(device().platform)},
                               {"version", device().platformVersion},
                               {"targetAppStore", setting().store},
                               {"country", device().language}}),
              [](const ReplyEvent&) {});
}

void rememberParty(const std::string& heroes) {
    // Places without a number stay 0, and numbers beyond the last place are dropped: "10001,x"
    // gives 10001 and then zeros.
    PartyPlaces places = {};
    auto numbers = split(heroes, ",");
    for (std::size_t i = 0; i < std::min(numbers.size(), places.size()); i++)
        places[i] = int(parseNumber(numbers[i]).value_or(0));
    keepLastParty(places);
}

void fetchParty() {
    retryGetDBdata(scriptURL("localdbgetfunc.php"), command("getPartie"), [](const ReplyEvent& event) {
        std::string heroes = event.reply["campaign"].text("");
        if (!heroes.empty()) rememberParty(heroes);
        insertRow("parties",
                  Value::object({{"mid", game.AID}, {"campaign", heroes.empty() ? "10001,10002" : heroes}}));
    });
}

}  // namespace

void Login::start(std::function<void()> onDone) {
    onDone_ = std::move(onDone);
    game.UDID = loadIdentity();
    waitForClock();
}

void Login::waitForClock() {
    // Looks again every second; nothing else of the login begins before the clock is set.
    if (game.TimeMaster <= 0) {
        after(1000, visit_, [self = shared_from_this()] { self->waitForClock(); });
        return;
    }
    // A player who has moved on never comes home here again, but this device may still hold his last payment.
    callIf(services.iapDataCheck, nullptr);
    checkTakeover();
}

// The reply to an earlier takeover may have been lost: then the account already belongs to the new identity.
void Login::checkTakeover() {
    auto takeover = pendingTakeover();
    if (!takeover) return readAccount();
    // The question is asked under the new identity; the device's own is kept aside in case the
    // account never changed hands.
    std::string ownIdentity = std::exchange(game.UDID, takeover->identity);
    loadDB("ids", "first", {.condition = Value::object({{"oudid", takeover->identity}})},
           [=, self = shared_from_this()](const ReplyEvent& event) {
               if (self->visit_->ended()) return;
               bool isTaken = event.reply.has("id");
               if (isTaken) completeTakeover(*takeover);
               if (!isTaken) game.UDID = ownIdentity;
               if (event.isError()) return self->askLater();  // nobody knows yet whose account it is
               // Only this plain answer drops the pending takeover. After an error it stays, and
               // the next round asks again.
               if (event.response == "NoData") forgetTakeover();
               self->readAccount();
           });
}

void Login::readAccount() {
    loadDB("ids", "first", {.condition = Value::object({{"oudid", game.UDID}})},
           [self = shared_from_this()](const ReplyEvent& event) {
               if (self->visit_->ended()) return;
               const Value& account = event.reply;
               if (account.has("id")) return self->enter(account);
               // A lost connection must not look like a missing account, or the player would get a
               // second, empty one.
               event.response == "NoData" ? self->makeAccount() : self->askLater();
           });
}

// The overlay offers to wait, so waiting has to help.
void Login::askLater() {
    // Goes back to the takeover and not just to the account, since that question may still be
    // open.
    after(3000, visit_, [self = shared_from_this()] { self->checkTakeover(); });
}

void Login::makeAccount() {
    // A damaged identity may look like one that has no account yet.
    if (auto spare = takeSpareIdentity()) {
        // The account is looked up under the spare identity before a new one is made.
        game.UDID = *spare;
        return readAccount();
    }
    // Nobody would find the account again.
    if (loadIdentity() != game.UDID) return tellOfFullDevice("mode_logo");
    saveDB(
        "ids", Value::object({{"id", ""}}), Value::object({{"oudid", game.UDID}}),
        [self = shared_from_this()](const ReplyEvent& event) {
            if (self->visit_->ended()) return;
            // The new row is read back from the server, and enter() takes the account's number
            // from there.
            event.response == "INSERT" ? self->readAccount() : self->askLater();
        },
        false);
    removeLocalData();
}

void Login::enter(const Value& account) {
    game.AID = account["id"].whole();
    game.IDS_FIRST = account["first"].text("0");
    // Checked before the master data is fetched, so a device that is too full stops here.
    if (!canHoldAccount()) return tellOfFullDevice("mode_logo");
    loadAppMasters([self = shared_from_this()] {
        if (self->visit_->ended()) return;
        // Without a stamp in the master data the earlier note stays.
        if (auto stamp = game.APPMASTERS["loadfiletime"].text()) dataSaveSys("loadfiletimeMaster", *stamp);
        self->initialise();
    });
}

void Login::initialise() {
    migrateOldLayout();
    getDBdata(scriptURL("init.php"), "proc@init&mid@" + std::to_string(game.AID),
              [self = shared_from_this()](const ReplyEvent& event) {
                  if (self->visit_->ended()) return;
                  // Has to happen before openTables(), or it would take away tables just opened.
                  // Other answers, failures included, go on with the data that is there.
                  if (event.response == "INIT END") removeLocalData();
                  self->askForPlayer();
              });
}

void Login::askForPlayer() {
    retryGetDBdata(
        scriptURL("playerdata_proc.php"),
        command("pdata",
                {{"device", storeWord()}, {"country", game.ISJAPAN ? 1 : 0}, {"ver", setting().AppVersion}}),
        [self = shared_from_this()](const ReplyEvent& event) {
            if (event.isDone() && !self->visit_->ended()) self->takePlayer(event.reply);
        });
}

void Login::takePlayer(const Value& player) {
    std::string avatar = player["avatar"].text("");
    game.NAME = player["name"].text("");
    game.LEVEL = player["lv"].whole();
    game.LEVEL_MAX = player["teamlv"].whole();
    game.UNITLV = player["unitlv"].whole();
    // An avatar that is missing, empty or "0" becomes 10001.
    game.AVATAR = avatar.empty() || avatar == "0" ? "10001" : avatar;
    game.EXP = player["exp"].num(0);
    game.NEXTEXP = player["nextexp"].num(0);
    game.EQUIPMAX = player["equipMax"].whole();
    game.DEVELOPER = player["developer"].whole();
    game.INVITE_VISIBLE = player["hideFlag"].whole() != 1;
    campState_ = player["campState"].whole();
    setPlayerStory(player["story"].whole());
    renewPlayerFlags(player["flags"].text(""));
    setTopValue(false);
    openTables();
    reportDevice();
}

void Login::openTables() {
    openLocalTable("parties");
    // Nobody waits for this request: the end of the login depends only on the three tables
    // reloaded below.
    if (localRow("parties", {}).isAbsent()) fetchParty();
    openLocalTable("advChecks");
    for (const char* table : {"items", "equips", "heroes"})
        rebuild(table);
    openLocalTable("tutoChecks");
    addCheck("tutoChecks", 0);
    openLocalTable("eventChecks");
}

void Login::rebuild(const char* table) {
    // Counted before the reload begins. The replies must come after the loop has started all
    // three, or the count would fall to 0 after the first table and onDone_ would run too early.
    open_++;
    openLocalTable(table);
    // The result is ignored, so a reload that failed is counted off as well and doesn't hold up
    // the login.
    localDBreload(table, [self = shared_from_this()](bool) { self->finishOne(); });
}

void Login::finishOne() {
    // Three tables count down 2, 1, 0, and only the last calls onDone_, unless the visit has
    // ended.
    if (--open_ > 0 || visit_->ended()) return;
    onDone_();
}
