/*
 * Turns what the fight reports into figures, effects, sounds and music. The constructor builds the
 * layers and their helpers and then starts to watch the battle; from there the battle's calls
 * change the picture at once, while frame() moves figures, numbers, camera and quake on by the
 * steps of a displayed frame. onWave() clears away what the wave before has left and builds field
 * and faces anew. onSpecial() and onSpecialEnd() belong together: the first darkens the field and
 * holds the tweens of the fight, the second undoes both when no special runs any more. While the
 * battle skips, most effects and sounds are left out.
 */
#include "battle/view/battle_show.h"

#include "battle/view/cutin.h"
#include "battle/view/field_life.h"
#include "battle/view/leaning_stage.h"
#include "battle/view/rule_banner.h"
#include "chara/character_data.h"
#include "chara/motion_names.h"
#include "engine/clock.h"
#include "server/master_rows.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"

namespace {

constexpr double quiet = 0.3;  // the music under a special

// Width and height are stretched each on its own, so the picture fills the screen whatever its
// proportions. A negative xScale flips it.
Ref<Image> fullScreen(const Ref<Group>& layer, const std::string& file, bool isMirrored) {
    auto image = setImage(layer, file, screenWidth / 2, screenHeight / 2);
    image->xScale = screenWidth / image->width() * (isMirrored ? -1 : 1);
    image->yScale = screenHeight / image->height();
    return image;
}

// Spells and strengthening are in tune with the music.
bool hasNoTune(std::string_view sound) {
    // The whole name must match, as onSound() gets it, without the folder "sound/" and the ending.
    constexpr std::string_view blows[] = {
        "common/slash", "common/blade", "common/cleave", "common/blow",   "common/whip",
        "common/arrow", "common/shoot", "common/guard",  "common/cannon", "common/damage_magic"};
    return std::ranges::count(blows, sound) > 0;
}

// Blows, and the voices of everybody who will fight, are read ahead.
void prepareSounds(const BattlePlan& plan) {
    // A set, since several fighters may share a folder and each needs to be prepared just once.
    std::set<std::string> folders = {"common"};
    for (const Fighter& fighter : plan.party)
        folders.insert(fighter.voiceFolder);
    for (const auto& wave : plan.waves)
        for (const Fighter& fighter : wave)
            folders.insert(fighter.voiceFolder);
    for (const std::string& folder : folders)
        gameMaster().sound->prepare(folder);
}

}  // namespace

BattleShow::BattleShow(const Ref<Group>& parent, Battle& battle, Options options)
    : battle_(battle), options_(std::move(options)), root_(Group::make(parent)) {
    prepareSounds(battle_.plan());
    // The nesting decides what moves together: the quake shakes world_ with ground and fighters,
    // the camera moves stageGroup_ alone, and the faces, counters and menus hang on root_ and keep
    // still through both.
    world_ = Group::make(root_);
    quake_ = std::make_unique<Quake>(world_);
    ground_ = Group::make(world_);
    stageGroup_ = Group::make(world_);
    // Made in the order in which they lie over each other: fighters, then gauges, then what flies
    // in front.
    for (Ref<Group>* layer : {&stageLayer_, &gaugeGroup_, &front_})
        *layer = Group::make(stageGroup_);
    // The buttons lie over the pause menu, since one of them closes it.
    for (Ref<Group>* layer : {&faces_, &counters_, &cutins_, &pauseMenu_, &buttons_})
        *layer = Group::make(root_);
    // Without others in the fight there is no owns() to ask, and the stage gets a null instead.
    stage_ = std::make_unique<StageView>(
        FigureView::Layers{stageLayer_, gaugeGroup_}, battle_, flipbooks_,
        StageView::Options{options_.tintsEnemyHeroes, options_.together ? options_.together->owns : nullptr});
    camera_ = std::make_unique<Camera>(stageGroup_, *stage_);
    limelight_ = std::make_unique<Limelight>(*stage_, time_);
    numbers_ = std::make_unique<NumberShow>(front_, time_);
    effects_ = std::make_unique<FighterEffects>(front_, flipbooks_, time_);
    faceRow_ = std::make_unique<FaceRow>(faces_, time_);
    // The chosen speed is kept twice, because onEnd() sets time_.speed back to 1 and onWave() has
    // to find the player's choice again. Pausing is refused during a special: both hold the same
    // tweens, and resuming would set free what the special still holds.
    hud_ = std::make_unique<Hud>(
        Hud::Layers{counters_, buttons_, pauseMenu_}, time_, options_.rights,
        Hud::Actions{
            .setSpeed = [this](double speed) { time_.speed = chosenSpeed_ = speed; },
            .setAuto =
                [this](bool on) { options_.together ? options_.together->setAuto(on) : battle_.setAuto(on); },
            .canPause = [this] { return battle_.isRunning() && !battle_.isSpecialRunning(); },
            .pause = [this] { pause(true); },
            .resume = [this] { pause(false); },
            .withdraw = options_.withdraw,
            .moveOn =
                [this] {
                    // The arrow stays if the battle doesn't accept the move.
                    if (battle_.moveOn()) hud_->showArrow(false);
                }});
    spoils_ = std::make_unique<Spoils>(stageLayer_, front_, counters_, time_);
    if (!options_.isHudVisible) hud_->setVisible(false);
    // Last of all, since the battle's calls use the helpers made above.
    battle_.watch(*this);
}

BattleShow::~BattleShow() {
    // First of all, so that the battle calls nobody whose layers are already going.
    battle_.unwatch(*this);
    stage_->clear();
    del(root_);
}

// Among others the menu lies over a fight that goes on.
void BattleShow::pause(bool isPaused) {
    if (options_.together) return;
    isPaused ? battle_.pause() : battle_.resume();
    // This reaches only tweens with the tag of the fight. Those with a tag of their own, such as
    // the cut-in's, run on.
    isPaused ? BattleTime::hold() : BattleTime::goOn();
}

void BattleShow::callSpecial(Actor& actor) {
    if (options_.rights.isAutoLocked || !actor.specialFlag) return;
    // In a shared fight the wish is only handed on here; the picture changes when the battle
    // itself reports the special through onSpecial().
    options_.together ? options_.together->callSpecial(actor) : void(battle_.callSpecial(actor));
}

void BattleShow::drawGround(int wave) {
    ground_->clear();
    if (!options_.grounds.empty()) {
        // Waves count from 1, and a wave of 0 would reach outside the list. When there are more
        // waves than fields the last field stays: with two fields, wave 3 gives min(3, 2) - 1 = 1,
        // the second one.
        std::string name = options_.grounds[std::min(std::size_t(wave), options_.grounds.size()) - 1];
        // Erasing the mark also tells whether it was there, and leaves the plain name for the
        // file.
        bool isMirrored = std::erase(name, '@') > 0;
        fullScreen(ground_, "image/document/battle_bg/" + name + ".png", isMirrored);
        addFieldLife(ground_, name, isMirrored);
    }
    // The dark picture went with the old ground, so the limelight needs a new one for each wave.
    // It is added after the field and so covers it.
    limelight_->begin(fullScreen(ground_, "image/battle/spbg.png", false));
}

void BattleShow::onWave(int wave) {
    time_.speed = chosenSpeed_;
    stage_->clear();
    // Serials and their sounds are only forgotten here; a voice that still speaks isn't stopped.
    voices_.clear();
    for (const auto& layer : {stageLayer_, gaugeGroup_, front_, cutins_})
        layer->clear();
    numbers_->clear();
    spoils_->beginWave();
    drawGround(wave);
    gameMaster().bgm->volchange(musicVolume());
    hud_->showWave(wave, battle_.waveCount());
    hud_->showArrow(false);
    // Its rectangle was a child of ground_, which drawGround() has just emptied, so only the
    // reference is left to drop.
    dawn_ = nullptr;
    // night_ is emptied at once, so that frame() can let the next night fall, while the tween's
    // own reference keeps the veil until it has faded.
    if (auto night = std::exchange(night_, nullptr))
        time_.tr(night, {.time = 200, .alpha = 0, .onEnd = [night] { night->remove(); }});
    if (options_.isHudVisible) buildFaces();
    if (wave == 1) showRuleBanner(counters_, battle_.plan().stageRule, time_);
    if (stage_->show(0)) spoils_->toFront();
}

// The faces are those of the side that the player follows.
void BattleShow::buildFaces() {
    std::vector<Actor*> faces;
    if (battle_.plan().watched == Side::player) {
        for (Actor* actor : battle_.party())
            if (actor->sheet.dataIndex != "guest") faces.push_back(actor);
    } else {
        for (StageObject* object : battle_.stage())
            if (Actor* actor = asActor(object); actor && actor->type == Side::enemy) faces.push_back(actor);
        // By index, so that the row doesn't depend on the order in which enemies stand on the
        // stage.
        std::ranges::sort(faces, {}, &Actor::index);
    }
    faceRow_->build(faces, [this](Actor& actor) { callSpecial(actor); });
    if (!options_.together) return;
    for (const Actor* actor : faces)
        faceRow_->name(*actor, options_.together->owns(*actor) ? "YOU" : actor->sheet.name);
}

// Figures come first, as the camera reads their places afterwards. One of three then rules the
// picture: the triumph once it exists, the camera while a special runs on dark ground, or else the
// whole field at rest.
void BattleShow::frame(int steps) {
    if (stage_->show(steps)) spoils_->toFront();
    flipbooks_.turn(steps);
    numbers_->step(steps);
    if (triumph_)
        triumph_->step(steps);
    else
        limelight_->isGroundDark() && battle_.isSpecialRunning() ? camera_->follow(steps) : camera_->rest();
    quake_->step(steps);
    // The battle may stay in this mode for many frames; night_ makes sure that the veil is made
    // only once, until onWave() takes it away.
    if (battle_.mode() == FightMode::nextWave && !night_) fallNight();
    // From here each sound may be heard once again, see onSound().
    sounds_.clear();
    gaugeGroup_->visible = !battle_.skip();
    // Figures and effects above are still moved on while the battle skips, but clock and faces
    // wait.
    if (battle_.skip()) return;
    hud_->showTime(battle_.timeLeft());
    if (!options_.isHudVisible) return;
    faceRow_->show();
    if (!options_.together) return;
    for (const Actor* actor : battle_.party())
        faceRow_->setMissing(*actor, options_.together->isMissing(*actor));
}

// These tweens don't go through time_, so they take 200 ms at any speed and aren't held by a
// special. The ground isn't among the layers and stays visible.
void BattleShow::fadeOut(bool withFighters) {
    for (const auto& layer : {gaugeGroup_, front_, faces_, counters_, buttons_, pauseMenu_})
        tweenTo(layer, {.time = 200, .alpha = 0});
    if (withFighters) tweenTo(stageLayer_, {.time = 200, .alpha = 0});
}

// It hides how one wave's field gives way to the next.
void BattleShow::fallNight() {
    night_ = addVeil(root_, 255);
    night_->alpha = 0;
    // Both times are divided by the speed: the screen is black after 1050 ms at speed 1, and after
    // 525 ms at speed 2.
    time_.tr(night_, {.time = 300, .delay = 750, .alpha = 1});
}

// Meant to be asked again and again, since each call also looks after the white. It gives 0.3 from
// the moment the fight is decided until the white is full, and 1 before and after.
double BattleShow::endPace() {
    constexpr double slowMotion = 0.3;
    // A decision can be lost again; then the white fades and the next one starts from nothing.
    if (!battle_.isDecided()) {
        if (Ref<Rectangle> dawn = std::exchange(dawn_, nullptr))
            tweenTo(dawn, {.time = 500, .alpha = 0, .onEnd = [dawn] { dawn->remove(); }});
        return 1;
    }
    if (!dawn_) {
        // Laid into the ground, so that the fighters stay visible before it.
        dawn_ = Rectangle::make(ground_, 0, 0, screenWidth, screenHeight, white);
        dawn_->alpha = 0;
        tweenTo(dawn_, {.time = 2000, .alpha = 1});
    }
    return dawn_->alpha < 1 ? slowMotion : 1;
}

void BattleShow::showTimeUp() {
    // Among what gives way to the result.
    auto words = Image::make(counters_, "image/ui/result/TimesUP.png", screenWidth / 2, 120);
    words->xScale = words->yScale = 0.5;
    words->alpha = 0;
    tweenTo(words, {.time = 500, .alpha = 1});
    // Counted from the same moment as the tween above: the words are full after 500 ms, begin to
    // fade at 3500 and are gone at 4000.
    tweenTo(words, {.time = 500, .delay = 3500, .alpha = 0, .onEnd = [words] { words->remove(); }});
}

void BattleShow::onHit(const Hit& hit) {
    FigureView* view = stage_->viewOf(hit.who);
    if (!view || battle_.skip()) return;
    if (limelight_->isOn()) view->showStruck();
    bool isHeavy = hit.critical || hit.kind == NumberKind::strong;
    bool isSpecial = isInSpecial(hit.by);
    if (isSpecial || isHeavy) {
        // A special shakes with full strength even if the blow is also critical; any other heavy
        // blow gets 0.4.
        quake_->strike(isSpecial ? 1 : 0.4);
        effects_->showShock(*view);
    }
    // Who strikes near has the star of his last blow at his own weapon.
    if (isSpecial && hit.by.sheet.line == Line::back) effects_->showGreatSpark(*view);
    // The sign points away from the striker: if he stands at 100 and the struck one at 200, a
    // heavy blow gives 1.4, and from the other side -1.4. A special that isn't heavy keeps to 0.8.
    view->jolt((isHeavy ? 1.4 : 0.8) * (hit.by.x <= hit.who.x ? 1 : -1));
    effects_->showElement(hit, *view);
}

void BattleShow::onMiss(Actor&, Actor& who, bool isDodged) {
    FigureView* view = stage_->viewOf(who);
    if (view && !battle_.skip()) effects_->floatWord(*view, isDodged ? "dodge" : "miss");
}

void BattleShow::onBarrier(Actor&, Actor& who, double) {
    onSound("common/guard");
    // The barrier breaks in the picture only when nothing of it is left.
    if (FigureView* view = stage_->viewOf(who); view && who.barrier <= 0) view->breakBarrier();
}

void BattleShow::onStatus(Actor& actor, const StatusEntry& entry) {
    if (FigureView* view = stage_->viewOf(actor)) view->addStatus(entry);
}

void BattleShow::onStatusEnd(Actor& actor, const StatusEntry& entry) {
    if (FigureView* view = stage_->viewOf(actor)) view->removeStatus(nameOf(entry));
}

void BattleShow::onHp(Actor& actor, double) {
    if (FigureView* view = stage_->viewOf(actor)) view->showHealth();
}

void BattleShow::onReady(Actor& actor) {
    if (options_.together && !options_.together->owns(actor)) return;
    // setReady() answers true only when something changed, so a repeated report makes no second
    // sound.
    if (faceRow_->setReady(actor, true)) onSound("common/enmax");
}

void BattleShow::onSpecial(Actor& actor) {
    faceRow_->setReady(actor, false);
    onSound("common/askill");
    gameMaster().bgm->volchange(quiet * musicVolume());
    cutinFunc(cutins_, actor, time_);
    if (!battle_.isSpecialRunning()) return;  // an enemy's, that stops nobody
    if (actor.sheet.no < firstMonster) showSpecialName(cutins_, actor.sheet.specialName, time_);
    // A second special may begin while the first still runs. Light, hud and tweens are then
    // already as they should be, and must not be switched twice.
    if (!limelight_->isOn()) {
        limelight_->turnOn(actor.type);
        if (options_.isHudVisible) hud_->setVisible(false);
        // The cut-in goes on all the same, because its tweens have a tag of their own.
        BattleTime::hold();
    }
    if (FigureView* view = stage_->viewOf(actor)) view->light(1);
}

void BattleShow::onSpecialEnd(Actor&) {
    // Only the last of several specials gives back light, hud and music.
    if (battle_.isSpecialRunning()) return;
    if (limelight_->isOn()) {
        limelight_->turnOff();
        if (options_.isHudVisible) hud_->setVisible(true);
        BattleTime::goOn();
    }
    // Also under the question whether the player goes on, but not where it fades out behind the end.
    if (battle_.outcome().end == BattleEnd::none) gameMaster().bgm->volchange(musicVolume());
}

double BattleShow::musicVolume() const { return gameMaster().bgm->volume; }

void BattleShow::onDeath(Actor& actor, bool isSilent) {
    // Before the search for a figure, since the face has to dim even if no figure is on the stage.
    faceRow_->fall(actor);
    FigureView* view = stage_->viewOf(actor);
    if (!view) return;
    view->fall();
    if (isSilent) return;
    onSound("common/break");
    // In a fast fight the burst is left out.
    if (time_.speed <= 1.3) effects_->burst(*view);
}

void BattleShow::onRevival(Actor& fallen, Actor& actor) { faceRow_->revive(fallen, actor); }

void BattleShow::onNumber(Actor& actor, double amount, NumberKind kind, bool critical) {
    FigureView* view = stage_->viewOf(actor);
    if (view && !battle_.skip()) numbers_->add(actor, view->place(), amount, kind, critical);
}

void BattleShow::onEffect(Actor& actor, EffectKind kind) {
    FigureView* view = stage_->viewOf(actor);
    if (!view || battle_.skip()) return;
    // Through onSound(), so that a heal for the whole party is heard once in a frame and not once
    // for each hero.
    if (kind == EffectKind::heal) onSound("common/heal");
    if (kind == EffectKind::disabled) onSound("common/guard");
    effects_->show(*view, kind);
}

void BattleShow::onDrop(Actor& actor, const std::vector<int>& items, double gold) {
    spoils_->drop(seenX(actor), seenY(actor), items, gold);
}

void BattleShow::onSound(std::string_view name) {
    if (battle_.skip() || !sounds_.emplace(name).second) return;  // once a frame is loud enough
    std::string file = "sound/" + std::string(name) + ".wav";
    hasNoTune(name) ? gameMaster().sound->playBlow(file) : gameMaster().sound->play(file);
}

void BattleShow::onVoice(Actor& actor, std::string_view key, int clip) {
    const std::string& folder = actor.sheet.voiceFolder;
    const auto& clips = voiceClips(folder, key);
    // An unknown clip leaves the voice that speaks now undisturbed.
    if (battle_.skip() || clip < 0 || clip >= int(clips.size())) return;
    // A reference into the map, so that the new sound is noted below. A fighter who hasn't spoken
    // yet starts with 0, and there is nothing to stop. He interrupts only himself, never another.
    auto& speaking = voices_[actor.serial];
    if (speaking) gameMaster().sound->stop(speaking);
    speaking = gameMaster().sound->play("sound/" + folder + "/" + clips[std::size_t(clip)] + ".wav");
}

void BattleShow::onArrow() { hud_->showArrow(true); }

void BattleShow::onWaveWon() {
    hud_->showArrow(false);
    hideHealth();
    spoils_->collectAll();
}

// The last poses have their time, however fast the fight was.
void BattleShow::onEnd() {
    constexpr double admired = 2000;
    // chosenSpeed_ is left alone.
    time_.speed = 1;
    hideHealth();
    if (battle_.outcome().end != BattleEnd::won) return;
    if (options_.isHudVisible) showWinners();
    // Not divided by any speed, so the spoils lie there for two full seconds.
    after(admired, stageLayer_, [this] { spoils_->collectAll(); });
}

void BattleShow::showWinners() {
    std::vector<FigureView*> winners;
    const FigureView* boss = nullptr;
    const auto& stage = battle_.stage();
    // From the end of the stage to its beginning, so if several big ones have fallen, the one that
    // comes first on the stage is kept as boss.
    for (auto object = stage.rbegin(); object != stage.rend(); ++object) {
        const Actor* actor = asActor(*object);
        if (!actor || actor->clon) continue;
        FigureView* view = stage_->viewOf(*actor);
        if (!actor->aliveFlag && actor->sheet.bigUnit) boss = view;
        // The watched side may also be the enemy's, so the party isn't taken for granted.
        if (view && actor->aliveFlag && actor->type == battle_.plan().watched) winners.push_back(view);
    }
    // From now on frame() steps the triumph and leaves the camera alone.
    triumph_ = std::make_unique<Triumph>(stageLayer_, ground_, stageGroup_, std::move(winners), boss);
    spoils_->followWinners();
}

void BattleShow::hideHealth() {
    for (FigureView* figure : stage_->figures())
        figure->hideHealth();
}
