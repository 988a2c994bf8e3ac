/*
 * Shows the heroes of other players who may come along, with going alone as the first row. A tap
 * on a friend asks the server for that hero's equipment and strength and hands on the enriched
 * record; a hold passes on the record as it came. A timer keeps switching what the living rows
 * show.
 */
#include "hero/helper_page.h"

#include "engine/clock.h"
#include "server/master_rows.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/text_helpers.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/friend_row.h"

namespace {

// What he wears and can do, from his owner's things. Somebody of whom nothing is known comes with empty
// hands.
void loadHelper(MainScreen& screen, Value helper, const std::function<void(const Value&)>& onChosen) {
    // The hero is the part of the avatar before the first dash: "12-3" gives "12".
    std::string hero = split(helper["avatar"].text(""), "-").front();
    helper.set("chara", hero);
    screen.ask("heropage.php",
               "proc@otherHero&mid@" + std::to_string(game.AID) + "&data@" + helper["mid"].text("") + "-" +
                   hero + "*",
               [=](const Value& reply) {
                   // The reply is keyed by the same pair of owner and hero that the request named.
                   const Value& sheet = reply[helper["mid"].text("") + "-" + hero];
                   Value ready = helper;
                   ready.set("equipData",
                             Value::object({{"type", getITEMMASTER(sheet["equip1no"].whole())["type"]},
                                            {"weapon", sheet["equip1no"]},
                                            {"armor", sheet["equip2no"]},
                                            {"helmet", sheet["equip3no"]}}));
                   ready.set("maxhp", sheet["maxhp"].num(0));
                   ready.set("power", sheet["power"].num(0));
                   onChosen(ready);
               });
}

void addGoingAlone(const Ref<Group>& row) {
    setImage(row, "image/ui/setparty/alone.png", 0, 0, 0.5);
    newLabel(row, getWord("friend") + "なしで出撃", 4, -2, 17);
}

}  // namespace

void showHelperPage(MainScreen& screen, const Ref<Group>& page, HelperPage choice) {
    constexpr double turnsAfter = 2500;
    // The highest follow comes first. The sort is stable, so friends with equal values keep the
    // order they came in.
    std::ranges::stable_sort(choice.friends, std::greater(),
                             [](const Value& each) { return each["follow"].num(0); });
    setWindowTitle(page, getWord("friend") + "選択", 160, 62, "long");
    auto list = RowList::make(page, {.area = {160, 84, 300, 300}, .rowHeight = 74});
    // Shared by the row builder and the timer, which both go on working after this function has
    // returned.
    auto rows = std::make_shared<std::map<std::size_t, Ref<FriendRow>>>();
    list->fill(1 + choice.friends.size(), [&screen, rows, choice](const Ref<Group>& row, std::size_t i) {
        row->xScale = row->yScale = 0.96;
        if (i == 0) {
            addGoingAlone(row);
            return Push(row, [choice](PressEvent&) { choice.onChosen(Value()); });
        }
        // Row 0 is taken by going alone, so friend 0 stands in row 1.
        Value helper = choice.friends[i - 1];
        (*rows)[i] = makeFriendListItem(row, 0, 0, helper);
        Push(
            row, [&screen, helper, choice](PressEvent&) { loadHelper(screen, helper, choice.onChosen); },
            [helper, choice](PressEvent&) { choice.onLook(helper); });
    });
    // A row may be gone while its entry is still in the map, hence the test. Building the same row
    // again replaces the entry.
    every(turnsAfter, list, [rows] {
        for (const auto& [place, row] : *rows)
            if (alive(row)) row->changeWeaponStatus();
    });
}
