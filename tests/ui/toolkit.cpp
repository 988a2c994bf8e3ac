#include "tests/ui/toolkit.h"

#include "ui/push.h"

Toolkit::Toolkit() {
    resetPress();
    gm->setView("a");
    frames(15);
    screen = Group::make(gm->camera);
    services.getDBdata = [this](const std::string&, const std::string& text, const ReplyHandler& onResponse) {
        requests.push_back({text, [onResponse](const std::string& reply) {
                                if (onResponse) onResponse({.response = reply});
                            }});
    };
    services.retryGetDBdata = [this](const std::string&, const std::string& text,
                                     const std::function<void(const Value&)>& onReply,
                                     const Services::RetryOptions&) {
        requests.push_back({text, [onReply](const std::string& reply) { onReply(Value::parse(reply)); }});
    };
}

void Toolkit::pressAt(double x, double y, double ms) {
    engine->press(x, y);
    frames(std::max(1, int(std::lround(ms * 0.06))));
    engine->release();
    frames(7);
}

void Toolkit::pressOn(const Ref<DisplayObject>& object) {
    Point place = object->toScreen({0, 0});
    pressAt(place.x, place.y);
}

Toolkit::Request& Toolkit::request(const std::string& command) {
    static Request none = {"", [](const std::string&) {}};
    auto found = std::find_if(requests.rbegin(), requests.rend(), [&](const Request& each) {
        return each.text.starts_with("t@" + command + "&");
    });
    EXPECT_NE(found, requests.rend()) << command;
    return found == requests.rend() ? none : *found;
}
