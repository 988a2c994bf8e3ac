#include "server/request.h"

#include "engine/device.h"
#include "engine/log.h"
#include "engine/network.h"
#include "engine/random.h"
#include "server/app_masters.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"

namespace {

constexpr int mostPosts = 10, mostSqlPosts = 5, mostAttempts = 6;

const std::pair<std::string, std::string> formType = {"Content-Type", "application/x-www-form-urlencoded"};
const std::pair<std::string, std::string> english = {"Accept-Language", "en-US"};

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

// To the chosen server instead of the default one, or to one of the hosts that share its load.
std::string withHost(std::string url) {
    std::string host = setting().url_main_name;
    if (!game.SERVER_MAIN_NAME.empty()) {
        replaceAll(url, host, game.SERVER_MAIN_NAME);
        host = game.SERVER_MAIN_NAME;
    }
    Value loadHosts = Value::parse(game.APPMASTERS["loadserver"].text(""));
    if (loadHosts.items().empty()) return url;
    replaceAll(url, host, loadHosts[showRandom().between(0, int(loadHosts.size()) - 1)].text(""));
    return url;
}

// Raised only while no other alert is open.
void announce(const std::string& title, int text) {
    if (!isOpen(game.ALERT) && !game.isStoreBusy)
        game.ALERT = nativeAlert(title, getTextData(text), {getTextData(TextId::ok)});
}

// The two replies that stand above every command.
bool isVerdict(const std::string& reply) {
    if (holds(reply, "maintenanceMode")) {
        announce(getTextData(600002), 600003);
        return true;
    }
    if (holds(reply, "BAN")) {
        announce("ERROR", 600167);
        return true;
    }
    return false;
}

// What a caller wants of the server, however often it has to be posted. The number tells the server that a
// repeat is no second wish; none has been used before, in no run.
struct Wish {
    std::string url, requestString;
    std::string number;
};

std::string newNumber() {
    static const std::string run = newUuid();
    static int wishes = 0;
    return run + "-" + std::to_string(++wishes);
}

// Wishes that no answer came to: whoever asks for the same again on that screen gets the answer that was
// lost.
struct GivenUp {
    Owner visit;
    std::map<std::string, std::string> numbers;  // by address and request string
} givenUp;

Owner presentVisit() {
    View* view = gameMaster().nowView();
    return view ? view->visit : nullptr;
}

void rememberGivenUp(const Wish& wish) {
    if (givenUp.visit != presentVisit()) givenUp = {presentVisit(), {}};
    givenUp.numbers[wish.url + wish.requestString] = wish.number;
}

Wish makeWish(const std::string& url, const std::string& requestString) {
    if (givenUp.visit != presentVisit()) givenUp = {};
    auto lost = givenUp.numbers.extract(url + requestString);
    return {url, requestString, lost ? lost.mapped() : newNumber()};
}

// `url`: the wish's own, on the host that answers.
void post(const Wish& wish, const std::string& url, const ReplyHandler& onResponse, int posts) {
    maintenanceCheck(url, wish.requestString);
    std::string body = escape(wish.requestString) + (game.UDID.empty() ? "" : "=" + game.UDID);
    print("POST " + url + "\n" + withoutSecrets(wish.requestString));
    WebRequest request = {.url = url,
                          .post = true,
                          .headers = {formType,
                                      english,
                                      {"Content-Length", std::to_string(body.size())},
                                      {"Request-Id", wish.number}},
                          .body = body};
    send(std::move(request), [=](const WebReply& reply) {
        if (!onResponse) return;
        if (reply.isError && posts < mostPosts) return post(wish, url, onResponse, posts + 1);
        if (!reply.isError && isVerdict(reply.text)) return;
        onResponse({reply.isError, reply.status < 500 ? reply.text : ""});  // else the host speaks, no script
    });
}

void post(const Wish& wish, const ReplyHandler& onResponse) { post(wish, withHost(wish.url), onResponse, 1); }

void postSql(const std::string& url, const std::string& sqlText, const ReplyHandler& onResponse, int posts) {
    WebRequest request = {.url = url,
                          .post = true,
                          .headers = {formType, english},
                          .body = "sql=" + sqlText + "&val=" + game.UDID};
    send(std::move(request), [=](const WebReply& reply) {
        if (reply.isError && posts < mostSqlPosts) return postSql(url, sqlText, onResponse, posts + 1);
        onResponse({reply.isError, reply.text});
    });
}

struct Question {
    Wish wish;
    std::function<void(const Value&)> onReply;
    RetryOptions options;
};

// Nothing and half an object come from a script that broke, a page from a host on the way: each may stand in
// for the answer to a deed that was done.
bool isWhole(const std::string& text, const Value& reply) {
    std::size_t begin = text.find_first_not_of(" \r\n\t");
    return !reply.isAbsent() || (begin != text.npos && text.find_first_of("<{[") != begin);
}

// A refusal is an object with a `result`; the word alone is a script that broke, too.
bool isUsable(const ReplyEvent& event, const Value& reply) {
    const std::string& text = event.response;
    return !event.isError && isWhole(text, reply) && (!holds(text, "error") || reply.has("result"));
}

// For whoever reads the reply himself, plain words and all.
void fetch(const Wish& wish, const ReplyHandler& onResponse, int tries) {
    post(wish, [=](const ReplyEvent& event) {
        Value reply = Value::parse(event.response);
        bool isBroken = !event.isError && !isWhole(event.response, reply);
        if (isBroken && tries > 1) return fetch(wish, onResponse, tries - 1);
        if (!isUsable(event, reply)) rememberGivenUp(wish);
        onResponse({event.isError || isBroken, event.response});
    });
}

void giveUp(const Question& question) {
    if (question.options.bringsLostAnswer) rememberGivenUp(question.wish);
    callIf(services.makeNotice, getTextData(600004));
    callIf(question.options.onGiveUp);
}

void ask(const std::shared_ptr<const Question>& question, int attempt) {
    NowLoading& overlay = *gameMaster().nowLoading;
    if (question->options.loading) overlay.playFunc();
    post(question->wish, [=, &overlay](const ReplyEvent& event) {
        if (question->options.debugPrint) print(event.isError ? "no answer" : event.response);
        Value reply = Value::parse(event.response);
        bool isAnswered = isUsable(event, reply);
        if (!isAnswered) print("[[ ERROR getDBdata ]]\n" + event.response);
        if (!isAnswered && attempt < mostAttempts) return ask(question, attempt + 1);
        if (question->options.loading) overlay.stopFunc();
        isAnswered ? question->onReply(reply) : giveUp(*question);
    });
}

// What opens an account or proves a purchase never stands in a log, a device's identity only by its
// beginning.
std::string masked(const std::string& name, const std::string& value) {
    constexpr std::string_view secrets[] = {"code", "pass", "data", "sig"};
    constexpr std::string_view identities[] = {"oudid", "boudid", "aoudid", "udid1", "udid2"};
    auto isAmong = [&](const auto& names) { return std::ranges::find(names, name) != std::end(names); };
    if (isAmong(secrets)) return "***";
    return isAmong(identities) ? value.substr(0, 8) : value;
}

// "name@value" or "name=value"
std::string maskedPair(const std::string& pair, char sign) {
    std::size_t end = pair.find(sign);
    if (end == std::string::npos) return pair;
    return pair.substr(0, end + 1) + masked(pair.substr(0, end), pair.substr(end + 1));
}

}  // namespace

void getDBdata(const std::string& url, const std::string& requestString, ReplyHandler onResponse, int tries) {
    Wish wish = makeWish(url, requestString);
    onResponse ? fetch(wish, onResponse, tries) : post(wish, {});
}

void retryGetDBdata(const std::string& url, const std::string& requestString,
                    std::function<void(const Value&)> onReply, RetryOptions options) {
    ask(std::make_shared<Question>(makeWish(url, requestString), std::move(onReply), std::move(options)), 1);
}

void forgetGivenUp() { givenUp = {}; }

void forgetGivenUp(const std::string& name) {
    std::erase_if(givenUp.numbers, [&](const auto& wish) { return holds(wish.first, "t@" + name + "&"); });
}

void getDBdataSQL(const std::string& url, const std::string& sqlText, ReplyHandler onResponse) {
    postSql(url, sqlText, onResponse, 1);
}

const std::string& getServerURL(const std::string& table, const std::string& suffix) {
    static const std::map<std::string, std::string Setting::*> addresses = {
        {"main", &Setting::url_main},       {"sub", &Setting::url_sub},
        {"subex", &Setting::url_subex},     {"main_sql", &Setting::url_main_sql},
        {"sub_sql", &Setting::url_sub_sql}, {"subex_sql", &Setting::url_subex_sql}};
    auto found = addresses.find(game.APPMASTERS["server"][table].text("main") + suffix);
    const std::string& url = setting().*(found == addresses.end() ? &Setting::url_main : found->second);
    print(table + ": " + url);
    return url;
}

std::string getServerErrorMessage() { return getTextData(600001); }

void NetworkErrorMessage() {
    game.ALERT = nativeAlert(getTextData(10056), getTextData(TextId::networkError), {getTextData(TextId::ok)},
                             [](int) {
                                 // Before a server was chosen there is no title to go to.
                                 leaveFor(game.SERVER_NO ? "mode_title" : "mode_title_server");
                             });
}

void tellRoomRefused(const Value& reply) {
    device().simulator ? print("[[ ERROR multi.php ]]\n" + reply.dump()) : NetworkErrorMessage();
}

std::string withoutSecrets(const std::string& requestString) {
    std::vector<std::string> pairs = split(requestString, "&");
    for (std::string& pair : pairs) {
        if (pair.starts_with("key@") && !pair.starts_with("key@`id`=")) {
            pair = "key@***";
        } else if (pair.starts_with("values@")) {
            std::vector<std::string> columns = split(pair.substr(7), ";");
            for (std::string& column : columns)
                column = maskedPair(column, '=');
            pair = "values@" + joined(columns, ";");
        } else {
            pair = maskedPair(pair, '@');
        }
    }
    return joined(pairs, "&");
}
