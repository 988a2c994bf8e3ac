/*
 * Shows the level of a piece on its page and lets the player spend hammers to raise it. addBand()
 * loads the experience table and the cap that the other methods read, then open() fills the panel
 * with the hammers owned. Each press goes through use(), which changes a count and has preview()
 * work out the level that would be reached, without touching the piece. levelUp() sends the choice
 * to the server, and its reply drives the gauge through fillLevel() to the result window, after
 * which the panel is opened again with what is left.
 */
#include "equip/proficiency.h"

#include "engine/strings.h"
#include "equip/growth.h"
#include "equip/growth_result.h"
#include "server/equip_type.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "shell/small_files.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// The item type that counts as a hammer; addHammers() checks it on top of the wider range of item
// numbers it loads.
constexpr int hammerType = 2601;
constexpr double wordsLeft = -135;  // of the sums beneath the hammers

std::string levelWords(int lv, int cap) { return std::to_string(lv) + "/" + std::to_string(cap); }

// The entry of this piece, whoever wears it by now.
Value grownIn(const Value& reply, int id) {
    // The reply groups pieces by wearer and then by id, so each wearer is searched. If the id is
    // not there, an empty value is returned, and animate() falls back to the old level.
    for (const auto& [wearer, pieces] : reply["equiplv"].members())
        if (pieces.has(std::to_string(id))) return pieces[std::to_string(id)];
    return {};
}

// The last entry has the reply's own info as its key, so a code that is not listed before it has
// words too.
std::string reasonOf(const Value& refusal) {
    std::string info = refusal["info"].text(""), unclear = getTextData(TextId::requestFailed);
    return refusalText(refusal, {{"", unclear},
                                 {"error", unclear},
                                 {"qty", getWord("potion") + "の所持数が足りません"},
                                 {info, "ネットワークエラー\n[エラーコード:505]"}});
}

}  // namespace

// Pays for one level after another and carries the rest over. With needs of 100 at level 1 and 150
// at level 2, level 1 with 270 experience leaves 170, then 20, and ends at level 3 with 20. A
// missing or zero need ends the loop; without the test for zero, levels would be passed for
// nothing. The cap is applied only afterwards: with a cap of 3 the same sum gives level 3,
// experience 0 and isAtCap, so any surplus is dropped.
ProficiencyStep proficiencyWith(const std::map<int, double>& needed, int cap, int lv, double exp) {
    for (auto next = needed.find(lv); next != needed.end() && next->second > 0 && exp >= next->second;
         next = needed.find(lv)) {
        exp -= next->second;
        lv++;
    }
    if (lv < cap) return {lv, exp, false};
    return {cap, 0, true};
}

void Proficiency::addBand() {
    auto band = Group::make(page_.bands, 160, 209);
    setImage(band, "image/ui/equip/base1.png", 0, 0, 0.5);
    setImage(band, "image/ui/equip/icon_proficiency.png", -137, -9, 0.45);
    leftText(band, "熟練度", -125, -9, 12);
    // Amulets get a hint in place of the gauge. The return comes before needed_, cap_ and
    // bandLabel_ are set and before the button exists, so the panel is not opened from this band.
    if (checkEquipTypeName(page_.item["type"].whole(), EquipWord::slot) == "amulet") {
        leftText(band, "アクセサリーは身につけて戦うと育ちます", -137, 8, 11, tone::faint);
        return;
    }
    // Emptied first, so that no level from an earlier call stays behind in the table.
    needed_.clear();
    for (const auto& [lv, row] : csv_to_keyedArray("herolv"))
        needed_[lv] = row["exp"].num(0);
    cap_ = getEquipLvMax();
    bandLabel_ = rightText(band, "熟練Lv:" + levelWords(page_.piece.lv, cap_), 74, -9, 11);
    double needed = neededAt(page_.piece.lv);
    // A need of 0 means there is no next level; the gauge is then drawn as 1 of 1, which is full
    // and avoids a maximum of zero.
    makeGage(band, -36, 8, needed > 0 ? page_.piece.exp : 1, needed > 0 ? needed : 1,
             {.width = 220, .height = 14, .style = "2"});
    auto button =
        makeGeneralButton(band, "image/ui/button/button_b.png", 115, 0, getWord("lvup"), {.size = 15});
    Push(button, [this](PressEvent&) { open(true); });
}

// Gives 0 for a level that is not in the table, so callers test for more than 0 before they use
// the result as a gauge's maximum.
double Proficiency::neededAt(int lv) const {
    auto found = needed_.find(lv);
    return found == needed_.end() ? 0 : found->second;
}

void Proficiency::open(bool animate) {
    auto body = page_.openPanel("熟練" + getWord("lvup"), animate);
    panelLabel_ = newText(body, "", 0, -73.5, {.size = 13, .color = white});
    gaugeHolder_ = Group::make(body, 0, -58);
    for (double y : {-47.0, 53.0})
        scaleToWidth(setImage(body, "image/ui/line/line.png", 0, y), 280);
    addHammers(body);
    // Without hammers gain_, change_ and button_ are not made for this panel; preview() makes the
    // same test and stops before it touches them.
    if (hammers_.empty()) return preview();
    gain_ = leftText(body, "", wordsLeft, 61, 12, white);
    change_ = leftText(body, "", wordsLeft, 76, 12, white);
    button_ = makeGeneralButton(body, "image/ui/button/button_b.png", 105, 72, getWord("lvup"), {.size = 15});
    button_->changeEffect();
    Push(button_, [this](PressEvent&) { askLevelUp(); });
    preview();
}

void Proficiency::addHammers(const Ref<Group>& body) {
    hammers_.clear();
    // The condition narrows by item number, the type decides. The list is complete before the
    // first cell is built, because the cells keep indices into it.
    for (OwnedItem& item : loadItemsData({{"no > 26010000 AND no < 26020000"}}, true))
        if (item.master["type"].whole() == hammerType) hammers_.push_back({.item = std::move(item)});
    if (hammers_.empty()) {
        newText(body, getWord("potion") + "を持っていません", 0, 5, {.size = 15, .color = white});
        return;
    }
    // The cells are centred around 0 and move closer together when there are many. On a screen 320
    // wide, three hammers stand 76.8 apart at -76.8, 0 and 76.8; four get 292 / 4 = 73 and start
    // at -109.5. The early return above keeps the count from being zero here.
    double pitch = std::min(0.24 * screenWidth, 292 / double(hammers_.size()));
    for (std::size_t i = 0; i < hammers_.size(); i++)
        addHammer(Group::make(body, (double(i) - double(hammers_.size() - 1) / 2) * pitch, 0), i);
}

void Proficiency::addHammer(const Ref<Group>& cell, std::size_t index) {
    Hammer& hammer = hammers_[index];
    hammer.thumb = makeItemThum(cell, 0, -21, hammer.item.no);
    hammer.thumb->xScale = hammer.thumb->yScale = 40 / hammer.thumb->getWidth();
    // Pressing the picture does the same as pressing plus once.
    Push(hammer.thumb, [this, index](PressEvent&) { use(index, 1); });
    fitWords(newText(cell, hammer.item.master["name"].text(""), 0, 6, {.size = 8, .color = white}), 70);
    leftText(cell, "所持数:", -27, 16, 8, tone::dim);
    leftText(cell, std::to_string(hammer.item.qty), 2, 16, 9, white, 25);
    leftText(cell, "使用数:", -27, 26, 8, tone::dim);
    hammer.count = leftText(cell, "0", 2, 26, 9, tone::power, 25);
    for (int change : {-1, 1}) {
        auto button = makeGeneralButton(
            cell, change > 0 ? "image/ui/button/button_b_s.png" : "image/ui/button/button_y_s.png",
            18 * change, 41, change > 0 ? "＋" : "－", {.size = 13});
        button->xScale = button->yScale = 0.68;
        // The touch areas are larger than the small buttons and meet in the middle without
        // overlapping: minus takes -36 to 0, plus takes 0 to 36.
        pushAround(button, {18.0 * change - 18, 25, 18.0 * change + 18, 56},
                   [=, this](PressEvent&) { use(index, change); });
        (change > 0 ? hammer.more : hammer.less) = button;
    }
}

// Sums value times count over the hammers: two worth 100 and one worth 500 give 700.
double Proficiency::gained() const {
    double exp = 0;
    for (const Hammer& hammer : hammers_)
        exp += hammer.item.master["value"].num(0) * hammer.used;
    return exp;
}

void Proficiency::use(std::size_t index, int change) {
    // Judged before the change, so the hammer that reaches the cap may still be added even if part
    // of its experience is lost, but none after it. Taking hammers away stays possible at the cap.
    bool isAtCap = proficiencyWith(needed_, cap_, page_.piece.lv, page_.piece.exp + gained()).isAtCap;
    if (change > 0 && isAtCap) return makeNotice("これ以上使えません");
    Hammer& hammer = hammers_[index];
    // The count stays between 0 and what is owned, so a press beyond either end changes nothing.
    hammer.used = std::clamp(hammer.used + change, 0, hammer.item.qty);
    hammer.thumb->resetSelectLine();
    if (hammer.used) hammer.thumb->setSelectLine();
    hammer.count->setText(std::to_string(hammer.used));
    placeLeft(hammer.count, 2);
    // A running flash is stopped before the choice is judged anew; it starts again only while the
    // chosen hammers give experience.
    flashingCancel(button_->img);
    if (gained() > 0) {
        button_->resetEffect();
        flashing(button_->img);
    } else {
        button_->changeEffect();
    }
    preview();
}

// Draws the state that the chosen hammers would lead to. The gauge is built afresh each time,
// since both the level and its maximum may have changed. At a level without a next one it shows 1
// of 1.
void Proficiency::preview() {
    double gain = gained();
    ProficiencyStep step = proficiencyWith(needed_, cap_, page_.piece.lv, page_.piece.exp + gain);
    double needed = neededAt(step.lv);
    gaugeHolder_->clear();
    gauge_ = makeGage(gaugeHolder_, 0, 0, needed > 0 ? step.exp : 1, needed > 0 ? needed : 1,
                      {.width = 0.85 * screenWidth, .height = 15, .style = "2"});
    panelLabel_->setText("熟練Lv " + levelWords(step.lv, cap_));
    // The fields below exist only in a panel with hammers.
    if (hammers_.empty()) return;
    for (const Hammer& hammer : hammers_) {
        step.isAtCap ? hammer.more->changeEffect() : hammer.more->resetEffect();
        hammer.used ? hammer.less->resetEffect() : hammer.less->changeEffect();
    }
    gain_->setText("獲得熟練EXP：" + number_format(gain));
    change_->setText("熟練Lv" + std::to_string(page_.piece.lv) + "　→　熟練Lv" + std::to_string(step.lv));
    placeLeft(gain_, wordsLeft);
    placeLeft(change_, wordsLeft);
}

void Proficiency::askLevelUp() {
    // Both tests come before the question, so the player is not asked to confirm a request that
    // would use nothing or could raise nothing.
    if (gained() <= 0) return makeNotice("使用アイテムを選択して下さい");
    if (page_.piece.lv >= cap_) return makeNotice("最大レベルです");
    auto layer = Group::make(page_.screen.gm.front_ui);
    auto popup = makePopupWindow(layer, {.height = 120, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "確認", 0, -60);
    newText(popup, "使用したアイテムはなくなります", 0, -26, {.size = 14, .color = white});
    newText(popup, "本当によろしいですか？", 0, -5, {.size = 14, .color = Color{255, 90, 90}});
    auto ok = makeGeneralButton(popup, "image/ui/button/button_y.png", 0, 30, "OK", {.size = 14});
    Push(ok, [this, layer](PressEvent&) { levelUp(layer); });
}

void Proficiency::levelUp(const Ref<Group>& question) {
    // Lists the hammers as number*count joined by dashes, for example 26010001*3-26010002*1.
    // Hammers with a count of 0 are left out.
    std::vector<std::string> used;
    for (const Hammer& hammer : hammers_)
        if (hammer.used) used.push_back(std::to_string(hammer.item.no) + "*" + std::to_string(hammer.used));
    int id = page_.piece.id;
    page_.screen.ask("inventory.php", command("lvupeq", {{"eqid", id}, {"use", joined(used, "-")}}),
                     [=, this](const Value& reply) {
                         question->clear();
                         animate(grownIn(reply, id));
                     },
                     {.keep =
                          [](const Value& reply) {
                              // Writes the new item counts and pieces to the stored data, from
                              // which animate() and the reopened panel read. It captures nothing,
                              // so it does not depend on the panel.
                              for (const Value& item : reply["item"].items())
                                  keepCount(item["no"].whole(), item["bqty"], item["aqty"]);
                              for (const auto& [wearer, pieces] : reply["equiplv"].members())
                                  for (const auto& [piece, grown] : pieces.members())
                                      keepPiece(grown["equip"]);
                          },
                      .onRefusal =
                          [=, this](const Value& reply) {
                              // The question goes first, then the page is corrected; only after
                              // that is the panel rebuilt from the corrected numbers, with the
                              // reason shown over it.
                              question->clear();
                              page_.correct([=, this] {
                                  open(false);
                                  makeNotice(reasonOf(reply));
                              });
                          },
                      .isDeed = true});
}

// The gauge runs through each level that was gained; nothing can be touched meanwhile.
void Proficiency::animate(const Value& grown) {
    page_.hasGrown = page_.isStale = true;
    // The old state is copied before page_.piece is replaced, because the gauge starts from it and
    // the result window compares against it.
    Equip before = page_.piece;
    page_.piece = loadEquipsData(before.id);
    gaugeHolder_->clear();
    double needed = neededAt(before.lv);
    gauge_ = makeGage(gaugeHolder_, 0, 0, before.exp, needed,
                      {.width = 0.85 * screenWidth, .height = 15, .style = "2"});
    showLevel(before.lv);
    auto shield = Group::make(page_.screen.gm.front_ui);
    addShield(shield);
    // The experience handed on is counted from the start of the old level: what the piece had
    // there plus what was gained. The shield is removed only when the last level has been run
    // through.
    fillLevel(shield, before.lv, grown["aLv"].whole(before.lv), before.exp + grown["getexp"].num(0),
              [=, this] {
                  shield->remove();
                  showResult(before, grown);
              });
}

// Fills one level per call and calls itself for the next. With needs of 100 and 150, from level 1
// to 2 with 180 experience, the gauge runs to 100, the labels change to level 2, and it runs on to
// the remaining 80 of 150. It ends at the level the server gave, or earlier at a level that asks
// for nothing more; both ways call onEnd.
void Proficiency::fillLevel(const Ref<Group>& shield, int lv, int last, double exp,
                            std::function<void()> onEnd) {
    double needed = neededAt(lv);
    if (needed <= 0) return onEnd();
    gauge_->upDate(std::min(exp, needed), {.maximum = needed, .onEnd = [=, this] {
                                               if (lv >= last) return onEnd();
                                               showLevel(lv + 1);
                                               fillLevel(shield, lv + 1, last, exp - needed, onEnd);
                                           }});
}

// Keeps the label on the page's band in step with the one in the panel.
void Proficiency::showLevel(int lv) {
    panelLabel_->setText("熟練Lv " + levelWords(lv, cap_));
    bandLabel_->setText("熟練Lv:" + levelWords(lv, cap_));
}

void Proficiency::showResult(const Equip& before, const Value& grown) {
    Value after = grown["equip"];
    // The level shown is the one the server names in aLv, set on a copy so that the reply itself
    // stays as it is.
    after.set("lv", grown["aLv"]);
    makeStrengtheningResultWindow(
        page_.screen.gm.front_ui, getWord("lv") + "アップ!",
        {.before = before, .after = Equip::of(after), .zeroView = false, .equalView = false, .bgType = "lv"},
        [this, page = page_.page] {
            // The page may be gone by the time this runs; its stats and panel must not be touched
            // then.
            if (!alive(page)) return;
            page_.showStats();
            open(false);
        });
}
