// The scripts of the game: one file each below scripts/, one small function for each of its commands.
//
// To add a command, write `Value name(Call& call)` and list it at the end of the script's file. To add a
// script, write its file, declare its function here and list it in scripts.cpp. A text as the reply goes out
// as a bare word, anything else as JSON. After a refusal everything is as it was before the command.
#pragma once

#include "localserver/call.h"

namespace localserver {

struct Command {
    std::string_view name;
    Value (*run)(Call&);
    // A lost answer makes the client send the same again. For commands that pay, sell or grow, the repeated
    // request gets the first one's reply and changes nothing.
    bool isOnce = false;
};
constexpr bool once = true;

struct Script {
    std::string_view file;
    std::vector<Command> commands;
};

Script init();
Script playerdata();
Script localdb();
Script deviceProfiles();
Script homeMain();
Script inheriting();
Script rulehelp();
Script gemshop();
Script tutorial();

// Runs the command that the body names, for the player whose device has sent it.
std::string answerScript(World& world, std::string_view file, const std::string& body);

}  // namespace localserver
