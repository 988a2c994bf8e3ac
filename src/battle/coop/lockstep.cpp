/*
 * Drives a battle frame by frame, either as the host, who decides, or as a guest, who repeats the
 * host's decisions at the same frames. In step() the deeds of the current frame come first, then
 * the message to the others, then frame_ advances and the battle steps; another order would shift
 * events against the frames they are told with. What the host tells is stored by frame for later
 * steps to read. onWave resets this state, after which the battle stands still until start().
 * goAlone ends the exchange for good.
 */
#include "battle/coop/lockstep.h"

#include "battle/stage.h"

#include <algorithm>

namespace {

constexpr int lag = 10;                 // frames that the others stay behind the host
constexpr int farBehind = 180;          // from there on they run at double speed
constexpr int longestHold = 600;        // steps without a word of the host
constexpr int longestWait = 1800;       // steps that a wave waits for a member
constexpr int longestGuestWait = 3600;  // and a member for the host
// The snapshot is taken after the battle's step and goes out with the message of the next one.
constexpr int snapshotEvery = 10;
constexpr int dissolveTime = 15;  // seconds

}  // namespace

// The battle must outlive this object, because the destructor still calls unwatch on it.
Lockstep::Lockstep(Battle& battle, Party party, Links links)
    : battle_(battle), shared_(battle), party_(std::move(party)), links_(std::move(links)) {
    // Members begin with 0, so they count as not yet arrived until they report a wave. Seats
    // without an account get no entry and are not waited for.
    for (const Seat& seat : party_.seats)
        if (seat.mid) waves_[seat.mid] = 0;
    battle_.watch(*this);
}

Lockstep::~Lockstep() { battle_.unwatch(*this); }

int Lockstep::memberOf(const Actor& actor) const {
    // The index counts from 1 and seats from 0, so hero 3 belongs to seats[2]. An index of 0 wraps
    // to a huge number and fails the range check.
    std::size_t place = std::size_t(actor.index - 1);
    bool hasSeat = actor.type == Side::player && !actor.clon && place < party_.seats.size();
    return hasSeat ? party_.seats[place].mid : 0;
}

bool Lockstep::owns(const Actor& actor) const { return memberOf(actor) == party_.self; }

bool Lockstep::isMissing(const Actor& actor) const {
    int mid = memberOf(actor);
    if (!mid || mid == party_.self) return false;
    auto reported = waves_.find(mid);
    // An entry vanishes from waves_ when its member leaves or is dropped, so a missing entry means
    // that he is gone.
    if (isAlone_ || reported == waves_.end()) return true;
    // Nobody is missed at once, and the host says nothing before a wave.
    return !hasStarted_ && waitedSteps_ >= fps && mid != party_.host && reported->second != wave_;
}

// True only if the member has at least one hero here and none of them is alive. A member without a
// hero is not fallen, so nothing is revived for him.
bool Lockstep::isFallen(int mid) const {
    bool hasHero = false;
    for (const Actor* actor : battle_.party()) {
        if (memberOf(*actor) != mid) continue;
        if (actor->aliveFlag) return false;
        hasHero = true;
    }
    return hasHero;
}

bool Lockstep::areOwnHeroesDown() const { return isFallen(party_.self); }

bool Lockstep::isHostSilent() const { return heldSteps_ >= fps && !isAlone_; }

int Lockstep::secondsLeft() const {
    if (!shared_.isPartyDown()) return -1;
    if (!isHost() && !isAlone_) return countDownLoad_;
    // Rounds up, so that 0 appears only when no step is left: 14 * fps + 1 steps still give 15, 14
    // * fps give 14.
    return (stepsToEnd_.value_or(countDownLoad_ * fps) + fps - 1) / fps;
}

// --- one step --------------------------------------------------------------------------------------------

void Lockstep::step() {
    if (battle_.isOver()) return;
    if (shared_.isHostDoubtful() && !isHost()) goAlone();
    // Remembered from before the step, since act() or lose() may end the fight in between.
    bool isFighting = battle_.isRunning();
    if (isFighting && !hasStarted_) return waitForWave();
    if (isFighting && mustHold()) return hold();
    heldSteps_ = 0;
    // Double speed lasts only while the gap is 180 frames or more; below that the guest runs
    // normally again.
    speed_ = !isHost() && !isAlone_ && frame_ > 0 && hostFrame_ - frame_ >= farBehind ? 2 : 1;
    if (hasStarted_) {
        act();
        // Telling comes after act(), so the message already holds this frame's deeds, and before
        // lose(), so the guests still get the count of 0 that ends their fight.
        isHost() ? tell() : ask();
        if (stepsToEnd_ && *stepsToEnd_ <= 0) shared_.lose();
        frame_++;
        // A guest starts at -10 and counts up to 0 without moving the battle. The first real step
        // has frame 1 on all devices.
        if (frame_ < 1) return;  // the lead that the host gets
        auto found = told_.find(frame_);
        // The entry stays in told_, because correct() needs its snapshot at the start of the next
        // step.
        if (isFighting && found != told_.end()) shared_.expect(found->second.health, found->second.gauges);
    }
    if (battle_.mode() == FightMode::nextWave) shared_.carry(carriedHealth_, carriedGauges_);
    battle_.step();
    if (hasStarted_ && isHost() && frame_ % snapshotEvery == 0) snapshot_ = shared_.snapshot();
    countDown();
}

bool Lockstep::mustHold() {
    if (isHost() || isAlone_ || isHurrying_) return false;
    // At frame 0 a guest needs word of frame 11 before he goes on: 10 - 10 <= 0 holds him, 11 - 10
    // does not.
    return hostFrame_ - lag <= frame_;
}

void Lockstep::hold() {
    speed_ = 1;
    // Requests still go out while the battle stands, and their repeat counters run on.
    ask();
    if (++heldSteps_ >= longestHold || isHostGone_) goAlone();
}

// Things happen between two steps: here, after the one that has their frame.
void Lockstep::act() {
    // Replaying comes first because actAsHost carries out its deeds at once while recording them
    // for this same frame. The other way round they would happen twice.
    replay();
    if (isHost() || isAlone_) actAsHost();
}

void Lockstep::replay() {
    if (!isHost()) correct();
    for (std::size_t i = 0; i < specials_.size(); i++) {
        if (specials_[i].frame != frame_) continue;
        for (Actor* actor : battle_.party())
            if (actor->index == specials_[i].index && !battle_.callSpecial(*actor)) {
                // The host saw this special succeed, so a refusal here is met by filling the gauge
                // and calling once more.
                battle_.fillGauge(*actor);
                battle_.callSpecial(*actor);
            }
    }
    for (std::size_t i = 0; i < revivals_.size(); i++)
        if (revivals_[i].frame == frame_) reviveAll(revivals_[i].mid);
    // An empty endFrame_ equals no frame, so nothing ends before the host has given up.
    if (endFrame_ == frame_ && shared_.isPartyDown()) shared_.lose();
}

// What the host saw after that step, before anybody did anything.
void Lockstep::correct() {
    // find() returns living actors only, so whoever has already died here does not fall a second
    // time.
    for (const Death& death : deaths_)
        if (death.frame == frame_)
            if (Actor* actor = shared_.find(death.name)) shared_.fell(*actor, death.isSilent);
    auto found = told_.find(frame_);
    if (found == told_.end()) return;
    shared_.place(found->second.snapshot);
    // Older entries go too, so frames that were passed over do not pile up.
    told_.erase(told_.begin(), std::next(found));
}

// Frames that an earlier host has ordered are left as they are.
void Lockstep::actAsHost() {
    // Example: the old host's last word was 41, so legacy_ is 41. A new host at frame 31 only
    // replays up to frame 40 and gives his first own orders at 41. Wishes that arrive meanwhile
    // stay in their lists.
    if (frame_ < legacy_ || !battle_.isRunning() || (stepsToEnd_ && *stepsToEnd_ <= 0)) return;
    for (Actor* actor : battle_.party())
        if (isAuto_ && owns(*actor) && actor->specialFlag) wantedSpecials_.push_back(actor->index);
    // The list is emptied whether or not the calls succeed, and only successful ones are recorded
    // for the guests. A guest whose wish was dropped asks again later.
    for (int index : std::exchange(wantedSpecials_, {}))
        for (Actor* actor : battle_.party())
            if (actor->index == index && battle_.callSpecial(*actor)) specials_.push_back({frame_, index});
    // Queued at each step until onRevival clears the flag; isFallen below ignores it while a hero
    // of his still lives.
    if (isRevivalPaid_) wantedRevivals_.push_back(party_.self);
    for (int mid : std::exchange(wantedRevivals_, {}))
        if (isFallen(mid)) {
            reviveAll(mid);
            revivals_.push_back({frame_, mid});
        }
}

void Lockstep::reviveAll(int mid) {
    // Checked once, before the loop: after the first hero is back the member no longer counts as
    // fallen, and his other heroes would be left out.
    if (!isFallen(mid)) return;
    for (std::size_t place = 0; place < party_.seats.size(); place++)
        if (party_.seats[place].mid == mid) {
            // Places without a hero have none in the party either.
            auto& all = battle_.party();
            // Turns the seat into a position in the party's list, which is what
            // SharedFight::revive expects. The two differ as soon as a seat before it has no hero.
            auto found = std::ranges::find(all, int(place) + 1, &Actor::index);
            if (found != all.end()) shared_.revive(std::size_t(found - all.begin()));
        }
}

// When nobody comes back in time, the host gives up for all; each of them does so after the same frame.
void Lockstep::countDown() {
    if (!shared_.isPartyDown()) {
        // Somebody is up again, so the next fall of the party starts from the full 15 seconds.
        stepsToEnd_.reset();
        countDownLoad_ = dissolveTime;
        return;
    }
    // Whoever leads from now on, or is alone, counts on from the last word of the host, not from where he
    // stands: until then somebody may have come back.
    if ((!isHost() && !isAlone_) || frame_ < toldUpTo_) return;
    // Without a running count it starts from the last number of seconds known, which for a new
    // host is the one his predecessor told.
    stepsToEnd_ = stepsToEnd_.value_or(countDownLoad_ * fps) - 1;
}

// --- before a wave ---------------------------------------------------------------------------------------

void Lockstep::onWave(int wave) {
    // isRevivalPaid_ is deliberately not among the fields reset here: a revival that was not used
    // in the old wave still counts in the new one. With revivalAsked_ at 0 it is asked for at
    // once.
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
        // Until open() or takeOver() the host lets time pass without starting or dropping anybody.
        if (isOpen_) waitAsHost();
    } else {
        waitAsGuest();
    }
}

void Lockstep::waitAsHost() {
    waves_[party_.self] = wave_;
    bool areAllHere = std::ranges::all_of(waves_, [&](const auto& entry) { return entry.second == wave_; });
    // The dropped members leave waves_, so the next step finds all the remaining ones here and
    // sends the start.
    if (!areAllHere && waitedSteps_ >= longestWait) dropMissing();
    if (!areAllHere) return;
    // It starts when these words have come back.
    say(Value::object({{"ms", true}, {"w", wave_}}));
    expectEcho();
}

void Lockstep::dropMissing() {
    // Collected first and erased afterwards, because erasing from waves_ inside the loop over it
    // would invalidate the iterator.
    Value missing = Value::list();
    for (const auto& [mid, wave] : waves_)
        if (wave != wave_) missing.push(mid);
    for (const Value& mid : missing.items()) {
        waves_.erase(mid.whole());
    }
    say(Value::object({{"tr", missing.dump()}}));
}

void Lockstep::waitAsGuest() {
    // Reports at steps 1, 61, 121 and so on, so that a lost report is made good.
    if (waitedSteps_ % again == 1) say(Value::object({{"nw", wave_}, {"ai", party_.self}}));
    if (isHostGone_ || waitedSteps_ >= longestGuestWait) goAlone();
}

// A host who doesn't hear his own words speaks to nobody.
void Lockstep::expectEcho() {
    // Counts messages since the last echo; start(), hearHost() and takeOver() set it back to 0.
    if (++unheardSteps_ >= longestHold) goAlone();
}

void Lockstep::start() {
    hasStarted_ = true;
    unheardSteps_ = 0;
    if (std::exchange(isWaitShown_, false) && links_.onWait) links_.onWait(false);
}

// --- what happens in the fight --------------------------------------------------------------------------

void Lockstep::onDeath(Actor& actor, bool isSilent) {
    // During the battle's step frame_ is already the new frame, so a guest applies this death
    // after his own step of the same number. The name is kept because a pointer would mean nothing
    // on another device.
    if (isHost() && hasStarted_) deaths_.push_back({frame_, SharedFight::nameOf(actor), isSilent});
}

void Lockstep::onSpecial(Actor& actor) {
    if (owns(actor)) askedSpecial_ = 0;
}

void Lockstep::onRevival(Actor&, Actor& actor) {
    // The payment is used up by the first own hero who returns; otherwise a later fall would be
    // undone without paying.
    if (owns(actor)) isRevivalPaid_ = false;
}

// --- what the player does --------------------------------------------------------------------------------

void Lockstep::callSpecial(const Actor& actor) {
    // Refused while an earlier request is pending, so that one tap too many does not call a second
    // special.
    if (!hasStarted_ || !owns(actor) || !actor.specialFlag || askedSpecial_) return;
    wantedSpecials_.push_back(actor.index);
}

void Lockstep::revive() {
    isRevivalPaid_ = true;
    revivalAsked_ = 0;
}

// --- who leads -------------------------------------------------------------------------------------------

void Lockstep::onLeft(int mid) {
    waves_.erase(mid);
    // Only a mark: the guest still plays the frames he was told of and goes alone when he must
    // hold, unless a new host is named before.
    if (mid == party_.host && !isHost()) isHostGone_ = true;
}

void Lockstep::onPresent(const std::vector<int>& members) {
    // This only removes members. The player himself stays, even if the list lacks him.
    std::erase_if(waves_, [&](const auto& entry) {
        return entry.first != party_.self && std::ranges::count(members, entry.first) == 0;
    });
    if (!isHost() && std::ranges::count(members, party_.host) == 0) isHostGone_ = true;
}

void Lockstep::goAlone() {
    // Set before the links are called, so a call back into goAlone from one of them does nothing.
    if (std::exchange(isAlone_, true)) return;
    told_.clear();
    if (std::exchange(isWaitShown_, false) && links_.onWait) links_.onWait(false);
    if (links_.leaveRoom) links_.leaveRoom();
    if (links_.onAlone) links_.onAlone();
}

void Lockstep::handOver() {
    if (isAlone_) return;
    if (isHost()) {
        // The next one in the party's order who still fights along.
        auto self = std::ranges::find(party_.seats, party_.self, &Seat::mid);
        // Turns the order so that it begins with the leaving host: seats A, B, C, D with C leaving
        // give C, D, A, B, and D is asked first.
        std::vector<Seat> others(self, party_.seats.end());
        others.insert(others.end(), party_.seats.begin(), self);
        // The successor gets waves_ as his waiting list and must not wait for the one who leaves.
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
    // A host has no lead to wait out, so a successor still in the negative frames begins at 0.
    if (frame_ < 0) frame_ = 0;
    stepsToEnd_.reset();
    if (links_.setHost) links_.setHost(true);
}
