// MissionWindow: what the player is asked to do today, on his way and this week, each in a tab of its own.
// Who has done it takes his reward here.
#pragma once

#include "ui/main_screen.h"
#include "ui/row_list.h"

struct Mission;

class MissionWindow {
public:
    // `onClaimed`: a reward was taken, and the player has seen it.
    MissionWindow(MainScreen& home, std::function<void()> onClaimed);

    enum Tab { daily, mission, event };
    void openMissionTab(Tab tab = daily);

    // Whether anything waits to be claimed, in any tab.
    void askWhetherAnyWaits(std::function<void(bool waits)> onAnswer, Tab from = daily);

private:
    void show(const Value& reply);
    void addTabs();
    void markTab(Tab tab, const Ref<Group>& button);

    void showRow(const Ref<Group>& row, const Mission& mission, std::size_t index);
    void addWords(const Ref<Group>& row, const Mission& mission);
    void addClaimButton(const Ref<Group>& row, const Mission& mission);

    void claim(const Mission& mission);
    void showClaimed(const std::string& name, const Value& reply);

    MainScreen& home_;
    std::function<void()> onClaimed_;
    Tab tab_ = daily;
    bool isEntering_ = false;  // rows that come into view later are there at once
    Ref<Group> window_;
};
