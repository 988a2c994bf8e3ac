/*
 * Changes the player's diamonds on the server, checks a period against the server's clock, and
 * logs special cases. addDiamond() reads the balance, works out the new one and hands it to
 * writeDiamonds(); the balance held here and the number in the header change only once the write
 * is confirmed. A failure on that path ends in fail(), which stops the overlay that addDiamond()
 * started, and `onDone` is not called.
 */
#include "home/old_records.h"

#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/view.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/menu.h"

namespace {

constexpr double mostDiamonds = 9999999;
constexpr int overdrawn = 3;  // a case of the log

double diamonds = 0;  // as last read
Ref<Text> players_diamond;

// Only whole numbers ever take the place of a "?".
std::string statement(std::string text, std::initializer_list<double> numbers) {
    // Numbers fill the marks from left to right and lose their fraction, so 12.7 goes in as 12.
    // There must be a "?" for each number, since replace() throws when find() has found none.
    for (double number : numbers)
        text.replace(text.find('?'), 1, numberText(std::floor(number)));
    return text;
}

void showDiamonds(View& view) {
    del(players_diamond);
    if (!tutoGroup()) return;  // no header to show them in
    constexpr Color darkRed = {120, 0, 0};
    players_diamond =
        newText(view.gm.front_ui, number_format(diamonds), 160, 31, {.size = 10, .color = darkRed});
}

void fail() {
    gameMaster().nowLoading->stopFunc();
    NetworkErrorMessage();
}

void writeDiamonds(View& view, double balance, std::function<void()> onDone) {
    saveDB(
        "players", Value::object({{"id", game.AID}}), Value::object({{"diamond", balance}}),
        [=, &view](const ReplyEvent& event) {
            if (event.response != "UPDATE") return fail();
            view.gm.nowLoading->stopFunc();
            diamonds = balance;
            showDiamonds(view);
            callIf(onDone);
        },
        false);
}

}  // namespace

void addDiamond(View& view, int amount, std::function<void()> onDone) {
    if (amount == 0) {
        showDiamonds(view);
        return callIf(onDone);
    }
    view.gm.nowLoading->playFunc();
    getDBsql(statement("SELECT `id`, `diamond` FROM `players` WHERE `id` = ?;", {double(game.AID)}),
             [=, &view](const ReplyEvent& event) {
                 auto owned = event.reply[0]["diamond"].num();
                 if (!owned) return fail();
                 // Capped at the top: 9999990 + 50 gives 9999999. Not at the bottom: 30 - 50 gives
                 // -20, which is logged and refused without a write.
                 double balance = std::min(*owned + amount, mostDiamonds);
                 if (balance >= 0) return writeDiamonds(view, balance, onDone);
                 blackLog(overdrawn);
                 fail();
             });
}

void checkRaidTime(double start, double end, std::function<void(bool)> onResult) {
    constexpr double mostAhead = 60;
    getDBtime([=](const ReplyEvent& event) {
        double time = parseNumber(event.response).value_or(0);
        // A game clock 60 or more ahead of the server's gets the error message and no `onResult`;
        // one 59 ahead passes and is set to the server's time.
        if (event.isError() || game.TimeMaster - time >= mostAhead) return NetworkErrorMessage();
        game.TimeMaster = time;
        onResult(start <= time && time <= end);
    });
}

void blackLog(int kind) {
    loadDB("ids", "first", {.condition = Value::object({{"oudid", game.UDID}})},
           [kind](const ReplyEvent& event) {
               if (event.isError()) return;
               // With no entry for this device, the player's own id goes in with its sign turned:
               // 42 is logged as -42.
               int account = event.response == "NoData" ? -game.AID : event.reply["id"].whole();
               getDBsql(
                   statement("INSERT INTO `black` (`id`, `mid`, `case`, `created`) VALUES (NULL, ?, ?, ?);",
                             {double(account), double(kind), game.TimeMaster}),
                   [](const ReplyEvent&) {});
           });
}
