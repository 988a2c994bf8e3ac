#include "localserver/door.h"

#include "localserver/server.h"

#include <fstream>
#include <httplib.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

using std::chrono::seconds, std::chrono::steady_clock;

constexpr std::size_t longestBody = 4 << 20;  // a battle's report with all its draws is far shorter
constexpr std::size_t longestRequest = longestBody + (64 << 10);
constexpr seconds requestTime{10};  // until the whole request has come

// One connection. Of a request without an end, the library itself would keep everything, and wait for the
// rest.
class Line final : public httplib::Stream {
public:
    explicit Line(int socket) : socket_(socket) {}
    ~Line() override {
        shutdown(socket_, SHUT_RDWR);
        close(socket_);
    }

    // Whether the next request begins before the patience ends.
    bool hearsMore(seconds patience) {
        end_ = steady_clock::now() + patience;
        bool hasBegun = from_ < to_ || is_readable();
        end_ = steady_clock::now() + requestTime;
        left_ = longestRequest;
        return hasBegun;
    }

    bool is_readable() const override {
        auto left = std::chrono::ceil<std::chrono::milliseconds>(end_ - steady_clock::now()).count();
        return left > 0 && isReady(POLLIN, int(left));
    }
    bool is_writable() const override { return isReady(POLLOUT, 5000); }

    ssize_t read(char* bytes, std::size_t size) override {
        if (from_ == to_) {
            if (left_ == 0 || !is_readable()) return -1;
            ssize_t got = recv(socket_, heard_.data(), std::min(left_, heard_.size()), 0);
            if (got <= 0) return got;
            from_ = 0;
            to_ = std::size_t(got);
            left_ -= to_;
        }
        std::size_t count = std::min(size, to_ - from_);
        std::copy_n(heard_.data() + from_, count, bytes);
        from_ += count;
        return ssize_t(count);
    }
    ssize_t write(const char* bytes, std::size_t size) override {
        return is_writable() ? send(socket_, bytes, size, MSG_NOSIGNAL) : -1;
    }

    // Nobody asks who it is: only this machine can come in.
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return socket_; }

private:
    bool isReady(short what, int ms) const {
        pollfd asked{.fd = socket_, .events = what, .revents = 0};
        return poll(&asked, 1, ms) > 0;
    }

    int socket_;
    steady_clock::time_point end_;
    std::size_t left_ = 0, from_ = 0, to_ = 0;
    std::array<char, 4096> heard_;
};

// Takes the place of a private function, as it stands in cpp-httplib 0.11 (Debian 12), which waits for each
// word as long as a client likes. Later versions give `process_request` more parameters: copy their call of
// it here, or drop this class if they limit the whole request by themselves.
class HttpServer final : public httplib::Server {
public:
    // Hangs up on everybody: a browser that has shown a page keeps its line for the next one.
    void end() {
        stop();
        std::lock_guard guard(mutex_);
        for (int socket : open_)
            shutdown(socket, SHUT_RDWR);
    }

private:
    bool process_and_close_socket(socket_t socket) override {
        Line line(socket);
        std::unique_lock lock(mutex_);
        auto place = open_.insert(socket).first;
        lock.unlock();
        std::size_t left = keep_alive_max_count_;
        while (svr_sock_ != INVALID_SOCKET && line.hearsMore(seconds(keep_alive_timeout_sec_))) {
            bool isLast = --left == 0, hasClosed = false;
            if (!process_request(line, isLast, hasClosed, {}) || isLast || hasClosed) break;
        }
        lock.lock();
        open_.erase(place);
        return true;
    }

    std::mutex mutex_;
    std::set<int> open_;  // sockets
};

}  // namespace

struct HttpDoor::Inside {
    HttpServer http;
    int socket = -1;
    std::thread thread;
};

namespace {

// A thread for each connection that a client keeps open, so that nobody waits behind one who says nothing.
class Talks : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> talk) override {
        constexpr int most = 1000;
        std::unique_lock lock(mutex_);
        hasEnded_.wait(lock, [this] { return open_ < most; });
        open_++;
        std::thread([this, talk = std::move(talk)] {
            talk();
            std::lock_guard guard(mutex_);
            open_--;
            hasEnded_.notify_all();
        }).detach();
    }
    void shutdown() override {
        std::unique_lock lock(mutex_);
        hasEnded_.wait(lock, [this] { return open_ == 0; });
    }

private:
    std::mutex mutex_;
    std::condition_variable hasEnded_;
    int open_ = 0;
};

// Promises a body and breaks off: the client sees a lost connection.
void breakOff(httplib::Response& response) {
    response.set_content_provider(std::size_t(1), "text/plain",
                                  [](std::size_t, std::size_t, httplib::DataSink&) { return false; });
}

// In pieces, so that the memory stays small however many clients download at once.
void sendFile(const std::filesystem::path& path, httplib::Response& response) {
    constexpr std::size_t longestPiece = 64 << 10;
    auto file = std::make_shared<std::ifstream>(path, std::ios::binary);
    std::error_code error;
    std::size_t size = std::filesystem::file_size(path, error);
    if (!*file || error) return breakOff(response);
    if (size == 0) return response.set_content("", "application/octet-stream");
    response.set_content_provider(
        size, "application/octet-stream",
        [file](std::size_t place, std::size_t length, httplib::DataSink& sink) {
            std::array<char, longestPiece> piece;
            file->seekg(std::streamoff(place));
            file->read(piece.data(), std::streamsize(std::min(length, piece.size())));
            return file->gcount() > 0 && sink.write(piece.data(), std::size_t(file->gcount()));
        });
}

void pass(LocalServer& server, const httplib::Request& request, const std::string& body,
          httplib::Response& response) {
    HttpAnswer answer = server.answer({.path = request.target,
                                       .body = body,
                                       .id = request.get_header_value("Request-Id"),
                                       .takesFiles = true});
    if (answer.delay > 0) std::this_thread::sleep_for(std::chrono::milliseconds(answer.delay));
    if (answer.status == 0) return breakOff(response);
    response.status = answer.status;
    if (!answer.file.empty()) return sendFile(answer.file, response);
    response.set_content(std::move(answer.body), answer.type + "; charset=utf-8");
}

}  // namespace

HttpDoor::HttpDoor(LocalServer& server, int port) : inside_(new Inside) {
    httplib::Server& http = inside_->http;
    http.Get(".*", [&server](const httplib::Request& request, httplib::Response& response) {
        pass(server, request, "", response);
    });
    // Read by hand, since the library takes forms of 8 KB at most.
    http.Post(".*", [&server](const httplib::Request& request, httplib::Response& response,
                              const httplib::ContentReader& read) {
        std::string body;
        bool isWhole = read([&body](const char* data, std::size_t length) {
            body.append(data, length);
            return body.size() <= longestBody;
        });
        if (!isWhole) {
            response.status = 413;
            return;
        }
        pass(server, request, body, response);
    });
    // The library would copy the whole file for each range.
    http.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (request.ranges.size() < 2) return httplib::Server::HandlerResponse::Unhandled;
        response.status = 416;
        return httplib::Server::HandlerResponse::Handled;
    });
    http.new_task_queue = [] { return new Talks; };
    http.set_tcp_nodelay(true);
    http.set_socket_options([this](socket_t socket) {
        httplib::default_socket_options(socket);
        inside_->socket = socket;
    });
    constexpr const char* thisMachine = "127.0.0.1";
    port_ = port ? (http.bind_to_port(thisMachine, port) ? port : 0) : http.bind_to_any_port(thisMachine);
    if (port_ <= 0) {
        port_ = 0;
        return;
    }
    // The library lets five clients wait at the door. The game knocks with a dozen requests at once, and who
    // is turned away comes again a second later.
    listen(inside_->socket, 100);
    server.setAddress("http://" + std::string(thisMachine) + ":" + std::to_string(port_));
    inside_->thread = std::thread([&http] { http.listen_after_bind(); });
}

HttpDoor::~HttpDoor() {
    if (!inside_->thread.joinable()) return;
    while (!inside_->http.is_running())  // stopped before it listens, it would never end
        std::this_thread::yield();
    inside_->http.end();
    inside_->thread.join();
}
