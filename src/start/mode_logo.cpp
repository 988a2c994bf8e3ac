// mode_logo: the maker's logo, where every run begins.
#include "shell/bgm.h"
#include "start/passing_view.h"

namespace {

class Logo final : public PassingView {
public:
    // The count of 48 falls by one in each play call and the view leaves once it is below zero, so
    // the fiftieth call goes on if no touch did so before.
    Logo() : PassingView(48, "mode_title_message") {}

private:
    void build() override {
        gm.bgm->stop(1);
        gm.bgm->free();
        constexpr bool isWide = screenWidth >= screenHeight;
        auto logo = Image::make(
            gameGroup, isWide ? "extension/logo/logo_parallel.png" : "extension/logo/logo_vertical.png",
            screenWidth / 2, screenHeight / 2);
        // Without the picture the screen stays empty, yet the count still leads on.
        if (!logo) return;
        logo->setWidth(screenWidth);
        logo->setHeight(screenHeight);
    }
};

}  // namespace

std::unique_ptr<View> makeLogo() { return std::make_unique<Logo>(); }
