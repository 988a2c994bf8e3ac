/*
 * Shows a server page under a title bar and answers the links by which the page speaks to the
 * game. webViewFunc draws the ground and the bar first, and openWebView adds the page once the
 * ground has faded in. When the page then wants an address, mayLoad has pageLink sort it and
 * either lets the page go there or acts in its stead. The page is held in game.webView, which is
 * shared, so one page at a time is open.
 */
#include "home/web_pages.h"

#include "engine/device.h"
#include "engine/strings.h"
#include "engine/tween.h"
#include "engine/web_page.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/shields.h"
#include "ui/general_button.h"
#include "ui/label.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/waiting_plate.h"

namespace {

constexpr double middle = screenWidth / 2, barHeight = 48;
constexpr double pageHeight = screenHeight - barHeight;

// The clock makes each address a new one, so that no old copy is shown.
std::string freshPage(const char* field, const std::string& query) {
    // The query has to end in "?" or "&", because the clock's number is put straight behind it:
    // "?mid=7&" becomes "?mid=7&1234".
    return game.APPMASTERS[field].text("") + query + numberText(std::floor(game.TimeMaster));
}

void close(const Ref<Group>& layer) {
    del(game.webView);
    layer->clear();
}

bool mayLoad(const Ref<Group>& layer, const std::string& address) {
    PageLink link = pageLink(address, game.AID);
    if (link.deed == PageLink::Deed::load) return true;
    if (link.deed == PageLink::Deed::mail) {
        // One mail for each tap: a script would open hundreds.
        if (!game.webView->takeTap()) return false;
        game.webView->goBack();
        openPage(link.mail);
        return false;
    }
    // The links that are left end the page before the view changes; a plain "close" does no more
    // than this and leaves the view as it was.
    close(layer);
    if (link.deed == PageLink::Deed::home) gameMaster().setView("mode_home");
    if (link.deed == PageLink::Deed::friends)
        gameMaster().setView("mode_friend", Value::object({{"coopSend", link.coopSend}}));
    return false;
}

void tellFailure(const Ref<Group>& layer, const std::string& url) {
    del(game.webView);
    setImage(layer, "image/document/chara_b/pellyn@kana.png", middle, 188, 0.5);
    newLabel(layer, "ページを開けませんでした", middle, 260, 16);
    auto button = makeGeneralButton(layer, "image/ui/button/button_y_l.png", middle, 310, "ブラウザで開く",
                                    {.size = 15, .scaleX = 0.7, .scaleY = 0.7});
    Push(button, [=](PressEvent&) {
        close(layer);
        openPage(url);
    });
}

void openWebView(const Ref<Group>& layer, const std::string& url) {
    // A page that is still alive keeps its place, and a second call does nothing.
    if (alive(game.webView)) return;
    auto mark = newLoadingImg(layer, middle, 250);  // the page will cover it
    tweenFrom(mark, {.time = 300, .delay = 700, .alpha = 0});
    game.webView =
        WebPage::make(layer, middle, barHeight + pageHeight / 2, screenWidth, pageHeight, url,
                      {.mayLoad = [=](const std::string& address) { return mayLoad(layer, address); },
                       .failed =
                           [=] {
                               mark->remove();
                               tellFailure(layer, url);
                           }});
}

}  // namespace

void supportFunc(View& view) {
    webViewFunc(view.gm.web_view, freshPage("supurl", "?mid=" + std::to_string(game.AID) + "&"), "support");
}

void creditFunc(View& view) { webViewFunc(view.gm.web_view, freshPage("creditURL", "?"), "credit"); }

void webViewFunc(const Ref<Group>& layer, const std::string& url, const std::string& kind) {
    if (device().simulator) return openPage(url);
    auto ground = Rectangle::make(layer, 0, 0, screenWidth, screenHeight, {61, 36, 22});
    touchOff(ground);
    auto bar = setImage(
        layer, kind == "credit" ? "image/webview/top_window_credit.png" : "image/webview/top_window.png",
        middle, 0);
    scaleToWidth(bar, screenWidth);
    placeTop(bar, 0);
    touchOff(bar);
    setCloseButton(layer, screenWidth - 20, 20, [layer] { close(layer); });
    tweenFrom(ground,
              {.time = 300, .ease = Ease::outQuad, .alpha = 0, .onEnd = [=] { openWebView(layer, url); }});
    if (alive(game.gameFrontFrame)) game.gameFrontFrame->toFront();
}

// The order of the tests decides when several words occur: "close" counts only at the very start
// of the address, the others anywhere, and home goes before player, player before mail.
PageLink pageLink(const std::string& address, int ownId) {
    constexpr std::string_view player = "coopIdSend", mail = "mailto:";
    auto has = [&](std::string_view word) { return address.find(word) != address.npos; };
    if (address.starts_with("gamelink:close")) return {PageLink::Deed::close};
    if (has("gamelink:homeRe")) return {PageLink::Deed::home};
    if (has(player)) {
        // With ownId 12, "coopIdSend12" leads home and "coopIdSend34" to the friends' screen with
        // 34; what is no number opens that screen with an empty value.
        auto id = parseNumber(split(address, player)[1]);
        if (id == ownId) return {PageLink::Deed::home};
        return {PageLink::Deed::friends, id ? Value(*id) : Value()};
    }
    if (has(mail)) return {PageLink::Deed::mail, {}, address.substr(address.find(mail))};
    return {};
}
