// Guidance: what shows a new player the way. A spotlight on what is to be tapped, and the navigator, who says
// a line. There is one of each in the game; a new one takes the place of the old. Both lie above header and
// footer and go with them; `layer->insert(...)` puts them elsewhere.
//
//     makeTutoPointCiecle(button);
//     makeLocalNavi("gacha1st", {.y = 160});
//
// A guide of several pages, each waiting for a tap:
//
//     const Spotlight shelf = {93, 167, 2.5, 2.2, "mask_r"};
//     showGuide({{"shop1st-1", {.x = 250}}, {"shop1st-2", {.x = 250}, shelf}}, onEnd);
#pragma once

#include "engine/display.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class View;

// The hole in the dark: round and 100 points wide at scale 1, or 51 x 41 with "mask_r", for buttons and
// panels.
struct Spotlight {
    double x = 0, y = 0, xScale = 1;
    std::optional<double> yScale = {};  // as xScale
    std::string mask = "mask_c";

    bool operator==(const Spotlight&) const = default;
};
// Touches in the hole reach what lies beneath; all others are swallowed.
Ref<Group> makeTutoPointCiecle(const Spotlight& light);
// Over a button, as large as it is. It follows the button, and goes with it.
Ref<Group> makeTutoPointCiecle(const Ref<DisplayObject>& button);

// Where the navigator stands, and where the bubble hangs from there; at their usual places when not given.
// Right of the middle it looks to the left.
struct NaviPlace {
    std::optional<double> x = {}, y = {}, bubbleX = {}, bubbleY = {};
};
// `line` is a key of data/guide_lines.json; any other text is said as it stands.
Ref<Group> makeLocalNavi(const std::string& line, NaviPlace place = {});

void deleteTutoInfo();

// Both at once: what is to be tapped next, and why.
void guideTo(const Ref<DisplayObject>& button, const std::string& line, NaviPlace place = {});

struct GuidePage {
    std::string line;
    NaviPlace place = {};
    std::optional<Spotlight> light = {};
    std::function<void()> onShow = {};  // before the page is there
};
// From page to page by a tap anywhere; `onEnd` comes with the last one. It ends without a word when the
// player is taken to another screen.
void showGuide(std::vector<GuidePage> pages, std::function<void()> onEnd);

// Says the lines "prefix_1" to "prefix_<count>", each after a tap. `onLast` comes with the last line, which
// stays: it decides what happens next.
void makeNaviADV(const std::string& prefix, int count, std::function<void()> onLast);

// "materialRare3": the first material that can be improved, told once after the tutorial. In its middle it
// calls the view's `tutoMaterialRare3`. Without a reason to speak it does nothing, and `onDone` never comes.
void makeLocalTutorial(View& view, const std::string& guide, std::function<void()> onDone = {});
