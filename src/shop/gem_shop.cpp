/*
 * Opens the gem shop as a popup, lists the packs that the server offers and takes one through its
 * purchase. A tap on a row runs confirm, then prepare, which fetches the offer anew and hands it
 * to iapFunc; credit then asks the server what was booked, and finish tells the player. With the
 * iapTest setting, buyForTest takes the place of the payment. Replies can come late, so the steps
 * check that the window, the button or the visit is still there before they touch the screen.
 */
#include "shop/gem_shop.h"

#include "engine/system.h"
#include "server/ask.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/scroll_view.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "shell/view.h"
#include "shell/words.h"
#include "shop/gem_pack.h"
#include "shop/legal_button.h"
#include "shop/pack_window.h"
#include "shop/purchase.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/purchase_notice.h"
#include "ui/title.h"

namespace {

constexpr double width = 300, height = 380, listTop = 17 - height / 2, rowWidth = 275, rowGap = 2.5;
constexpr Color brown = {73, 24, 0}, red = {214, 32, 20}, green = {24, 120, 30};
constexpr const char* ageFile = "firstGemChargeCheck";

// Weak, so that remembering the shop doesn't keep its group alive; open() uses it to take away an
// earlier shop.
std::weak_ptr<Group> current;  // the one that is open

Ref<Text> addLeft(const Ref<Group>& row, const std::string& words, double left, double y, double most,
                  TextStyle style) {
    // The words are fitted before they are placed, because the left edge can be set only once the
    // final width is known.
    auto text = newText(row, words, 0, y, std::move(style));
    fitWords(text, most);
    placeLeft(text, left);
    return text;
}

// Nobody keeps a GemShop by name: the callbacks hold it through `self`, and it lives as long as
// one of them does. It must therefore be made by make_shared, or shared_from_this() fails.
class GemShop : public std::enable_shared_from_this<GemShop> {
public:
    GemShop(View& view, std::function<void()> onClose) : view_(view), onClose_(std::move(onClose)) {}

    void open();

private:
    void askAge();
    void load();
    void show(const Value& reply);
    void addRow(const Ref<Group>& list, const GemPack& pack, double y, double rowHeight);
    void addWords(const Ref<Group>& row, const GemPack& pack, double left);
    void addContent(const Ref<Group>& row, const GemPack& pack, double left, double y);

    void confirm(const GemPack& pack);
    void prepare(const GemPack& pack, const Ref<DisplayObject>& button);
    void buyForTest(const GemPack& pack, const Ref<DisplayObject>& button);
    void credit(const Value& pack, bool isPaid, const Deed& deed);
    std::string outcome(const Value& pack, const ReplyEvent& event, bool isPaid);
    void finish(const std::string& words);
    void close();
    void leaveOrReopen();

    View& view_;
    const std::function<void()> onClose_;
    Ref<Group> holder_, window_, list_, question_;
};

void GemShop::open() {
    // The earlier shop goes without its close(), so its onClose_ isn't called.
    if (auto before = current.lock()) before->remove();
    holder_ = Group::make(view_.gm.window_ui);  // also over a name that is being typed, and over stamps
    current = holder_;
    auto popup = makePopupWindow(
        holder_, {.y = 225, .width = width, .height = height, .close = PopupStyle::Close::cross});
    popup->push = [self = shared_from_this()] { self->close(); };
    setWindowTitle(popup, getWord("gem") + "の購入", 0, -height / 2);
    window_ = Group::make(popup);
    load();
    // The list is already on its way while the question stands. The file is written only after an
    // answer, so a player who leaves the question open is asked again next time.
    if (dataLoadSys(ageFile) != "true") askAge();
}

void GemShop::close() {
    del(holder_);
    if (onClose_) onClose_();
}

// A caller with onClose_ gets its screen back. Without one a new shop is opened, whose open()
// removes this one through `current` and loads the list afresh. If the shop has been closed
// meanwhile, it stays closed.
void GemShop::leaveOrReopen() {
    if (onClose_) return close();
    if (alive(holder_)) makeGemChargeView(view_);
}

// --- the question of age -----------------------------------------------------------------------------------

void GemShop::askAge() {
    std::string gem = getWord("gem");
    // For a player under age: once the reminder is acknowledged the answer is stored as well, so
    // the question doesn't return, but this time the shop closes.
    auto remind = [=, self = shared_from_this()] {
        tellPlayer(
            gem + "を購入する際は\nお父さん、お母さんに許可をもらうか、\n一緒に購入するようにしてください。",
            [self] {
                dataSaveSys(ageFile, true);
                self->close();
            });
    };
    showAlert("20歳未満の方は自分の意思で" + gem + "を\n購入することができません。\nあなたは20歳以上ですか？",
              {"はい", "いいえ"}, [=](int selected) {
                  if (selected == 0)
                      dataSaveSys(ageFile, true);
                  else
                      remind();
              });
}

// --- the list ----------------------------------------------------------------------------------------------

void GemShop::load() {
    ask(view_.visit, "gemshop.php", command("check"),
        [self = shared_from_this()](const Value& reply) { self->show(reply); });
}

void GemShop::show(const Value& reply) {
    // The popup may have been closed while the request was under way.
    if (!alive(window_)) return;
    // prepare() loads again when an offer has ended, so an older list may still stand here.
    del(list_);
    list_ = Group::make(window_);
    // A reply without packs brings lines of text to show in their place, 20 apart.
    if (!reply.has("shop")) {
        double y = listTop + 10;
        for (const Value& line : reply["text"].sequence()) {
            newLabel(list_, line.text(""), 0, y, 15);
            y += 20;
        }
        return;
    }
    auto rows = Group::make(list_, 0, listTop);
    // The upper edge of the next row, while addRow wants its middle. A featured row and a standard
    // one below it are centred at 35 and 72.5 + 29 = 101.5.
    double y = 0;
    for (const GemPack& pack : packsOf(reply)) {
        double rowHeight = pack.viewtype == GemPack::Look::featured  ? 70
                           : pack.viewtype == GemPack::Look::compact ? 60
                                                                     : 58;
        addRow(rows, pack, y + rowHeight / 2, rowHeight);
        y += rowHeight + rowGap;
    }
    addLegalButton(rows, 0, y + 17);
    // The 40 below the last row leave room for the legal button, whose middle is at y + 17.
    ScrollView::set({.group = rows,
                     .maskGroup = list_,
                     .controlRect = {0, listTop, 278, 350},
                     .scroll = ScrollView::normalBar(),
                     .height = y + 40});
}

void GemShop::addRow(const Ref<Group>& list, const GemPack& pack, double y, double rowHeight) {
    auto row = Group::make(list, -2, y);
    auto base = setImage(row, "image/ui/base/gem.png");
    base->setWidth(rowWidth);
    base->setHeight(rowHeight);
    // Keeps a copy of the pack, because the vector that show() walks is gone by the time of a tap.
    // The row and its buy button share this handler.
    auto open = [self = shared_from_this(), pack](PressEvent&) { self->confirm(pack); };
    Push(base, open);
    bool isFeatured = pack.viewtype == GemPack::Look::featured;
    double size = isFeatured ? 62 : pack.viewtype == GemPack::Look::compact ? 50 : 53;
    // The icon's middle, -137.5 + 34 = -103.5; the words begin 33 further right, at -70.5.
    double middle = -rowWidth / 2 + 34;
    if (isFeatured) setImage(row, "image/ui/gem_shop/iconbase.png", middle, 0, 0.5);
    scaleToWidth(setImage(row, "image/document/product/" + pack.img + ".png", middle, 0), 0.89 * size);
    if (pack.once) setImage(row, "image/ui/gem_shop/once.png", middle, rowHeight / 2 - 13, 0.5, "tw");
    addWords(row, pack, middle + 33);
    Push(setImage(row, "image/ui/button/buy.png", rowWidth / 2 - 37, rowHeight / 2 - 15.5, 0.5), open);
}

// From above: the first purchase's bonus or the name, what the pack is made of, the price with the sum.
void GemShop::addWords(const Ref<Group>& row, const GemPack& pack, double left) {
    // Heights depend on two things, the look and whether there is a first bonus. A featured row
    // with a bonus has its lines at -26, -11, 5 and 20; a standard one has no name and uses -19,
    // -4 and 15.
    bool isFeatured = pack.viewtype == GemPack::Look::featured, hasBonus = pack.firstBonus > 0;
    double bonusY = isFeatured ? -26 : -19, nameY = hasBonus ? -11 : -19, contentY = hasBonus ? -4 : -9,
           priceY = hasBonus ? 15 : 12;
    if (isFeatured) {
        addLeft(row, pack.name, left, nameY, 190,
                {.size = 14, .color = brown, .outline = Outline::Kind::white});
        contentY = hasBonus ? 5 : 0;
        priceY = 20;
    }
    if (hasBonus)
        addLeft(row, "どれか1回だけおまけ" + getWord("gem") + "増量", left, bonusY, 190,
                {.size = 11, .color = red});
    if (pack.text.empty())
        addContent(row, pack, left, contentY);
    else
        addLeft(row, pack.text, left, contentY, 165, {.size = 10.5, .color = green});
    auto price = addLeft(row, pack.rowPrice(), left, priceY, 125, {.size = 13, .color = brown});
    if (isFeatured) return;
    // The sum gets what is left between the price and the buy button. With a price 60 wide it
    // starts at -70.5 + 60 + 6 = -4.5 and may take 74, up to 69.5.
    double beside = left + price->shownWidth() + 6, buttonLeft = rowWidth / 2 - 68;
    addLeft(row, "総計 " + number_format(pack.totalGem) + "個", beside, priceY + 1, buttonLeft - beside,
            {.size = 10, .color = tone::faint});
}

void GemShop::addContent(const Ref<Group>& row, const GemPack& pack, double left, double y) {
    auto base = addLeft(row, gemsText(pack.defGem), left, y, 120, {.size = 10, .color = brown});
    // Both bonuses go into one number here, 20 and 100 as 120; the confirmation lists them apart
    // unless the row brings its own lines.
    double extra = pack.bonus + pack.firstBonus;
    if (extra > 0)
        addLeft(row, "＋ おまけ" + number_format(extra) + "個", left + base->shownWidth() + 3, y, 90,
                {.size = 10, .color = red});
}

// --- a purchase --------------------------------------------------------------------------------------------

void GemShop::confirm(const GemPack& pack) {
    del(question_);
    question_ = Group::make(holder_);
    auto button = openPackWindow(question_, pack);
    // The window still opens for a pack without a price, but its button is given nothing to do
    // here.
    if (!pack.price) return;
    if (setting().iapTest) return buyForTest(pack, button);
    prepare(pack, button);
}

// The offer may have ended while the shop was open: it is asked for once more before anything can be paid.
void GemShop::prepare(const GemPack& pack, const Ref<DisplayObject>& button) {
    game.IAP_DATA.reset();
    getIapData([=, self = shared_from_this(), visit = Owner(view_.visit), pid = pack.pid] {
        // The player may have left the screen or closed the question during the wait; then no
        // payment is begun.
        if (visit->ended() || !alive(button)) return;
        // The pack is looked up by its pid in the fresh data, and the purchase goes on with the id
        // and row found there, not with those of the list on screen.
        for (const auto& [id, sold] : *game.IAP_DATA)
            if (sold["pid"].text("") == pid)
                return iapFunc(self->view_, button, id, [self, sold](bool isPaid, const Deed& deed) {
                    self->credit(sold, isPaid, deed);
                });
        // Reached only when no offer matches: the question goes, and the list is loaded again so
        // that it no longer shows what has ended.
        del(self->question_);
        self->load();
        makeNotice("この商品の販売は終了しました");
    });
}

void GemShop::buyForTest(const GemPack& pack, const Ref<DisplayObject>& button) {
    Push(button, [self = shared_from_this(), id = pack.id](PressEvent&) {
        ask(self->view_.visit, "debugVexPHP.php", command("debugGemBuy", {{"id", id}}),
            [self](const Value& reply) {
                setTopValue();
                std::string gem = getWord("gem");
                tellPlayer("購入 しました\n" + gem + " ＋" + number_format(reply["gem"].num(0)) + "個",
                           [self] { self->leaveOrReopen(); });
            },
            {.isDeed = true});
    });
}

// Asks the server even if the visit has ended since the payment, because the purchase has to be
// booked wherever the player is now.
void GemShop::credit(const Value& pack, bool isPaid, const Deed& deed) {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("gemshop.php"),
              command("recheck", {{"inappid", pack["id"]}, {"device", setting().deviceCase}}),
              [=, self = shared_from_this(), visit = Owner(view_.visit),
               deed = deed](const ReplyEvent& event) mutable {
                  // Lets go of this copy of the deed as soon as the answer is in, before the
                  // player is told; the lambda is mutable for this.
                  deed = nullptr;
                  std::string words = self->outcome(pack, event, isPaid);
                  // finish() leads back to view_ through leaveOrReopen(), so after the visit has
                  // ended the words come as a plain notice.
                  visit->ended() ? makeNotice(words) : self->finish(words);
              });
}

// The payment stands in the server's book. What it could not credit now, the home screen brings.
std::string GemShop::outcome(const Value& pack, const ReplyEvent& event, bool isPaid) {
    std::string gem = getWord("gem");
    // Only a reply that names gems counts as credited, and only then is the sale reported by
    // sendKPI. Otherwise isPaid decides between a payment received and one still awaited.
    if (event.isDone() && event.reply["gem"].num(0) > 0) {
        sendKPI("products", pack["pid"].text(""), "JPY", pack["price"].num(0));
        return gem + "を購入しました\n" + gem + " ＋" + number_format(event.reply["gem"].num(0)) + "個";
    }
    if (isPaid) return gem + "の購入を受け付けました。\n" + gem + "はホームで届きます。";
    return "お支払いを待っています。\n確認でき次第、" + gem + "が届きます。";
}

void GemShop::finish(const std::string& words) {
    setTopValue();
    gameMaster().nowLoading->stopFunc();
    tellPlayer(words, [self = shared_from_this()] { self->leaveOrReopen(); });
}

}  // namespace

void makeGemChargeView(View& view, std::function<void()> onClose) {
    std::make_shared<GemShop>(view, std::move(onClose))->open();
}
