/*
 * Builds one card for the list of heroes and names the panel that follows another. The strength
 * panel is a complete friend row made from the hero's stored row. The other three share a base
 * picture and his face, and differ in what is drawn to the right of it.
 */
#include "hero/hero_card.h"

#include "hero/hero_nature.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "windows/friend_row.h"

namespace {

constexpr double left = -81, right = 144;  // of the panels

void addHeading(const Ref<Group>& card, const std::string& words) {
    leftText(card, words, left, -24, 11);
    Rectangle::make(card, left, -16.5, right - left, 1, tone::what);
}

void addUsable(const Ref<Group>& card, const Value& master) {
    addHeading(card, "使用可能装備");
    constexpr double pitch = 25, size = 22;
    // Each sign is centred in its own 25 units: type 1 stands at -68.5 and type 9 at 131.5, just
    // inside the right edge.
    for (int type = 1; type <= 9; type++)
        addTypeSign(card, type, master, left + pitch * (type - 0.5), -3, size);
    // These types don't follow one another without gaps, so the place is counted apart from the
    // type. The first stands right under weapon type 1.
    double x = left + pitch / 2;
    for (int type : {101, 102, 103, 201, 202, 203}) {
        addTypeSign(card, type, master, x, 20, size);
        x += pitch;
    }
}

void addWorn(const Ref<Group>& card, const Hero& hero) {
    addHeading(card, "装備中");
    double x = left + 26;
    for (const Hero::Worn& worn : hero.worn) {
        Equip piece = loadEquipsData(worn.id);
        makeItemThum(card, x, 8, piece.no, {.attackType = "none", .lv = piece.lv, .evo = piece.star})
            ->fit(40);
        std::string sign = "image/ui/hero/ico/s_" + getITEMMASTER(piece.no)["type"].text("") + ".png";
        // An empty slot keeps its thumb and its 57 units of width, but gets no sign.
        if (piece.no && pictureExists(sign)) scaleToWidth(setImage(card, sign, x - 20, -8), 15);
        x += 57;
    }
}

void addNature(const Ref<Group>& card, const Value& master) {
    addHeading(card, "基礎ステータス");
    // The first four stats fill the left column and later ones the right: index 5 stands in the
    // right column at -9 + 10.7 = 1.7.
    constexpr std::size_t perColumn = 4;
    for (std::size_t i = 0; i < baseStatusList.size(); i++)
        addBaseStat(card, baseStatusList[i], master, i < perColumn ? left : left + 115,
                    -9 + 10.7 * double(i % perColumn), 80);
}

}  // namespace

// Goes round: after nature, value 3, comes strength, value 0. A new panel would need a higher
// divisor.
CardPanel nextPanel(CardPanel panel) { return CardPanel((int(panel) + 1) % 4); }

Ref<Group> makeHeroCard(const Ref<Group>& parent, const Hero& hero, CardPanel panel) {
    if (panel == CardPanel::strength) {
        Value row = localRow("heroes", {{"no = ?", {hero.no}}});
        return makeFriendListItem(parent, 0, 0, row, cardHeight);
    }
    auto card = Group::make(parent);
    auto base = setImage(card, "image/ui/base/base.png", 0, 0, 0.5);
    base->yScale = cardHeight / base->height();
    auto face = makeHeroThum(card, -115, -1, hero.face(), HeroThumbStyle::none());
    scaleToWidth(face, 59.5);

    Value master = getHEROMASTER(hero.no);
    if (panel == CardPanel::usable) addUsable(card, master);
    if (panel == CardPanel::worn) addWorn(card, hero);
    if (panel == CardPanel::nature) addNature(card, master);
    return card;
}
