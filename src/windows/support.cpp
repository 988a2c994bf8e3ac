/*
 * Shows one alert and, on its button, asks the server for a mail address, opens the mail program
 * and returns to the "mode_logo" view. The loading sign covers the time from the press until two
 * seconds after the reply.
 */
#include "windows/support.h"

#include "engine/clock.h"
#include "server/reply.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "ui/menu.h"
#include "ui/message.h"

namespace {

// The server may name another address, with words for the mail. Nothing else of its reply is ever opened.
void writeMail(const ReplyEvent& event) {
    const Value& reply = event.reply;
    std::string address = reply["href"].text("");
    // Both conditions must hold. A missing `result` or `href` reads as an empty text and so leads
    // to the address from the settings.
    bool isMail = reply["result"].text("") == "OK" && address.starts_with("mailto:");
    openPage(isMail ? address : "mailto:" + setting().supportMail);
}

}  // namespace

void askToContactSupport() {
    showAlert("データに不整合が発生いたしました。\n誠にお手数ですが、\n以下の宛先にご連絡ください。\n\n" +
                  setting().supportMail + "\n(メーラーが起動します)",
              {"はい"}, [](int) {
                  gameMaster().nowLoading->playFunc();
                  getDBdata(scriptURL("playerdata_proc.php"), command("getSupportMail"),
                            [](const ReplyEvent& event) {
                                writeMail(event);
                                // The page is opened first and the view changes two seconds later;
                                // the menu is removed before the new view is set.
                                after(2000, nobody, [] {
                                    gameMaster().nowLoading->stopFunc();
                                    removeMenu();
                                    gameMaster().setView("mode_logo");
                                });
                            });
              });
}
