/*
 * Takes a request, looks for a fault that a test has ordered, and otherwise sends it by its path
 * to files, store, web pages, tables or scripts. World and faults live in Inside; answer, the
 * setters and order share its lock, so requests run one after another. An order either adds a
 * fault or goes on to carryOut.
 */
#include "localserver/server.h"

#include "engine/files.h"
#include "localserver/orders.h"
#include "localserver/pages.h"
#include "localserver/scripts.h"
#include "localserver/storefront.h"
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

// Cuts the folder off `path` when it matches and leaves `path` alone when not, so that route can
// try one folder after another on the same view.
bool skip(std::string_view& path, std::string_view folder) {
    if (!path.starts_with(folder)) return false;
    path.remove_prefix(folder.size());
    return true;
}

HttpAnswer sendFile(const HttpRequest& request, const std::optional<std::filesystem::path>& file) {
    std::error_code fault;
    if (!file || !std::filesystem::is_regular_file(*file, fault))
        return {.status = 404, .body = "no such file"};
    return request.takesFiles ? HttpAnswer{.file = *file} : HttpAnswer{.body = readFile(*file).value_or("")};
}

// One server: this one.
Value serverList(const World& world) {
    std::string host = world.address.substr(world.address.find("://") + 3);
    return Value::list(
        {Value::object({{"id", 1}, {"ip", host}, {"sqlip", host}, {"viewname", "サーバー1"}})});
}

Value fileLocation(const World& world) {
    return Value::object({{"url", world.address + "/files/"}, {"token", world.address + "/token"}});
}

HttpAnswer route(World& world, const HttpRequest& request) {
    std::string_view path = withoutHost(request.path);
    // The tail is cut off before decoding, so an encoded %3F stays part of the file name. Without
    // a tail the whole path is taken.
    if (skip(path, "/files/")) {
        // A token or the time may follow the name.
        return sendFile(request,
                        world.downloads().find(decodePercent(path.substr(0, path.find_first_of("?&")))));
    }
    // Downloads may carry a token; this server hands it out and needs none.
    if (path == "/token") return {.body = world.draws.code(16)};
    if (skip(path, "/pictures/")) return sendFile(request, pathInside(world.pictures(), decodePercent(path)));
    if (skip(path, "/store/")) return answerStore(world, path, request.body);
    if (!skip(path, "/php/")) {
        auto page = webPage(world.content, path);
        return page ? HttpAnswer{.body = std::move(*page), .type = "text/html"}
                    : HttpAnswer{.status = 404, .body = "no such page"};
    }
    if (path == "dbiosql.php") return {.body = answerQuery(world, request.body)};
    if (path == "login.php") return {.body = serverList(world).dump()};
    if (path == "filedl.php") return {.body = fileLocation(world).dump()};
    Form form = readForm(request.body);
    form.wish = request.id;
    bool isTable = path == "dbioa.php" || path == "dbio.php";
    return {.body = isTable ? answerTable(world, form) : answerScript(world, path, form)};
}

}  // namespace

struct LocalServer::Inside {
    World world;
    std::vector<Fault> faults = {};
    std::mutex lock = {};

    // Drops used-up faults, then gives the first that fits, older orders first. A fault without
    // `only` fits any request. The pointer leads into `faults` and holds until that list changes,
    // so the caller keeps the lock.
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

// Stands here because unique_ptr needs the complete Inside to delete it.
LocalServer::~LocalServer() = default;

HttpAnswer LocalServer::answer(const HttpRequest& request) {
    std::lock_guard guard(inside_->lock);
    Fault* fault = inside_->faultFor(request);
    if (!fault) return route(inside_->world, request);
    fault->requests--;
    // Three outcomes: a slow request gets the real answer with a delay; with carriedOut the work
    // is done but the fault's answer is sent; otherwise route is not called and the world stays as
    // it was.
    bool isSlow = fault->answer.status == Fault::asUsual;
    if (!isSlow && !fault->carriedOut) return fault->answer;
    HttpAnswer answer = route(inside_->world, request);
    answer.delay = fault->answer.delay;
    return isSlow ? answer : fault->answer;
}

void LocalServer::setAddress(std::string address) {
    std::lock_guard guard(inside_->lock);
    inside_->world.address = std::move(address);
}

RoomKeeper& LocalServer::rooms() { return inside_->world.rooms; }

void LocalServer::setRoomTickets(std::function<Value(int account, const std::string& key)> ticketFor) {
    std::lock_guard guard(inside_->lock);
    inside_->world.roomTicket = std::move(ticketFor);
}

void LocalServer::outlivePowerCuts() {
    std::lock_guard guard(inside_->lock);
    inside_->world.state->run("PRAGMA synchronous = FULL");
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
    // The entry pushed after clearing has no requests left either, and falls out at the next
    // faultFor.
    if (fault.requests <= 0) inside_->faults.clear();
    inside_->faults.push_back(std::move(fault));
}

Value LocalServer::order(const Value& order) {
    // Comes before the guard below, since fail takes the same lock and a std::mutex must not be
    // locked twice by one thread.
    if (order["order"].text("") == "fail") {
        fail({.requests = order["requests"].whole(1),
              .answer = {.status = order["status"].whole(),
                         .body = order["text"].text(""),
                         .delay = order["delay"].whole()},
              .only = order["only"].text(""),
              .carriedOut = order["carriedOut"].isGiven()});
        return ok();
    }
    std::lock_guard guard(inside_->lock);
    return carryOut(inside_->world, order);
}
