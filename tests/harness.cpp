/*
 * Runs the client without a window and drives it frame by frame, mostly against a server in the
 * same process whose answers come from a direct call. The constructor sets up folders, engine,
 * server and hooks before it starts the game, and the destructor ends the game before it takes
 * those away. Input goes to the engine, followed by frames in which the game can react. What a
 * test reads comes from a fresh walk through the layers or from the global game state, so it holds
 * for the moment of the call only.
 */
#include "tests/harness.h"

#include "app/start_game.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/engine.h"
#include "engine/layers.h"
#include "engine/network.h"
#include "engine/sound.h"
#include "engine/web_page.h"
#include "localserver/door.h"
#include "localserver/room_exchange.h"
#include "localserver/server.h"
#include "server/local_store.h"
#include "server/room_link.h"
#include "shell/command.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "tests/battle/fight_screen.h"
#include "tests/ui/gallery.h"
#include "tools/folders.h"

#include <thread>
#include <unistd.h>

namespace {

constexpr std::int64_t today = 1775012400;  // 2026-04-01 12:00 in Japan
constexpr double frameLength = 1000.0 / 60;

// The process number keeps test programs apart that run side by side, and the counter keeps
// harnesses apart within one program: the second harness gets a name ending in "-2".
std::filesystem::path freshFolder() {
    static int count = 0;
    auto folder = std::filesystem::temp_directory_path() /
                  ("velmora-" + std::to_string(getpid()) + "-" + std::to_string(++count));
    std::filesystem::create_directories(folder / "server");
    return folder;
}

// Walks from back to front; what lies outside the masks or the screen can't be seen.
void look(const DisplayObject& object, double alpha, std::vector<Seen>& found) {
    // Alpha multiplies on the way down: a child of 0.08 in a group of 0.5 comes to 0.04 and counts
    // as unseen. An invisible group gives 0 and so hides whatever it holds.
    alpha *= object.visible ? object.alpha : 0;
    if (alpha < 0.05) return;
    if (auto group = dynamic_cast<const Group*>(&object)) {
        for (const auto& child : group->children())
            look(*child, alpha, found);
        return;
    }
    auto text = dynamic_cast<const Text*>(&object);
    auto image = dynamic_cast<const Image*>(&object);
    if (!text && !image) return;
    Point middle = object.toScreen({0, 0});
    // Only the middle decides. A picture that is half outside still counts while its middle is
    // inside, and that middle is also where tap will press.
    bool isOnScreen = middle.x > 0 && middle.y > 0 && middle.x < screenWidth && middle.y < screenHeight;
    if (!isOnScreen || layers::isMasked(object, middle)) return;
    // A picture goes by its file name without folder and ending, so "ui/back.png" would be found
    // as "back".
    std::string words = text ? text->text() : std::filesystem::path(image->file()).stem().string();
    if (!words.empty()) found.push_back({words, !text, middle.x, middle.y});
}

// Later entries lie on top; whole texts come before parts, texts before pictures.
const Seen* match(const std::vector<Seen>& all, const std::string& wanted) {
    // The result points into the list that was passed in. Whoever reads its fields must keep that
    // list alive, as tap does with its local variable; sees only asks whether there is a match.
    auto find = [&](auto matches) -> const Seen* {
        auto found = std::find_if(all.rbegin(), all.rend(), matches);
        return found == all.rend() ? nullptr : &*found;
    };
    if (auto whole = find([&](const Seen& each) { return !each.isPicture && each.text == wanted; }))
        return whole;
    if (auto picture = find([&](const Seen& each) { return each.isPicture && each.text == wanted; }))
        return picture;
    return find(
        [&](const Seen& each) { return !each.isPicture && each.text.find(wanted) != std::string::npos; });
}

}  // namespace

HttpRequest toServer(const WebRequest& request) {
    HttpRequest sent = {.path = request.url, .body = request.body};
    // Of the headers only the request's id goes along; the rest is dropped here.
    for (const auto& [name, value] : request.headers)
        if (name == "Request-Id") sent.id = value;
    return sent;
}

Harness::Harness(Options options) : folder_(freshFolder()) {
    const std::filesystem::path output = outputFolder();
    // The default folders lie under folder_ and vanish with it. A test that wants a second start
    // on the same data has to pass folders of its own.
    if (options.documents.empty()) options.documents = folder_ / "documents";
    if (options.serverState.empty()) options.serverState = folder_ / "server";
    engine_ = std::make_unique<Engine>(
        Engine::Options{.folders = {options.documents, output / "app", folder_ / "temporary"},
                        .headless = true,
                        .width = options.width,
                        .height = options.width * 3 / 2});
    // With a server in this process nextFrame_ keeps its zero, and the first frame that takes real
    // time moves it up to the present.
    if (options.server.empty())
        beginServer(options);
    else
        nextFrame_ = std::chrono::steady_clock::now();
    hearSounds([this](const std::string& file) { heard_.push_back({file, gameTime()}); });
    auto noteAddress = [this](const std::string& address) { page_ = address; };
    catchAddresses(noteAddress);
    if (!options.hasBrowser) catchPages(noteAddress);
    if (options.hasBrowser && server_) door_ = std::make_unique<HttpDoor>(*server_, 0);
    // The game starts last, so that its first sounds, addresses and requests already meet the
    // hooks above. Its server address also depends on whether beginServer has run.
    game_ = std::make_unique<RunningGame>(
        *engine_, RunningGame::Options{.simulator = options.simulator,
                                       .server = server_ ? "http://localserver" : options.server});
    registerGallery();
    registerFightScreen();
}

void Harness::beginServer(const Options& options) {
    server_ = std::make_unique<LocalServer>(
        LocalServer::Folders{.state = options.serverState,
                             .content = options.content.empty() ? contentFolder() : options.content,
                             .downloads = outputFolder() / "downloads"});
    // The server reads the device's clock, so that turning the one below sets the time for both
    // and they can't drift apart.
    server_->setClock([] { return deviceSeconds(); });
    server_->setAddress("http://localserver");
    server_->seed(1);
    if (!options.hasTutorial) server_->order(Value::parse(skipTutorial));
    turnDeviceClock(today);
    // Status 0 means that no answer came, which the client gets as an error of the line. Any other
    // status, even 500, reaches it as a reply with its text and delay.
    answerRequestsBy([this](const WebRequest& request) {
        HttpAnswer answer = server_->answer(toServer(request));
        return WebReply{.isError = answer.status == 0,
                        .status = answer.status,
                        .text = answer.body,
                        .delay = double(answer.delay)};
    });
    // The exchange is built on the server's rooms and exists only beside a server in this process,
    // so rooms() may not be called with one from outside.
    rooms_ = std::make_unique<localserver::RoomExchange>(server_->rooms(), monotonicTime);
    openRoomLinesBy([this](const std::string& user, const RoomKeys&, RoomLine::Events events) {
        return rooms_->open(user, std::move(events));
    });
}

Harness::~Harness() {
    // The game goes first, while everything it uses still stands. The hooks for sounds, pages and
    // rooms capture this harness and are emptied before their targets go. The rooms and the door
    // were built on the server and must go before it. The folder comes last, after the objects
    // that got paths inside it.
    game_.reset();
    hearSounds({});
    catchPages({});
    openRoomLinesBy({});
    rooms_.reset();
    engine_.reset();
    door_.reset();
    server_.reset();
    std::filesystem::remove_all(folder_);
}

void Harness::frames(int count) {
    // Stops early once the engine has ended, so fewer frames may run than were asked for.
    for (int i = 0; i < count && !engine_->hasEnded(); i++) {
        engine_->frame();
        // Frames normally follow each other as fast as they can be computed. Only a server outside
        // this process, or an open page drawn by a browser, needs them to keep pace with the real
        // clock.
        bool takesRealTime = !server_ || (door_ && alive(game.webView));
        if (!takesRealTime) continue;
        // Whoever stood still between two orders doesn't hurry after the others.
        nextFrame_ = std::max(nextFrame_ + std::chrono::microseconds(16'667),
                              std::chrono::steady_clock::now() - std::chrono::milliseconds(100));
        // After a long pause the due time lies 100 ms back, so about six frames run without
        // waiting before the pace is even again.
        std::this_thread::sleep_until(nextFrame_);
    }
}

// The condition is asked before each frame, so one that holds already costs none. It is asked once
// more for the result, and therefore has to bear being called twice in a row.
bool Harness::until(const std::function<bool()>& condition, int limit) {
    for (int i = 0; i < limit && !condition(); i++)
        frames(1);
    return condition();
}

bool Harness::untilView(const std::string& name, int limit) {
    return until([&] { return view() == name; }, limit);
}

bool Harness::untilText(const std::string& text, int limit) {
    return until([&] { return sees(text); }, limit);
}

std::string Harness::comeHome(const std::vector<std::string>& stops) {
    // On the left is what shows that a screen is asking, on the right what to tap there. When
    // several show at once, the earlier row wins.
    const std::pair<const char*, const char*> answers[] = {{"利用開始", "利用開始"},
                                                           {"Wi-Fi環境", "button_yes"},
                                                           {"音楽ファイル", "button_no"},
                                                           {"touchstart", "touchstart"}};
    for (int i = 0; i < 500 && view() != "mode_home"; i++) {
        // Stops are looked for before any answer is tapped, so the screen is handed over
        // untouched.
        for (const std::string& stop : stops)
            if (sees(stop)) return stop;
        auto asked = std::ranges::find_if(answers, [&](const auto& each) { return sees(each.first); });
        if (asked != std::end(answers)) tap(asked->second);
        frames(10);
    }
    // After 500 rounds of ten frames this may be some other screen; a caller who needs the home
    // must compare the name.
    return view();
}

bool Harness::open(const std::string& name, const Value& post) {
    // Asked for during a fade, a switch is lost.
    return findView(name) && until([&] { return gameMaster().setView(name, post); }) && untilView(name);
}

// Gives its orders to server_ directly and so needs the server of this process.
bool Harness::play(const std::string& name, const Player& player, const Value& post) {
    game.FIRST_START_NEWS_CHECK = true;  // no greetings
    comeHome();
    Value set = player.set;
    set.set("story", player.story);
    if (!player.flags.empty()) set.set("flags", player.flags);
    server_->order(Value::object({{"order", "player"}, {"set", set}}));
    for (int hero : player.heroes)
        server_->order(Value::object({{"order", "hero"}, {"no", hero}}));
    for (auto [no, qty] : player.items)
        server_->order(Value::object({{"order", "give"}, {"no", no}, {"qty", qty}}));
    // The orders changed the server alone. The device has to load these tables again, and its
    // story and flags are set by hand below.
    for (const char* table : {"items", "heroes", "equips"})
        localDBreload(table);
    game.PLAYERSTORY = player.story;
    game.PLAYERFLAG = player.flags;
    // Lets the reloads be answered first, so that the screen is built from the new tables.
    until([] { return openRequests() == 0; });
    return open(name, post);
}

bool Harness::tap(const std::string& text) {
    auto all = seen();
    const Seen* found = match(all, text);
    if (found) tapAt(found->x, found->y);
    // Tells whether something was there to tap, not whether the tap had any effect.
    return found;
}

bool Harness::tapOnceThere(const std::string& text, const std::string& what) {
    constexpr int rest = 60;
    if (!untilText(text)) return false;
    frames(rest);
    bool isTapped = tap(what.empty() ? text : what);
    frames(rest);
    return isTapped;
}

void Harness::tapAt(double x, double y) { hold(x, y, 3 * frameLength); }

void Harness::hold(double x, double y, double ms) {
    engine_->press(x, y);
    // 900 ms become 54 frames. At least one frame lies between press and release, however short
    // the time.
    frames(std::max(1, int(std::lround(ms / frameLength))));
    engine_->release();
    frames(7);  // click, squash, action
}

void Harness::drag(double fromX, double fromY, double toX, double toY, double ms) {
    engine_->press(fromX, fromY);
    frames(1);
    int steps = std::max(1, int(std::lround(ms / frameLength)));
    for (int i = 1; i <= steps; i++) {
        // From 100 to 200 in 50 ms takes three steps: about 133, 167, then 200. Each position gets
        // its own frame, so the game sees a movement and not a jump.
        engine_->moveTo(fromX + (toX - fromX) * i / steps, fromY + (toY - fromY) * i / steps);
        frames(1);
    }
    engine_->release();
    frames(1);
}

void Harness::type(const std::string& text) {
    engine_->type(text);
    frames(1);
}

void Harness::key(const std::string& name) {
    engine_->key(name);
    frames(1);
}

void Harness::suspend(double seconds) {
    engine_->suspend(seconds);
    frames(1);
}

std::vector<Seen> Harness::seen() const {
    std::vector<Seen> found;
    look(*layers::root(), 1, found);
    return found;
}

bool Harness::sees(const std::string& text) const { return match(seen(), text); }

std::string Harness::view() const { return gameMaster().nowViewName(); }

Value Harness::get(const std::string& name) const {
    // The whole table is built at each call, so the values are those of this moment.
    const std::pair<const char*, Value> members[] = {
        {"view", view()},
        {"page", page_},
        {"UDID", game.UDID},
        {"AID", game.AID},
        {"NAME", game.NAME},
        {"LEVEL", game.LEVEL},
        {"UNITLV", game.UNITLV},
        {"EXP", game.EXP},
        {"MONEY", game.MONEY},
        {"GEM", game.GEM},
        {"CRUSADECOIN", game.CRUSADECOIN},
        {"STAMINA", game.STAMINA},
        {"STAMINA_MAX", game.STAMINA_MAX},
        {"STAMINA_TIME", game.STAMINA_TIME},
        {"EQUIPMAX", game.EQUIPMAX},
        {"AVATAR", game.AVATAR},
        {"PLAYERSTORY", game.PLAYERSTORY},
        {"PLAYERFLAG", game.PLAYERFLAG},
        {"SERVER_NO", game.SERVER_NO.value_or(0)},
        {"TimeMaster", game.TimeMaster},
        {"BUTTONCASE", game.BUTTONCASE},
        {"Message", alive(game.Message)},
        {"ALERT", isOpen(game.ALERT)},
        {"APPMASTERS", game.APPMASTERS},
    };
    for (const auto& [member, value] : members)
        if (name == member) return value;
    return {};
}

Value Harness::askElsewhere(const std::string& script, const std::string& request) {
    // Shared by all harnesses of the program, so no two of these requests bear the same id.
    static int wishes = 0;
    WebRequest sent = {.url = scriptURL(script),
                       .headers = {{"Request-Id", "elsewhere-" + std::to_string(++wishes)}},
                       .body = escape(request) + "=" + game.UDID};
    // Goes to the server directly, past the client's own line, so the client isn't told of what
    // changes here.
    return Value::parse(server_->answer(toServer(sent)).body);
}

bool Harness::shot(const std::filesystem::path& file) { return engine_->savePicture(file); }
