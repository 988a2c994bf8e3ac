/*
 * Turns an item number or one of two currency words into a picture with frame, marks, digits and
 * stars. `makeItemThum` fetches the master row, `complete` fills the open style fields from it,
 * and `ItemThumbMaker` then adds the parts. The picture has to come first, because the later parts
 * are placed from its edges. Two empty groups are made on the way, one for dimming and one for the
 * selection line, so that the finished thumb can change either without touching the other.
 */
#include "ui/item_thumb.h"

#include "server/equip_type.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "ui/digits.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"
#include "ui/thumb_marks.h"

namespace {

constexpr double pictureSize = 43.5, frameSize = 50;
// Stand in for the two words, so that their pictures are found by number like those of items:
// "money" leads to 900000.png.
constexpr int money = 900000, gem = 900001;
constexpr int lastEquipType = 1000;

int numberOf(const Value& item) {
    if (item == Value("money")) return money;
    if (item == Value("gem")) return gem;
    return item.whole();
}

// The master row fills what the caller has left open. Items carry no attribute and no attack type.
void complete(ItemThumbStyle& style, const Value& master, int number) {
    // Types above 1000 are items; 1000 itself still counts as equipment and keeps its attribute.
    bool isItem = master["type"].whole() > lastEquipType;
    // These tests ask whether a value is present, not whether it differs from 0: a caller's grade
    // of 0 stays 0.
    if (!style.frame) style.frame = master["grade"].whole();
    if (!style.grade) style.grade = master["grade"].whole();
    if (!style.type) style.type = master["attribute"].whole();
    if (!style.attackType) style.attackType = master["attackType"].text("none");
    // Overrides even an attribute or attack type that the caller has set.
    if (isItem) {
        style.type = 0;
        style.attackType = "none";
    }
    if (!style.ownQty) return;
    // Without a number in the stored row, the caller's quantity stays; if there was none either,
    // the level can show instead.
    if (auto qty = localRow("items", {{"no = ?", {number}}})["qty"].num()) style.qty = qty;
}

}  // namespace

// Works for the length of one `build`: it holds references to the caller's thumb and style, so it
// must not outlive them. The style must have passed through `complete`, since frame, grade, type
// and attack type are read without a test.
class ItemThumbMaker {
public:
    ItemThumbMaker(const Ref<ItemThumb>& thumb, const ItemThumbStyle& style) : thumb_(thumb), style_(style) {}

    void build(int number, int masterType) {
        addPicture(number);
        // A quantity displaces the level, even a quantity of 0: with `qty` 0 and `lv` 30 the
        // digits read 0.
        if (style_.qty)
            addQuantity();
        else if (style_.lv > 0)
            addLevel();
        addAttributeMark(thumb_, *style_.type, right(), bottom());
        addTypeMark(masterType);
        // Empty until `changeEffect` and `setSelectLine` draw into them, but made here because
        // both start by clearing their group.
        thumb_->cover_ = Group::make(thumb_);
        thumb_->selection_ = Group::make(thumb_);
        addStars();
        if (style_.hero) addWearer();
        if (!style_.name.empty()) addCaption();
    }

private:
    double right() const { return pictureSize / 2; }
    // Measured from the scaled picture, so it holds only after `addPicture`.
    double bottom() const { return thumb_->thum->shownHeight() / 2; }

    void addPicture(int number) {
        std::string file =
            "image/document/item/" + (number > 0 ? std::to_string(number) : std::string("none")) + ".png";
        // A number of 0 or less asks for none.png, and a file that doesn't exist falls back to
        // nothum.png.
        thumb_->thum = setImage(thumb_, pictureExists(file) ? file : "image/ui/general/nothum.png");
        scaleToWidth(thumb_->thum, pictureSize);
        // The lowest frame is rank_1, which a grade of 0 gets too.
        std::string frame = std::to_string(std::max(*style_.frame, 1));
        thumb_->frame = setImage(thumb_, "image/ui/frame/item/rank_" + frame + ".png");
        scaleToWidth(thumb_->frame, frameSize);
    }

    // A row of digits that ends at the picture's right edge.
    Ref<Group> addDigits(const std::string& text, double y, double spacing, double scale) {
        auto digits = Group::make(thumb_, 0, y);
        drawNumOld(digits, text, 0, 0,
                   {.align = DigitStyle::Align::center, .prefix = "lv_", .spacing = spacing, .scale = scale});
        placeRight(digits, right());
        return digits;
    }

    // The "x" comes after the digits because its place depends on how wide they turned out.
    void addQuantity() {
        // The upper corner belongs to the attribute.
        double y = *style_.type > 0 ? bottom() - 12.5 : 6 - bottom();
        auto digits = addDigits(numberText(*style_.qty), y, 5.5, 0.35);
        newText(thumb_, "x", right() - digits->width() - 1, y, {.size = 8, .color = white, .outline = black});
    }

    void addLevel() { addDigits("Lv" + std::to_string(style_.lv), bottom() - 12.5, 5, 0.3); }

    void addTypeMark(int masterType) {
        // A weapon gets a mark only for "m", so one with "p" stays bare; other equipment shows the
        // icon of its type.
        if (!masterType || *style_.attackType == "none") return;
        bool isWeapon = checkEquipTypeName(masterType, EquipWord::slot) == "weapon";
        if (!isWeapon)
            addCornerMark(thumb_, "image/ui/hero/ico/s_" + std::to_string(masterType) + ".png", -right(),
                          bottom());
        else if (*style_.attackType == "m")
            addCornerMark(thumb_, "image/ui/general/magic.png", -right(), bottom());
    }

    void addStars() {
        int count = *style_.grade;
        // The row is shared out among at least five places, so few stars don't grow huge and many
        // still fit: three stars are 45.5 / 5 = 9.1 wide each, seven are 6.5.
        double width = (pictureSize + 2) / std::max(count, 5), height = pictureSize / 5;
        for (int i = 0; i < count; i++) {
            auto star = setImage(thumb_, i < style_.evo ? "image/ui/general/thum_redstar.png"
                                                        : "image/ui/general/thum_star.png");
            star->xScale = width / star->width();
            star->yScale = height / star->height();
            // The row starts 1 left of the picture and, when full, ends 1 right of it. The first
            // of five stars has its centre at -21.75 + 4.55 - 1 = -18.2.
            star->x = -right() + (i + 0.5) * width - 1;
            placeBottom(star, bottom() + 1);
            thumb_->star.push_back(star);
        }
    }

    void addWearer() {
        auto wearer = makeHeroThum(thumb_, 0, 0, style_.hero, HeroThumbStyle::none());
        // Scaled before it is placed, as its edges depend on the scale. The word below then takes
        // over its final x.
        wearer->xScale = wearer->yScale = 0.85 * thumb_->thum->xScale;
        placeLeft(wearer, 3 - right());
        placeBottom(wearer, bottom() - 8);
        newText(thumb_, "そうび", wearer->x, bottom() - 10,
                {.size = 6, .color = Color{148, 191, 251}, .outline = Outline::Kind::dark});
    }

    void addCaption() {
        // Steps 0 and 1 add nothing; step 2 is the first to show, as "+1".
        std::string mixed = style_.mix > 1 ? "+" + std::to_string(style_.mix - 1) : "";
        thumb_->name = newText(thumb_, style_.name + mixed, 0, bottom() + 8, {.size = 8, .color = white});
        fitWords(thumb_->name, frameSize + 4, 0.7);  // lists leave that much between two
    }

    const Ref<ItemThumb>& thumb_;
    const ItemThumbStyle& style_;
};

Ref<ItemThumb> makeItemThum(const Ref<Group>& parent, double x, double y, const Value& item,
                            ItemThumbStyle style) {
    Value master = getITEMMASTER(item.whole());
    int number = numberOf(item);
    complete(style, master, number);
    auto thumb = std::make_shared<ItemThumb>();
    thumb->x = x;
    thumb->y = y;
    // The thumb joins its parent only when it is complete.
    ItemThumbMaker(thumb, style).build(number, master["type"].whole());
    parent->insert(thumb);
    return thumb;
}

void ItemThumb::setSelectLine(const std::string& label) {
    // A second call replaces the line and word instead of laying new ones over them.
    resetSelectLine();
    double width = frame->shownWidth() - 1.5, height = frame->shownHeight() - 1.5;
    auto line = Rectangle::make(selection_, -width / 2, -height / 2, width, height, {0, 0, 0, 0}, 4);
    line->stroke = {0, 255, 0};
    line->strokeWidth = 2;
    if (!label.empty())
        newText(selection_, label, 0, 0,
                {.size = 15, .color = Color{255, 60, 60}, .outline = Outline::Kind::white});
}

void ItemThumb::changeEffect() {
    // Clearing first keeps repeated calls from darkening the picture further. Stars, wearer and
    // caption get no filter and keep their colours.
    cover_->clear();
    thum->filter = Filter::greyscale();
    frame->filter = Filter::greyscale();
    double width = thum->shownWidth(), height = thum->shownHeight();
    Rectangle::make(cover_, -width / 2, -height / 2, width, height, {0, 0, 0, 128});
}

void ItemThumb::resetEffect() {
    cover_->clear();
    thum->filter.reset();
    frame->filter.reset();
}

// The colons reach the free function that this member's name hides. If the picture's flash returns
// false, the frame's isn't started.
bool ItemThumb::flash(double time) { return ::flash(thum, time) && ::flash(frame, time); }
