/*
 * Shows a piece before and after a step of growth side by side, with its values listed below. The
 * given record is first completed, so that both sides can be compared; then `linesOf` picks the
 * values, and their number decides the height of the popup. All places are measured from its top
 * edge, which lies at minus half the height.
 */
#include "equip/growth_result.h"

#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/words.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/title.h"

namespace {

constexpr Color grown{128, 128, 255}, unchanged{164, 142, 122};
constexpr double lineHeight = 13, headHeight = 135;

struct Line {
    std::string name;
    double before, after;
};

std::vector<Line> linesOf(const GrowthResult& result) {
    std::vector<Line> lines;
    for (const StatusName& stat : getStatusName()) {
        double before = result.before.stat(stat.key), after = result.after.stat(stat.key);
        // With both views off, 0 to 0 and 5 to 5 drop out and 5 to 8 stays. With only `zeroView`
        // off, 5 to 5 stays, but 3 to 0 does not.
        bool isWanted = (result.zeroView || after > 0) && (result.equalView || after > before);
        if (result.after.stats.has(stat.key) && isWanted) lines.push_back({stat.name, before, after});
    }
    return lines;
}

std::string gainText(double gain) { return "(+" + numberText(gain) + ")"; }

void addLine(const Ref<Group>& popup, const Line& line, double y, std::size_t index) {
    auto row = Group::make(popup, 0, y);
    bool hasGrown = line.after > line.before;
    Color tint = hasGrown ? white : unchanged;
    if (hasGrown) Rectangle::make(row, -122, -lineHeight / 2, 244, lineHeight, tone::sunk, 2);
    fitWords(newText(row, line.name, 0, 0, {.size = 11, .color = tint}), 80);
    rightText(row, numberText(line.before), -58, 0, 12, tint);
    rightText(row, numberText(line.after), 72, 0, 12, hasGrown ? grown : tint);
    if (hasGrown) leftText(row, gainText(line.after - line.before), 76, 0, 10, grown);
    // Each line rises 10 into its place, 25 ms after the one above it; the fifth starts at 100 ms.
    tweenFrom(row, {.time = 150, .delay = 25 * double(index), .y = y + 10, .alpha = 0});
}

void addBand(const Ref<Group>& popup, const std::string& kind, double width, double y) {
    if (!kind.empty()) {
        // A kind other than "evo" and "mix" gets smokeA; only an empty one leads to the plain band
        // below.
        std::string smoke = kind == "evo" ? "smokeB" : kind == "mix" ? "smokeC" : "smokeA";
        flashing(setImage(popup, "image/ui/general/effect/" + smoke + ".png", 0, y, 0.6));
        return;
    }
    Rectangle::make(popup, -width / 2 + 5, y - 50, width - 10, 100, {5, 39, 53, 150});
    for (int side : {-1, 1}) {
        auto line = setImage(popup, "image/ui/line/line.png", 0, y + 50 * side);
        line->xScale = (width - 10) / line->width();
        // The upper line keeps its direction and the lower one is mirrored, so the two frame the
        // band symmetrically.
        line->yScale = -side;
    }
}

// `gain` is 0 for the old piece, which keeps its power plain; above 0 the gain is added in
// brackets and in colour.
void addPiece(const Ref<Group>& popup, const Equip& piece, int no, double x, double top, double gain) {
    makeItemThum(
        popup, x, top + 50, no,
        {.lv = piece.lv, .evo = piece.star, .name = getITEMMASTER(no)["name"].text(""), .mix = piece.color});
    newText(popup, getWord("power"), x, top + 93,
            {.size = 14, .color = Color{226, 206, 184}, .outline = Outline::Kind::dark});
    std::string power = std::to_string(piece.power);
    newText(popup, gain > 0 ? power + gainText(gain) : power, x, top + 109,
            {.size = 14,
             .color = gain > 0 ? grown : white,
             .outline = gain > 0 ? Outline::Kind::white : Outline::Kind::dark});
}

// What the record does not tell has not changed.
GrowthResult completed(GrowthResult result) {
    for (const char* key : {"power", "lv", "star", "color"})
        if (!result.after.stats.has(key)) result.after.stats.set(key, result.before.stats[key]);
    // Built anew from the completed values, because `power`, `lv`, `star` and `color` are read as
    // fields further on and must agree with `stats`.
    result.after = Equip::of(result.after.stats);
    return result;
}

}  // namespace

Ref<Popup> makeStrengtheningResultWindow(const Ref<Group>& layer, const std::string& title,
                                         const GrowthResult& given, std::function<void()> onClose) {
    GrowthResult result = completed(given);
    std::vector<Line> lines = linesOf(result);
    // Three lines need 135 + 39 + 5 = 179 and get the least height, 200; six need 218. The
    // caller's extra room is added after that, so it is never swallowed by the minimum.
    double height = std::max(200.0, headHeight + lineHeight * double(lines.size()) + 5) + result.addHeight;
    auto popup =
        makePopupWindow(Group::make(layer),
                        {.height = height, .close = PopupStyle::Close::cross, .onClose = std::move(onClose)});
    double top = -height / 2;
    // A record without an old piece has number 0 there; both thumbs then take the number of the
    // new one.
    int no = result.before.no ? result.before.no : result.after.no;
    addBand(popup, result.bgType, popup->getWidth(), top + 71);
    addPiece(popup, result.before, no, -67, top, 0);
    // If the reply names no power, the old one was filled in, and the gain is 0.
    addPiece(popup, result.after, no, 67, top, result.after.power - result.before.power);
    auto arrow = setImage(popup, "image/ui/map/chap_arrow.png", 0, top + 50, 0.7);
    arrow->xScale *= -1;
    repeatMotion(arrow, 900, {.x = arrow->x + 10});
    // The half puts y at the middle of a line: the first lies at top + 134.5, the second 13 lower.
    for (std::size_t i = 0; i < lines.size(); i++)
        addLine(popup, lines[i], top + 128 + lineHeight * (double(i) + 0.5), i);
    setWindowTitle(popup, title, 0, top);
    return popup;
}
