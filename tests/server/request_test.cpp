/*
 * Follows a request to the server and back: how its text is built, where it goes, how often it is
 * repeated, how the reply is judged and who hears of it. Most tests give the fake server a reply,
 * send something and call settle(), then look at `asked`, the requests that went out, and at what
 * the callback heard. `asked` grows until it is cleared, so the loops that count sends clear it in
 * each round. The later tests build on this with the request number, by which a repeat is known,
 * and with the lock that lets only one deed run at a time.
 */
#include "server/request.h"

#include "engine/system.h"
#include "server/ask.h"
#include "server/remote_table.h"
#include "server/reply.h"
#include "shell/deed.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"
#include "tests/server/fake_server.h"

namespace {

// The member ask() hides the free function of that name inside the tests, which therefore write
// ::ask when they mean the one from server/ask.h.
class Requests : public FakeServer {
protected:
    // What the caller hears, "-" for a failure; nothing when he isn't called.
    std::vector<std::string> ask(const std::string& requestString = "t@x&mid@1") {
        std::vector<std::string> heard;
        getDBdata(scriptURL("x.php"), requestString,
                  [&](const ReplyEvent& event) { heard.push_back(event.isError() ? "-" : event.response); });
        // The callback writes to the local `heard`, so the request must be over before this
        // returns.
        settle();
        return heard;
    }
    // By which the server knows a repeat.
    static std::string numberIn(const WebRequest& request) {
        // The find is not checked, so the request must carry a Request-Id.
        return std::ranges::find(request.headers, "Request-Id", [](auto& header) { return header.first; })
            ->second;
    }
    std::string tableRequest(const std::function<void()>& send) {
        // Cleared first, so that at(0) is the request which send() makes. The UDID is set too,
        // because it travels in the body.
        asked.clear();
        game.UDID = "";
        send();
        settle();
        return asked.at(0).body;
    }
};

using Heard = std::vector<std::string>;

}  // namespace

TEST_F(Requests, TravelAsTheNameOfOneFormField) {
    game.UDID = "AB-1";
    answer("fine");
    // The whole request is escaped as a field name, with the UDID as its value: @ becomes %40, the
    // space a plus, é its two UTF-8 bytes, and the lone line feed a full CR LF.
    EXPECT_EQ(ask("t@a b&name@é\n"), Heard{"fine"});
    const WebRequest& sent = asked.at(0);
    EXPECT_EQ(sent.body, "t%40a+b%26name%40%C3%A9%0D%0A=AB-1");
    EXPECT_EQ(sent.url, "http://game.test/php/x.php");
    // The length counts the bytes of the escaped body, not the characters of the request.
    auto length = std::pair<std::string, std::string>("Content-Length", std::to_string(sent.body.size()));
    EXPECT_NE(std::ranges::find(sent.headers, length), sent.headers.end());
}

TEST_F(Requests, AreRepeatedTenTimesThenFail) {
    beSilent();
    // The caller hears one failure after the last repeat, not one for each send.
    EXPECT_EQ(ask(), Heard{"-"});
    EXPECT_EQ(asked.size(), 10u);
    asked.clear();
    getDBdata(scriptURL("x.php"), "t@x");
    settle();
    EXPECT_EQ(asked.size(), 1u) << "nobody waits for an answer";
}

TEST_F(Requests, GoToOneLoadHostAndStayThere) {
    game.SERVER_MAIN_NAME = "chosen.test";
    // The host list is JSON text inside a string. One of its hosts replaces SERVER_MAIN_NAME, and
    // all repeats must stay with it, or a retry would wander between servers.
    game.APPMASTERS = Value::object({{"loadserver", R"(["one.test","two.test","three.test"])"}});
    beSilent();
    ask();
    EXPECT_NE(asked.at(0).url.find(".test/php/x.php"), std::string::npos);
    EXPECT_EQ(asked.at(0).url.find("chosen"), std::string::npos);
    for (const WebRequest& each : asked)
        EXPECT_EQ(each.url, asked[0].url);
}

TEST_F(Requests, FindTheServerOfATable) {
    setting().url_sub_sql = "sub.test/sql";
    setting().url_subex = "subex.test";
    // The map names a server for each table, and the suffix "_sql" picks that server's second
    // address. A table that isn't listed, such as "players", and a name nobody knows, such as
    // "elsewhere", both fall back to the main server.
    game.APPMASTERS = Value::parse(R"({"server":{"items":"sub","helpMasters":"subex","odd":"elsewhere"}})");
    EXPECT_EQ(getServerURL("items", "_sql"), "sub.test/sql");
    EXPECT_EQ(getServerURL("helpMasters"), "subex.test");
    EXPECT_EQ(getServerURL("players"), setting().url_main);
    EXPECT_EQ(getServerURL("odd"), setting().url_main);
    EXPECT_EQ(getServerURL("players", "_sql"), setting().url_main_sql);
}

TEST_F(Requests, VerdictsStandAboveTheCaller) {
    // A verdict is shown by the request layer itself and the callback never runs. The letters BAN
    // count even inside another word.
    for (const char* text : {"maintenanceMode", R"([{"name":"BANANA"}])"}) {
        answer(text);
        EXPECT_EQ(ask(), Heard{}) << text;
        EXPECT_TRUE(isOpen(game.ALERT)) << text;
        // The alert of the first round is still open in the second, so the count shows that it
        // isn't doubled.
        EXPECT_EQ(openAlerts(), 1) << "a second one would pile up";
    }
}

TEST_F(Requests, RetriesUntilTheReplyIsUsable) {
    struct Case {
        std::string answer;
        std::size_t posts;
        std::string heard;  // "" when the caller hears nothing
    };
    // A refusal in proper form and "NoData" are usable replies and end the matter after one send.
    // An error page or a bare ["error"] is asked for six times and then given up.
    const Case cases[] = {
        {R"({"result":"error","info":"gem"})", 1, R"({"result":"error","info":"gem"})"},
        {"NoData", 1, "null"},
        {"<b>Fatal error</b>", 6, ""},
        {R"(["error"])", 6, ""},
    };
    for (const Case& each : cases) {
        asked.clear();
        answer(each.answer);
        std::string heard;
        int gaveUp = 0;
        retryGetDBdata(scriptURL("x.php"), "t@x",
                       [&](const ReplyEvent& event) { heard = event.reply.dump(); },
                       {.onGiveUp = [&] { gaveUp++; }});
        // The loading sign must stand as soon as the call returns, before any answer, and be gone
        // after either outcome.
        EXPECT_TRUE(gm->nowLoading->isShown());
        settle();
        EXPECT_FALSE(gm->nowLoading->isShown()) << each.answer;
        EXPECT_EQ(asked.size(), each.posts) << each.answer;
        EXPECT_EQ(heard, each.heard);
        // Just one of the two happens: the caller hears a reply, or onGiveUp runs once.
        EXPECT_EQ(gaveUp, each.heard.empty() ? 1 : 0);
    }
    asked.clear();
    beSilent();
    retryGetDBdata(scriptURL("x.php"), "t@x", [](const ReplyEvent&) { FAIL() << "nothing came"; });
    settle();
    // Six rounds, as for the unusable replies above, each with the ten sends of a silent server: 6
    // * 10.
    EXPECT_EQ(asked.size(), 60u);
}

TEST_F(Requests, KeepSecretsOutOfTheLog) {
    // A password is starred, while a plain `check` stays. A condition on `id` may be read, but one
    // that names a code or a password is starred as a whole, and the doubled quote in 'it''s' must
    // not end it early. Inside `values` only data and sig are hidden. Of a boudid the first eight
    // characters remain, enough to tell devices apart.
    const std::pair<const char*, const char*> cases[] = {
        {"t@sell&mid@12&check@1", "t@sell&mid@12&check@1"},
        {"t@passSet&mid@12&pass@abc", "t@passSet&mid@12&pass@***"},
        {"findCase@load&key@`id`=12&limit@1", "findCase@load&key@`id`=12&limit@1"},
        {"findCase@load&key@`code`=777 AND `pass` LIKE 'it''s'&limit@1", "findCase@load&key@***&limit@1"},
        {"values@mid=1;data=%7B;sig=zz&autoTime@false", "values@mid=1;data=***;sig=***&autoTime@false"},
        {"t@log&boudid@0123456789ABCDEF", "t@log&boudid@01234567"},
    };
    for (const auto& [request, logged] : cases)
        EXPECT_EQ(withoutSecrets(request), logged);
}

TEST_F(Requests, NameRowsSoThatTextsMatchOnlyThemselves) {
    auto list = [](Value::Items items) { return Value::list(std::move(items)); };
    auto one = [](const char* column, Value value) { return Value::object({{column, std::move(value)}}); };
    // Digits alone are compared by =, and "007" keeps its zeros. Other values become quoted text
    // with LIKE, where quotes are doubled and %, _ and the backslash are escaped, since LIKE would
    // take them for patterns. So ">5" is text in a plain column. Only inside cAND and cOR does a
    // sign before a number compare, as in `lv`>=5. There ">=1 OR 1" is no number after its sign,
    // so it is quoted whole and can't add a condition of its own.
    const std::pair<Value, const char*> cases[] = {
        {Value(), ""},
        {one("id", 5), "`id`=5"},
        {one("no", "007"), "`no`=007"},
        {one("lv", -5), "`lv` LIKE '-5'"},
        {one("code", ">5"), "`code` LIKE '>5'"},
        {one("name", R"(a'b%c_d\)"), R"(`name` LIKE 'a''b\%c\_d\\')"},
        {Value::object({{"code", "X"}, {"pass", "Y"}}), "`code` LIKE 'X' AND `pass` LIKE 'Y'"},
        {one("id", list({1, 2})), "`id`=1 OR `id`=2"},
        {one("cAND", one("lv", list({">=5", "<=10"}))), "((`lv`>=5 AND `lv`<=10))"},
        {one("cOR", one("no", list({1, 2}))), "((`no`=1 OR `no`=2))"},
        {one("cOR", one("no", list({">=1 OR 1"}))), "((`no`='>=1 OR 1'))"},
    };
    for (const auto& [condition, text] : cases)
        EXPECT_EQ(rowCondition(condition), text) << condition.dump();
    EXPECT_FALSE(rowCondition(one("oudid", ""))) << "would match other rows";
}

TEST_F(Requests, ReadAndWriteTables) {
    auto ignore = [](const ReplyEvent&) {};
    // Only the condition is given here. The limit, the offset and the order by id are filled in by
    // loadDB().
    EXPECT_EQ(tableRequest([&] {
                  loadDB("ids", "first", {.condition = Value::object({{"id", 5}})}, ignore);
              }),
              escape("type@first&findCase@load&table@ids&key@`id`=5&limit@1&offset@0&order@id ASC"));
    EXPECT_EQ(tableRequest([&] {
                  saveDB("ids", Value::object({{"id", ""}}), Value::object({{"oudid", "X"}}), ignore, false);
              }),
              escape("findCase@save&table@ids&key@`id`=&values@oudid=X&autoTime@false"));
    game.SERVER_SQL_NAME = "sql.test";
    // The statement goes out as it is, without escaping, and to the host of the SQL server. back()
    // is needed because `asked` still holds the save from above.
    getDBsql("SELECT 1;", ignore);
    settle();
    EXPECT_EQ(asked.back().url, "http://sql.test/php/dbiosql.php");
    EXPECT_EQ(asked.back().body, "sql=SELECT 1;&val=");
}

TEST_F(Requests, OnlyATimeIsATime) {
    // Only a number above zero is a time. Anything else reaches the callback as an error, although
    // the transfer itself went well.
    const std::pair<const char*, bool> cases[] = {
        {"1700000361", true}, {"", false}, {"0", false}, {"<html>502</html>", false}, {"-5", false}};
    for (const auto& [text, isTime] : cases) {
        answer(text);
        bool isError = false;
        getDBtime([&](const ReplyEvent& event) { isError = event.isError(); });
        settle();
        EXPECT_EQ(isError, !isTime) << text;
    }
}

// By its number the server knows that a deed was done already: one more price, or goods that never come,
// else.
TEST_F(Requests, AWishKeepsItsNumberUntilItsAnswerHasCome) {
    struct Case {
        std::size_t posts;  // that bring nothing of use
        WebReply first;
        bool isGivenUp;
    };
    // A lost connection costs 60 sends until it is given up, six rounds of ten. A useless reply
    // ends its round at once, so 6 are enough. With 11 lost sends the answer comes in the second
    // round and nothing is given up.
    const Case cases[] = {{60, {.isError = true}, true},
                          {6, {.text = "<b>Fatal error</b>"}, true},
                          {6, {.text = "Warning: disk is slow"}, true},
                          {6, {.text = "\n<html>Bad Gateway</html>"}, true},
                          {6, {.status = 500}, true},
                          {6, {.status = 504, .text = "upstream request timeout"}, true},
                          {6, {.text = R"({"result":"OK","mon)"}, true},
                          {11, {.isError = true}, false}};
    for (const Case& each : cases) {
        asked.clear();
        // The count runs on over the three wishes, so the bad replies fall on the first one and
        // the later ones are answered.
        reply = [&](const WebRequest&) {
            return asked.size() <= each.posts ? each.first : WebReply{.text = R"({"result":"OK"})"};
        };
        auto numberOf = [&] {
            retryGetDBdata(scriptURL("x.php"), "t@buy", [](const ReplyEvent&) {}, {.bringsLostAnswer = true});
            settle();
            return numberIn(asked.back());
        };
        // Declarators are evaluated from left to right, so the wishes are made in the order of
        // their names.
        std::string first = numberOf(), second = numberOf(), third = numberOf();
        // After a wish was given up, the next one takes over its number. If the first was answered
        // in the end, the second is a new wish already.
        EXPECT_EQ(first == second, each.isGivenUp) << each.first.text;
        EXPECT_NE(second, third) << "a wish of its own";
    }
}

TEST_F(Requests, AScriptThatBreaksInPlainWordsMayHaveDoneItsWork) {
    auto ask = [&] {
        getDBdata(scriptURL("x.php"), "t@buy", [](const ReplyEvent&) {}, {.bringsLostAnswer = true});
        settle();
        return numberIn(asked.back());
    };
    // The text did arrive, but it doesn't tell whether the purchase was made, so the number is
    // kept for the next try.
    answer("Fatal error: out of memory");
    std::string lost = ask();
    EXPECT_EQ(ask(), lost);
}

// Another password may have been set since, or other clothes put on.
TEST_F(Requests, AnAnswerThatWasLostStandsInOnlyForWhatCostsOrGives) {
    auto visit = std::make_shared<Visit>();
    // Only the deed that isn't onlySets may repeat the lost number. The other two get a fresh one,
    // so that the server acts anew instead of handing out its earlier answer.
    for (auto [isDeed, onlySets] : {std::pair{false, false}, {true, false}, {true, true}}) {
        auto numberOf = [&] {
            asked.clear();
            ::ask(visit, "x.php", "t@x", [](const Value&) {},
                  {.onGiveUp = [] {}, .isDeed = isDeed, .onlySets = onlySets});
            settle();
            return numberIn(asked.front());
        };
        reply = [](const WebRequest&) { return WebReply{.isError = true}; };
        std::string lost = numberOf();
        answer(R"({"result":"OK"})");
        EXPECT_EQ(numberOf() == lost, isDeed && !onlySets);
    }
}

TEST_F(Requests, ADeedIsDoneOnlyWhenTheServerSaysSo) {
    struct Case {
        const char* reply;
        bool isAnswer, isDone;
    };
    // "wait" and a bare list are answers to a question, but no proof that a deed was done. "NG" is
    // neither.
    const Case cases[] = {{R"({"result":"OK"})", true, true},
                          {R"({"result":"wait"})", true, false},
                          {R"({"list":[]})", true, false},
                          {R"({"result":"NG"})", false, false}};
    auto visit = std::make_shared<Visit>();
    for (const Case& each : cases) {
        answer(each.reply);
        for (bool isDeed : {false, true}) {
            bool isKept = false, isShown = false, isRefused = false;
            ::ask(visit, "x.php", "t@x", [&](const Value&) { isShown = true; },
                  {.keep = [&](const Value&) { isKept = true; },
                   .onRefusal = [&](const Value&) { isRefused = true; },
                   .isDeed = isDeed});
            settle();
            bool isGood = isDeed ? each.isDone : each.isAnswer;
            // keep and the display callback go together, and the refusal is their opposite, so the
            // caller is told in every case.
            EXPECT_EQ(isKept, isGood) << each.reply;
            EXPECT_EQ(isShown, isGood) << each.reply;
            EXPECT_EQ(isRefused, !isGood) << each.reply;
        }
    }
}

TEST_F(Requests, AnAnswerIsJudgedOnce) {
    using enum ReplyEvent::Kind;
    struct Case {
        WebReply sent;
        ReplyEvent::Kind kind;
        const char* words;  // for a refusal
    };
    const char* anyFailure = "通信エラーが発生しました";
    // Words are judged by their place: "error" inside the name "Terror" is harmless, while the
    // plain text "lv error 10" refuses. In a refusal the server's own `messe` goes before the text
    // for its `info`, and an unknown `info` gets the general words. Cut off JSON, HTML, a bad
    // status and a lost connection are broken.
    const Case cases[] = {
        {{.text = R"({"result":"OK"})"}, answered, ""},
        {{.text = R"({"result":"tmpDatasOK"})"}, answered, ""},
        {{.text = R"({"sum":{"name":"Terror"}})"}, answered, ""},
        {{.text = "NoData"}, answered, ""},
        {{.text = R"({"result":"error","info":"gem"})"}, refused, "too few"},
        {{.text = R"({"result":"NG","info":"gem","messe":"own words"})"}, refused, "own words"},
        {{.text = R"({"result":"error","info":"?"})"}, refused, anyFailure},
        {{.text = "lv error 10"}, refused, anyFailure},
        {{.text = ""}, broken, anyFailure},
        {{.text = R"({"result":"OK","li)"}, broken, anyFailure},
        {{.text = "\n<html>"}, broken, anyFailure},
        {{.status = 504, .text = "upstream request timeout"}, broken, anyFailure},
        {{.isError = true}, broken, anyFailure},
    };
    for (const Case& each : cases) {
        reply = [&](const WebRequest&) { return each.sent; };
        ReplyEvent heard;
        getDBdata(scriptURL("x.php"), "t@x", [&](const ReplyEvent& event) { heard = event; });
        settle();
        EXPECT_EQ(heard.kind, each.kind) << each.sent.text;
        // The text of a broken reply is withheld from the caller, that of a refusal is passed on.
        EXPECT_EQ(heard.response, each.kind == broken ? "" : each.sent.text);
        std::string words = heard.isAnswered() ? "" : refusalText(heard.reply, {{"gem", "too few"}});
        EXPECT_EQ(words, each.words);
    }
}

TEST_F(Requests, ADeedKeepsOthersOutUntilItIsSettledInWhateverWay) {
    // These end in success, refusal, giving up and a verdict. The verdict calls nobody back, which
    // is why `done` is only bounded and mayFollow begins as true.
    for (const char* text : {R"({"result":"OK"})", R"({"result":"error"})", "<html>", "maintenanceMode"}) {
        answer(text);
        auto visit = std::make_shared<Visit>();
        int done = 0;
        bool mayFollow = true;
        auto begin = [&] {
            auto hear = [&](const Value&) {
                done++;
                // Asked from inside the callback: the lock must be open before the caller hears,
                // or a deed begun there would be turned away.
                mayFollow = !isDeedUnderWay();
            };
            ::ask(visit, "x.php", "t@x", hear,
                  {.onRefusal = hear, .onGiveUp = [hear] { hear({}); }, .isDeed = true});
        };
        begin();
        begin();
        EXPECT_TRUE(isDeedUnderWay());
        settle();
        EXPECT_LE(done, 1) << "two taps";
        EXPECT_TRUE(mayFollow) << "one deed leads to the next";
        EXPECT_FALSE(isDeedUnderWay()) << text;
    }
}

TEST_F(Requests, ALateAnswerOpensNobodyElsesLock) {
    auto visit = std::make_shared<Visit>(), nextVisit = std::make_shared<Visit>();
    // The lock is held through the returned handle. While it is taken, a second beginDeed() gives
    // an empty one.
    Deed late = beginDeed(visit);
    EXPECT_FALSE(beginDeed(visit));
    visit->endLife();
    EXPECT_FALSE(isDeedUnderWay()) << "a store may be silent for ever";
    Deed next = beginDeed(nextVisit);
    ASSERT_TRUE(next);
    // This handle lost its lock when its visit ended. Dropping it now must leave the lock of
    // `next` alone.
    late = nullptr;
    EXPECT_TRUE(isDeedUnderWay());
}
