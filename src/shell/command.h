// How the client names what it wants of the game server's scripts.
#pragma once

#include "engine/value.h"

#include <string>

// "t@sell&mid@12&check@1": a command of this player, with its own pairs behind his number. Values from
// outside that may hold "&", "@" or line breaks go through `escape` first.
std::string command(const std::string& name, const Value::Members& pairs = {});
// The address of a script: "playerdata_proc.php".
std::string scriptURL(const std::string& script);
