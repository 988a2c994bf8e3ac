/*
 * Keeps what a client tells of its device in the player's notes, each text cut to 100 bytes; a new
 * profile replaces the old.
 */
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value save(Call& call) {
    Value profile = Value::object();
    for (const char* key : {"model", "name", "platform", "version", "targetAppStore", "country"})
        profile.set(key, call.text(key).substr(0, 100));
    call.player.notes.set("device", profile);
    return ok();
}

}  // namespace

Script deviceProfiles() { return {"deviceProfiles.php", {{"save", save}}}; }

}  // namespace localserver
