// mode_title_server: decides which game server the run talks to, starts its clock, and goes on to the title.
// With one server, or the build's setting for it, nobody is asked.
#include "engine/tween.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/scroll_view.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/small_files.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"
#include "ui/menu.h"
#include "ui/push.h"
#include "ui/window.h"

namespace {

constexpr double rowHeight = 57.5;

// The server list comes from the settings or the network; one entry logs in at once, several are
// offered as buttons. Both ways meet in login, which stores the chosen hosts and asks for the
// time, and startClock then opens the title.
class TitleServer final : public View {
public:
    void init(const Value&) override {
        removeMenu();
        // The clock belongs to no view and would run on through this visit, still counting an
        // earlier server's time.
        cancel(game.tmObj);
        game.APPMASTERS = {};
        game.SERVER_LIST = {};
        game.SERVER_NO.reset();  // without an answer the way leads back here, not to a title without a clock
        serverList_.clear();
        gameGroup = Group::make(gm.camera);
        bgGroup = Group::make(gameGroup);
        popupGroup_ = Group::make(gameGroup);
        gm.nowLoading->playFunc();
        serverLoadFunc();
        setImage(bgGroup, "image/ui/bg/gathering.png", 160, 240, 0.5)->filter = Filter::brightness(0.1);
    }
    void final() override { del(gameGroup); }

private:
    void serverLoadFunc();
    void takeServerList(const ReplyEvent& event);
    void loginToOnly(int number);
    void login(int number);
    void startClock(double time);
    void signInView();
    void addHeading(int text, double y);
    void addList();
    void addServer(const Ref<Group>& parent, int number, double y);

    // Keyed by server number and so sorted by it, which addList relies on for its order.
    std::map<int, Value> serverList_;
    Ref<Group> popupGroup_;
};

void TitleServer::serverLoadFunc() {
    // The one entry is made up here under number 1, with the same host for both addresses, so
    // login can treat it like one from the network. The short delay lets init finish before the
    // login begins.
    if (setting().login_skip) {
        const std::string& host = setting().url_main_name;
        serverList_[1] = Value::object({{"ip", host}, {"sqlip", host}});
        after(10, visit, [this] { loginToOnly(1); });
        return;
    }
    getDBdata(setting().url_login,
              "type@" + setting().serverLoad + "&app@" + std::to_string(setting().appType),
              [this, owner = visit](const ReplyEvent& event) {
                  if (!owner->ended()) takeServerList(event);
              });
}

void TitleServer::takeServerList(const ReplyEvent& event) {
    gm.nowLoading->stopFunc();
    const Value& list = event.reply;
    for (const Value& server : list.items())
        if (int number = server["id"].whole(); number > 0) serverList_[number] = server;
    // SERVER_LIST and SERVER_NO are still as init reset them, so no half-made choice is left
    // behind.
    if (serverList_.empty()) return NetworkErrorMessage();
    game.SERVER_LIST = list;
    serverList_.size() > 1 ? signInView() : loginToOnly(serverList_.begin()->first);
}

void TitleServer::loginToOnly(int number) {
    newText(gameGroup, getTextData(40001), 160, 340, {.size = 12, .outline = Outline::Kind::dark});
    login(number);
}

// The number must be a key of serverList_, as the lookup would otherwise add an empty entry and
// log in without hosts. It may run repeatedly for the same server: a failed request for the time
// comes back here after three seconds.
void TitleServer::login(int number) {
    const Value& server = serverList_[number];
    gm.nowLoading->playFunc();
    game.SERVER_MAIN_NAME = server["ip"].text("");
    game.SERVER_SQL_NAME = server["sqlip"].text("");
    game.SERVER_NO = number;
    // Read back by signInView in a later run to offer this server first.
    dataSaveSys("loginServer", std::to_string(number));
    // An answer to the screen before may take away the overlay and its way out, so the login doesn't rest.
    getDBtime([this, number, owner = visit](const ReplyEvent& event) {
        // Without this an answer that comes late would start a clock and change the view from
        // under another screen.
        if (owner->ended()) return;
        if (!event.isError()) return startClock(*parseNumber(event.response));
        after(3000, visit, [this, number] { login(number); });
    });
}

void TitleServer::startClock(double time) {
    game.TimeMaster = time;
    // Two answers can arrive in one visit, for instance after taps on two servers. If the earlier
    // timer lived on, the clock would gain two seconds in each.
    cancel(game.tmObj);
    // Owned by nobody, so it goes on counting after this view has ended; this class cancels it
    // before it starts another.
    game.tmObj = every(1000, nobody, [] { game.TimeMaster++; });
    after(1000, visit, [this] { gm.setView("mode_title"); });
}

void TitleServer::signInView() {
    popupGroup_->clear();
    auto shade = Rectangle::make(popupGroup_, 0, 0, screenWidth, screenHeight, {10, 10, 10, 200});
    touchOff(shade);
    makeGeneralWindow(popupGroup_, 160, 230, {.width = 270, .height = 380});
    addHeading(40002, 50);
    addHeading(40003, 130);
    // A missing or unreadable note becomes 0, which is never a key, so then no server stands under
    // the first heading. One that has been closed since isn't in the map either.
    int last = int(parseNumber(dataLoadSys("loginServer")).value_or(0));
    if (serverList_.contains(last)) addServer(popupGroup_, last, 85);
    addList();
}

void TitleServer::addHeading(int text, double y) {
    setImage(popupGroup_, "image/ui/guild/line1.png", 160, y, 0.5);
    newText(popupGroup_, getTextData(text), 160, y, {.size = 12, .color = white});
}

// The newest server stands on top.
void TitleServer::addList() {
    // The outer group carries the mask and stays in place, while the inner one with the rows is
    // moved by the scrolling.
    auto masked = Group::make(popupGroup_), list = Group::make(masked);
    double y = 180;
    for (auto server = serverList_.rbegin(); server != serverList_.rend(); ++server, y += rowHeight)
        addServer(list, server->first, y);
    // Four rows count as visible. With six servers two lie below, which gives a range of 2 * 57.5
    // - 15 = 100; with four or fewer it is 0 and nothing scrolls.
    double rowsBelow = double(serverList_.size()) - 4;
    ScrollView::set({.group = list,
                     .maskGroup = masked,
                     .controlRect = {160, 140, 320, 260},
                     .scroll = ScrollView::Bar{11, {85, 85, 85}, 3},
                     .range = rowsBelow > 0 ? rowsBelow * rowHeight - 15 : 0});
}

void TitleServer::addServer(const Ref<Group>& parent, int number, double y) {
    auto button = Group::make(parent, 160, y);
    setImage(button, "image/ui/general/base_1.png", 0, 0, 0.5);
    newText(button, serverList_[number]["viewname"].text(""), 0, 0, {.size = 12, .color = Color(80, 0, 0)});
    // Keeps the number and not the entry; login looks the entry up again.
    Push(button, [this, number](PressEvent&) { login(number); });
}

}  // namespace

std::unique_ptr<View> makeTitleServer() { return std::make_unique<TitleServer>(); }
