// How a screen asks the server: one call that knows when the player has left.
#pragma once

#include "engine/life.h"
#include "server/reply.h"
#include "shell/command.h"

#include <functional>
#include <string>

// Members stand in the order in which they must be named.
struct Asking {
    using Take = std::function<void(const Value& reply)>;

    // Changes tables and the player's state. Comes first, and also when the player has left meanwhile.
    Take keep = {};
    // In place of the notice that tells the reason.
    Take onRefusal = {};
    ReasonTexts reasons = {};  // the screen's own words for what the reply names in `info`
    // No answer came, as the player has read. For a chain of windows that must go on all the same.
    std::function<void()> onGiveUp = {};
    // It changes what the player owns: until it is settled, no other deed begins (shell/deed.h). It is done
    // only when the reply says "OK". Whoever asks for the same again after a failure gets the answer that was
    // lost, and pays nothing more.
    bool isDeed = false;
    // A deed that costs and gives nothing, such as a change of clothes, is asked anew instead: something else
    // may have been put on since.
    bool onlySets = false;
    bool loading = true;  // the overlay, which holds all input
};

// Asks a script ("present.php") by a command. `show` hears what was carried out, as long as the visit lasts;
// what comes later changes nothing on any screen.
void ask(const std::shared_ptr<const Life>& visit, const std::string& script, const std::string& request,
         Asking::Take show, Asking how = {});
