#include "server/ask.h"

#include "server/local_store.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/services.h"

namespace {

void settle(const Owner& visit, const Asking::Take& show, const Asking& how, const Value& reply) {
    if (how.isDeed) game.isDeedUnderWay = false;
    bool isDone = how.isDeed ? reply["result"].text("") == "OK" : isAccepted(reply);
    if (isDone) callIf(how.keep, reply);
    // Only `show` would have fetched what the reply doesn't tell.
    if (visit->ended() && how.isDeed) doubtPossessions();
    if (visit->ended()) return;
    if (isDone) return callIf(show, reply);
    if (how.onRefusal) return how.onRefusal(reply);
    // A guided player has no other way on than the one that didn't open.
    if (!how.isDeed && !tutorialEndCheck()) return NetworkErrorMessage();
    callIf(services.makeNotice, refusalText(reply, how.reasons));
}

}  // namespace

void ask(const Owner& visit, const std::string& script, const std::string& request, Asking::Take show,
         Asking how) {
    if (how.isDeed && std::exchange(game.isDeedUnderWay, true)) return;
    RetryOptions options = {.loading = how.loading, .bringsLostAnswer = how.isDeed};
    options.onGiveUp = [visit, isDeed = how.isDeed, onGiveUp = how.onGiveUp] {
        if (isDeed) {
            game.isDeedUnderWay = false;
            game.unansweredDeed = visit;
        }
        if (visit->ended()) return;
        if (onGiveUp) return onGiveUp();
        if (!tutorialEndCheck()) NetworkErrorMessage();
    };
    retryGetDBdata(
        scriptURL(script), request,
        [visit, show = std::move(show), how = std::move(how)](const Value& reply) {
            settle(visit, show, how, reply);
        },
        std::move(options));
}
