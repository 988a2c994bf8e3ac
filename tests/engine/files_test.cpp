/*
 * Checks reading, writing and unpacking against a real folder that is emptied before each test.
 * Archives are written with libzip, sometimes damaged byte by byte, and then unpacked into "home",
 * so that whatever escapes lands beside it and can be seen. Unpacking answers through a callback,
 * which reaches the test once replies are gathered and then run. Tests that skip unpackFails must
 * do those two steps themselves.
 */
#include "engine/files.h"

#include "engine/newfile.h"
#include "engine/steps.h"
#include "tests/engine/folder.h"
#include "tests/faults.h"

#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <zip.h>

namespace {

const std::filesystem::path folder = testFolder("files");

class Files : public testing::Test {
protected:
    Files() {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "home/deeper");
        // Off for each test and on again in the destructor, so a test that changes the setting
        // cannot pass it on to the next.
        waitForDisk(false);
    }
    ~Files() override { waitForDisk(true); }

    // The sources point into the strings of the entries without copying them (the last argument is
    // 0), and libzip reads them in zip_close. The entries must therefore live until then.
    void writeArchive(const std::vector<std::pair<std::string, std::string>>& entries) {
        zip_t* archive = zip_open((folder / "a.zip").c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, content] : entries)
            zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0),
                         ZIP_FL_ENC_UTF_8);
        ASSERT_EQ(zip_close(archive), 0);
    }
    // Whether the archive was reported as damaged.
    bool unpackFails() {
        // Empty means not yet answered, which a plain bool could not tell from an answer of false.
        // The loop has no time limit, so an answer that never came would hang the test.
        std::optional<bool> failed;
        unpackArchive(folder / "a.zip", folder / "home", [&](bool fault) { failed = fault; });
        while (!failed) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            steps::gatherReplies();
            steps::runReplies();
        }
        return *failed;
    }
};

}  // namespace

TEST_F(Files, NamesFromOutsideStayInTheirFolder) {
    // One link leads out of home, one stays within it, and one points to a target outside that
    // does not exist. The last must be refused too, since writing through it would create the file
    // outside.
    std::filesystem::create_symlink(folder, folder / "home/out");
    std::filesystem::create_symlink(folder / "home/deeper", folder / "home/in");
    std::filesystem::create_symlink(folder / "not yet", folder / "home/nowhere");
    struct Case {
        std::string name;
        bool passes;
    };
    // The backslash is an ordinary character in a name here, and two dots matter only as a whole
    // part of the path, so "..a" passes. "deeper/../../a.png" climbs from home/deeper to home and
    // then out. The last name needs its length of 3, or the string would end at the zero byte and
    // be a plain "a".
    for (const auto& [name, passes] :
         {Case{"a.png", true}, Case{"deeper/new/a.png", true}, Case{"server_1\\bspd", true},
          Case{"..a", true}, Case{"in/a.png", true}, Case{"", false}, Case{".", false},
          Case{"../a.png", false}, Case{"deeper/../../a.png", false}, Case{"/etc/passwd", false},
          Case{"out/a.png", false}, Case{"nowhere", false}, Case{"nowhere/a.png", false},
          Case{std::string("a\0b", 3), false}})
        EXPECT_EQ(pathInside(folder / "home", name).has_value(), passes) << name;
}

TEST_F(Files, WritingReplacesWholeFilesAndKeepsSecrets) {
    waitForDisk(true);
    EXPECT_TRUE(writeFile(folder / "new/uuid_1", "first"));
    EXPECT_TRUE(writeFile(folder / "new/uuid_1", "second", true));
    EXPECT_EQ(readFile(folder / "new/uuid_1"), "second");
    struct stat state = {};
    stat((folder / "new/uuid_1").c_str(), &state);
    // The mask drops the bits for the kind of file. Owner-only rights are expected after the write
    // whose third argument is true, though the file already stood there from a write without it.
    EXPECT_EQ(state.st_mode & 0777, 0600u);
    EXPECT_EQ(listFolder(folder / "new"), std::vector<std::string>{"uuid_1"});
    EXPECT_FALSE(writeFile(folder / "home/deeper", "a folder stands there"));
    EXPECT_FALSE(readFile(folder / "home/deeper"));
}

TEST_F(Files, AFullDiskLeavesTheOldFile) {
    ASSERT_TRUE(writeFile(folder / "settings", "old"));
    rlimit before = {};
    getrlimit(RLIMIT_FSIZE, &before);
    // Passing the size limit raises SIGXFSZ, which by default ends the process. Ignored, it lets
    // the write fail with an error instead.
    auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit little = {.rlim_cur = 1000, .rlim_max = before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
    bool isWritten = writeFile(folder / "settings", std::string(5000, 'x'));
    // The limit holds for the whole process, so it is lifted before anything is checked or
    // reported.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, oldHandler);
    EXPECT_FALSE(isWritten);
    EXPECT_EQ(readFile(folder / "settings"), "old");
    // No half-written file may remain beside the old one either.
    EXPECT_EQ(listFolder(folder), (std::vector<std::string>{"home", "settings"}));
}

TEST_F(Files, ArchivesReplaceFilesAndNeverLeaveTheirFolder) {
    mayReport("damaged archive");
    std::ofstream(folder / "home/a.txt") << "old";
    writeArchive({{"a.txt", "new"}, {"deeper/b.txt", "b"}});
    EXPECT_FALSE(unpackFails());
    EXPECT_EQ(readFile(folder / "home/a.txt"), "new");
    writeArchive({{"../evil.txt", "x"}, {"deeper/b.txt", "c"}});
    EXPECT_TRUE(unpackFails());
    EXPECT_FALSE(std::filesystem::exists(folder / "evil.txt"));
    EXPECT_EQ(readFile(folder / "home/deeper/b.txt"), "c");
}

TEST_F(Files, ADamagedEntryIsLeftOutAndTheRestUnpacked) {
    mayReport("damaged archive");
    writeArchive({{"a.txt", std::string(5000, 'a')}, {"b.txt", "b"}});
    std::string bytes = *readFile(folder / "a.zip");
    // A local header takes 30 bytes and the name "a.txt" 5, so the content begins at 35 and byte
    // 40 lies within it.
    bytes[40] ^= 0x55;                 // in the packed content of the first
    // The first "b.txt" is in the entry's local header, because the archive's list comes at the
    // end. The file must still appear under the name from the list.
    bytes[bytes.find("b.txt")] = 'x';  // a name that the archive's list gives rightly
    writeFile(folder / "a.zip", bytes);
    EXPECT_TRUE(unpackFails());
    EXPECT_EQ(listFolder(folder / "home"), (std::vector<std::string>{"b.txt", "deeper"}));
}

TEST_F(Files, AnEntryLongerThanItSaysIsStopped) {
    mayReport("damaged archive");
    writeArchive({{"a.txt", std::string(5000, 'a')}});
    std::string bytes = *readFile(folder / "a.zip");
    // This signature begins a record of the archive's list. The unpacked length lies 22 bytes into
    // a local header and 24 into such a record, and both are changed so that they agree. 5000 is
    // 0x1388, low byte first, so clearing the second byte leaves 0x88, which is 136.
    std::size_t list = bytes.find("PK\x01\x02");
    for (std::size_t length : {std::size_t(22), list + 24})
        bytes[length + 1] = 0;  // 5000 becomes 136
    writeFile(folder / "a.zip", bytes);
    EXPECT_TRUE(unpackFails());
    EXPECT_EQ(listFolder(folder / "home"), std::vector<std::string>{"deeper"});
}

TEST_F(Files, AnArchiveThatWouldFillTheDiskIsLeftPacked) {
    mayReport("damaged archive");
    writeArchive({{"a.txt", "a"}, {"b.txt", "b"}});
    std::string bytes = *readFile(folder / "a.zip");
    // The length starts at 24, so 27 is its highest byte: 0x78000001 is about 2 billion. The
    // search from the end finds the second record, and yet the honest first entry must stay packed
    // too.
    bytes[bytes.rfind("PK\x01\x02") + 27] = '\x78';  // the second says that it holds 2 GB
    writeFile(folder / "a.zip", bytes);
    EXPECT_TRUE(unpackFails());
    EXPECT_EQ(listFolder(folder / "home"), std::vector<std::string>{"deeper"});
}

TEST_F(Files, WhatIsNoArchiveIsAnError) {
    mayReport("damaged archive");
    writeFile(folder / "a.zip", "no archive");
    EXPECT_TRUE(unpackFails());
    std::filesystem::remove(folder / "a.zip");
    EXPECT_TRUE(unpackFails());
}

// A login may begin while the one before still unpacks.
TEST_F(Files, TwoWhoUnpackTheSameArchiveBothSucceed) {
    const std::string content(100'000, 'x');
    std::vector<std::pair<std::string, std::string>> entries;
    for (int i = 0; i < 100; i++)
        entries.emplace_back(std::to_string(i), content);
    writeArchive(entries);
    int failures = 0, successes = 0;
    // Both are started before any reply is run, so they can overlap on the same target files. The
    // counters need no lock, as the callbacks run on this thread in runReplies.
    for (int i = 0; i < 2; i++)
        unpackArchive(folder / "a.zip", folder / "home",
                      [&](bool failed) { (failed ? failures : successes)++; });
    steps::awaitUnpacking();
    steps::gatherReplies();
    steps::runReplies();
    EXPECT_EQ(successes, 2) << failures << " failed";
    EXPECT_EQ(readFile(folder / "home/99"), content);
}

TEST_F(Files, EndingInTheMiddleOfAnArchiveCallsNobody) {
    std::vector<std::pair<std::string, std::string>> entries;
    for (int i = 0; i < 2000; i++)
        entries.emplace_back(std::to_string(i), "x");
    writeArchive(entries);
    bool isCalled = false;
    for (int i = 0; i < 8; i++)
        unpackArchive(folder / "a.zip", folder / "home", [&](bool) { isCalled = true; });
    steps::endUnpacking();
    steps::gatherReplies();
    steps::runReplies();
    EXPECT_FALSE(isCalled);
    // The last entry is missing, which shows that the work was cut short and not merely finished
    // in silence.
    EXPECT_FALSE(std::filesystem::exists(folder / "home/1999"));
}
