/*
 * Each list's settings are one entry, under the list's name, in a single stored object. The sort
 * key in that entry decides how things are ordered, which label stands under a picture and how
 * high a row is, so these must change together. The column count gives the cell width, from which
 * picture size and list area follow. Changes come back from the settings popup, are stored, and
 * take effect with the next apply and makeList.
 */
#include "windows/things/list_settings.h"

#include "engine/tween.h"
#include "server/master_rows.h"
#include "shell/small_files.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "windows/things/settings_popup.h"

namespace {

constexpr const char* fileName = "sortSetting";
constexpr int lastEquipType = 999;

// Stored data that is no object counts as no settings, so callers can read and set members at
// once.
Value readAll() {
    Value all = Value::parse(dataLoadSys(fileName));
    return all.isObject() ? all : Value::object();
}

// Only an explicit "no" hides.
bool isAllowed(const Value& filter, int code) {
    const Value& choice = filter[std::to_string(code)];
    return !choice.isBool() || choice.isGiven();
}

double valueOf(const Owned& thing, const std::string& key) {
    if (key == "id") return thing.id;
    if (key == "qty") return thing.qty;
    if (key == "grade") return getITEMMASTER(thing.no)["grade"].num(0);
    return thing.piece.stat(key);
}

}  // namespace

ListSettings::ListSettings(std::string name, double width)
    : name_(std::move(name)), width_(width), entry_(readAll()[name_]) {
    // A list without a sort key starts with the highest id first. These defaults stay in memory
    // until edit stores the entry.
    if (!entry_.isObject()) entry_ = Value::object();
    if (entry_.has("orderField")) return;
    entry_.set("orderField", "id");
    entry_.set("order", "DESC");
}

bool ListSettings::isShown(const Value& item) const {
    // An item row without a type is hidden whatever the filters say. Types above 999 pass the
    // equipment filter, which has no say over them.
    int type = item["type"].whole();
    return item.has("type") && isAllowed(entry_["gradeView"], item["grade"].whole()) &&
           isAllowed(entry_["attributeView"], item["attribute"].whole()) &&
           (!isEquipList() || type > lastEquipType || isAllowed(entry_["equipTypeView"], type));
}

void ListSettings::apply(std::vector<Owned>& things) const {
    std::string key = this->key();
    // Ordering by wearer also filters: pieces that no hero wears drop out.
    std::erase_if(things, [&](const Owned& thing) {
        return !isShown(getITEMMASTER(thing.no)) || (key == "heroNo" && !thing.piece.heroNo);
    });
    bool isAscending = entry_["order"].text("") == "ASC";
    // Descending order negates the value: grades 3 and 5 become -3 and -5, so 5 comes first. Equal
    // values go by rising item number in both directions. The thing is moved only inside
    // emplace_back, after valueOf has read it.
    std::vector<std::pair<double, Owned>> ordered;
    for (Owned& thing : things)
        ordered.emplace_back(valueOf(thing, key) * (isAscending ? 1 : -1), std::move(thing));
    std::ranges::stable_sort(ordered, {},
                             [](const auto& each) { return std::pair(each.first, each.second.no); });
    for (std::size_t i = 0; i < things.size(); i++)
        things[i] = std::move(ordered[i].second);
}

std::string ListSettings::label(const Owned& thing) const {
    std::string key = this->key();
    if (key == "id") return "";
    if (key == "heroNo") return getHEROMASTER(thing.piece.heroNo)["name"].text("");
    // The stored color counts from one, the label from zero: 3 is shown as 2.
    double value = valueOf(thing, key) - (key == "color" ? 1 : 0);
    return entry_["orderFieldName"].text("") + " " + numberText(value);
}

int ListSettings::columns() const { return std::clamp(entry_["sortViewRow"].whole(4), 4, 7); }

namespace {

// Few pictures stand wider apart than many.
struct Spacing {
    double margin, bar, gap;
};
Spacing spacing(int columns) { return columns == 4 ? Spacing{2, 15, 10} : Spacing{5, 12, 4}; }

}  // namespace

double ListSettings::cellWidth() const {
    // With a width of 300, four columns give (300 - 4 - 15) / 4 = 70.25 per cell and a picture of
    // 60.25.
    auto [margin, bar, gap] = spacing(columns());
    return (width_ - 2 * margin - bar) / columns();
}

double ListSettings::thumbWidth() const { return cellWidth() - spacing(columns()).gap; }

RowList::Layout ListSettings::layout(double top, double height) const {
    constexpr double widening = 20;
    // Margin and bar add up to 17 in both spacings, so barLeft lies 3 right of the cells and the
    // bar's first value is 20 - 3 = 17 for any column count.
    double left = (screenWidth - width_) / 2, barLeft = screenWidth - left - 14;
    double width = cellWidth() * columns(), right = left + spacing(columns()).margin + width;
    return {.area = {right - width / 2, top, width, height},
            .rowHeight = cellWidth() + (key() == "id" ? 9 : 17),
            .columns = columns(),
            .bar = ScrollView::Bar{right + widening - barLeft, white, 6, Color{71, 71, 71}, widening}};
}

namespace {

void slideIn(const Ref<Group>& cell, std::size_t index, int columns) {
    // With four columns, cell 6 is in row 1: it starts 50 to the left and waits 35 + 70 - 35 = 70,
    // as 6 % 5 is 1.
    int row = int(index) / columns;
    if (int(index) > columns * columns) return;
    tweenFrom(cell, {.time = 150,
                     .delay = std::min(350.0, 35.0 * row + 35.0 * double(index % 5)),
                     .ease = Ease::outQuart,
                     .x = cell->x + (row % 2 ? -50 : 50),
                     .alpha = 0});
}

}  // namespace

Ref<RowList> ListSettings::makeList(const Ref<Group>& parent, double top, double height, std::size_t count,
                                    RowList::MakeRow makeCell, bool isNew) const {
    if (!count)
        newText(parent, "持っていません", screenWidth / 2, top + height / 2, {.size = 18, .color = white});
    auto list = RowList::make(parent, layout(top, height));
    // The callback is copied into the list, so the flag is shared: once fill has returned, cells
    // made later appear without sliding.
    auto isEntering = std::make_shared<bool>(isNew);
    list->fill(count, [=, columns = columns()](const Ref<Group>& cell, std::size_t index) {
        // The slide moves this inner group and leaves the cell where the list put it.
        auto body = Group::make(cell);
        if (*isEntering) slideIn(body, index, columns);
        makeCell(body, index);
    });
    *isEntering = false;
    return list;
}

void ListSettings::edit(const Ref<Group>& layer, std::function<void()> onChange) {
    openSettingsPopup(layer, isEquipList(), entry_, [this, onChange](const Value& entry, bool isChanged) {
        entry_ = entry;
        // Read again, so that what other lists have stored since is not overwritten. The callback
        // uses this object, which must outlive the popup.
        Value all = readAll();
        all.set(name_, entry_);
        dataSaveSys(fileName, all.dump());
        if (isChanged) onChange();
    });
}

Ref<ItemThumb> addListedThumb(const Ref<Group>& cell, const Owned& thing, const ListSettings& settings) {
    double width = settings.thumbWidth();
    auto thumb = addOwnedThumb(cell, thing, width, getITEMMASTER(thing.no)["name"].text(""));
    if (std::string label = settings.label(thing); !label.empty())
        fitWords(
            newText(cell, label, 0, 0.77 * width,
                    {.size = 0.165 * width, .color = Color{150, 235, 90}, .outline = Outline::Kind::dark}),
            width + 2);
    return thumb;
}
