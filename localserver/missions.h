// Missions: what a player is asked to do, counted as he does it. The tasks stand in content/missions.csv.
#pragma once

#include "localserver/call.h"

namespace localserver {

// What is counted as often as a player does it. missions.csv names these tasks by the same words, beside
// "level", "heroes" and "stage103", which tell how far he is.
enum class Task { visit, battle, gacha, growth, hammer, buy, ordeal };
void countTask(Call& call, Task task, int times = 1);

// The player has come home: the first time each day counts.
void countVisit(Call& call);
// On how many days he has.
int visitsOf(Call& call);

// Players live by the clock of Japan. Days and weeks are counted from some day long ago.
int dayOf(std::int64_t time);
int weekOf(std::int64_t time);
int monthOf(std::int64_t time);        // since the beginning of the calendar; January is a multiple of 12
int lengthOfMonth(std::int64_t time);  // in days
// The midnight that follows.
std::int64_t dayAfter(std::int64_t time);

// The commands that dailymission.php, mission.php and limitedmission.php share; `group` is "daily", "main" or
// "limited", the second column of the list.
Value missionList(Call& call, const std::string& group);
Value missionsWaiting(Call& call, const std::string& group);
// Any gift of any group waits to be claimed.
bool areMissionsWaiting(Call& call);
Value claimMission(Call& call, const std::string& group);

// Whether a row of missions.csv can be shown and done; else what is wrong with it.
std::string faultOfMission(const Content& content, const Value& mission);

}  // namespace localserver
