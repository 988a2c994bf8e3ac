/*
 * Runs the band of six material slots on a piece's page: setting materials, improving them, and
 * promoting the piece once all slots are filled. addBand looks up which materials the piece wants
 * and asks the server for its state; fill then draws slots and buttons. The tests on a slot read
 * wanted_, state_ and the page's piece, so they hold just after those are set. Deeds store the
 * server's new piece in their keep handlers and then have the page built again, while a refused
 * deed first goes through the page's correct.
 */
#include "equip/material_slots.h"

#include "equip/growth.h"
#include "equip/growth_result.h"
#include "equip/growth_show.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/waiting_plate.h"
#include "windows/guide/guidance.h"
#include "windows/guide/weapon_lessons.h"

namespace {

constexpr int slotCount = 6;

// First what the slots are, then the one that is still empty; at last the button that they all wait for.
void teach(const Ref<Group>& empty, const Ref<Group>& promotion) {
    constexpr double y = 135;  // above the notice of what was set
    // No empty slot means that all are filled, so the lesson goes on to the button.
    if (!empty) return guideTo(promotion, "weaponMix-10", {.y = y});
    showGuide({{"weaponMix-4", {.y = y}, Spotlight{160, 326, 6.3, 2.35, "mask_r"}}},
              [=] { guideTo(empty, "weaponMix-5", {.y = y}); });
}

// The first material that can be improved brings a guide of its own.
void teachImprovement(MainScreen& screen, const std::vector<int>& materials) {
    // Fixed here, apart from the improveGrade that the server sends for a piece.
    constexpr int firstGrade = 3;
    if (std::ranges::any_of(materials,
                            [](int no) { return getITEMMASTER(no)["grade"].whole() >= firstGrade; }))
        makeLocalTutorial(screen, "materialRare3");
}

// Slot 3 gives "slot3no", the column of the wanted material in the master row.
std::string column(int slot) { return "slot" + std::to_string(slot) + "no"; }

}  // namespace

// Filled means holding the very material that is wanted; a slot with no item or a different number
// counts as empty.
bool MaterialSlots::isFilled(int slot) const {
    return page_.piece.slots[std::size_t(slot - 1)].no == wanted_[column(slot)].whole();
}

// Reads the grade of the wanted material, which is also the one in the slot once isFilled holds.
bool MaterialSlots::isImprovable(int slot) const {
    int grade = getITEMMASTER(wanted_[column(slot)].whole())["grade"].whole();
    return isFilled(slot) && grade >= state_["improveGrade"].whole();
}

// The grade is the top level: grade 3 is done at level 3. It does not ask whether the slot is
// filled, so callers test isImprovable along with it.
bool MaterialSlots::isAtTop(int slot) const {
    int grade = getITEMMASTER(wanted_[column(slot)].whole())["grade"].whole();
    return page_.piece.slots[std::size_t(slot - 1)].lv >= grade;
}

// Takes one of the tests above as a member pointer and adds up its answers, true counting as 1.
int MaterialSlots::count(bool (MaterialSlots::*holds)(int) const) const {
    int found = 0;
    for (int slot = 1; slot <= slotCount; slot++)
        found += (this->*holds)(slot);
    return found;
}

void MaterialSlots::tellGrade() const {
    makeNotice("レア" + state_["improveGrade"].text("") + "の素材から強化できます");
}

void MaterialSlots::addBand() {
    auto band = Group::make(page_.bands);
    setImage(band, "image/ui/equip/base2.png", 160, 333.5, 0.5);
    // Drops the hook left by an earlier band, which could open the improvement for a piece that
    // offers none; addButtons sets it again where it applies.
    page_.screen.tutoMaterialRare3 = nullptr;
    setImage(band, "image/ui/equip/icon_training.png", 19, 291.5, 0.45);
    leftText(band, getWord("mix"), 31, 291.5, 12);
    wanted_ = getEquipSlotMaster(page_.piece.no, page_.piece.color);
    // Without a master row for this number and color there is no further step, so the band ends
    // with a line of words and the server is not asked.
    if (wanted_.isAbsent()) {
        newText(band, "これ以上" + getWord("mix") + "できません", 160, 333,
                {.size = 12.5, .color = tone::faint});
        return;
    }
    auto waiting = newLoadingImg(band, 160, 320);
    page_.screen.ask("equipment.php", command("strengeqCheck", {{"equipid", page_.piece.id}}),
                     [=, this](const Value& state) {
                         waiting->remove();
                         // The page may have been rebuilt or closed while the server was asked,
                         // and the answer belongs to the old band.
                         if (alive(band)) fill(band, state);
                     },
                     {.onRefusal = [=, this](const Value& reply) {
                         waiting->remove();
                         if (!alive(band)) return;
                         page_.correct([reply] {
                             // Just a refusal that brings a message is put into words; others pass
                             // without a notice.
                             if (reply.has("messe")) makeNotice(refusalText(reply));
                         });
                     }});
}

void MaterialSlots::fill(const Ref<Group>& band, const Value& state) {
    // Comes first, because the slots and buttons drawn below read improveGrade from it.
    state_ = state;
    Ref<Group> empty;
    // The slots get a group of their own so that showPromotion can hide them without the buttons.
    filling_ = Group::make(band);
    for (int slot = 1; slot <= slotCount; slot++) {
        auto thumb = addSlot(filling_, slot);
        // Remembers the first empty slot, which the lesson points at.
        if (!empty && !isFilled(slot)) empty = thumb;
    }
    auto promotion = addButtons(band);
    if (isLearningToPromote()) teach(empty, promotion);
}

Ref<Group> MaterialSlots::addSlot(const Ref<Group>& band, int slot) {
    // Six slots in a row, from x 44 for the first to 44 + 46.3 * 5 = 275.5 for the last.
    double x = 44 + 46.3 * (slot - 1), y = 319;
    int material = wanted_[column(slot)].whole(), level = page_.piece.slots[std::size_t(slot - 1)].lv;
    auto thumb = makeItemThum(band, x, y, material, {.evo = level});
    thumb->xScale = thumb->yScale = 0.8;
    if (level > 0)
        newText(band, "＋" + std::to_string(level), x - 12, y - 14,
                {.size = 13, .color = white, .outline = Color{40, 130, 40}});
    if (!isFilled(slot)) {
        thumb->changeEffect();
        auto plus = setImage(band, "image/ui/hero/equip/plus_yellow.png", x, y - 2, 0.5);
        plus->alpha = 0.8;
        // The plus on an empty slot turns green if loadItemData finds the wanted material, so it
        // could be set right away.
        if (loadItemData(material)) plus->fill = {120, 255, 120};
    } else if (isImprovable(slot) && !isAtTop(slot)) {
        setImage(band, "image/ui/hero/equip/plus_green.png", x + 13, y + 12, 0.36)->alpha = 0.8;
    }
    Push(thumb, [this, slot](PressEvent&) { pressSlot(slot); });
    return thumb;
}

// An empty slot opens the window for setting, a filled one of too low a grade tells the limit, and
// the rest go to the improvement.
void MaterialSlots::pressSlot(int slot) {
    deleteNoticeWindow();
    int material = wanted_[column(slot)].whole();
    if (!isFilled(slot))
        return setting_.open(
            {.equip = page_.piece.id, .slot = slot, .material = material, .stats = state_["statusList"]},
            [this, page = page_.page, material](bool hasChanged) {
                // Noted before the test for the page, so that the growth is not lost when the page
                // has gone meanwhile.
                page_.hasGrown |= hasChanged;
                if (!alive(page)) return;
                page_.build();
                if (hasChanged) teachImprovement(page_.screen, {material});
            });
    if (!isImprovable(slot)) return tellGrade();
    improve(slot);
}

void MaterialSlots::improve(int slot) {
    // page is a copy of the group shown now; page_.page may be another by the time the window
    // closes.
    improvement_.open(page_.piece.id, slot, state_, [this, page = page_.page](bool hasChanged) {
        if (!hasChanged) return;
        page_.hasGrown = true;
        if (alive(page)) page_.build();
    });
}

Ref<Group> MaterialSlots::addButtons(const Ref<Group>& band) {
    int filled = count(&MaterialSlots::isFilled);
    auto improveButton =
        makeGeneralButton(band, "image/ui/button/button_b.png", 70, 360, "素材強化", {.size = 14});
    bool canImprove = count(&MaterialSlots::isImprovable) > 0;
    // Lets the guide open the improvement; slot 0 leaves the choice to the player.
    if (canImprove)
        page_.screen.tutoMaterialRare3 = [this] { improve(0); };
    else
        improveButton->changeEffect();
    // With nothing set the button does not answer. With materials set but none of a sufficient
    // grade it tells which grade is needed.
    if (filled) Push(improveButton, [=, this](PressEvent&) { canImprove ? improve(0) : tellGrade(); });

    if (tutorialEndCheck()) {
        auto all =
            makeGeneralButton(band, "image/ui/button/button_y.png", 160, 360, "一括セット", {.size = 13});
        // With all six filled there is nothing left to set, so the button gets no handler.
        if (filled == slotCount)
            all->changeEffect();
        else
            Push(all, [this](PressEvent&) { askSetAll(); });
    }
    auto promotion =
        makeGeneralButton(band, "image/ui/button/button_b.png", 250, 360, getWord("mix"), {.size = 14});
    // Promotion takes all six materials; until then the button has no handler.
    if (filled < slotCount)
        promotion->changeEffect();
    else
        Push(promotion, [this](PressEvent&) { askPromotion(); });
    return promotion;
}

void MaterialSlots::askSetAll() {
    showAlert("セット出来るスロットに\n素材をセットしますか？", {"はい", "いいえ"},
              [this, page = page_.page](int selected) {
                  // Answer 0 is the first button, the yes. The page may have closed while the
                  // question stood.
                  if (selected == 0 && alive(page)) setAll();
              });
}

void MaterialSlots::setAll() {
    page_.screen.ask("equipment.php", command("seteqall", {{"eqid", page_.piece.id}}),
                     [this](const Value& reply) {
                         // An empty list means that no slot could be set, so there is nothing to
                         // rebuild.
                         if (reply["item"].empty()) return makeNotice("セット出来る素材がありません");
                         page_.screen.gm.sound->play("sound/ui/equip_matset.wav");
                         page_.hasGrown = true;
                         page_.build();
                         makeNotice("セット出来るスロットに\n素材をセットしました");
                         std::vector<int> materials;
                         for (const Value& item : reply["item"].items())
                             materials.push_back(item["no"].whole());
                         teachImprovement(page_.screen, materials);
                     },
                     {.keep =
                          [](const Value& reply) {
                              // The server tells the count before and after for each item it used,
                              // so the store takes over its numbers instead of subtracting here.
                              for (const Value& item : reply["item"].items())
                                  keepCount(item["no"].whole(), item["beforeqty"], item["afterqty"]);
                              keepPiece(reply["equip"]);
                          },
                      .onRefusal = [this](const Value& reply) { showTruth(refusalText(reply)); },
                      .isDeed = true});
}

// The notice comes after the correction and the rebuild, so that the slots already show the true
// state when the reason is read.
void MaterialSlots::showTruth(const std::string& reason) {
    page_.correct([=, this] {
        page_.build();
        makeNotice(reason);
    });
}

void MaterialSlots::askPromotion() {
    int unfinished = 0;
    // Counts filled slots whose material could still rise: of grades 3, 3 and 4 at levels 3, 1 and
    // 4 just the second counts. One is enough for the warning, which is left out until the
    // tutorial is over.
    for (int slot = 1; slot <= slotCount; slot++)
        unfinished += isImprovable(slot) && !isAtTop(slot);
    if (!unfinished || !tutorialEndCheck()) return promote();
    std::string word = getWord("mix");
    showAlert(
        "強化可能な素材がありますが、\nこのまま" + word + "しますか？\n※" + word + "後は素材強化は出来ません",
        {"はい", "いいえ"}, [this, page = page_.page](int selected) {
            if (selected == 0 && alive(page)) promote();
        });
}

void MaterialSlots::promote() {
    page_.screen.ask("equipment.php", command("promoeq", {{"eqid", page_.piece.id}}),
                     [this](const Value& reply) {
                         deleteNoticeWindow();
                         showPromotion(reply["equip"]);
                     },
                     {.keep = [](const Value& reply) { keepPiece(reply["equip"]); },
                      .onRefusal =
                          [this](const Value& reply) {
                              std::string info = reply["info"].text("");
                              // "NG" comes as a result and not as an info code, so it is tested
                              // apart. Among the codes the last entry is keyed by info itself and
                              // catches those without words of their own.
                              showTruth(reply["result"].text("") == "NG"
                                            ? "スロットに空きがあります"
                                            : refusalText(reply, {{"", "通信エラー"},
                                                                  {"equipCheck", "素材が揃っていません"},
                                                                  {info, "通信エラー\nエラーコード[M101]"}}));
                          },
                      .isDeed = true});
}

void MaterialSlots::showPromotion(const Value& row) {
    page_.hasGrown = true;
    // Asked once before the guide is removed, because the handler at the very end still needs the
    // answer.
    bool isLesson = isLearningToPromote();
    if (isLesson) deleteTutoInfo();
    // Runs when the film is over. It holds copies of the old piece and the page, since both may
    // have been replaced by then.
    auto tell = [=, this, before = page_.piece, page = page_.page] {
        Value after = row;
        // The piece after promotion is shown one color above the one before, whatever the row
        // says.
        after.set("color", before.color + 1);
        makeStrengtheningResultWindow(page_.screen.gm.front_ui, getWord("mix") + "完了",
                                      {.before = before, .after = Equip::of(after), .bgType = "mix"},
                                      [this, page, isLesson] {
                                          if (isLesson) endPromotionLesson();
                                          if (alive(page)) page_.build();
                                      });
    };
    filling_->visible = false;  // the film takes it along
    playPromotion(page_.screen.gm.front_ui, page_.piece, tell);
}
