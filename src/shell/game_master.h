// GameMaster: the one scene manager. It owns the display layers on which every screen draws and the shared
// services, keeps the current view, and switches views on the per-frame event.
#pragma once

#include "engine/display.h"
#include "engine/system.h"

#include <memory>
#include <string>

class Bgm;
class Fade;
class NowLoading;
class SoundEffects;
class SoundSensor;
class Transition;
class View;

class GameMaster {
public:
    GameMaster();
    ~GameMaster();
    GameMaster(const GameMaster&) = delete;
    GameMaster& operator=(const GameMaster&) = delete;

    // The layers from bottom to top; the white fader lies between `camera` and `front_ui`.
    Ref<Group> back_ui;
    Ref<Group> camera;  // each view's main group
    std::unique_ptr<Fade> fade;
    Ref<Group> front_ui;     // header and footer, panels above the main group
    Ref<Group> status_view;  // emptied while a switch is pending
    Ref<Group> button_ui;
    Ref<Group> window_ui;  // emptied by every accepted setView
    Ref<Group> front_adv;  // the story player
    Ref<Group> front_downloader;
    Ref<Group> front_message;  // message windows, alerts, popups; emptied by every accepted setView
    Ref<Group> scene_move_effect;
    Ref<Group> now_front;  // emptied by every accepted setView
    Ref<Group> web_view;
    Ref<Group> touch_effect;
    std::unique_ptr<NowLoading> nowLoading;

    std::unique_ptr<SoundEffects> sound;
    std::unique_ptr<SoundSensor> sound_sensor;
    std::unique_ptr<Bgm> bgm;

    // Asks for a switch under the plain white fade or a named transition: "radialWipe", "iris", "slash",
    // "left", "right", "up", "down", "downup". False while a fade runs: the request is lost. A name that
    // nobody registered leads to "mode_home".
    bool setView(const std::string& name, Value post = {}, const std::string& fadeCase = "");
    View* nowView() const { return nowView_; }
    const std::string& nowViewName() const { return nowName_; }

    // What the entry point hands on.
    void play();
    bool touch(TouchEvent& event);
    void ButtonAction(TouchEvent& event);
    void onSystem(SystemEvent event);

private:
    friend class Transition;

    void swap();

    View* nowView_ = nullptr;
    std::string nowName_, nextName_;
    Value post_ = Value::object();
    std::string fadeCase_;
    std::unique_ptr<Transition> transition_;
    Ref<Group> blocker_;
    Value tapParticle_;
};

// The manager of the running game.
GameMaster& gameMaster();
