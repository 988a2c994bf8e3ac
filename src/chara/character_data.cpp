/*
 * Answers questions about a character from his files and keeps the answers in one Known for the
 * process. voiceClips, changesInto and pictureFolder read a file when its character is first asked
 * for, and pictureSize reads one table for all pictures. The references they return point into
 * those maps or to a constant empty list, and last until characterData starts anew for another
 * application folder.
 */
#include "chara/character_data.h"

#include "chara/character_files.h"
#include "engine/random.h"

namespace {

using Clips = std::map<std::string, std::vector<std::string>, std::less<>>;

struct Known {
    std::map<std::string, Clips, std::less<>> voices, bodies;
    std::map<std::string, std::string, std::less<>> folders;
    // Optional, so that an empty table counts as read and is not fetched again.
    std::optional<std::map<std::string, Point, std::less<>>> sizes;
};

// Both kinds of records name lists of texts under keys.
Clips readLists(const Value& record) {
    Clips lists;
    for (const auto& [key, list] : record["file"].members())
        for (const Value& each : list.sequence())
            lists[key].push_back(each.text(""));
    return lists;
}

const std::vector<std::string>& listOf(const Clips& lists, std::string_view key) {
    // Static, because callers get a reference that must outlive the call.
    static const std::vector<std::string> none;
    auto found = lists.find(key);
    return found == lists.end() ? none : found->second;
}

std::map<std::string, Point, std::less<>> readSizes() {
    std::map<std::string, Point, std::less<>> sizes;
    Value table = readCharacterFile("sizes");
    for (const auto& [file, size] : table.members())
        sizes[file] = {size[0].num(0), size[1].num(0)};
    return sizes;
}

}  // namespace

const std::vector<std::string>& voiceClips(std::string_view folder, std::string_view key) {
    auto& voices = characterData<Known>().voices;
    auto known = voices.find(folder);
    // Lists that couldn't be read are kept as empty ones, so a missing file is reported once and
    // not at each question.
    if (known == voices.end())
        known =
            voices.emplace(folder, readLists(readCharacterFile(std::string(folder) + "/voicefile"))).first;
    return listOf(known->second, key);
}

// Keeps nothing: the file is read at each call. Asking first whether it exists spares the log a
// silent character.
std::string anyVoiceClip(const std::string& folder) {
    std::string name = folder + "/voicefile";
    Value lists = hasCharacterFile(name) ? readCharacterFile(name)["file"] : Value();
    std::vector<Value> speaking;
    // Empty lists are left out, or the draw below would have no clip to choose from.
    for (const auto& [key, clips] : lists.members())
        if (!clips.empty()) speaking.push_back(clips);
    if (speaking.empty()) return "";
    // First a key, then a clip: of two keys with 1 and 9 clips, the single clip is heard half the
    // time.
    const Value& clips = speaking[std::size_t(showRandom().between(0, int(speaking.size()) - 1))];
    return clips[showRandom().between(0, int(clips.size()) - 1)].text("");
}

const std::vector<std::string>& changesInto(std::string_view id) {
    auto& bodies = characterData<Known>().bodies;
    auto known = bodies.find(id);
    if (known == bodies.end()) {
        std::string name = std::string(id) + "/file";  // few characters have one
        known =
            bodies.emplace(id, hasCharacterFile(name) ? readLists(readCharacterFile(name)) : Clips()).first;
    }
    return listOf(known->second, "change");
}

const std::string& pictureFolder(std::string_view id) {
    auto& folders = characterData<Known>().folders;
    auto known = folders.find(id);
    if (known == folders.end()) {
        std::string path = readCharacterFile(std::string(id) + "/c_data")["path"].text("");
        // The order matters: "01_Lanta" first becomes "document/01_Lanta" and then
        // "image/document/01_Lanta". A path that has a piece already doesn't get it twice.
        for (const char* above : {"document/", "image/"})
            if (path.find(above) == path.npos) path = above + path;
        known = folders.emplace(id, std::move(path)).first;
    }
    return known->second;
}

Point pictureSize(std::string_view file) {
    auto& sizes = characterData<Known>().sizes;
    if (!sizes) sizes = readSizes();
    auto found = sizes->find(file);
    return found == sizes->end() ? Point{} : found->second;
}
