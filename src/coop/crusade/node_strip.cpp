/*
 * Draws a stage of the run from the back to the front. The landscape comes first, because
 * addLandscape returns the edge on which addNode then stands the icons. The nodes share one group,
 * so moving that group scrolls the whole road. A cleared stage keeps its landscape, but its road
 * is hidden, a banner window takes its place and no scrolling is set up.
 */
#include "coop/crusade/node_strip.h"

#include "shell/images.h"
#include "shell/motions.h"
#include "ui/label.h"
#include "ui/lateral_scroller.h"
#include "ui/window.h"

namespace {

constexpr double nodesApart = 100, middle = screenWidth / 2;

// Gives the edge on which the nodes stand.
double addLandscape(const Ref<Group>& page, int map) {
    std::string stage = "image/ui/bg/crusade/crusade_stage", next = std::to_string(map + 1);
    auto land = setImage(page, stage + std::to_string(map) + ".png", middle, 120, 0.5);
    double top = land->y - land->shownHeight() / 2;
    // Map 4 still announces stage 5; from map 5 on the picture for the end is taken.
    auto banner = setImage(page, map < 5 ? stage + next + "_next.png" : stage + "_end.png", middle, 0, 0.5);
    placeBottom(banner, top);
    Rectangle::make(page, 0, top - 1, screenWidth, 2, {30, 30, 30});
    return land->y + land->shownHeight() / 2;
}

// `edge` is the foot line from addLandscape. A node whose place is below `current` lies behind the
// player: a chest then takes its other picture.
void addNode(const Ref<Group>& strip, const CrusadeNode& node, int current, double edge) {
    constexpr double aboveEdge = 10, shadowAbove = 9;
    bool isChest = node.picture == "chest", isBehind = node.place < current;
    double x = nodesApart * node.place, foot = edge - aboveEdge;
    std::string file = !isChest   ? "image/document/map/" + node.picture + ".png"
                       : isBehind ? "image/ui/crusade/chest_B.png"
                                  : "image/ui/crusade/chest_A.png";
    setImage(strip, isChest ? "image/ui/crusade/chest_shadow.png" : "image/ui/crusade/icon_shadow.png", x,
             foot - shadowAbove, isChest ? 0.48 : 0.45);
    auto icon = setImage(strip, file, x, 0, isChest ? 0.4 : 0.55);
    placeBottom(icon, foot);
    if (isBehind) changeEffect(icon);
    if (node.place == current) flashing(icon);
}

void addClearBanner(const Ref<Group>& page, const std::string& text) {
    auto window =
        makeGeneralWindow(page, middle, screenHeight / 2 - 15, {.width = screenWidth - 5, .height = 150});
    flashing(setImage(window, "image/ui/crusade/clear.png", 0, -32, 0.5));
    auto words = newLabel(window, text.empty() ? "討伐依頼クリア！" : text, 0, 30, 15);
    words->centreLines();
}

}  // namespace

void showNodeStrip(const Ref<Group>& page, const CrusadeRun& run) {
    double edge = addLandscape(page, run.state.map);
    auto strip = Group::make(page);
    for (const CrusadeNode& node : run.nodes)
        addNode(strip, node, run.state.no, edge);
    if (run.state.isCleared()) {
        strip->visible = false;
        return addClearBanner(page, run.clearText);
    }
    // Brings node `no` to the middle, as its own x is 100 * no. The first nodes would need an
    // offset above 0, which would leave a gap at the left, so the strip stops at 0. The same
    // offset is one end of the drag, 0 the other.
    strip->x = std::min(0.0, middle - nodesApart * run.state.no);
    auto area = Rectangle::make(page, middle - 150, 50, 300, 100, {0, 0, 0, 1});
    setScrollLateral(area, strip, strip->x, 0);
}
