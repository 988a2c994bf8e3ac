/*
 * Draws one slot of a hero: name, type, picture, level and stats of the worn piece, with a button
 * to change it and one to improve it. The slot decides the icon and the stats, the hero's entry
 * for it which piece is loaded. An empty slot runs through the same code on fallback texts and
 * loses only what needs a piece. Presses go out through the hearers; the panel itself changes
 * nothing.
 */
#include "hero/worn_panel.h"

#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/small_files.h"
#include "ui/gauge.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/push.h"

namespace {

struct SlotLook {
    std::string icon;
    std::vector<const char*> stats;
};

// The slot's value is the index, so the array must follow the order of EquipSlot. Being static, it
// outlives the returned reference.
const SlotLook& lookOf(EquipSlot slot) {
    static const std::array<SlotLook, 4> equipSlots = {
        {{"weapon", {"atk", "matk"}}, {"armor", {"def", "mr"}}, {"helmet", {"def", "mr"}}, {"amulet", {}}}};
    return equipSlots[std::size_t(slot)];
}

// How far the piece is on its way to the next level; full when there is none.
void addProficiency(const Ref<Group>& panel, const Equip& piece) {
    leftText(panel, "EXP", 25, -22, 7.5, tone::faint);
    auto levels = csv_to_keyedArray("herolv");
    auto level = levels.find(piece.lv);
    double needed = level == levels.end() ? 0 : level->second["exp"].num(0);
    // A level without a row, or one that needs nothing, is drawn as 1 of 1; otherwise 30 of 120
    // fills a quarter.
    bool isFull = needed <= 0;
    makeGage(panel, 48, -13, isFull ? 1 : piece.exp, isFull ? 1 : needed, {.width = 45, .height = 9});
}

}  // namespace

WornPanelButtons addWornPanel(const Ref<Group>& page, const Hero& hero, EquipSlot slot, double x, double y,
                              WornPanelHearers hearers) {
    const SlotLook& look = lookOf(slot);
    const Hero::Worn& worn = hero.at(slot);
    Equip piece = loadEquipsData(worn.id);
    // A number of 0 stands for an empty slot. The empty master then yields the fallback name and
    // the "other" type icon.
    Value master = worn.no ? getITEMMASTER(worn.no) : Value();

    auto panel = Group::make(page, x, y);
    setImage(panel, "image/ui/hero/equip_base.png", 0, 0, 0.5);
    leftLabel(panel, promotedName(master["name"].text("装備なし"), piece.color), -70, -35, 11, white, 100);
    scaleToWidth(setImage(panel, "image/ui/hero/ico/s_" + master["type"].text("other") + ".png", 65, -34),
                 15);
    auto sign = setImage(panel, "image/ui/hero/ico/ico_" + look.icon + ".png", 0, 27, 0.34);
    sign->alpha = worn.no ? 0.35 : 0.8;

    auto change = setImage(panel, "image/ui/hero/bt_change.png", -48, 27, 0.5);
    // The piece itself stands above the button.
    pushAround(change, {-74, -24, -22, 42}, [onChange = hearers.onChange](PressEvent&) { onChange(); });
    auto grow = setImage(panel, "image/ui/hero/bt_pow.png", 48, 27, 0.5);
    // Otherwise the button gets no handler at all, only the changed look.
    if (piece.no && master.has("type"))  // the tables know what it is
        pushAround(grow, {22, 12, 74, 42},
                   [onGrow = hearers.onGrow, id = piece.id](PressEvent&) { onGrow(id); });
    else
        changeEffect(grow);

    auto thumb = makeItemThum(panel, -53, -6, worn.no, {.evo = piece.star});
    thumb->fit(32);
    if (piece.no) leftText(panel, "熟練Lv：" + std::to_string(piece.lv), -31, -14, 9.5, tone::ink, 52);
    // An amulet shows its level but no gauge.
    if (piece.no && slot != EquipSlot::amulet) addProficiency(panel, piece);
    double left = -31;
    // Stats stand 54 apart, at -31 and 23; an amulet has none and the loop does nothing.
    for (const char* key : look.stats) {
        leftText(panel, getStatusName(key)->miniName + ":" + numberText(piece.stat(key)), left, 2, 10,
                 tone::ink, 50);
        left += 54;
    }
    return {change, grow};
}
