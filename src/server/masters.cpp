#include "server/masters.h"

#include "engine/database.h"
#include "engine/files.h"
#include "server/local_store.h"
#include "shell/game_state.h"

namespace {

constexpr int ownHero = 10031;

std::unordered_map<int, Value> rowsByNumber(const std::string& table) {
    std::unordered_map<int, Value> rows;
    for (Value& row : getDBdataSQLite(table))
        rows[row["no"].whole()] = std::move(row);
    return rows;
}

}  // namespace

void openMaster(const std::string& directory, const std::string& name) {
    closeMaster(name);
    auto database = Database::open(folders().documents / directory / name);
    if (!database) return;
    game.LOCALDB[name] = std::move(database);
    if (name == "itemMasters") game.ITEMMASTER = rowsByNumber(name);
    if (name == "heroMasters") game.HEROMASTER = rowsByNumber(name);
}

void closeMaster(const std::string& name) {
    if (auto open = game.LOCALDB.extract(name)) open.mapped()->close();
}

void nameOwnHero() {
    auto hero = game.HEROMASTER.find(ownHero);
    auto table = game.LOCALDB.find("heroMasters");
    if (hero == game.HEROMASTER.end() || table == game.LOCALDB.end()) return;
    hero->second.set("name", game.NAME);
    table->second->run("UPDATE heroMasters SET name = ? WHERE id = ?", {game.NAME, hero->second["id"]});
}
