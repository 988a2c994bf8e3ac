/*
 * Builds the SQL that asks the server's `loadfiles` table for new files, and turns the rows that
 * come back into `ListedFile` entries. `listQuery` reads the stamps in the records and changes
 * nothing; `readList` goes through the answer row by row and passes on the entries that it
 * accepts.
 */
#include "server/file_list.h"

#include "engine/files.h"

std::string listQuery(const std::vector<int>& types, const DownloadRecords& records) {
    bool isAlone = types == std::vector<int>{music} || types == std::vector<int>{newsPictures};
    std::string wanted;
    for (int type : types) {
        // Each group gets its own brackets, so that its stamp bounds no other group: types 5 and 6
        // with the stamps 10 and 20 give (type=5 AND flag=1 AND modified > 10) OR (type=6 AND
        // flag=1 AND modified > 20).
        wanted += (wanted.empty() ? "(type=" : " OR (type=") + std::to_string(type) + " AND flag=1";
        // The news pictures are listed whole each time.
        if (type != newsPictures || !isAlone)
            wanted += " AND modified > " + std::to_string(records.stamp(type));
        wanted += ")";
    }
    if (wanted.empty()) wanted = "flag=1 AND modified > 0";
    if (!isAlone) wanted = "(" + wanted + " OR (flag=1 AND type=1) OR (flag=1 AND type=2))";
    return "SELECT * FROM `loadfiles` WHERE " + wanted + " LIMIT 0 , 99999;";
}

std::vector<ListedFile> readList(const Value& rows) {
    std::vector<ListedFile> files;
    for (const Value& row : rows.items()) {
        ListedFile file = {.directory = row["directory"].text(""),
                           .name = row["name"].text(""),
                           .id = row["id"].whole(),
                           .type = row["type"].whole(),
                           .modified = std::int64_t(row["modified"].num(0)),
                           .size = row["size"].num(0)};
        bool isKnown = std::ranges::find(fileGroups, file.group()) != fileGroups.end();
        if (isKnown && pathInside(folders().downloads, file.path())) files.push_back(std::move(file));
    }
    return files;
}
