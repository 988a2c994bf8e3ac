// Pages of the server that the player reads inside the game, under a title bar. They talk back to the game
// with special links. In the developer's build the system's browser shows them.
#pragma once

#include "engine/value.h"
#include "shell/view.h"

void supportFunc(View& view);  // help, which knows who asks
void creditFunc(View& view);   // who made the game

// `kind` "credit" has a title bar of its own.
void webViewFunc(const Ref<Group>& layer, const std::string& url, const std::string& kind);

// What the game does when a page wants to load an address.
struct PageLink {
    enum class Deed {
        load,     // nothing special: the page goes there
        close,    // back to where the player was
        home,     // the home, built anew
        friends,  // the friends' screen
        mail,     // the system's mail program
    };
    Deed deed = Deed::load;
    Value coopSend = {};    // the player for whose sake the friends' screen opens
    std::string mail = {};  // the address, "mailto:..."
};
PageLink pageLink(const std::string& address, int ownId);
