// How every screen reads what a script of the server replied: carried out or refused, and the words for a
// refusal.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

// What comes of a request: a transport failure, or the reply as it was sent.
struct ReplyEvent {
    bool isError = false;
    std::string response = {};

    // Plain scripts refuse with this word, wherever it stands in their reply.
    bool saysError() const { return isError || response.find("error") != std::string::npos; }
};
using ReplyHandler = std::function<void(const ReplyEvent&)>;

// The reply as an object; absent when nothing came or it is something else, such as a script's error page.
Value readReply(const ReplyEvent& event);
// Whether the server did as asked: any reply whose result is neither "error" nor "NG".
bool isAccepted(const Value& reply);

// The server's own words, else those for the reason that it names in `info`, else "通信エラーが発生しました".
using ReasonTexts = std::vector<std::pair<std::string, std::string>>;
std::string refusalText(const Value& reply, const ReasonTexts& reasons = {});
// The same where the reason doesn't matter: the server's own words, or else these.
std::string messageOf(const Value& reply, const std::string& otherwise);
