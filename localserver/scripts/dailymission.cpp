/*
 * Binds the shared mission functions to the "daily" kind; the three commands differ only in which
 * of those functions they call.
 */
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value homeCheck(Call& call) { return missionsWaiting(call, "daily"); }
Value check(Call& call) { return missionList(call, "daily"); }
Value get(Call& call) { return claimMission(call, "daily"); }

}  // namespace

Script dailymission() {
    return {"dailymission.php", {{"homeCheck", homeCheck}, {"check", check}, {"get", get}}};
}

}  // namespace localserver
