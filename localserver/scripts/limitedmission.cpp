/*
 * Serves limitedmission.php by handing its three actions to the shared mission functions, each
 * time with "limited" as the group to work on.
 */
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value homeCheck(Call& call) { return missionsWaiting(call, "limited"); }
Value check(Call& call) { return missionList(call, "limited"); }
Value get(Call& call) { return claimMission(call, "limited"); }

}  // namespace

Script limitedmission() {
    return {"limitedmission.php", {{"homeCheck", homeCheck}, {"check", check}, {"get", get}}};
}

}  // namespace localserver
