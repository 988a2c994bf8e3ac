/*
 * Shows how far a piece has evolved and leads to the next star. `addBand` asks the server,
 * `showState` keeps the answer in `needs_`, and the panel, `canMix` and `go` all work from that
 * copy. When material is short and a lower one exists, the way leads to mixing, else to the
 * evolution window. Both ways end in a new build of the page, which asks again.
 */
#include "equip/evolution.h"

#include "equip/drop_stages.h"
#include "equip/evolution_window.h"
#include "equip/material_mix.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/words.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/waiting_plate.h"

namespace {

// Types below this number get the row of stars on the band; the panel draws the stars without
// asking for the type.
constexpr int firstAccessory = 300;

// As many places as the grade has; those that were evolved are red.
void addStars(const Ref<Group>& parent, int grade, int star, double left, double y) {
    for (int i = 0; i < grade; i++) {
        auto image = setImage(
            parent, i < star ? "image/ui/general/thum_redstar.png" : "image/ui/general/thum_star.png",
            left + 13 * i, y);
        // Scaled by the height of the image to 13, the same as the step between two stars.
        image->xScale = image->yScale = 13 / image->height();
        if (i >= star) changeEffect(image);
    }
}

void addNeedGauge(const Ref<Group>& parent, double x, double y, double owned, double needed, double width,
                  double height) {
    makeGage(parent, x, y, owned, needed, {.width = width, .height = height, .style = "2", .fullText = ""});
}

}  // namespace

void Evolution::addBand() {
    auto band = Group::make(page_.bands, 160, 254);
    setImage(band, "image/ui/equip/base1.png", 0, 0, 0.5);
    setImage(band, "image/ui/equip/icon_sublimation.png", -137, -9, 0.45);
    leftText(band, getWord("evo"), -125, -9, 12);
    auto waiting = newLoadingImg(band, 0, 0);
    // The answer may come after the page was built anew, when this band has gone; then `needs_`
    // must not be overwritten by it.
    auto show = [=, this](const Value& state) {
        waiting->remove();
        if (alive(band)) showState(band, state);
    };
    // A refusal goes the same way with an empty value, which `showState` reads as "cannot evolve
    // any further".
    page_.screen.ask("equipment.php", command("strengeqCheck", {{"equipid", page_.piece.id}}), show,
                     {.onRefusal = [show](const Value&) { show({}); }});
}

void Evolution::showState(const Ref<Group>& band, const Value& state) {
    needs_ = {.star = state["star"].whole(page_.piece.star),
              .material = state["itemno"].whole(),
              .owned = state["nowQty"].whole(),
              .needed = state["useQty"].whole()};
    int grade = page_.item["grade"].whole();
    if (page_.item["type"].whole() < firstAccessory) addStars(band, grade, needs_.star, -88, -9);

    // Three cases: no state means that evolution is impossible, "max" that it is complete, and
    // anything else shows the gauge. Only the first gets no button.
    bool isPossible = !state.isAbsent(), isMax = isPossible && state["info"].text("") == "max";
    std::string word = getWord("evo"), message;
    if (isMax) message = "最大" + word + "済みです";
    if (!isPossible) message = "これ以上" + word + "できません";
    if (message.empty())
        addNeedGauge(band, -36, 8, needs_.owned, needs_.needed, 220, 14);
    else
        leftText(band, message, -137, 8, 12.5, tone::faint);
    if (!isPossible) return;
    auto button = makeGeneralButton(band, "image/ui/button/button_b.png", 115, 0, word, {.size = 15});
    // Returns before `Push`, so the button of a complete piece is drawn but opens nothing.
    if (isMax) return button->changeEffect();
    Push(button, [this](PressEvent&) { open(); });
}

void Evolution::open() {
    auto body = page_.openPanel(getWord("evo"), true);
    Value material = getITEMMASTER(needs_.material);
    leftText(body, getWord("evo"), -138, -66, 13, white);
    addStars(body, page_.item["grade"].whole(), needs_.star, -98, -66);
    addNeedGauge(body, 0, -47, needs_.owned, needs_.needed, 0.85 * screenWidth, 15);
    addPlaces(body, material);
    addMaterial(body, material);
}

void Evolution::addPlaces(const Ref<Group>& body, const Value& material) {
    constexpr double most = 102, rowHeight = 26;
    newText(body, "入手場所", -62, -30, {.size = 11, .color = tone::heading});
    auto stages = stagesThatDrop(material);
    // One stage would give 36 and is raised to 52, room for two rows; three give 88; five would
    // give 140 and are cut to 102, so the list has to scroll.
    double height = std::clamp(rowHeight * double(stages.size()) + 10, 2 * rowHeight, most);
    Rectangle::make(body, -140, -20, 156, height, tone::sunk, 4);
    if (stages.empty()) {
        newText(body, "入手出来るクエストはありません", -62, height / 2 - 20, {.size = 10, .color = white});
        return;
    }
    auto list = RowList::make(
        body, {.area = {-62, -20, 156, height}, .rowHeight = rowHeight, .bar = ScrollView::Bar{3, white, 2}});
    fillList(list, std::move(stages), [this](const Ref<Group>& row, const Stage& stage) {
        addStageRow(page_.screen, row, stage, 146);
    });
}

void Evolution::addMaterial(const Ref<Group>& body, const Value& material) {
    constexpr double x = 82;
    newText(body, "必要素材", x, -30, {.size = 11, .color = tone::heading});
    auto thumb = makeItemThum(body, x, 2, needs_.material);
    thumb->fit(45);
    fitWords(newText(body, material["name"].text(""), x, 32, {.size = 10, .color = white}), 100);
    newText(body, "所持数:" + std::to_string(needs_.owned), x, 44, {.size = 10, .color = tone::power});
    auto button =
        canMix()
            ? makeGeneralButton(body, "image/ui/button/button_y.png", x, 70, "素材合成", {.size = 11})
            : makeGeneralButton(body, "image/ui/button/button_b.png", x, 70, getWord("evo"), {.size = 15});
    // The button still answers when material is short: `go` then opens the evolution window, which
    // names the shortage.
    if (!canMix() && needs_.isShort()) button->changeEffect();
    Push(button, [this](PressEvent&) { go(); });
    Push(thumb, [this](PressEvent&) { go(); });
}

// The lower material of the same series can be made into what is missing.
bool Evolution::canMix() const {
    // The last four digits count the steps within a series: 24010003 looks for 24010002, while
    // 24010001 has nothing below it.
    bool isLowest = needs_.material % 10000 == 1;
    return needs_.isShort() && !isLowest && getITEMMASTER(needs_.material - 1).has("no");
}

void Evolution::go() {
    if (canMix()) {
        // The page of this moment is held along, so a popup that ends after the page was replaced
        // or closed builds nothing. Mixing changes only materials, therefore `hasGrown` stays as
        // it is.
        makeMixPopup(page_.screen, needs_.material, needs_.owned, needs_.needed, [this, page = page_.page] {
            if (alive(page)) page_.build();
        });
        return;
    }
    makeEvoWindow(page_.screen, page_.piece.id, [this, page = page_.page](bool remake) {
        // False means that the player left without pressing the button, so the page is still
        // right.
        if (!remake) return;
        page_.hasGrown = true;
        if (alive(page)) page_.build();
    });
}
