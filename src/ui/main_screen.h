// MainScreen: a screen of the game in its frame. Header, footer, ground, music and whatever the tutorial
// hides are there when `open` is called; everything in the page goes when the player leaves.
//
//     class Town final : public MainScreen {
//     public:
//         Town() : MainScreen({.tab = "kingdom", .music = "kingdom", .ground = "image/ui/bg/kingdom.png"}) {}
//         void open(const Value& post) override { ask("home_main.php", command("kingdom"), ...); }
//     };
#pragma once

#include "server/ask.h"
#include "shell/view.h"

class MainScreen : public View {
public:
    // Members stand in the order in which they must be named.
    struct Frame {
        std::string tab;      // of the footer, which is lit
        std::string music;    // its key in the master record; "": the music goes on
        int musicFade = 100;  // frames in which it takes over
        std::string ground;   // the picture behind everything
    };
    explicit MainScreen(Frame frame) : frame_(std::move(frame)) {}

    // Once a visit; the post is an object, empty when none was given.
    virtual void open(const Value& post) = 0;
    // Before the page goes.
    virtual void leave() {}

    // Asks a script of the server; see server/ask.h.
    void ask(const std::string& script, const std::string& request, Asking::Take show, Asking how = {}) {
        ::ask(visit, script, request, std::move(show), std::move(how));
    }

    // Windows over the page lie here, beneath header and footer.
    const Ref<Group>& windows() const { return windowGroup; }

    void init(const Value& post) final;
    void final() final;

private:
    const Frame frame_;
};
