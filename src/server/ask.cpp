#include "server/ask.h"

#include "server/local_store.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/deed.h"
#include "shell/game_state.h"
#include "shell/services.h"

namespace {

void settle(const Owner& visit, const Asking::Take& show, const Asking& how, const ReplyEvent& event) {
    const Value& reply = event.reply;
    bool isDone = how.isDeed ? reply["result"].text("") == "OK" : event.isDone();
    if (isDone) callIf(how.keep, reply);
    // Only `show` would have fetched what the reply doesn't tell, and one that was lost tells old numbers.
    if (how.isDeed && (visit->ended() || event.wasLost)) doubtPossessions();
    if (visit->ended()) return;
    if (event.wasLost) callIf(services.setTopValue);
    if (isDone) return callIf(show, reply);
    if (how.onRefusal) return how.onRefusal(reply);
    // A guided player has no other way on than the one that didn't open.
    if (!how.isDeed && !tutorialEndCheck()) return NetworkErrorMessage();
    callIf(services.makeNotice, refusalText(reply, how.reasons));
}

}  // namespace

void ask(const Owner& visit, const std::string& script, const std::string& request, Asking::Take show,
         Asking how) {
    Deed deed = how.isDeed ? beginDeed(visit) : nullptr;
    if (how.isDeed && !deed) return;
    RetryOptions options = {.loading = how.loading, .bringsLostAnswer = how.isDeed && !how.onlySets};
    options.onGiveUp = [visit, isDeed = how.isDeed, onGiveUp = how.onGiveUp] {
        if (isDeed) game.unansweredDeed = visit;
        if (visit->ended()) return;
        if (onGiveUp) return onGiveUp();
        if (!tutorialEndCheck()) NetworkErrorMessage();
    };
    retryGetDBdata(
        scriptURL(script), request,
        [visit, show = std::move(show), how = std::move(how),
         deed = std::move(deed)](const ReplyEvent& event) mutable {
            deed = nullptr;  // the next one may begin as soon as the player sees this one
            settle(visit, show, how, event);
        },
        std::move(options));
}
