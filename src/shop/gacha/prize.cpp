/*
 * Presents a drawn item: a fanfare, a row of stars, then the picture, which grows out of a small,
 * faint start into its place. addPicture fills a holder and returns where that holder should end
 * and how large, so showPrize moves any kind of item with the same tween. When that tween ends,
 * onShown is called.
 */
#include "shop/gacha/prize.h"

#include "chara/new_chara.h"
#include "server/equip_type.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "ui/item_thumb.h"

namespace {

void addStars(const Ref<RevealStage>& stage, int grade, bool isQuick) {
    constexpr double pitch = 30, row = -170, size = 0.125;
    for (int i = 1; i <= grade; i++) {
        auto star =
            setImage(stage, "image/ui/gacha/anim/star.png", (i - (grade + 1) / 2.0) * pitch, row, size / 2);
        if (isQuick) {
            tweenTo(star, {.time = 50, .xScale = size, .yScale = size, .tag = showTag});
            continue;
        }
        star->alpha = 0;
        // Star 1 comes after 160 ms and star 5 after 760, so in a long row the last ones still pop
        // up while the item is already growing.
        stage->at(10 + 150 * i, [=] {
            star->alpha = 1;
            tweenTo(star, {.time = 50, .xScale = 0.3, .yScale = 0.3, .tag = showTag, .onEnd = [=] {
                               tweenTo(star, {.time = 50, .xScale = size, .yScale = size, .tag = showTag});
                           }});
        });
    }
}

// Armour needs somebody to wear it.
void dressMannequin(const Ref<Group>& holder, const DrawnItem& item, const Value& master) {
    const char* metal = item.grade >= 5 ? "gold" : item.grade == 4 ? "silver" : "brown";
    auto podium = setImage(holder, "image/ui/general/dodai/podium_" + std::string(metal) + ".png", 0, 0, 0.3);
    placeTop(podium, -3);
    // An 'f' anywhere in the text is enough; an empty text gives the male mannequin.
    bool isForWomen = master["onlySex"].text("").find('f') != std::string::npos;
    auto mannequin = newChara(holder, isForWomen ? "mannequin_f" : "mannequin_m", "idle",
                              CharaEquipment{.armor = item.no});
    mannequin->xScale = mannequin->yScale = 1;
}

struct Target {
    double y, scale;
};

// Armour is worn, other items show their large preview if there is one, or else the small thumb.
// As these differ in size, the scale goes with the kind.
Target addPicture(const Ref<Group>& holder, const DrawnItem& item) {
    Value master = getITEMMASTER(item.no);
    if (checkEquipTypeName(master["type"].whole(), EquipWord::slot) == "armor") {
        dressMannequin(holder, item, master);
        return {-30, 1.2};
    }
    std::string preview = "image/document/previewthum/" + std::to_string(item.no) + ".png";
    if (pictureExists(preview)) {
        setImage(holder, preview);
        return {-100, 0.4};
    }
    makeItemThum(holder, 0, 0, item.no);
    return {-80, 1.2};
}

const char* fanfareOf(int grade) {
    if (grade >= 5) return "ui/gacha_get_1";
    return grade >= 3 ? "ui/gacha_get_2" : "ui/gacha_get_3";
}

}  // namespace

void showPrize(const Ref<RevealStage>& stage, const DrawnItem& item, bool isQuick,
               std::function<void()> onShown) {
    playSound(fanfareOf(item.grade));
    addStars(stage, item.grade, isQuick);
    // The picture is made within the callback, so it does not exist before its moment.
    stage->at(isQuick ? 10 : 600, [=, onShown = std::move(onShown)] {
        auto holder = Group::make(stage, 0, -100);
        Target target = addPicture(holder, item);
        holder->xScale = holder->yScale = 0.15;
        holder->alpha = 0;
        tweenTo(holder, {.time = isQuick ? 10.0 : 500.0,
                         .y = target.y,
                         .xScale = target.scale,
                         .yScale = target.scale,
                         .alpha = 1,
                         .tag = showTag,
                         .onEnd = onShown});
    });
}
