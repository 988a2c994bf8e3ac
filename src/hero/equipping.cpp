/*
 * Sends a change of equipment to the server and brings the player's tables in line with the reply.
 * A Wish holds the whole request and is copied into each callback, as these run after the call has
 * returned. When the server agrees, keepHero stores the hero's row, refresh reloads the tables and
 * tellDone reports. When it refuses, tellRefusal explains, offers to take the piece from its
 * wearer, or has the tables checked.
 */
#include "hero/equipping.h"

#include "server/loaders.h"
#include "server/local_store.h"
#include "shell/game_state.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "windows/guide/weapon_lessons.h"

namespace {

struct Wish {
    MainScreen& screen;
    int hero;
    EquipSlot slot;
    int equip;
    EquippingHearers hearers;
    bool takesFromOthers = false;

    // takeOff is -1, so 0 counts as a removal too. The request then names no piece.
    bool isRemoval() const { return equip <= takeOff; }
};

std::string requestOf(const Wish& wish) {
    // Slots are counted from 1 in the request: the slot with value 0 goes out as 1, and its
    // columns in the hero's row begin with "equip1".
    Value::Members pairs = {{"char", wish.hero}, {"type", int(wish.slot) + 1}};
    if (!wish.isRemoval()) pairs.emplace_back("equip", wish.equip);
    if (wish.takesFromOthers) pairs.emplace_back("must", 1);
    return command(wish.isRemoval() ? "removeeq" : "equipeq", pairs);
}

// What he wears now, and what it makes of him.
void keepHero(const Wish& wish, const Value& reply) {
    std::string slot = "equip" + std::to_string(reply["equippos"].whole(int(wish.slot) + 1));
    // A removal, or a number of 0 or less, clears the id along with the number, so the row never
    // gets an id without a number.
    int no = wish.isRemoval() ? 0 : reply["equipno"].whole();
    Value row = Value::object({{slot + "id", no > 0 ? wish.equip : 0},
                               {slot + "no", std::max(no, 0)},
                               {slot + "view", reply["equipview"].text("")}});
    // A total that the reply lacks is left out of the row, not written as zero.
    for (const char* total : {"power", "maxhp"})
        if (reply["statustotal"].has(total)) row.set(total, reply["statustotal"][total]);
    saveHero(wish.hero, row);
    if (reply.has("equipdata")) saveEquip(reply["equipdata"]);
    game.AVATAR = reply["avatar"].text(game.AVATAR);
}

void tellDone(const Wish& wish) {
    makeNotice(wish.isRemoval() ? "装備を外しました" : "装備を変更しました");
    wish.hearers.onDone();
}

void refresh(const Wish& wish) {
    // The player may leave the screen during the reload; then neither the notice nor the hearer is
    // called.
    auto tell = [wish, visit = wish.screen.visit](bool) {
        if (!visit->ended()) tellDone(wish);
    };
    localDBreload("equips", [wish, tell](bool) {
        if (wish.takesFromOthers)
            localDBreload("heroes", tell);  // somebody else has lost the piece
        else
            tell(true);
    });
}

void send(const Wish& wish);

void tellRefusal(const Wish& wish, const Value& reply) {
    std::string reason = reply["info"].text("");
    // A refusal after the player has insisted ends here, so the question below can't come up twice
    // for one wish.
    if (wish.takesFromOthers) return makeNotice("装備に失敗しました");
    // The program ended before the lesson was over.
    if (reason == "myequip" && isLearningToEquip()) return wish.hearers.onDone();
    if (reason == "alreadyNG") return showAlert(reply["messe"].text(""));
    if (reason == "already")
        return showAlert("他の人が装備しています。\n\n外して装備しますか？", {"はい", "いいえ"},
                         [wish, visit = wish.screen.visit](int selected) {
                             if (selected != 0 || visit->ended()) return;
                             Wish insisting = wish;
                             insisting.takesFromOthers = true;
                             send(insisting);
                         });
    makeNotice(refusalText(reply, {{"dontequiptype", "装備出来ないタイプの装備です"},
                                   {"myequip", "すでに装備しています"},
                                   {"none", "なにも装備していません"},
                                   {"equip", "装備データがありません"}}));
    // What he has or wears is not what he saw: an answer may have been lost.
    bool isNews = reason == "equip" || reason == "none" ||
                  (reason == "myequip" && loadHerosData(wish.hero).at(wish.slot).id != wish.equip);
    // That he already wears the piece is no news as long as our own table agrees; the notice is
    // then enough. If the table shows another piece in the slot, the tables are in doubt.
    if (!isNews) return;
    doubtPossessions();
    settleDoubts([wish, visit = wish.screen.visit] {
        if (!visit->ended()) wish.hearers.onMistaken();
    });
}

void send(const Wish& wish) {
    wish.screen.ask("equipment.php", requestOf(wish), [wish](const Value&) { refresh(wish); },
                    {.keep = [wish](const Value& reply) { keepHero(wish, reply); },
                     .onRefusal = [wish](const Value& reply) { tellRefusal(wish, reply); },
                     .isDeed = true,
                     .onlySets = true});
}

}  // namespace

void saveSetEquip(MainScreen& screen, int hero, EquipSlot slot, int equip, EquippingHearers hearers) {
    send({screen, hero, slot, equip, std::move(hearers)});
}
