// A file in the making: written beside its place and renamed to it when it is complete, so that nobody ever
// meets half of it. For services of the engine; the game calls writeFile.
#pragma once

#include <filesystem>
#include <string_view>

class NewFile {
public:
    // Makes missing folders. `secret` files are readable by their owner only, from the first byte on.
    explicit NewFile(const std::filesystem::path& place, bool secret = false);
    ~NewFile();  // leaves nothing behind
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    bool write(std::string_view piece);
    // False when any of it failed; the old file is then untouched.
    bool putInPlace();
    // The same, and the file outlives a power cut from now on.
    bool putOnDisk();

private:
    std::filesystem::path place_, beside_;
    int file_;
    bool isWhole_;
};

// All files that were put in place on the disk of this folder outlive a power cut from now on.
void flushDisk(const std::filesystem::path& folder);
// Tests don't: their files need not outlive anything.
void waitForDisk(bool on);
