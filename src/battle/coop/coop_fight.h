// CoopFight: what a fight needs of the room while several players share it. It lets the guests in, keeps the
// fight in step with theirs, shows whom everybody waits for and their stamps, and offers the player whose
// hero has fallen to bring him back.
#pragma once

#include "battle/coop/lockstep.h"
#include "battle/flow/battle_post.h"
#include "battle/flow/continue_offer.h"
#include "battle/view/battle_show.h"
#include "engine/life.h"

class CoopFight {
public:
    // Listens to the room from the moment on in which the player enters the fight.
    CoopFight(const BattlePost& post, Owner visit);
    // Leaves the room.
    ~CoopFight();

    using Seats = std::vector<Lockstep::Seat>;
    void begin(Battle& battle, Seats seats);
    void show(BattleShow& show, const Ref<Group>& layer, std::function<void()> retreat);

    // In place of the battle's own.
    void step() { lockstep_->step(); }
    double speed() const { return lockstep_->speed(); }
    // Once a displayed frame.
    void frame();
    // Who has dealt how much, as the host has counted.
    void takeDamage(BattleOutcome& outcome) const;
    // The player leaves the application or the fight: the others go on without him.
    void handOver();

    // What the player does in the show.
    BattleShow::Together controls();

private:
    void letGuestsIn();
    void askWhoIsThere();
    void hear(int sender, const Value& message);
    void showWait();
    void tellAlone();
    void showCountDown();
    void offerRevival();
    void drawStampObjFunc(int mid, const std::string& name);

    const BattlePost post_;
    const Owner visit_;
    const int self_, host_;
    const std::string roomId_;
    std::vector<std::pair<int, Value>> early_;  // before there was a fight
    bool isRoomLost_ = false;

    Battle* battle_ = nullptr;
    BattleShow* show_ = nullptr;
    std::function<void()> retreat_;
    Seats seats_;
    std::unique_ptr<Lockstep> lockstep_;
    std::shared_ptr<ContinueOffer> offer_;
    Ref<Group> layer_;
    Ref<Text> waitText_, reliveStay_;
    Ref<Group> countDown_;
    int shownSeconds_ = -1;
    std::string waitWords_;
    bool isWaiting_ = false;  // for the others, before a wave
    bool areGuestsIn_ = false;
};
