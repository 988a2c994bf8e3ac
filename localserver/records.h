// Records that a client still writes by itself, without a script: its diamonds, mails, and notes of abuse.
// Each is checked here as a script would check it.
#pragma once

#include "localserver/world.h"

namespace localserver {

// A player's own balance, from 0 to 9999999. "UPDATE" or "error".
std::string writeDiamonds(World& world, int account, const Value& key, const Value& values);
// A new mail of at most 100 letters to somebody who exists. "INSERT" or "error".
std::string writeMail(World& world, int account, const Value& values);
// Gems that came late, in the player's own words: nothing rests on them. "INSERT" or "error".
std::string writeLog(World& world, int account, const Value& values);

// The two statements of the SQL endpoint that concern them; nothing for every other text. No statement of a
// client is ever run.
std::optional<std::string> answerStatement(World& world, int account, std::string_view statement);

}  // namespace localserver
