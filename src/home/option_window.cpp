/*
 * A popup with two switches, one for the music and one for sounds and voices. A switch works on
 * the volume field it is given: a tap flips the field between 0 and 1, redraws the button and
 * passes the new value on to be stored under "bgmVol" or "seVol".
 */
#include "home/option_window.h"

#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/small_files.h"
#include "shell/sound_effects.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

void showState(const Ref<GeneralButton>& button, bool isOn) {
    button->setText(isOn ? "ON" : "OFF");
    isOn ? button->resetEffect() : button->changeEffect();
}

// `onChange` gets the new volume, 0 or 1.
void addSwitch(const Ref<Group>& popup, const std::string& label, double y, double& volume,
               std::function<void(int)> onChange) {
    auto text = newLabel(popup, label, 0, y, 20);
    placeLeft(text, -120);
    auto button = makeGeneralButton(popup, "image/ui/button/button_y_l.png", 80, y, "", {.size = 13});
    showState(button, volume > 0);
    // `volume` is held by reference and written at later taps, so pass a field that outlives the
    // popup, never a local.
    Push(button, [button, &volume, onChange = std::move(onChange)](PressEvent&) {
        // What is above 0 counts as on: 0.4 goes to 0, and the next tap gives 1, not 0.4.
        bool isOn = volume <= 0;
        volume = isOn;
        showState(button, isOn);
        onChange(isOn);
    });
}

}  // namespace

void makeOptionWindow() {
    constexpr double height = 150;
    GameMaster& gm = gameMaster();
    auto popup =
        makePopupWindow(Group::make(gm.window_ui), {.height = height, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "オプション", 0, -height / 2);
    addSwitch(popup, "BGM", -20, gm.bgm->volume, [&gm](int volume) {
        gm.bgm->volchange(volume);
        dataSaveSys("bgmVol", volume);
    });
    addSwitch(popup, "SE/ボイス", 30, gm.sound->volume, [](int volume) { dataSaveSys("seVol", volume); });
}
