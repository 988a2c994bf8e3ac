/*
 * Reads, writes and lists files and decides which paths a name from outside may reach. Such a name
 * passes isPlain, which looks at the text alone, and then leadsOut, which follows the links on
 * disk; pathInside joins the two, and assetPath asks it for what the application doesn't ship. The
 * folders and the list of missing assets are shared state that setFolders starts anew.
 */
#include "engine/files.h"

#include "engine/log.h"
#include "engine/newfile.h"

#include <fstream>

namespace {

namespace fs = std::filesystem;

Folders places;
std::vector<std::string> missing;

// Relative, and without steps back.
bool isPlain(const std::string& name) {
    fs::path relative = name;
    bool climbs = std::find(relative.begin(), relative.end(), "..") != relative.end();
    bool isNothing = name.empty() || relative.lexically_normal() == ".";
    // A zero byte would end the name early for the system, which would then open another file than
    // the one checked.
    return !isNothing && name.find('\0') == std::string::npos && !relative.is_absolute() && !climbs;
}

bool isBelow(const fs::path& folder, const fs::path& path) {
    // Compares whole parts, so /data/downloads isn't below /data/down. A folder counts as below
    // itself.
    return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
}

// A link leads out as well, even one to nothing: what is written through it would lie outside.
bool leadsOut(const fs::path& home, const fs::path& relative) {
    std::error_code fault;
    fs::path place = home;
    for (const fs::path& part : relative) {
        place /= part;
        if (!fs::is_symlink(place, fault)) continue;
        // The walk goes on from the link's target, as later parts may be links too.
        place = fs::canonical(place, fault);
        if (fault || !isBelow(home, place)) return true;
    }
    return false;
}

}  // namespace

const Folders& folders() { return places; }

void setFolders(Folders given) {
    places = std::move(given);
    if (places.downloads.empty() && !places.documents.empty())
        places.downloads = places.documents / "downloads";
    missing.clear();
    std::error_code fault;
    fs::create_directories(places.downloads, fault);
    fs::create_directories(places.temporary, fault);
}

std::optional<std::string> readFile(const fs::path& file) {
    std::error_code fault;
    if (!fs::is_regular_file(file, fault)) return std::nullopt;
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    if (!in) return std::nullopt;
    std::string content(std::size_t(in.tellg()), '\0');
    in.seekg(0);
    in.read(content.data(), std::streamsize(content.size()));
    // The file may have shrunk since its size was taken; only what was read counts.
    content.resize(std::size_t(in.gcount()));
    return content;
}

bool writeFile(const fs::path& file, std::string_view content, bool secret) {
    NewFile next(file, secret);
    return next.write(content) && next.putOnDisk();
}

std::vector<std::string> listFolder(const fs::path& folder) {
    std::vector<std::string> names;
    std::error_code fault;
    for (fs::directory_iterator entry(folder, fault), end; !fault && entry != end; entry.increment(fault))
        names.push_back(entry->path().filename().string());
    // The system promises no order, and the fonts are tried in the order of this list.
    std::sort(names.begin(), names.end());
    return names;
}

std::optional<fs::path> pathInside(const fs::path& folder, const std::string& name) {
    if (!isPlain(name)) return std::nullopt;
    std::error_code fault;
    // Links in the folder's own path are resolved first, because leadsOut compares with resolved
    // targets.
    fs::path home = fs::weakly_canonical(folder, fault);
    return fault || leadsOut(home, name) ? std::nullopt : std::optional(folder / name);
}

fs::path assetPath(const std::string& name) {
    std::error_code fault;
    // Nobody but the build puts links into the application's folder.
    if (isPlain(name) && fs::is_regular_file(places.application / name, fault))
        return places.application / name;
    // Existence isn't checked here: a plain name that was never downloaded still gets a path.
    return pathInside(places.downloads, name).value_or("");
}

const std::vector<std::string>& missingAssets() { return missing; }

void noteMissingAsset(const std::string& name) {
    if (std::find(missing.begin(), missing.end(), name) != missing.end()) return;
    missing.push_back(name);
    if (name.ends_with(".png")) report("missing picture: " + name);
}
