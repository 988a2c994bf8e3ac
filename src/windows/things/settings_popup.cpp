/*
 * Builds the settings popup on a copy of the list's entry. Each button brings one function that
 * tells whether it is lit and another that changes the copy, and after a press all buttons are lit
 * anew from it. OK hands the copy back with a note on whether anything was pressed, while the
 * cross drops it. Buttons are laid out in the order of the calls, so headings, rows and filters
 * must be added from top to bottom.
 */
#include "windows/things/settings_popup.h"

#include "server/equip_type.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// The key is what ListSettings sorts by. The title is stored beside it and stands before the value
// under each picture.
struct SortKey {
    std::string title, key;
};

// Only equipment can be ordered by its stats, since an item has no piece to read them from.
std::vector<SortKey> sortKeys(bool isEquipList) {
    if (!isEquipList) return {{"入手順", "id"}, {"レア度", "grade"}, {"所持数", "qty"}};
    return {{"入手順", "id"},
            {"レア度", "grade"},
            {getWord("power"), "power"},
            {getWord("lv"), "lv"},
            {getWord("evo") + "度", "star"},
            {getWord("mix") + "度", "color"},
            {"物理攻撃", "atk"},
            {"魔法攻撃", "matk"},
            {"物理防御", "def"},
            {"魔法防御", "mr"},
            {"HPボーナス", "maxhp"},
            {"回復ボーナス", "hpRecover"},
            {"装備中", "heroNo"}};
}

// Buttons in rows under headings. Each knows whether it is lit; a press changes the entry and lights all
// anew.
class Settings : public std::enable_shared_from_this<Settings> {
public:
    Settings(Value entry, Ref<Group> content) : entry(std::move(entry)), content_(std::move(content)) {}

    Value entry;
    bool isChanged = false;

    void addHeading(const std::string& words) {
        // The first heading stands at 12 and its buttons at 44. Later headings keep 30 from the
        // row above.
        y_ += y_ > 0 ? 30 : 12;
        auto plate = setImage(content_, "image/ui/friend/myid.png", 0, y_, 0.5);
        plate->fill = {239, 207, 10};
        plate->setHeight(44);
        newLabel(content_, words, 0, y_, 15);
        y_ += 32;
        column_ = 0;
    }
    void add(const std::string& picture, const std::string& words, double width, std::function<bool()> isLit,
             std::function<void()> onPress, double size = 10) {
        constexpr double room = 262;
        // A row breaks only when the next button doesn't fit: three of 87 take 261 of 262, a
        // fourth goes below. A row that is just full therefore leaves no empty row behind.
        if (column_ + width > room) nextRow();
        auto button = makeGeneralButton(content_, "image/ui/button/" + picture + ".png",
                                        column_ + width / 2 - room / 2, y_, words, {.size = size});
        // Leaves 4 between neighbours and only shrinks: a picture narrower than its place keeps
        // its size.
        double scale = (width - 4) / button->img->shownWidth();
        button->xScale = button->yScale = std::min(scale, 1.0);
        column_ += width;
        buttons_.push_back({button, std::move(isLit), nullptr});
        // The press keeps the Settings alive, on which the functions given to add rely. It must
        // already be held by a shared_ptr, or shared_from_this throws.
        Push(button, [self = shared_from_this(), onPress = std::move(onPress)](PressEvent&) {
            onPress();
            // Set by any press, even one that undoes the one before.
            self->isChanged = true;
            self->light();
        });
    }
    void nextRow() {
        column_ = 0;
        y_ += 32;
    }
    void light() {
        // One press can change several buttons: choosing a sort key puts out the one lit before.
        for (const auto& [button, isLit, off] : buttons_) {
            isLit() ? button->resetEffect() : button->changeEffect();
            if (off) off->visible = !isLit();
        }
    }
    // A button that hides or shows everything of one code.
    void addFilter(const char* filter, int code, const std::string& words, double width) {
        // The same rule as isAllowed in the list settings: without a stored choice the button is
        // lit. The two must stay alike, or the popup would show something else than the list does.
        // The filter name is kept as a bare pointer, so it must be a literal.
        auto isLit = [this, filter, key = std::to_string(code)] {
            const Value& choice = entry[filter][key];
            return !choice.isBool() || choice.isGiven();
        };
        add(
            width > 60 ? "button_y_l" : "button_y_s", words, width, isLit,
            [this, filter, isLit, key = std::to_string(code)] {
                // The first press on grade 3 finds no choice, counts it as shown and stores false
                // under "3". The next stores true.
                bool isShown = !isLit();
                entry.member(filter).set(key, isShown);
            },
            13);
        // Adding the button may have begun a new row, so the word takes its place from the
        // finished button and the present y.
        const Ref<GeneralButton>& button = buttons_.back().button;
        buttons_.back().off =
            newText(content_, "オフ", button->x + width / 2 - 10, y_ + 10,
                    {.size = 9, .color = Color{225, 225, 225}, .outline = Color{230, 80, 140}});
    }

private:
    struct Lit {
        Ref<GeneralButton> button;
        std::function<bool()> isLit;
        Ref<Text> off;  // the word on what is hidden
    };
    Ref<Group> content_;
    std::vector<Lit> buttons_;
    double y_ = 0, column_ = 0;
};

void addOrder(Settings& settings, bool isEquipList) {
    constexpr double third = 87;
    // The functions below refer to the entry inside the Settings, not to a copy, so that each sees
    // what the others have changed.
    Value& entry = settings.entry;
    settings.addHeading("並べ替え");
    for (const SortKey& each : sortKeys(isEquipList))
        settings.add(
            "button_y_l", each.title, third,
            [&entry, each] { return entry["orderField"].text("") == each.key; },
            [&entry, each] {
                // Must be read before the fields are removed. A press on the lit key clears the
                // order altogether, and the list falls back to ordering by id.
                bool isTakenBack = entry["orderField"].text("") == each.key;
                for (const char* field : {"orderField", "orderFieldName"})
                    entry.remove(field);
                if (isTakenBack) return entry.remove("order");
                entry.set("orderField", each.key);
                entry.set("orderFieldName", each.title);
                // A direction chosen before is kept: going from grade to quantity while ascending
                // stays ascending.
                if (!entry.has("order")) entry.set("order", "DESC");
            });
    // The two directions begin a row of their own, however many sort keys stand above.
    settings.nextRow();
    for (auto [picture, words, order] :
         {std::array{"button_r_l", "昇順", "ASC"}, {"button_b_l", "降順", "DESC"}})
        settings.add(
            picture, words, third,
            [&entry, order = std::string(order)] { return entry["order"].text("") == order; },
            [&entry, order = std::string(order)] { entry.set("order", order); });
}

void addFilters(Settings& settings, bool isEquipList) {
    constexpr double narrow = 37;
    settings.addHeading("レア度で絞り込み");
    for (int grade = 5; grade >= 1; grade--)
        settings.addFilter("gradeView", grade, std::to_string(grade), narrow);
    settings.addHeading("属性で絞り込み");
    for (int attribute = 0; attribute <= 6; attribute++)
        settings.addFilter("attributeView", attribute, getWord("attribute", attribute), narrow);
    if (!isEquipList) return;
    settings.addHeading("装備の絞り込み");
    // Nine buttons of 37 need 333, so seven stand in the first row and two in the second.
    for (int type = 1; type <= 9; type++)
        settings.addFilter("equipTypeView", type, checkEquipTypeName(type, EquipWord::name), narrow);
    // Both groups of three begin a new row. At 74 each button is wider than 60 and gets the long
    // picture.
    for (int first : {101, 201}) {
        settings.nextRow();
        for (int type = first; type < first + 3; type++)
            settings.addFilter("equipTypeView", type, checkEquipTypeName(type, EquipWord::name), 2 * narrow);
    }
}

void addColumns(Settings& settings) {
    settings.addHeading("表示設定");
    // The same range and the same default of 4 as in ListSettings::columns, which clamps anything
    // else.
    for (int columns = 4; columns <= 7; columns++)
        settings.add(
            "button_y_l", std::to_string(columns) + "列", 65,
            [&entry = settings.entry, columns] { return entry["sortViewRow"].whole(4) == columns; },
            [&entry = settings.entry, columns] { entry.set("sortViewRow", columns); }, 13);
}

}  // namespace

void openSettingsPopup(const Ref<Group>& layer, bool isEquipList, const Value& entry,
                       std::function<void(const Value&, bool)> onDone) {
    constexpr double height = 360, top = 22 - height / 2;
    auto popup =
        makePopupWindow(Group::make(layer),
                        {.y = screenHeight / 2 - 20, .height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "表示の設定", 0, -height / 2);
    auto content = Group::make(popup, 0, top);
    // Held by a shared_ptr from the start, as the buttons need it.
    auto settings = std::make_shared<Settings>(entry.isObject() ? entry : Value::object(), content);
    addOrder(*settings, isEquipList);
    addFilters(*settings, isEquipList);
    addColumns(*settings);
    // Comes after all buttons are added, since add leaves them unlit by any rule until the first
    // press.
    settings->light();
    ScrollView::set({.group = content,
                     .maskGroup = Group::make(popup),
                     .controlRect = {0, top, 280, height - 34},
                     .scroll = ScrollView::Bar{6, white, 4, Color{71, 71, 71}}});
    auto ok =
        makeGeneralButton(popup, "image/ui/button/button_y.png", 0, height / 2 + 18, "OK", {.size = 14});
    // The popup closes before the list is told. The entry is handed over even if nothing was
    // pressed, and the flag lets the receiver tell.
    Push(ok, [=](PressEvent&) {
        popup->closeWindowFunc();
        onDone(settings->entry, settings->isChanged);
    });
}
