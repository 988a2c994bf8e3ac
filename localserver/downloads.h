// Downloads: the files that clients keep a copy of, and the list that tells them which have changed.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace localserver {

// What the client asks for by `type`.
enum FileType { masterDatabase = 1, masterFile = 2, assets = 5, music = 7, newsPictures = 9 };

struct OfferedFile {
    std::string directory;  // below the client's documents folder, "" or ending in "/"
    std::string name;
    int type = assets;
    std::int64_t size = 0;
    std::int64_t modified = 0;  // epoch seconds; greater for a newer version
    std::filesystem::path source;
    int id = 0;  // stays the same for the same path
};

// When a file was last changed.
std::int64_t stampOf(const std::filesystem::path& path);

class Downloads {
public:
    // Offers the files and archives that the folder's list.json names, or everything when there is no list.
    void addFolder(const std::filesystem::path& folder);
    void add(OfferedFile file);
    // Whatever is another than the last one offered to these players becomes newer than all they have, though
    // it may come from a checkout that was built earlier. `notes` remembers what was offered.
    void renew(const std::filesystem::path& notes);

    // The stamp of the newest file.
    std::int64_t newest() const;
    // The rows that the client's list query asks for; absent when the query has another form.
    Value list(std::string_view query) const;
    // Where the file lies that clients know by this path below their documents folder.
    std::optional<std::filesystem::path> find(std::string_view path) const;

private:
    void addSource(const std::filesystem::path& folder, const std::filesystem::path& source,
                   const Value& told);

    std::map<std::string, OfferedFile, std::less<>> files_;  // by path
    std::set<int> ids_;
};

}  // namespace localserver
