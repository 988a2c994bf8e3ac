// What the device remembers of its downloads, for each group of files: which version of each file it holds,
// and how far it has read the server's list.
#pragma once

#include <array>
#include <cstdint>
#include <map>

// The groups by their numbers on the server; the master tables and what goes with them are kept as one.
enum FileGroup { masterTable = 1, masterFile = 2, music = 7, newsPictures = 9, masters = 12 };
inline constexpr std::array fileGroups = {5, 6, 7, 8, 9, 12};

class DownloadRecords {
public:
    DownloadRecords();

    // The newest change that the last complete download of a group saw.
    std::int64_t stamp(int group) const { return groups_.at(group).stamp; }
    // The same before this download began.
    std::int64_t oldStamp(int group) const { return groups_.at(group).oldStamp; }
    void raiseStamp(int group, std::int64_t modified);
    bool holds(int group, int file, std::int64_t modified) const;

    // Saved at the first file and at every fifth, so that a broken download goes on where it ended.
    void note(int group, int file, std::int64_t modified);
    void save() const;
    // The next download brings the file again.
    void forget(int group, int file);
    // The news pictures are listed whole each time; until they are here the device holds none.
    void restartNews() const;

private:
    struct Group {
        std::int64_t stamp = 0, oldStamp = 0;
        std::map<int, std::int64_t> files = {};  // versions
    };
    void saveFiles(int group) const;

    std::map<int, Group> groups_;
    int filesUntilSave_ = 0;
};
