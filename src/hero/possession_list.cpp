/*
 * Loads the rows of one category, puts them in order and draws them as tabs, a count and a list of
 * cells on one page. build() throws away the page's content and starts over; rebuild() wraps it to
 * bring the scroll position back, and is the callback after sales and growth. Cells and windows
 * refer to things by index in things_, so the list has to be made anew whenever that vector is.
 * Bulk sale is a mode of the same list: it replaces the list part and adds a panel, and any
 * build() ends it.
 */
#include "hero/possession_list.h"

#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "windows/things/sell_window.h"

namespace {

// The tabs, the count and the plus sign all take their vertical place from this.
constexpr double tabRow = 86;

// `picture` is the stem of the tab's image file, `numbers` a condition on `no` that is handed to
// the loader.
struct Category {
    const char *picture, *numbers;
};
using Categories = std::array<Category, 5>;

// The ranges include their lower end and exclude the upper: 99999 is on the weapon tab, 100000 is
// not. A number outside all of them still appears under "all". addCount() relies on the first
// entry being the unfiltered one.
constexpr Categories equipCategories = {{{"all", "no > 0"},
                                         {"weapon", "no >= 10000 AND no < 100000"},
                                         {"armor", "no >= 1010000 AND no < 1040000"},
                                         {"helmet", "no >= 2010000 AND no < 2040000"},
                                         {"amulet", "no >= 3010000 AND no < 3040000"}}};
// The last condition holds an OR; the parentheses keep it one term should it be joined to others
// by AND.
constexpr Categories itemCategories = {{{"all", "no > 0"},
                                        {"cate3", "no >= 10010000 AND no < 12040000"},
                                        {"cate1", "no >= 24010000 AND no < 24030000"},
                                        {"cate2", "no >= 26010000 AND no < 27030000"},
                                        {"cate4", "(no >= 25010001 AND no <= 26010000 OR no >= 29010001)"}}};

// Brings both kinds to one row type, so that the rest of the class works on Owned alone. Items
// fill in only id, number and quantity; their other members keep their defaults.
std::vector<Owned> load(PossessionList::Kind kind, const char* numbers) {
    std::vector<Owned> things;
    if (kind == PossessionList::Kind::equip) {
        for (const Equip& piece : loadEquipsData({{numbers}}))
            things.push_back(Owned::of(piece));
    } else {
        for (const OwnedItem& item : loadItemsData({{numbers}}))
            things.push_back({.id = item.id, .no = item.no, .qty = item.qty});
    }
    return things;
}

}  // namespace

// Keeps category_, so the same tab comes up again. rebuild() passes page_ itself, which makes the
// assignment below one to itself and does no harm.
void PossessionList::build(const Ref<Group>& page) {
    page_ = page;
    page_->clear();
    // Has to precede addList(), which reads the mode for the list's height, the buttons and the
    // cells. chosen_ may still hold old ids; they count only in sale mode, and startSale() clears
    // them first.
    isSelling_ = false;
    const Categories& categories = kind_ == Kind::equip ? equipCategories : itemCategories;
    things_ = load(kind_, categories[category_].numbers);
    addTabs();
    addCount();
    settings_.emplace(kind_ == Kind::equip ? "equip" : "item");
    // Comes after the count, which thus tells how many rows the category gave, and before the
    // list, whose cells keep indices into the result.
    settings_->apply(things_);
    addList(true);
}

// A `piece` of 0 means none in particular. Windows call this when they are done, by which time the
// page may be gone; then there is nothing to redraw.
void PossessionList::rebuild(int piece) {
    if (!alive(page_)) return;
    // Read before build(), which replaces list_ with a list of its own position.
    double place = list_->scroll()->getYpos();
    build(page_);
    auto found = std::ranges::find(things_, piece, &Owned::id);
    if (piece && found != things_.end()) {
        // Whole-number division gives the row: with 5 columns, index 13 is in row 2. At a row
        // height of 60 and a thumb width of 40 the place is 2 * 60 - 60 = 60, which leaves some
        // space above the row. A piece that is no longer in this category leaves the old place in
        // force.
        auto line = (found - things_.begin()) / settings_->columns();
        place = double(line) * settings_->layout(0, 0).rowHeight - 1.5 * settings_->thumbWidth();
    }
    list_->scroll()->setYpos(place, 0);
}

void PossessionList::scrollToTop() {
    // The first check covers a call before any build(), the second a list that went away with its
    // page.
    if (list_ && alive(list_->scroll())) list_->scroll()->setYpos(0);
}

void PossessionList::addTabs() {
    setImage(page_, "image/ui/equip/tab/tabbg.png", screenWidth / 2, tabRow, 0.5);
    const Categories& categories = kind_ == Kind::equip ? equipCategories : itemCategories;
    for (std::size_t i = 0; i < categories.size(); i++) {
        std::string picture = std::string("image/ui/equip/tab/") + categories[i].picture;
        // The tabs stand 46 apart: at 26, 72, 118, 164 and 210.
        auto tab = setImage(page_, picture + (i == category_ ? "_on.png" : ".png"), 26 + 46 * double(i),
                            tabRow, 0.5);
        // A press on the open tab only scrolls up. Another one loads its rows afresh, since
        // things_ holds just one category at a time.
        Push(tab, [this, i](PressEvent&) {
            if (i == category_) return scrollToTop();
            category_ = i;
            build(page_);
        });
    }
}

void PossessionList::addCount() {
    // The limit applies to all equipment together, so it is told only where all of it is counted.
    bool hasLimit = kind_ == Kind::equip && category_ == 0;
    std::string count = "所持数：" + std::to_string(things_.size());
    if (hasLimit) count += "/" + std::to_string(game.EQUIPMAX);
    bool isFull = int(things_.size()) >= game.EQUIPMAX;
    auto text = newText(page_, count, 0, tabRow + 0.5,
                        {.size = 9.5,
                         .color = isFull ? Color{255, 40, 40} : white,
                         .outline = isFull ? Outline::Kind::white : Outline::Kind::dark});
    // The words are fitted to their width first, because placing them by their right edge depends
    // on how wide they are shown.
    fitWords(text, 64);
    placeRight(text, screenWidth - 4);
    if (!hasLimit) return;
    auto plus = setImage(page_, "image/ui/equip/tab/plus.png", 243, tabRow, 0.45);
    // The area that takes the press runs on to the screen's right edge, so it takes in the end of
    // the count too.
    pushAround(plus, {plus->x - 10, tabRow - 15, screenWidth, tabRow + 15},
               [this](PressEvent&) { askForRoom(); });
}

// Replaces the list and its buttons but leaves tabs and count alone, which lets the sale mode
// switch without loading anything.
void PossessionList::addList(bool isNew) {
    constexpr double height = 285, salePanelHeight = 48;
    del(listPart_);
    listPart_ = Group::make(page_);
    // In sale mode the list gives up the panel's 48 and is 285 - 48 = 237 high. Cells are filled
    // through the callback, which reads the mode and the choice at that moment.
    list_ = settings_->makeList(
        listPart_, 101, height - (isSelling_ ? salePanelHeight : 0), things_.size(),
        [this](const Ref<Group>& cell, std::size_t i) { addCell(cell, i); }, isNew);
    auto sort = setImage(listPart_, "image/ui/button/system/sort.png", screenWidth / 2, 403, 0.5);
    // A changed order goes through a full build(), which creates the settings anew and also leaves
    // the sale mode.
    Push(sort, [this](PressEvent&) { settings_->edit(screen_.gm.front_ui, [this] { build(page_); }); });
    if (kind_ != Kind::equip || !tutorialEndCheck()) return;
    std::string picture = isSelling_ ? "bulksale_back" : "bulksale";
    auto sale = setImage(listPart_, "image/ui/button/system/" + picture + ".png", 288, 403, 0.5);
    Push(sale, [this](PressEvent&) { startSale(!isSelling_); });
}

// The handlers keep the index and look the thing up when pressed; a reference into things_ would
// dangle after the next load. The second handler opens the plain info window in either mode,
// without leafing.
void PossessionList::addCell(const Ref<Group>& cell, std::size_t index) {
    const Owned& thing = things_[index];
    auto thumb = addListedThumb(cell, thing, *settings_);
    // A piece with a heroNo is being worn; choose() refuses it, and the thumb shows that
    // beforehand.
    if (isSelling_ && thing.piece.heroNo) thumb->changeEffect();
    if (isSelling_ && chosen_.contains(thing.id)) thumb->setSelectLine("選択中");
    Push(
        cell, [this, index](PressEvent&) { isSelling_ ? choose(things_[index]) : open(index); },
        [this, index](PressEvent&) { openInfo(index, {}); });
}

// The choice is cleared before the list is made, because the new cells read it. The same button
// leads in and out, so the old panel goes in both cases.
void PossessionList::startSale(bool isOn) {
    isSelling_ = isOn;
    chosen_.clear();
    addList(false);
    del(salePanel_);
    if (isOn) showSale();
}

void PossessionList::choose(const Owned& thing) {
    if (thing.piece.heroNo) return makeNotice("装備中のものは売却できません");
    // erase() returns 0 if the piece was not chosen, and only then are the limit and the insertion
    // reached. A chosen piece can therefore be dropped even when the limit is full.
    if (!chosen_.erase(thing.id)) {
        if (int(chosen_.size()) >= setting().equipSaleMax)
            return makeNotice("1度に売却できるのは" + std::to_string(setting().equipSaleMax) + "個までです");
        chosen_.insert(thing.id);
    }
    list_->refresh();
    showSale();
}

// Drawn from scratch after each choice, so number, price and button follow chosen_.
void PossessionList::showSale() {
    del(salePanel_);
    salePanel_ = Group::make(page_, screenWidth / 2, screenHeight - 118);
    setImage(salePanel_, "image/ui/button/system/bulksale_base.png", 0, 0, 0.5);
    double price = 0;
    for (const Owned& thing : things_)
        if (chosen_.contains(thing.id)) price += getITEMMASTER(thing.no)["price"].num(0) / 2;
    bool isFull = int(chosen_.size()) >= setting().equipSaleMax;
    leftLabel(salePanel_, "選択数：" + std::to_string(chosen_.size()), -140, -9, 12,
              isFull ? Color{255, 90, 90} : white);
    leftLabel(salePanel_, getWord("money") + "：" + number_format(price), -140, 9, 12);
    auto button = makeGeneralButton(salePanel_, "image/ui/button/button_y.png", 105, 0, "売却する");
    // The button still takes presses; sellChosen() answers them with a notice.
    if (chosen_.empty()) button->changeEffect();
    Push(button, [this](PressEvent&) { sellChosen(); });
}

void PossessionList::sellChosen() {
    if (chosen_.empty()) return makeNotice("売却する装備を選んで下さい");
    std::vector<Owned> sold;
    std::ranges::copy_if(things_, std::back_inserter(sold),
                         [this](const Owned& thing) { return chosen_.contains(thing.id); });
    // The window gets whole rows, not indices, in the order of the list. Afterwards rebuild() ends
    // the sale mode and keeps the scroll position.
    makeSellWindow(screen_, sold, [this] { rebuild(); });
}

// Only equipment goes to the equip window; items open one that can leaf. The id is copied out
// because a rebuild may move the piece while the window is open.
void PossessionList::open(std::size_t index) {
    if (!things_[index].isPiece()) return leafTo(index, true);
    int piece = things_[index].id;
    equipWindow_.open(piece, {.onClose =
                                  [this, piece](bool hasGrown) {
                                      if (hasGrown) rebuild(piece);
                                  },
                              .onSold = [this] { rebuild(); }});
}

void PossessionList::leafTo(std::size_t index, bool animate) {
    ItemInfoStyle style = {.animate = animate};
    if (things_.size() > 1)
        style.onMove = [this, index](int step) {
            // Adding the size first keeps a step back from falling below zero. Of 5 things, -1
            // from index 0 gives (0 + 5 - 1) % 5 = 4, and 1 from index 4 gives 10 % 5 = 0.
            leafTo((index + things_.size() + std::size_t(step)) % things_.size(), false);
        };
    openInfo(index, std::move(style));
}

// Every info window passes through here, so one replaces the other and each rebuilds the list
// after a sale. It hangs on front_ui, not on the page, and so is not cleared by build().
void PossessionList::openInfo(std::size_t index, ItemInfoStyle style) {
    del(info_);
    info_ = Group::make(screen_.gm.front_ui);
    style.onSold = [this] { rebuild(); };
    makeItemInfoWindow(screen_, info_, things_[index], std::move(style));
}

// The price is what the player would have less; it is told even when he can't pay it.
void PossessionList::askForRoom() {
    // The reply to a mere check tells what would be left: with 120 now and 20 in the reply, the
    // price is 100. A limit going from 100 to 105 gives 5 as `more`.
    auto offer = [this](const Value& reply) {
        if (!reply.has("aequipMax")) return makeNotice("通信エラー");
        int more = reply["aequipMax"].whole() - reply["bequipMax"].whole();
        std::string price = numberText(game.GEM - reply["gem"].num(0));
        showAlert(getWord("gem") + price + "個を使って\n装備の所持枠を拡張しますか？\n\n" +
                      std::to_string(game.EQUIPMAX) + " → " + std::to_string(game.EQUIPMAX + more) + "(＋" +
                      std::to_string(more) + ")",
                  {"はい", "いいえ"}, [this](int selected) {
                      // The first answer is 0. The player may have left the page while the
                      // question stood.
                      if (selected == 0 && alive(page_)) buyRoom();
                  });
    };
    screen_.ask("inventory.php", command("equipmax", {{"check", 1}}), offer,
                {.onRefusal = [offer](const Value& reply) {
                    // This refusal goes through the same offer; if he agrees, buyRoom() asks
                    // without `check` and has its own words for the lack.
                    if (reply["info"].text("") == "gem") return offer(reply);
                    makeNotice(refusalText(reply, {{"max", "これ以上拡張できません"}}));
                }});
}

void PossessionList::buyRoom() {
    screen_.ask("inventory.php", command("equipmax"),
                [this, before = game.EQUIPMAX](const Value&) {
                    makeNotice("装備の所持枠を拡張しました\n" + std::to_string(before) + "→" +
                               std::to_string(game.EQUIPMAX) + "(+" + std::to_string(game.EQUIPMAX - before) +
                               ")");
                    setTopValue(true);
                    rebuild();
                },
                {.keep = [](const Value& reply) { game.EQUIPMAX = reply["aequipMax"].whole(game.EQUIPMAX); },
                 .reasons = {{"gem", getWord("gem") + "が足りません"}, {"max", "これ以上拡張できません"}},
                 .isDeed = true});
}
