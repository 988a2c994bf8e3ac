// Requests to the game server. A request is a list of `key@value` pairs joined by "&", the first of which
// names the command; it goes to one of the server's scripts. Lost posts are repeated here, and a server in
// maintenance or a frozen account is announced here: such a reply never reaches its caller. All others
// are judged here, once (server/reply.h); those of the SQL endpoint are handed on as they come.
#pragma once

#include "server/reply.h"
#include "shell/command.h"

#include <string>

struct AskOptions {
    // For what would count twice if it were done twice: it costs, gives or adds something. Whoever asks for
    // the same again on that screen gets the answer that was lost, and nothing is paid twice. Whatever only
    // sets something is asked anew each time: another password may have been set since.
    bool bringsLostAnswer = false;
    // That may bring a broken answer. One is enough for whoever asks again soon anyway: more would only
    // burden a server in trouble.
    int tries = 6;
};
// At most ten posts without any answer; then the caller hears of the failure. Without `onResponse` one post,
// whatever comes of it.
void getDBdata(const std::string& url, const std::string& requestString, ReplyHandler onResponse = {},
               AskOptions options = {});
struct RetryOptions {
    bool loading = true;                  // shows the now-loading overlay
    std::function<void()> onGiveUp = {};  // after the last attempt
    bool debugPrint = false;              // each answer as it came, into the log
    bool bringsLostAnswer = false;        // as in AskOptions
};
// Asks a script that answers with objects, up to six times, with the now-loading overlay. The caller hears
// nothing if no such answer came, unless `options` say what to do then; the player reads a notice.
void retryGetDBdata(const std::string& url, const std::string& requestString, ReplyHandler onReply,
                    RetryOptions options = {});
// SQL text to the SQL endpoint, at most five posts. Nothing from outside may stand in it.
void getDBdataSQL(const std::string& url, const std::string& sqlText, ReplyHandler onResponse);

// Where a table of the server is kept; with "_sql" where statements about it go.
const std::string& getServerURL(const std::string& table, const std::string& suffix = "");

std::string getServerErrorMessage();
// "ネットワークエラー", and back to where a new login begins.
void NetworkErrorMessage();
// The same for what the server refuses about a party's room; the developer's build only logs it and stays.
void tellRoomRefused(const Value& reply);

// The request as it may stand in a log: without transfer codes, passwords, receipts and identities.
std::string withoutSecrets(const std::string& requestString);
