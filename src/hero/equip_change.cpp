/*
 * Lists the pieces that fit one slot of a hero, lets the player try one and then puts it on. open
 * draws the page and fill builds the list, again after sorting, a sale or the end of the lesson.
 * chosen_ ties the steps together: choose sets it, the cells read it for their marks, showChoice
 * shapes the button after it and save sends it. The hearers learn of a trial choice, of a change
 * that leaves the list open, and of the closing.
 */
#include "hero/equip_change.h"

#include "engine/tween.h"
#include "hero/equipping.h"
#include "hero/hero_nature.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "ui/waiting_plate.h"
#include "windows/guide/guidance.h"
#include "windows/guide/weapon_lessons.h"
#include "windows/things/item_info.h"
#include "windows/things/owned.h"

namespace {

constexpr Color cannot{255, 150, 180};

// The way to wear nothing comes first.
std::vector<Equip> piecesFor(EquipSlot slot, const ListSettings& settings) {
    // The slot's value is the index, so the entries must keep the order of EquipSlot, and a
    // further slot would need its own range here.
    static constexpr std::array<const char*, 4> numbers = {"no < 1000000", "no > 1010000 AND no < 2010000",
                                                           "no > 2010000 AND no < 3010000",
                                                           "no > 3010000 AND no < 4010000"};
    std::vector<Owned> things;
    for (const Equip& piece : loadEquipsData({{numbers[std::size_t(slot)]}}))
        things.push_back(Owned::of(piece));
    // Applied before the entry for wearing nothing is added, so that sorting and filtering can't
    // move or drop it.
    settings.apply(things);
    std::vector<Equip> pieces;
    // A weapon can't be taken off here, only exchanged, so the list for that slot may be empty.
    if (slot != EquipSlot::weapon) pieces.emplace_back().id = takeOff;
    for (const Owned& thing : things)
        pieces.push_back(thing.piece);
    return pieces;
}

bool allows(const Value& list, const std::string& who) {
    // An empty list means no limit. Names are compared with their brackets, so that 12 is not
    // found in "[112]".
    std::string names = list.text("");
    return names.empty() || names.find("[" + who + "]") != std::string::npos;
}

// Why the piece is not for him; "" when it is.
std::string restriction(const Value& hero, const Value& item) {
    if (!allows(item["onlySex"], hero["gender"].text(""))) return "このキャラクターには装備できません";
    if (!allows(item["onlyEquip"], hero["no"].text(""))) return "装備できない限定装備です";
    return "";
}

bool isUsable(const Value& hero, const Equip& piece, const Value& item) {
    constexpr int firstAmulet = 3000000;
    // From 3000000 on the type doesn't matter; below that, the hero's master row must name it.
    return piece.no >= firstAmulet || canUse(hero, item["type"].whole());
}

void addWord(const Ref<Group>& cell, const std::string& word, double y, double size, Color color, double most,
             Outline outline = Outline::Kind::dark) {
    fitWidth(newText(cell, word, 0, y, {.size = size, .color = color, .outline = outline}), most);
}

}  // namespace

Equip inHandsOf(const Value& heroMaster, Equip piece) {
    // A piece without a number, or of a type that isn't his special one, comes back with its stats
    // as they were.
    if (!piece.no || getITEMMASTER(piece.no)["type"].whole() != heroMaster["spWeapon"].whole()) return piece;
    // Both attacks grow by a tenth and are rounded down: 105 becomes 115, not 115.5.
    for (const char* key : {"atk", "matk"})
        piece.stats.set(key, std::floor(11 * piece.stat(key) / 10));
    return piece;
}

void EquipChange::open(const Ref<Group>& page, const Hero& hero, EquipSlot slot) {
    hero_ = hero;
    master_ = getHEROMASTER(hero.no);
    slot_ = slot;
    // Must be 0 before fill runs: fill calls teach, which then points at a row of the list and not
    // at the button, made only further down.
    chosen_ = 0;
    all_ = Group::make(page);
    fill();
    setBackButton(all_, [this](PressEvent&) { close(); });
    button_ = makeGeneralButton(all_, "image/ui/button/button_y.png", screenWidth / 2, 403, "装備する",
                                {.size = 14});
    button_->xScale = button_->yScale = 0.7;
    button_->changeEffect();
    Push(button_, [this](PressEvent&) { save(); });
    auto sort = makeGeneralButton(all_, "image/ui/button/button_b.png", 284, 403, "並べ替え");
    Push(sort, [this](PressEvent&) { settings_->edit(screen_.gm.front_ui, [this] { fill(); }); });
}

void EquipChange::fill() {
    // Only the list is replaced. The buttons hang on all_ and stay where they are.
    del(content_);
    content_ = Group::make(all_);
    settings_.emplace("equipChange");
    auto pieces = piecesFor(slot_, *settings_);
    // The highest id counts as the newest. The entry for wearing nothing has -1 and so loses to
    // every positive id; an empty list gives 0.
    newest_ = std::size_t(std::ranges::max_element(pieces, {}, &Equip::id) - pieces.begin());
    // Taken before the call below, whose capture moves the vector away; the order in which
    // arguments are evaluated is not fixed.
    std::size_t count = pieces.size();
    list_ = settings_->makeList(content_, 184, 200, count,
                                [this, pieces = std::move(pieces)](const Ref<Group>& cell, std::size_t i) {
                                    addCell(cell, pieces[i]);
                                });
    teach();
}

// The weapon that was just drawn, and then the button that puts it on.
void EquipChange::teach() const {
    if (!isLearningToEquip()) return;
    if (chosen_)
        guideTo(button_, "weaponSet-4", {.y = 190});
    else
        guideTo(list_->row(newest_), "weaponSet-3", {.x = 250});
}

void EquipChange::addCell(const Ref<Group>& cell, const Equip& piece) {
    double thumbWidth = settings_->thumbWidth();
    if (piece.id == takeOff) {
        auto picture = setImage(cell, "image/ui/general/thum_remove.png");
        scaleToWidth(picture, thumbWidth);
        if (chosen_ == takeOff) {
            auto line = Rectangle::make(cell, -thumbWidth / 2, -thumbWidth / 2, thumbWidth, thumbWidth,
                                        {0, 0, 0, 0}, 4);
            line->stroke = {0, 255, 0};
            line->strokeWidth = 2;
        }
    } else {
        addMarks(cell, piece, getITEMMASTER(piece.no));
    }
    // The look belongs to a piece with a number. The entry for wearing nothing has no details, so
    // it gets an empty action.
    PressAction look = [this, piece](PressEvent&) { lookAt(piece); };
    Push(
        cell, [this, piece](PressEvent&) { choose(piece); }, piece.no ? look : PressAction());
}

void EquipChange::lookAt(const Equip& piece) {
    // After a sale the chosen piece may be gone. The choice is dropped, whoever listens goes back
    // to what the hero wears, and the list is read again before the button follows.
    makeItemInfoWindow(screen_, Group::make(screen_.gm.front_ui), Owned::of(piece), {.onSold = [this] {
                           chosen_ = 0;
                           hearers_.onChoice(nullptr);
                           fill();
                           showChoice();
                       }});
}

void EquipChange::addMarks(const Ref<Group>& cell, const Equip& piece, const Value& item) {
    auto thumb = addListedThumb(cell, Owned::of(piece), *settings_);
    double thumbWidth = settings_->thumbWidth();
    bool isForHim = isUsable(master_, piece, item) && restriction(master_, item).empty();
    // The effect falls on pieces that somebody wears, the hero himself included, and on those he
    // can't use. They can still be tapped: choose refuses the unusable ones with a reason, while a
    // worn one may be chosen.
    if (piece.heroNo || !isForHim) thumb->changeEffect();
    if (item["type"].whole() == master_["spWeapon"].whole()) fillspWeapon(thumb->frame);
    if (chosen_ == piece.id) thumb->setSelectLine();
    if (!item["onlyEquip"].text("").empty())
        addWord(cell, "キャラ限定", 6 - thumbWidth / 2, 8, white, thumbWidth, Color{214, 60, 120});
    if (std::string sex = item["onlySex"].text(""); !sex.empty()) {
        bool isForMen = sex.find("[m]") != std::string::npos;
        addWord(cell, isForMen ? "男性専用" : "女性専用", -12, 9, white, thumbWidth,
                isForMen ? Color{40, 90, 220} : Color{230, 120, 20});
    }
    if (piece.heroNo == hero_.no) addWord(cell, "装備中", -6, 13, white, thumbWidth);  // above his face
    if (!isForHim) addWord(cell, "装備不可", 0, 13, cannot, thumbWidth);
}

void EquipChange::choose(const Equip& piece) {
    // Wearing nothing needs no check. For a real piece the limits by sex and by hero come first,
    // as their notices say more than the one about the type.
    if (piece.no) {
        Value item = getITEMMASTER(piece.no);
        if (std::string reason = restriction(master_, item); !reason.empty()) return makeNotice(reason);
        if (!isUsable(master_, piece, item)) return makeNotice("このキャラクターには装備できません");
    }
    // A second tap on the chosen entry takes the choice back: chosen_ returns to 0 and the hearer
    // gets null, which stands for what he wears now.
    bool isTakenBack = chosen_ == piece.id;
    chosen_ = isTakenBack ? 0 : piece.id;
    list_->refresh();
    showChoice();
    hearers_.onChoice(isTakenBack ? nullptr : &piece);
}

// The button grows and shimmers while there is something to put on.
void EquipChange::showChoice() {
    double scale = chosen_ ? 1 : 0.7;
    // Stopped first in either case, so that going from one piece straight to another doesn't lay a
    // second shimmer over the first.
    flashingCancel(button_->img);
    if (chosen_) {
        button_->resetEffect();
        flashing(button_->img);
    } else {
        button_->changeEffect();
    }
    tweenTo(button_, {.time = 250, .ease = Ease::outBack, .xScale = scale, .yScale = scale});
    teach();
}

void EquipChange::save() {
    // The button stays wired while nothing is chosen, so a press can arrive here with 0. The entry
    // for wearing nothing is -1 and passes.
    if (!chosen_) return;
    saveSetEquip(screen_, hero_.no, slot_, chosen_,
                 {.onDone =
                      [this] {
                          screen_.gm.sound->play("sound/ui/equip.wav");
                          isLearningToEquip() ? endLesson() : close();
                      },
                  .onMistaken = [this] { close(); }});
}

// The list stays, with the hero in his new weapon: the way goes on to the map.
void EquipChange::endLesson() {
    // Comes before the list is rebuilt, because fill and showChoice both call teach, which asks
    // whether the lesson is still on.
    endEquipLesson();
    chosen_ = 0;
    hero_ = loadHerosData(hero_.no);
    fill();
    showChoice();
    hearers_.onWorn();
}

void EquipChange::close() {
    del(all_);
    hearers_.onClose();
}
