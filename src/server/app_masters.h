// The application master record: the settings that the server keeps for all clients (versions, opening,
// addresses, music). It is read at login and with every refresh of the player's status, and each request
// passes the gate that it sets.
#pragma once

#include <functional>
#include <string>

// Into game.APPMASTERS. When the record can't be had the old one stays, `onDone` is not called, and an alert
// leads back to the title.
void loadAppMasters(std::function<void()> onDone = {});

// Sends players to the maintenance view while the game is closed; a developer reads a banner instead. The
// request goes out all the same.
void maintenanceCheck(const std::string& url, const std::string& requestString);

// Whether the record names a later version than this build's. Versions compare as texts.
bool isNewerVersionOut();
// A field that exists once for each edition of the build: "url" for "urlGoogle".
std::string editionField(const std::string& name);
