#include "battle/coop/lockstep.h"

#include "battle/stage.h"

#include <algorithm>

namespace {

constexpr int lag = 10;                 // frames that the others stay behind the host
constexpr int farBehind = 180;          // from there on they run at double speed
constexpr int longestHold = 600;        // steps without a word of the host
constexpr int longestWait = 1800;       // steps that a wave waits for a member
constexpr int longestGuestWait = 3600;  // and a member for the host
constexpr int again = 60;               // steps until a request that was not carried out is made again
constexpr int snapshotEvery = 10;
constexpr int dissolveTime = 15;  // seconds

template <typename Entry, typename Write>
std::string listText(const std::vector<Entry>& entries, Write&& write) {
    Value list = Value::list();
    for (const Entry& entry : entries)
        list.push(write(entry));
    return list.dump();
}

// A list within a message is text once more.
Value inner(const Value& text) { return Value::parse(text.text("")); }

}  // namespace

Lockstep::Lockstep(Battle& battle, Party party, Links links)
    : battle_(battle), shared_(battle), party_(std::move(party)), links_(std::move(links)) {
    for (const Seat& seat : party_.seats)
        if (seat.mid) waves_[seat.mid] = 0;
    battle_.watch(*this);
}

Lockstep::~Lockstep() { battle_.unwatch(*this); }

bool Lockstep::owns(const Actor& actor) const {
    std::size_t place = std::size_t(actor.index - 1);
    return actor.type == Side::player && !actor.clon && place < party_.seats.size() &&
           party_.seats[place].mid == party_.self;
}

bool Lockstep::isFallen(int mid) const {
    bool hasHero = false;
    for (const Actor* actor : battle_.party()) {
        std::size_t place = std::size_t(actor->index - 1);
        if (place >= party_.seats.size() || party_.seats[place].mid != mid) continue;
        if (actor->aliveFlag) return false;
        hasHero = true;
    }
    return hasHero;
}

bool Lockstep::areOwnHeroesDown() const { return isFallen(party_.self); }

int Lockstep::secondsLeft() const {
    if (!shared_.isPartyDown()) return -1;
    if (!isHost() && !isAlone_) return countDownLoad_;
    return (stepsToEnd_.value_or(dissolveTime * fps) + fps - 1) / fps;
}

// --- one step --------------------------------------------------------------------------------------------

void Lockstep::step() {
    if (battle_.isOver()) return;
    if (shared_.isHostDoubtful() && !isHost()) goAlone();
    bool isFighting = battle_.mode() == 1;
    if (isFighting && !hasStarted_) return waitForWave();
    if (isFighting && mustHold()) return hold();
    heldSteps_ = 0;
    speed_ = !isHost() && !isAlone_ && frame_ > 0 && hostFrame_ - frame_ >= farBehind ? 2 : 1;
    if (hasStarted_) {
        act();
        isHost() ? tell() : ask();
        if (stepsToEnd_ && *stepsToEnd_ <= 0) shared_.lose();
        frame_++;
        if (frame_ < 1) return;  // the lead that the host gets
        auto found = told_.find(frame_);
        if (isFighting && found != told_.end()) shared_.expect(found->second.health, found->second.gauges);
    }
    if (battle_.mode() == 91) shared_.carry(carriedHealth_, carriedGauges_);
    battle_.step();
    if (hasStarted_ && isHost() && frame_ % snapshotEvery == 0) snapshot_ = shared_.snapshot();
    countDown();
}

bool Lockstep::mustHold() {
    if (isHost() || isAlone_ || isHurrying_) return false;
    return hostFrame_ - lag <= frame_;
}

void Lockstep::hold() {
    speed_ = 1;
    ask();
    if (++heldSteps_ >= longestHold || isHostGone_) goAlone();
}

// Things happen between two steps: here, after the one that has their frame.
void Lockstep::act() {
    replay();
    if (isHost() || isAlone_) actAsHost();
}

void Lockstep::replay() {
    if (!isHost()) correct();
    for (std::size_t i = 0; i < specials_.size(); i++) {
        if (specials_[i].frame != frame_) continue;
        for (Actor* actor : battle_.party())
            if (actor->index == specials_[i].index && !battle_.callSpecial(*actor)) {
                battle_.fillGauge(*actor);
                battle_.callSpecial(*actor);
            }
    }
    for (std::size_t i = 0; i < revivals_.size(); i++)
        if (revivals_[i].frame == frame_) reviveAll(revivals_[i].mid);
    if (endFrame_ == frame_ && shared_.isPartyDown()) shared_.lose();
}

// What the host saw after that step, before anybody did anything.
void Lockstep::correct() {
    for (const Death& death : deaths_)
        if (death.frame == frame_)
            if (Actor* actor = shared_.find(death.name)) shared_.fell(*actor, death.isSilent);
    auto found = told_.find(frame_);
    if (found == told_.end()) return;
    shared_.place(found->second.snapshot);
    told_.erase(told_.begin(), std::next(found));
}

// Frames that an earlier host has ordered are left as they are.
void Lockstep::actAsHost() {
    if (frame_ < legacy_ || battle_.mode() != 1 || (stepsToEnd_ && *stepsToEnd_ <= 0)) return;
    for (Actor* actor : battle_.party())
        if (isAuto_ && owns(*actor) && actor->specialFlag) wantedSpecials_.push_back(actor->index);
    for (int index : std::exchange(wantedSpecials_, {}))
        for (Actor* actor : battle_.party())
            if (actor->index == index && battle_.callSpecial(*actor)) specials_.push_back({frame_, index});
    for (int mid : std::exchange(wantedRevivals_, {}))
        if (isFallen(mid)) {
            reviveAll(mid);
            revivals_.push_back({frame_, mid});
        }
}

void Lockstep::reviveAll(int mid) {
    if (!isFallen(mid)) return;
    for (std::size_t place = 0; place < party_.seats.size(); place++)
        if (party_.seats[place].mid == mid) {
            // Places without a hero have none in the party either.
            auto& all = battle_.party();
            auto found = std::ranges::find(all, int(place) + 1, &Actor::index);
            if (found != all.end()) shared_.revive(std::size_t(found - all.begin()));
        }
}

// When nobody comes back in time, the host gives up for all; each of them does so after the same frame.
void Lockstep::countDown() {
    if (!shared_.isPartyDown()) {
        stepsToEnd_.reset();
        return;
    }
    if (!isHost() && !isAlone_) return;
    stepsToEnd_ = stepsToEnd_.value_or(dissolveTime * fps) - 1;
}

// --- before a wave ---------------------------------------------------------------------------------------

void Lockstep::onWave(int wave) {
    wave_ = wave;
    hasStarted_ = isHurrying_ = isWaitShown_ = false;
    frame_ = isHost() ? 0 : -lag;
    hostFrame_ = toldUpTo_ = legacy_ = waitedSteps_ = heldSteps_ = askedSpecial_ = revivalAsked_ =
        unheardSteps_ = 0;
    stepsToEnd_.reset();
    endFrame_.reset();
    countDownLoad_ = dissolveTime;
    specials_.clear();
    revivals_.clear();
    deaths_.clear();
    told_.clear();
    wantedSpecials_.clear();
    carriedHealth_ = carriedGauges_ = snapshot_ = {};
}

void Lockstep::waitForWave() {
    if (isAlone_) return start();
    if (!std::exchange(isWaitShown_, true) && links_.onWait) links_.onWait(true);
    waitedSteps_++;
    if (isHost()) {
        if (isOpen_) waitAsHost();
    } else {
        waitAsGuest();
    }
}

void Lockstep::waitAsHost() {
    waves_[party_.self] = wave_;
    bool areAllHere = std::ranges::all_of(waves_, [&](const auto& entry) { return entry.second == wave_; });
    if (!areAllHere && waitedSteps_ >= longestWait) dropMissing();
    if (!areAllHere) return;
    // It starts when these words have come back.
    say(Value::object({{"ms", true}, {"w", wave_}}));
    if (++unheardSteps_ >= longestHold) goAlone();
}

void Lockstep::dropMissing() {
    Value missing = Value::list();
    for (const auto& [mid, wave] : waves_)
        if (wave != wave_) missing.push(mid);
    for (const Value& mid : missing.items()) {
        waves_.erase(mid.whole());
    }
    say(Value::object({{"tr", missing.dump()}}));
}

void Lockstep::waitAsGuest() {
    if (waitedSteps_ % again == 1) say(Value::object({{"nw", wave_}, {"ai", party_.self}}));
    if (isHostGone_ || waitedSteps_ >= longestGuestWait) goAlone();
}

void Lockstep::start() {
    hasStarted_ = true;
    unheardSteps_ = 0;
    if (std::exchange(isWaitShown_, false) && links_.onWait) links_.onWait(false);
}

// --- what the host tells ---------------------------------------------------------------------------------

void Lockstep::onDeath(Actor& actor, bool isSilent) {
    if (isHost() && hasStarted_) deaths_.push_back({frame_, SharedFight::nameOf(actor), isSilent});
}

void Lockstep::onSpecial(Actor& actor) {
    if (owns(actor)) askedSpecial_ = 0;
}

void Lockstep::onRevival(Actor&, Actor& actor) {
    if (owns(actor)) isRevivalPaid_ = false;
}

// All that players and fate have done in this wave, each with its frame.
Value Lockstep::deeds() const {
    Value message = Value::object();
    if (!specials_.empty())
        message.set("ss", listText(specials_, [](const Special& special) {
                        return Value::object({{"frame", special.frame}, {"index", special.index}});
                    }));
    if (!revivals_.empty())
        message.set("rls", listText(revivals_, [](const Revival& revival) {
                        return Value::object({{"frame", revival.frame}, {"mid", revival.mid}});
                    }));
    if (!deaths_.empty())
        message.set(
            "did", listText(deaths_, [](const Death& death) {
                return Value::object({{"cid", death.name}, {"frame", death.frame}, {"vs", death.isSilent}});
            }));
    return message;
}

void Lockstep::tell() {
    if (isAlone_) return;
    Value message = deeds();
    message.set("tf", frame_ + 1);
    if (battle_.mode() == 90 || battle_.mode() == 91) {
        message.set("nm", true);
        message.set("phpl", shared_.carried(true).dump());
        message.set("penl", shared_.carried(false).dump());
    }
    if (!stamp_.empty()) {
        message.set("stp", std::exchange(stamp_, {}));
        message.set("stpid", party_.self);
    }
    if (shared_.isPartyDown()) message.set("mcd", std::max(0, secondsLeft()));
    auto addList = [&](const char* key, const Value& list) {
        if (!list.empty()) message.set(key, Value::object({{"tf", frame_}, {"list", list.dump()}}));
    };
    addList("hpDataList", shared_.takeHealthOfStep());
    addList("enDataList", shared_.takeGaugesOfStep());
    if (Value snapshot = std::exchange(snapshot_, {}); !snapshot.isAbsent())
        message.set("mcdata",
                    Value::object({{"tf", frame_}, {"rt", battle_.timeLeft()}, {"list", snapshot.dump()}}));
    say(std::move(message));
    // Without an echo of his own words he speaks to nobody.
    if (++unheardSteps_ >= longestHold) goAlone();
}

// What a guest wants of the host; again, when nothing has come of it.
void Lockstep::ask() {
    if (isAlone_) return;
    Value message = Value::object();
    bool isReady = false;
    int index = 0;
    for (const Actor* actor : battle_.party())
        if (owns(*actor) && actor->specialFlag) {
            isReady = true;
            index = actor->index;
        }
    if (isAuto_ && isReady && !askedSpecial_) wantedSpecials_.push_back(index);
    if (askedSpecial_ && ++askedSpecial_ > again) askedSpecial_ = 0;
    if (!wantedSpecials_.empty()) {
        message.set("cs", listText(std::exchange(wantedSpecials_, {}), [](int wanted) {
                        return Value::object({{"index", wanted}});
                    }));
        askedSpecial_ = 1;
    }
    if (isRevivalPaid_ && revivalAsked_++ % again == 0)
        message.set("rl", Value::list({Value::object({{"mid", party_.self}, {"wave", wave_}})}).dump());
    if (!stamp_.empty()) {
        message.set("stp", std::exchange(stamp_, {}));
        message.set("stpid", party_.self);
    }
    if (message.empty()) return;
    message.set("wave", wave_);
    say(std::move(message));
}

void Lockstep::say(Value message) {
    if (!isAlone_ && links_.send) links_.send(message);
}

// --- what the player does --------------------------------------------------------------------------------

void Lockstep::callSpecial(const Actor& actor) {
    if (!hasStarted_ || !owns(actor) || !actor.specialFlag || askedSpecial_) return;
    wantedSpecials_.push_back(actor.index);
}

void Lockstep::revive() {
    isRevivalPaid_ = true;
    revivalAsked_ = 0;
    if (isHost() || isAlone_) wantedRevivals_.push_back(party_.self);
}

// --- what the others say ---------------------------------------------------------------------------------

void Lockstep::receive(int sender, const Value& message) {
    if (isAlone_) return;
    if (message.has("stp") && sender != party_.self && links_.onStamp)
        links_.onStamp(sender, message["stp"].text(""));
    if (sender == party_.host) return hearHost(message);
    if (isHost()) hearGuest(sender, message);
}

void Lockstep::hearGuest(int sender, const Value& message) {
    if (message["ai"].whole() == sender && waves_.contains(sender)) waves_[sender] = message["nw"].whole();
    if (message["wave"].whole() != wave_) return;
    const Value specials = inner(message["cs"]), revivals = inner(message["rl"]);
    for (const Value& wish : specials.items()) {
        std::size_t place = std::size_t(wish["index"].whole() - 1);
        bool isHis = place < party_.seats.size() && party_.seats[place].mid == sender;
        if (isHis && wantedSpecials_.size() < party_.seats.size()) wantedSpecials_.push_back(int(place) + 1);
    }
    bool wantsBack = !revivals.empty() && std::ranges::count(wantedRevivals_, sender) == 0;
    if (wantsBack && isFallen(sender)) wantedRevivals_.push_back(sender);
}

void Lockstep::hearHost(const Value& message) {
    if (message.has("ms") && !hasStarted_ && battle_.mode() == 1 && message["w"].whole(wave_) == wave_)
        start();
    if (isHost()) {
        unheardSteps_ = 0;
        return;
    }
    if (message.has("tr")) {
        const Value missing = inner(message["tr"]);
        for (const Value& mid : missing.items())
            if (mid.whole() == party_.self) return goAlone();
    }
    if (message.has("roomDelete")) return goAlone();
    // Between two waves he may still speak of the old one.
    if (hasStarted_ && message.has("tf")) follow(message);
    if (!message.has("ch")) return;
    party_.host = message["ch"].whole();
    isHostGone_ = false;
    if (party_.host == party_.self) takeOver(inner(message["chl"]));
}

void Lockstep::follow(const Value& message) {
    constexpr int longestWave = 3600 * fps;
    int frame = message["tf"].whole();
    if (frame < 0 || frame > 2 * longestWave) return;
    hostFrame_ = frame;
    toldUpTo_ = std::max(toldUpTo_, frame);
    takeDeeds(message);
    if (message.has("ch")) return;
    Told& told = told_[frame - 1];
    told = {.health = Value::list(), .gauges = Value::list(), .snapshot = {}};
    auto take = [&](const char* key, Value& list) {
        if (message[key]["tf"].whole() == frame - 1) list = inner(message[key]["list"]);
    };
    take("hpDataList", told.health);
    take("enDataList", told.gauges);
    take("mcdata", told.snapshot);
    if (message.has("mcd")) countDownLoad_ = message["mcd"].whole();
    if (message.has("mcd") && countDownLoad_ <= 0 && !endFrame_) endFrame_ = frame - 1;
    if (message.has("nm")) {
        isHurrying_ = true;
        carriedHealth_ = inner(message["phpl"]);
        carriedGauges_ = inner(message["penl"]);
    }
}

void Lockstep::takeDeeds(const Value& message) {
    auto read = [&](const char* key, auto& entries, auto&& take) {
        if (!message.has(key)) return;
        entries.clear();
        const Value list = inner(message[key]);
        for (const Value& entry : list.items())
            entries.push_back(take(entry));
    };
    read("ss", specials_, [](const Value& entry) {
        return Special{entry["frame"].whole(), entry["index"].whole()};
    });
    read("rls", revivals_, [](const Value& entry) {
        return Revival{entry["frame"].whole(), entry["mid"].whole()};
    });
    read("did", deaths_, [](const Value& entry) {
        return Death{entry["frame"].whole(), entry["cid"].text(""), entry["vs"].isGiven()};
    });
}

// --- who leads -------------------------------------------------------------------------------------------

void Lockstep::onLeft(int mid) {
    waves_.erase(mid);
    if (mid == party_.host && !isHost()) isHostGone_ = true;
}

void Lockstep::onPresent(const std::vector<int>& members) {
    std::erase_if(waves_, [&](const auto& entry) {
        return entry.first != party_.self && std::ranges::count(members, entry.first) == 0;
    });
}

void Lockstep::goAlone() {
    if (std::exchange(isAlone_, true)) return;
    told_.clear();
    if (isRevivalPaid_) wantedRevivals_.push_back(party_.self);
    if (std::exchange(isWaitShown_, false) && links_.onWait) links_.onWait(false);
    if (links_.leaveRoom) links_.leaveRoom();
    if (links_.onAlone) links_.onAlone();
}

void Lockstep::handOver() {
    if (isAlone_) return;
    if (isHost()) {
        // The next one in the party's order who still fights along.
        auto self = std::ranges::find(party_.seats, party_.self, &Seat::mid);
        std::vector<Seat> others(self, party_.seats.end());
        others.insert(others.end(), party_.seats.begin(), self);
        waves_.erase(party_.self);
        for (const Seat& seat : others) {
            if (!seat.mid || seat.mid == party_.self || !waves_.contains(seat.mid)) continue;
            Value waves = Value::object();
            for (const auto& [mid, wave] : waves_)
                waves.set(std::to_string(mid), wave);
            if (links_.setHost) links_.setHost(false);
            Value message = deeds();
            if (hasStarted_) message.set("tf", frame_);
            message.set("ch", seat.mid);
            message.set("chl", waves.dump());
            say(std::move(message));
            break;
        }
    }
    goAlone();
}

void Lockstep::takeOver(const Value& waves) {
    waves_.clear();
    for (const auto& [mid, wave] : waves.members())
        if (int who = int(parseNumber(mid).value_or(0))) waves_[who] = wave.whole();
    isOpen_ = true;
    legacy_ = toldUpTo_;
    unheardSteps_ = waitedSteps_ = 0;
    if (frame_ < 0) frame_ = 0;
    stepsToEnd_.reset();
    if (isRevivalPaid_) wantedRevivals_.push_back(party_.self);
    if (links_.setHost) links_.setHost(true);
}
