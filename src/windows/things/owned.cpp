/*
 * Draws one possession into a cell: the item picture scaled to the wanted width and, for a worn
 * piece, the wearer's small face with an "E" beside it.
 */
#include "windows/things/owned.h"

#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/label.h"

Ref<ItemThumb> addOwnedThumb(const Ref<Group>& cell, const Owned& thing, double width,
                             const std::string& name) {
    ItemThumbStyle style = {
        .lv = thing.piece.lv, .evo = thing.piece.star, .name = name, .mix = thing.piece.color};
    // Zero leaves the style's own default, so a piece of equipment gets no count from here.
    if (thing.qty) style.qty = thing.qty;
    auto thumb = makeItemThum(cell, 0, 0, thing.no, style);
    thumb->xScale = thumb->yScale = width / thumb->frame->shownWidth();
    if (!thing.piece.heroNo) return thumb;
    auto wearer = makeHeroThum(cell, -0.3 * width, 0, thing.piece.heroNo, HeroThumbStyle::none());
    wearer->xScale = wearer->yScale = 0.37 * thumb->xScale;
    placeBottom(wearer, 0.32 * width);  // above the stars
    newText(cell, "E", -0.44 * width, wearer->y - 0.16 * width,
            {.size = 11, .color = Color{150, 235, 90}, .outline = Outline::Kind::dark});
    return thumb;
}
