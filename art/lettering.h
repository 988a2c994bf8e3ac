// Turns words into outlines in the game's own font, so that a picture needs no font to be drawn and looks
// the same everywhere. One object serves one thread.
#pragma once

#include <memory>
#include <string>

namespace art {

struct TextLine {
    std::string text;
    std::string weight = "Bold";  // of M PLUS 1: Medium, Bold, ExtraBold, Black ...
    std::string anchor = "middle";
    double size = 24;
    double tracking = 0;  // extra space between letters
    double maxWidth = 0;  // a longer line is squeezed to it; 0 = free
    double arc = 0;       // radius of the circle that the line stands on; below 0 it hangs into the circle
};

class Lettering {
public:
    Lettering();
    ~Lettering();

    // SVG path data; x = 0 is the anchor, y = 0 the middle of the letters' height.
    std::string outline(const TextLine& line);
    double width(const TextLine& line);

private:
    struct Fonts;
    std::unique_ptr<Fonts> fonts_;
};

}  // namespace art
