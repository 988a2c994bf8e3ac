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

    // What the entry point hands on. Events are dropped while a fade runs; the answer tells whether they were
    // handled.
    void play();
    bool touch(TouchEvent& event);
    bool ButtonAction(TouchEvent& event);
    void onSystem(SystemEvent event);
    // For a device that is turned, tilted or shaken; a desktop tells nothing of the kind.
    void onOrientationChange(const Value& event);
    void onTilt(const Value& event);
    void onCollision(const Value& event);
    void onShake(const Value& event);
    // When the application ends: the last view puts its things in order.
    void final();

private:
    View* listener() const;  // nobody while a fade runs
    void askToLeaveParty(const std::string& name, const Value& post, const std::string& fadeCase);
    void stepSwitch();
    void swap();
    void sparkle(const TouchEvent& event);

    Ref<Group> all_;  // the layers' common parent
    std::unique_ptr<Transition> transition_;
    Value tapParticle_;

    View* nowView_ = nullptr;
    std::string nowName_;
    // The switch that was asked for.
    View* nextView_ = nullptr;
    std::string nextName_, fadeCase_;
    Value post_ = Value::object();
    bool isVeiling_ = false;  // the white closes over the old view
    bool isSwapping_ = false;
};

// The manager of the running game.
GameMaster& gameMaster();
// For display objects that leave their touches to the view: `object->onTouch = ButtonAction`.
bool ButtonAction(TouchEvent& event);
