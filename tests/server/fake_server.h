// FakeServer: the client's requests against a server that a test plays itself: it answers each by a function,
// and remembers what was asked.
#pragma once

#include "engine/network.h"
#include "tests/shell/small_game.h"

class FakeServer : public SmallGame {
protected:
    FakeServer();

    // The same answer to everything.
    void answer(const std::string& text);
    void beSilent();
    // Steps until nothing is on its way.
    void settle();

    std::function<WebReply(const WebRequest&)> reply;
    std::vector<WebRequest> asked;
};
