/*
 * Checks the wrapper around SQLite on real files: values must come back in their kind, and a batch
 * or a work run by `together` must count as a whole or not at all. Tests that provoke a refusal
 * announce it with mayReport first, and most then look at the rows to see that nothing stayed.
 */
#include "engine/database.h"

#include "tests/engine/folder.h"
#include "tests/faults.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// Removes what an earlier run has left, or CREATE TABLE would fail. To open a file again with its
// rows, use testFolder instead.
std::filesystem::path freshFile(const char* name) {
    auto file = testFolder(name);
    std::filesystem::remove(file);
    return file;
}

}  // namespace

TEST(Database, KeepsKindsAndLeavesNullOut) {
    auto database = Database::open(freshFile("database_kinds"));
    ASSERT_TRUE(database);
    ASSERT_TRUE(
        database->runAll("CREATE TABLE t (a INTEGER, b TEXT, c TEXT); INSERT INTO t VALUES (1, 'x', 'y')"));
    // The values are bound and not pasted in, so the quote and the semicolon remain text. The
    // empty Value becomes NULL, and its column is missing from the row below.
    ASSERT_TRUE(database->run("UPDATE t SET a = ?, b = ?, c = ?", {7, "it's; DROP TABLE t", Value()}));
    auto rows = database->rows("SELECT * FROM t");
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].dump(), R"({"a":7,"b":"it's; DROP TABLE t"})");
}

TEST(Database, RefusedBatchChangesNothing) {
    mayReport("refused by the database");
    auto database = Database::open(freshFile("database_batch"));
    ASSERT_TRUE(database->run("CREATE TABLE t (a INTEGER)"));
    EXPECT_FALSE(database->runAll("INSERT INTO t VALUES (1); INSERT INTO missing VALUES (2)"));
    EXPECT_TRUE(database->rows("SELECT * FROM t").empty());
}

TEST(Database, WhatCannotBeCommittedIsTakenBack) {
    mayReport("refused by the database");
    auto database = Database::open(freshFile("database_commit"));
    ASSERT_TRUE(database->runAll(R"(CREATE TABLE hero (id INTEGER PRIMARY KEY);
        CREATE TABLE item (hero INTEGER REFERENCES hero (id) DEFERRABLE INITIALLY DEFERRED))"));
    // SQLite checks foreign keys only if asked to, for each connection. As the reference is
    // deferred, the insert itself succeeds and only the commit fails.
    database->run("PRAGMA foreign_keys = ON");
    EXPECT_FALSE(database->together([&] { return database->run("INSERT INTO item VALUES (7)"); }));
    EXPECT_TRUE(database->rows("SELECT * FROM item").empty());
    // Had the failed transaction stayed open, this row would belong to it and vanish on closing;
    // hence the look through a new connection.
    EXPECT_TRUE(database->run("INSERT INTO hero VALUES (7)"));
    database->close();
    EXPECT_EQ(Database::open(testFolder("database_commit"))->rows("SELECT * FROM hero").size(), 1u);
}

TEST(Database, NothingStaysOfAWorkThatWasPartlyRefused) {
    mayReport("refused by the database");
    auto database = Database::open(freshFile("database_parts"));
    database->runAll("CREATE TABLE purse (gold); INSERT INTO purse VALUES (100); CREATE TABLE item (data)");
    auto gold = [&] { return database->rows("SELECT gold FROM purse")[0]["gold"].whole(); };
    // Ignores what `run` returns and ends with true, so `together` itself must remember that a
    // statement was refused.
    auto buy = [&](const std::string& statement) {
        return database->together([&] {
            database->run(statement);
            database->run("UPDATE purse SET gold = gold - 10");
            return true;
        });
    };
    EXPECT_TRUE(buy("INSERT INTO item VALUES ('shield')"));
    EXPECT_FALSE(buy("INSERT INTO nowhere VALUES ('shield')"));
    EXPECT_EQ(gold(), 90);
    database->rows("PRAGMA max_page_count = 4");
    // On a full disk SQLite may end the transaction by itself. The UPDATE that follows must not
    // then take 10 gold on its own.
    EXPECT_FALSE(buy("INSERT INTO item VALUES (zeroblob(100000))")) << "the disk is full";
    EXPECT_EQ(gold(), 90);
    auto startle = [&]() -> bool {
        database->run("UPDATE purse SET gold = 0");
        throw std::runtime_error("startled");
    };
    EXPECT_THROW(database->together(startle), std::runtime_error);
    EXPECT_EQ(gold(), 90);
    EXPECT_TRUE(buy("INSERT INTO item VALUES ('sword')"));
}

TEST(Database, DamagedFileGivesNoRows) {
    mayReport("refused by the database");
    auto file = freshFile("database_damaged");
    std::ofstream(file) << "this is no database, and long enough to be looked at as one by its header";
    // SQLite may notice the damage only on the first read, so either a refused opening or an empty
    // answer will do.
    auto database = Database::open(file);
    EXPECT_TRUE(!database || database->rows("SELECT * FROM sqlite_master").empty());
}
