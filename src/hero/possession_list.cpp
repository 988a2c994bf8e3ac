#include "hero/possession_list.h"

#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/utilities.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "windows/item_info.h"
#include "windows/panel_texts.h"

namespace {

constexpr double tabRow = 86;

struct Category {
    const char *picture, *numbers;
};
using Categories = std::array<Category, 5>;

constexpr Categories equipCategories = {{{"all", "no > 0"},
                                         {"weapon", "no >= 10000 AND no < 100000"},
                                         {"armor", "no >= 1010000 AND no < 1040000"},
                                         {"helmet", "no >= 2010000 AND no < 2040000"},
                                         {"amulet", "no >= 3010000 AND no < 3040000"}}};
constexpr Categories itemCategories = {{{"all", "no > 0"},
                                        {"cate3", "no >= 10010000 AND no < 12040000"},
                                        {"cate1", "no >= 24010000 AND no < 24030000"},
                                        {"cate2", "no >= 26010000 AND no < 27030000"},
                                        {"cate4", "(no >= 25010001 AND no <= 26010000 OR no >= 29010001)"}}};

std::vector<Owned> load(PossessionList::Kind kind, const char* numbers) {
    std::vector<Owned> things;
    if (kind == PossessionList::Kind::equip) {
        for (const Equip& piece : loadEquipsData({{numbers}}))
            things.push_back(Owned::of(piece));
    } else {
        for (const OwnedItem& item : loadItemData({{numbers}}))
            things.push_back({.id = item.id, .no = item.no, .qty = item.qty});
    }
    return things;
}

}  // namespace

void PossessionList::build(const Ref<Group>& page) {
    page_ = page;
    page_->clear();
    const Categories& categories = kind_ == Kind::equip ? equipCategories : itemCategories;
    things_ = load(kind_, categories[category_].numbers);
    addTabs();
    addCount();
    settings_.emplace(kind_ == Kind::equip ? "equip" : "item");
    settings_->apply(things_);
    addList();
}

void PossessionList::scrollToTop() {
    if (list_ && alive(list_->scroll())) list_->scroll()->setYpos(0);
}

void PossessionList::addTabs() {
    setImage(page_, "image/ui/equip/tab/tabbg.png", screenWidth / 2, tabRow, 0.5);
    const Categories& categories = kind_ == Kind::equip ? equipCategories : itemCategories;
    for (std::size_t i = 0; i < categories.size(); i++) {
        std::string picture = std::string("image/ui/equip/tab/") + categories[i].picture;
        auto tab = setImage(page_, picture + (i == category_ ? "_on.png" : ".png"), 26 + 46 * double(i),
                            tabRow, 0.5);
        Push(tab, [this, i](PressEvent&) {
            if (i == category_) return scrollToTop();
            category_ = i;
            build(page_);
        });
    }
}

void PossessionList::addCount() {
    bool hasLimit = kind_ == Kind::equip && category_ == 0;
    std::string count = "所持数：" + std::to_string(things_.size());
    if (hasLimit) count += "/" + std::to_string(game.EQUIPMAX);
    bool isFull = kind_ == Kind::equip && int(things_.size()) >= game.EQUIPMAX;
    auto text = newText(page_, count, 0, tabRow + 0.5,
                        {.size = 9.5,
                         .color = isFull ? Color{255, 40, 40} : white,
                         .outline = isFull ? Outline::Kind::white : Outline::Kind::dark});
    fitWidth(text, 64);
    placeRight(text, screenWidth - 4);
    if (!hasLimit) return;
    auto plus = setImage(page_, "image/ui/equip/tab/plus.png", 243, tabRow, 0.45);
    for (const Ref<DisplayObject>& part : {Ref<DisplayObject>(plus), Ref<DisplayObject>(text)})
        Push(part, [this](PressEvent&) { askForRoom(); });
}

void PossessionList::addList() {
    if (things_.empty()) newText(page_, "持っていません", screenWidth / 2, 245, {.size = 18, .color = white});
    list_ = RowList::make(page_, {.area = listArea(101, 285),
                                  .rowHeight = settings_->rowHeight(),
                                  .columns = settings_->columns(),
                                  .bar = listBar});
    fillList(list_, things_, [this](const Ref<Group>& cell, const Owned& thing, std::size_t i) {
        auto body = Group::make(cell);
        addListedThumb(body, thing, *settings_);
        Push(body, [this, i](PressEvent&) { openInfo(i, true); });
    });
    auto sort = setImage(page_, "image/ui/button/system/sort.png", screenWidth / 2, 403, 0.5);
    Push(sort, [this](PressEvent&) { settings_->edit(screen_.gm.front_ui, [this] { build(page_); }); });
}

void PossessionList::openInfo(std::size_t index, bool animate) {
    del(info_);
    info_ = Group::make(screen_.gm.front_ui);
    ItemInfoStyle style = {.onSold = [this] { build(page_); }, .animate = animate};
    if (things_.size() > 1)
        style.onMove = [this, index](int step) {
            openInfo((index + things_.size() + std::size_t(step)) % things_.size(), false);
        };
    makeItemInfoWindow(screen_, info_, things_[index], style);
}

// The price is what the player would have less; it is told even when he can't pay it.
void PossessionList::askForRoom() {
    auto offer = [this](const Value& reply) {
        if (!reply.has("aequipMax")) return makeNotice("通信エラー");
        int more = reply["aequipMax"].whole() - reply["bequipMax"].whole();
        std::string price = numberText(game.GEM - reply["gem"].num(0));
        showAlert(getWord("gem") + price + "個を使って\n装備の所持枠を拡張しますか？\n\n" +
                      std::to_string(game.EQUIPMAX) + " → " + std::to_string(game.EQUIPMAX + more) + "(＋" +
                      std::to_string(more) + ")",
                  {"はい", "いいえ"}, [this](int selected) {
                      if (selected == 0 && alive(page_)) buyRoom();
                  });
    };
    screen_.ask("inventory.php", command("equipmax", {{"check", 1}}), offer,
                {.onRefusal = [offer](const Value& reply) {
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
                    build(page_);
                },
                {.keep = [](const Value& reply) { game.EQUIPMAX = reply["aequipMax"].whole(game.EQUIPMAX); },
                 .reasons = {{"gem", getWord("gem") + "が足りません"}, {"max", "これ以上拡張できません"}},
                 .isDeed = true});
}
