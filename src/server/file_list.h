// The server's list of files that a device shall hold.
#pragma once

#include "engine/value.h"
#include "server/download_records.h"

#include <string>
#include <vector>

struct ListedFile {
    std::string directory, name;  // below the downloads folder; the directory is "" or ends with "/"
    int id, type;
    std::int64_t modified;
    double size;

    int group() const { return type == masterTable || type == masterFile ? masters : type; }
    std::string path() const { return directory + name; }
};

// Asks for what is newer than the records of the given groups; without any, for all that is offered. Masters
// are listed too, unless the music or the news pictures are asked for alone.
std::string listQuery(const std::vector<int>& types, const DownloadRecords& records);
// Rows of unknown groups, or whose names would lead out of that folder, are left out.
std::vector<ListedFile> readList(const Value& rows);
