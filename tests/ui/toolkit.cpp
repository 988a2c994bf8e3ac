/*
 * Sets up an empty screen in view "a", turns finger presses into engine events and frames, and
 * captures requests so that a test can answer them when it likes.
 */
#include "tests/ui/toolkit.h"

#include "engine/network.h"
#include "localserver/form.h"
#include "shell/setting.h"
#include "ui/push.h"

Toolkit::Toolkit() {
    // The state of presses is shared between tests, so a lock left by the last one has to go
    // first.
    resetPress();
    gm->setView("a");
    frames(15);
    screen = Group::make(gm->camera);
    readSetting("http://game.test");
    handRequestsTo([this](const WebRequest& request, const TakeReply& onReply) {
        requests.push_back(
            {localserver::decodePercent(request.body.substr(0, request.body.find('='))),
             [onReply](const std::string& reply) { onReply({.status = 200, .text = reply}); }});
    });
}

void Toolkit::pressAt(double x, double y, double ms) {
    engine->press(x, y);
    // At 60 frames a second 30 ms are 1.8, rounded to 2 frames. The 7 after the release cover the
    // action's 75 ms.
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
    // Searches from the back to find the latest. The reference is good until another request
    // arrives, since the vector may then move its entries.
    auto found = std::find_if(requests.rbegin(), requests.rend(), [&](const Request& each) {
        return each.text.starts_with("t@" + command + "&");
    });
    EXPECT_NE(found, requests.rend()) << command;
    return found == requests.rend() ? none : *found;
}
