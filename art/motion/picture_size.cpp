#include "art/motion/picture_size.h"

#include "art/render.h"

#include <fstream>
#include <string_view>

namespace art {

// Width and height of a PNG stand at a fixed place in its head, and so does the density of a picture that is
// drawn finer than it is laid out.
std::pair<int, int> sizeInLayout(const std::filesystem::path& picture) {
    std::ifstream file(picture, std::ios::binary);
    unsigned char head[45] = {};
    file.read(reinterpret_cast<char*>(head), sizeof head);
    auto number = [&](int at) {
        return head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3];
    };
    bool isFine = std::string_view(reinterpret_cast<char*>(&head[37]), 4) == "pHYs";
    int density = isFine ? number(41) / plainFineness : 1;
    return {number(16) / density, number(20) / density};
}

}  // namespace art
