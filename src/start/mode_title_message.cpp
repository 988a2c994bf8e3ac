// mode_title_message: a word to young players and about the data on this device.
#include "shell/images.h"
#include "shell/setting.h"
#include "start/passing_view.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"

namespace {

constexpr double lineHeight = 15;

// Texts by number; 0 is an empty line.
std::vector<int> lines() {
    if (setting().deviceCase == "vude") return {30007, 0, 30008, 30009};
    return {30001, 0, 30002, 30003, 30004, 30005, 30006, 0,    0,
            30007, 0, 30008, 30009, 30010, 30011, 30012, 30013};
}

class TitleMessage final : public PassingView {
public:
    TitleMessage() : PassingView(90, "mode_title_server") {}

private:
    void build() override {
        setImage(gameGroup, "image/ui/bg/notice.png", 160, 240, 0.5);
        std::vector<int> texts = lines();
        double y = 240 - double(texts.size()) * lineHeight / 2;
        for (int text : texts) {
            y += lineHeight;
            if (text) newText(gameGroup, getTextData(text), 160, y, {.size = 15, .color = white});
        }
    }
};

}  // namespace

std::unique_ptr<View> makeTitleMessage() { return std::make_unique<TitleMessage>(); }
