// The global footer: six tabs, each with a badge and a lock that the server decides.
#pragma once

#include "engine/display.h"

#include <map>
#include <string>

class View;

class Footer {
public:
    struct Tab {
        Ref<Image> image, notice;
        Ref<Rectangle> touchArea;
        bool isKeptOpen = false;  // whatever the server says later

        void enable();
    };

    Footer(const Ref<Group>& parent, View& view);

    const Ref<Group>& group() const { return group_; }
    Tab* tab(const std::string& name);
    // Badges and locks as the server's reply names them, and the mark on the present tab.
    void show(const Value& reply);

private:
    struct Place;
    void addTab(const Place& place, double x, View& view);
    void markPresent();

    Ref<Group> group_;
    std::map<std::string, Tab> tabs_;
};
