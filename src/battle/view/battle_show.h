// BattleShow: everything that is seen and heard of a fight. It watches the rules and draws what they tell,
// once a displayed frame; a fight goes on without it just the same.
#pragma once

#include "battle/battle.h"
#include "battle/view/camera.h"
#include "battle/view/face_row.h"
#include "battle/view/fighter_effects.h"
#include "battle/view/hud.h"
#include "battle/view/limelight.h"
#include "battle/view/number_show.h"
#include "battle/view/quake.h"
#include "battle/view/spoils.h"
#include "battle/view/stage_view.h"
#include "battle/view/triumph.h"

#include <set>

class BattleShow final : private BattleWatcher {
public:
    // In a fight that several share what the player does goes to the others first, and only his own heroes
    // obey him.
    struct Together {
        std::function<void(Actor&)> callSpecial;
        std::function<void(bool on)> setAuto;
        std::function<bool(const Actor&)> owns;
        std::function<bool(const Actor&)> isMissing;  // his player isn't there
    };
    struct Options {
        std::vector<std::string> grounds;  // a wave's field; one with "@" is shown mirrored
        bool isHudVisible = true;
        bool tintsEnemyHeroes = false;
        Hud::Rights rights = {};
        std::function<void()> withdraw = {};
        std::optional<Together> together = {};
    };
    BattleShow(const Ref<Group>& parent, Battle& battle, Options options);
    ~BattleShow() override;

    // After the steps of a displayed frame.
    void frame(int steps);
    double speed() const { return time_.speed; }
    // The field goes dark for a result; the ground stays, and the fighters for a tale.
    void fadeOut(bool withFighters = true);
    // When nothing but a special keeps the fight from its end, the ground turns white. How fast the fight
    // runs meanwhile.
    double endPace();
    void showTimeUp();
    // The gauge over a fighter's head, for whoever stages a scene with him.
    const Ref<BarGauge>& healthOf(const Actor& actor) { return stage_->viewOf(actor)->health(); }
    // The portrait of that place of the party.
    std::optional<Point> faceOf(int index) const { return faceRow_->placeOf(index); }
    void showHealth(const Actor& actor) { stage_->viewOf(actor)->showHealth(); }

    // Layers for whoever tells a story or shows a result over the fight.
    const Ref<Group>& root() const { return root_; }
    Hud& hud() { return *hud_; }
    const BattleTime& time() const { return time_; }

private:
    void onWave(int wave) override;
    void onHit(const Hit& hit) override;
    void onMiss(Actor& by, Actor& who, bool isDodged) override;
    void onBarrier(Actor& by, Actor& who, double absorbed) override;
    void onStatus(Actor& actor, const StatusEntry& entry) override;
    void onStatusEnd(Actor& actor, const StatusEntry& entry) override;
    void onHp(Actor& actor, double change) override;
    void onReady(Actor& actor) override;
    void onSpecial(Actor& actor) override;
    void onSpecialEnd(Actor& actor) override;
    void onDeath(Actor& actor, bool isSilent) override;
    void onRevival(Actor& fallen, Actor& actor) override;
    void onNumber(Actor& actor, double amount, NumberKind kind, bool critical) override;
    void onEffect(Actor& actor, EffectKind kind) override;
    void onDrop(Actor& actor, const std::vector<int>& items, double gold) override;
    void onSound(std::string_view name) override;
    void onVoice(Actor& actor, std::string_view key, int clip) override;
    void onArrow() override;
    void onWaveWon() override;
    void onEnd() override;

    void callSpecial(Actor& actor);
    void pause(bool isPaused);
    void drawGround(int wave);
    void buildFaces();
    void fallNight();
    void hideHealth();
    void showWinners();
    double musicVolume() const;

    Battle& battle_;
    const Options options_;
    BattleTime time_;
    double chosenSpeed_ = 1;  // by the player, for the time of the fight itself
    Flipbooks flipbooks_;
    Ref<Group> root_, world_, ground_, stageGroup_, stageLayer_, gaugeGroup_, front_, faces_, counters_,
        cutins_, pauseMenu_, buttons_;
    Ref<Rectangle> dawn_;   // before the end
    Ref<Rectangle> night_;  // between two waves
    std::unique_ptr<StageView> stage_;
    std::unique_ptr<Camera> camera_;
    std::unique_ptr<Limelight> limelight_;
    std::unique_ptr<NumberShow> numbers_;
    std::unique_ptr<FighterEffects> effects_;
    std::unique_ptr<Quake> quake_;
    std::unique_ptr<Spoils> spoils_;
    std::unique_ptr<Triumph> triumph_;  // once the fight is won
    std::unique_ptr<FaceRow> faceRow_;
    std::unique_ptr<Hud> hud_;
    std::set<std::string, std::less<>> sounds_;  // of this frame
    std::map<int, std::uint64_t> voices_;        // what each fighter says
};
