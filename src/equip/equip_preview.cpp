/*
 * Draws the upper left of the equipment page from the piece and its master row. Armour stands on a
 * podium, worn by a mannequin whose sex follows the item or its wearer; other pieces show a
 * picture. The row of marks starts to the right of whatever already stands at its height, either
 * the button that changes the mannequin or the word for the sex. The wearer comes last, and only
 * if the piece has one.
 */
#include "equip/equip_preview.h"

#include "chara/new_chara.h"
#include "server/equip_type.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "windows/things/item_info.h"

namespace {

constexpr double middle = 76, feet = 176;
constexpr double top = 52;                       // of the marks' row, its middle
constexpr Color markGround = {62, 33, 18, 170};  // beneath what must be read on any wall

// Looks for the letter anywhere in the text. Those who ask for both letters ask for 'f' first, so
// that mannequin and word agree even if both are there.
bool isFor(const Value& item, char sex) { return item["onlySex"].text("").find(sex) != std::string::npos; }

struct Mannequin {
    bool isWoman = false;
    bool canChange = false;
};

// A piece bound to one sex fixes the mannequin. Otherwise it begins with the wearer's sex, or as a
// man if nobody wears it or the hero's row names no gender, and the player may change it.
Mannequin mannequinFor(const Equip& piece, const Value& item) {
    if (isFor(item, 'f')) return {.isWoman = true};
    if (isFor(item, 'm')) return {};
    bool isWornByWoman = piece.heroNo && getHEROMASTER(piece.heroNo)["gender"].text("m") == "f";
    return {.isWoman = isWornByWoman, .canChange = true};
}

void addPodium(const Ref<Group>& page, int grade) {
    // Grade 5 and above gives gold, 4 silver, 3 and below brown.
    std::string metal = grade > 4 ? "gold" : grade == 4 ? "silver" : "brown";
    setImage(page, "image/ui/general/dodai/podium_" + metal + ".png", middle, feet, 0.3);
}

void dress(const Ref<Group>& holder, bool isWoman, int armor) {
    // Each change of sex comes through here again, so the figure before has to go first.
    holder->clear();
    auto figure =
        newChara(holder, isWoman ? "mannequin_f" : "mannequin_m", "idle", CharaEquipment{.armor = armor});
    figure->xScale = figure->yScale = 1.08;
}

void addMannequin(const Ref<Group>& page, const Equip& piece, Mannequin mannequin) {
    auto holder = Group::make(page, middle, feet);
    if (!mannequin.canChange) return dress(holder, mannequin.isWoman, piece.no);
    auto button = makeGeneralButton(page, "image/ui/button/button_y.png", 25, top, "性別", {.size = 12});
    button->xScale = button->yScale = 0.7;
    // Used for the first figure and for each tap, so that the button's tint always matches the
    // figure. The tint marks the woman.
    auto show = [=](bool isWoman) {
        dress(holder, isWoman, piece.no);
        if (isWoman)
            button->img->filter = Filter::monotone(0.5, 0.5, 1);
        else
            button->img->filter.reset();
    };
    show(mannequin.isWoman);
    // The flag is shared because a lambda's own copies are const, and copies of the handler must
    // agree on the state.
    Push(button, [=, isWoman = std::make_shared<bool>(mannequin.isWoman)](PressEvent&) {
        *isWoman = !*isWoman;
        show(*isWoman);
    });
}

void addPicture(const Ref<Group>& page, int no) {
    std::string file = "image/document/previewthum/" + std::to_string(no) + ".png";
    // A piece without a picture of its own gets the general one.
    if (!setImageCheck(file)) file = "image/ui/general/nothumLarge.png";
    auto picture = setImage(page, file, middle, 112);
    scaleToWidth(picture, screenWidth / 2 - 30);
    picture->alpha = 0.95;
}

// The word for a piece that only women or men wear. Gives its right edge.
double addSexMark(const Ref<Group>& page, const Value& item) {
    bool isForWomen = isFor(item, 'f');
    // 0 stands for no word, so the marks may begin at the left edge.
    if (!isForWomen && !isFor(item, 'm')) return 0;
    auto mark = newText(
        page, isForWomen ? "女性専用" : "男性専用", 0, top,
        {.size = 10, .color = white, .outline = isForWomen ? Color{214, 40, 60} : Color{40, 90, 220}});
    placeLeft(mark, 4);
    return 4 + mark->shownWidth();
}

void addMarks(const Ref<Group>& page, const Value& item, double left) {
    std::vector<std::string> marks = marksOf(item);
    if (marks.empty()) return;
    constexpr double pitch = 25, size = 18;
    // Drawn before the marks so that it lies beneath them. Three marks make it 25 * 3 + 6 = 81
    // wide, with their centres at 15.5, 40.5 and 65.5 from `left`.
    Rectangle::make(page, left, top - 11, pitch * double(marks.size()) + 6, 22, markGround, 4);
    for (std::size_t i = 0; i < marks.size(); i++)
        scaleToWidth(setImage(page, marks[i] + ".png", left + 3 + pitch * (double(i) + 0.5), top), size);
}

void addWearer(const Ref<Group>& page, int hero) {
    constexpr double x = 127, nameY = 173;
    auto wearer = makeHeroThum(page, x, 150, hero, HeroThumbStyle::none());
    wearer->xScale = wearer->yScale = 0.65;
    newText(page, "E", x - 14, 136,
            {.size = 14, .color = Color{150, 235, 90}, .outline = Outline::Kind::dark});
    // The ground is 44 wide and the name is fitted into 40, which leaves 2 on either side.
    Rectangle::make(page, x - 22, nameY - 6, 44, 12, markGround, 4);
    fitWords(newText(page, getHEROMASTER(hero)["name"].text(""), x, nameY, {.size = 9, .color = white}), 40);
}

}  // namespace

void addEquipPreview(const Ref<Group>& page, const Equip& piece, const Value& item) {
    double left = 0;
    if (checkEquipTypeName(item["type"].whole(), EquipWord::slot) == "armor") {
        Mannequin mannequin = mannequinFor(piece, item);
        addPodium(page, item["grade"].whole());
        addMannequin(page, piece, mannequin);
        // Leaves room for the button, which stands in the marks' row around x = 25.
        if (mannequin.canChange) left = 52;
    } else {
        addPicture(page, piece.no);
    }
    // The two never compete: the button appears only for pieces of either sex, and those have no
    // word. The larger value is therefore the one that applies.
    addMarks(page, item, std::max(left, addSexMark(page, item)));
    if (piece.heroNo) addWearer(page, piece.heroNo);
}
