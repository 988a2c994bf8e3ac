// workshop [--art FOLDER] [--out FOLDER] ORDER
//   draw                 draws what changed, and writes how figures move
//   pack                 packs what players download into archives
//   contact [FOLDER]     contact sheets of all folders, or of those that begin so, in OUT/contact
//   missing              lists the files that the game asks for and that are not there yet
//   strip WHO WEAPON MOTION [FRAME ...]   frames of a motion side by side, in OUT/strip
//   source PICTURE       prints the SVG that a picture is drawn from
#include "art/archive.h"
#include "art/contact.h"
#include "art/motion/chara_data.h"
#include "art/motion/strip.h"
#include "art/workshop.h"

#include <cstdio>
#include <cstring>
#include <fstream>
#include <stdexcept>
#include <string>
#include <vector>

using namespace art;

namespace {

void listMissing(const std::filesystem::path& art, const std::filesystem::path& out) {
    auto required = readLists({art / "required.txt"}, std::filesystem::absolute(art).parent_path());
    int missing = 0;
    for (const Picture& file : required) {
        if (std::filesystem::exists(out / "app" / file.path) ||
            std::filesystem::exists(out / "downloads" / file.path))
            continue;
        std::puts(file.path.c_str());
        missing++;
    }
    std::fprintf(stderr, "%d of %zu files are missing\n", missing, required.size());
}

int run(const std::filesystem::path& folder, const std::filesystem::path& out,
        const std::vector<std::string>& orders) {
    std::string order = orders.empty() ? "draw" : orders[0];
    std::string what = orders.size() > 1 ? orders[1] : "";
    if (order == "contact") {
        makeContactSheets(out, what);
        return 0;
    }
    if (order == "pack") {
        packDownloads(folder / "archives.txt", out / "downloads");
        return 0;
    }
    if (order == "missing") {
        listMissing(folder, out);
        return 0;
    }
    if (order == "strip") {
        if (orders.size() < 4) throw std::runtime_error("strip WHO WEAPON MOTION [FRAME ...]");
        std::vector<int> frames;
        for (std::size_t i = 4; i < orders.size(); i++)
            frames.push_back(std::stoi(orders[i]));
        art::drawStrip(art::MotionTables(folder / "motion"), out, orders[1], orders[2], orders[3], frames);
        return 0;
    }
    Workshop workshop(folder, out);
    if (order == "draw") {
        bool isDrawn = workshop.drawAll();
        return art::makeCharaData(folder, out, workshop.pictures()) && isDrawn ? 0 : 1;
    }
    if (order == "source") {
        for (const Picture& picture : workshop.pictures()) {
            if (picture.path == what) std::puts(workshop.source(picture).c_str());
        }
        return 0;
    }
    throw std::runtime_error("there is no order \"" + order + "\"; the head of art/main.cpp lists them");
}

}  // namespace

int main(int count, char** words) {
    std::filesystem::path art = "art", out = "build";
    std::vector<std::string> orders;
    for (int i = 1; i < count; i++) {
        if (std::strcmp(words[i], "--art") == 0 && i + 1 < count) {
            art = words[++i];
        } else if (std::strcmp(words[i], "--out") == 0 && i + 1 < count) {
            out = words[++i];
        } else {
            orders.emplace_back(words[i]);
        }
    }
    try {
        return run(art, out, orders);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "workshop: %s\n", fault.what());
        return 1;
    }
}
