/*
 * Runs nats-server as a child process and talks to it as the keeper of the rooms. The constructor
 * signs the keeper's ticket, starts the broker, connects, makes the stream and subscribes; only
 * then does it hand the server its two callbacks and begin the watch thread. From there questions
 * arrive in answer, news leave through the voice, and keepRunning replaces a broker that has
 * ended. isEnding and isAnswering are shared under lock, and isUp is atomic.
 */
#include "localserver/room_broker.h"

#include "engine/broker_line.h"
#include "engine/files.h"
#include "engine/log.h"
#include "localserver/nats_jwt.h"
#include "localserver/room_keeper.h"
#include "localserver/server.h"

#include <atomic>
#include <condition_variable>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <mutex>
#include <nats/nats.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace localserver;

namespace {

constexpr std::int64_t memory = 256 << 20;  // bytes for the words of all rooms
constexpr int startTime = 5000;             // ms
constexpr int reconnectWait = 50;
constexpr int ticketLife = 24 * 3600;

Value accountTerms(bool hasStreams) {
    // For NATS -1 means no limit. The game's account may hold streams, in memory alone since
    // disk_storage is 0 for both; the system account may hold none.
    int streams = hasStreams ? -1 : 0;
    Value limits = Value::object({{"subs", -1},
                                  {"data", -1},
                                  {"payload", -1},
                                  {"imports", -1},
                                  {"exports", -1},
                                  {"wildcards", true},
                                  {"conn", -1},
                                  {"leaf", -1},
                                  {"mem_storage", streams},
                                  {"disk_storage", 0},
                                  {"streams", streams},
                                  {"consumer", streams}});
    return Value::object({{"limits", limits}});
}

// The address that it has written down for us.
std::string addressIn(const std::filesystem::path& folder, int process) {
    // nats-server puts its own process number into the file name, and exec keeps the number that
    // fork returned. Until the file is there the address stays empty, which start takes as not
    // ready yet.
    std::ifstream file(folder / ("nats-server_" + std::to_string(process) + ".ports"));
    std::string text{std::istreambuf_iterator<char>(file), {}};
    return Value::parse(text)["nats"][0].text("");
}

}  // namespace

// The callbacks and the watch thread hold this object's address, so it must stay in place and
// outlive them.
struct RoomBroker::Inside {
    Inside(LocalServer& itsServer, std::filesystem::path itsFolder)
        : server(itsServer), folder(std::move(itsFolder)) {}

    LocalServer& server;
    const std::filesystem::path folder;
    // Made once for each RoomBroker and kept when the broker is started again, so tickets already
    // given out still fit the new process. A new RoomBroker has other keys and does not accept the
    // old tickets.
    const Signer natsOperator = {KeyKind::natsOperator, newKeyPair()},
                 game = {KeyKind::account, newKeyPair()};
    const KeyPair keeper = newKeyPair();
    // seed is made from keeper, which therefore has to be declared above it.
    std::string keeperJwt, seed = seedText(KeyKind::user, keeper.secret), address;
    pid_t process = 0;
    natsConnection* connection = nullptr;
    natsSubscription* questions = nullptr;

    std::thread watch;
    std::mutex lock;
    std::condition_variable news;
    bool isEnding = false, isAnswering = false;
    // Written by the watch thread and read without the lock wherever a ticket is asked for.
    std::atomic<bool> isUp = false;

    std::filesystem::path writeSettings() const;
    void launch();
    bool start();
    bool connect();
    bool makeStream();
    bool listen();
    void keepRunning();
    void stop();
    static void answer(natsConnection*, natsSubscription*, natsMsg* message, void* inside);
};

std::filesystem::path RoomBroker::Inside::writeSettings() const {
    // These keys are dropped at the end of the call, and every start writes others. Nobody can
    // sign in to the system account with them.
    KeyPair system = newKeyPair();
    auto name = [](const KeyPair& keys) { return publicKeyText(KeyKind::account, keys.key); };
    auto file = folder / "broker.conf";
    std::ofstream out(file);
    // Any free port; later the same again, where everybody looks for it.
    std::string port = address.empty() ? "-1" : address.substr(address.rfind(':') + 1);
    // A path writes its own quotes into a stream, so folder gets none here.
    out << "listen: \"127.0.0.1:" << port << "\"\n"
        << "ports_file_dir: " << folder << "\n"
        << "operator: \"" << natsOperator.jwt(KeyKind::natsOperator, natsOperator.keys.key, Value::object())
        << "\"\n"
        << "system_account: " << name(system) << "\n"
        << "resolver: MEMORY\nresolver_preload: {\n"
        << "  " << name(system) << ": \""
        << natsOperator.jwt(KeyKind::account, system.key, accountTerms(false)) << "\"\n"
        << "  " << name(game.keys) << ": \""
        << natsOperator.jwt(KeyKind::account, game.keys.key, accountTerms(true)) << "\"\n}\n"
        << "jetstream: {store_dir: " << folder / "streams"
        << ", max_memory_store: " << memory << ", max_file_store: 0}\n";
    // The stream closes as the function returns, so the file is complete before the broker reads
    // it.
    return file;
}

void RoomBroker::Inside::launch() {
    // Both texts are made before the fork. In the child of a program with several threads another
    // thread may have held the allocator's lock, so nothing should be allocated there before exec.
    std::string settings = writeSettings().string(), log = (folder / "broker.log").string();
    // The signal set below comes when the thread that forked ends, not just the whole process. The
    // thread that builds the RoomBroker must therefore last as long as the first broker; later
    // ones belong to the watch thread. A failed fork leaves -1, and start gives up.
    process = fork();
    if (process) return;
    // Whatever happens to the game server, the broker does not outlive it.
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    int out = open(log.c_str(), O_CREAT | O_TRUNC | O_WRONLY | O_CLOEXEC, 0600);
    int nothing = open("/dev/null", O_RDONLY | O_CLOEXEC);
    // The copies made by dup2 lose the close-on-exec mark, so the broker keeps 0, 1 and 2.
    dup2(nothing, 0);
    dup2(out, 1);
    dup2(out, 2);
    // Files and sockets inherited from the game server would otherwise stay open in the broker,
    // even after the server has closed them.
    for (int file = 3; file < 256; file++)
        close(file);
    // Returns only when it fails, and then the next path is tried.
    execlp("nats-server", "nats-server", "-c", settings.c_str(), nullptr);
    // Debian keeps it where ordinary users do not look.
    execl("/usr/sbin/nats-server", "nats-server", "-c", settings.c_str(), nullptr);
    // Leaves without the parent's exit handlers and without writing out its copied buffers a
    // second time.
    _exit(127);
}

bool RoomBroker::Inside::start() {
    std::filesystem::create_directories(folder);
    // What a killed one has left behind might name another's port.
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.path().extension() == ".ports") std::filesystem::remove(file);
    launch();
    // Up to 500 waits of 10 ms; the time spent in connect is not counted.
    for (int waited = 0; process > 0 && waited < startTime; waited += 10) {
        if (waitpid(process, nullptr, WNOHANG) == process) {
            // The child has been collected, so stop must neither signal this number nor wait for
            // it.
            process = 0;
            return false;
        }
        address = addressIn(folder, process);
        // A failed connect is tried again, since the broker may not be listening yet. Once
        // connected, a failure of makeStream or listen ends the start.
        if (!address.empty() && connect()) return isUp = makeStream() && listen();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
}

// A broker that has ended is started again, at the same address. What was said is forgotten; whoever sat in a
// room hears from his own line that it is over.
void RoomBroker::Inside::keepRunning() {
    constexpr std::chrono::milliseconds look(100);
    std::unique_lock guard(lock);
    // False after each 100 ms, true as soon as stop sets isEnding. The lock is free only during
    // the wait, not while the body runs.
    while (!news.wait_for(guard, look, [this] { return isEnding; })) {
        if (waitpid(process, nullptr, WNOHANG) == process) {
            // exchange lets a broker that fails several times in a row be reported just once,
            // until it has been up again.
            if (isUp.exchange(false)) report("the broker of the rooms has ended and is started again");
            // address keeps its value from start, so the new broker gets the old port and the
            // connection finds it again by itself.
            launch();
        } else if (!isUp && natsConnection_Status(connection) == NATS_CONN_STATUS_CONNECTED) {
            // The client library renews its subscription when it reconnects, but the stream lived
            // in the broker's memory and must be made anew. If that fails, the next look tries
            // again.
            isUp = makeStream();
        }
    }
}

bool RoomBroker::Inside::connect() {
    natsOptions* options = nullptr;
    natsOptions_Create(&options);
    natsOptions_SetURL(options, address.c_str());
    natsOptions_SetSendAsap(options, true);
    natsOptions_SetReconnectWait(options, reconnectWait);
    // Without end, because the client must still be trying whenever the next broker is ready.
    natsOptions_SetMaxReconnect(options, -1);
    // The library calls both again at each reconnect: one hands over the keeper's ticket, the
    // other signs the broker's challenge. The ticket is a strdup copy because the library frees
    // it.
    natsOptions_SetUserCredentialsCallbacks(
        options,
        [](char** text, char**, void* inside) {
            *text = strdup(static_cast<Inside*>(inside)->keeperJwt.c_str());
            return NATS_OK;
        },
        this,
        [](char**, unsigned char** signature, int* length, const char* challenge, void* inside) {
            return nats_Sign(static_cast<Inside*>(inside)->seed.c_str(), challenge, signature, length);
        },
        this);
    natsStatus status = natsConnection_Connect(&connection, options);
    natsOptions_Destroy(options);
    return status == NATS_OK;
}

bool RoomBroker::Inside::makeStream() {
    jsCtx* streams = nullptr;
    natsConnection_JetStream(&streams, connection, nullptr);
    jsStreamConfig settings;
    jsStreamConfig_Init(&settings);
    const char* subjects[] = {"say.*.*"};
    settings.Name = broker::stream;
    settings.Subjects = subjects;
    settings.SubjectsLen = 1;
    settings.Storage = js_MemoryStorage;
    // In nanoseconds, so the factor has to be 64 bits wide before it is multiplied: 60 seconds are
    // already 60000000000.
    settings.MaxAge = std::int64_t(broker::memorySeconds) * 1'000'000'000;
    // 128 MiB, half of what the broker may use. When it is full, the oldest messages make room.
    settings.MaxBytes = memory / 2;
    settings.Discard = js_DiscardOld;
    // The voice publishes without waiting for an acknowledgement, so none is sent.
    settings.NoAck = true;
    natsStatus status = js_AddStream(nullptr, streams, &settings, nullptr, nullptr);
    jsCtx_Destroy(streams);
    return status == NATS_OK;
}

bool RoomBroker::Inside::listen() {
    if (natsConnection_Subscribe(&questions, connection, "ask.*", answer, this) != NATS_OK) return false;
    // Called once the subscription has ended and its last message is dealt with; stop waits for
    // that.
    auto end = [](void* inside) {
        Inside& self = *static_cast<Inside*>(inside);
        std::lock_guard guard(self.lock);
        self.isAnswering = false;
        self.news.notify_all();
    };
    // Held while the callback is registered, so that end cannot clear isAnswering before it is set
    // here.
    std::lock_guard guard(lock);
    return isAnswering = natsSubscription_SetOnCompleteCB(questions, end, this) == NATS_OK;
}

// "ask.57": the broker lets nobody else ask so.
void RoomBroker::Inside::answer(natsConnection* connection, natsSubscription*, natsMsg* message,
                                void* inside) {
    // Runs on a thread of the NATS library. "ask.57" gives the asker "57" and account 57; what is
    // no number becomes account 0.
    std::string subject = natsMsg_GetSubject(message), asker = subject.substr(subject.find('.') + 1);
    int account = int(parseNumber(asker).value_or(0));
    // Taken by length, since the data of a message need not end with a zero.
    std::string wish(natsMsg_GetData(message), std::size_t(natsMsg_GetDataLength(message)));
    Value reply = static_cast<Inside*>(inside)->server.rooms().answer(account, Value::parse(wish));
    // Nowhere else: the keeper may write to everybody, the asker may not.
    const char* back = natsMsg_GetReply(message);
    // The closing dot matters: "_INBOX.57.a" fits asker 57, "_INBOX.570.a" does not. back is null
    // when no answer was asked for.
    if (back && std::string_view(back).starts_with("_INBOX." + asker + ".")) {
        std::string text = reply.dump();
        natsConnection_Publish(connection, back, text.data(), int(text.size()));
    }
    // The message belongs to this callback, which has to free it whether it answered or not.
    natsMsg_Destroy(message);
}

// Also runs after a start that failed halfway, so every part may still be absent.
void RoomBroker::Inside::stop() {
    {
        std::lock_guard guard(lock);
        isEnding = true;
        news.notify_all();
    }
    // First of all, because this thread uses the connection and may launch another broker.
    if (watch.joinable()) watch.join();
    if (connection) natsConnection_Close(connection);
    natsSubscription_Destroy(questions);  // not while a question for it may come in
    std::unique_lock guard(lock);
    news.wait(guard, [this] { return !isAnswering; });  // the last answer may still be in the making
    // Only now, because answer publishes through this connection.
    natsConnection_Destroy(connection);
    // kill with 0 would reach the game server's own process group, and with -1 every process that
    // it may signal.
    if (process <= 0) return;
    kill(process, SIGTERM);
    // Collects the ended child, which would otherwise remain as a zombie.
    waitpid(process, nullptr, 0);
}

RoomBroker::RoomBroker(LocalServer& server, std::filesystem::path folder)
    : inside_(new Inside(server, std::move(folder))) {
    Inside& self = *inside_;
    // Needed before start, because connect hands this ticket over.
    self.keeperJwt = self.game.jwt(KeyKind::user, self.keeper.key,
                                   Value::object({{"subs", -1}, {"data", -1}, {"payload", -1}}));
    if (!self.start()) {
        self.stop();
        // The destructor calls stop again and must not find what has just been destroyed.
        self.connection = nullptr;
        self.questions = nullptr;
        self.process = 0;
        report("no broker for the rooms (nats-server): nobody can play together");
        return;
    }
    server.rooms().setVoice([&self](const std::string& room, const std::string& news) {
        std::string subject = "say." + room + "." + roomKeeperName;
        natsConnection_Publish(self.connection, subject.c_str(), news.data(), int(news.size()));
    });
    server.setRoomTickets([&self](int account, const std::string& key) {
        // While the broker is being started again no ticket is given, only an empty value.
        if (!self.isUp) return Value();
        // Signed for the player's own key, with rights bound to the account number, and valid for
        // 24 hours.
        std::string ticket = self.game.jwt(KeyKind::user, key, playersRights(std::to_string(account)),
                                           std::time(nullptr) + ticketLife);
        return Value::object({{"address", self.address}, {"ticket", ticket}});
    });
    // Last, so that start had process, address and connection to itself.
    self.watch = std::thread([&self] { self.keepRunning(); });
}

RoomBroker::~RoomBroker() {
    // The thread exists only if the constructor came to its end, and only then were the callbacks
    // set. They are withdrawn before stop destroys the connection that they use.
    if (inside_->watch.joinable()) {
        inside_->server.setRoomTickets({});
        inside_->server.rooms().setVoice({});
    }
    inside_->stop();
}

// Also false between the end of one broker and the stream of the next.
bool RoomBroker::isRunning() const { return inside_->isUp; }
