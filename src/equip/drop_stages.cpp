/*
 * Turns the drop list in an item's master row into stages, and stages into rows that can be
 * tapped. A tap goes through goToStage(), which asks the server first and changes the view only in
 * the reply's callback. The closures hold the screen by reference, so it must outlive the rows and
 * the requests.
 */
#include "equip/drop_stages.h"

#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"

std::vector<Stage> stagesThatDrop(const Value& item) {
    std::vector<Stage> stages;
    // The column holds the list as text; each place names a chapter and a stage number.
    Value places = Value::parse(item["drop"].text(""));
    for (const Value& place : places.items()) {
        Stage stage = loadCampaingMaster({{"chapter = ?", {place["chapter"]}}, {"no = ?", {place["stage"]}}});
        // A place without a stage number in the result gets no row.
        if (stage.no) stages.push_back(std::move(stage));
    }
    return stages;
}

Ref<Image> addPlaceRow(const Ref<Group>& row, const std::string& words, double width,
                       std::function<void()> onTap) {
    auto body = Group::make(row);
    auto plate = setImage(body, "image/ui/equip/mix/base_quest.png");
    scaleToWidth(plate, width);
    // Long words are fitted into the plate with 10 left free on either side.
    fitWords(newText(body, words, 0, 0, {.size = 10, .color = tone::ink}), width - 20);
    Push(body, [onTap = std::move(onTap)](PressEvent&) { onTap(); });
    return plate;
}

void addStageRow(MainScreen& screen, const Ref<Group>& row, const Stage& stage, double width) {
    bool isHard = stage.type == Stage::Kind::hard;
    std::string words = std::to_string(stage.chapter) + "章 " + stage.name + (isHard ? "(ハード)" : "");
    // The stage is copied, since the caller's reference may be gone by the time of the tap.
    auto plate = addPlaceRow(row, words, width, [&screen, stage] { goToStage(screen, stage); });
    if (isHard) plate->fill = {255, 120, 120};
}

void goToStage(MainScreen& screen, const Stage& stage) {
    // A refusal shows the server's message, with the given words as the fallback, and leaves the
    // view as it is.
    screen.ask("main_campaign.php", command("opencheck", {{"cid", stage.no}}),
               [&screen, stage](const Value&) {
                   screen.gm.setView("mode_map", Value::object({{"startChapterNo", stage.chapter},
                                                                {"startMapNo", stage.mapno},
                                                                {"startStageNo", stage.no}}));
               },
               {.onRefusal = [](const Value& reply) { makeNotice(messageOf(reply, "まだいけません")); }});
}
