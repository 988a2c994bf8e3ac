/*
 * Shows what a gacha features: a dressed figure stands above a divider, and below it one panel per
 * piece, all in the same place, take turns. addPickup builds the section from top to bottom and
 * hands the finished panels to showInTurn, which from then on keeps itself going with a timer. A
 * panel takes name and stats from its item's master row, and the skill from the skill master under
 * the same number.
 */
#include "shop/gacha/pickup_panel.h"

#include "engine/tween.h"
#include "server/equip_type.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/particles.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "windows/posing_figure.h"

namespace {

constexpr int unsetHero = 10000;
const std::vector<int> sample = {10004, 30401, 1030303, 2030204};

constexpr double feetY = -45, dividerY = -25, panelY = 20;  // from the middle of the section
constexpr double edge = -132, thumbX = -20, skillX = 16;

struct Stat {
    const char *name, *key;
    Color color;
    Outline outline;
};

// The name may take 52 points from the left edge at -132, so it ends by -80; the figure ends at
// -47, beside the thumb. Fitting comes before placing, which needs the final width.
void addStat(const Ref<Group>& panel, const Stat& stat, double value, double y) {
    auto name = newText(panel, stat.name, 0, y, {.size = 9, .color = stat.color, .outline = stat.outline});
    fitWords(name, 52);
    placeLeft(name, edge);
    auto figure = newText(panel, "+" + numberText(value), 0, y,
                          {.size = 12, .color = stat.color, .outline = stat.outline});
    placeRight(figure, thumbX - 27);
    auto tag =
        newText(panel, "Lv 1", edge + 12, y - 10, {.size = 8, .color = Color{90, 230, 90}, .outline = black});
    tag->rotation = -15;
}

void addStats(const Ref<Group>& panel, const Value& item) {
    constexpr Color red = {220, 30, 30}, blue = {40, 80, 230};
    bool isWeapon = checkEquipTypeName(item["type"].whole(), EquipWord::slot) == "weapon";
    Stat plain = {"防御力", "def", red, Outline::Kind::white},
         magic = {"魔法防御力", "mr", blue, Outline::Kind::white};
    if (isWeapon) {
        plain = {"攻撃力", "atk", white, red};
        magic = {"魔法攻撃力", "matk", white, blue};
    }
    // The key chosen above also picks the column of the master row, so label and figure cannot
    // drift apart.
    addStat(panel, plain, item[plain.key].num(0), -12);
    addStat(panel, magic, item[magic.key].num(0), 18);
}

void addSkill(const Ref<Group>& panel, int no) {
    newLabel(panel, "技", skillX + 8, -22, 14);
    Value skills = loadSkillMaster(no);
    // The highest slot with a type wins: with skills in slots 1 and 2, slot 3 is passed over, slot
    // 2 is shown and slot 1 is not looked at.
    for (int slot = 3; slot >= 1; slot--) {
        auto field = [&](const char* what) { return skills["skill" + std::to_string(slot) + what].text(""); };
        if (field("type").empty()) continue;
        auto icon = setImage(panel, "image/document/skill_thum/" + field("thum") + ".png", skillX + 8, 4);
        // Brings a picture of any height to 30 points: one of 120 gets a scale of 0.25.
        icon->xScale = icon->yScale = 30 / icon->height();
        leftText(panel, field("name"), skillX + 26, -10, 8, white, 88);
        auto words = newText(panel, field("dis"), 0, 0, {.size = 8, .color = white, .width = 88});
        placeLeft(words, skillX + 26);
        placeTop(words, -3);
        return;
    }
    leftText(panel, "技はありません", skillX + 4, 0, 8, {200, 200, 200});
}

Ref<Group> makePanel(const Ref<Group>& section, int no) {
    auto panel = Group::make(section, 0, panelY);
    Value item = getITEMMASTER(no);
    auto thumb = makeItemThum(panel, thumbX, 0, no);
    Push(thumb, [](PressEvent&) {});
    fitWords(newText(panel, item["name"].text(""), thumbX, 33, {.size = 10, .color = white}), 90);
    addStats(panel, item);
    addSkill(panel, no);
    return panel;
}

// One shows while the others fade, for as long as the window is open.
void showInTurn(const std::vector<Ref<Group>>& panels, std::size_t shown) {
    // The list must not be empty, as both panels[0] and the remainder below need a panel. A fade
    // takes 1 s and the next begins after 4.5 s, which leaves about 3.5 s in full view. Of three
    // panels, number 2 is followed by (2 + 1) % 3 = 0.
    for (std::size_t i = 0; i < panels.size(); i++)
        tweenTo(panels[i], {.time = 1000, .alpha = i == shown ? 1.0 : 0.0});
    after(4500, panels[0], [=] { showInTurn(panels, (shown + 1) % panels.size()); });
}

void addHero(const Ref<Group>& section, const std::vector<int>& pickup) {
    auto glow = Emitter::make(section, loadParticles("data/particle/gacha_pickup/"), 0, -90);
    glow->xScale = glow->yScale = 0.6;
    glow->alpha = 0.7;
    repeatMotionB(glow, 3000, {.alpha = 0.4});
    setImage(section, "image/ui/crusade/icon_shadow.png", 0, feetY, 0.35)->alpha = 0.5;
    auto hero =
        newChara(section, std::to_string(pickup[0]), "idle", dressedIn(pickup[1], pickup[2], pickup[3]));
    hero->y = feetY;
    hero->xScale = hero->yScale = 1.2;
}

void addDivider(const Ref<Group>& section, double y) {
    auto line = setImage(section, "image/ui/line/line.png", 0, y);
    line->xScale = 0.6;
    line->yScale = 0.5;
}

}  // namespace

void addPickup(const Ref<Group>& layer, std::vector<int> pickup) {
    auto section = Group::make(layer, 0, 182);
    // The hero alone decides: with 10000 in front, the pieces are replaced too, whatever they
    // hold.
    if (pickup[0] == unsetHero) {
        pickup = sample;
        leftLabel(section, "※未設定につきピックアップ内容は仮です", edge, -160, 8, {170, 170, 170});
    }
    addHero(section, pickup);
    addDivider(section, dividerY);
    std::vector<Ref<Group>> panels;
    // A piece numbered 0 or less gets no panel. The list needs four entries all the same, since
    // addHero reads them without a check.
    for (std::size_t i = 1; i <= 3; i++)
        if (pickup[i] > 0) panels.push_back(makePanel(section, pickup[i]));
    // Hidden at once, or the panels would lie over one another during the first fade.
    for (std::size_t i = 1; i < panels.size(); i++)
        panels[i]->alpha = 0;
    if (!panels.empty()) showInTurn(panels, 0);
    addDivider(section, 68);
}
