/*
 * Offers to mix the missing units of a material from the next lower kind and sends the order.
 * makeMixPopup works out all numbers once and hands them to show as a Mix; the button there calls
 * run, which asks the server. Success closes the popup and calls onDone, and a refusal does the
 * same if the popup's count of the lower kind proves wrong. The numbers in Mix are a snapshot and
 * do not follow later changes.
 */
#include "equip/material_mix.h"

#include "equip/growth.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// made and lower are item numbers, the other whole numbers are amounts. Handlers keep copies of
// it, but screen is a reference, so the screen must outlive them.
struct Mix {
    MainScreen& screen;
    int made, missing, madeOwned, needed;
    int lower, lowerOwned, lowerNeeded;
    std::string madeName, lowerName;
    std::function<void()> onDone;
};

// Full turns of 360 end where they began, so the repeat shows no jump; a negative turn runs the
// other way.
void addRing(const Ref<Group>& parent, const char* picture, double x, double y, double time, double turn) {
    auto ring = setImage(parent, std::string("image/loading/") + picture + ".png", x, y, 0.55);
    repeatMotion(ring, time, {.rotation = turn});
}

void addSide(const Ref<Group>& popup, int no, const std::string& caption, const std::string& amount,
             int owned, double x) {
    auto thumb = makeItemThum(popup, x, -70, no);
    thumb->fit(47);
    newText(popup, caption, x, -112, {.size = 12, .color = white, .outline = Outline::Kind::dark});
    fitWords(newText(popup, amount, x, -32, {.size = 11, .color = white}), 112);
    newText(popup, "所持数：" + std::to_string(owned), x, -18, {.size = 10, .color = tone::power});
}

void addRow(const Ref<Group>& popup, const std::string& label, const std::string& name, double number,
            double y, Color color) {
    leftText(popup, label, -125, y, 12, white, 60);
    leftText(popup, name, -58, y, 11, white, 100);
    rightText(popup, number_format(number), 105, y, 13, color);
    leftText(popup, "個", 108, y, 11, white);
}

std::string refusalOf(const Mix& mix, const Value& reply) {
    return refusalText(reply, {{"noitem", mix.lowerName + "を持っていません"},
                               {"itemqty", mix.lowerName + "の所持数が足りません"}});
}

// The popup stays unless it has told a wrong number.
void tellRefusal(const Mix& mix, const Ref<Popup>& popup, const Value& reply) {
    doubtPossessions();
    settleDoubts([=] {
        if (!alive(popup)) return;
        // If the popup said 9 and settling finds 4, the popup would go on offering a wrong sum, so
        // it closes and onDone lets the caller catch up. With the count unchanged it stays, and
        // just the notice tells the reason.
        if (ownedCount(mix.lower) != mix.lowerOwned) {
            popup->closeWindowFunc();
            mix.onDone();
        }
        makeNotice(refusalOf(mix, reply));
    });
}

// The reply's counts are stored through keep, apart from the drawing. The popup closes before
// onDone runs, and the notice comes last so that it stands over whatever onDone has drawn.
void run(const Mix& mix, const Ref<Popup>& popup) {
    mix.screen.ask("equipment.php", command("strengItemMix", {{"makeno", mix.made}, {"qty", mix.missing}}),
                   [=](const Value&) {
                       mix.screen.gm.sound->play("sound/ui/equip_mix.wav");
                       popup->closeWindowFunc();
                       mix.onDone();
                       makeNotice(mix.madeName + "を" + number_format(mix.missing) + "個合成しました");
                   },
                   {.keep = [](const Value& reply) { keepCounts(reply["item"]); },
                    .onRefusal = [=](const Value& reply) { tellRefusal(mix, popup, reply); },
                    .isDeed = true});
}

void show(const Mix& mix) {
    auto popup = makePopupWindow(Group::make(mix.screen.gm.front_ui),
                                 {.height = 300, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, mix.madeName + "合成", 0, -150, "long");
    addRing(popup, "1", -75, -70, 3000, 360);
    addRing(popup, "1", 75, -70, 3000, -360);
    addRing(popup, "2", 75, -70, 2200, 360);
    addSide(popup, mix.lower, "合成必要", mix.lowerName + "×" + number_format(mix.lowerNeeded),
            mix.lowerOwned, -75);
    addSide(popup, mix.made, "生成", mix.madeName + "×" + number_format(mix.missing), mix.madeOwned, 75);
    newText(popup, "▶", 0, -70, {.size = 40, .color = white, .outline = Color{60, 170, 60}});

    for (double y : {0.0, 50.0})
        scaleToWidth(setImage(popup, "image/ui/line/line.png", 0, y), 250);
    addRow(popup, getWord("evo") + "必要", mix.madeName, mix.needed, 14, white);
    addRow(popup, "不足", mix.madeName, mix.missing, 35, {255, 90, 90});
    fitWords(newText(popup, "不足分の " + mix.madeName + " を " + mix.lowerName + " から合成", 0, 68,
                     {.size = 13, .color = white}),
             0.9 * popup->getWidth());
    auto button = makeGeneralButton(popup, "image/ui/button/button_y.png", 0, 108, "合成する", {.size = 14});
    // With too few of the lower kind the button changes its look but can still be pressed; the
    // server's refusal then says what is lacking.
    if (mix.lowerOwned < mix.lowerNeeded)
        button->changeEffect();
    else
        flashing(button->img);
    Push(button, [=](PressEvent&) { run(mix, popup); });
}

}  // namespace

void makeMixPopup(MainScreen& screen, int material, int owned, int needed, std::function<void()> onDone) {
    // Kinds follow each other by item number, so the lower one is a single number below. Its
    // "value" is how many of it make one unit: 10 needed with 7 owned leaves 3 missing, and at a
    // value of 3 that asks for 9. The caller has to see that needed is above owned, since nothing
    // here guards against a missing amount of 0 or less.
    int lower = material - 1, missing = needed - owned;
    Value lowerItem = getITEMMASTER(lower);
    show({.screen = screen,
          .made = material,
          .missing = missing,
          .madeOwned = owned,
          .needed = needed,
          .lower = lower,
          .lowerOwned = ownedCount(lower),
          .lowerNeeded = lowerItem["value"].whole() * missing,
          .madeName = getITEMMASTER(material)["name"].text(""),
          .lowerName = lowerItem["name"].text(""),
          .onDone = std::move(onDone)});
}
