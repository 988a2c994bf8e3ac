/*
 * Ties three commands to the shared mission functions, each time for the "main" missions: what
 * waits, the list and the claim.
 */
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value homeCheck(Call& call) { return missionsWaiting(call, "main"); }
Value check(Call& call) { return missionList(call, "main"); }
Value get(Call& call) { return claimMission(call, "main"); }

}  // namespace

Script mission() { return {"mission.php", {{"homeCheck", homeCheck}, {"check", check}, {"get", get}}}; }

}  // namespace localserver
