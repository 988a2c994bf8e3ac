// Pictures in graphics memory. All lie on the pages of one array texture, so that a full screen costs few
// draw calls. Only the drawing code of the engine includes this.
#pragma once

#include "engine/geometry.h"
#include "engine/png.h"

#include <functional>
#include <future>
#include <memory>
#include <string>
#include <vector>

namespace atlas {
class Space;
}

// A place on a page of the atlas; given back when the last owner lets go.
class Picture {
public:
    // In full size, half and a quarter.
    using Levels = std::vector<Pixels>;

    Picture(int page, atlas::Space* space, const Pixels& onPage, Point size, std::future<Levels> levels);
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    const int page, width, height;
    // Texture coordinates.
    const float u0, v0, u1, v1;

    // Before each use by the painter: its pixels may still be on their way, decoded by another thread.
    void arrive() const {
        if (coming_.valid()) putOnPage();
    }

private:
    void putOnPage() const;

    mutable std::future<Levels> coming_;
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
// The same for pixels that another thread makes, of the size of `blank`.
std::shared_ptr<const Picture> addLater(const Pixels& blank, std::function<Pixels()> make);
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
    // The white rectangle on a mask that is otherwise black, in pixels from the centre: such a one is cut
    // with, which costs nothing.
    std::optional<Box> window = {};

    // In pixels from the centre; beyond the picture its edge goes on.
    bool shows(Point fromCentre) const;
};
std::shared_ptr<const MaskPicture> loadMask(const std::string& file);
