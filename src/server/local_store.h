// The player's possessions and the master data on this device: one SQLite file for each table. The server
// owns the data: after each command a screen takes over what the reply changed, and any of the three large
// tables can be fetched anew. A missing table reads as an empty one.
#pragma once

#include "engine/value.h"

#include <functional>
#include <string>
#include <vector>

class Database;

// A condition over columns and numbers that the code writes; whatever comes from elsewhere stands as "?" in
// the text and in `values`.
struct Fragment {
    std::string text;
    std::vector<Value> values = {};
};

struct LocalQuery {
    std::vector<Fragment> conditions = {};  // all must hold
    int limit = 9999;
    std::string order = {};
    std::string columns = "*";
};
std::vector<Value> getDBdataSQLite(const std::string& table, const LocalQuery& query = {});
// The first row that matches, or absent.
Value localRow(const std::string& table, std::vector<Fragment> conditions);

// Takes over what a reply changed.
struct ItemCount {
    int no, afterQty;
};
ItemCount addItem(int no, int delta);
// An equipment row of the server; only the columns that it names change. {id, viewflag 0} is a sale.
void saveEquip(const Value& row);
// The columns named, in the row of that hero.
void saveHero(int no, const Value& columns);
// Who goes into fights of that kind ("campaign", "ordeal", "crusade"): numbers joined by ",".
void saveParty(const std::string& kind, const std::string& heroes);
// The same by name: "items" {add: {no, qty}}, "equips" {save: row}, "heroes" {save: columns with their `no`}.
// Absent when there was nothing to tell, false when the change was refused.
Value controllLocalDB(const std::string& kind, const Value& change);

// Fetches "items", "heroes" or "equips" anew from the server. `onDone` also comes after a failure, which
// leaves the table as it was.
void localDBreload(const std::string& table, std::function<void(bool ok)> onDone = {},
                   bool showLoading = true);
// The server has refused what this device promised, or an answer was lost: what the player owns is in doubt.
void doubtPossessions();
// Fetches anew what is in doubt, also tables that could not be fetched before. `onDone` comes at once when
// all is well, and also after a failure, which leaves the doubt.
void settleDoubts(std::function<void()> onDone = {}, bool showLoading = true);

// "server_1/dbdata" in the documents folder.
std::string localTableFolder(int server);
// Opens a player table of the chosen server and makes it when it is missing or damaged.
void openLocalTable(const std::string& table);
bool makeLocalTable(Database& database, const std::string& table);
// A mark of something that was seen once: a row of "advChecks", "eventChecks" or "tutoChecks".
void addCheck(const std::string& table, int no);
// What the row names beside the table's columns is passed over; an `id` that it lacks is given by the device.
void insertRow(Database& database, const std::string& table, const Value& row);
void insertRow(const std::string& table, const Value& row);
