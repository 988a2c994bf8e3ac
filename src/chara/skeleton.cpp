/*
 * Turns a character's data record into a flat list of parts, in which each part names its parent
 * by index, and caches the result. skeletonOf looks in the cache first; when readSkeleton finds no
 * parts, the search passes on to the id that builtLike names.
 */
#include "chara/skeleton.h"

#include "chara/character_files.h"
#include "chara/motion_poses.h"

namespace {

using Known = std::map<std::string, std::shared_ptr<const Skeleton>>;

// The inner prefix goes on first: "01_Lanta" becomes "document/01_Lanta", then
// "image/document/01_Lanta". A prefix already present is not doubled.
std::string documentFolder(std::string path) {
    for (std::string start : {"document/", "image/"})
        if (path.find(start) == std::string::npos) path = start + path;
    return path;
}

std::shared_ptr<const Skeleton> readSkeleton(const std::string& id) {
    Value record = readCharacterFile(id + "/c_data");
    auto skeleton = std::make_shared<Skeleton>();
    skeleton->folder = documentFolder(record["path"].text(id));
    auto layers = record["layer"].sequence();
    for (const Value& layer : layers) {
        const Value &group = layer["groupParams"], &image = layer["imgParams"];
        std::string name = layer["name"].text("");
        // p counts from 1, and 0 means no parent: 3 gives index 2, 0 gives -1, and 12 among 10
        // layers is held to 9.
        int parent = std::min(group["p"].whole(), int(layers.size())) - 1;
        // The record counts joints from the feet.
        Value above = parent < 0 ? Value() : layers[std::size_t(parent)]["groupParams"];
        skeleton->parts.push_back({
            .name = name,
            .number = partNumber(name),
            .parent = parent,
            .joint = {group["x"].num(0) - above["x"].num(0), group["y"].num(0) - above["y"].num(0)},
            .picture = {image["x"].num(0), image["y"].num(0)},
            .scale = image["xScale"].num(1),
            .rotation = image["rotation"].num(0),
        });
    }
    return skeleton;
}

}  // namespace

std::shared_ptr<const Skeleton> skeletonOf(const std::string& id) {
    auto& skeleton = characterData<Known>()[id];
    if (skeleton) return skeleton;
    auto own = readSkeleton(id);
    std::string other = builtLike(id);
    // When builtLike gives back the same id, the empty skeleton is kept, which ends the recursion.
    bool isMissing = own->parts.empty() && other != id;
    return characterData<Known>()[id] = isMissing ? skeletonOf(other) : own;
}
