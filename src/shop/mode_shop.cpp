// mode_shop: the store, the travelling merchant, the exchange of crusade points and the shops of festivals:
// one screen for all, as the server fills it. The post names the shop and the screen to go back to.
#include "engine/tween.h"
#include "server/local_store.h"
#include "server/player_story.h"
#include "shell/deed.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "shop/product_window.h"
#include "shop/shop_page.h"
#include "shop/shop_shelf.h"
#include "shop/shop_tabs.h"
#include "shop/shortage.h"
#include "shop/surplus_sale.h"
#include "text/rvt_text_data.h"
#include "ui/countdown.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "ui/window.h"
#include "windows/guide/guidance.h"

namespace {

// The heading hangs at frameTop + 19 = 99 and the balance at frameBottom + 5 = 405, so both move
// with the frame.
constexpr double middle = screenWidth / 2, frameTop = 80, frameBottom = 400;

// A reply needs "result" to count as a purchase, and for equipment the "equip" object as well.
// Both `buy` and `keepBought` ask here, so the notice to the player and the goods on the device
// rest on the same judgement.
bool isBought(const Product& product, const Value& reply) {
    return reply.has("result") && (reply["equip"].isObject() || !product.isEquipment());
}

// One visit to a shop. `open` reads the post, `load` asks the server, and `initView` builds the
// page from what `shop_` then holds. From the shelf `pick` leads either to `refresh` or to `buy`;
// the first rebuilds the page from its own reply, the second loads the shop again.
class Shop final : public MainScreen {
public:
    Shop() : MainScreen({.tab = "kingdom", .music = "", .ground = "image/ui/bg/kingdom.png"}) {}

    void open(const Value& post) override;

private:
    // --- the page
    void load(const ShopDoor& door, bool slidesIn = true);
    void initView(bool slidesIn);
    void addFrame();
    void addCountdown();
    void showTimeLeft(const Ref<Text>& text, double left);
    void addBalance();
    void showGuideOnce();

    // --- trade
    void pick(const Product& product);
    void confirmRefresh(const Price& price);
    void refresh();
    void buy(const Product& product);
    void keepBought(const Product& product, const Value& reply) const;
    void refuse(const Value& reply, const std::string& otherwise = getTextData(TextId::requestFailed));
    void takeBalances(const Value& reply, const std::string& reason) const;
    bool isInUse() const;

    // The door of the page that is shown; `refresh` and `buy` send their commands through its
    // script and add its addSQL.
    ShopDoor door_;
    ShopPage shop_;
    // The tabs as the last check sent them, kept raw so that `refresh` can put them into its own
    // reply.
    Value tabs_;
    std::string backCase_;
    // `popup_` is a child of `page_` and goes with it, so a rebuilt page never keeps an old
    // product window.
    Ref<Group> page_, popup_;
    SurplusSale surplus_{*this};
};

void Shop::open(const Value& post) {
    // Black at alpha 128 of 255, about half. Index 1 puts it right above the first child of
    // bgGroup.
    bgGroup->insertAt(1, Rectangle::make(bgGroup, 0, 0, screenWidth, screenHeight, {0, 0, 0, 128}));
    backCase_ = post["backCase"].text("mode_kingdom");
    surplus_.begin();
    load(ShopDoor::of(post));
}

// --- the page ----------------------------------------------------------------------------------------------

// Until the other shop has opened, the player is still in this one.
void Shop::load(const ShopDoor& door, bool slidesIn) {
    // The handler copies `door`: it may be a temporary that a tab has made, or `door_` itself, and
    // the answer may come after this call has returned.
    ask(door.script, command("check") + door.addSQL, [=, this](const Value& reply) {
        door_ = door;
        tabs_ = reply["tab"];
        shop_ = ShopPage::of(reply);
        initView(slidesIn);
    });
}

// Builds the whole page anew each time; nothing of the old one is reused. `door_` and `shop_` must
// be set before.
void Shop::initView(bool slidesIn) {
    del(page_);
    page_ = Group::make(listGroup);
    if (!shop_.tabs.empty())
        addShopTabs(page_, shop_.tabs, door_.key, [this](const ShopTab& tab) { load(tab.door(door_)); });
    addFrame();
    if (shop_.endTime) addCountdown();
    addBalance();
    setBackButton(page_, [this](PressEvent&) { gm.setView(backCase_); });
    // An empty shop still has its tabs, frame and back button, as these were made above. It gets
    // no popup group, no guide and no surplus offer.
    if (shop_.products.empty()) {
        newLabel(page_, "準備中です", middle, screenHeight / 2, 18);
        return;
    }
    addShelf(page_, shop_, slidesIn, [this](const Product& product) { pick(product); });
    popup_ = Group::make(page_);
    // The guide comes once, in the store alone, after the tutorial and while the flag "shop1st" is
    // unset. On every other visit with products the surplus offer takes this place.
    bool isFirstVisit = tutorialEndCheck() && !checkPlayerFlags("shop1st") && door_.key == "store";
    isFirstVisit ? showGuideOnce() : surplus_.offer();
}

void Shop::addFrame() {
    // The script decides before the points do: a crusade store that also has points still gets
    // "_crusade", and "_ev" is left for other shops with points.
    std::string kind = door_.script == "store_crusade.php" ? "_crusade"
                       : door_.script == "peddlershop.php" ? "_rare"
                       : shop_.point                       ? "_ev"
                                                           : "";
    setImage(page_, "image/ui/shop/base_window" + kind + ".png", middle, screenHeight / 2, 0.5);
    // The heading is the name of the tab whose key is the door's; without such a tab the frame has
    // none.
    for (const ShopTab& tab : shop_.tabs)
        if (tab.key == door_.key) {
            fitWidth(newLabel(page_, tab.name, middle, frameTop + 19, 23), 104);
            break;
        }
    if (shop_.limit.empty()) return;
    Rectangle::make(page_, middle - 145, frameTop - 9, 290, 14, {0, 0, 0, 190}, 4);
    fitWidth(newText(page_, shop_.limit, middle, frameTop - 2, {.size = 10, .color = white}), 280);
}

void Shop::addCountdown() {
    auto frame = makeInfoWaku(page_, middle, frameTop - 1, 200, {.stems = false});
    tweenFrom(frame, {.time = 400, .delay = 200, .ease = Ease::outExpo, .yScale = 0.01});
    auto text = newText(frame, "", 0, 0, {.size = 9, .color = white});
    countDown(text, *shop_.endTime, [=, this](double left) { showTimeLeft(text, left); });
}

// A merchant who is just being paid stays for that long.
void Shop::showTimeLeft(const Ref<Text>& text, double left) {
    // At exactly 0 the time is still shown; the shop closes at the first negative value, and then
    // only if nothing is in use.
    if (left >= 0) return text->setText("閉店まで " + makeCountDown(left));
    if (isInUse()) return;
    makeNotice("旅商人は再び旅に出てしまいました");
    gm.setView("mode_shop");
}

void Shop::addBalance() {
    bool isCrusade = door_.script == "store_crusade.php";
    // Past this line a shop that isn't the crusade store surely has points, so `*shop_.point`
    // below is read only when it is set.
    if (!isCrusade && !shop_.point) return;
    auto currency = isCrusade ? Price::Currency::coin : Price::Currency::point;
    auto panel = Group::make(page_, middle, frameBottom + 5);
    setImage(panel, "image/ui/shop/base_point.png", 0, 0, 0.5);
    fitWidth(newLabel(panel, shop_.word(currency), 0, -12, 9), 120);
    addPrice(panel, shop_.icon(currency), number_format(isCrusade ? game.CRUSADECOIN : *shop_.point) + "P", 0,
             2, 15, 13, 130);
}

void Shop::showGuideOnce() {
    // The surplus offer is passed over here, so that it doesn't meet the guide on the same page.
    surplus_.skip();
    NaviPlace corner = {.x = 250, .y = 330};
    showGuide({{.line = "shop1st-1", .place = corner},
               {.line = "shop1st-2", .place = corner, .light = Spotlight{93, 167, 2.5, 2.2, "mask_r"}},
               {.line = "shop1st-3", .place = corner, .light = Spotlight{93, 167, 2.5, 2.2, "mask_r"}},
               {.line = "shop1st-4", .place = {.x = middle, .y = 200}}},
              [this] {
                  // The flag must be set before the shop is opened again, or `initView` would
                  // start the guide once more.
                  setPlayerFlags("shop1st", true);
                  gm.setView("mode_shop");
              });
}

// --- trade -------------------------------------------------------------------------------------------------

bool Shop::isInUse() const {
    // `popup_` may be unset, or gone with an earlier page when the shop is empty, so it is asked
    // whether it is alive before its children are counted.
    bool hasPopup = alive(popup_) && !popup_->children().empty();
    return isDeedUnderWay() || alive(game.Message) || hasPopup || !gm.window_ui->children().empty();
}

// The entry for a new list stands on the shelf like a product, but has no product window: it only
// asks for a yes. For the others the last window is cleared first, and the handler keeps its own
// copy of the product, as `shop_` may be replaced.
void Shop::pick(const Product& product) {
    if (product.isRefresh) return confirmRefresh(product.price);
    popup_->clear();
    openProductWindow(popup_, shop_, product, [this, product] { buy(product); });
}

void Shop::confirmRefresh(const Price& price) {
    // The answers count from 0, so 0 is "はい"; anything else leaves list and balance as they are.
    showAlert(numberText(price.amount) + shop_.word(price.currency) + "を使って\n商品一覧を更新しますか？",
              {"はい", "いいえ"}, [this](int selected) {
                  if (selected == 0) refresh();
              });
}

void Shop::refresh() {
    ask(door_.script, command("refresh") + door_.addSQL,
        [this](const Value& reply) {
            // Success is known by "list". Without it there is nothing to build a page from, and
            // the reply is treated as a refusal.
            if (!reply.has("list")) return refuse(reply);
            Value page = reply;
            page.set("tab", tabs_);
            shop_ = ShopPage::of(page);
            initView(true);
            makeNotice("商品一覧を更新しました");
        },
        {.keep =
             [this](const Value& reply) {
                 // Only what was paid with has changed.
                 Value balance = Value::object();
                 // A reply with "crusadeCoin" was paid in coins, any other in gems. Just that one
                 // value goes on to `takeBalances`, which leaves the others alone.
                 const char* paid = reply.has("crusadeCoin") ? "crusadeCoin" : "gem";
                 balance.set(paid, reply[paid]);
                 takeBalances(balance, "商品の更新");
             },
         .onRefusal = [this](const Value& reply) { refuse(reply, "更新に失敗しました"); },
         .isDeed = true});
}

void Shop::buy(const Product& product) {
    // The work is split: `keep` stores the goods and balances, the handler here deals with window,
    // sound and notice. The shop is then loaded again, without sliding in, so that the shelf shows
    // the stock as the server now has it.
    ask(door_.script, command("buy", {{"no", product.no}, {"q", product.qty}}) + door_.addSQL,
        [this, product](const Value& reply) {
            popup_->clear();
            if (!isBought(product, reply)) return refuse(reply);
            setTopValue();
            gm.sound->play("sound/sell.wav");
            makeNotice(product.name() + "を購入しました");
            load(door_, false);
        },
        {.keep = [this, product](const Value& reply) { keepBought(product, reply); },
         .onRefusal =
             [this](const Value& reply) {
                 popup_->clear();
                 refuse(reply);
             },
         .isDeed = true});
}

void Shop::keepBought(const Product& product, const Value& reply) const {
    if (!isBought(product, reply)) return;
    // The id of new equipment stands beside "equip" in the reply and has to be put into it before
    // it is saved. For an item the reply's own number goes before `product.no`, and the quantity
    // added is the reply's, not the product's.
    if (Value equip = reply["equip"]; equip.isObject()) {
        equip.set("id", reply["id"]);
        saveEquip(equip);
    } else {
        addItem(reply["no"].whole(product.no), reply["qty"].whole());
    }
    takeBalances(reply, "商品の購入");
}

void Shop::takeBalances(const Value& reply, const std::string& reason) const {
    // A balance that the reply lacks keeps its present value. The gems spent must be worked out
    // before game.GEM changes: with 500 before and 470 in the reply, 30 are reported; with no
    // "gem" the two are equal and nothing is.
    double gems = reply["gem"].num(game.GEM);
    if (gems != game.GEM) sendKPI("useGem", "", reason, game.GEM - gems);
    game.GEM = gems;
    game.MONEY = reply["money"].num(game.MONEY);
    game.CRUSADECOIN = reply["crusadeCoin"].num(game.CRUSADECOIN);
    drawTopValue();
}

// The balance was another than the one shown, or somebody was quicker: the player sees what is true now.
void Shop::refuse(const Value& reply, const std::string& otherwise) {
    std::string info = reply["info"].text("");
    // A lack of gems has its own way out and leaves the page as it is; every other refusal ends in
    // a notice and a fresh load.
    if (info == "gem") return refuseForGems(*this, reply);
    setTopValue();
    auto lacks = [](const std::string& word) { return word + "が足りません"; };
    // The last pair has the reply's own reason as its key, so that a reason without a sentence
    // here still finds one: `otherwise`, which is the general text unless the caller, as `refresh`
    // does, gives another.
    makeNotice(refusalText(reply, {{"point", lacks(shop_.word(Price::Currency::point))},
                                   {"coin", lacks(getWord("crusadeCoin"))},
                                   {"money", lacks(getWord("money"))},
                                   {"moneycharge", lacks(getWord("money"))},
                                   {"already", "すでに購入されています"},
                                   {info, otherwise}}));
    load(door_, false);
}

}  // namespace

std::unique_ptr<View> makeShop() { return std::make_unique<Shop>(); }
