// The page of one hero: his living figure, what he can do, and what he wears.
#pragma once

#include "engine/sound.h"
#include "server/possessions.h"
#include "ui/main_screen.h"

class HeroPage {
public:
    // `onShown`: the page takes the place of what the screen showed. `onBack`: it has gone.
    HeroPage(MainScreen& screen, std::function<void()> onShown, std::function<void()> onBack);

    // Asks the server for his values first.
    void open(int no);
    void close();

private:
    void build(const Value& sheet);
    void addFigure();
    void addButtons();
    void speak();

    MainScreen& screen_;
    std::function<void()> onShown_, onBack_;
    Hero hero_;
    Value sheet_, master_;
    Ref<Group> page_;
    Ref<Image> ground_;
    Playing voice_ = 0;
};
