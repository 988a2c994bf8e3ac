/*
 * Packs the files below a folder into the zip archives that a rules file describes, and keeps
 * list.json in step with them. The rules are read first, then the files are shared out among the
 * archives, and each archive that has files gets a fingerprint of them. list.json is also the
 * memory of the last run: a row with the same name and fingerprint is carried over and its archive
 * left alone, while the others are packed anew and get a new row.
 */
#include "art/archive.h"

#include "art/workshop.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>
#include <zip.h>

namespace fs = std::filesystem;

namespace art {
using nlohmann::ordered_json;

namespace {

struct Archive {
    std::string name;
    int type = 0;
    std::vector<std::string> folders;
    std::vector<std::string> files;  // paths below the downloads folder
};

std::vector<Archive> readRules(const fs::path& rules) {
    std::vector<Archive> archives;
    std::ifstream lines(rules);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        Archive archive;
        // A line needs at least a name and a number; blank lines fail here too. \"sound 2 voice/
        // music/\" becomes sound.zip of type 2 with two folders.
        if (line.starts_with("//") || !(words >> archive.name >> archive.type)) continue;
        archive.name += ".zip";
        for (std::string folder; words >> folder;)
            archive.folders.push_back(folder);
        archives.push_back(archive);
    }
    return archives;
}

void sortFilesIn(const fs::path& downloads, std::vector<Archive>& archives) {
    for (const auto& entry : fs::recursive_directory_iterator(downloads)) {
        if (!entry.is_regular_file()) continue;
        std::string path = entry.path().lexically_relative(downloads).generic_string();
        // A folder is compared as the beginning of the path, letter by letter: \"voice\" also
        // takes voices/a.ogg, \"voice/\" doesn't.
        auto fits = [&](const Archive& archive) {
            return std::any_of(archive.folders.begin(), archive.folders.end(),
                               [&](const std::string& folder) { return path.starts_with(folder); });
        };
        // The first archive in the order of the rules gets the file, so no file is packed twice.
        // One that fits nowhere is left out.
        auto archive = std::find_if(archives.begin(), archives.end(), fits);
        if (archive != archives.end()) archive->files.push_back(path);
    }
    // The directory is walked in no fixed order; without sorting, the fingerprint could change
    // although no file did.
    for (Archive& archive : archives)
        std::sort(archive.files.begin(), archive.files.end());
}

// Changes with every new, changed or missing file.
std::string contentOf(const Archive& archive, const fs::path& downloads) {
    // Name, size and time of change stand for the file, which isn't read itself. A file that was
    // merely touched therefore gets its archive packed again.
    std::ostringstream all;
    for (const std::string& path : archive.files) {
        all << path << ' ' << fs::file_size(downloads / path) << ' '
            << fs::last_write_time(downloads / path).time_since_epoch().count() << '\n';
    }
    return fingerprint(all.str());
}

void pack(const Archive& archive, const fs::path& downloads) {
    int code = 0;
    // Truncating starts from an empty archive, so files that are gone don't linger in it.
    zip_t* zip = zip_open((downloads / archive.name).c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
    if (!zip) throw std::runtime_error("cannot write " + archive.name);
    for (const std::string& path : archive.files) {
        // The whole file, from 0 to its end. libzip reads it when the archive is closed, so it has
        // to stay in place until then.
        zip_source_t* source = zip_source_file(zip, (downloads / path).c_str(), 0, -1);
        zip_int64_t place = zip_file_add(zip, path.c_str(), source, ZIP_FL_ENC_UTF_8);
        // Pictures are packed already, and sounds gain little.
        if (place >= 0) zip_set_file_compression(zip, zip_uint64_t(place), ZIP_CM_STORE, 0);
    }
    // This is where the archive gets written. When it fails, zip is still there to be asked for
    // the reason.
    if (zip_close(zip) != 0)
        throw std::runtime_error("cannot write " + archive.name + ": " + zip_strerror(zip));
    std::printf("%s packed: %zu files\n", archive.name.c_str(), archive.files.size());
}

std::int64_t secondsNow() {
    return std::chrono::duration_cast<std::chrono::seconds>(
               std::chrono::system_clock::now().time_since_epoch())
        .count();
}

}  // namespace

void packDownloads(const fs::path& rules, const fs::path& downloads) {
    fs::create_directories(downloads);
    std::vector<Archive> archives = readRules(rules);
    sortFilesIn(downloads, archives);

    ordered_json before = ordered_json::array(), list = ordered_json::array();
    // Text that isn't JSON doesn't throw here but gives a discarded value. isSame finds no object
    // in it, so all archives are packed again, as on a first run without a list.
    if (std::ifstream written(downloads / "list.json"); written)
        before = ordered_json::parse(written, nullptr, false);
    for (const Archive& archive : archives) {
        if (archive.files.empty()) continue;
        std::string content = contentOf(archive, downloads);
        auto isSame = [&](const ordered_json& row) {
            return row.is_object() && row.value("name", "") == archive.name &&
                   row.value("content", "") == content;
        };
        auto known = std::find_if(before.begin(), before.end(), isSame);
        // The row alone isn't enough: an archive that was deleted is packed again. A known row is
        // kept whole, with its old stamp.
        if (known != before.end() && fs::exists(downloads / archive.name)) {
            list.push_back(*known);
            continue;
        }
        pack(archive, downloads);
        list.push_back({{"directory", ""},
                        {"name", archive.name},
                        {"type", archive.type},
                        {"size", fs::file_size(downloads / archive.name)},
                        {"stamp", secondsNow()},
                        {"content", content}});
    }
    // Left untouched when nothing changed. A row that dropped out, because its archive has no
    // files now, counts as a change.
    if (list != before) std::ofstream(downloads / "list.json") << list.dump(2) << "\n";
}

}  // namespace art
