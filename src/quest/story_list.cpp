/*
 * Shows a player the stories of a place again. storiesOf picks the scenes whose stage is cleared
 * and whose text the device holds; openStoryList takes such a list and makes one row for each
 * story. Pressing a row runs tell, which takes the menu and music away, dims the map and plays the
 * scene. Menu, light and music come back only if the visit still lasts when the scene ends.
 */
#include "quest/story_list.h"

#include "server/loaders.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/menu.h"
#include "ui/panel_texts.h"
#include "ui/title.h"
#include "ui/window.h"
#include "windows/story/story_player.h"

namespace {

constexpr double width = 280, height = 300, rowWidth = 258;

// Nothing for a scene of the map.
std::string wordFor(const std::string& timing) {
    if (timing == "wave1Begin") return "バトルスタート時";
    if (timing == "battleEnd") return "バトル勝利時";
    // Wave 1 is the start of the battle and is answered above, so the loop begins at 2:
    // "wave3Begin" gives "WAVE 3 開始時".
    for (const char* wave : {"2", "3", "4", "5"})
        if (timing == "wave" + std::string(wave) + "Begin") return "WAVE " + std::string(wave) + " 開始時";
    return "";
}

void tell(MainScreen& screen, const ToldStory& story) {
    // Fetched before anything on the screen changes, so that an absent scene leaves menu, music
    // and map as they were.
    Value scene = checkExistADV({.no = story.scene}, true);
    if (scene.isAbsent()) return;
    screen.gm.bgm->free();
    removeMenu();
    tweenTo(screen.gameGroup, {.time = 700, .alpha = 0.1});
    readCheckADV(scene, [&screen, stage = story.stage, visit = screen.visit] {
        // Must come first: `screen` is held only by reference and may not be touched once the
        // visit has ended.
        if (visit->ended()) return;
        makeMenu(screen);
        tweenTo(screen.gameGroup, {.time = 700, .alpha = 1});
        playMapMusic(loadCampaingMaster(stage).chapter);
    });
}

void addRow(const Ref<Group>& row, const ToldStory& story) {
    Stage stage = loadCampaingMaster(story.stage);
    auto bar = setImage(row, "image/ui/quest/base_list.png");
    scaleToWidth(bar, rowWidth);
    bar->filter = Filter::monotone(0.82, 0.92, 1.08);
    // -258 / 2 + 12 = -117, so a name 180 wide ends at 63, left of the tag at 95.
    double left = -rowWidth / 2 + 12;
    std::string moment = wordFor(story.timing);
    // A row with a moment has two lines, the name at -9 and the moment at 11; otherwise the name
    // stands alone in the middle.
    auto name = newText(row, stage.name, 0, moment.empty() ? 0 : -9, {.size = 14, .color = tone::ink});
    fitWords(name, 180);
    placeLeft(name, left);
    if (!moment.empty()) {
        auto star = setImage(row, "image/ui/result/star.png", left + 7, 11, 0.2);
        star->filter = Filter::monotone(0.3, 0.6, 1.3);
        placeLeft(newText(row, moment, 0, 11, {.size = 11, .color = tone::ink}), left + 18);
    }
    addKindTag(row,
               stage.type == Stage::Kind::hard  ? StageRow::Kind::hard
               : stage.type == Stage::Kind::sub ? StageRow::Kind::sub
                                                : StageRow::Kind::plain,
               95, 11);
}

}  // namespace

std::vector<ToldStory> storiesOf(int node, const std::vector<StageRow>& stages) {
    std::vector<ToldStory> told;
    for (const Value& row :
         getDBdataSQLite("advMasters", {.conditions = {{"mapno = ?", {node}}}, .order = "no ASC"})) {
        int stage = row["campno"].whole();
        // Any star but 0 counts as cleared, -1 included. A stage that is missing from `stages`
        // counts as not cleared, so its stories stay out.
        bool isCleared = std::ranges::any_of(
            stages, [=](const StageRow& each) { return each.no == stage && each.star != 0; });
        if (!isCleared) continue;
        // One row can list several scenes, and each becomes a story of its own with the row's
        // stage and timing.
        for (const Value& scene : Value::parse(row["data"].text("")).sequence())
            if (!localRow("advTextMasters", {{"no = ?", {scene.whole()}}}).isAbsent())
                told.push_back({scene.whole(), stage, row["timing"].text("")});
    }
    return told;
}

void openStoryList(MainScreen& screen, const Ref<Group>& layer, std::vector<ToldStory> stories) {
    auto holder = Group::make(layer);
    auto cover = addVeil(holder, 150);
    auto window = Group::make(holder, 160, 222);
    // The veil and the close button hold copies of this function. The shared flag makes them act
    // as one, so a second tap during the 250 ms slide starts nothing.
    auto close = [=, isClosing = std::make_shared<bool>(false)] {
        if (std::exchange(*isClosing, true)) return;
        tweenTo(window, {.time = 250, .x = 160 + screenWidth, .onEnd = [holder] { holder->remove(); }});
    };
    cover->onTap = [close](TouchEvent&) {
        close();
        return true;
    };
    touchOff(makeGeneralWindow(window, 0, 0, {.width = width, .height = height}));
    setWindowTitle(window, "ストーリー", 0, -height / 2);
    if (stories.empty())
        newText(window, "ふりかえれるストーリーは\nありません", 0, 0, {.size = 14, .color = white});
    auto list =
        RowList::make(window, {.area = {0, 24 - height / 2, rowWidth + 6, height - 40}, .rowHeight = 54});
    fillList(list, std::move(stories), [&screen](const Ref<Group>& row, const ToldStory& story) {
        addRow(row, story);
        // The handler keeps its own copy of the story, since the reference is only good while the
        // row is being filled.
        Push(row, [&screen, story](PressEvent&) { tell(screen, story); });
    });
    setCloseButton(window, width / 2 - 4, 4 - height / 2, close);
    tweenFrom(window, {.time = 500, .ease = Ease::outCubic, .x = 160 + screenWidth});
}
