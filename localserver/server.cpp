#include "localserver/server.h"

#include "localserver/orders.h"
#include "localserver/scripts.h"
#include "localserver/tables.h"

#include <mutex>

using namespace localserver;

namespace {

// "http://host:80/php/x.php" → "/php/x.php"
std::string_view withoutHost(std::string_view path) {
    std::size_t scheme = path.find("://");
    if (scheme == std::string_view::npos) return path;
    std::size_t slash = path.find('/', scheme + 3);
    return slash == std::string_view::npos ? "/" : path.substr(slash);
}

bool skip(std::string_view& path, std::string_view folder) {
    if (!path.starts_with(folder)) return false;
    path.remove_prefix(folder.size());
    return true;
}

HttpAnswer route(World& world, std::string_view path, const std::string& body) {
    if (skip(path, "/files/")) {
        // A token or the time may follow the name.
        auto file = world.downloads().read(decodePercent(path.substr(0, path.find_first_of("?&"))));
        return file ? HttpAnswer{.body = std::move(*file)}
                    : HttpAnswer{.status = 404, .body = "no such file"};
    }
    if (!skip(path, "/php/")) return {.status = 404, .body = "no such page"};
    if (path == "dbioa.php" || path == "dbio.php") return {.body = answerTable(world, readForm(body))};
    if (path == "dbiosql.php") return {.body = answerQuery(world, body)};
    return {.body = answerScript(world, path, body)};
}

}  // namespace

struct LocalServer::Inside {
    World world;
    std::vector<Fault> faults = {};
    std::mutex lock = {};

    Fault* faultFor(const HttpRequest& request) {
        std::erase_if(faults, [](const Fault& fault) { return fault.requests <= 0; });
        std::string text = request.path + " " + decodePercent(request.body);
        for (Fault& fault : faults)
            if (text.find(fault.only) != std::string::npos) return &fault;
        return nullptr;
    }
};

LocalServer::LocalServer(Folders folders)
    : inside_(new Inside{.world = {folders.state, folders.content, folders.downloads}}) {}

LocalServer::~LocalServer() = default;

HttpAnswer LocalServer::answer(const HttpRequest& request) {
    std::lock_guard guard(inside_->lock);
    Fault* fault = inside_->faultFor(request);
    if (fault) fault->requests--;
    if (fault && !fault->carriedOut) return fault->answer;
    HttpAnswer answer = route(inside_->world, withoutHost(request.path), request.body);
    return fault ? fault->answer : answer;
}

void LocalServer::setAddress(std::string address) {
    std::lock_guard guard(inside_->lock);
    inside_->world.address = std::move(address);
}

void LocalServer::setClock(std::function<std::int64_t()> seconds) {
    std::lock_guard guard(inside_->lock);
    inside_->world.clock = std::move(seconds);
}

void LocalServer::seed(unsigned seed) {
    std::lock_guard guard(inside_->lock);
    inside_->world.draws.seed(seed);
}

void LocalServer::fail(Fault fault) {
    std::lock_guard guard(inside_->lock);
    inside_->faults.push_back(std::move(fault));
}

Value LocalServer::order(const Value& order) {
    if (order["order"].text("") == "fail") {
        fail({.requests = order["requests"].whole(1),
              .answer = {.status = order["status"].whole(), .body = order["text"].text("")},
              .only = order["only"].text(""),
              .carriedOut = order["carriedOut"].isGiven()});
        return ok();
    }
    std::lock_guard guard(inside_->lock);
    return carryOut(inside_->world, order);
}
