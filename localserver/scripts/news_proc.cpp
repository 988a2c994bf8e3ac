/*
 * Answers with the player's notices in short, or with one of them in full. Both commands draw on
 * noticesFor, so an id outside that list is refused with "none".
 */
#include "localserver/notices.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// Keyed "1", "2" and nothing else: the client counts the members.
Value check(Call& call) {
    Value reply = Value::object();
    Value notices = noticesFor(call);
    for (const Value& news : notices.items()) {
        // The long members are taken out here; info sends the texts and images for a single id.
        Value shown = news;
        for (const char* member : {"text", "header", "footer", "day"})
            shown.remove(member);
        // Counting from the reply's own size keeps the keys without gaps.
        reply.set(std::to_string(reply.size() + 1), shown);
    }
    return reply;
}

Value info(Call& call) {
    Value notices = noticesFor(call);
    for (const Value& news : notices.items()) {
        if (news["id"].whole() != call.whole("id")) continue;
        return ok({{"time", news["time"]},
                   {"headerImg", Value::list(news["header"].items())},  // below the banner that leads there
                   {"text", news["text"]},
                   {"footerImg", Value::list(news["footer"].items())}});
    }
    return refuse("none");
}

}  // namespace

Script news() { return {"news_proc.php", {{"check", check}, {"info", info}}}; }

}  // namespace localserver
