/*
 * Plays the network of the rooms in one process. What a line asks or says waits among its
 * departures until its time has come; then it reaches the keeper, or the log of words that all
 * lines share. The keeper's replies come back through the line's arrivals, while words are read
 * from the log by a counter per room. Apart from the last sending when a line closes, things move
 * only in step(), so whoever owns a line must keep calling it.
 */
#include "localserver/room_exchange.h"

namespace localserver {

namespace {

constexpr double memory = 180'000;  // ms that words are kept for those who missed them

}  // namespace

// One user's end of the exchange. It holds a reference to the exchange and must be gone before it.
class RoomExchange::Line final : public RoomLine {
public:
    // The account is the number before "authRetry": "7authRetry2" gives 7, and so does "7" alone,
    // since find then yields npos and the whole text is taken. What is no number gives 0.
    Line(RoomExchange& exchange, const std::string& user, Events events)
        : exchange_(exchange),
          account_(int(parseNumber(user.substr(0, user.find("authRetry"))).value_or(0))),
          events_(std::move(events)) {}
    ~Line() override {
        // The last words still go out.
        if (!weather().isCut) sendAll(true);
    }

    // The way there and the way back each draw their own delay: with 50 ms and no jitter, a wish
    // made at 1000 is answered by the keeper at 1050 and its reply is due at 1100.
    void ask(const Value& wish, std::function<void(const Value& reply)> onReply) override {
        // As text, like everything that crosses a border.
        send([this, text = wish.dump(), onReply = std::move(onReply)] {
            Value reply = exchange_.keeper_.answer(account_, Value::parse(text));
            if (onReply) arrivals_.push_back({due(), [=] { onReply(reply); }});
        });
    }
    void say(const std::string& room, const std::string& bytes) override {
        send([=, this] { exchange_.say(room, std::to_string(account_), bytes); });
    }
    void hear(const std::string& room, std::function<void()> onReady) override {
        send([=, this] {
            // Hearing begins at the end of the log: with 10 words forgotten and 4 kept, the next
            // number is 14. What was said earlier is not made up for.
            ears_[room] = {exchange_.forgotten_ + exchange_.words_.size(), 0};
            arrivals_.push_back({due(), onReady});
        });
    }
    void stopHearing(const std::string& room) override { ears_.erase(room); }

    void step() override {
        if (!hasBegun_) return begin();
        bool isCut = weather().isCut;
        // A change is told once and takes up the whole step. While the line is cut both queues
        // stand still, and what is overdue moves after the step that tells of the recovery.
        if (isCut != std::exchange(wasCut_, isCut))
            return events_.state(isCut ? RoomResult::CONNECTION_ERROR_RECOVERABLE
                                       : RoomResult::SUCCESS_RECOVERED);
        if (isCut) return;
        sendAll(false);
        // What a listener does meanwhile waits for the next step.
        double now = exchange_.clock_();
        for (std::size_t left = arrivals_.size(); left > 0 && arrivals_.front().due <= now; left--) {
            auto action = std::move(arrivals_.front().action);
            arrivals_.pop_front();
            action();
        }
        // Fixed before the listeners are called, so that words added meanwhile wait for a later
        // step.
        std::uint64_t end = exchange_.forgotten_ + exchange_.words_.size();
        while (deliverNext(now, end)) {
        }
    }

private:
    struct Planned {
        double due;
        std::function<void()> action;
    };
    struct Ear {
        std::uint64_t next;  // word
        // 0 means that no time has been drawn yet for the next word.
        double due;          // of the one before: none overtakes another
    };

    Weather& weather() const { return exchange_.weather_[account_]; }
    // With delay 100, jitter 40 and a drawn share of 0.5, something sent at 1000 is due at 1120.
    double due() {
        Weather& now = weather();
        return exchange_.clock_() + now.delay + now.jitter * exchange_.random_.share();
    }
    void send(std::function<void()> action) { departures_.push_back({due(), std::move(action)}); }
    // Goes strictly from the front: one due at 130 holds up one behind it that is due at 110, so
    // jitter never changes the order.
    void sendAll(bool atOnce) {
        double now = exchange_.clock_();
        while (!departures_.empty() && (atOnce || departures_.front().due <= now)) {
            auto action = std::move(departures_.front().action);
            departures_.pop_front();
            action();
        }
    }

    void begin() {
        if (weather().isCut) return events_.state(RoomResult::CONNECTION_ERROR);
        // The count belongs to the exchange, not to this line. After refuse(2) two attempts fail
        // and the third gets through; a cut line uses up none.
        if (exchange_.refusals_ > 0) {
            exchange_.refusals_--;
            return events_.state(exchange_.refusal_);
        }
        hasBegun_ = true;
        events_.state(RoomResult::SUCCESS);
    }

    // The next word of any room that has had its time on the way.
    bool deliverNext(double now, std::uint64_t end) {
        for (auto& [room, ear] : ears_) {
            // Skips what the log has dropped meanwhile; otherwise word() would count back past the
            // front of the log.
            ear.next = std::max(ear.next, exchange_.forgotten_);
            while (ear.next < end && word(ear.next).room != room)
                ear.next++;
            if (ear.next >= end) continue;
            const Word& next = word(ear.next);
            // Drawn once per word and counted from when it was said, not from this step. Drawing
            // anew at each step would let the jitter shift until a low draw let the word through.
            if (!ear.due) {
                const Weather& line = weather();
                ear.due = next.time + line.delay + line.jitter * exchange_.random_.share();
            }
            if (ear.due > now) continue;
            ear.due = 0;
            ear.next++;
            // News from the keeper is never lost, since clients learn from it who comes and goes.
            bool isLost = weather().loss > 0 && next.sender != roomKeeperName &&
                          exchange_.random_.share() < weather().loss;
            if (isLost) return true;
            // A copy, and an immediate return afterwards: the listener may stop hearing a room,
            // which would spoil the loop over ears_.
            Word heard = next;
            events_.heard(heard.room, heard.sender, heard.bytes);
            return true;
        }
        return false;
    }
    const Word& word(std::uint64_t number) const {
        return exchange_.words_[std::size_t(number - exchange_.forgotten_)];
    }

    RoomExchange& exchange_;
    const int account_;
    const Events events_;
    std::deque<Planned> departures_, arrivals_;
    std::map<std::string, Ear> ears_;
    bool hasBegun_ = false, wasCut_ = false;
};

RoomExchange::RoomExchange(RoomKeeper& keeper, std::function<double()> clock, std::uint64_t seed)
    : keeper_(keeper), clock_(std::move(clock)), random_(seed) {
    // The exchange counts milliseconds, the keeper seconds.
    keeper_.setClock([this] { return clock_() / 1000; });
    keeper_.setVoice(
        [this](const std::string& room, const std::string& news) { say(room, roomKeeperName, news); });
}

// Both functions hold a pointer to this exchange, so the keeper must lose them before it is gone.
RoomExchange::~RoomExchange() {
    keeper_.setVoice({});
    keeper_.setClock({});
}

std::unique_ptr<RoomLine> RoomExchange::open(const std::string& user, RoomLine::Events events) {
    return std::make_unique<Line>(*this, user, std::move(events));
}

void RoomExchange::refuse(int connects, RoomResult answer) {
    refusals_ = connects;
    refusal_ = answer;
}

void RoomExchange::say(const std::string& room, const std::string& sender, const std::string& bytes) {
    double now = clock_();
    words_.push_back({room, sender, bytes, now});
    // The word just added is never older than the limit, so the loop ends there at the latest and
    // the log is not empty when front() is read. Counting up forgotten_ keeps the numbers of the
    // remaining words unchanged.
    for (; words_.front().time < now - memory; forgotten_++)
        words_.pop_front();
}

}  // namespace localserver
