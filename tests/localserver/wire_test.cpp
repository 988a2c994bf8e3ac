/*
 * Hands raw paths and bodies to the local server and checks the text and status that come back,
 * with no screen in between. Requests go either straight to server->answer, with the body just as
 * it would arrive, or through player.send, which takes the command in words. Refusals are compared
 * as whole strings, since each script has its own: an object with a result, a bare word, or MISS.
 * Order counts where files and faults are involved: a file is written before the query that should
 * find it, and an ordered fault is used up by the requests that follow it.
 */
#include "localserver/form.h"
#include "localserver/tables.h"
#include "tests/faults.h"
#include "tests/localserver/device.h"

#include <fstream>

using WireTest = ServerTest;

TEST_F(WireTest, BrokenRequestsAreRefused) {
    mayReport("no such command");
    std::string identity = player.identity();
    // Some of these are well formed and wrong only in content: %40 is @ and %26 is &, so one of
    // them reads t@mainStatus&mid@-1. The zero bytes need the constructor with a length, because a
    // literal made of them would end at the first and repeat the empty body.
    const std::vector<std::string> bodies = {"",
                                             "=",
                                             "&&&",
                                             "%",
                                             "%zz=" + identity,
                                             "t@mainStatus",
                                             "t%40mainStatus=" + identity,
                                             "t%40mainStatus%26mid%40-1=" + identity,
                                             "t%40nothing%26mid%401=" + identity,
                                             "t%40mainStatus%26mid%4099999999999999999999=" + identity,
                                             std::string(3, '\0')};
    for (const std::string& body : bodies) {
        // Each of the 11 bodies meets each of the 4 scripts, which makes 44 replies. "../players"
        // tries to climb out of /php/, and the empty name leaves the bare directory.
        for (std::string script : {"playerdata_proc.php", "nothing.php", "../players", ""}) {
            Value reply = Value::parse(server->answer({"/php/" + script, body}).body);
            EXPECT_EQ(reply["result"].text(""), "error") << script << " " << body;
        }
        EXPECT_EQ(server->answer({"/php/dbioa.php", body}).body, "error") << body;
        EXPECT_EQ(server->answer({"/php/dbiosql.php", body}).body, "MISS") << body;
    }
    EXPECT_EQ(server->answer({"/somewhere", ""}).status, 404);
}

TEST_F(WireTest, OnlyTheClientsOwnConditionsAreRead) {
    using localserver::readCondition;
    EXPECT_EQ(readCondition("`id`=5").dump(), R"({"id":"5"})");
    // A doubled quote stands for one and \% for a plain percent sign. Values stay text, which is
    // why 007 keeps its zeros.
    EXPECT_EQ(readCondition(R"(`code` LIKE 'it''s 50\%' AND `pass`=007)").dump(),
              R"({"code":"it's 50%","pass":"007"})");
    // The text has to be understood to its end: a good beginning such as `id`=5 with anything
    // foreign behind it yields an absent value, not the part that could be read.
    for (const char* text : {"`id`=5 OR 1=1", "`id`=5;DROP TABLE ids", "id=5", "`id`=(SELECT 1)",
                             "`id` LIKE 'x", "`id`=5 UNION SELECT", "`id", "1=1"})
        EXPECT_TRUE(readCondition(text).isAbsent()) << text;
}

TEST_F(WireTest, FileListAnswersOnlyItsOwnQuery) {
    std::filesystem::create_directories(folder / "downloads/bgm");
    // The stream is a temporary, closed at the end of the statement, so the five bytes are in the
    // file before the next line runs.
    std::ofstream(folder / "downloads/bgm/M2.wav") << "music";
    restart();
    auto list = [&](const std::string& condition) {
        std::string query = "SELECT * FROM `loadfiles` WHERE " + condition + " LIMIT 0 , 99999;";
        return server->answer({"/php/dbiosql.php", "sql=" + query + "&val=" + player.identity()}).body;
    };
    Value masters = Value::parse(
        list("((type=5 AND flag=1 AND modified > 0) OR (flag=1 AND type=1) OR (flag=1 AND type=2))"));
    EXPECT_EQ(masters.size(), 11u);
    Value music = Value::parse(list("(type=7 AND flag=1 AND modified > 0)"));
    ASSERT_EQ(music.size(), 1u);
    EXPECT_EQ(music[0]["size"].whole(), 5);
    // The comparison is strict: asking with the very time that the list gave finds nothing, and
    // nothing is the word null, not an empty list.
    EXPECT_EQ(list("(type=7 AND flag=1 AND modified > " + music[0]["modified"].text("") + ")"), "null");
    EXPECT_EQ(server->answer({"/files/bgm/M2.wav?time=5", ""}).body, "music");
    EXPECT_EQ(server->answer({"/files/../state/players", ""}).status, 404);
    // Another checkout may have been built earlier, and a build may pack while somebody plays.
    std::ofstream(folder / "downloads/bgm/M2.wav") << "new music";
    // The file's own time now lies a day back, yet the query below must still find it as newer
    // than the time told before. A list that trusted the file's time alone would answer null.
    std::filesystem::last_write_time(folder / "downloads/bgm/M2.wav",
                                     std::chrono::file_clock::now() - std::chrono::hours(24));
    std::ofstream(folder / "downloads/list.json") << R"([{"directory":"bgm/","name":"M2.wav","type":7}])";
    Value renewed =
        Value::parse(list("(type=7 AND flag=1 AND modified > " + music[0]["modified"].text("") + ")"));
    ASSERT_EQ(renewed.size(), 1u);
    EXPECT_EQ(renewed[0]["size"].whole(), 9);
    // Even a harmless "type=1" is refused, as it lacks the flag that the accepted queries carry.
    for (const char* condition : {"1=1", "flag=1 OR 1=1", "flag=1 AND type=1; DROP TABLE ids",
                                  "flag=1 AND type=(SELECT 1)", "type=1", ""})
        EXPECT_EQ(list(condition), "MISS") << condition;
}

// In a reply these words are verdicts; in a name they are only letters.
TEST_F(WireTest, NamesNeverReadAsVerdicts) {
    for (const char* name : {"URBAN", "error", "stamina"}) {
        set("name", name);
        std::string reply = player.send("playerdata_proc.php", "t@pdata&mid@MID&device@&country@1&ver@1");
        // The raw text is searched, not the parsed value. The reply must therefore spell such a
        // name in a way that avoids these letters and still parses back to the same name.
        EXPECT_EQ(reply.find("BAN"), std::string::npos);
        EXPECT_EQ(reply.find("error"), std::string::npos);
        EXPECT_EQ(Value::parse(reply)["name"].text(""), name);
    }
}

TEST_F(WireTest, FaultsStrikeOnceOrderedAndThenEnd) {
    server->fail({.requests = 2, .only = "t@mainStatus"});
    // This request doesn't match the filter, so it is answered and uses up neither of the two
    // faults.
    EXPECT_EQ(server->answer({"/php/dbioa.php", "getTime"}).status, 200);
    EXPECT_EQ(player.send("playerdata_proc.php", "t@mainStatus&mid@MID"), "");
    EXPECT_EQ(player.send("playerdata_proc.php", "t@mainStatus&mid@MID"), "");
    EXPECT_EQ(player.status()["result"].text(""), "OK");
    // The same thing ordered as JSON. With no filter it strikes the next request, whatever that
    // is.
    server->order(Value::parse(R"({"order":"fail","status":200,"text":"maintenanceMode"})"));
    EXPECT_EQ(player.send("dbioa.php", "getTime"), "maintenanceMode");
}
