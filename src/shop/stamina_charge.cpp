/*
 * Sells stamina for gems in two steps. First the server is asked for the price and the amount, and
 * only with both does the window open; OK then sends the purchase. The new balances are taken from
 * the server's reply, not worked out here. A lack of gems is caught before sending, or by the
 * server's refusal, and both lead to the offer of gems.
 */
#include "shop/stamina_charge.h"

#include "server/ask.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/shields.h"
#include "shell/view.h"
#include "shell/words.h"
#include "shop/shortage.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double middle = screenWidth / 2, centre = 0.35 * screenHeight, width = 235, height = 150;

struct Offer {
    double useGem, getStamina;
};

// Asks whether both numbers are there, not whether they are above 0: a player left with 0 gems has
// still bought.
bool isDone(const Value& reply) { return reply["nowStamina"].num() && reply["gem"].num(); }

void take(const Offer& offer, const Value& reply) {
    if (!isDone(reply)) return;
    game.STAMINA = *reply["nowStamina"].num();
    game.GEM = *reply["gem"].num();
    drawTopValue();
    sendKPI("useGem", "", getWord("stamina") + "回復", offer.useGem);
}

void buy(View& view, const Offer& offer, std::function<void()> close) {
    // Spares a request that is bound to be refused. The balance shown may be out of date, so
    // onRefusal still handles the server's own verdict.
    if (game.GEM < offer.useGem) return offerGems(view);
    ask(view.visit, "recovery_proc.php", command("stamina", {{"p", "buy"}}),
        [=](const Value& reply) {
            if (!isDone(reply)) return;
            // Closes only after a finished purchase; a refusal leaves the window standing.
            close();
            makeNotice(getWord("stamina") + "を" + number_format(offer.getStamina) + "回復しました");
        },
        {.keep = [offer](const Value& reply) { take(offer, reply); },
         .onRefusal = [&view](const Value& reply) { refuseForGems(view, reply); },
         .isDeed = true});
}

void build(View& view, const Offer& offer) {
    if (alive(game.Message)) return;  // what the player was told meanwhile comes first
    const Ref<Group>& messages = view.gm.front_message;
    // Clears the layer first, so that two of these windows never lie over each other.
    messages->clear();
    // Veil and window share this holder, so removing it takes both away.
    auto holder = Group::make(messages);
    auto shade = addVeil(holder);
    auto layer = Group::make(holder);
    makeGeneralWindow(layer, middle, centre, {.width = width, .height = height, .keepsNotice = true});
    std::string stamina = getWord("stamina");
    setWindowTitle(layer, stamina + "回復", middle, centre - height / 2);
    newText(layer,
            number_format(offer.useGem) + getWord("gem") + "を使って" + stamina + "を\n" +
                number_format(offer.getStamina) + "回復しますか？\n※上限を超えた分も回復します。",
            middle, centre - 14, {.size = 14, .color = white});
    auto close = [=] {
        // The holder goes only once the window has shrunk; removed earlier, it would take the
        // running animation with it.
        popupWindow(layer, shade, middle, centre, 250, Popping::del, [holder] { holder->remove(); });
    };
    setCloseButton(layer, middle + width / 2, centre - height / 2, [holder] { holder->remove(); });
    auto addButton = [&](const char* image, double x, const char* label) {
        return makeGeneralButton(layer, image, x, centre + 48, label, {.scaleX = 0.65});
    };
    Push(addButton("image/ui/button/button_b.png", middle - 52, "キャンセル"),
         [close](PressEvent&) { close(); });
    // Offer and close are copied because they are locals of build, which has returned long before
    // the tap. The view is held by reference and has to outlive the window.
    Push(addButton("image/ui/button/button_y.png", middle + 52, "OK"),
         [=, &view](PressEvent&) { buy(view, offer, close); });
    popupWindow(layer, shade, middle, centre, 250, Popping::set);
}

}  // namespace

void makeStaminaChargeView(View& view) {
    view.gm.front_message->clear();
    // "check" only asks for the terms; nothing is spent until buy sends "buy".
    ask(view.visit, "recovery_proc.php", command("stamina", {{"p", "check"}}), [&view](const Value& reply) {
        auto useGem = reply["useGem"].num(), getStamina = reply["getStamina"].num();
        // One number missing is enough to give up, as the window would otherwise name no price or
        // no gain.
        if (!useGem || !getStamina) return makeNotice(getTextData(TextId::requestFailed));
        build(view, {*useGem, *getStamina});
    });
}
