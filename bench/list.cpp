// A list of a thousand rows with thumbnails, while a finger pulls it.
#include "app/start_game.h"
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/network.h"
#include "ui/label.h"
#include "ui/row_list.h"

void longList() {
    Engine engine(withAssets());
    answerRequestsBy([](const WebRequest&) { return WebReply{.isError = true}; });
    RunningGame game(engine, {});  // lists are heard
    for (int i = 0; i < 600; i++)
        engine.wholeFrame();  // the start goes on beneath, and opens its own large pictures
    auto list = RowList::make(stage(), {.area = {160, 60, 300, 380}, .rowHeight = 50});
    list->fill(1000, [](const Ref<Group>& row, std::size_t index) {
        Rectangle::make(row, -145, -23, 290, 46, {250, 236, 200}, 6);
        auto picture = Image::make(row, "image/document/battle_bg/forest.png", -115);
        picture->setWidth(40);
        picture->setHeight(40);
        newLabel(row, "冒険者 " + std::to_string(index), 0, -8, 14);
        newText(row, "あと" + std::to_string(index) + "日で昇華できます", 10, 12, {.size = 10});
    });
    int frame = 0;
    printFrames("list-frame", engine, [&] {
        switch (frame++ % 30) {
            case 0:
                return engine.press(160, 400);
            case 20:
                return engine.release();
            default:
                return engine.moveTo(160, 400 - 15 * (frame % 30));
        }
    });
}
