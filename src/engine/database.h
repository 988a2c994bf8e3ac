// Database: one SQLite file. The client keeps one file per table with it, the local server its state.
// Every value is bound, never written into a statement.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

class Database {
public:
    // Opens the file or makes it; nothing when it can't be opened. A file from outside may hold columns that
    // are worked out: where a row would have more than `longestValue` bytes, the statement is refused.
    static std::shared_ptr<Database> open(const std::filesystem::path& file, int longestValue = 0);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    // Rows as column → value objects; NULL columns are left out. No rows when the statement is refused.
    std::vector<Value> rows(const std::string& statement, const std::vector<Value>& values = {});
    // The first of them; absent when there is none.
    Value row(const std::string& statement, const std::vector<Value>& values = {});
    // False when the statement is refused; it has then changed nothing.
    bool run(const std::string& statement, const std::vector<Value>& values = {});
    // Several statements, all or none.
    bool runAll(const std::string& statements);
    // All or nothing for whatever `work` does; it returns false to take everything back. One statement that
    // is refused takes back the others.
    bool together(const std::function<bool()>& work);

    std::int64_t lastId() const;
    int changes() const;
    bool hasTable(const std::string& name);

    // Releases the file, so that it can be moved, replaced or deleted; later calls do nothing.
    void close();
    bool isOpen() const { return handle_ != nullptr; }

private:
    explicit Database(sqlite3* handle) : handle_(handle) {}
    void takeBack();
    void reportRefusal(const char* reason) const;
    bool step(const std::string& statement, const std::vector<Value>& values, std::vector<Value>* rows);
    sqlite3_stmt* prepare(const std::string& statement);

    sqlite3* handle_;
    // Ready for the next time: to read a statement often takes longer than to carry it out.
    std::map<std::string, std::shared_ptr<sqlite3_stmt>> statements_;
    int refusals_ = 0;
    int open_ = 0;  // works that go on, one within another
};
