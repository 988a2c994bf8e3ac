// Rooms: parties of up to five players on a special quest. The room service brings their messages; here
// stands who belongs to which room, whom he has picked, and the fight that all of them share.
#pragma once

#include "localserver/battles.h"

namespace localserver {

// {id, open, host, stageType, campno, difficulty, player1 to player5, chara1 to chara5, ...}; absent when
// there is none.
Value roomOf(Call& call);
Value findRoom(World& world, const std::string& id);
void saveRoom(World& world, const Value& room);
// Out of whatever room he is in; without its host a room is gone.
void leaveRoom(Call& call);

// A start that comes from a room: the host's fight is dealt out, his guests get the same one.
Value startTogether(Call& call, const Battle& battle);

}  // namespace localserver
