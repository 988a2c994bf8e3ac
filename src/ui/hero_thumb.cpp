/*
 * Composes small portraits out of layered pictures scaled to a common width. makeHeroThum puts
 * helmet, frame, stars, marks, level and caption on a hero's face; the shorter overload looks up
 * the player's own hero and passes his level and rank to the full one. makeAvatar builds the
 * player's icon in a similar way, with a badge for the level. Pictures that may be lacking are
 * checked for and then left out, replaced or hidden.
 */
#include "ui/hero_thumb.h"

#include "server/master_rows.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/text_helpers.h"
#include "ui/digits.h"
#include "ui/label.h"
#include "ui/thumb_marks.h"

namespace {

constexpr double faceSize = 50, starWidth = 11;
constexpr int playerCharacter = 10031;

// The row is centred on the face with stars overlapping by a quarter: three stand at -8.25, 0 and
// 8.25, two at -4.125 and 4.125. The division by 2.0 keeps the half step for even ranks.
void addStars(const Ref<Group>& thumb, int rank) {
    double step = 0.75 * starWidth;
    for (int i = 0; i < rank; i++) {
        auto star = setImage(thumb, "image/ui/general/thum_star.png", step * (i - (rank - 1) / 2.0), 20);
        scaleToWidth(star, starWidth);
    }
}

void addLevel(const Ref<Group>& thumb, int level) {
    auto digits = Group::make(thumb);
    // The digits are drawn first, since the group is placed by its edges and needs its size for
    // that.
    drawNumOld(digits, std::to_string(level), 0, 0,
               {.align = DigitStyle::Align::center, .prefix = "lv", .spacing = 7, .scale = 0.5});
    placeLeft(digits, -faceSize / 2);
    placeTop(digits, -faceSize / 2);
}

void addCaption(const Ref<Group>& thumb, const std::string& name, double bottom) {
    auto caption = newText(thumb, name, 0, bottom + 4, {.size = 10, .outline = Outline::Kind::dark});
    fitWords(caption, faceSize);
}

}  // namespace

Ref<HeroThumb> makeHeroThum(const Ref<Group>& parent, double x, double y, const Value& hero,
                            const HeroThumbStyle& style) {
    // "10001-20101" gives number 10001 and helmet 20101; a plain number leaves the helmet at 0,
    // which means none.
    auto key = split(hero.text("0"), "-");
    int number = Value(key[0]).whole();
    int helmet = key.size() > 1 ? Value(key[1]).whole() : 0;
    Value master = getHEROMASTER(number);

    auto thumb = std::make_shared<HeroThumb>();
    thumb->x = x;
    thumb->y = y;
    thumb->thum = setImage(thumb, "image/document/chara_thum/" + std::to_string(number) + ".png");
    scaleToWidth(thumb->thum, faceSize);
    std::string helmetFile = "image/document/equipment/avatar/" + std::to_string(helmet) + ".png";
    if (helmet > 0 && pictureExists(helmetFile)) {
        thumb->helmet_ = setImage(thumb, helmetFile);
        scaleToWidth(thumb->helmet_, faceSize);
    }
    if (style.color) {
        std::string frame = "image/ui/frame/hero/rank_" + std::to_string(*style.color) + ".png";
        thumb->frame = setImage(thumb, frame, 0, 0, 0.21);
        thumb->frame->visible = !nonImg(thumb->frame);
    }
    addStars(thumb, style.rank);
    // Marks and caption hang on the lower edge of the face, so this is measured after the scaling.
    double bottom = thumb->thum->shownHeight() / 2;
    // A type of 0 in the style is a value too and keeps the master row's attribute out. In the
    // same way an empty attackType suppresses the magic mark of a magic hero.
    addAttributeMark(thumb, style.type.value_or(master["atb"].whole()), faceSize / 2, bottom);
    if (style.attackType.value_or(master["attackType"].text("")) == "m")
        addCornerMark(thumb, "image/ui/general/magic.png", -faceSize / 2, bottom);
    if (style.lv) addLevel(thumb, *style.lv);
    if (!style.name.empty()) addCaption(thumb, style.name, bottom);
    parent->insert(thumb);
    return thumb;
}

Ref<HeroThumb> makeHeroThum(const Ref<Group>& parent, double x, double y, const Value& hero) {
    // Only the part before the dash is looked up, so a helmet doesn't hinder finding the hero. An
    // owned hero gets no frame here, as no color is passed; attribute and attack type come from
    // his master row.
    Value own = localRow("heroes", {{"no = ?", {Value(split(hero.text("0"), "-")[0]).whole()}}});
    if (own.isAbsent()) return makeHeroThum(parent, x, y, hero, HeroThumbStyle::none());
    return makeHeroThum(parent, x, y, hero, {.lv = own["lv"].whole(1), .rank = own["rank"].whole()});
}

// Other kinds change nothing. Helmet and frame may be null, and stars, marks and level keep their
// colours.
void HeroThumb::changeEffect(const std::string& kind) {
    if (!kind.empty() && kind != "enemy") return;
    Filter filter = kind.empty() ? Filter::exposure(-1.7) : Filter::monotone(0.7, 0.3, 0.7, 0.4);
    for (const auto& image : {thum, helmet_, frame})
        if (image) image->filter = filter;
}

void HeroThumb::flash() { flashing(thum); }

Ref<Group> makeAvatar(const Ref<Group>& parent, double x, double y, double width, int avatar,
                      AvatarStyle style) {
    auto icon = Group::make(parent, x, y);
    std::string vip = style.isVip ? "_vip" : "";
    // Avatar 0 becomes 10031. Without a portrait under that number the hero's face is used, and if
    // that doesn't load either, the picture is hidden below.
    std::string number = std::to_string(avatar ? avatar : playerCharacter);
    scaleToWidth(setImage(icon, "image/ui/mystatus/icon" + vip + ".png"), width);
    std::string portrait = "image/document/avatar/avatar_" + number + ".png";
    auto face =
        setImage(icon, pictureExists(portrait) ? portrait : "image/document/chara_thum/" + number + ".png");
    scaleToWidth(face, width);
    face->visible = !nonImg(face);
    // Turning the sign of the scale mirrors the face and keeps the width just fitted.
    if (style.isMirrored) face->xScale *= -1;
    if (!style.lv) return icon;
    auto badge = setImage(icon, "image/ui/general/lv_frame" + vip + ".png");
    scaleToWidth(badge, 0.4 * width);
    placeLeft(badge, -width / 2);
    placeTop(badge, -width / 2);
    // Everything follows from the icon's width: at 100 the badge is 40 wide and the number at most
    // 36.
    auto level = newText(icon, std::to_string(*style.lv), badge->x, badge->y,
                         {.size = 0.65 * badge->shownHeight(), .outline = Outline::Kind::dark});
    fitWidth(level, 0.9 * badge->shownWidth());
    return icon;
}
