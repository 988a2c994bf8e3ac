/*
 * Fetches one hero's values from the server and builds his page from them, together with his local
 * record and his master row. open() asks; a good answer goes to build(), and a failure to stay(),
 * which builds again from the sheet kept from before. Trying on a piece redraws the figure and the
 * numbers only, while wearing one reads the numbers anew. Closing the change list, selling a piece
 * or growing one goes through open() again. hero_, sheet_ and master_ are what all of these draw
 * from.
 */
#include "hero/hero_page.h"

#include "chara/character_data.h"
#include "chara/voice.h"
#include "engine/device.h"
#include "engine/log.h"
#include "hero/equipping.h"
#include "hero/hero_intro.h"
#include "hero/worn_panel.h"
#include "server/loaders.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "windows/guide/guidance.h"
#include "windows/guide/weapon_lessons.h"
#include "windows/posing_figure.h"

namespace {

// Names and values alternate around "@", and pairs are joined by "&": for hero 10001 the text ends
// in "&cno@10001".
std::string sheetRequest(int no) {
    return "proc@param&mid@" + std::to_string(game.AID) + "&cno@" + std::to_string(no);
}

}  // namespace

// The callbacks hold `this`, so the page must stay where it was constructed. Closing the list
// opens the page anew, which also drops a piece that was only tried on and brings back the slots
// that openEquipChange() hid.
HeroPage::HeroPage(MainScreen& screen, std::function<void()> onShown, std::function<void()> onBack)
    : screen_(screen),
      onShown_(std::move(onShown)),
      onBack_(std::move(onBack)),
      change_(screen, {.onChoice = [this](const Equip* candidate) { tryOn(candidate); },
                       .onClose = [this] { open(hero_.no); },
                       .onWorn = [this] { readAnew(); }}) {}

void HeroPage::open(int no) {
    // Nothing on the screen changes until an answer is there. If the first request fails, onShown_
    // has not run and the list of heroes still stands.
    screen_.ask("heropage.php", sheetRequest(no),
                [this](const Value& reply) {
                    // An answer without a "sum" object counts as a failure, even when the server
                    // did not refuse.
                    if (reply["sum"].isObject()) return build(reply["sum"]);
                    makeNotice("通信エラー\n通信環境の良い所で再度お試し下さい");
                    stay();
                },
                {.onRefusal =
                     [this](const Value& reply) {
                         makeNotice(refusalText(reply));
                         stay();
                     },
                 .onGiveUp = [this] { stay(); }});
}

// No new values came: a page that stood already shows those from before.
void HeroPage::stay() {
    // The copy matters: build() takes a reference and assigns to sheet_, which would otherwise be
    // its own argument. Only the sheet is old then; build() still reads the hero's record afresh.
    if (alive(page_)) build(Value(sheet_));
}

void HeroPage::close() {
    del(page_);
    // The ground hangs in the screen's background group and not in page_, so it has to be removed
    // by itself.
    del(ground_);
}

void HeroPage::build(const Value& sheet) {
    close();
    // This runs at each rebuild and not only at the first, so the callback must bear being called
    // again.
    onShown_();
    sheet_ = sheet;
    // The number comes from the sheet, not from what open() was asked for. The master row is
    // looked up by hero_.no, so it has to follow.
    hero_ = loadHerosData(sheet["no"].whole());
    master_ = getHEROMASTER(hero_.no);

    ground_ = setImage(screen_.bgGroup, "image/ui/bg/chara.png", screenWidth / 2, screenHeight / 2, 0.5);
    screen_.bgGroup->insertAt(1, ground_);  // beneath the footer's plate
    touchOff(ground_);
    page_ = Group::make(screen_.windows());
    // The figure has a group of its own, so that drawCharaModel() can clear him and leave the
    // buttons and the plate alone.
    figure_ = Group::make(page_);
    drawCharaModel(hero_);
    addButtons();
    status_.build(page_, hero_, sheet_, master_);
    addWorn();
    setTouchOffRect();
}

// A moment after the page, which need not wait for him.
void HeroPage::drawCharaModel(const Hero& dressed) {
    figure_->clear();
    // Each drawing gets a new group, and the delayed call holds that one. When pieces are tried on
    // quickly, a late figure can't land in the group of a newer one. `dressed` is copied, since
    // tryOn() passes a local.
    auto place = Group::make(figure_);
    after(2, place, [place, dressed] {
        makePosingFigure(place, dressed.no, dressedAs(dressed),
                         {.x = screenWidth / 2 - 80,
                          .y = setting().HEADER_HEIGHT + 142,
                          .scale = 1.2,
                          .width = 120,
                          .height = 120});
    });
}

void HeroPage::addButtons() {
    auto info = setImage(page_, "image/ui/hero/ico_info.png", 18, 54, 0.5);
    Push(info, [this](PressEvent&) { showIntroduction(screen_.gm.front_ui, master_); });
    // No button when the hero's voice entry yields no clip.
    if (!anyVoiceClip(sheet_["voice"].text("")).empty()) {
        auto voice = makeGeneralButton(page_, "image/ui/button/button_b_s.png", 135, 54, "♪",
                                       {.size = 14, .scaleX = 0.4, .scaleY = 0.4});
        Push(voice, [this](PressEvent&) { sayAnything(sheet_["voice"].text("")); });
    }
    if (!device().simulator) return;
    Push(newButton(page_, "【print】", 60, 54, 50, 14, {.size = 9}), [this](PressEvent&) {
        print(localRow("heroes", {{"no = ?", {hero_.no}}}).dump());
        print(sheet_.dump());
    });
}

void HeroPage::addWorn() {
    worn_ = Group::make(page_);
    for (EquipSlot slot : {EquipSlot::weapon, EquipSlot::armor, EquipSlot::helmet, EquipSlot::amulet}) {
        // An odd number goes to the right column, and numbers below 2 to the upper row: 0 stands
        // at (81.5, 236), 3 at (238.5, 327).
        int place = int(slot);
        auto buttons = addWornPanel(worn_, hero_, slot, place % 2 ? 238.5 : 81.5, place < 2 ? 236 : 327,
                                    {.onChange = [this, slot] { openEquipChange(slot); },
                                     .onGrow = [this](int piece) { openEquip(piece); }});
        if (slot != EquipSlot::weapon) continue;
        if (isLearningToEquip()) guideTo(buttons.change, "weaponSet-2", {.x = 250});
        if (isLearningToPromote()) guideTo(buttons.grow, "weaponMix-3", {.x = 270});
    }
    auto strongest = setImage(worn_, "image/ui/button/omakase.png", screenWidth / 2, 403, 0.5);
    Push(strongest, [this](PressEvent&) { askAutoEquip(); });
    // The way back belongs to worn_ and so disappears with the slots while the change list is
    // open. close() comes first, so that the list returns to a screen without the page.
    setBackButton(worn_, [this](PressEvent&) {
        close();
        onBack_();
    });
}

void HeroPage::openEquipChange(EquipSlot slot) {
    // Nothing makes this group visible again. The page built after the change list closes brings a
    // new one.
    worn_->visible = false;
    // tryOn() reads this to know which slot the candidate would take, so it is set before the list
    // opens.
    changing_ = slot;
    change_.open(page_, hero_, slot);
}

void HeroPage::openEquip(int piece) {
    page_->visible = false;
    auto rebuild = [this] { open(hero_.no); };
    // After growth the old page shows again while the request runs. After a sale it stays hidden
    // until build() replaces it, which stay() sees to when the request fails.
    equipWindow_.open(piece, {.onClose =
                                  [=, this](bool hasGrown) {
                                      page_->visible = true;
                                      if (hasGrown) rebuild();
                                  },
                              .onSold = rebuild});
}

// Shows him in the candidate, and what it would change.
void HeroPage::tryOn(const Equip* candidate) {
    // A copy is dressed, and hero_ keeps what he really wears. Without a candidate both sides of
    // the comparison are the same piece, so no change is marked and he stands in his own
    // equipment.
    Hero dressed = hero_;
    Equip worn = inHandsOf(master_, loadEquipsData(hero_.at(changing_).id));
    if (candidate) dressed.worn[std::size_t(changing_)] = {.id = candidate->id, .no = candidate->no};
    status_.compare(worn, candidate ? inHandsOf(master_, *candidate) : worn);
    drawCharaModel(dressed);
}

// His numbers with what he wears now, beside the list from which he has put it on.
void HeroPage::readAnew() {
    // No new page here: the change list is still open on this one. A failed answer leaves the old
    // numbers standing.
    screen_.ask("heropage.php", sheetRequest(hero_.no), [this](const Value& reply) {
        if (!reply["sum"].isObject()) return;
        sheet_ = reply["sum"];
        // Without the new record the next candidate would be compared with the piece he has just
        // taken off.
        hero_ = loadHerosData(hero_.no);
        status_.show(hero_, sheet_);
    });
}

void HeroPage::askAutoEquip() {
    std::string power = getWord("power");
    showAlert(power + "が最高になるよう\n装備を変更しますか？\n\n現在の" + power + "：" +
                  std::to_string(hero_.power),
              {"はい", "いいえ"}, [this](int selected) {
                  // 0 is the first button, the yes. The page may have gone while the question
                  // stood.
                  if (selected == 0 && alive(page_)) autoEquip();
              });
}

// Whoever wore a piece before may have changed as well: both tables come anew.
void HeroPage::autoEquip() {
    screen_.ask("equipment.php", command("recommendEq", {{"heroNO", hero_.no}, {"check", 0}}),
                [this](const Value& reply) {
                    // Keeps the page that asked. If it has been closed or rebuilt by the time the
                    // tables are in, nothing is told.
                    auto tell = [this, page = page_, power = reply["statustotal"]["power"]](bool) {
                        if (alive(page)) tellAutoEquip(power);
                    };
                    // The tables load one after the other, and the result is told after the
                    // second, whatever the flags say.
                    localDBreload("heroes", [tell](bool) { localDBreload("equips", tell); });
                },
                {.keep =
                     [](const Value& reply) {
                         for (const Value& row : reply["equip"].items())
                             saveEquip(row);
                         game.AVATAR = reply["avatar"].text(game.AVATAR);
                     },
                 .onRefusal = [](const Value&) { makeNotice("通信エラー\nエラーコード:5200"); },
                 .isDeed = true,
                 .onlySets = true});
}

void HeroPage::tellAutoEquip(const Value& power) {
    // hero_ has not been read again since the change, so its power is still the one from before.
    // If the answer brings no power, the freshly loaded table gives it.
    std::string word = getWord("power"), before = std::to_string(hero_.power);
    // An earlier answer may have been lost, and nothing was left to change.
    int now = power.whole(loadHerosData(hero_.no).power);
    // With 1200 before and 1350 now both numbers are shown; with 1200 and 1200 the message says
    // that nothing has changed.
    showAlert(now == hero_.power ? "装備の変更はありませんでした。\n\n" + word + "：" + before
                                 : "おまかせで装備しました。\n\n" + word + "変更前：" + before + "\n" + word +
                                       "変更後：" + std::to_string(now),
              {"はい"}, [this](int) {
                  if (alive(page_)) open(hero_.no);
              });
}
