// mode_home: the screen to which every road of the game leads back.
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/view.h"
#include "ui/menu.h"

namespace {

class Home final : public View {
public:
    void init(const Value&) override {
        game.BUTTONCASE = "home";
        makeMenu(*this);
        gameGroup = Group::make(gm.camera);
        setImage(gameGroup, "image/ui/bg/home.png", 160, 240, 0.5);
        showFooterBG(gameGroup);
        checkBGM("home", 1);
    }
    void final() override { del(gameGroup); }
};

}  // namespace

std::unique_ptr<View> makeHome() { return std::make_unique<Home>(); }
