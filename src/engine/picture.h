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

// Two pictures of the whole screen (640 x 960) lie side by side, with small ones beneath.
constexpr int pageSize = 1296;

enum class Edge { repeated, clear };

struct Part {
    int left, top, right, bottom;
};

// What goes on a page: a picture without its clear margins, in full size, half and a quarter.
struct Cutout {
    Edge edge;
    int width, height;  // of the whole picture
    Part part;
    Part hole;  // in its middle, where a large frame shows nothing; empty when it isn't worth the corners
    std::vector<Pixels> levels;
};
Cutout cutOut(Pixels picture, Edge edge);

class Space;

class Place {
public:
    explicit Place(const Cutout& picture);
    ~Place();
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;

    int page;
    Box whole;  // texture coordinates that the whole picture would have
    Box shown;  // what is there of it, in shares of its width and height
    Box hole;   // but for this
    // The texture coordinates of a spot, in shares as well.
    Point at(Point spot) const {
        return {whole.left + whole.width() * spot.x, whole.top + whole.height() * spot.y};
    }

private:
    Space* space_;
    int pixels_ = 0;  // of a letter
    int life_;        // of the atlas: a picture may outlive it, and owes the next one nothing
};

void open();  // needs a current graphics context
void close();
void bind();
int pageCount();
// Whether it is one of those that are added only while too many pictures show at once.
bool isCrowded(int page);
void giveBack();
// How much the letters take, in pages.
double pagesOfLetters();
// Whether a picture could be added without more memory than is usual.
bool hasRoom(const Cutout& picture);

}  // namespace atlas

class Picture {
public:
    Picture(Pixels pixels, atlas::Edge edge);
    // Another thread makes the pixels, of the size of `blank`.
    Picture(const Pixels& blank, std::function<Pixels()> make);

    const int width, height;  // as the game lays it out

    // Puts the picture on a page when it is shown for the first time.
    const atlas::Place& place() const;
    // Nothing is lost when it is forgotten while nobody shows it.
    bool isBurden() const { return !place_ || atlas::isCrowded(place_->page); }

private:
    mutable std::future<atlas::Cutout> coming_;
    mutable std::optional<atlas::Place> place_;
};

// By the name that the game uses; kept while it is in use and a while longer, and read anew when the file has
// changed.
std::shared_ptr<const Picture> loadPicture(const std::string& file);
void forgetPictures();
// Gives back what no screen needs any more: pixels that were never shown, and the room of a crowded moment.
void tidyPictures();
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
