/*
 * Builds the row of one hero in a list and keeps its small state, which is the weapon panel in
 * view and the frame of selection. makeFriendListItem first fills the gaps in the record, then
 * lays out plate, face, bars and words, and leaves the weapon side to addWeapon. All places count
 * from the row's middle and take their size from the plate, so the plate has to be there before
 * the rest.
 */
#include "windows/friend_row.h"

#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/words.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"

namespace {

// The bars run from -82 to 78, a little left of the middle, which leaves the right end to the
// weapon's picture.
constexpr double barWidth = 160, barHeight = 15, barLeft = -82;

// Writes into the caller's record, so a second row from the same record finds the weapon and needs
// no lookup. Hero "10002" with equip3no "7" gets the avatar "10002-7". When equip1id leads to no
// item, `weapon` stays absent and the row says that nothing is worn.
void complete(Value& record) {
    if (!record.has("power")) record.set("power", 0);
    if (!record.has("avatar")) {
        std::string look = record["no"].text("");
        if (record.has("equip3no")) look += "-" + record["equip3no"].text("");
        record.set("avatar", look);
    }
    if (record.has("weapon") || !record.has("equip1id")) return;
    Equip weapon = loadEquipsData(record["equip1id"].whole());
    if (!weapon.no) return;
    record.set("weapon", Value::object({{"no", weapon.no},
                                        {"star", weapon.star},
                                        {"lv", weapon.lv},
                                        {"color", weapon.color},
                                        {"atk", weapon.stat("atk")},
                                        {"matk", weapon.stat("matk")}}));
}

void addText(const Ref<Group>& parent, const std::string& words, double left, double y, double size,
             double most) {
    // Fitted before it is placed, as the shrinking changes the width by which the left edge is
    // found.
    auto text = newText(parent, words, 0, y, {.size = size, .color = white});
    fitWords(text, most);
    placeLeft(text, left);
}

}  // namespace

// The server's own words come first; `info` only chooses between the two texts that stand in for
// them.
std::string notFollowedText(const Value& reply) {
    return reply["messe"].text(reply["info"].text("") == "followmax" ? "フォロー数が上限に達しています。"
                                                                     : "フォロー出来ませんでした。");
}

Ref<FriendRow> makeFriendListItem(const Ref<Group>& parent, double x, double y, Value& record,
                                  double height) {
    complete(record);
    auto row = std::make_shared<FriendRow>();
    parent->insert(row);
    row->x = x;
    row->y = y;
    row->plate_ = setImage(row, "image/ui/base/base.png", 0, 0, 0.5);
    // Only the height follows the caller, the width stays that of the picture at half size.
    row->plate_->yScale = height / row->plate_->height();

    // With a height of 70 the face is 59.5 wide and the bars lie at -21 and 21.
    double edge = row->getWidth() / 2, face = 0.85 * height, barY = height / 2 - 14;
    auto thumb = makeHeroThum(row, -edge + 5 + face / 2, 0, record["avatar"], HeroThumbStyle::none());
    scaleToWidth(thumb, face);
    if (std::string login = record["login"].text(""); !login.empty()) {
        auto text = newText(row, login, thumb->x, height / 2 - 9,
                            {.size = 9, .color = Color{150, 255, 130}, .outline = Color{20, 60, 20}});
        fitWords(text, face);
    }
    // Name and total power form one block, the weapon has a bar of its own.
    Rectangle::make(row, barLeft, -barY, barWidth, barY + 11, tone::total, 4);
    Rectangle::make(row, barLeft, -barY - barHeight / 2, barWidth, barHeight, tone::who, 4);
    Rectangle::make(row, barLeft, barY - barHeight / 2, barWidth, barHeight, tone::what, 4);

    bool isOwn = record["mid"].text("") == std::to_string(game.AID);
    std::string name = record["name"].text(getHEROMASTER(record["no"].whole())["name"].text(""));
    // One's own hero shows no level, so his name may take 150 of the bar's 160; otherwise 95
    // leaves room for it at the right end.
    addText(row, name, barLeft + 5, -barY, 11, isOwn ? 150 : 95);
    if (!isOwn) {
        auto level = newText(row, "Lv:" + record["lv"].text(""), 0, -barY, {.size = 11, .color = white});
        placeRight(level, barLeft + barWidth - 5);
    }
    leftLabel(row, getWord("power") + "：" + record["power"].text(""), barLeft + 5, -1, 14, tone::power, 120);
    row->addWeapon(record["weapon"], height);

    int tie = record["follow"].whole();
    if (tie >= 1 && tie <= 3) {
        auto tag = setImage(row, "image/ui/friend/tag" + std::to_string(tie) + ".png", 0, 0, 0.5);
        placeLeft(tag, -edge - 2);
        placeTop(tag, -height / 2 - 3);
    }
    return row;
}

// Needs `plate_` for its measures, and a row already held by a shared pointer for
// shared_from_this().
void FriendRow::addWeapon(const Value& weapon, double height) {
    double size = height - 11, x = getWidth() / 2 - 5 - size / 2, y = height / 2 - 14;
    constexpr double left = barLeft + 6;
    int no = weapon["no"].whole();
    auto self = std::static_pointer_cast<Group>(shared_from_this());
    auto thumb = makeItemThum(self, x, 0, no, {.lv = weapon["lv"].whole(), .evo = weapon["star"].whole()});
    thumb->fit(size);
    // Leaves `panels_` empty, by which changeWeaponStatus() knows that there is nothing to turn.
    if (!no) return addText(self, "装備していません", left, y, 10, 120);

    Value master = getITEMMASTER(no);
    auto kind = setImage(self, "image/ui/friend/ico/s_" + master["type"].text("") + ".png",
                         barLeft + barWidth - 16, -1);
    scaleToWidth(kind, 26);
    for (int i = 0; i < 3; i++)
        panels_.push_back(Group::make(self));
    // `color` counts from 1, the name shows the steps above that: 1 adds nothing, 3 gives "+2".
    int step = weapon["color"].whole(1) - 1;
    addText(panels_[0], master["name"].text("") + (step > 0 ? "+" + std::to_string(step) : ""), left, y, 11,
            120);
    addText(panels_[1], "物攻:" + weapon["atk"].text("0"), left, y, 10, 74);
    addText(panels_[1], "魔攻:" + weapon["matk"].text("0"), left + 76, y, 10, 74);
    std::string skill = loadSkillMaster(no)["skill1name"].text("");
    addText(panels_[2], skill.empty() ? getWord("skill") + "はありません" : skill, left, y, 11, 120);
    panels_[1]->visible = panels_[2]->visible = false;
}

void FriendRow::changeWeaponStatus() {
    if (panels_.empty()) return;
    panels_[panel_]->visible = false;
    // Goes round 0, 1, 2, 0; exactly one panel is visible before and after.
    panel_ = (panel_ + 1) % panels_.size();
    panels_[panel_]->visible = true;
}

bool FriendRow::setSelectLine() {
    if (alive(selection_)) {
        del(selection_);
        return true;
    }
    double width = getWidth() - 4, height = getHeight() - 4;
    // Drawn 2 points inside the plate on each side, with a clear fill so that the row stays
    // readable.
    selection_ = Rectangle::make(std::static_pointer_cast<Group>(shared_from_this()), -width / 2, -height / 2,
                                 width, height, {0, 0, 0, 0}, 5);
    selection_->stroke = {120, 255, 90};
    selection_->strokeWidth = 2;
    repeatMotionB(selection_, 800, {.alpha = 0.2});
    return false;
}

double FriendRow::getWidth() const { return plate_->shownWidth(); }
double FriendRow::getHeight() const { return plate_->shownHeight(); }
