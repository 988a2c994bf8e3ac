/*
 * Picks at most one lesson for a wave, waits for its moment and stops the fight while it is told.
 * beginWave() chooses and frame() watches the steps. Once the lesson is due, tell() holds both the
 * battle and its time and shows the overlay, and goOn() releases the two together. `next_` is the
 * lesson still to come, and `isAboutAuto_` stays set while the one about AUTO is shown.
 */
#include "battle/flow/battle_lessons.h"

#include "battle/stage.h"
#include "battle/view/battle_time.h"
#include "chara/motion_names.h"
#include "server/local_store.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"
#include "ui/tap_mark.h"
#include "ui/window.h"

namespace {

constexpr int autoExplained = 1000;  // in "tutoChecks"

// With `no` 0 this is the first in the party who is alive, otherwise the living hero with that
// number. Null when he has fallen or isn't there.
Actor* heroOf(const Battle& battle, int no) {
    for (Actor* actor : battle.party())
        if (actor->aliveFlag && (!no || actor->sheet.no == no)) return actor;
    return nullptr;
}

constexpr double wordsX = 160, wordsY = 340;

// Tells the height of its window.
double write(const Ref<Group>& layer, int id) {
    auto text = newText(layer, getTextData(id), wordsX, wordsY, {.size = 15, .outline = Outline::Kind::dark});
    fitWidth(text, 270);
    double height = text->height() + 40;
    makeGeneralWindow(layer, wordsX, wordsY, {.width = text->shownWidth() + 40, .height = height});
    // The window needs the measured text for its size, so it is made later and would cover the
    // words.
    text->toFront();
    return height;
}

}  // namespace

BattleLessons::BattleLessons(Battle& battle, const BattleShow& show, const Ref<Group>& layer, bool mayAuto)
    : battle_(battle), show_(show), layer_(layer), overlay_(Group::make(layer)), mayAuto_(mayAuto) {}

std::optional<BattleLessons::Lesson> BattleLessons::lessonOf(int wave) const {
    // One lesson for each of the first three waves. Waves count from 1, as the index is `wave -
    // 1`.
    const Lesson onSpecials[] = {
        {.text = 80048, .after = 2500},
        {.text = 80049, .after = 10, .pointer = Pointer::portrait, .waitsForBlow = true},
        {.text = 80066, .after = 2000}};
    auto inFirstWave = [wave](Lesson lesson) { return wave == 1 ? std::optional(lesson) : std::nullopt; };
    switch (battle_.plan().stageRule) {
        case StageRule::lessonOnSpecials:
            return wave <= 3 ? std::optional(onSpecials[wave - 1]) : std::nullopt;
        case StageRule::lessonOnHealing:
            return inFirstWave({.text = 80050, .after = 3600, .hero = 10022});
        case StageRule::lessonOnGuard:
            return inFirstWave({.text = 80051, .after = 3600, .hero = 10006});
        case StageRule::lessonOnFire:
            return inFirstWave({.text = 80052, .after = 3600, .hero = 10017});
        // Wave 3 of this fight stays without a lesson; its other waves may still bring the one
        // about AUTO. The tutorial rules above return in each case and never get that far.
        case StageRule::lostFight:
            if (wave == 3) return {};
            break;
    }
    // The row is written once AUTO has been explained or found switched on, and from then on this
    // lesson stays away.
    if (!mayAuto_ || !localRow("tutoChecks", {{"no = ?", {autoExplained}}}).isAbsent()) return {};
    return Lesson{.text = 80053, .after = 3000, .pointer = Pointer::autoButton};
}

void BattleLessons::beginWave(int wave) {
    begunAt_.reset();
    next_ = lessonOf(wave);
}

void BattleLessons::frame() {
    if (isAboutAuto_ && battle_.isAuto()) overlay_.remove();  // he has pressed it
    if (!next_ || overlay_.isShown() || !battle_.isRunning() || battle_.isSpecialRunning()) return;
    // The wait counts from the first frame in which the wave really runs, not from beginWave(), so
    // the time in which the fighters take their places is left out.
    if (!begunAt_) begunAt_ = battle_.steps();
    if (isDue()) tell();
}

// A lesson that waits for a blow also needs the first living hero to be in his attack motion.
// tell() looks him up in the same way, so the face it points at is his.
bool BattleLessons::isDue() const {
    if (double(battle_.steps() - *begunAt_) < inSteps(next_->after)) return false;
    const Actor* hero = heroOf(battle_, 0);
    return !next_->waitsForBlow || (hero && hero->motion->name() == MotionName::attack);
}

void BattleLessons::tell() {
    // Taken out before anything is shown, so that a lesson is told once. The next one comes with
    // beginWave().
    Lesson lesson = *std::exchange(next_, {});
    isAboutAuto_ = lesson.pointer == Pointer::autoButton;
    // This has to come before the holds below: nothing is shown here, so nothing would release the
    // fight again.
    if (isAboutAuto_ && battle_.isAuto()) return addCheck("tutoChecks", autoExplained);  // he knows
    // Null for lessons without a hero, and also when the named one isn't alive in the party. The
    // words are then told without a filled gauge.
    Actor* hero = lesson.hero || lesson.pointer == Pointer::portrait ? heroOf(battle_, lesson.hero) : nullptr;
    if (hero) battle_.fillGauge(*hero);
    battle_.hold();
    BattleTime::hold();
    // Without a hero or a face to point at, the words appear in the plain way below.
    if (lesson.pointer == Pointer::portrait && hero)
        if (auto face = show_.faceOf(hero->index)) return pointAtFace(lesson.text, *hero, *face);
    std::optional<TutorialOverlay::Hole> hole;
    if (isAboutAuto_) hole = {Hud::autoButton.x, Hud::autoButton.y, 1.2, 1.2};
    auto words = [id = lesson.text, isAboutAuto = isAboutAuto_](const Ref<Group>& layer) {
        double height = write(layer, id);
        if (isAboutAuto)
            addTapArrow(layer, Hud::autoButton.x, Hud::autoButton.y - 20);
        else
            addTapMark(layer, wordsX, wordsY + height / 2 - 13);
    };
    overlay_.set(hole, hole ? 1 : 0.8, words, [this] { goOn(); });
}

// The fight waits until he has called the special by himself.
void BattleLessons::pointAtFace(int text, Actor& actor, Point face) {
    // The fight is released before the special is called, so that it begins in a battle that moves
    // again. `actor` is held by reference and must outlive the overlay.
    auto call = [this, &actor] {
        overlay_.remove();
        goOn();
        battle_.callSpecial(actor);
    };
    // The overlay gets no function of its own here; the tap on the portrait leads on.
    overlay_.set(TutorialOverlay::Hole{face.x, face.y, 1.2, 1.2}, 1,
                 [=](const Ref<Group>& layer) {
                     write(layer, text);
                     addTapArrow(layer, face.x, face.y - 30);
                     auto portrait = Rectangle::make(layer, face.x - 32, face.y - 30, 64, 60, {0, 0, 0, 1});
                     portrait->onTap = [call](TouchEvent&) {
                         call();
                         return true;
                     };
                 },
                 {});
}

// Undoes both holds of tell(). The flag is cleared in the same step, so a later lesson isn't noted
// as the one about AUTO.
void BattleLessons::goOn() {
    if (std::exchange(isAboutAuto_, false)) addCheck("tutoChecks", autoExplained);
    battle_.release();
    BattleTime::goOn();
}
