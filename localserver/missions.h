// Missions: what a player is asked to do, counted as he does it. The tasks stand in content/missions.csv.
#pragma once

#include "localserver/call.h"

namespace localserver {

// "battle", "gacha", "buy" ...: whatever missions.csv names as a deed.
void countDeed(Call& call, const std::string& deed, int times = 1);

// The player has come home: the first time each day counts as the deed "visit".
void countVisit(Call& call);
// On how many days he has.
int visitsOf(Call& call);

// Players live by the clock of Japan. Days and weeks are counted from some day long ago.
int dayOf(std::int64_t time);
int weekOf(std::int64_t time);
int monthOf(std::int64_t time);  // since the beginning of the calendar; January is a multiple of 12
// The midnight that follows.
std::int64_t dayAfter(std::int64_t time);

// The commands that dailymission.php, mission.php and limitedmission.php share; `group` is "daily", "main" or
// "limited", the first column of the list.
Value missionList(Call& call, const std::string& group);
Value missionsWaiting(Call& call, const std::string& group);
Value claimMission(Call& call, const std::string& group);

}  // namespace localserver
