/*
 * Keeps one connection to the broker and moves what may block off the game's thread. hear(),
 * stopHearing() and the fetched ticket queue tasks, which work() runs in order on a detached
 * thread; callbacks of the library queue arrivals, which step() runs on the game's thread. ask()
 * and say() publish directly, under the lock. The ticket leads to connect(), which sets up the
 * stream and the hearing of answers before it shows the connection to the other methods. Both
 * threads and the library share one Inside, which lives until the last of them lets go.
 */
#include "engine/broker_line.h"

#include "engine/encoding.h"
#include "engine/log.h"
#include "engine/nats_keys.h"

#include <condition_variable>
#include <cstring>
#include <deque>
#include <map>
#include <mutex>
#include <nats/nats.h>
#include <thread>

namespace {

// The waits add up to memorySeconds, at ten tries a second. When the tries are used up, the
// library closes the connection, and the closed callback tells CONNECTION_ERROR.
constexpr int reconnectWait = 100, reconnects = broker::memorySeconds * 1000 / reconnectWait;
constexpr int mostKept = 32 << 20;  // bytes said while the line is broken
constexpr int connectTime = 2000, farewellTime = 500;
constexpr int pingInterval = 2000, lostPings = 3;  // a frozen line is noticed

std::string dataOf(natsMsg* message) {
    return {natsMsg_GetData(message), std::size_t(natsMsg_GetDataLength(message))};
}

std::string nameOf(natsConnection* connection) {
    char name[100] = "";
    natsConnection_GetConnectedServerId(connection, name, sizeof name);
    return name;
}

// The words between the points of a subject.
std::string wordOf(std::string_view subject, int number) {
    // Words count from 0: in "say.r1.u2" number 1 is r1 and number 2 is u2. In the last word
    // nothing more is removed, because npos + 1 is 0, so too high a number gives the last word.
    for (; number > 0; number--)
        subject.remove_prefix(std::min(subject.find('.') + 1, subject.size()));
    return std::string(subject.substr(0, subject.find('.')));
}

}  // namespace

// What the game's thread shares with the one that connects and subscribes, both of which the library lets
// wait, and with the library's own.
struct BrokerLine::Inside : std::enable_shared_from_this<BrokerLine::Inside> {
    using Reply = std::function<void(const Value&)>;
    struct Question {
        std::string text;
        Reply onReply;
    };

    Inside(const std::string& user, const RoomKeys& keys, Events itsEvents)
        : account(user.substr(0, user.find("authRetry"))),
          inbox("_INBOX." + account),
          seed(seedText(KeyKind::user, fromHex(keys.secret))),
          events(std::move(itsEvents)) {}

    const std::string account, inbox, seed;
    const Events events;
    std::string ticket;

    // Only the game's thread touches these.
    std::string broker;                 // the process that was first reached
    std::map<int, Question> questions;  // without an answer yet
    int lastQuestion = 0;

    std::mutex lock;
    std::condition_variable news;
    std::deque<std::function<void()>> arrivals;  // for the game's thread
    std::deque<std::function<void()>> tasks;     // for the one that waits
    natsConnection* connection = nullptr;
    bool isClosing = false, isClosed = false;

    // Only the thread that waits touches these.
    jsCtx* stream = nullptr;
    std::map<std::string, natsSubscription*> ears;
    std::vector<natsSubscription*> oldEars;  // that hear nothing any more

    // The actions hold plain references to this object, as a shared pointer in its own queue could
    // keep it alive for good. They run only in step(), whose line owns it.
    void arrive(std::function<void()> action) {
        std::lock_guard guard(lock);
        arrivals.push_back(std::move(action));
    }
    void arriveState(RoomResult result) {
        arrive([this, result] { events.state(result); });
    }
    void plan(std::function<void()> task) {
        std::lock_guard guard(lock);
        tasks.push_back(std::move(task));
        news.notify_all();
    }
    void work();
    void connect(const std::string& address);
    void hearAnswers(natsConnection* to);
    void subscribe(const std::string& room, const std::function<void()>& onReady);
    void unsubscribe(const std::string& room);
    void close();

    // The library calls with a plain pointer, which keeps the line until its last call.
    using Keeper = std::shared_ptr<Inside>;
    // One for each subscription and one for the connection: release() deletes it after the last
    // callback, or by hand when the set-up failed. A shared one would be deleted twice.
    Keeper* keep() { return new Keeper(shared_from_this()); }
    static Inside& of(void* keeper) { return **static_cast<Keeper*>(keeper); }
    static void release(void* keeper) { delete static_cast<Keeper*>(keeper); }
    natsOptions* optionsFor(const std::string& address, Keeper* keeper) const;
    static void takeWord(natsConnection*, natsSubscription*, natsMsg* message, void* keeper);
    static void takeAnswer(natsConnection*, natsSubscription*, natsMsg* message, void* keeper);
    // Only for the game's thread, as it reads the questions. The number ends the reply subject, by
    // which takeAnswer() finds the question again. Without a connection the question is only kept,
    // and a later reconnection asks it.
    void question(int number) {
        const std::string reply = inbox + ".answer." + std::to_string(number), &text = questions[number].text;
        std::lock_guard guard(lock);
        if (connection)
            natsConnection_PublishRequest(connection, ("ask." + account).c_str(), reply.c_str(), text.data(),
                                          int(text.size()));
    }
};

void BrokerLine::Inside::takeWord(natsConnection*, natsSubscription*, natsMsg* message, void* keeper) {
    Inside& self = of(keeper);
    std::string subject = natsMsg_GetSubject(message);
    self.arrive([&self, room = wordOf(subject, 1), sender = wordOf(subject, 2), bytes = dataOf(message)] {
        self.events.heard(room, sender, bytes);
    });
    natsMsg_Destroy(message);
}

void BrokerLine::Inside::takeAnswer(natsConnection*, natsSubscription*, natsMsg* message, void* keeper) {
    Inside& self = of(keeper);
    // In "_INBOX.u1.answer.7" word 3 is the 7. What can't be read becomes 0, which no question
    // has, as ask() counts from 1.
    int number = int(parseNumber(wordOf(natsMsg_GetSubject(message), 3)).value_or(0));
    self.arrive([&self, number, text = dataOf(message)] {
        auto found = self.questions.find(number);
        if (found == self.questions.end()) return;  // it was asked twice
        Value reply = Value::parse(text);
        // The keeper always tells a result. What else comes are answers of the broker itself: whoever asks it
        // something can have them sent to others.
        if (!reply.has("result")) return;
        auto onReply = std::move(found->second.onReply);
        self.questions.erase(found);
        if (onReply) onReply(reply);
    });
    natsMsg_Destroy(message);
}

void BrokerLine::Inside::work() {
    std::unique_lock guard(lock);
    // Tasks queued before the end are still done. The lock is let go while one runs, as it may
    // wait for the network or take the lock itself in arrive().
    while (!isClosing || !tasks.empty()) {
        if (tasks.empty()) {
            news.wait(guard);
            continue;
        }
        auto task = std::move(tasks.front());
        tasks.pop_front();
        guard.unlock();
        task();
        guard.lock();
    }
    guard.unlock();
    close();
    guard.lock();
    isClosed = true;
    news.notify_all();
}

// One keeper serves the callbacks that need this object, and only the closed one, the last to
// come, releases it.
natsOptions* BrokerLine::Inside::optionsFor(const std::string& address, Keeper* keeper) const {
    natsOptions* options = nullptr;
    natsOptions_Create(&options);
    natsOptions_SetURL(options, address.c_str());
    natsOptions_SetTimeout(options, connectTime);
    natsOptions_SetSendAsap(options, true);
    natsOptions_SetReconnectWait(options, reconnectWait);
    natsOptions_SetReconnectJitter(options, 0, 0);
    natsOptions_SetMaxReconnect(options, reconnects);
    natsOptions_SetReconnectBufSize(options, mostKept);
    natsOptions_SetPingInterval(options, pingInterval);
    natsOptions_SetMaxPingsOut(options, lostPings);
    natsOptions_SetCustomInboxPrefix(options, inbox.c_str());
    // The ticket tells who logs in, and the seed signs the broker's challenge. The library frees
    // the text that it gets, hence the copy.
    natsOptions_SetUserCredentialsCallbacks(
        options,
        [](char** text, char**, void* line) {
            *text = strdup(of(line).ticket.c_str());
            return *text ? NATS_OK : NATS_NO_MEMORY;
        },
        keeper,
        [](char**, unsigned char** signature, int* length, const char* challenge, void* line) {
            return nats_Sign(of(line).seed.c_str(), challenge, signature, length);
        },
        keeper);
    natsOptions_SetErrorHandler(
        options,
        [](natsConnection*, natsSubscription*, natsStatus status, void*) {
            report("the line to the rooms: " + std::string(natsStatus_GetText(status)));
        },
        nullptr);
    natsOptions_SetDisconnectedCB(
        options,
        [](natsConnection*, void* line) { of(line).arriveState(RoomResult::CONNECTION_ERROR_RECOVERABLE); },
        keeper);
    natsOptions_SetReconnectedCB(
        options,
        [](natsConnection* connection, void* line) {
            Inside& self = of(line);
            self.arrive([&self, name = nameOf(connection)] {
                // One that was started anew knows nothing of what was said.
                if (name != self.broker) return self.events.state(RoomResult::CONNECTION_ERROR);
                // Their answers may have come while nobody could hear them.
                for (const auto& [number, question] : self.questions)
                    self.question(number);
                self.events.state(RoomResult::SUCCESS_RECOVERED);
            });
        },
        keeper);
    natsOptions_SetClosedCB(
        options,
        [](natsConnection*, void* line) {
            of(line).arriveState(RoomResult::CONNECTION_ERROR);
            release(line);
        },
        keeper);
    return options;
}

void BrokerLine::Inside::connect(const std::string& address) {
    Keeper* keeper = keep();
    natsOptions* options = optionsFor(address, keeper);
    natsConnection* made = nullptr;
    natsStatus status = NATS_ERR;
    // True at first just to enter the loop; afterwards it says whether the last try was refused,
    // which chooses between AUTH_ERROR and CONNECTION_ERROR below. Only a refusal is tried again:
    // a broker that can't be reached ends the loop at once.
    bool isRefused = true;
    // The library takes a signature that begins with a zero for none: one in 256. With another challenge
    // there is another one.
    for (int tries = 0; isRefused && tries < 3; tries++) {
        status = natsConnection_Connect(&made, options);
        isRefused = status == NATS_CONNECTION_AUTH_FAILED || status == NATS_NOT_PERMITTED;
    }
    natsOptions_Destroy(options);
    if (status != NATS_OK) {
        release(keeper);
        report("no line to the rooms: " + std::string(nats_GetLastError(nullptr)));
        return arriveState(isRefused ? RoomResult::AUTH_ERROR : RoomResult::CONNECTION_ERROR);
    }
    natsConnection_JetStream(&stream, made, nullptr);
    // Before the connection is shown to question(), or an answer could come while nobody hears it.
    hearAnswers(made);
    {
        std::lock_guard guard(lock);
        connection = made;
    }
    arrive([this, name = nameOf(made)] {
        broker = name;
        events.state(RoomResult::SUCCESS);
    });
}

void BrokerLine::Inside::hearAnswers(natsConnection* to) {
    Keeper* keeper = keep();
    natsSubscription* answers = nullptr;
    natsConnection_Subscribe(&answers, to, (inbox + ".answer.*").c_str(), takeAnswer, keeper);
    natsSubscription_SetOnCompleteCB(answers, release, keeper);
    ears["."] = answers;
}

void BrokerLine::Inside::subscribe(const std::string& room, const std::function<void()>& onReady) {
    // A room that is heard already needs no second subscription, and without a stream there is
    // nothing to subscribe to: either way onReady goes straight to the game's thread.
    if (!stream || ears.contains(room)) return arrive(onReady);
    jsSubOptions how;
    jsSubOptions_Init(&how);
    how.Stream = broker::stream;
    // The library makes an ordered consumer anew when a message is missing, so words come in the
    // order of the stream. Only those said from now on are delivered.
    how.Ordered = true;
    how.Config.DeliverPolicy = js_DeliverNew;
    Keeper* keeper = keep();
    natsSubscription* ear = nullptr;
    natsStatus status =
        js_Subscribe(&ear, stream, ("say." + room + ".*").c_str(), takeWord, keeper, nullptr, &how, nullptr);
    if (status != NATS_OK) {
        release(keeper);
        return report("a room can't be heard: " + std::string(natsStatus_GetText(status)));
    }
    natsSubscription_SetOnCompleteCB(ear, release, keeper);
    ears[room] = ear;
    arrive(onReady);
}

// The library may just be taking in a message for it, and would find it gone: its memory stays until the
// connection is closed.
void BrokerLine::Inside::unsubscribe(const std::string& room) {
    auto found = ears.find(room);
    if (found == ears.end()) return;
    natsSubscription_Unsubscribe(found->second);
    oldEars.push_back(found->second);
    ears.erase(found);
}

void BrokerLine::Inside::close() {
    natsConnection* last;
    {
        std::lock_guard guard(lock);
        // From here on say() and question() find no connection, so they publish nothing on one
        // that is being closed. If there was none, there are no subscriptions to end either.
        last = std::exchange(connection, nullptr);
    }
    if (!last) return;
    natsConnection_FlushTimeout(last, farewellTime);  // or the farewell is lost
    while (!ears.empty())
        unsubscribe(ears.begin()->first);
    // This also calls back with CONNECTION_ERROR, which stays in the queue: only the destructor
    // starts the closing, and nobody calls step() after it.
    natsConnection_Close(last);
    for (natsSubscription* ear : oldEars)
        natsSubscription_Destroy(ear);
    jsCtx_Destroy(stream);
    natsConnection_Destroy(last);
}

BrokerLine::BrokerLine(const std::string& user, const RoomKeys& keys, Events events, const FetchTicket& fetch)
    : inside_(std::make_shared<Inside>(user, keys, std::move(events))) {
    // Detached, as connecting may take seconds and the destructor doesn't wait that long. Its own
    // pointer keeps Inside until work() ends.
    std::thread([inside = inside_] { inside->work(); }).detach();
    fetch(user, [waiting = std::weak_ptr(inside_)](const RoomTicket& ticket) {
        auto inside = waiting.lock();
        if (!inside || inside->isClosing) return;
        if (ticket.address.empty()) return inside->arriveState(RoomResult::CONNECTION_ERROR);
        if (ticket.text.empty()) return inside->arriveState(RoomResult::AUTH_ERROR);
        inside->ticket = ticket.text;
        inside->plan([inside = inside.get(), address = ticket.address] { inside->connect(address); });
    });
}

// Wakes work(), which finishes its tasks and closes the connection. The wait lets go of the lock,
// which work() needs for that. If the time runs out, the other thread goes on alone with its share
// of Inside.
BrokerLine::~BrokerLine() {
    inside_->questions.clear();  // what waits for an answer must not end on another thread
    std::unique_lock guard(inside_->lock);
    inside_->isClosing = true;
    inside_->news.notify_all();
    // On a good line the farewell takes a moment; nobody waits for a bad one.
    inside_->news.wait_for(guard, std::chrono::milliseconds(farewellTime),
                           [this] { return inside_->isClosed; });
}

void BrokerLine::ask(const Value& wish, std::function<void(const Value& reply)> onReply) {
    int number = ++inside_->lastQuestion;
    inside_->questions[number] = {wish.dump(), std::move(onReply)};
    inside_->question(number);
}

void BrokerLine::say(const std::string& room, const std::string& bytes) {
    // While the line is broken the connection still exists, and the library keeps up to mostKept
    // bytes to send later. Before the first connection, words are dropped.
    std::lock_guard guard(inside_->lock);
    if (inside_->connection)
        natsConnection_Publish(inside_->connection, ("say." + room + "." + inside_->account).c_str(),
                               bytes.data(), int(bytes.size()));
}

void BrokerLine::hear(const std::string& room, std::function<void()> onReady) {
    // Tasks keep their order, so a hear() followed by a stopHearing() leaves the room unheard. A
    // plain pointer is enough, as the thread that runs the task holds Inside.
    inside_->plan([=, inside = inside_.get()] { inside->subscribe(room, onReady); });
}

void BrokerLine::stopHearing(const std::string& room) {
    inside_->plan([=, inside = inside_.get()] { inside->unsubscribe(room); });
}

void BrokerLine::step() {
    std::deque<std::function<void()>> arrivals;
    {
        std::lock_guard guard(inside_->lock);
        // Swapped out so that the lock is free while they run: they may take it in question() or
        // say(). What arrives meanwhile waits for the next step.
        arrivals.swap(inside_->arrivals);
    }
    for (const auto& arrival : arrivals)
        arrival();
}
