/*
 * Fills a small window with the player's heroes, five to a row, and hands the number of the chosen
 * one to `onPick`. Number 0 stands for a blank entry that empties the place. The cells only show
 * who is chosen or down; the rule that such heroes can't be taken is kept by the tap handler,
 * which answers with a notice and leaves the window open.
 */
#include "windows/hero_picker.h"

#include "chara/voice.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/row_list.h"
#include "ui/title.h"

namespace {

constexpr double faceSize = 46;

void addCell(const Ref<Group>& cell, const Hero& hero, const HeroPicker& picker) {
    if (!hero.no) {
        scaleToWidth(setImage(cell, "image/ui/general/thum_remove.png", 0, -5), faceSize);
        return;
    }
    auto face = makeHeroThum(cell, 0, -5, hero.face(), HeroThumbStyle::none());
    scaleToWidth(face, faceSize);
    if (hero.power)
        fitWords(newText(cell, getWord("power") + ":" + std::to_string(hero.power), 0, 24,
                         {.size = 8, .color = white}),
                 52);
    // The position in the party gives the number on the face: a hero found at index 2 gets
    // "3.png".
    auto place = std::ranges::find(picker.party, hero.no);
    if (place != picker.party.end()) {
        face->changeEffect();
        newText(cell, "選択中", 0, -5, {.size = 11, .color = white, .outline = Outline::Kind::dark});
        if (!picker.isTogether)
            setImage(cell,
                     "image/ui/setparty/string/" + std::to_string(place - picker.party.begin() + 1) + ".png",
                     -18, -23, 0.45);
    }
    if (auto condition = picker.conditions.find(hero.no); condition != picker.conditions.end()) {
        if (condition->second.isDown()) face->changeEffect();
        addCondition(cell, 0, condition->second.isDown() ? 8 : 6, 40, condition->second, false);
    }
}

}  // namespace

void openHeroPicker(MainScreen& screen, HeroPicker picker) {
    constexpr double height = 320, top = -height / 2;
    auto holder = Group::make(screen.gm.front_ui);
    auto popup = makePopupWindow(holder, {.height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "キャラ変更", 0, top);
    std::vector<Hero> heroes = loadHerosData();
    // The blank hero goes in front, so emptying the place is the first cell.
    if (!picker.isTogether) heroes.insert(heroes.begin(), Hero());
    auto list =
        RowList::make(popup, {.area = {0, top + 22, 276, height - 34}, .rowHeight = 66, .columns = 5});
    // Both refusals return before anything is changed. After them the window is told to close
    // first and `onPick` comes last.
    auto take = [picker, popup](const Hero& hero) {
        auto condition = picker.conditions.find(hero.no);
        if (condition != picker.conditions.end() && condition->second.isDown())
            return makeNotice("この仲間は連れていけません");
        // Without the test for 0, the blank entry would be refused whenever the party itself holds
        // a 0.
        if (hero.no && std::ranges::count(picker.party, hero.no)) return makeNotice("同じキャラは使えません");
        if (hero.no) sayYes(hero.no);
        setTouchOffRect();
        popup->closeWindowFunc();
        picker.onPick(hero.no);
    };
    fillList(list, std::move(heroes), [=](const Ref<Group>& cell, const Hero& hero) {
        addCell(cell, hero, picker);
        PressAction look = [=](PressEvent&) {
            callIf(picker.onLook, Value::object({{"no", hero.no}, {"power", hero.power}}));
        };
        // The blank entry gets an empty second action, since there is nobody to look at.
        Push(
            cell, [=](PressEvent&) { take(hero); }, hero.no ? look : PressAction());
    });
    setTouchOffRect();
}
