// The files below data/chara of the application, for the rest of this folder: all that is known of characters
// lies there.
#pragma once

#include "engine/files.h"
#include "engine/value.h"

#include <string>

// The record in "10001/c_data", for example; absent, and named in the log, when it can't be read.
Value readCharacterFile(const std::string& name);
bool hasCharacterFile(const std::string& name);
// Who lends his body and motions to a character whose own were never made: the monster before him, who is
// mostly of his species, or the first hero.
std::string builtLike(const std::string& id);

// What was read of them, one record of each kind in the process. It lasts as long as the application's folder
// stays the same: always, but in tests.
template <typename Data>
Data& characterData() {
    static std::string home;
    static Data data;
    if (home != folders().application.native()) {
        home = folders().application.native();
        data = Data();
    }
    return data;
}
