/*
 * Plays fights from written plans and compares their logs, line by line, with the logs kept beside
 * them. Any change in how a fight runs shows up here as the first line that differs.
 */
#include "arena/fight_log.h"

#include "engine/files.h"
#include "tools/folders.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

const std::filesystem::path fights = projectFolder() / "tests/battle/fights";

std::vector<std::string> linesOf(const std::filesystem::path& file) {
    std::vector<std::string> lines;
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);)
        lines.push_back(line);
    return lines;
}

// Only the first difference matters: all others may follow from it.
TEST(FightLog, EveryWrittenFightComesOutAsItDidBefore) {
    setFolders({{}, outputFolder() / "app", {}});
    for (const char* name : {"one_blow", "haste", "time_up", "own_weapon"}) {
        SCOPED_TRACE(name);
        std::vector<std::string> now, before = linesOf(fights / (std::string(name) + ".log"));
        writeLog(readPlanFile(fights / (std::string(name) + ".json")),
                 [&](const std::string& line) { now.push_back(line); });
        // Stops at the end of the shorter log. If one has three lines and the other the same three
        // and a fourth, "nothing" is compared with the fourth.
        auto [one, other] = std::ranges::mismatch(before, now);
        EXPECT_EQ(one == before.end() ? "nothing" : *one, other == now.end() ? "nothing" : *other);
    }
}

}  // namespace
