#include "engine/files.h"

#include <fcntl.h>
#include <fstream>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

Folders places;
std::vector<std::string> missing;

bool writeAll(int file, std::string_view content) {
    while (!content.empty()) {
        ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        content.remove_prefix(std::size_t(written));
    }
    return true;
}

// A renamed file is on disk when its folder is.
void writeOut(const fs::path& folder) {
    int opened = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0) return;
    fsync(opened);
    ::close(opened);
}

// Relative, and without steps back.
bool isPlain(const std::string& name) {
    fs::path relative = name;
    bool climbs = std::find(relative.begin(), relative.end(), "..") != relative.end();
    return !name.empty() && name.find('\0') == std::string::npos && !relative.is_absolute() && !climbs;
}

bool isBelow(const fs::path& folder, const fs::path& path) {
    auto [end, rest] = std::mismatch(folder.begin(), folder.end(), path.begin(), path.end());
    return end == folder.end();
}

}  // namespace

const Folders& folders() { return places; }

void setFolders(Folders given) {
    places = std::move(given);
    missing.clear();
    std::error_code fault;
    fs::create_directories(places.documents, fault);
    fs::create_directories(places.temporary, fault);
}

std::optional<std::string> readFile(const fs::path& file) {
    std::error_code fault;
    if (!fs::is_regular_file(file, fault)) return std::nullopt;
    std::ifstream in(file, std::ios::binary);
    if (!in) return std::nullopt;
    std::ostringstream content;
    content << in.rdbuf();
    return content.str();
}

bool writeFile(const fs::path& file, std::string_view content, bool secret) {
    std::error_code fault;
    fs::create_directories(file.parent_path(), fault);
    fs::path beside = file;
    beside += ".part";
    int out = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, secret ? 0600 : 0644);
    if (out < 0) return false;
    bool written = (!secret || fchmod(out, 0600) == 0) && writeAll(out, content) && fsync(out) == 0;
    written &= ::close(out) == 0;
    if (written) fs::rename(beside, file, fault);
    if (!written || fault) {
        std::error_code ignored;
        fs::remove(beside, ignored);
        return false;
    }
    writeOut(file.parent_path());
    return true;
}

std::vector<std::string> listFolder(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code fault;
    for (fs::directory_iterator entry(folder, fault), end; !fault && entry != end; entry.increment(fault))
        names.push_back(entry->path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

std::optional<fs::path> pathInside(const fs::path& folder, const std::string& name) {
    if (!isPlain(name)) return std::nullopt;
    std::error_code fault;
    fs::path home = fs::weakly_canonical(folder, fault), real = fs::weakly_canonical(folder / name, fault);
    if (fault || !isBelow(home, real) || real == home) return std::nullopt;
    return folder / name;
}

fs::path assetPath(const std::string& name) {
    std::error_code fault;
    // Nobody but the build puts links into the application's folder.
    if (isPlain(name) && fs::is_regular_file(places.application / name, fault))
        return places.application / name;
    return pathInside(places.documents, name).value_or("");
}

const std::vector<std::string>& missingAssets() { return missing; }

void noteMissingAsset(const std::string& name) {
    if (std::find(missing.begin(), missing.end(), name) == missing.end()) missing.push_back(name);
}
