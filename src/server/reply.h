// What comes of a request, and the words for a refusal.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

// An answer as the request layer has judged it; nobody after it reads the text for that.
struct ReplyEvent {
    enum class Kind {
        answered,
        refused,  // "error" or "NG" in `result`, or a plain word that says "error"
        broken    // nothing came, or nothing of use: the server may have carried out the request all the same
    };

    Kind kind = Kind::broken;
    std::string response = {};  // as it was sent, for scripts that speak in plain words; none when broken
    Value reply = {};           // the object or list in it
    bool wasLost = false;       // to an earlier call, so it may tell what is no longer so

    bool isAnswered() const { return kind == Kind::answered; }
    bool isError() const { return kind == Kind::broken; }
    // The server did as asked, and tells what came of it.
    bool isDone() const { return isAnswered() && reply.isObject(); }
};
using ReplyHandler = std::function<void(const ReplyEvent&)>;

// The server's own words, else those for the reason that it names in `info`, else "通信エラーが発生しました".
using ReasonTexts = std::vector<std::pair<std::string, std::string>>;
std::string refusalText(const Value& reply, const ReasonTexts& reasons = {});
// The same where the reason doesn't matter: the server's own words, or else these.
std::string messageOf(const Value& reply, const std::string& otherwise);
