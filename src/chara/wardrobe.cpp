/*
 * Finds the picture files for a part of a body by trying candidate names against folder listings.
 * picturesOf asks pictureOf for the plain picture and then for numbered variants; pictureOf takes
 * its candidates from weaponPictures or ownOrWorn, best first, and uses the first that exists. The
 * listings in filesIn are shared by all wardrobes, while each Wardrobe remembers those it has
 * used.
 */
#include "chara/wardrobe.h"

#include "chara/character_files.h"
#include "engine/log.h"

namespace {

const std::string documents = "image/document/";

struct Folder {
    std::filesystem::file_time_type written;
    std::set<std::string, std::less<>> files;
};

// Looked through anew when something was downloaded into it.
const std::set<std::string, std::less<>>& filesIn(const std::string& name) {
    static std::map<std::filesystem::path, Folder> known;
    auto path = folders().downloads / name;
    std::error_code fault;
    // Read before the folder is listed: a file that arrives in between can then still show as a
    // newer time at the next call.
    auto written = std::filesystem::last_write_time(path, fault);
    // Refilled in place. Nodes of a std::map do not move, so the pointers kept in
    // Wardrobe::folders_ stay valid.
    Folder& folder = known[path];
    if (fault || folder.written != written) {
        auto names = listFolder(path);
        folder = {written, {names.begin(), names.end()}};
    }
    return folder.files;
}

bool isArmour(std::string_view part) {
    constexpr std::string_view parts[] = {"Hip",  "Larm",  "Lfoot", "Lleg",      "Lshoulder",
                                          "Rarm", "Rfoot", "Rleg",  "Rshoulder", "Torso"};
    return std::ranges::find(parts, part) != std::end(parts);
}

}  // namespace

// The figure is kept by reference and must outlive the wardrobe.
Wardrobe::Wardrobe(const Figure& figure, std::string folder, char secondBlade)
    : figure_(figure), folder_(std::move(folder)), secondBlade_(secondBlade) {}

std::vector<std::string> Wardrobe::picturesOf(const std::string& part) {
    std::vector<std::string> pictures;
    std::string next = pictureOf(part, "");
    while (!next.empty()) {
        pictures.push_back(next);
        // After the plain picture the size is 1, so variant "1" comes next. The first gap ends the
        // list: with 1 and 3 but no 2, only the plain picture and 1 are found.
        next = pictureOf(part, std::to_string(pictures.size()));
    }
    return pictures;
}

std::string Wardrobe::pictureOf(const std::string& part, const std::string& variant) {
    bool isWeapon = part.ends_with("_Weapon") || part.ends_with("_WeaponB");
    bool isHeld = isWeapon && !figure_.kind.weaponType.empty() && figure_.kind.weapon > 0;
    auto names = isHeld ? weaponPictures(part, variant) : ownOrWorn(part, variant);
    for (const std::string& name : names)
        if (exists(name + ".png")) return name + ".png";
    // A body needs no weapons, ornaments or capes of its own.
    bool isExtra = isWeapon || part == "HeadB" || part == "OptionA";
    bool isOwn = !names.empty() && names.back().starts_with(folder_ + "/");
    bool isWanted = variant.empty() && !names.empty() && !(isOwn && isExtra);
    // Only a missing plain picture is reported; a missing variant is how picturesOf finds the end.
    if (isWanted) report("missing picture of a figure: " + names.back() + ".png");
    return "";
}

std::vector<std::string> Wardrobe::weaponPictures(const std::string& part, const std::string& n) const {
    std::string type = figure_.kind.weaponType;
    std::string weapon = documents + "weapon/" + std::to_string(figure_.kind.weapon), plain = weapon + n;
    bool isLeft = part.starts_with('L'), isFree = part.ends_with('B');
    if (type == "bow") {
        if (isFree) return {};
        if (isLeft) return {weapon + "_b" + n, plain};
        return {weapon + "_a" + n, documents + "weapon/arrow" + n};
    }
    if (type == "knuckle") {
        if (isFree) return {weapon + (isLeft ? "_l" : "_r") + n, plain};
        return {plain};
    }
    // Bows and knuckles have returned by now, so the second blade counts only for the other types.
    // A secondBlade_ of 0 matches no part.
    if (part.front() == secondBlade_) return {weapon + "_s" + n, documents + "weapon/vintro" + n};
    if (isFree) return {};
    // Variant 1 of weapon 12 is "12_1" for a whip and "121" for the others.
    return {type == "whip" && !n.empty() ? weapon + "_" + n : plain};
}

std::vector<std::string> Wardrobe::ownOrWorn(const std::string& part, const std::string& n) const {
    std::string name = folder_ + "/" + part;
    // The worn piece replaces the name altogether: if its picture is missing, the body's own is
    // not tried.
    if (isArmour(part) && figure_.armor > 0)
        name = documents + "equipment/" + std::to_string(figure_.armor) + "/" + part;
    if (part == "HeadB" && figure_.helmet > 0)
        name = documents + "equipment/" + std::to_string(figure_.helmet);
    if (figure_.gender == 'f') return {name + "_f" + n, name + n};
    return {name + n};
}

bool Wardrobe::exists(const std::string& file) {
    std::size_t slash = file.rfind('/');
    auto folder = std::string_view(file).substr(0, slash);
    auto found = folders_.find(folder);
    if (found == folders_.end()) found = folders_.emplace(folder, &filesIn(std::string(folder))).first;
    return found->second->contains(std::string_view(file).substr(slash + 1));
}
