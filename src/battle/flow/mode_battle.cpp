// mode_battle: the screen of every fight. It asks for the fight, steps it, shows it, and brings the player
// through its end to the screen that the post names.
#include "battle/coop/coop_fight.h"
#include "battle/flow/after_victory.h"
#include "battle/flow/battle_lessons.h"
#include "battle/flow/battle_report.h"
#include "battle/flow/battle_start.h"
#include "battle/flow/continue_offer.h"
#include "battle/flow/defeat_screen.h"
#include "battle/flow/demo_scene.h"
#include "battle/flow/statistics.h"
#include "battle/flow/victory_screen.h"
#include "battle/flow/wave_stories.h"
#include "battle/view/battle_pace.h"
#include "battle/view/battle_show.h"
#include "engine/system.h"
#include "server/player_story.h"
#include "server/room_link.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/stamps.h"
#include "windows/level_up.h"
#include "windows/new_hero.h"

namespace {

// One fight from its post to the next screen. init() starts the request, begin() builds the battle
// and its helpers when the plan is there, play() steps and shows them, and end() chooses the
// result. The result screens lead to leave(), and final() takes everything down. Until begin() has
// run, battle_ is null and play() does nothing.
class BattleScreen final : public View, private BattleWatcher {
public:
    void init(const Value& post) override;
    void final() override;
    void play() override;
    void touch(TouchEvent&) override {}
    void onSystem(SystemEvent event) override {
        // The time spent away must not be made up for in steps.
        if (event == SystemEvent::resume) pace_.restart();
        if (event == SystemEvent::suspend && coop_) coop_->handOver();
    }

private:
    void begin(BattlePlan plan, BattleTerms terms);
    BattleShow::Options showOptions();
    void onWave(int wave) override {
        pace_.restart();  // building everybody anew takes its time
        stories_->beginWave(wave);
        lessons_->beginWave(wave);
    }
    void onContinueOffer() override;
    void onEnd() override;
    void end();
    void win();
    void freeze();
    void leaveDemo();
    void showVictory(const Value& reply);
    void leaveVictory(bool repeat, const Value& reply);
    void lose();
    void showDefeat(const Value& reply);
    void goOnInGrandArena(const Value& next);
    void loseEventResult();
    // What both result screens offer beside the ways on.
    void addExtras();
    // Where the way back leads to the same stage.
    bool mayRepeat() const { return terms_.mayReplay && post_.endScenePost.has("replayMode"); }
    // Back to where the player came from; `repeat`: to the stage that he has just fought.
    void leave(bool repeat = false, const Value& clearReply = {});

    // Not just input: leave() and goOnInGrandArena() rewrite endScene and endScenePost, which
    // decide where the player goes next.
    BattlePost post_;
    BattleTerms terms_;
    std::shared_ptr<BattleStart> start_;
    std::shared_ptr<BattleReport> report_;
    std::unique_ptr<Battle> battle_;
    std::unique_ptr<CoopFight> coop_;  // when several players share it
    std::unique_ptr<BattleShow> show_;
    std::unique_ptr<WaveStories> stories_;
    std::unique_ptr<BattleLessons> lessons_;
    std::unique_ptr<DemoScene> demo_;
    BattlePace pace_;
    Ref<Group> resultGroup_;
    Playing defeatTune_ = 0;
    // Set once the end is being dealt with. play() still steps and shows the fight, but no longer
    // looks for its end.
    bool hasEnded_ = false;
    bool isStill_ = false;  // a result lies over the fight, or the player leaves it
};

void BattleScreen::init(const Value& post) {
    game.TOUCH_EFF = false;
    removeMenu();
    gm.bgm->stop(0);
    gameGroup = Group::make(gm.camera);
    hasEnded_ = isStill_ = false;
    post_ = BattlePost::of(post);
    // The rest of the screen uses post_.mode unchecked, so without one nothing is started; only
    // the message leads away.
    if (!post_.mode) {
        if (post_.isTogether) getRoomLink().exitRoom(true);
        makeMessage({{.text = getTextData(TextId::networkError)}},
                    {.onClose = [this] { gm.setView("mode_home"); }});
        return;
    }
    // Has to exist before the plan arrives, since begin() ties it to the battle and to the
    // display.
    if (post_.isTogether) coop_ = std::make_unique<CoopFight>(post_, visit);
    // A refusal calls leave() before begin() has ever run, so leave() can't count on a report.
    start_ = std::make_shared<BattleStart>(
        post_, visit,
        [this](BattlePlan plan, BattleTerms terms) { begin(std::move(plan), std::move(terms)); },
        [this] { leave(); });
    start_->begin();
}

void BattleScreen::final() {
    game.TOUCH_EFF = true;
    keepScreenOn(false);
    cancelTweens(BattleTime::tag);
    // After leave() the handle is already 0, so the tune isn't faded twice.
    gm.sound->fadeOut(std::exchange(defeatTune_, 0));  // of whoever was sent away from it
    // Users go before what they were built on: the demo and the lessons refer to show_ and
    // battle_, the stories and the show to battle_.
    demo_.reset();
    lessons_.reset();
    stories_.reset();
    show_.reset();
    coop_.reset();
    battle_.reset();
    start_.reset();
    report_.reset();
    del(gameGroup);
}

void BattleScreen::begin(BattlePlan plan, BattleTerms terms) {
    // Stored first: the report, showOptions() and the music all read terms_.
    terms_ = std::move(terms);
    report_ =
        std::make_shared<BattleReport>(post_, terms_.replayId, terms_.members, visit, [this] { leave(); });
    // The plan moves into the battle; from here on it is read through battle_->plan().
    battle_ = std::make_unique<Battle>(std::move(plan));
    battle_->watch(*this);
    if (coop_) coop_->begin(*battle_, {terms_.members.begin(), terms_.members.end()});
    show_ = std::make_unique<BattleShow>(gameGroup, *battle_, showOptions());
    // Made after the show, in the same group, so that results and questions lie above the fight.
    resultGroup_ = Group::make(gameGroup);
    if (coop_) coop_->show(*show_, resultGroup_, [this] { leave(); });
    auto playMusic = [this] { bgmPlayFunc(terms_.music); };
    stories_ = std::make_unique<WaveStories>(*battle_, post_, resultGroup_, visit, playMusic);
    lessons_ = std::make_unique<BattleLessons>(
        *battle_, *show_, resultGroup_, terms_.mayAuto && !post_.mode->isAutoLocked && !post_.isTogether);
    // Only a demonstration without a demoCase is the film; the others are fought like any battle,
    // though without the HUD.
    if (post_.isDemo() && !post_.demoCase)
        demo_ = std::make_unique<DemoScene>(*battle_, *show_, resultGroup_, [this] { leaveDemo(); });
    playMusic();
    // Comes last, so that the time spent building all this isn't counted as time of the fight.
    pace_.restart();
}

BattleShow::Options BattleScreen::showOptions() {
    const BattleMode& mode = *post_.mode;
    // What the server allows comes from terms_, what the kind of fight demands from the mode. A
    // locked automatic shows its button even where the server doesn't grant one.
    return {.grounds = terms_.grounds,
            .isHudVisible = !post_.isDemo(),
            .tintsEnemyHeroes = mode.tintsEnemyHeroes,
            .rights = {.speed = terms_.hasSpeed,
                       .pause = terms_.hasPause,
                       .autoButton = terms_.mayAuto || mode.isAutoLocked,
                       .isAutoOn = mode.isAutoOn,
                       .isAutoLocked = mode.isAutoLocked},
            .withdraw = [this] { leave(); },
            .together = coop_ ? std::optional(coop_->controls()) : std::nullopt};
}

void BattleScreen::play() {
    if (!battle_ || isStill_) return;
    // In a shared fight the speed comes from coop_ and not from this player's own display.
    pace_.speed = coop_ ? coop_->speed() : show_->speed();
    pace_.adjust = show_->endPace();
    battle_->setSpeed(pace_.speed);
    // The show is told how far the battle's own count has moved, which need not be how often the
    // loop below ran.
    std::uint64_t before = battle_->steps();
    // Whoever cheers or falls goes on until the result is there.
    for (int steps = pace_.begin(); steps > 0; steps--)
        coop_ && !battle_->isOver() ? coop_->step() : battle_->step();
    show_->frame(int(battle_->steps() - before));
    // From here on only the stepping and the picture go on, until freeze() stops these too. It
    // also keeps end() from being called twice.
    if (hasEnded_) return;
    if (coop_) coop_->frame();
    stories_->frame();
    lessons_->frame();
    if (demo_) demo_->frame();
    // Among others the menu may still be open.
    if (battle_->isOver() && !(coop_ && show_->hud().isPauseOpen())) end();
}

void BattleScreen::onContinueOffer() {
    ContinueOffer::Answers answers = {.paid = [this] { battle_->continueFight(); },
                                      .gaveUp = [this] { battle_->giveUp(); },
                                      .openShop = {}};
    // Without this service openShop stays empty, and an offer that the player can't afford asks
    // him to retreat instead.
    if (services.makeGemChargeView)
        answers.openShop = [this](std::function<void()> onClose) {
            services.makeGemChargeView(*this, std::move(onClose));
        };
    // Nothing here keeps the offer; its own callbacks hold it until the player has answered.
    std::make_shared<ContinueOffer>(resultGroup_, visit, std::move(answers))->open();
}

void BattleScreen::onEnd() {
    const BattleOutcome& outcome = battle_->outcome();
    bool isWon = outcome.end == BattleEnd::won;
    // A defeat that the stage demands gets no time-up sign, and its music plays on until end()
    // stops it.
    if (!isWon && battle_->plan().stageRule == StageRule::lostFight) return;
    gm.bgm->stop();
    if (!isWon && outcome.timeLeft <= 0) show_->showTimeUp();
}

void BattleScreen::end() {
    // Set before anything else, as play() would otherwise come here again in the next frame.
    hasEnded_ = true;
    closeStampWindow();
    const BattleOutcome& outcome = battle_->outcome();
    // A broken fight has no result: nothing is reported, and the player goes back once he has
    // closed the message.
    if (outcome.end == BattleEnd::broken) {
        makeMessage({{.text = getTextData(TextId::networkError)}}, {.onClose = [this] { leave(); }});
        return;
    }
    gm.bgm->stop(0);
    bool isWon = outcome.end == BattleEnd::won;
    int rule = battle_->plan().stageRule;
    // A toldFight comes here won or lost, a lostFight only when lost; a lostFight that is won
    // after all goes through win() like others.
    if (rule == StageRule::toldFight || (rule == StageRule::lostFight && !isWon)) return loseEventResult();
    isWon ? win() : lose();
}

void BattleScreen::win() {
    if (post_.isDemo()) return tellBattleEnd(post_, resultGroup_, [this] { leaveDemo(); });
    // What is only watched, or only tried, brings nothing.
    if (post_.mode->name == "arena_replay" || post_.mode->name == "mock") return showVictory({});
    // The victory is shown only when the reply is there. Until then isStill_ is false, so the
    // fighters go on moving.
    report_->clearCheck(battle_->plan(), battle_->outcome(),
                        [this](const Value& reply) { showVictory(reply); });
}

// The tutorial goes on, unless a screen waits for the player.
void BattleScreen::leaveDemo() {
    // The film calls this by itself, without end(); the flag keeps play() from dealing with an end
    // of the battle afterwards.
    hasEnded_ = true;
    post_.post.has("endScene") ? leave() : void(checkTutorial());
}

// The last picture of the fight gives way to its result.
void BattleScreen::freeze() {
    // Three things stop here: the flag ends the stepping in play(), the hold stops what runs on
    // the fight's time, and the show fades.
    isStill_ = true;
    BattleTime::hold();
    show_->fadeOut();
}

void BattleScreen::showVictory(const Value& reply) {
    gm.bgm->loadPlayABLoop("bgm/battlewin.wav", "bgm/battlewin_Loop.wav", 0);
    freeze();
    // The callbacks below keep their own copy of the reply, since they run when the event that
    // brought it is long gone. leave() still needs it to see a first clear.
    Victory victory = {.reply = reply,
                       .outcome = battle_->outcome(),
                       .party = battle_->plan().party,
                       .helper = post_.helper,
                       .showsStars = terms_.showsStars,
                       .showsPartyGrowth = post_.mode->isPaid,
                       .leave = [this, reply] { leaveVictory(false, reply); },
                       .repeat = {},
                       .onShown =
                           [=, this] {
                               makeLevelUpView(reply);
                               welcome(reply, visit, !post_.isTogether);
                               addExtras();
                           }};
    // A repeat needs a way back to the stage, and also tutorialEndCheck(), which the defeat screen
    // doesn't ask for.
    if (mayRepeat() && tutorialEndCheck()) victory.repeat = [this, reply] { leaveVictory(true, reply); };
    std::make_shared<VictoryScreen>(resultGroup_, std::move(victory))->show();
}

void BattleScreen::leaveVictory(bool repeat, const Value& reply) {
    deleteNoticeWindow();
    // One after another, each in the callback of the last: the question about the helper, what is
    // told at the end of the battle, then the way out.
    askToFollow(post_.helper, visit,
                [=, this] { tellBattleEnd(post_, resultGroup_, [=, this] { leave(repeat, reply); }); });
}

void BattleScreen::lose() {
    // Starts before the server is asked, so the tune doesn't wait for the reply. The handle is
    // kept for leave() or final() to fade it out.
    defeatTune_ = gm.sound->play("bgm/battlelose.wav");
    report_->loseCheck(battle_->plan(), battle_->outcome(),
                       [this](const Value& reply) { showDefeat(reply); });
}

void BattleScreen::showDefeat(const Value& reply) {
    freeze();
    // Must come before mayRepeat() and the buttons: it may replace endScenePost, and with it goes
    // the replayMode that a repeat would need.
    if (post_.mode->name == "grandArena") goOnInGrandArena(reply["next"]);
    DefeatScreen actions = {.leave = [this] { leave(); }};
    if (mayRepeat()) actions.repeat = [this] { leave(true); };
    showDefeatScreen(resultGroup_, std::move(actions));
    addExtras();
}

// With the next team of three, until all are beaten.
void BattleScreen::goOnInGrandArena(const Value& next) {
    // "lose" keeps the scene and only hands it the result. A number, say 3, sends the player into
    // another mode_battle with wave 3, which in turn ends in mode_grandArena. Zero or nothing
    // leaves the way back as it was.
    if (next.text("") == "lose") {
        post_.endScenePost = Value::object({{"result", "lose"}});
    } else if (next.num()) {
        post_.endScene = "mode_battle";
        post_.endScenePost = Value::object({{"mode", "grandArena"},
                                            {"cid", post_.cid},
                                            {"referencePt", "garena"},
                                            {"wave", next},
                                            {"endScene", "mode_grandArena"},
                                            {"endScenePost", Value::object()}});
    }
}

void BattleScreen::addExtras() {
    const std::string& mode = post_.mode->name;
    if (mode == "arena" || mode == "grandArena")
        addReplayShareButton(resultGroup_, post_.mode->replayScript, terms_.replayId, visit);
    const BattlePlan& plan = battle_->plan();
    // A copy, as takeDamage() changes it for the statistics, while the battle's own outcome stays
    // as it is.
    BattleOutcome outcome = battle_->outcome();
    if (coop_) coop_->takeDamage(outcome);
    // Waves count from 1 in the outcome and from 0 in the plan: a fight that ended in wave 3 shows
    // waves[2].
    addStatisticsButton(resultGroup_,
                        {plan.party, plan.waves[std::size_t(outcome.wave - 1)], outcome, post_.helper});
}

// No screen, no reward: the fighters lie there, and the tale goes on.
void BattleScreen::loseEventResult() {
    // isStill_ stays false here, so play() goes on stepping the fight beneath.
    show_->fadeOut(false);
    report_->loseEventCheck(battle_->plan().stageRule, [this] {
        auto cover = Rectangle::make(resultGroup_, -50, -50, 420, 580, {30, 0, 0, 230});
        touchOff(cover);
        tweenFrom(cover, {.time = 3000, .alpha = 0.01});
        // The cover needs 3000 ms to close, so the tale begins after one second of full dark.
        after(4000, visit, [this] { tellBattleEnd(post_, resultGroup_, [this] { leave(); }); });
    });
}

void BattleScreen::leave(bool repeat, const Value& clearReply) {
    // The way to the same stage is laid over the way back: replayMode names the scene, and the
    // entries of replayPost replace those of the same name, while the others stay.
    if (repeat && post_.endScenePost.has("replayMode")) {
        post_.endScene = post_.endScenePost["replayMode"].text("");
        for (const auto& [key, value] : Value(post_.endScenePost["replayPost"]).members())
            post_.endScenePost.set(key, value);
    }
    // After a first clear the map opens where the way goes on.
    if (clearReply.has("firstClear"))
        for (const char* last : {"lastChapterNo", "lastMapNo"})
            post_.endScenePost.remove(last);
    gm.bgm->stop(0);
    gm.sound->fadeOut(std::exchange(defeatTune_, 0));
    // What the fight still had to say would stand on the next screen.
    if (gm.setView(post_.endScene, post_.endScenePost, "radialWipe")) isStill_ = true;
    // There is no report when the start was refused or the fight was never built.
    if (report_) stagingHeroes(report_->staging());
}

}  // namespace

std::unique_ptr<View> makeBattle() { return std::make_unique<BattleScreen>(); }
