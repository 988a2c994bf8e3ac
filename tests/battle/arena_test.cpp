#include "arena/contest.h"
#include "engine/files.h"

#include <gtest/gtest.h>

// `build/arena N SEED` fights many more.
TEST(Arena, FewHundredDrawnFightsHoldWhatMustAlwaysHold) {
    setFolders({{}, std::filesystem::path(OUTPUT_FOLDER) / "app", {}});
    localserver::Content content(CONTENT_FOLDER);
    for (std::uint64_t seed = 1; seed <= 300; seed++)
        ASSERT_EQ(contest(content, seed, nullptr, seed % 16 == 0), "") << "arena 1 " << seed;
}
