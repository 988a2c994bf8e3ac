#include "engine/browser.h"

#include "engine/encoding.h"

#include <fcntl.h>
#include <mutex>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern char** environ;

namespace {

std::vector<std::string> commandLine(Point size, double scale) {
    std::vector<std::string> words = {
        "chromium-headless-shell",
        "--remote-debugging-pipe",
        "--window-size=" + numberText(size.x) + "," + numberText(size.y),
        "--force-device-scale-factor=" + numberText(scale),
        "--accept-lang=ja",
        "--disable-gpu",
        "--hide-scrollbars",
        "--block-new-web-contents",
    };
    // The browser's sandbox refuses the superuser, who becomes somebody else.
    if (getuid() == 0)
        words.insert(words.begin(),
                     {"setpriv", "--reuid=nobody", "--regid=nogroup", "--clear-groups", "--reset-env"});
    return words;
}

}  // namespace

// What the game's thread and the one that reads share. The latter also sees the processes off, so that nobody
// waits for them.
struct Browser::Line {
    int socket = -1;
    pid_t process = 0;
    std::mutex lock;  // guards what follows
    std::vector<Value> news;
    std::optional<Pixels> picture;
    std::vector<Value> frames;  // of which the browser hasn't heard that they were taken

    ~Line() {
        if (socket >= 0) close(socket);
    }

    bool start(Point size, double scale);
    void read();
    void take(Value message);
    void takeFrame(Value message);
    void seeOff();
};

bool Browser::Line::start(Point size, double scale) {
    std::vector<std::string> words = commandLine(size, scale);
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) return false;
    socket = ends[0];
    int far = fcntl(ends[1], F_DUPFD_CLOEXEC, 10);  // away from the two numbers below
    close(ends[1]);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, far, 3);  // where it listens
    posix_spawn_file_actions_adddup2(&files, far, 4);  // where it speaks
    posix_spawn_file_actions_addopen(&files, 2, "/dev/null", O_WRONLY, 0);
    posix_spawnattr_t manner;
    posix_spawnattr_init(&manner);
    posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETPGROUP);  // the command is a script that starts others
    int fault = posix_spawnp(&process, arguments[0], &files, &manner, arguments.data(), environ);
    posix_spawnattr_destroy(&manner);
    posix_spawn_file_actions_destroy(&files);
    close(far);
    return !fault;
}

// Messages end with a zero byte.
void Browser::Line::read() {
    std::string text;
    std::vector<char> part(1 << 18);
    for (ssize_t size; (size = recv(socket, part.data(), part.size(), 0)) > 0;) {
        std::size_t from = text.size();
        text.append(part.data(), std::size_t(size));
        for (std::size_t end; (end = text.find('\0', from)) != text.npos; from = 0) {
            take(Value::parse(std::string_view(text).substr(0, end)));
            text.erase(0, end + 1);
        }
    }
    take(Value::object({{"method", "ended"}}));
    seeOff();
}

void Browser::Line::take(Value message) {
    if (message["method"].text("") == "Page.screencastFrame") return takeFrame(std::move(message));
    if (!message.has("method")) return;  // the answer to an order
    std::lock_guard guard(lock);
    news.push_back(std::move(message));
}

void Browser::Line::takeFrame(Value message) {
    auto file = asPng(fromBase64(message["params"]["data"].text("")));
    auto pixels = file ? decodePng(*file) : std::nullopt;
    message.member("params").remove("data");
    std::lock_guard guard(lock);
    if (pixels) picture = std::move(pixels);
    frames.push_back(std::move(message));
}

// All end by themselves when the socket closes, unless they hang.
void Browser::Line::seeOff() {
    siginfo_t state = {};
    for (int tries = 0; tries < 100 && !state.si_pid; tries++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        waitid(P_PID, id_t(process), &state, WEXITED | WNOHANG | WNOWAIT);
    }
    kill(-process, SIGKILL);
    waitpid(process, nullptr, 0);
}

Browser::Browser(Point size, double scale) : line_(std::make_shared<Line>()) {
    if (line_->start(size, scale))
        std::thread([line = line_] { line->read(); }).detach();
    else
        line_->news.push_back(Value::object({{"method", "ended"}}));
}

Browser::~Browser() { shutdown(line_->socket, SHUT_RDWR); }

void Browser::tell(const std::string& method, Value what, const std::string& session) {
    Value message = Value::object({{"id", ++orders_}, {"method", method}, {"params", std::move(what)}});
    if (!session.empty()) message.set("sessionId", session);
    std::string text = message.dump() + '\0';
    for (std::size_t sent = 0; sent < text.size();) {
        ssize_t part =
            send(line_->socket, text.data() + sent, text.size() - sent, MSG_NOSIGNAL | MSG_DONTWAIT);
        // A browser that hangs lets the line fill up. The game doesn't wait for it: whoever reads tells that
        // it has ended.
        if (part <= 0) return void(shutdown(line_->socket, SHUT_RDWR));
        sent += std::size_t(part);
    }
}

std::vector<Value> Browser::takeNews() {
    std::lock_guard guard(line_->lock);
    return std::exchange(line_->news, {});
}

// Asked anew, the browser sends the page as it stands now.
void Browser::sendPictures(const std::string& session) {
    tell("Page.stopScreencast", Value::object(), session);
    tell("Page.startScreencast", Value::object({{"format", "png"}}), session);
}

// The browser sends few pictures ahead of the word that one was taken: none pile up, and it rests while the
// game does. Where several have waited it may have left out what came after them, the last change included.
std::optional<Pixels> Browser::takePicture() {
    std::unique_lock guard(line_->lock);
    auto picture = std::exchange(line_->picture, std::nullopt);
    auto frames = std::exchange(line_->frames, {});
    guard.unlock();
    for (const Value& frame : frames)
        tell("Page.screencastFrameAck", frame["params"], frame["sessionId"].text(""));
    if (frames.size() > 1) sendPictures(frames.back()["sessionId"].text(""));
    return picture;
}
