/*
 * Lets the members of one drawn fight play it together inside this process and reports the first
 * point where their battles part. Each frame moves a shared clock and then gives each member a
 * turn: he serves his line, joins the room if he is not in yet, acts at random and steps his own
 * battle through the lockstep. The ledger compares checksums by wave and frame, and when all are
 * done their winnings are compared too. Members who have gone on alone are left out of both
 * comparisons.
 */
#include "arena/coop_trial.h"

#include "arena/drawn_fight.h"
#include "battle/coop/lockstep.h"
#include "battle/stage.h"
#include "engine/room_client.h"
#include "localserver/room_exchange.h"

using namespace localserver;

namespace {

constexpr int members = 5, firstAccount = 11;
constexpr double frameTime = 1000.0 / fps;
constexpr int longestFight = 20 * 60 * fps;

// What all that fight along must see alike: the whole state after each frame of each wave.
class Ledger {
public:
    // Nothing, or how it differs from what another has seen there.
    std::string compare(int who, int wave, int frame, std::uint64_t checksum, const std::string& alive) {
        // Whoever reaches a frame first sets the standard, as emplace leaves an existing entry
        // alone. If member 12 records wave 2, frame 300 and member 13 gets there later with
        // another checksum, the fault names both. They need not be there at the same time.
        auto [entry, isNew] = seen_.emplace(std::pair(wave, frame), Seen{who, checksum, alive});
        if (isNew || entry->second.checksum == checksum) return "";
        return "wave " + std::to_string(wave) + ", frame " + std::to_string(frame) + ": member " +
               std::to_string(who) + " sees " + alive + ", member " + std::to_string(entry->second.who) +
               " " + entry->second.alive;
    }

private:
    struct Seen {
        int who;
        std::uint64_t checksum;
        std::string alive;
    };
    std::map<std::pair<int, int>, Seen> seen_;
};

// Serves only the text of a fault; the checksum decides. Health is rounded up, so that a fighter
// with 0.2 left shows as 1 and is not taken for dead.
std::string standing(const Battle& battle) {
    std::string names;
    for (StageObject* object : battle.stage())
        if (const Actor* actor = asActor(object); actor && actor->aliveFlag)
            names += " " + SharedFight::nameOf(*actor) + ":" + numberText(std::ceil(actor->hp));
    return names;
}

class Room {
public:
    Room(const Content& content, std::uint64_t seed, CoopTrial& trial) : random_(seed), trial_(trial) {
        plan_ = drawFight(content, seed);
        plan_.isShared = true;
        plan_.canContinue = plan_.isAuto = false;
        plan_.timeLimit = 3599;
        plan_.mode = "ordeal";
        if (plan_.stageRule >= StageRule::lessonOnFire && plan_.stageRule <= StageRule::lostFight)
            plan_.stageRule = 0;
        plan_.party.resize(std::min<std::size_t>(plan_.party.size(), members));
        // One hero each: a drawn party of three seats members 11, 12 and 13. The member's number
        // goes into the hero's dataIndex, 11_7 for hero 7 of member 11, so that two members with
        // the same hero stay apart.
        for (std::size_t i = 0; i < plan_.party.size(); i++) {
            int mid = firstAccount + int(i);
            seats_.push_back({mid, plan_.party[i].no});
            plan_.party[i].dataIndex = std::to_string(mid) + "_" + std::to_string(plan_.party[i].no);
            exchange_.weather(mid) = {.delay = double(random_.between(0, 120)),
                                      .jitter = double(random_.between(0, 150)),
                                      .loss = random_.between(1, 4) == 1 ? 0.02 : 0};
        }
        // A loop of its own, since each player hands the seats to his lockstep while he is built,
        // and the list must be complete by then.
        for (const Lockstep::Seat& seat : seats_)
            players_.push_back(std::make_unique<Player>(*this, seat.mid));
    }

    std::string fight() {
        for (int frame = 0; frame < longestFight; frame++) {
            // The clock moves by the length of one frame, however long the machine took for it, so
            // that chance and time both follow from the seed.
            now_ += frameTime;
            bool isOver = true;
            for (auto& player : players_) {
                if (std::string fault = player->frame(); !fault.empty()) return fault;
                isOver &= player->battle.isOver() || player->isGone;
            }
            if (isOver) return judge();
        }
        return "the fight never ends";
    }

private:
    struct Player {
        Player(Room& itsRoom, int itsMid)
            : room(itsRoom),
              mid(itsMid),
              client([this](const std::string& user, const RoomKeys&,
                            RoomLine::Events events) { return room.exchange_.open(user, std::move(events)); },
                     [this] { return room.now_; }),
              battle(room.plan_),
              lockstep(battle, {room.seats_, mid, firstAccount},
                       {.send = [this](const Value& message) { client.sendPeerUpdate(message.dump()); },
                        .leaveRoom = [this] { client.disconnect(); },
                        .setHost = {},
                        .onWait = {},
                        .onAlone = [this] { room.trial_.alone++; },
                        .onStamp = {}}),
              random(room.random_.between(1, 1 << 30)),
              firstFrame(random.between(0, 5 * fps)) {
            client.setRecoveryAllowance(180);
            client.listen({.connection = [this](RoomResult result) { onConnection(result); },
                           .chat = [](const std::string&, const std::string&) {},
                           .peerUpdate =
                               [this](const std::string& sender, const std::string& text) {
                                   lockstep.receive(int(parseNumber(sender).value_or(0)), Value::parse(text));
                               },
                           .userJoined = [](const std::string&, const std::string&) {},
                           .userLeft =
                               [this](const std::string& user, const std::string&) {
                                   lockstep.onLeft(int(parseNumber(user).value_or(0)));
                               }});
            client.connect(std::to_string(mid));
        }

        // Only the first account makes a room once connected; the others return and wait in
        // frame() until its id is known. A recovered line needs nothing more here, and any other
        // failure sends the member on alone.
        void onConnection(RoomResult result) {
            if (result == RoomResult::CONNECTION_ERROR_RECOVERABLE) return client.recover();
            if (result == RoomResult::SUCCESS) {
                auto enter = [this](RoomResult, const RoomInfo& info) {
                    room.id_ = info.id;
                    client.joinRoom(info.id, [this](RoomResult, const RoomInfo& joined) {
                        client.subscribe(joined.id, [this](RoomResult, const RoomInfo&) { isIn = true; });
                    });
                };
                if (mid == firstAccount) return client.createRoom("trial", members, enter);
                return;
            }
            if (result != RoomResult::SUCCESS_RECOVERED) lockstep.goAlone();
        }

        std::string frame() {
            if (isGone) return "";
            client.step();
            if (!isIn) {
                if (mid != firstAccount && !room.id_.empty() && !std::exchange(hasAsked, true))
                    client.joinRoom(room.id_, [this](RoomResult, const RoomInfo& joined) {
                        client.subscribe(joined.id, [this](RoomResult, const RoomInfo&) { isIn = true; });
                    });
                return "";
            }
            // Counted only once he is in the room, so that members begin up to five seconds late,
            // each by his own draw.
            if (firstFrame-- > 0) return "";
            if (mid == firstAccount) lockstep.open();
            play();
            // A slow machine catches up with several steps a frame.
            int steps = random.between(1, 30) == 1   ? 0
                        : random.between(1, 30) == 1 ? 3
                                                     : int(lockstep.speed());
            // About one frame in thirty takes no step and another takes three, so members drift
            // apart in time. The ledger goes by frame numbers and is not misled by that.
            for (int i = 0; i < steps; i++)
                if (std::string fault = step(); !fault.empty()) return fault;
            return "";
        }

        std::string step() {
            std::uint64_t before = battle.steps();
            lockstep.step();
            // Where the battle did not move there is no new state to compare, and a member who is
            // alone may rightly go another way. So frames counts compared states, not all steps.
            if (battle.steps() == before || lockstep.isAlone() || !lockstep.isRunning()) return "";
            room.trial_.frames++;
            return room.ledger_.compare(mid, lockstep.wave(), lockstep.frame(), battle.checksum(),
                                        standing(battle));
        }

        void play() {
            for (Actor* actor : battle.party())
                if (actor->specialFlag && lockstep.owns(*actor) && random.between(1, 40) == 1) {
                    lockstep.callSpecial(*actor);
                    room.trial_.specials++;
                }
            // Else a fight that nobody can win would never end.
            bool mayRevive = room.now_ < 5 * 60'000;
            if (mayRevive && lockstep.areOwnHeroesDown() && lockstep.isRunning() &&
                random.between(1, 600) == 1) {
                lockstep.revive();
                room.trial_.revivals++;
            }
            auto& weather = room.exchange_.weather(mid);
            // A whole line breaks in one frame of 3000 on average and a broken one mends in one of
            // 120, so cuts are rare and short but may come at any point of the fight.
            if (weather.isCut ? random.between(1, 120) == 1 : random.between(1, 3000) == 1)
                weather.isCut = !weather.isCut;
            if (lockstep.isHost() && !lockstep.isAlone() && random.between(1, 4000) == 1) {
                room.trial_.handOvers++;
                lockstep.handOver();
                // Half of the hosts who hand over leave at once: frame() then does nothing for
                // them, and fight() counts them as done.
                isGone = random.between(1, 2) == 1;
            }
        }

        Room& room;
        const int mid;
        RoomClient client;
        Battle battle;
        Lockstep lockstep;
        Random random;
        int firstFrame;
        bool isIn = false, hasAsked = false, isGone = false;
    };

    // The first member who is not alone is the measure for the others, and wavesAgreed grows by
    // his waves once per fight, not once per member. Differences are added up for everybody, alone
    // or not.
    std::string judge() {
        const Player* first = nullptr;
        for (const auto& player : players_) {
            trial_.differences += player->lockstep.fight().differences();
            if (player->lockstep.isAlone()) continue;
            if (!first) {
                first = player.get();
                trial_.wavesAgreed += player->battle.wave();
                continue;
            }
            const BattleOutcome &one = first->battle.outcome(), &other = player->battle.outcome();
            if (one.end != other.end || one.killTally != other.killTally ||
                one.dropTally != other.dropTally || one.goldEarned != other.goldEarned)
                return "members " + std::to_string(first->mid) + " and " + std::to_string(player->mid) +
                       " have won different things";
        }
        return "";
    }

    // The order of these members counts: exchange_ takes its seed from random_ and refers to
    // keeper_, so both must exist before it.
    Random random_;
    CoopTrial& trial_;
    double now_ = 1;
    RoomKeeper keeper_;
    RoomExchange exchange_{keeper_, [this] { return now_; }, std::uint64_t(random_.between(1, 1 << 30))};
    BattlePlan plan_;
    std::vector<Lockstep::Seat> seats_;
    std::string id_;
    Ledger ledger_;
    // Last, so that players are destroyed while the exchange and clock their callbacks use still
    // exist. The callbacks also hold the player's address, which the pointers keep fixed.
    std::vector<std::unique_ptr<Player>> players_;
};

}  // namespace

std::string tryTogether(const Content& content, std::uint64_t seed, CoopTrial& trial) {
    return Room(content, seed, trial).fight();
}
