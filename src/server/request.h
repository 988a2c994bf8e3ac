// Requests to the game server. A request is a list of `key@value` pairs joined by "&", the first of which
// names the command; it goes to one of the server's scripts. Lost posts are repeated here, and a server in
// maintenance or a frozen account is announced here: such a reply never reaches its caller.
#pragma once

#include "server/reply.h"
#include "shell/command.h"

#include <string>

// At most ten posts without any answer, or `tries` answers that broke on the way; then the caller hears of
// the failure. One try is enough for whoever asks again soon anyway: more would only burden a server in
// trouble. Without `onResponse` one post, whatever comes of it.
void getDBdata(const std::string& url, const std::string& requestString, ReplyHandler onResponse = {},
               int tries = 6);
struct RetryOptions {
    bool loading = true;                  // shows the now-loading overlay
    std::function<void()> onGiveUp = {};  // after the last attempt
    bool debugPrint = false;              // each answer as it came, into the log
    bool bringsLostAnswer = true;         // to whoever asks for the same again; see forgetGivenUp
};
// Asks up to six times for a usable reply, with the now-loading overlay. The caller hears nothing if none
// came, unless `options` say what to do then; the player reads a notice.
void retryGetDBdata(const std::string& url, const std::string& requestString,
                    std::function<void(const Value&)> onReply, RetryOptions options = {});
// A wish that no answer came to keeps its number for the next call with the same words on that screen, so
// that the lost answer is brought and nothing is paid twice. From here on such a call is a new wish.
void forgetGivenUp();
// The same for one command: whatever else was paid for keeps its number.
void forgetGivenUp(const std::string& name);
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
