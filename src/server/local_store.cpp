/*
 * Keeps the local SQLite tables in step with the server. Reads go through `getDBdataSQLite`, which
 * picks the language variant of a table and binds the values. Changes from replies are written by
 * `addItem`, `saveEquip` and `saveHero`, which also count in `writes`, so that `localDBreload` can
 * tell when its answer has been overtaken. A reload that fails leaves its table in `doubtful`
 * until `settleDoubts` asks again. The handles belong to `game.LOCALDB`, and a table must have
 * been opened by `openLocalTable` before anything can be written to it.
 */
#include "server/local_store.h"

#include "engine/database.h"
#include "engine/files.h"
#include "engine/log.h"
#include "server/possessions.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"

#include <span>

namespace {

// Tables that may no longer be what the server has. Another login opens others.
std::map<std::string, std::weak_ptr<Database>> doubtful;
// How often what replies brought was written into each of them.
std::map<std::string, int> writes;

// A table that exists already keeps its old columns until `fill` drops it, so a column added here
// reaches a device only with the next successful reload.
std::string heroColumns() {
    std::string columns =
        "id INTEGER PRIMARY KEY UNIQUE, mid INTEGER, no INTEGER, lv INTEGER, exp INTEGER DEFAULT 0, "
        "rank INTEGER, maxhp INTEGER DEFAULT 0, power INTEGER DEFAULT 0, state INTEGER DEFAULT 0";
    for (int i = 1; i <= 4; i++) {
        std::string slot = ", equip" + std::to_string(i);
        columns += slot + "id INTEGER DEFAULT 0" + slot + "no INTEGER DEFAULT 0" + slot + "view TEXT";
    }
    for (int i = 1; i <= 6; i++)
        for (const char* what : {"no", "lv", "exp"})
            columns += ", slot" + std::to_string(i) + what + " INTEGER DEFAULT 0";
    columns += ", skill1lv INTEGER DEFAULT 1";
    for (int i = 2; i <= 5; i++)
        columns += ", skill" + std::to_string(i) + "lv INTEGER DEFAULT 0";
    return columns + ", merGuild INTEGER DEFAULT 0, merTime INTEGER DEFAULT 0";
}

std::string equipColumns() {
    std::string columns;
    // The first name in the setting becomes the primary key and the rest plain integers, so the
    // order of that list matters.
    for (const std::string& name : setting().equipskey)
        columns += columns.empty() ? name + " INTEGER PRIMARY KEY UNIQUE" : ", " + name + " INTEGER";
    return columns;
}

std::string columnsOf(const std::string& table) {
    if (table == "items")
        return "id INTEGER PRIMARY KEY UNIQUE, mid INTEGER, no INTEGER, qty INTEGER, modified TEXT";
    if (table == "heroes") return heroColumns();
    if (table == "equips") return equipColumns();
    if (table == "parties")
        return "id INTEGER PRIMARY KEY UNIQUE, mid INTEGER, campaign TEXT, ordeal TEXT, campaignDS TEXT, "
               "arena TEXT, arenaDS TEXT, arenaDefense TEXT, arenaDefenseDS TEXT, crusade TEXT, crusadeDS "
               "TEXT, "
               "trial1 TEXT, trial1DS TEXT, trial2 TEXT, trial2DS TEXT, trial3 TEXT, trial3DS TEXT";
    if (table == "eventChecks")
        return "id INTEGER PRIMARY KEY UNIQUE, no INTEGER DEFAULT 0, flag INTEGER DEFAULT 0";
    return "id INTEGER PRIMARY KEY UNIQUE, no INTEGER, flag INTEGER";  // advChecks, tutoChecks
}

Database* handleOf(const std::string& table) {
    // `find` and not `[]`, which would leave an empty entry for a table that is not open. The
    // pointer is borrowed and holds only as long as the handle lives.
    auto found = game.LOCALDB.find(table);
    return found == game.LOCALDB.end() ? nullptr : found->second.get();
}

// A master table may stand beside one with the words of another language.
std::string inLanguage(const std::string& table) {
    const Value& variants = game.APPMASTERS["langLDB"];
    std::string suffix = game.APPMASTERS["langLDBname"].text("");
    if (game.LangMaster == "ja" || suffix.empty()) return table;
    // Two things must hold: the table is listed as having a variant, and that variant is open.
    // With the suffix "_en", `itemMasters` then becomes `itemMasters_en`; otherwise the plain
    // table serves.
    bool hasVariant = std::ranges::find(variants.items(), Value(table)) != variants.items().end();
    return hasVariant && handleOf(table + suffix) ? table + suffix : table;
}

std::vector<std::string> columnNames(Database& database, const std::string& table) {
    std::vector<std::string> names;
    for (const Value& column : database.rows("SELECT name FROM pragma_table_info(?)", {table}))
        names.push_back(column["name"].text(""));
    return names;
}

// Each row gives every column in order; what it lacks is NULL.
bool insertRows(Database& database, const std::string& table, const std::vector<std::string>& columns,
                std::span<const Value> rows) {
    std::string places = joined(std::vector<std::string>(columns.size(), "?"), ",");
    std::string statement =
        "INSERT INTO " + table + " (" + joined(columns, ",") + ") VALUES (" + places + ")";
    // Stops at the first row that fails, which makes `fill` give up the whole exchange. No rows at
    // all count as success.
    return std::ranges::all_of(rows, [&](const Value& row) {
        std::vector<Value> values;
        for (const std::string& column : columns)
            values.push_back(row[column]);
        return database.run(statement, values);
    });
}

// The present columns of the row, among those that the table has.
bool updateRow(Database& database, const std::string& table, const std::string& key, const Value& keyValue,
               const Value& row) {
    std::vector<std::string> changes;
    std::vector<Value> values;
    // Going by the table's columns keeps unknown names in the row out of the SQL. {qty: 5} for
    // `items` with the key `no` gives UPDATE items SET qty = ? WHERE no = ?, so the key's value
    // has to be bound last.
    for (const std::string& column : columnNames(database, table)) {
        if (!row.has(column)) continue;
        changes.push_back(column + " = ?");
        values.push_back(row[column]);
    }
    values.push_back(keyValue);
    return !changes.empty() &&
           database.run("UPDATE " + table + " SET " + joined(changes, ", ") + " WHERE " + key + " = ?",
                        values);
}

struct Rebuild {
    const char *table, *command;
    bool ownsIds;  // the server's ids are kept; else the device numbers its rows itself
};
constexpr Rebuild rebuilds[] = {
    {"items", "getItems", false}, {"heroes", "getHeros", false}, {"equips", "getEquips", true}};

// A list of rows, or an object of them. Nothing when it is anything else, a refusal for example.
std::optional<Value::Items> rowsOf(const ReplyEvent& event) {
    const Value& reply = event.reply;
    if (!event.isAnswered() || (!reply.isList() && !reply.isObject())) return std::nullopt;
    Value::Items rows = reply.items();
    for (const auto& [key, row] : reply.members())
        rows.push_back(row);
    // An object whose members are not rows with a `no` is turned away here. An empty list or
    // object passes and leaves the table empty, as for a player who owns nothing.
    bool areRows = std::ranges::all_of(rows, [](const Value& row) { return row.has("no"); });
    return areRows ? std::optional(std::move(rows)) : std::nullopt;
}

// The old rows stay until the new ones are all there.
bool fill(const Rebuild& rebuild, Database* database, const ReplyEvent& event) {
    auto rows = rowsOf(event);
    if (!rows || !database) return false;
    std::string table = rebuild.table;
    if (table == "items")
        for (Value& row : *rows)
            row.set("modified", "0");
    return database->together([&] {
        // Dropping the whole table, not only its rows, gives it the columns that `columnsOf` names
        // now. The index goes with the table, and `makeLocalTable` makes it again.
        if (!database->run("DROP TABLE IF EXISTS " + table) || !makeLocalTable(*database, table))
            return false;
        std::vector<std::string> columns = columnNames(*database, table);
        if (!rebuild.ownsIds) std::erase(columns, "id");
        return insertRows(*database, table, columns, *rows);
    });
}

// One after another, so that the game waits until the last is there.
void reloadAll(std::vector<std::string> tables, std::function<void()> onDone, bool showLoading) {
    // The last name is taken off and fetched, and its callback goes on with the shorter list. The
    // result is ignored, so that one failure does not keep the other tables from being fetched.
    if (tables.empty()) return callIf(onDone);
    std::string next = std::move(tables.back());
    tables.pop_back();
    localDBreload(
        next, [=](bool) { reloadAll(tables, onDone, showLoading); }, showLoading);
}

}  // namespace

std::vector<Value> getDBdataSQLite(const std::string& table, const LocalQuery& query) {
    std::string name = inLanguage(table);
    Database* database = handleOf(name);
    if (!database) return {};
    std::vector<std::string> conditions;
    std::vector<Value> values;
    // Each fragment gets its own brackets, so that an OR within one cannot reach into its
    // neighbours: "no = ?" and "a OR b" become (no = ?) AND (a OR b). The values are appended in
    // the order of their "?" signs.
    for (const Fragment& fragment : query.conditions) {
        conditions.push_back("(" + fragment.text + ")");
        values.insert(values.end(), fragment.values.begin(), fragment.values.end());
    }
    std::string statement = "SELECT " + query.columns + " FROM " + name;
    if (!conditions.empty()) statement += " WHERE " + joined(conditions, " AND ");
    if (!query.order.empty()) statement += " ORDER BY " + query.order;
    return database->rows(statement + " LIMIT " + std::to_string(query.limit), values);
}

Value localRow(const std::string& table, std::vector<Fragment> conditions) {
    auto rows = getDBdataSQLite(table, {.conditions = std::move(conditions), .limit = 1});
    return rows.empty() ? Value() : rows.front();
}

ItemCount addItem(int no, int delta) {
    writes["items"]++;
    Value row = localRow("items", {{"no = ?", {no}}});
    // The new quantity is the old one plus `delta`: 3 owned and -1 give 2. A negative change to an
    // item that has no row writes nothing and reports 0.
    int after = row["qty"].whole() + delta;
    if (row.isObject())
        updateRow(*handleOf("items"), "items", "no", no, Value::object({{"qty", after}}));
    else if (delta >= 0)
        insertRow("items", Value::object({{"mid", game.AID}, {"no", no}, {"qty", delta}, {"modified", "0"}}));
    else
        after = 0;
    return {no, after};
}

void saveEquip(const Value& row) {
    Database* database = handleOf("equips");
    if (!database || !row.isObject()) return;
    writes["equips"]++;
    if (row.has("id") && !localRow("equips", {{"id = ?", {row["id"]}}}).isAbsent()) {
        updateRow(*database, "equips", "id", row["id"], row);
        return;
    }
    Value whole = Value::object();
    // A new row gets a value for every key, since these columns have no defaults: 0, but 1 for
    // `viewflag`, without which `loadEquipsData` would not list the piece.
    for (const std::string& column : setting().equipskey)
        whole.set(column, row.has(column) ? row[column] : Value(column == "viewflag" ? 1 : 0));
    insertRow("equips", whole);
}

void saveHero(int no, const Value& columns) {
    writes["heroes"]++;
    // An UPDATE without a matching row changes nothing, so this does not add a hero who has just
    // joined.
    if (Database* database = handleOf("heroes")) updateRow(*database, "heroes", "no", no, columns);
}

void saveParty(const std::string& kind, const std::string& heroes) {
    Database* database = handleOf("parties");
    if (!database) return;
    // The login may have got no answer to its question for them.
    if (localRow("parties", {}).isAbsent()) insertRow("parties", Value::object({{"mid", game.AID}}));
    // The table is used with a single row, and the first one inserted into an empty table gets the
    // id 1. A `kind` that is no column of the table writes nothing.
    updateRow(*database, "parties", "id", 1, Value::object({{kind, heroes}}));
}

Value controllLocalDB(const std::string& kind, const Value& change) {
    const Value& saved = change["save"];
    if (kind == "items") {
        ItemCount count = addItem(change["add"]["no"].whole(), change["add"]["qty"].whole());
        return Value::object({{"no", count.no}, {"afterQty", count.afterQty}});
    }
    if (kind == "equips") {
        saveEquip(saved);
    } else if (kind == "heroes") {
        if (!saved.has("no")) {
            print("ヒーローnoがありません\nヒーロー更新にはnoが必須です");
            return false;
        }
        saveHero(saved["no"].whole(), saved);
    }
    return {};
}

// The player's face is that of a hero, in the helmet that he wears by now.
static void followHelmet() {
    int no = Value(split(game.AVATAR, "-").front()).whole();
    Value hero = localRow("heroes", {{"no = ?", {no}}});
    if (!hero.isAbsent()) game.AVATAR = faceOf(no, hero["equip3no"].whole());
}

void localDBreload(const std::string& table, std::function<void(bool ok)> onDone, bool showLoading) {
    auto rebuild = std::ranges::find_if(rebuilds, [&](const Rebuild& each) { return each.table == table; });
    // For a table that is not in `rebuilds` nothing is fetched and `onDone` does not come.
    if (rebuild == std::end(rebuilds)) return;
    // An answer that outlives the login goes nowhere.
    std::weak_ptr<Database> asked;
    // Held weakly, so that the request does not keep the table of an old login open. Once that
    // handle is gone, `lock` gives null and `fill` writes nothing into its successor.
    if (auto open = game.LOCALDB.find(table); open != game.LOCALDB.end()) asked = open->second;
    NowLoading& overlay = *gameMaster().nowLoading;
    if (showLoading) overlay.playFunc();
    // The count is taken as the question goes out. If it was 4 and `addItem` made it 5 before the
    // answer came, the answer is dropped and the table is asked for again.
    getDBdata(scriptURL("localdbgetfunc.php"), command(rebuild->command),
              [=, &overlay, before = writes[table]](const ReplyEvent& event) {
                  // A slow answer may not know yet what the player has got meanwhile.
                  if (event.isAnswered() && asked.lock() && writes[table] != before)
                      return localDBreload(table, onDone, showLoading);
                  bool isDone = fill(*rebuild, asked.lock().get(), event);
                  if (isDone)
                      doubtful.erase(table);
                  else
                      doubtful[table] = asked;
                  if (isDone && table == "heroes") followHelmet();
                  if (showLoading) overlay.stopFunc();  // whoever hears of it may show it again
                  callIf(onDone, isDone);
              });
}

void doubtPossessions() {
    for (const Rebuild& rebuild : rebuilds)
        if (auto open = game.LOCALDB.find(rebuild.table); open != game.LOCALDB.end())
            doubtful[rebuild.table] = open->second;
}

void settleDoubts(std::function<void()> onDone, bool showLoading) {
    std::vector<std::string> tables;
    // The map is emptied first, and a table whose reload fails is entered again by
    // `localDBreload`. Entries whose handle is gone belong to an earlier login and are dropped.
    for (const auto& [table, database] : std::exchange(doubtful, {}))
        if (!database.expired()) tables.push_back(table);
    if (tables.empty()) return callIf(onDone);
    reloadAll(std::move(tables), std::move(onDone), showLoading);
}

std::string localTableFolder(int server) { return "server_" + std::to_string(server) + "/dbdata"; }

bool makeLocalTable(Database& database, const std::string& table) {
    // IF NOT EXISTS leaves a good table as it is, but SQLite still has to read the file's schema
    // for it, so the statement can fail on a damaged file; `openLocalTable` relies on that.
    bool isMade = database.run("CREATE TABLE IF NOT EXISTS " + table + " (" + columnsOf(table) + ")");
    // Every thumbnail asks how many there are.
    if (table == "items") database.run("CREATE INDEX IF NOT EXISTS items_by_no ON items (no)");
    return isMade;
}

void openLocalTable(const std::string& table) {
    auto folder = folders().documents / localTableFolder(game.SERVER_NO.value_or(1));
    std::error_code fault;
    std::filesystem::create_directories(folder, fault);
    auto database = Database::open(folder / table);
    if (database && !makeLocalTable(*database, table)) {
        // Damaged. The server still has what the table held.
        database->close();
        std::filesystem::remove(folder / table, fault);
        database = Database::open(folder / table);
        if (database) makeLocalTable(*database, table);
    }
    // Replacing the entry lets go of the handle of an earlier login, which is what lets the weak
    // pointers in `doubtful` and in running reloads expire.
    if (database) game.LOCALDB[table] = std::move(database);
}

void insertRow(Database& database, const std::string& table, const Value& row) {
    std::vector<std::string> columns = columnNames(database, table);
    // Columns that the row lacks are left out, not sent as NULL, so that the table's defaults and
    // its own numbering apply.
    std::erase_if(columns, [&](const std::string& column) { return !row.has(column); });
    if (!columns.empty()) insertRows(database, table, columns, std::span(&row, 1));
}

void insertRow(const std::string& table, const Value& row) {
    if (Database* database = handleOf(table)) insertRow(*database, table, row);
}

void addCheck(const std::string& table, int no) {
    // The row itself is the mark; a second call for the same number finds it and adds nothing.
    if (localRow(table, {{"no = ?", {no}}}).isAbsent())
        insertRow(table, Value::object({{"no", no}, {"flag", 0}}));
}
