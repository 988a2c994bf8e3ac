// What the members of a shared fight tell each other.
#include "battle/coop/lockstep.h"
#include "battle/stage.h"

#include <algorithm>

namespace {

// Writes the entries as the text of a list, the form that inner() reads back.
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

// All that players and fate have done in this wave, each with its frame.
Value Lockstep::deeds() const {
    // The lists hold the whole wave, not just the last step, so a lost message is made good by the
    // next. Empty lists are left out, and takeDeeds then keeps what it has.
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
    // The message names the frame to come: after frame 40 it says 41, and the lists below carry 40
    // as their own frame.
    message.set("tf", frame_ + 1);
    for (auto& [key, draws] : shared_.takeDraws())
        message.set(key, std::move(draws));
    bool isWon = battle_.outcome().end == BattleEnd::won;
    // The exchange is reached only once the battle is won, so the damage goes out a single time.
    if (isWon && !std::exchange(isDamageTold_, true)) message.set("sd", shared_.damageStats().dump());
    if (battle_.mode() == FightMode::waveWon || battle_.mode() == FightMode::nextWave) {
        message.set("nm", true);
        message.set("phpl", shared_.carried(true).dump());
        message.set("penl", shared_.carried(false).dump());
    }
    if (!stamp_.empty()) {
        message.set("stp", std::exchange(stamp_, {}));
        message.set("stpid", party_.self);
    }
    // The key is present only while the whole party is down. A value of 0 makes the guests give up
    // at this same frame.
    if (shared_.isPartyDown()) message.set("mcd", std::max(0, secondsLeft()));
    auto addList = [&](const char* key, const Value& list) {
        // An empty list is not sent. follow() then assumes an empty one, which means that nothing
        // changed, not that nothing is known.
        if (!list.empty()) message.set(key, Value::object({{"tf", frame_}, {"list", list.dump()}}));
    };
    addList("hpDataList", shared_.takeHealthOfStep());
    addList("enDataList", shared_.takeGaugesOfStep());
    // Taken out of snapshot_, so one picture is sent once, while most messages go without.
    if (Value snapshot = std::exchange(snapshot_, {}); !snapshot.isAbsent())
        message.set("mcdata",
                    Value::object({{"tf", frame_}, {"rt", battle_.timeLeft()}, {"list", snapshot.dump()}}));
    say(std::move(message));
    expectEcho();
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
    // Tested before the counter below moves, so automatic play asks again one step after the old
    // request has expired.
    if (isAuto_ && isReady && !askedSpecial_) wantedSpecials_.push_back(index);
    // Set to 1 with the request, it reaches 61 after sixty more steps and falls back to 0, which
    // allows a new request. onSpecial clears it earlier when the special really happens.
    if (askedSpecial_ && ++askedSpecial_ > again) askedSpecial_ = 0;
    if (!wantedSpecials_.empty()) {
        message.set("cs", listText(std::exchange(wantedSpecials_, {}), [](int wanted) {
                        return Value::object({{"index", wanted}});
                    }));
        askedSpecial_ = 1;
    }
    // Asks at counts 0, 60, 120 and so on until onRevival clears the payment.
    if (isRevivalPaid_ && revivalAsked_++ % again == 0)
        message.set("rl", Value::list({Value::object({{"mid", party_.self}, {"wave", wave_}})}).dump());
    if (!stamp_.empty()) {
        message.set("stp", std::exchange(stamp_, {}));
        message.set("stpid", party_.self);
    }
    if (message.empty()) return;
    // Added only after the check for emptiness, as otherwise a message would go out at each step.
    message.set("wave", wave_);
    say(std::move(message));
}

void Lockstep::say(Value message) {
    if (!isAlone_ && links_.send) links_.send(message);
}

// --- what the others say ---------------------------------------------------------------------------------

void Lockstep::receive(int sender, const Value& message) {
    if (isAlone_) return;
    // One's own messages come back as well, and one's own stamp is not reported again.
    if (message.has("stp") && sender != party_.self && links_.onStamp)
        links_.onStamp(sender, message["stp"].text(""));
    // Only members still in waves_ are updated, so a dropped one does not get back in by reporting
    // late.
    if (message["ai"].whole() == sender && waves_.contains(sender)) waves_[sender] = message["nw"].whole();
    // This includes the host's own words on his own device; their return starts his wave and
    // proves that he is heard.
    if (sender == party_.host) return hearHost(message);
    if (isHost()) hearGuest(sender, message);
}

void Lockstep::hearGuest(int sender, const Value& message) {
    // Wishes for another wave are out of date, as their indices and falls belong to a fight that
    // is over or not yet begun.
    if (message["wave"].whole() != wave_) return;
    const Value specials = inner(message["cs"]), revivals = inner(message["rl"]);
    for (const Value& wish : specials.items()) {
        std::size_t place = std::size_t(wish["index"].whole() - 1);
        // A member may only call heroes of his own seats. Index 0 becomes a huge place here and is
        // refused as well.
        bool isHis = place < party_.seats.size() && party_.seats[place].mid == sender;
        if (isHis && wantedSpecials_.size() < party_.seats.size()) wantedSpecials_.push_back(int(place) + 1);
    }
    // Repeated requests add the sender only once, and only while his heroes are down.
    bool wantsBack = !revivals.empty() && std::ranges::count(wantedRevivals_, sender) == 0;
    if (wantsBack && isFallen(sender)) wantedRevivals_.push_back(sender);
}

void Lockstep::hearHost(const Value& message) {
    // Host and guests start by the same message, the host when it returns to him.
    if (message.has("ms") && !hasStarted_ && battle_.isRunning() && message["w"].whole(wave_) == wave_)
        start();
    if (isHost()) {
        unheardSteps_ = 0;
        return;
    }
    if (message.has("tr")) {
        const Value missing = inner(message["tr"]);
        for (const Value& mid : missing.items()) {
            if (mid.whole() == party_.self) return goAlone();
            waves_.erase(mid.whole());
        }
    }
    if (message.has("roomDelete")) return goAlone();
    // Between two waves he may still speak of the old one.
    if (hasStarted_ && message.has("tf")) follow(message);
    if (!message.has("ch")) return;
    // follow() has run by now, so toldUpTo_ includes the leaving host's last frame when takeOver()
    // copies it to legacy_.
    party_.host = message["ch"].whole();
    isHostGone_ = false;
    if (party_.host == party_.self) takeOver(inner(message["chl"]));
}

void Lockstep::follow(const Value& message) {
    constexpr int longestWave = 3600 * fps;
    int frame = message["tf"].whole();
    // A frame outside this range is ignored completely, so it cannot set hostFrame_ to a value
    // that lets the guest run on unchecked.
    if (frame < 0 || frame > 2 * longestWave) return;
    // May go down: when the old host told 41 and his successor goes on with 31, hostFrame_ falls
    // to 31 while toldUpTo_ stays at 41.
    hostFrame_ = frame;
    toldUpTo_ = std::max(toldUpTo_, frame);
    takeDeeds(message);
    if (message.has("rs")) shared_.follow(inner(message["rs"]));
    if (message.has("sd")) damageStats_ = inner(message["sd"]);
    // A message that names a new host describes no step, so it must not create an entry in told_.
    if (message.has("ch")) return;
    Told& told = told_[frame - 1];
    told = {.health = Value::list(), .gauges = Value::list(), .snapshot = {}};
    auto take = [&](const char* key, Value& list) {
        // The list has to belong to the step just finished; one with another frame is not used.
        if (message[key]["tf"].whole() == frame - 1) list = inner(message[key]["list"]);
    };
    take("hpDataList", told.health);
    take("enDataList", told.gauges);
    take("mcdata", told.snapshot);
    if (message.has("mcd")) countDownLoad_ = message["mcd"].whole();
    // Only the first such word counts. A message with 41 ends the fight at frame 40, the frame at
    // which the host himself gave up.
    if (message.has("mcd") && countDownLoad_ <= 0 && !endFrame_) endFrame_ = frame - 1;
    if (message.has("nm")) {
        // The host has won the wave and no longer needs to be waited for, so mustHold() lets the
        // guest run to its end. The values below are handed to SharedFight::carry there.
        isHurrying_ = true;
        carriedHealth_ = inner(message["phpl"]);
        carriedGauges_ = inner(message["penl"]);
    }
}

void Lockstep::takeDeeds(const Value& message) {
    auto read = [&](const char* key, auto& entries, auto&& take) {
        if (!message.has(key)) return;
        // Each list replaces the old one, since the sender repeats the whole wave; appending would
        // double the entries.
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
