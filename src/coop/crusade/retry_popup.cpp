/*
 * Lets the player restart his stage through a popup whose OK button takes one of two ways: a free
 * reset while chances remain, otherwise one paid in gems. Both ask the same script and on success
 * set the crusade view anew. Only the paid way handles a refusal itself, and that can lead to the
 * gem shop.
 */
#include "coop/crusade/retry_popup.h"

#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/services.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

constexpr const char* script = "main_crusade.php";

void retryFree(MainScreen& screen) {
    screen.ask(script, command("reset"), [&screen](const Value&) { screen.gm.setView("mode_crusade"); },
               {.isDeed = true});
}

// The shop opens if the reply names "gem" or if the gems held here are below the price: with 40
// gems and a price of 50 it opens whatever the reply says. A message in the reply goes before the
// texts given here.
void tellRefusal(MainScreen& screen, const Value& reply, double price) {
    bool isShort = reply["info"].text("") == "gem";
    // The shop first: it would take the words away.
    if (isShort || game.GEM < price) callIf(services.makeGemChargeView, screen, nullptr);
    makeNotice(reply["messe"].text(isShort ? getWord("gem") + "が足りません" : "リセット出来ませんでした"));
}

void retryForGems(MainScreen& screen, double price) {
    screen.ask(script, command("gemreset"),
               [=, &screen](const Value&) {
                   setTopValue();
                   screen.gm.setView("mode_crusade");
                   sendKPI("useGem", "", "討伐依頼リトライ", price);
               },
               {.onRefusal = [=, &screen](const Value& reply) { tellRefusal(screen, reply, price); },
                .isDeed = true});
}

void addQuestion(const Ref<Popup>& popup, bool isFree, double price) {
    double y = 0;
    if (!isFree) {
        auto words = newLabel(popup, number_format(price) + "を使用して", 8, -22, 13);
        auto icon = setImage(popup, "image/ui/general/icon_gem.png", 0, -22);
        // Brings the icon to a height of 15 whatever its picture measures (60 gives a scale of
        // 0.25), before it is set against the left end of the words.
        icon->xScale = icon->yScale = 15 / icon->height();
        placeRight(icon, words->x - words->shownWidth() / 2 - 2);
        y = -4;
    }
    newLabel(popup, "パーティを全回復・リトライしますか？", 0, y, 13);
    newText(popup, "※リトライした場合、ステージの最初に戻ります。", 0, 20,
            {.size = 11, .color = Color{255, 200, 200}});
}

}  // namespace

void askToRetry(MainScreen& screen, const CrusadeState& state) {
    constexpr double height = 130;
    auto popup =
        makePopupWindow(Group::make(screen.windows()), {.height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "リトライ", 0, -height / 2);
    bool isFree = state.chance > 0;
    addQuestion(popup, isFree, state.gem);
    Push(makeGeneralButton(popup, "image/ui/button/button_r_l.png", -55, height / 2, "キャンセル"),
         [popup](PressEvent&) { popup->closeWindowFunc(); });
    // `state` is only a reference and may be gone when the button is pressed, so the handler keeps
    // its own copy of the price. isFree likewise stays as it was when the popup opened.
    Push(makeGeneralButton(popup, "image/ui/button/button_b_l.png", 55, height / 2, "OK"),
         [=, &screen, price = state.gem](PressEvent&) {
             isFree ? retryFree(screen) : retryForGems(screen, price);
         });
}
