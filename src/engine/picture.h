// Pictures in graphics memory. All lie on the pages of one array texture, so that a full screen costs few
// draw calls. Only the drawing code of the engine includes this.
#pragma once

#include "engine/geometry.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// Pixels with colours multiplied by their alpha, four bytes each.
struct Pixels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> bytes = {};
    int density = 1;  // how many stand, each way, for one that the game lays out
};

std::optional<Pixels> readPng(const std::filesystem::path& file);
bool writePng(const std::filesystem::path& file, Pixels pixels);

namespace atlas {
class Space;
}

// A place on a page of the atlas; given back when the last owner lets go.
class Picture {
public:
    Picture(int page, atlas::Space* space, const Pixels& drawn, int width, int height);
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    const int page, width, height;
    // Texture coordinates.
    const float u0, v0, u1, v1;

private:
    atlas::Space* const space_;
    const int life_;  // of the atlas: a picture may outlive it, and owes the next one nothing
};

namespace atlas {

// Two pictures of the whole screen (640 x 960) lie side by side, with small ones beneath.
constexpr int pageSize = 1296;

enum class Edge { repeated, clear };

void open();  // needs a current graphics context
void close();
void bind();

std::shared_ptr<const Picture> add(Pixels pixels, Edge edge);
int pageCount();
// Whether a picture could be added without more memory than is usual.
bool hasRoom(const Pixels& pixels);
// One white pixel for shapes.
const Picture& whitePixel();

}  // namespace atlas

// By the name that the game uses; kept while it is in use and a
// while longer, and read anew when the file has changed.
std::shared_ptr<const Picture> loadPicture(const std::string& file);
void forgetPictures();
// Its file is about to be written anew, perhaps twice within one tick of the disk's clock.
void forgetPicture(const std::string& file);

// A mask also answers where it lets touches through.
struct MaskPicture {
    std::shared_ptr<const Picture> picture;
    int width, height;
    std::vector<std::uint8_t> light;

    // In pixels from the centre; beyond the picture its edge goes on.
    bool shows(Point fromCentre) const;
};
std::shared_ptr<const MaskPicture> loadMask(const std::string& file);
