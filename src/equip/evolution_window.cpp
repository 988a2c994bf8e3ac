/*
 * Asks the server for the cost of the next star, shows it in a popup and carries out the
 * evolution. A press runs `evolve`, then the film of the new star, then the window with the
 * result; closing that one closes the popup, which has only been hidden until then. So the
 * caller's `onClose` comes at the very end. The `Evolving` record is copied into each callback and
 * carries the old piece through all these steps.
 */
#include "equip/evolution_window.h"

#include "equip/growth.h"
#include "equip/growth_result.h"
#include "equip/growth_show.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// The copies share one `isPressed` through its pointer, so the popup's close handler sees what
// `evolve` has set.
struct Evolving {
    MainScreen& screen;
    Equip piece;  // before
    Ref<Popup> popup;
    std::shared_ptr<bool> isPressed;
};

std::string shortage() { return "素材が足りないため" + getWord("evo") + "できません"; }

// With both views off, only values that grew and are above 0 are listed. Closing the result
// refreshes the top values and then closes the hidden popup, which brings the caller's `onClose`.
void showResult(const Evolving& evolving, const Value& reply) {
    makeStrengtheningResultWindow(evolving.screen.gm.front_ui, getWord("evo") + "結果",
                                  {.before = evolving.piece,
                                   .after = Equip::of(reply["equip"]),
                                   .zeroView = false,
                                   .equalView = false,
                                   .bgType = "evo"},
                                  [popup = evolving.popup] {
                                      setTopValue(true);
                                      popup->closeWindowFunc();
                                  });
}

// The mark is set as the request leaves, not when it succeeds, so after a refusal the caller also
// hears true and can show the state anew.
void evolve(const Evolving& evolving) {
    *evolving.isPressed = true;
    evolving.screen.ask("equipment.php", command("strengeq", {{"equipid", evolving.piece.id}}) + "&",
                        [evolving](const Value& reply) {
                            evolving.screen.gm.sound->play("sound/ui/equip_sublimation.wav");
                            // Hidden and not closed: closing now would call `onClose` while the
                            // film and the result are still to come.
                            evolving.popup->visible = false;
                            playNewStar(evolving.screen.gm.front_ui, evolving.piece,
                                        reply["star"].whole(evolving.piece.star),
                                        [=] { showResult(evolving, reply); });
                        },
                        {.keep =
                             [](const Value& reply) {
                                 // The material moves by the difference of the two counts, while
                                 // the piece is replaced by its whole new row.
                                 keepCount(reply["itemno"].whole(), reply["itembqty"], reply["itemaqty"]);
                                 keepPiece(reply["equip"]);
                             },
                         .onRefusal =
                             [popup = evolving.popup](const Value&) {
                                 // A refusal means that the tables here may differ from the
                                 // server's, so they are settled before the notice. If the popup
                                 // has gone by then, nothing more is shown.
                                 doubtPossessions();
                                 settleDoubts([popup] {
                                     if (!alive(popup)) return;
                                     popup->closeWindowFunc();
                                     makeNotice("すでに" + getWord("evo") + "済みです");
                                 });
                             },
                         .isDeed = true});
}

void addMaterial(const Ref<Group>& popup, const Value& state) {
    // Its light lies beside its middle: from both sides it falls on the material.
    for (int side : {-1, 1}) {
        auto smoke = setImage(popup, "image/ui/general/effect/smokeB.png", 50 * side, -25, 0.45);
        // The left image keeps its direction, as -1 gives a factor of 1; the right one is
        // mirrored.
        smoke->xScale *= -side;
        flashing(smoke);
    }
    auto thumb = makeItemThum(popup, 0, -27, state["itemno"], {.qty = state["useQty"].num(0)});
    thumb->xScale = thumb->yScale = 1.1;
    newText(popup, "所持数：" + state["nowQty"].text("0"), 0, 12, {.size = 12, .color = white});
    // With enough material the thumb stays as it is; below this line comes only the mark of
    // shortage.
    if (state["nowQty"].num(0) >= state["useQty"].num(0)) return;
    thumb->changeEffect();
    newText(popup, "不足", 0, -27,
            {.size = 15, .color = Color{255, 150, 180}, .outline = Outline::Kind::dark});
}

void open(MainScreen& screen, int equip, const Value& state, std::function<void(bool)> onClose) {
    // Stays false when the popup is closed by its cross without a press.
    auto isPressed = std::make_shared<bool>(false);
    std::string word = getWord("evo");
    auto popup = makePopupWindow(
        Group::make(screen.gm.front_ui),
        {.height = 220, .close = PopupStyle::Close::cross, .onClose = [=] { onClose(*isPressed); }});
    setWindowTitle(popup, "装備の" + word, 0, -110);
    addMaterial(popup, state);
    newLabel(popup, word + "素材", 0, -74, 18);
    bool isShort = state["nowQty"].num(0) < state["useQty"].num(0);
    newText(popup, isShort ? shortage() : word + "素材として使用します\nよろしいですか？", 0, 41,
            {.size = 13, .color = white})
        ->centreLines();
    auto button = makeGeneralButton(popup, "image/ui/button/button_b.png", 0, 80, word, {.size = 15});
    if (isShort) button->changeEffect();
    // The piece is read before the request, because the film and the result need its old values
    // after the table has taken the new row.
    Evolving evolving{screen, loadEquipsData(equip), popup, isPressed};
    // When material is short, a press gives only the notice; the popup stays and `isPressed`
    // remains false.
    Push(button, [=](PressEvent&) { isShort ? makeNotice(shortage()) : evolve(evolving); });
}

}  // namespace

void makeEvoWindow(MainScreen& screen, int equip, std::function<void(bool)> onClose) {
    std::string word = getWord("evo");
    // The state is asked for anew, whatever the caller has shown. `screen` is captured by
    // reference, as a plain copy capture would copy the object itself, so it must outlive the
    // request.
    screen.ask("equipment.php", command("strengeqCheck", {{"equipid", equip}}),
               [=, &screen](const Value& state) {
                   if (state["info"].text("") == "max") return makeNotice("最大" + word + "済みです");
                   open(screen, equip, state, onClose);
               },
               {.onRefusal = [word](const Value&) { makeNotice("これ以上" + word + "できません"); }});
}
