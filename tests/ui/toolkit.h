// Toolkit: the shell with one empty screen, fingers that press, and a server that the test plays itself.
#pragma once

#include "shell/services.h"
#include "tests/shell/small_game.h"

class Toolkit : public SmallGame {
protected:
    struct Request {
        std::string text;
        std::function<void(const std::string& reply)> answer;
    };

    Toolkit();

    // Until the press has run its course: click, squash, action.
    void pressAt(double x, double y, double ms = 30);
    void pressOn(const Ref<DisplayObject>& object);
    // The latest request that names the command. Fails the test when there is none.
    Request& request(const std::string& command);

    std::vector<Request> requests;
    Ref<Group> screen;
};
