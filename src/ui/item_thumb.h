// ItemThumb: the square picture of one item or piece of equipment that every list, reward row, picker and
// detail window shows.
#pragma once

#include "engine/display.h"

#include <string>

// What is left open comes from the item's master row. Members stand in the order in which they must be named.
struct ItemThumbStyle {
    std::optional<int> frame = {};               // which frame; else the grade
    std::optional<int> grade = {};               // stars
    std::optional<int> type = {};                // attribute, 0 for none
    std::optional<std::string> attackType = {};  // "p", "m", or "none" for no mark
    std::optional<double> qty = {};
    bool ownQty = false;    // the quantity that the player owns, if any
    int lv = 0;             // shown when there is no quantity
    int evo = 0;            // how many of the stars are red
    int hero = 0;           // who wears the piece
    std::string name = {};  // a caption
    int mix = 0;            // promotion: step 3 adds "+2" to the caption
};

class ItemThumb final : public Group {
public:
    Ref<Image> thum, frame;
    Ref<Text> name;
    std::vector<Ref<Image>> star;

    // A green line around what is chosen, with a word on it if one is given.
    void setSelectLine(const std::string& label = "");
    void resetSelectLine() { selection_->clear(); }
    // Grey, for what can't be chosen.
    void changeEffect();
    void resetEffect();
    bool flash(double time = 300);
    // Evenly, so that the picture is shown that wide.
    void fit(double width) { xScale = yScale = width / thum->shownWidth(); }
    // The picture's size, without frame and caption.
    double getWidth() const { return thum->shownWidth() * xScale; }
    double getHeight() const { return thum->shownHeight() * yScale; }

private:
    friend class ItemThumbMaker;
    Ref<Group> cover_, selection_;
};

// `item` is a number, or "money" or "gem".
Ref<ItemThumb> makeItemThum(const Ref<Group>& parent, double x, double y, const Value& item,
                            ItemThumbStyle style = {});
