/*
 * Brings a device's files from earlier folder layouts into the present one, in two steps that
 * don't depend on each other. The first copies tables row by row into the folder of server 1 and
 * saves some settings again; the second moves downloads by renaming. Failures are passed over
 * without a word, so a start is never held up by them.
 */
#include "start/old_layout.h"

#include "engine/database.h"
#include "engine/files.h"
#include "server/local_store.h"
#include "shell/small_files.h"

namespace {

bool anyHolds(const std::vector<std::string>& names, std::string_view part) {
    return std::ranges::any_of(names, [&](const std::string& name) { return name.find(part) != name.npos; });
}

// Needs all three signs: the old folder, no entry with server_ in its name, and a parties table
// inside the old folder.
bool isDue() {
    const auto& documents = folders().documents;
    std::vector<std::string> names = listFolder(documents);
    return anyHolds(names, "localdb") && !anyHolds(names, "server_") &&
           anyHolds(listFolder(documents / "localdb"), "parties");
}

void copyTable(const std::string& table) {
    auto before = Database::open(folders().documents / "localdb" / table);
    auto now = Database::open(folders().documents / localTableFolder(1) / table);
    if (!before || !now) return;
    // Made before the old table is looked for, so the new file has its table even if there is
    // nothing to copy.
    makeLocalTable(*now, table);
    if (!before->hasTable(table)) return;
    for (const Value& row : before->rows("SELECT * FROM " + table))
        insertRow(*now, table, row);
}

}  // namespace

void migrateOldLayout() {
    if (!isDue()) return;
    std::error_code fault;
    std::filesystem::create_directories(folders().documents / localTableFolder(1), fault);
    // A folder that exists already is no fault; only one that can't be made ends the move, with
    // the old tables untouched.
    if (fault) return;
    for (const char* table : {"advChecks", "eventChecks", "tutoChecks"})
        copyTable(table);
    for (const char* file : {"bspd", "chatlog", "dragonSoulNum", "gvglog", "lastChap", "lastRaid"})
        dataSaveSys(file, dataLoadSys(file), true);
}

void setDownloadsApart() {
    constexpr std::string_view brought[] = {"bgm", "csv", "dbdata", "image", "sound"};
    const Folders& places = folders();
    for (const std::string& name : listFolder(places.documents)) {
        std::error_code fault;  // one that is there already has newer files
        if (std::ranges::find(brought, name) != std::end(brought) || name.ends_with(".zip"))
            std::filesystem::rename(places.documents / name, places.downloads / name, fault);
    }
}
