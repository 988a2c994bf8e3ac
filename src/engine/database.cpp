/*
 * Carries out SQL on one file, with prepared statements kept for reuse. Single statements pass
 * through step(), which binds the values, gathers the rows and counts refusals. together()
 * compares that count before and after its work, so a refusal takes everything back even when the
 * work ignored it. Works may be nested: all savepoints bear the same name, and SQLite means the
 * innermost one.
 */
#include "engine/database.h"

#include "engine/log.h"

#include <sqlite3.h>

namespace {

// Whole numbers go in as integers, 3.0 as 3. The bound of 9e15 lies just below 2^53, up to which a
// double holds every whole number exactly. Anything that is neither absent, truth value, number
// nor text is stored as its dump.
void bind(sqlite3_stmt* statement, int place, const Value& value) {
    if (value.isAbsent())
        sqlite3_bind_null(statement, place);
    else if (value.isBool())
        sqlite3_bind_int(statement, place, value.isGiven());
    else if (value.isNumber() && *value.num() == std::floor(*value.num()) && std::abs(*value.num()) < 9e15)
        sqlite3_bind_int64(statement, place, sqlite3_int64(*value.num()));
    else if (value.isNumber())
        sqlite3_bind_double(statement, place, *value.num());
    else {
        std::string text = value.isText() ? *value.text() : value.dump();
        // SQLite has to copy the text, which is gone before the statement is stepped.
        sqlite3_bind_text64(statement, place, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
}

Value column(sqlite3_stmt* statement, int place) {
    switch (sqlite3_column_type(statement, place)) {
        case SQLITE_INTEGER:
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, place);
        case SQLITE_NULL:
            return {};
        default: {
            // An empty blob comes as a null pointer. The length is asked for separately, as the
            // content may hold zero bytes.
            auto text = static_cast<const char*>(sqlite3_column_blob(statement, place));
            return std::string(text ? text : "", std::size_t(sqlite3_column_bytes(statement, place)));
        }
    }
}

Value presentRow(sqlite3_stmt* statement) {
    int count = sqlite3_column_count(statement);
    Value::Members members;
    members.reserve(std::size_t(count));
    for (int i = 0; i < count; i++)
        if (Value value = column(statement, i); !value.isAbsent())
            members.emplace_back(sqlite3_column_name(statement, i), std::move(value));
    return Value::object(std::move(members));
}

}  // namespace

std::shared_ptr<Database> Database::open(const std::filesystem::path& file, int longestValue) {
    sqlite3* handle = nullptr;
    int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_FULLMUTEX;
    bool opened = sqlite3_open_v2(file.c_str(), &handle, flags, nullptr) == SQLITE_OK;
    // Wrapped before the result is looked at: SQLite usually gives a handle even when opening
    // fails, and the destructor closes it.
    std::shared_ptr<Database> database(new Database(handle));
    if (!opened) {
        report("can't open the database " + file.filename().string());
        return nullptr;
    }
    // Waits up to five seconds for another connection's lock before a statement is refused.
    sqlite3_busy_timeout(handle, 5000);
    if (longestValue) sqlite3_limit(handle, SQLITE_LIMIT_LENGTH, longestValue);
    return database;
}

Database::~Database() { close(); }

// The statements go first, since sqlite3_close_v2 keeps the file open as long as one of them is
// left. A second call finds nothing to do.
void Database::close() {
    statements_.clear();
    sqlite3_close_v2(handle_);
    handle_ = nullptr;
}

// Nothing when it is refused.
sqlite3_stmt* Database::prepare(const std::string& text) {
    constexpr std::size_t mostKept = 64;
    if (auto known = statements_.find(text); known != statements_.end()) return known->second.get();
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(handle_, text.c_str(), int(text.size()) + 1, &statement, nullptr) != SQLITE_OK)
        return nullptr;
    // Clears before the new statement is stored, so the returned pointer stays good; it lasts
    // until a later prepare() clears again or the database is closed.
    if (statements_.size() >= mostKept) statements_.clear();
    statements_[text] = {statement, sqlite3_finalize};
    return statement;
}

// On a closed database this returns false without counting or reporting a refusal.
bool Database::step(const std::string& text, const std::vector<Value>& values, std::vector<Value>* rows) {
    // A full disk ends the whole at once, and what follows must not be written alone.
    if (!handle_ || (open_ > 0 && sqlite3_get_autocommit(handle_))) return false;
    if (sqlite3_stmt* statement = prepare(text)) {
        for (std::size_t i = 0; i < values.size(); i++)
            bind(statement, int(i) + 1, values[i]);
        int state = SQLITE_DONE;
        while ((state = sqlite3_step(statement)) == SQLITE_ROW)
            if (rows) rows->push_back(presentRow(statement));
        // Also after a refusal: a kept statement must be reset before its next use, and one left
        // halfway would hold its lock.
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
        if (state == SQLITE_DONE) return true;
    }
    refusals_++;
    reportRefusal(sqlite3_errmsg(handle_));
    return false;
}

std::vector<Value> Database::rows(const std::string& statement, const std::vector<Value>& values) {
    std::vector<Value> found;
    // Rows that came before a refusal are thrown away, so that no partial result passes for a
    // whole one.
    if (!step(statement, values, &found)) found.clear();
    return found;
}

Value Database::row(const std::string& statement, const std::vector<Value>& values) {
    auto found = rows(statement, values);
    return found.empty() ? Value() : std::move(found[0]);
}

bool Database::run(const std::string& statement, const std::vector<Value>& values) {
    return step(statement, values, nullptr);
}

// sqlite3_exec bypasses step(), so a refusal isn't counted here; returning false takes the
// statements back. A closed database is already stopped at the savepoint.
bool Database::runAll(const std::string& statements) {
    return together([&] {
        bool done = sqlite3_exec(handle_, statements.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
        if (!done) reportRefusal(sqlite3_errmsg(handle_));
        return done;
    });
}

// Refusals count across levels: if the outer work began at 3 and a statement in an inner one makes
// it 4, the inner is taken back and so is the outer.
bool Database::together(const std::function<bool()>& work) {
    if (!run("SAVEPOINT together")) return false;
    int refusals = refusals_;
    bool isWhole = false;
    open_++;
    try {
        isWhole = work() && refusals_ == refusals;
    } catch (...) {
        open_--;
        takeBack();
        throw;
    }
    open_--;
    // The outermost release is the commit, which can itself be refused; then everything is taken
    // back too.
    if (isWhole && run("RELEASE together")) return true;
    takeBack();
    return false;
}

void Database::takeBack() {
    // A full disk has ended the whole already.
    if (!handle_ || sqlite3_get_autocommit(handle_)) return;
    // Rolling back leaves the savepoint standing; the release removes it and, for the outermost,
    // ends the transaction.
    run("ROLLBACK TO together");
    run("RELEASE together");
}

void Database::reportRefusal(const char* reason) const {
    std::filesystem::path file = sqlite3_db_filename(handle_, "main");
    report("refused by the database " + file.filename().string() + ": " + reason);
}

std::int64_t Database::lastId() const { return handle_ ? sqlite3_last_insert_rowid(handle_) : 0; }

int Database::changes() const { return handle_ ? sqlite3_changes(handle_) : 0; }

bool Database::hasTable(const std::string& name) {
    return !rows("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?", {name}).empty();
}
