/*
 * Checks what a fight needs and then opens it. Each check tells the player itself why he cannot go
 * on, so a caller only has to stop: stamina answers at once by its result, the room for equipment
 * by way of the server, where a refusal leaves `goOn` uncalled.
 */
#include "windows/fight_gate.h"

#include "server/ask.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/sound_effects.h"
#include "shell/view.h"
#include "ui/menu.h"
#include "ui/notice.h"

bool hasStaminaFor(View& view, const Value& quest) {
    double cost = quest["stamina"].num(0);
    bool isEnough = cost <= 0 || game.STAMINA >= cost;
    if (!isEnough) tellOfStamina(view);
    return isEnough;
}

void tellOfStamina(View& view) {
    makeNoticeWindow(160, 310, 270, 50, {0, 0, 0, 200}, "スタミナが足りません");
    callIf(services.makeStaminaChargeView, view);
}

void checkEquipRoom(View& view, std::function<void()> goOn) {
    ask(view.visit, "equipment.php", command("checkEquipMax"),
        [goOn = std::move(goOn)](const Value&) { goOn(); }, {.onRefusal = [](const Value&) {
            makeNotice("装備所持数を超えています。\n売却か拡張を行って下さい。");
        }});
}

// The place in the list carries the meaning, so the order must match list(): five entries for a
// crusade, two for the other types.
PartyPost PartyPost::of(const Value& list) {
    return {list[0].text("campaign"), list[1], list[2], list[3], list[4]};
}

Value PartyPost::list() const {
    return type == "crusade" ? Value::list({type, reference, conditions, enemies, node})
                             : Value::list({type, reference});
}

void goToBattle(Value post, const std::string& transition) {
    GameMaster& gm = gameMaster();
    gm.bgm->stop(0);
    gm.bgm->free();
    gm.sound->play("sound/ui/battle.wav");
    removeMenu();
    gm.setView("mode_battle", std::move(post), transition);
}
