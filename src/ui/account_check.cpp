#include "ui/account_check.h"

#include "engine/clock.h"
#include "server/device_identity.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"

void checkLoadFileTime() {
    auto newest = game.APPMASTERS["loadfiletime"].num();
    double taken = parseNumber(dataLoadSys("loadfiletimeMaster")).value_or(-1);
    if (!newest || taken >= *newest) return;
    showAlert("更新データがあります\nタイトルへ戻ります", {"OK"}, [newest = *newest](int selected) {
        if (selected != 0) return;
        GameMaster& gm = gameMaster();
        dataSaveSys("loadfiletimeMaster", newest);
        deleteNoticeWindow();
        gm.bgm->stop(10);
        removeMenu();
        gm.setView("mode_logo");
    });
}

namespace {

using OnResult = std::function<void(bool agrees)>;

std::string ownStamp() { return "idsFirst_" + std::to_string(game.SERVER_NO.value_or(0)); }
// Written before the account's, so that a lost reply doesn't lock the player out.
std::string pendingStamp() { return "idsFirstNext_" + std::to_string(game.SERVER_NO.value_or(0)); }

void tell(const std::string& name, const Value::Members& pairs, ReplyHandler onResponse) {
    getDBdata(scriptURL("playerdata_proc.php"), command(name, pairs), std::move(onResponse));
}

void keepStamp(const std::string& stamp) {
    game.IDS_FIRST = stamp;
    dataSaveSys(ownStamp(), stamp);
    if (dataLoadSys(ownStamp()) == stamp) dataSaveSys(pendingStamp(), "");
    keepSpareKey({game.UDID, stamp});
}

// Until the server has answered, it is always the same one. Empty when the device has no room for it.
std::string nextStamp() {
    if (dataLoadSys(pendingStamp()).empty()) dataSaveSys(pendingStamp(), std::to_string(deviceSeconds()));
    return dataLoadSys(pendingStamp());
}

// Binds the account to this device.
void stampAccount(const OnResult& onResult) {
    std::string stamp = nextStamp();
    if (stamp.empty()) return;
    saveDB(
        "ids", Value::object({{"id", game.AID}}), Value::object({{"first", stamp}}),
        [=](const ReplyEvent& event) {
            if (event.response != "UPDATE") return;
            keepStamp(stamp);
            tell("firstLogin", {{"first", stamp}}, [onResult](const ReplyEvent&) { onResult(true); });
        },
        false);
}

// For when the small file is damaged.
std::string spareStamp() {
    auto spare = spareKey();
    return spare && spare->identity == game.UDID ? spare->first : "";
}

std::string loadStamp() {
    std::string pending = dataLoadSys(pendingStamp());
    if (!pending.empty() && pending == game.IDS_FIRST) keepStamp(pending);
    std::string stamp = dataLoadSys(ownStamp());
    if (stamp != game.IDS_FIRST && spareStamp() == game.IDS_FIRST) {
        stamp = game.IDS_FIRST;
        keepStamp(stamp);
    }
    return stamp.empty() ? "0" : stamp;
}

enum class Stamp { same, missing, foreign };

Stamp compareStamps() {
    std::string stored = loadStamp();
    if (game.IDS_FIRST == "-1" || (stored == "0" && game.IDS_FIRST == "0")) return Stamp::missing;
    return stored == game.IDS_FIRST ? Stamp::same : Stamp::foreign;
}

void tellOfForeignStamp() { tell("firstLoginError", {{"first", loadStamp()}}, {}); }

}  // namespace

bool canHoldAccount() { return compareStamps() != Stamp::missing || !nextStamp().empty(); }

bool isAccountForeign() {
    Stamp stamp = compareStamps();
    if (stamp == Stamp::missing) stampAccount([](bool) {});
    if (stamp == Stamp::foreign) tellOfForeignStamp();
    if (stamp == Stamp::same) keepSpareKey({game.UDID, game.IDS_FIRST});
    return stamp == Stamp::foreign;
}

void checkIdsFirst(std::function<void(bool agrees)> onResult) {
    loadDB("ids", "first", {.condition = Value::object({{"id", game.AID}})},
           [onResult](const ReplyEvent& event) {
               const Value& row = event.reply;
               if (!event.isDone()) return;
               game.IDS_FIRST = row["first"].text("0");
               std::string owner = row["oudid"].text("");
               if (game.UDID != owner)
                   return tell("udidMiss", {{"udid1", game.UDID}, {"udid2", owner}},
                               [onResult](const ReplyEvent&) { onResult(true); });
               Stamp stamp = compareStamps();
               if (stamp == Stamp::missing) return stampAccount(onResult);
               onResult(stamp == Stamp::same);
               if (stamp == Stamp::foreign) tellOfForeignStamp();
           });
}
