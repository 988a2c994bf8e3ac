#include "localserver/door.h"

#include "localserver/server.h"

#include <httplib.h>
#include <sys/socket.h>
#include <thread>

struct HttpDoor::Inside {
    httplib::Server http;
    int socket = -1;
    std::thread thread;
};

namespace {

constexpr std::size_t longestBody = 4 << 20;  // a battle's report with all its draws is far shorter

void pass(LocalServer& server, const std::string& path, const std::string& body,
          httplib::Response& response) {
    HttpAnswer answer = server.answer({.path = path, .body = body});
    if (answer.delay > 0) std::this_thread::sleep_for(std::chrono::milliseconds(answer.delay));
    if (answer.status == 0) {
        // Promises a body and breaks off: the client sees a lost connection.
        response.set_content_provider(std::size_t(1), "text/plain",
                                      [](std::size_t, std::size_t, httplib::DataSink&) { return false; });
        return;
    }
    response.status = answer.status;
    response.set_content(std::move(answer.body), answer.type + "; charset=utf-8");
}

}  // namespace

HttpDoor::HttpDoor(LocalServer& server, int port) : inside_(new Inside) {
    httplib::Server& http = inside_->http;
    http.Get(".*", [&server](const httplib::Request& request, httplib::Response& response) {
        pass(server, request.target, "", response);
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
        pass(server, request.target, body, response);
    });
    // The library would copy the whole file for each range.
    http.set_pre_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (request.ranges.size() < 2) return httplib::Server::HandlerResponse::Unhandled;
        response.status = 416;
        return httplib::Server::HandlerResponse::Handled;
    });
    // Each connection that a client keeps open holds a thread.
    http.new_task_queue = [] { return new httplib::ThreadPool(64); };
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
    inside_->http.stop();
    inside_->thread.join();
}
