/*
 * Asks the server for gems still owed and reports the result first to the caller, then to the
 * player.
 */
#include "windows/gem_recheck.h"

#include "server/request.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/menu.h"
#include "ui/message.h"

void ipaRecheck(std::function<void(double)> onDone) {
    getDBdata(
        scriptURL("gemshop.php"), command("recheck", {{"device", setting().deviceCase}}),
        [onDone](const ReplyEvent& event) {
            const Value& reply = event.reply;
            bool isCredited = reply["result"].text("") == "OK" && reply.has("gem");
            // Anything but "OK" with a `gem` counts as 0, and the player reads nothing. `onDone`
            // runs before the top values are refreshed.
            callIf(onDone, isCredited ? reply["gem"].num(0) : 0);
            if (!isCredited) return;
            setTopValue();
            std::string gem = getWord("gem");
            tellPlayer("未受け取り分の" + gem + "を受け取りました\n" + gem + " ＋" + reply["gem"].text(""));
        });
}
