/*
 * Shows the pieces of the user interface on eleven pages, one method each. show() rebuilds the
 * screen on every turn: it deletes gameGroup, draws the ground, calls the page through a table of
 * method pointers and adds the buttons for turning. What a page puts into gameGroup therefore
 * lasts until the next turn, while windows that must lie above it go to gm.window_ui. Without a
 * login, init first fills the global game state with samples, which stay there after the view has
 * closed.
 */
#include "tests/ui/gallery.h"

#include "coop/invite/invite.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "quest/quest_list.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/particles.h"
#include "shell/view.h"
#include "shop/gold_charge.h"
#include "shop/purchase.h"
#include "shop/vip_sales.h"
#include "ui/countdown.h"
#include "ui/digits.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/help_view.h"
#include "ui/hero_notice.h"
#include "ui/hero_thumb.h"
#include "ui/inventory_tabs.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/purchase_notice.h"
#include "ui/push.h"
#include "ui/social.h"
#include "ui/stamps.h"
#include "ui/title.h"
#include "ui/unlock_toast.h"
#include "ui/waiting_plate.h"
#include "ui/wave_banner.h"
#include "ui/window.h"
#include "windows/things/item_list.h"

namespace {

// A player and some master rows, when there has been no login.
void addSamples() {
    // A player who has logged in, or item rows that are already there, must not be overwritten.
    // This also makes a second opening of the gallery add nothing.
    if (game.AID || !game.ITEMMASTER.empty()) return;
    game.PLAYERSTORY = 10000;  // nobody is led to his tutorial
    game.MONEY = 1234567;
    game.GEM = 12345;
    game.STAMINA = 37;
    game.STAMINA_MAX = 80;
    // Both times start equal, so no time towards the next point of stamina has passed yet.
    game.STAMINA_TIME = game.TimeMaster = 1775012400;
    auto add = [](int no, int type, int grade, int attribute, const char* attackType) {
        game.ITEMMASTER[no] = Value::object({{"no", no},
                                             {"type", type},
                                             {"grade", grade},
                                             {"attribute", attribute},
                                             {"attackType", attackType}});
    };
    // items() uses these six numbers; one that is dropped here has no master row there unless
    // there was a login.
    add(10001, 1, 1, 0, "p");
    add(20005, 2, 3, 1, "p");
    add(50003, 5, 5, 2, "m");
    add(1010002, 101, 2, 4, "p");
    add(2020003, 202, 4, 5, "p");
    add(24010012, 2401, 3, 0, "");
}

class Gallery final : public View {
public:
    void init(const Value& post) override {
        // The samples come first, because the menu and the pages are built from the game state.
        addSamples();
        game.BUTTONCASE = post["tab"].text("home");
        makeMenu(*this);
        // Any whole number will do, since show() folds it into the range of the pages.
        page_ = post["page"].whole();
        show();
    }
    void final() override {
        del(gameGroup);
        // The menu does not hang in gameGroup, so it has to be removed separately.
        removeMenu();
    }

private:
    using Page = void (Gallery::*)();

    void show();
    void texts();
    void buttons();
    void frames();
    void windows();
    void showItemList(ItemListStyle style);
    void gauges();
    void items();
    void heroes();
    void coop();
    void quests();
    void transitions();
    void particles();

    // Makes a button in gameGroup that runs the action on a tap. It is returned so that a page can
    // change its look afterwards.
    Ref<GeneralButton> button(const std::string& label, double x, double y, std::function<void()> action,
                              const std::string& image = "image/ui/button/button_y.png");
    void caption(const std::string& text, double x, double y) {
        newText(gameGroup, text, x, y, {.size = 7, .color = Color{90, 60, 30}});
    }

    // Counts from 0. A turn may push it one past either end; show() brings it back before using
    // it.
    int page_ = 0;
};

void Gallery::show() {
    // The order of this table is the page number that callers pass as "page", so a page put in the
    // middle shifts the later ones.
    static constexpr Page pages[] = {&Gallery::texts,       &Gallery::buttons,  &Gallery::frames,
                                     &Gallery::windows,     &Gallery::gauges,   &Gallery::items,
                                     &Gallery::heroes,      &Gallery::coop,     &Gallery::quests,
                                     &Gallery::transitions, &Gallery::particles};
    constexpr int count = int(std::size(pages));
    // Wraps in both directions. The remainder of a negative number is negative in C++, hence the
    // added count: with 11 pages, -1 becomes 10, and 11 becomes 0.
    page_ = (page_ % count + count) % count;
    // The old page goes before the new group takes its name; otherwise it would stay on the screen
    // with nothing left to remove it by.
    del(gameGroup);
    gameGroup = Group::make(gm.camera);
    // The ground is drawn first, so that it lies behind the footer plate and the page.
    Rectangle::make(gameGroup, 0, 0, screenWidth, screenHeight, {236, 214, 172});
    showFooterBG(gameGroup);
    (this->*pages[page_])();
    // Returns the action for a button; `by` is copied into it because the action runs long after
    // this call has ended.
    auto turn = [this](int by) {
        return [this, by] {
            page_ += by;
            show();
        };
    };
    // Made after the page, so that they lie above whatever it has drawn.
    button("前へ", 40, 402, turn(-1), "image/ui/button/button_b_s.png");
    button("次へ", 280, 402, turn(1), "image/ui/button/button_b_s.png");
    caption(std::to_string(page_ + 1) + " / " + std::to_string(count), 160, 402);
}

Ref<GeneralButton> Gallery::button(const std::string& label, double x, double y, std::function<void()> action,
                                   const std::string& image) {
    auto made = makeGeneralButton(gameGroup, image, x, y, label);
    // The action is moved into the handler, which drops the press event because the pages have no
    // use for it.
    Push(made, [action = std::move(action)](PressEvent&) { action(); });
    return made;
}

void Gallery::texts() {
    double y = 50;
    // The row height grows with the size, from 14.4 for size 6 to 32.4 for size 26. After eight
    // rows y is 222.8, just above the outlines at 240; another size would run into them.
    for (double size : {6, 8, 10, 12, 14, 16, 20, 26}) {
        newText(gameGroup, "勇者 Lv12", 80, y, {.size = size});
        // The same words as a label beside the text, to compare the two at each size.
        newLabel(gameGroup, "勇者 Lv12", 235, y, size);
        y += 9 + size * 0.9;
    }
    newText(gameGroup, "dark", 40, 240, {.outline = Outline::Kind::dark});
    newText(gameGroup, "white", 110, 240, {.color = Color{230, 40, 20}, .outline = Outline::Kind::white});
    newText(gameGroup, "own", 180, 240, {.outline = Color{40, 90, 200}});
    // An empty text is a state too: it must neither fail nor leave a mark.
    newText(gameGroup, "", 250, 240);
    // Two ways to deal with a name that is too long, side by side on the same words.
    fitWidth(newLabel(gameGroup, "とても長いなまえのとても強い剣", 80, 265, 14), 130);
    flexibleLengthText(gameGroup, "とても長いなまえのとても強い剣", 235, 265, 30,
                       {.size = 14, .outline = Outline::Kind::dark});
    newText(gameGroup,
            "説明文は幅を決めると折り返します。A long English word wraps as a whole.\\n改行もできます。", 160,
            305, {.size = 12, .width = 280});
    drawNumOld(gameGroup, "0123456789", 160, 345,
               {.align = DigitStyle::Align::center, .prefix = "damage_", .spacing = 26, .scale = 1});
    drawNum(gameGroup, 26, 126, 372, "damage_");
    // Letters mixed with digits, set to the right with one prefix; the next line uses another
    // prefix and the default alignment.
    drawNumOld(gameGroup, "Lv48", 60, 372, {.align = DigitStyle::Align::right, .prefix = "lv_"});
    drawNumOld(gameGroup, "65535", 250, 372, {.prefix = "lv"});
}

void Gallery::buttons() {
    const char* colours[] = {"y", "b", "r", "y_l", "b_l", "r_l", "y_s", "b_s"};
    double y = 58;
    for (const char* colour : colours) {
        std::string image = "image/ui/button/button_" + std::string(colour) + ".png";
        double x = 44;
        // "plain" is a mark of this loop for a button whose effect is never touched. The empty
        // string is really handed to changeEffect.
        for (const char* effect : {"plain", "", "blue", "brown"}) {
            // The first column has a short label, the other three one that is too long for the
            // button. Comparing x with 44 is exact, because it is a whole number and grows by
            // whole numbers.
            auto made = button(
                x == 44 ? "けってい" : "とても長いボタンの名前", x, y, [] { makeNotice("おしました"); },
                image);
            // The std::string makes this a comparison of characters; two plain literals would be
            // compared by address.
            if (effect != std::string("plain")) made->changeEffect(effect);
            x += 78;
        }
        y += 34;
    }
    auto held = makeGeneralButton(gameGroup, "image/ui/button/button_y_l.png", 60, 335, "長押し");
    // The first handler is for a short press, the second for a long one.
    Push(
        held, [](PressEvent&) { makeNotice("みじかい"); }, [](PressEvent&) { makeNotice("ながい"); });
    auto toggle = makeGeneralButton(gameGroup, "image/ui/button/button_r.png", 150, 335, "ON");
    Push(toggle, [toggle](PressEvent&) {
        // The label itself is the state: there is no separate flag that could disagree with what
        // is shown.
        bool isOn = toggle->text->text() == "ON";
        toggle->setText(isOn ? "OFF" : "ON");
        // "OFF" takes the default effect and "ON" takes it away again, so the look follows the
        // label just set.
        isOn ? toggle->changeEffect() : toggle->resetEffect();
    });
    // Neither the button nor its notice has any text.
    button("", 230, 335, [] { makeNotice(""); });
    newButton(gameGroup, "plain", 50, 370, 70, 22, {.size = 12, .fill = {250, 240, 220}, .cornerRadius = 6});
    newButton(gameGroup, "a label that is too long", 150, 370, 90, 22, {.size = 12});
    newButton(gameGroup, "left", 250, 370, 90, 22, {.size = 12})->setAlign("left", 5);
}

void Gallery::frames() {
    setTitle(gameGroup, "gacha");
    // setTitle is given no position, so the further titles are moved down by groups of their own,
    // 30 and 60 lower.
    auto stage = Group::make(gameGroup, 0, 30);
    setTitle(stage, "討伐依頼", {.plate = "red"});
    setTitle(Group::make(gameGroup, 0, 60), "ゴブリンの森");
    makeGeneralWindow(gameGroup, 210, 95, {.width = 200, .height = 80});
    setWindowTitle(gameGroup, "確認", 210, 55);
    makeGeneralWindow(gameGroup, 210, 195, {.width = 200, .height = 80, .frameKind = "2"});
    setWindowTitle(gameGroup, "とても長いウインドウのタイトルです", 210, 155);
    setWindowTitle(gameGroup, "とても長いタイトルのための板", 160, 258, "long");
    setWindowTitle(gameGroup, "注意", 110, 320, "red");
    setWindowTitle(gameGroup, "灰色", 210, 290)->changeEffect();
    auto waku = makeInfoWaku(gameGroup, 60, 228, 90);
    // Position 0, 0 is relative to the frame, so the text moves along with it.
    newText(waku, "無料まで 05:59", 0, 0, {.size = 8, .color = white});
    auto golden = makeInfoWaku(gameGroup, 50, 200, 80, {.height = 16, .stems = false});
    // The frame can be recoloured after it has been made.
    golden->frame->stroke = {255, 200, 60};
    newText(golden, "残り 3日", 0, 0, {.size = 10, .color = white});
    setBackButton(gameGroup, [](PressEvent&) { makeNotice("もどる"); }, {.y = 365});
}

void Gallery::windows() {
    auto popup = [this](PopupStyle style) {
        auto made = makePopupWindow(Group::make(gm.window_ui), style);
        // The window's origin is its centre, so minus half of its height puts the title on the
        // upper edge, whatever height the style asks for.
        setWindowTitle(made, "装備の詳細", 0, -made->getHeight() / 2);
        newText(made, "ウインドウの中身\nはここに入ります", 0, 0, {.size = 13, .color = white});
    };
    using Close = PopupStyle::Close;
    // [=] copies the popup closure into the button; a reference would dangle, since windows() has
    // returned by the time of the tap.
    button("popup", 60, 70, [=] { popup({}); });
    button("cross", 160, 70, [=] { popup({.height = 200, .close = Close::cross}); });
    button("plain", 260, 70, [=] { popup({.height = 200, .close = Close::cross, .isPlain = true}); });
    button("OK", 60, 110, [] { showAlert("保存しました"); });
    button("はい/いいえ", 160, 110, [] {
        showAlert("パーティから退出します\n\nよろしいですか？", {"はい", "いいえ"},
                  [](int selected) { makeNotice("selected " + std::to_string(selected)); });
    });
    button("pages", 260, 110, [] {
        // One page with text alone, one with a navi picture and one with its own button.
        makeMessage({{.text = "一ページ目です。\nタップで次へ"},
                     {.text = "二ページ目です。", .navi = "tips/00"},
                     {.text = std::string("長い文章のページです。") + "とても長い文章のページです。\n\n",
                      .buttons = {{.image = "image/ui/button/button_y_l.png", .text = "読んだ"}}}});
    });
    button("notice", 60, 150, [] { makeNotice("フォローしました"); });
    button("long notice", 160, 150,
           [] { makeNotice("とても長いお知らせなので横に縮んで表示されますが、それでも読めるはずです"); });
    button("toasts", 260, 150, [] {
        // Three toasts are asked for in one go, the "tutorial" one only from the callback of the
        // first. This shows how they get along when several are due.
        makeRareShopView("rareshop", [] { makeRareShopView("tutorial"); });
        makeRareShopView("gacha");
        makeRareShopView("hardmode_1_21");
    });
    button("waiting", 60, 190, [this] {
        setInfomation("リーダーが残りのキャラを選択中です...");
        // The word "del" is no text to show: it takes the plate away.
        after(3000, visit, [] { setInfomation("del"); });
    });
    button("grow", 160, 190, [this] {
        // The layer holds both the dimming and the window, so that removing it clears away
        // everything at once.
        auto layer = Group::make(gm.window_ui);
        auto dim = Rectangle::make(layer, 0, 0, screenWidth, screenHeight, {0, 0, 0, 120});
        auto grown = Group::make(layer);
        auto window = makeGeneralWindow(grown, 160, 170, {.width = 285, .height = 200});
        Push(window, [=](PressEvent&) {
            // The layer is removed in the callback, when the closing has ended; removing it at
            // once would cut the animation off.
            popupWindow(grown, dim, 160, 170, 250, Popping::del, [layer] { layer->remove(); });
        });
        popupWindow(grown, dim, 160, 170, 250, Popping::set);
    });
    button("help", 260, 190, [] { makeHelpView("crusade"); });
    button("share", 60, 230, [] { showPopupSocial(); });
    button("no way back", 160, 230, [] { drawBackBan(); });
    newLoadingImg(gameGroup, 260, 230);
    // No screen opens these yet.
    button("invite", 60, 270, [this] { makeInviteView(*this); });
    button("invite code", 160, 270, [this] { makeCodeInputView(*this); });
    button("gold", 60, 310, [this] { makeGoldChargeView(*this); });
    button("VIP", 160, 310, [this] { makeVipSales(*this, "VIPになると、うれしいことがあります。", 1); });
    button("items", 60, 350,
           [this] { showItemList({.height = 300, .sortName = "item", .multiSelect = true}); });
    button("item window", 160, 350, [this] {
        showItemList({.height = 300, .sortName = "item", .multiSelect = true, .window = true});
    });
    // In the simulator nobody has to pay.
    button("purchase", 260, 270, [this] {
        // The button for the pack is made only when the data of the shop have arrived, because
        // iapFunc needs them.
        getIapData([this] {
            auto pack = makeGeneralButton(gameGroup, "image/ui/button/button_b.png", 260, 310, "pack 1");
            iapFunc(*this, pack, 1, [](bool, const Deed&) {
                // The loading picture is stopped here, before the notice, so that the gallery can
                // be used again.
                gameMaster().nowLoading->stopFunc();
                makeNotice("recorded");
            });
        });
    });
}

// Each tap takes one more.
void Gallery::showItemList(ItemListStyle style) {
    // The list starts with a row that has a type but no thing; the player's own items follow.
    std::vector<ItemListRow> rows = {{.type = "testAdd"}};
    for (const OwnedItem& item : loadItemsData())
        rows.push_back({.thing = {.id = item.id, .no = item.no, .qty = item.qty}});
    auto layer = Group::make(gm.window_ui);
    // A list without its own window gets a plain ground, so that the page does not shine through.
    if (!style.window) Rectangle::make(layer, 0, 80, screenWidth, 330, {70, 45, 30});
    // The tap handler needs the list, which exists only after the handler has been passed in. So
    // it gets a shared holder that is filled by the assignment below. The pointer inside is weak,
    // or the list would keep itself alive through its own handler.
    auto list = std::make_shared<std::weak_ptr<ItemListWindow>>();
    // Counts by item number, shared so that they last from tap to tap.
    auto taken = std::make_shared<std::map<int, int>>();
    *list = makeItemListWindow(
        *this, layer, rows,
        [=](const Owned& thing) {
            int& count = (*taken)[thing.no];
            // Nothing is written when the list has gone or the row has no item number. Otherwise
            // the count stops at what is owned: with a quantity of 3, four taps show 1, 2, 3, 3.
            if (auto shown = list->lock(); shown && thing.no)
                shown->setText(thing.no, count = std::min(count + 1, thing.qty));
        },
        style);
}

void Gallery::gauges() {
    double y = 55;
    // Shares of 100: empty, a sliver of 0.7 out of 70 units, a usual one, full, and too much. The
    // bar is not cut off at its maximum, so 130 sticks out, 91 units long.
    for (double share : {0.0, 1.0, 37.0, 100.0, 130.0}) {
        auto gauge = makeGauge(gameGroup, 60, y, 70, 5, {50, 50, 50}, {96, 226, 0});
        updateGauge(gauge, share, 100);
        y += 12;
    }
    updateImgGauge(makeImgGauge(gameGroup, 60, y + 10, 90, 15), 40, 100);
    auto gage = makeGage(gameGroup, 215, 60, 120, 300, {.width = 180});
    makeGage(gameGroup, 215, 80, 12345, 12345, {.width = 180, .style = "2"});
    makeGage(gameGroup, 215, 100, 5, 9, {.width = 180, .style = "y"});
    makeGage(gameGroup, 215, 120, 50000, 99999, {.width = 180, .height = 11, .style = "ResultEXP"});
    // Starts from the value that the gage has at the tap, so repeated taps add up.
    button("+100", 60, 150, [gage] { gage->upDate(gage->getNow() + 100); });
    // A rise in level takes two calls: the first fills the gage to its maximum of 300, and its end
    // starts the second, which counts from empty to 80.
    button("levels", 150, 150, [gage] { gage->upDate(300, {.onEnd = [gage] { gage->upDate(80); }}); });
    y = 190;
    // Less than a minute, minutes, hours, exactly one day, and a day with all the rest, each in
    // three ways of writing.
    for (double seconds : {5.0, 125.0, 3725.0, 86400.0, 90061.0}) {
        newText(gameGroup, makeCountDown(seconds), 60, y, {.size = 12});
        newText(gameGroup, makeCountDown(seconds, {.words = true}), 160, y, {.size = 12});
        newText(gameGroup, makeCountDownB(seconds), 260, y, {.size = 12});
        y += 18;
    }
    double x = 40;
    // 359 and 360 stand side by side because a full circle is the edge case: its end meets its
    // start, and it must not look empty.
    for (double angle : {30.0, 120.0, 270.0, 359.0, 360.0}) {
        makePieChart(gameGroup, x, 320, angle, 22, {200, 80, 40});
        x += 60;
    }
    // The header does not watch the game state, so each of these redraws it after the change.
    button("gold +60000", 60, 365, [] { game.MONEY += 60000, drawTopValue(); });
    button("gems -10", 150, 365, [] { game.GEM -= 10, drawTopValue(); });
    // Goes back and forth between little and enough: 37 becomes 3, then 60, then 3 again.
    button("stamina", 240, 365, [] { game.STAMINA = game.STAMINA > 20 ? 3 : 60, drawTopValue(); });
}

void Gallery::items() {
    makeGeneralWindow(gameGroup, 160, 210, {.width = 306, .height = 340});
    auto thumb = [this](double x, double y, const Value& item, ItemThumbStyle style) {
        auto made = makeItemThum(gameGroup, x, y, item, std::move(style));
        // A tap makes any of these flash, so the effect can be tried on each kind.
        Push(made, [made](PressEvent&) { made->flash(); });
        return made;
    };
    thumb(45, 85, 10001, {.lv = 48});
    thumb(103, 85, 20005, {.lv = 5, .evo = 1, .hero = 10001});
    thumb(160, 85, 1010002, {.name = "鋼の鎧", .mix = 4});
    // The grade and type given here differ from the 5 and 5 of the master row, to show the style's
    // own values.
    thumb(218, 85, 50003, {.grade = 7, .type = 3, .evo = 3});
    // An empty place: item 0 has no row among the samples, and the name is a single wide space.
    thumb(275, 85, 0, {.name = "　"});
    thumb(45, 160, 24010012, {.qty = 12, .name = "鍛錬の石"});
    // Money and gems are named by words instead of item numbers. 65535 and 0 are the long and the
    // empty quantity.
    thumb(103, 160, "money", {.qty = 65535, .name = "銀貨"});
    thumb(160, 160, "gem", {.qty = 0, .name = "とても長いなまえ"});
    thumb(218, 160, 2020003, {.lv = 1})->changeEffect();
    thumb(275, 160, 50003, {})->setSelectLine("選択中");
    auto small = thumb(60, 230, 20005, {.lv = 30});
    // Scaled as a whole after it was made, so badges and texts must keep their places at 0.7 and
    // at 2.
    small->xScale = small->yScale = 0.7;
    auto large = thumb(200, 280, 50003, {.lv = 99, .hero = 10002, .name = "大きく"});
    large->xScale = large->yScale = 2;
}

void Gallery::heroes() {
    // Level, rank and colour rise together; the first hero has level 0, and every second one a
    // name that is too long.
    for (int i = 0; i < 5; i++)
        makeHeroThum(
            gameGroup, 40 + 60 * i, 80, 10001 + i,
            {.lv = 11 * i, .rank = i + 1, .color = i + 1, .name = i % 2 ? "とても長いなまえ" : "名前"});
    // This number is a text of two parts with a hyphen, and the style leaves all extras out.
    makeHeroThum(gameGroup, 40, 160, "10001-20101", HeroThumbStyle::none());
    makeHeroThum(gameGroup, 100, 160, 10002, {.color = 2})->changeEffect();
    makeHeroThum(gameGroup, 160, 160, 10003, {.color = 3})->changeEffect("enemy");
    makeHeroThum(gameGroup, 220, 160, 10004, {.color = 4, .type = 6, .attackType = "m"})->flash();
    // Type 0 and an empty attack type are given explicitly, unlike a style that does not mention
    // them.
    makeHeroThum(gameGroup, 280, 160, 10031, {.type = 0, .attackType = ""});
    makeAvatar(gameGroup, 60, 240, 60, 0, {.lv = 25});
    makeAvatar(gameGroup, 160, 240, 60, 0, {.isMirrored = true, .lv = 100, .isVip = true});
    // The effect goes onto the picture within the thumb, not onto the thumb with its frame.
    fillspWeapon(makeItemThum(gameGroup, 250, 240, 10001)->thum);
    makeHeroThum(gameGroup, 40, 320, 10001);
    button("成長の印", 160, 320, [this] { equipCheckFunc(*this); });
}

void Gallery::coop() {
    button("wave 2", 60, 70, [] { waveStartEffect(2); });
    button("last wave", 160, 70, [] { waveStartEffect(3); });
    setInventoryTabs(gameGroup, {"仲間", "装備", "道具"}, [](int tab) { makeNotice(std::to_string(tab)); },
                     {.x = 160, .y = 110, .selected = 1});
    // The stamp chosen is drawn into gameGroup, so it vanishes with the page.
    newStampButton(gameGroup, [this](const std::string& name) { drawStamp(gameGroup, 160, 220, name); });
}

// A window of the game in the ways that no screen uses.
void Gallery::quests() {
    // The options come by value, so that all the lists below get the same place and height without
    // each naming them.
    auto list = [this](QuestListOptions options) {
        options.top = 120;
        options.height = 270;
        makeCampainListWindow(
            *this, options,
            [](const QuestChoice& choice) {
                makeNotice(std::to_string(choice.index) + " " + choice.selectData["name"].text(""));
            },
            [] { print("built"); });
    };
    Value rows = Value::object();
    for (const char* state : {"locked", "open", "ready"}) {
        // The number of rows so far doubles as the state: "locked" gets 0, "open" 1 and "ready" 2.
        // It must be read before the row is added, and the order of the names matters for the same
        // reason.
        double open = double(rows.size());
        rows.set(state, Value::object({{"id", state},
                                       {"name", state},
                                       {"info", "まで5秒"},
                                       {"star", rows.size()},
                                       {"open", open},
                                       {"last", open < 2 ? 5 : 0},
                                       {"hint", open == 2 ? 1 : 0}}));
    }
    // Set after the loop, as it would shift the count there. It has a picture and leaves out the
    // stars and times.
    rows.set("banner", Value::object({{"name", "banner"}, {"open", 1}, {"img", "image/ui/quest/title.png"}}));
    button("rows", 35, 130, [=] { list({.listDatas = rows}); });
    // autoPush names the key of a row, here "open", that is to be chosen without a tap.
    button("auto", 35, 165, [=] { list({.listDatas = rows, .autoPush = "open"}); });
    button("none", 35, 200, [=] { list({.title = "クエスト", .backFunc = [] { makeNotice("もどる"); }}); });
    // Here and below the rows come from the game's own data instead of being handed in.
    button("ordeals", 35, 235, [=] { list({.db = "ordealMasters"}); });
    button("map", 35, 270, [=] { list({.db = "mainCampaign"}); });
}

void Gallery::transitions() {
    setImage(gameGroup, "image/ui/bg/home.png", 160, 240, 0.5);
    double x = 60, y = 110;
    for (const char* name :
         {"", "radialWipe", "iris", "slash", "fade", "left", "right", "up", "down", "downup"}) {
        // Each button opens the gallery anew at this very page, so the transition can be watched
        // and the next one tried at once. The captured name points to a literal and so outlives
        // the loop.
        button(*name ? name : "white", x, y, [this, name] {
            gm.setView("mode_gallery", Value::object({{"page", page_}}), name);
        });
        y += 40;
        // Five to a column: y runs from 110 to 270, and at 310 the second column begins.
        if (y > 280) x = 260, y = 110;
    }
    button("loading", 160, 330, [this] {
        gm.nowLoading->playFunc();
        after(3000, visit, [this] { gm.nowLoading->stopFunc(); });
    });
}

void Gallery::particles() {
    // A dark ground makes the bright particles visible; it ends at 380 to leave the turning
    // buttons free.
    Rectangle::make(gameGroup, 0, 0, screenWidth, 380, {40, 36, 70});
    double x = 40, y = 75;
    for (const std::string name :
         {"data/particle/particleTap", "data/particle/titleA", "data/particle/titleB",
          "data/particle/particleH", "data/particle/particleD", "data/particle/particleE",
          "data/particle/particleF", "data/particle/pellynEvolution", "data/particle/particleNewHero",
          "data/particle/mix", "data/particle/evo", "data/particle/gacha_pickup", "image/ui/gacha/anim/pex1",
          "image/ui/gacha/anim/pex2", "image/test/pex/boxA", "image/test/pex/boxB"}) {
        // The name is a folder, hence the slash at its end.
        auto emitter = Emitter::make(gameGroup, loadParticles(name + "/"), x, y);
        // The tap effect is small enough for full size; the others are shrunk to fit cells 80
        // wide.
        emitter->xScale = emitter->yScale = name.ends_with("Tap") ? 1 : 0.3;
        // Starts again every two seconds, because an effect that runs out would otherwise be seen
        // just once.
        every(2000, emitter, [emitter] { emitter->start(); });
        // Shows what follows the last slash. Without any slash rfind gives npos, and adding 1
        // wraps to 0, which is the whole name.
        newText(gameGroup, name.substr(name.rfind('/') + 1), x, y + 38, {.size = 7, .color = white});
        // Four to a row: 40, 120, 200, 280, and then back to 40 one row lower.
        x = x < 280 ? x + 80 : 40;
        if (x == 40) y += 85;
    }
}

}  // namespace

void registerGallery() {
    // Must run before anything opens "mode_gallery". The factory makes a fresh view for each
    // visit.
    registerView("mode_gallery", [] { return std::make_unique<Gallery>(); });
}
