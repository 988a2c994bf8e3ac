// Draws every picture of the catalogue that is new or changed, on all cores, and forgets files that the
// catalogue no longer names. What a picture was drawn from is remembered beside the pictures.
#pragma once

#include "art/catalogue.h"
#include "art/template.h"

#include <filesystem>
#include <functional>
#include <string>

namespace art {

class Workshop {
public:
    // art: this folder of the project; out: the build folder with app/ and downloads/.
    Workshop(const std::filesystem::path& art, const std::filesystem::path& out);

    // False when pictures could not be drawn; their faults are printed.
    bool drawAll();
    const std::vector<Picture>& pictures() const { return pictures_; }
    // The SVG that a picture is drawn from.
    std::string source(const Picture& picture) const;

private:
    std::filesystem::path out_;
    Studio studio_;
    std::vector<Picture> pictures_;
};

// Files whose path names the documents folder are downloaded; all others come with the application.
std::filesystem::path placeOf(const std::filesystem::path& out, const std::string& path);

// Sixteen signs that tell a changed text from the one that was there before.
std::string fingerprint(const std::string& text);

// Runs work(0) to work(count - 1) on all cores.
void onAllCores(std::size_t count, const std::function<void(std::size_t)>& work);

}  // namespace art
