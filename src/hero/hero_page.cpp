#include "hero/hero_page.h"

#include "chara/character_data.h"
#include "hero/hero_intro.h"
#include "hero/hero_status.h"
#include "hero/worn_panel.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/sound_effects.h"
#include "shell/utilities.h"
#include "ui/general_button.h"
#include "ui/title.h"
#include "windows/posing_figure.h"

HeroPage::HeroPage(MainScreen& screen, std::function<void()> onShown, std::function<void()> onBack)
    : screen_(screen), onShown_(std::move(onShown)), onBack_(std::move(onBack)) {}

void HeroPage::open(int no) {
    screen_.ask("heropage.php", "proc@param&mid@" + std::to_string(game.AID) + "&cno@" + std::to_string(no),
                [this](const Value& reply) { build(reply["sum"]); });
}

void HeroPage::close() {
    del(page_);
    del(ground_);
}

void HeroPage::build(const Value& sheet) {
    close();
    onShown_();
    sheet_ = sheet;
    hero_ = loadHerosData(sheet["no"].whole());
    master_ = getHEROMASTER(hero_.no);

    ground_ = setImage(screen_.bgGroup, "image/ui/bg/chara.png", screenWidth / 2, screenHeight / 2, 0.5);
    screen_.bgGroup->insertAt(1, ground_);  // beneath the footer's plate
    touchOff(ground_);
    page_ = Group::make(screen_.windows());
    addFigure();
    addButtons();
    addHeroStatus(page_, hero_, sheet_, master_);
    addWornPanel(page_, hero_, EquipSlot::weapon, 81.5, 236);
    addWornPanel(page_, hero_, EquipSlot::armor, 238.5, 236);
    addWornPanel(page_, hero_, EquipSlot::helmet, 81.5, 327);
    addWornPanel(page_, hero_, EquipSlot::amulet, 238.5, 327);
}

// A moment after the page, which need not wait for him.
void HeroPage::addFigure() {
    auto place = Group::make(page_);
    after(2, place, [this, place] {
        makePosingFigure(place, hero_.no,
                         dressedIn(hero_.at(EquipSlot::weapon).no, hero_.at(EquipSlot::armor).no,
                                   hero_.at(EquipSlot::helmet).no),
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
    if (!anyVoiceClip(sheet_["voice"].text("")).empty()) {
        auto voice = makeGeneralButton(page_, "image/ui/button/button_b_s.png", 135, 54, "♪",
                                       {.size = 14, .scaleX = 0.4, .scaleY = 0.4});
        Push(voice, [this](PressEvent&) { speak(); });
    }
    setBackButton(page_, [this](PressEvent&) {
        close();
        onBack_();
    });
}

void HeroPage::speak() {
    std::string folder = sheet_["voice"].text("");
    screen_.gm.sound->stop(voice_);
    voice_ = screen_.gm.sound->play("sound/" + folder + "/" + anyVoiceClip(folder) + ".wav");
}
