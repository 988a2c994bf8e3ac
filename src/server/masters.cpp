#include "server/masters.h"

#include "engine/database.h"
#include "engine/files.h"
#include "server/local_store.h"
#include "shell/game_state.h"

namespace {

constexpr int ownHero = 10031;
constexpr int longestRow = 1 << 20;

std::unordered_map<int, Value> rowsByNumber(const std::string& table) {
    std::unordered_map<int, Value> rows;
    for (Value& row : getDBdataSQLite(table))
        rows[row["no"].whole()] = std::move(row);
    return rows;
}

// A damaged file, or one that holds something else under that name, a view for example.
bool isMaster(const std::filesystem::path& file, const std::string& name) {
    auto database = Database::open(file, longestRow);
    if (!database) return false;
    auto kinds = database->rows("SELECT type FROM sqlite_master WHERE name = ?", {name});
    bool isTable = kinds.size() == 1 && kinds[0]["type"].text("") == "table";
    bool isWhole = isTable && database->row("PRAGMA quick_check(1)")["quick_check"].text("") == "ok";
    bool hasRows = isWhole && !database->row("SELECT * FROM " + name + " LIMIT 1").isAbsent();
    database->close();
    return hasRows;
}

}  // namespace

bool holdsMaster(const std::string& directory, const std::string& name) {
    auto file = folders().downloads / directory / name;
    return std::filesystem::exists(file) && isMaster(file, name);
}

bool takeMaster(const std::string& directory, const std::string& name) {
    auto file = folders().downloads / directory / name;
    auto arrived = arrivedMaster(file);
    std::error_code fault;
    bool isGood = isMaster(arrived, name);
    if (isGood) {
        closeMaster(name);
        std::filesystem::rename(arrived, file, fault);
    } else {
        std::filesystem::remove(arrived, fault);
    }
    openMaster(directory, name);
    return isGood && !fault;
}

std::filesystem::path arrivedMaster(const std::filesystem::path& file) { return file.string() + ".new"; }

void openMaster(const std::string& directory, const std::string& name) {
    closeMaster(name);
    auto database = Database::open(folders().downloads / directory / name, longestRow);
    if (!database) return;
    game.LOCALDB[name] = std::move(database);
    if (name == "itemMasters") game.ITEMMASTER = rowsByNumber(name);
    if (name == "heroMasters") game.HEROMASTER = rowsByNumber(name);
}

void openMasters() {
    const std::string directory = "dbdata/";
    for (const std::string& name : listFolder(folders().downloads / directory))
        if (holdsMaster(directory, name)) openMaster(directory, name);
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
