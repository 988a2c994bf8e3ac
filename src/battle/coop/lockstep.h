// Lockstep: one member's part in a fight that up to five players see at once, each on his own device. The
// host steps freely and tells after each step what it has done; the others follow ten frames behind, so that
// they always know what comes. Whatever a player does goes to the host, who says at which frame it happens.
//
// Who hears nothing from the host for long, or is left behind, goes on alone. A host who leaves hands his
// part to the next member.
#pragma once

#include "battle/coop/shared_fight.h"

#include <map>

class Lockstep final : private BattleWatcher {
public:
    // In the order of the party: the hero at a place is his.
    struct Seat {
        Seat(int itsMid, int itsHero) : mid(itsMid), hero(itsHero) {}
        Seat(const std::pair<int, int>& seat) : Seat(seat.first, seat.second) {}

        int mid;  // account; 0: nobody
        int hero;
    };
    struct Party {
        std::vector<Seat> seats;
        int self = 0, host = 0;
    };
    // What it asks of whoever runs it. All of them may be missing.
    struct Links {
        std::function<void(const Value& message)> send;
        std::function<void()> leaveRoom;             // without a word
        std::function<void(bool isHost)> setHost;    // this device leads from now on, or no more
        std::function<void(bool isWaiting)> onWait;  // for the others, before a wave
        std::function<void()> onAlone;
        std::function<void(int mid, const std::string& stamp)> onStamp;
    };

    Lockstep(Battle& battle, Party party, Links links);
    ~Lockstep() override;

    // The host's first wave waits until his guests may come.
    void open() { isOpen_ = true; }
    // In place of the battle's own step.
    void step();
    double speed() const { return speed_; }

    // A message of another member, or one's own that has come back; and who is in the room.
    void receive(int sender, const Value& message);
    void onLeft(int mid);
    void onPresent(const std::vector<int>& members);
    // The room is gone.
    void goAlone();
    // The application is left: another one leads, and this device goes on by itself.
    void handOver();

    // What the player does. Only his own heroes obey him.
    void callSpecial(const Actor& actor);
    void setAuto(bool on) { isAuto_ = on; }
    void revive();  // paid for: in this wave or, when that is over, in the next
    bool isRevivalPaid() const { return isRevivalPaid_; }
    void sendStamp(const std::string& name) { stamp_ = name; }

    bool isHost() const { return party_.host == party_.self; }
    bool isAlone() const { return isAlone_; }
    bool isRunning() const { return hasStarted_; }
    // The fight has stood still for a second, because the host says nothing.
    bool isHostSilent() const;
    bool owns(const Actor& actor) const;
    bool areOwnHeroesDown() const;
    // Whose hero it is has left, or isn't in this wave yet.
    bool isMissing(const Actor& actor) const;
    // Until the party is dissolved, while all of it is down; -1 at other times.
    int secondsLeft() const;

    // Who has dealt how much in the last wave, as the host has counted; absent on his own device.
    const Value& damageStats() const { return damageStats_; }

    int wave() const { return wave_; }
    int frame() const { return frame_; }
    const SharedFight& fight() const { return shared_; }

private:
    static constexpr int again = 60;  // steps until a request that was not carried out is made again

    struct Special {
        int frame, index;
        bool operator==(const Special&) const = default;
    };
    struct Revival {
        int frame, mid;
        bool operator==(const Revival&) const = default;
    };
    struct Death {
        int frame;
        std::string name;
        bool isSilent;
    };
    struct Told {
        Value health, gauges, snapshot;
    };

    void onWave(int wave) override;
    void onDeath(Actor& actor, bool isSilent) override;
    void onSpecial(Actor& actor) override;
    void onRevival(Actor& fallen, Actor& actor) override;

    void waitForWave();
    void waitAsHost();
    void waitAsGuest();
    void start();
    void expectEcho();
    bool mustHold();
    void hold();
    void act();
    void actAsHost();
    void replay();
    void correct();
    Value deeds() const;
    void tell();
    void ask();
    void countDown();
    void dropMissing();

    void hearHost(const Value& message);
    void follow(const Value& message);
    void takeDeeds(const Value& message);
    void hearGuest(int sender, const Value& message);
    void takeOver(const Value& waves);
    int memberOf(const Actor& actor) const;  // 0: nobody's
    bool isFallen(int mid) const;
    void reviveAll(int mid);
    void say(Value message);

    Battle& battle_;
    SharedFight shared_;
    Party party_;
    const Links links_;

    int wave_ = 1;
    int frame_ = 0;      // of this wave, as the host counts
    int hostFrame_ = 0;  // the last one that he has told of
    int toldUpTo_ = 0;   // the latest that any host has told of
    int legacy_ = 0;     // frames that an earlier host has ordered
    double speed_ = 1;
    bool isOpen_ = false, hasStarted_ = false, isAlone_ = false, isHurrying_ = false, isWaitShown_ = false;
    bool isHostGone_ = false;
    int heldSteps_ = 0, waitedSteps_ = 0, unheardSteps_ = 0;
    std::map<int, int> waves_;  // that the members who are still there have reported

    // What happened in this wave, and when.
    std::vector<Special> specials_;
    std::vector<Revival> revivals_;
    std::vector<Death> deaths_;
    std::map<int, Told> told_;  // by frame, until it is used
    Value carriedHealth_, carriedGauges_;
    Value snapshot_;
    Value damageStats_;
    bool isDamageTold_ = false;

    // What shall happen.
    std::vector<int> wantedSpecials_, wantedRevivals_;
    int askedSpecial_ = 0;  // steps since the own special was asked for; 0: it was not
    bool isAuto_ = false, isRevivalPaid_ = false;
    int revivalAsked_ = 0;
    std::string stamp_;
    std::optional<int> stepsToEnd_;  // while the whole party is down
    int countDownLoad_ = 15;         // seconds, as the host counts them
    std::optional<int> endFrame_;    // after which he has given up
};
