// The screen after a won fight: stars for whoever came back, what grew, what was found, and the ways on.
#pragma once

#include "battle/battle_plan.h"
#include "engine/display.h"
#include "engine/life.h"
#include "engine/value.h"
#include "shell/scroll_view.h"

#include <functional>

struct Victory {
    Value reply;  // of the clear report
    BattleOutcome outcome;
    std::vector<Fighter> party;
    Value helper;
    bool showsStars = true;
    bool showsPartyGrowth = true;
    std::function<void()> leave;
    std::function<void()> repeat;   // missing: the stage can't be fought again at once
    std::function<void()> onShown;  // everything is there; what follows a victory may come now
};

class VictoryScreen : public std::enable_shared_from_this<VictoryScreen> {
public:
    VictoryScreen(const Ref<Group>& layer, Victory victory);
    void show();
    const Ref<Group>& screen() const { return screen_; }

private:
    void addTitle();
    void addStars(double x, double y);
    void addContent();
    void addGrowth();
    void addGoods();
    void addLuck();
    void showGoods(double end);
    void addButtons();
    void burst();

    const Ref<Group> screen_;
    const Victory victory_;
    Ref<Group> content_;
    Ref<ScrollView> list_;  // can be dragged once it is longer than its place
    double cursor_ = 0;     // where the next section begins
    double goods_ = 0;      // where what was found begins
};
