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

constexpr int mostPosts = 10, mostSqlPosts = 5;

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
    bool wasLost = false;  // an earlier call got no answer to it
};

std::string newNumber() {
    static const std::string run = newUuid();
    static int wishes = 0;
    return run + "-" + std::to_string(++wishes);
}

// Wishes whose answer was lost, until the player leaves the screen.
struct GivenUp {
    Owner visit;
    std::map<std::string, std::string> numbers;  // by address and request string
} givenUp;

std::map<std::string, std::string>& givenUpHere() {
    View* view = gameMaster().nowView();
    Owner visit = view ? view->visit : nullptr;
    if (givenUp.visit != visit) givenUp = {visit, {}};
    return givenUp.numbers;
}

Wish makeWish(const std::string& url, const std::string& requestString) {
    auto lost = givenUpHere().extract(url + requestString);
    return {url, requestString, lost ? lost.mapped() : newNumber(), !lost.empty()};
}

// Nothing and half an object come from a script that broke, a page from a host on the way: each may stand in
// for the answer to a deed that was done.
ReplyEvent::Kind kindOf(const std::string& text, const Value& reply) {
    using enum ReplyEvent::Kind;
    std::size_t begin = text.find_first_not_of(" \r\n\t");
    if (begin == text.npos || (reply.isAbsent() && text.find_first_of("<{[") == begin)) return broken;
    std::string result = reply["result"].text("");
    bool isRefusal = reply.isAbsent() ? holds(text, "error") : result == "error" || result == "NG";
    return isRefusal ? refused : answered;
}

ReplyEvent judge(const Wish& wish, const WebReply& reply) {
    if (reply.isError || reply.status >= 500) return {};  // then the host speaks, no script
    Value read = Value::parse(reply.text);
    ReplyEvent::Kind kind = kindOf(reply.text, read);
    if (kind == ReplyEvent::Kind::broken) return {};
    return {kind, reply.text, std::move(read), wish.wasLost};
}

struct Question {
    Wish wish;
    ReplyHandler onResponse;
    AskOptions options;
    // Of a script that refuses with an object: where "error" stands otherwise, it broke, and so it did
    // when it answers a deed in plain words. Ten lost posts are only one of the tries.
    bool wantsObject = false;
    bool loading = false, debugPrint = false;  // as in RetryOptions
};

void ask(const std::shared_ptr<const Question>& question, int attempt);

void hear(const std::shared_ptr<const Question>& question, int attempt, const WebReply& reply) {
    const Wish& wish = question->wish;
    if (question->debugPrint) print(reply.isError ? "no answer" : reply.text);
    ReplyEvent event = judge(wish, reply);
    bool isPlainWord = question->options.bringsLostAnswer && event.reply.isAbsent();
    if (question->wantsObject && !event.reply.has("result") &&
        (isPlainWord || holds(event.response, "error")))
        event = {};
    if (event.isError()) {
        if (question->wantsObject) print("[[ ERROR getDBdata ]]\n" + reply.text);  // rows may hold secrets
        bool mayRepeat = question->wantsObject || !reply.isError;
        if (mayRepeat && attempt < question->options.tries) return ask(question, attempt + 1);
    }
    // A script that broke may also say so in plain words.
    bool mayBeDone = !event.isAnswered() && event.reply.isAbsent();
    if (mayBeDone && question->options.bringsLostAnswer)
        givenUpHere()[wish.url + wish.requestString] = wish.number;
    question->onResponse(event);
}

// `url`: the wish's own, on the host that answers.
void post(const std::string& url, const std::shared_ptr<const Question>& question, int attempt, int posts) {
    const Wish& wish = question->wish;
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
        if (!question->onResponse) return;
        if (reply.isError && posts < mostPosts) return post(url, question, attempt, posts + 1);
        if (!reply.isError && isVerdict(reply.text)) return;
        hear(question, attempt, reply);
    });
}

void ask(const std::shared_ptr<const Question>& question, int attempt) {
    if (question->loading) gameMaster().nowLoading->playFunc();
    post(withHost(question->wish.url), question, attempt, 1);
}

void postSql(const std::string& url, const std::string& sqlText, const ReplyHandler& onResponse, int posts) {
    WebRequest request = {.url = url,
                          .post = true,
                          .headers = {formType, english},
                          .body = "sql=" + sqlText + "&val=" + game.UDID};
    send(std::move(request), [=](const WebReply& reply) {
        if (reply.isError && posts < mostSqlPosts) return postSql(url, sqlText, onResponse, posts + 1);
        using enum ReplyEvent::Kind;
        onResponse({reply.isError ? broken : answered, reply.text, Value::parse(reply.text)});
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

void getDBdata(const std::string& url, const std::string& requestString, ReplyHandler onResponse,
               AskOptions options) {
    Question question = {makeWish(url, requestString), std::move(onResponse), options};
    ask(std::make_shared<Question>(std::move(question)), 1);
}

void retryGetDBdata(const std::string& url, const std::string& requestString, ReplyHandler onReply,
                    RetryOptions options) {
    NowLoading& overlay = *gameMaster().nowLoading;
    auto settle = [=, &overlay, onReply = std::move(onReply)](const ReplyEvent& event) mutable {
        if (options.loading) overlay.stopFunc();
        if (!event.isError()) return onReply(event);
        onReply = nullptr;  // and with it the deed that it may hold
        callIf(services.makeNotice, getTextData(600004));
        callIf(options.onGiveUp);
    };
    Question question = {.wish = makeWish(url, requestString),
                         .onResponse = std::move(settle),
                         .options = {.bringsLostAnswer = options.bringsLostAnswer},
                         .wantsObject = true,
                         .loading = options.loading,
                         .debugPrint = options.debugPrint};
    ask(std::make_shared<Question>(std::move(question)), 1);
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
