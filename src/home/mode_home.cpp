// mode_home: the screen to which every road of the game leads back.
#include "home/present.h"
#include "home/present_box.h"
#include "home/side_icon.h"
#include "shell/game_state.h"
#include "ui/main_screen.h"

namespace {

class Home final : public MainScreen {
public:
    Home() : MainScreen({.tab = "home", .music = "home", .ground = "image/ui/bg/home.png"}) {}

    void open(const Value&) override {
        ask("home_main.php", command("check"), [this](const Value& reply) { build(reply); });
    }
    void leave() override { presents_.reset(); }

private:
    void build(const Value& reply) {
        game.LEVEL = reply["master"]["lv"].whole(game.LEVEL);
        game.EXP = reply["player"]["exp"].num(game.EXP);
        presents_.emplace(listGroup, "icon_present", "プレゼント", 205, [this] { box_.open(); });
        if (reply["open"]["present"]["flag"].num() == 0) return presents_->close();
        if (auto count = reply["present"].num())
            showCount(*count, reply["presentMax"]);
        else
            countPresents();
    }

    void showCount(double count, const Value& most) {
        bool isMore = most.num() && count >= *most.num();
        presents_->setBadge(count > 0 ? isMore ? most.text("") + "+" : numberText(count) : "");
    }

    void countPresents() {
        ask("present.php", command("check"),
            [this](const Value& reply) { showCount(double(presentsOf(reply).size()), reply["presentMax"]); },
            {.onRefusal = [](const Value&) {}, .loading = false});
    }

    PresentBox box_{*this, [this] { countPresents(); }};
    std::optional<SideIcon> presents_;
};

}  // namespace

std::unique_ptr<View> makeHome() { return std::make_unique<Home>(); }
