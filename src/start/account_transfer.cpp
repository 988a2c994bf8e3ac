/*
 * Moves an account to this device in two requests: the first finds it by code and password, the
 * second writes a newly made identity onto it. That identity is remembered on the device before
 * the second request goes out and becomes the device's own only after a clear reply, so a lost
 * reply can be settled at the next login. The dialog only gathers the two words and is gone before
 * the first request. Failures end in a notice with a code, or in the general network message once
 * the second request is under way.
 */
#include "start/account_transfer.h"

#include "engine/clock.h"
#include "server/device_identity.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/shields.h"
#include "ui/input_field.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double middleX = 160, middleY = 240, windowHeight = 350;

void notice(const std::string& text) { makeNoticeWindow(middleX, 200, 240, 50, {0, 0, 0, 200}, text); }

// 100: no connection, 101: no such account, 102: refused, 103: an account that doesn't fit the pair.
void tellFailure(int code) { notice("データの引継ぎに失敗しました\nエラーコード:" + std::to_string(code)); }

void logTakeover(const Value& account, const AccountKey& takeover) {
    // No handler is passed, so the takeover doesn't depend on how the logging goes.
    getDBdata(scriptURL("playerdata_proc.php"), command("inheritingLog", {{"bmid", game.AID},
                                                                          {"boudid", account["oudid"]},
                                                                          {"bfirst", account["first"]},
                                                                          {"amid", account["id"]},
                                                                          {"aoudid", takeover.identity},
                                                                          {"afirst", takeover.first}}));
}

void hearOfTakeover(const Value& account, const AccountKey& takeover, const ReplyEvent& event) {
    gameMaster().nowLoading->stopFunc();
    // Without a clear word the next login finds out whether the account changed hands.
    if (event.isError()) return NetworkErrorMessage();
    // This comes before the response is judged, so a takeover that the server turned down is
    // logged too.
    logTakeover(account, takeover);
    // Neither failure forgets the remembered identity; the login asks about it and drops it if no
    // account bears it.
    if (event.response != "UPDATE") return tellFailure(102);
    completeTakeover(takeover);
    showAlert("データ引継ぎが完了しました", {"OK"}, [](int) { gameMaster().setView("mode_title"); });
}

void takeOver(const Value& account) {
    AccountKey takeover = {newIdentity(), std::to_string(deviceSeconds())};
    // The order matters: once the server has made the change, the account answers to the new
    // identity alone. If that can't be kept on the device, nothing is sent.
    if (!rememberTakeover(takeover)) return tellFailure(102);
    gameMaster().nowLoading->playFunc();
    // The same write empties the code and the password, so they no longer find the account.
    saveDB(
        "ids", Value::object({{"id", account["id"]}}),
        Value::object({{"oudid", takeover.identity}, {"code", ""}, {"pass", ""}, {"first", takeover.first}}),
        [=](const ReplyEvent& event) { hearOfTakeover(account, takeover, event); }, false);
}

void findAccount(const std::string& code, const std::string& password) {
    // They would read as further parts of the request.
    if ((code + password).find_first_of("&@\r\n") != std::string::npos) return tellFailure(101);
    gameMaster().nowLoading->playFunc();
    loadDB("ids", "first", {.condition = Value::object({{"code", code}, {"pass", password}})},
           [=](const ReplyEvent& event) {
               gameMaster().nowLoading->stopFunc();
               const Value& account = event.reply;
               // Errors are sorted out first, because a failed request brings no account either
               // and would pass for code 101.
               if (event.isError()) return tellFailure(100);
               if (!account.isObject()) return tellFailure(101);
               // The reply is compared with what was typed, sign by sign. If the server's search
               // took "ab12" for "AB12", the takeover would stop here with 103. A field missing
               // from the reply fails as well.
               bool fits = account["code"].text("") == code && account["pass"].text("") == password;
               fits ? takeOver(account) : tellFailure(103);
           });
}

}  // namespace

void AccountTransfer::open() {
    showAlert(
        "データを引き継ぐと、現在のこの端末上の\nプレイデータは遊べなくなります。\n\n"
        "※データを引き継ぐと以前の端末でも\n　プレイ出来なくなります。",
        {"はい", "いいえ"}, [this](int selected) {
            // `selected` is the place of the button in the list, from 0, so only the first one
            // goes on.
            if (selected == 0) buildDialog();
        });
}

void AccountTransfer::dropFocus() {
    // The fields exist only while the dialog is open, but this may be called at other times too.
    for (const auto& field : {code_, password_})
        if (alive(field)) field->setFocus(false);
}

void AccountTransfer::buildDialog() {
    del(dialog_);
    dialog_ = Group::make(layer_);
    addVeil(dialog_, 200);
    double top = middleY - windowHeight / 2;
    auto window = makeGeneralWindow(dialog_, middleX, middleY, {.width = 275, .height = windowHeight});
    window->onTouch = window->onTap = [this](TouchEvent&) {
        dropFocus();
        return true;
    };
    setWindowTitle(dialog_, "データの引継ぎ", middleX, top);
    // Notices cover the second field, which leaves them legible.
    code_ = addField("引継ぎコードを入力してください", top + 38, false);
    password_ = addField("引継ぎパスワードを入力して下さい", top + 97, true);
    newText(dialog_, "データ引継ぎが完了すると\n引継ぎコードとパスワードはリセットされます", middleX,
            top + 190, {.size = 12, .color = white});
    okbutton_ = makeGeneralButton(dialog_, "image/ui/button/button_y_l.png", middleX, top + 275, "引継ぎ実行",
                                  {.size = 9, .scaleX = 0.6, .scaleY = 0.6});
    Push(okbutton_, [this](PressEvent&) { execute(); });
    setCloseButton(dialog_, middleX + 132, top + 5, [this] { del(dialog_); });
    // Has to come last, since it reads both fields and changes the button.
    greyExecute();
}

Ref<TextField> AccountTransfer::addField(const std::string& label, double y, bool hidden) {
    newText(dialog_, label, middleX, y, {.size = 14, .color = white});
    return newInputField(dialog_, middleX, y + 30, 220, 32, {.fontSize = 16, .hidden = hidden},
                         [this](TextField::Event event) {
                             if (event == TextField::Event::submitted) dropFocus();
                             // Runs on each event of either field, so the button follows the
                             // typing.
                             greyExecute();
                         });
}

void AccountTransfer::greyExecute() {
    // Only the look changes. A grey button can still be pressed, and execute() then names the
    // field that is empty.
    bool isComplete = !code_->text().empty() && !password_->text().empty();
    isComplete ? resetEffect(okbutton_->img) : changeEffect(okbutton_->img);
}

void AccountTransfer::execute() {
    // The words are copied out before the dialog goes, as the fields go with it. After a failed
    // search the player starts again from open().
    std::string code = code_->text(), password = password_->text();
    if (code.empty()) return notice("引継ぎコードを入力してください");
    if (password.empty()) return notice("引継ぎパスワードを入力してください");
    del(dialog_);
    findAccount(code, password);
}
