/*
 * Resets the stamps of downloaded sets and deletes a player's table files for the server in
 * game.SERVER_NO. It works on saved settings, the open tables in game.LOCALDB and the files on
 * disk, which have to be treated in that order for each table.
 */
#include "shell/local_data.h"

#include "engine/database.h"
#include "engine/files.h"
#include "shell/game_state.h"
#include "shell/small_files.h"

void forgetDownloads(int set) {
    dataSaveSys("loadfilesCheck" + std::to_string(set), "");
    dataSaveSys("loadfilesTime" + std::to_string(set), "0");
}

void removeLocalData() {
    // Pictures and sounds that are here already stay; the master tables come anew.
    if (dataLoadSys("loadfilesCheck5").empty())
        for (int set = 5; set <= 9; set++)
            forgetDownloads(set);
    forgetDownloads(12);
    dataSaveSys("lastChap", "", true);
    dataSaveSys("lastPartyMember", "");
    dataSaveSys("sortSetting", "");
    // Without a chosen server the folder is "server_0".
    auto folder = folders().documents / ("server_" + std::to_string(game.SERVER_NO.value_or(0))) / "dbdata";
    for (const char* table :
         {"advChecks", "eventChecks", "tutoChecks", "items", "heroes", "equips", "parties"}) {
        // Closed and taken out of the map first, so that the next user can't find a table whose
        // file is gone.
        if (auto open = game.LOCALDB.find(table); open != game.LOCALDB.end()) {
            open->second->close();
            game.LOCALDB.erase(open);
        }
        // With an error code, a table that was never stored doesn't throw and the loop goes on.
        std::error_code missing;
        std::filesystem::remove(folder / table, missing);
    }
}
