// View: one screen of the game. Each is made once by the registry, under the name of its module, and shown by
// `gm.setView("mode_home", post)`; its fields survive from one visit to the next.
#pragma once

#include "engine/display.h"
#include "engine/system.h"

#include <functional>
#include <memory>
#include <string>

class GameMaster;

class View {
public:
    View();
    virtual ~View() = default;
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    // Once a visit, after the previous view's `final`. The post is an object, empty when none was given.
    virtual void init(const Value& post) = 0;
    // Once a visit: takes the view's groups out of every layer. Timers and tweens that name the visit as
    // their owner end by themselves.
    virtual void final() = 0;
    // Once a frame while the view is shown, fades included.
    virtual void play() {}
    // Touches that no display object took, and events of objects that ask for ButtonAction.
    virtual void touch(TouchEvent&) {}
    virtual void ButtonAction(TouchEvent&) {}
    virtual void onSystem(SystemEvent) {}
    virtual void onOrientationChange(const Value&) {}
    virtual void onTilt(const Value&) {}
    virtual void onCollision(const Value&) {}
    virtual void onShake(const Value&) {}

    GameMaster& gm;
    // Owner of what shall end with the present visit. Made anew by the manager before `init`.
    std::shared_ptr<Visit> visit = std::make_shared<Visit>();

    // What windows ask of the screen that opened them; each may be missing.
    Ref<Group> gameGroup, bgGroup, listGroup, windowGroup;
    std::function<void()> tutoMaterialRare3;
    // Runs when gems were exchanged for gold over this screen.
    void setChargeFunc(std::function<void()> hook) { chargeFunc = std::move(hook); }
    std::function<void()> chargeFunc;
};

using ViewMaker = std::function<std::unique_ptr<View>()>;
void registerView(const std::string& name, ViewMaker maker);
// Nothing for a name that nobody registered.
View* findView(const std::string& name);
void forgetViews();
