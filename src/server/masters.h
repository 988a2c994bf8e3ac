// The downloaded master tables: one SQLite file each, opened into game.LOCALDB. The rows of items and heroes
// are also kept in memory, since every thumbnail asks for them.
#pragma once

#include <string>

// `directory` and `name` as the list of downloadable files gives them.
void openMaster(const std::string& directory, const std::string& name);
// Before another file takes the place of the open one.
void closeMaster(const std::string& name);
// After a download of the heroes: the one who stands for the player bears the party's name.
void nameOwnHero();
