/*
 * Reads pages of figures into a map by id, and turns one figure into the JSON record of its body.
 * Each heading takes the indented lines below it: those of a figure become parts, those of a rig
 * stay text that the class Rig reads later. Parts know their parent by its place in the list, so
 * parts must keep the order of their lines. One map gathers all pages of a folder, so an id may
 * occur once among them.
 */
#include "art/motion/skeleton.h"

#include "art/motion/record.h"

#include <algorithm>

namespace art {

namespace {

// The parent is sought in the whole block, so a part may hang from one that is listed further
// down. Its place among the lines is also its place in the finished list.
BodyPart partOf(const Line& line, const std::vector<Line>& siblings) {
    BodyPart part{.name = line.word(0),
                  .joint = {line.number(2), line.number(3)},
                  .picture = {line.number(4), line.number(5)}};
    if (line.word(1) != "-") {
        auto parent = std::ranges::find_if(
            siblings, [&](const Line& other) { return other.words[0] == line.words[1]; });
        if (parent == siblings.end()) line.fail("there is no part " + line.words[1] + " to hang from");
        part.parent = int(parent - siblings.begin());
    }
    for (std::size_t i = 6; i < line.words.size(); i++) {
        const auto [name, value] = setting(line.words[i]);
        if (name == "scale") {
            part.pictureScale = line.toNumber(value);
        } else if (name == "turn") {
            part.pictureTurn = line.toNumber(value);
        } else {
            line.fail("a part has no \"" + std::string(name) + "\"");
        }
    }
    return part;
}

}  // namespace

int Skeleton::find(std::string_view part) const {
    auto found = std::ranges::find(parts, part, &BodyPart::name);
    return found == parts.end() ? -1 : int(found - parts.begin());
}

void addSkeletons(Skeletons& skeletons, const std::vector<Line>& lines) {
    // Figures that stand below each other without parts between them share those that follow.
    std::vector<std::string> waiting, all;
    // All figures of one call hold this same list. It is filled through the pointer when "rig" is
    // reached, which may be after the figures were stored.
    auto rig = std::make_shared<std::vector<Line>>();
    for (std::size_t i = 0; i < lines.size();) {
        const Line& head = lines[i++];
        std::vector<Line> below;
        while (i < lines.size() && lines[i].isIndented)
            below.push_back(lines[i++]);
        if (head.words[0] == "rig") {
            *rig = std::move(below);
            continue;
        }
        if (head.words[0] != "figure") head.fail("expected \"figure\" or \"rig\"");
        Skeleton skeleton{.id = head.word(1), .folder = head.word(2), .parts = {}, .rig = rig};
        // Stores the figure while it has no parts yet; they are copied in below, once a block with
        // parts ends the wait.
        if (!skeletons.emplace(skeleton.id, skeleton).second)
            head.fail(skeleton.id + " has a skeleton already");
        waiting.push_back(skeleton.id);
        if (below.empty()) continue;
        for (const Line& line : below)
            skeleton.parts.push_back(partOf(line, below));
        // The figure just read is in the waiting list too, so this also fills its own entry.
        for (const std::string& id : waiting)
            skeletons.at(id).parts = skeleton.parts;
        waiting.clear();
    }
}

Skeletons readSkeletons(const std::filesystem::path& folder) {
    Skeletons skeletons;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        addSkeletons(skeletons, readPage(entry.path(), "//"));
    return skeletons;
}

std::string skeletonRecord(const Skeleton& skeleton) {
    Json layers = Json::array();
    for (const BodyPart& part : skeleton.parts) {
        // Parents count from 1 here, with 0 for the figure itself: -1 becomes 0, and the first
        // part becomes 1.
        layers.push_back(
            {{"name", part.name},
             {"groupParams",
              {{"x", shortNumber(part.joint.x)}, {"y", shortNumber(part.joint.y)}, {"p", part.parent + 1}}},
             {"imgParams",
              {{"x", shortNumber(part.picture.x)},
               {"y", shortNumber(part.picture.y)},
               {"xScale", shortNumber(part.pictureScale)},
               {"rotation", shortNumber(part.pictureTurn)}}}});
    }
    return Json{{"path", skeleton.folder}, {"layer", layers}}.dump() + "\n";
}

}  // namespace art
