/*
 * Applies the server's reply to a clear and puts the question about the helper. Both reach past
 * their own return: the rest runs in callbacks of a reload, a request or a message window. So each
 * carries `visit` along and asks whether it has ended before it changes the party or calls `then`.
 * What the clear has brought is stored either way.
 */
#include "battle/flow/after_victory.h"

#include "server/last_party.h"
#include "server/loaders.h"
#include "server/local_store.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/words.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"
#include "ui/message.h"
#include "ui/unlock_toast.h"
#include "windows/friend_row.h"

namespace {

constexpr int merchantSeen = 200;
constexpr std::size_t placesToFill = 4;

// As long as the player has few heroes, whoever joins also stands in the party of the next screen.
void fillParty(const Value& joined) {
    // The limit is inclusive: with four heroes the gaps are still filled, with five the party
    // stays as it is.
    if (loadHerosData().size() > placesToFill) return;
    PartyPlaces places = lastParty();
    // 0 marks an empty place. With two places taken, the first two who joined go to the first
    // zeros and the third ends the loop.
    std::size_t taken = places.size() - std::size_t(std::ranges::count(places, 0));
    if (taken >= placesToFill) return;
    for (const Value& hero : joined.items()) {
        if (taken++ >= placesToFill) break;
        *std::ranges::find(places, 0) = hero["no"].whole();
    }
    keepLastParty(places);
}

// A refusal or a lost connection only changes what the player is told; `then` follows in each
// case, so the screen can't get stuck here.
void follow(const Value& helper, const Owner& visit, std::function<void()> then) {
    retryGetDBdata(scriptURL("friend.php"), command("gofollow", {{"emid", helper["mid"]}}),
                   [=](const ReplyEvent& event) {
                       bool isFollowed = event.reply["result"].text("") == "OK";
                       callIf(services.makeNotice,
                              isFollowed ? "フォローしました" : notFollowedText(event.reply));
                       if (!visit->ended()) then();
                   },
                   {.onGiveUp = [=] {
                       if (!visit->ended()) then();
                   }});
}

}  // namespace

void welcome(const Value& clearReply, const Owner& visit, bool fillsParty) {
    for (const Value& entry : clearReply["equips"].items())
        if (entry.has("equip")) saveEquip(entry["equip"]);
    if (clearReply["rareShop"].whole() == 1) {
        addCheck("tutoChecks", merchantSeen);
        makeRareShopView("rareshop");
    }
    // The party is filled in the callback, since the new heroes must be loaded before they are
    // counted.
    if (Value joined = clearReply["Hero"]; !joined.isAbsent())
        localDBreload("heroes", [=](bool) {
            if (fillsParty && !visit->ended()) fillParty(joined);
        });
}

void askToFollow(const Value& helper, const Owner& visit, std::function<void()> then) {
    // A helper without "follow" counts as followed already; only an explicit 0 leads to the
    // question.
    if (helper.isAbsent() || helper["follow"].num(1) != 0) return then();
    // Above the words, from the place of the button on the right.
    auto showHelper = [=](const Ref<Group>& button) {
        auto face = makeHeroThum(button, -95, -112, helper["avatar"].text(helper["no"].text("")),
                                 HeroThumbStyle::none());
        face->xScale = face->yScale = 44 / face->width();
        newLabel(button, helper["name"].text(""), -25, -112, 12);
    };
    // Closing the window also calls onClose after a yes. The flag leaves `then` to follow() in
    // that case; without it `then` would run twice, once before the server's answer. It is shared
    // because the callbacks outlive this call.
    auto isAnswered = std::make_shared<bool>(false);
    makeMessage({{.text = "\n\n\n" + getWord("friend") + "をフォローしますか？",
                  .buttons = {{.image = "image/ui/button/button_yes.png",
                               .x = 220,
                               .tapFunc =
                                   [=](PressEvent&) {
                                       *isAnswered = true;
                                       follow(helper, visit, then);
                                   },
                               .func = showHelper},
                              {.image = "image/ui/button/button_no.png", .x = 100}}}},
                {.onClose = [=] {
                    if (!*isAnswered && !visit->ended()) then();
                }});
}
