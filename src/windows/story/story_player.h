// The story player: full-screen scenes of pictures over a message window, in which a line is typed after each
// tap. It covers whatever is shown and takes every touch until the scene is over. One scene plays at a time.
//
//     readCheckADV(checkExistADV({.campno = 21, .timing = "wave1Begin"}), [this] { goOn(); });
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>

// A scene by its own number, or by a campaign stage and the moment of play: "wave1Begin", "battleEnd",
// "mapInit", "mapSelect".
struct StoryKey {
    int no = 0;
    int campno = 0;
    std::string timing = {};
};
// The scene's row, or absent when there is none or the player has read it; `force` also gives what he has
// read. Music that the scene will replace begins to fade.
Value checkExistADV(const StoryKey& key, bool force = false);

// Plays the row, marks it as read and brings back the music, then calls back; at once for an absent row.
void readCheckADV(const Value& scene, std::function<void()> onEnd);
// Plays steps without any record. `onStart` comes when the scene has opened, `onEnd` when it has gone.
void makeADV(const Value& steps, std::function<void()> onStart = {}, std::function<void()> onEnd = {});

// Ends the present scene, if there is one, as its skip button does. Without the call back nothing is recorded
// either.
void skipADV(bool callsBack = true);
