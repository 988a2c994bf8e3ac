// The downloaded master tables: one SQLite file each, opened into game.LOCALDB. The rows of items and heroes
// are also kept in memory, since every thumbnail asks for them.
#pragma once

#include <filesystem>
#include <string>

// Whether the device's copy of a table can still be read, whole.
bool holdsMaster(const std::string& directory, const std::string& name);
// `directory` and `name` as the list of downloadable files gives them.
void openMaster(const std::string& directory, const std::string& name);
// All that the device has, for when the server lists none.
void openMasters();
// Where a download puts the file that shall take its place.
std::filesystem::path arrivedMaster(const std::filesystem::path& file);
// Opens what has arrived in place of the old table. False when it is damaged: then the old one stays.
bool takeMaster(const std::string& directory, const std::string& name);
// Releases the file.
void closeMaster(const std::string& name);
// After a download of the heroes: the one who stands for the player bears the party's name.
void nameOwnHero();
