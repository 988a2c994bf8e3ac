/*
 * Lists the files of the temporary folder twice, as SQL rows and as plain names, and saves both
 * beside three of the server settings.
 */
#include "start/file_notes.h"

#include "engine/files.h"
#include "engine/strings.h"
#include "shell/setting.h"
#include "shell/small_files.h"

namespace {

// A quote inside the text is doubled, as SQL wants it: it's becomes 'it''s'.
std::string quoted(std::string text) {
    replaceAll(text, "'", "''");
    return "'" + text + "'";
}

std::string rowOf(const std::string& name, std::uintmax_t size) {
    return "INSERT INTO loadfiles (directory, name, flag, size) VALUES ('', " + quoted(name) + ", 1, " +
           std::to_string(size) + ");";
}

}  // namespace

void noteFiles() {
    std::vector<std::string> rows;
    Value names = Value::list();
    for (const std::string& name : listFolder(folders().temporary)) {
        std::error_code isFolder;
        auto size = std::filesystem::file_size(folders().temporary / name, isFolder);
        // Whatever yields no size is left out of both lists, so rows and names stay in step.
        if (isFolder) continue;
        rows.push_back(rowOf(name, size));
        names.push(name);
    }
    dataSaveSys("makeSQL", joined(rows, "\n"));
    dataSaveSys("delCache", names.dump());
    dataSaveSys("server", setting().server.dump());
    dataSaveSys("LVS", setting().loadserver.dump());
    dataSaveSys("langLDB", setting().langLDB.dump());
}
