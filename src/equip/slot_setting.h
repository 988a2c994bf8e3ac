// Sets the wanted material into an empty slot of a piece. Who lacks it can make it from others, or learn
// where it is found.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"

class SlotSetting {
public:
    explicit SlotSetting(MainScreen& screen) : screen_(screen) {}

    struct Wish {
        int equip, slot, material;
        Value stats;  // the names of those that materials raise; absent when the server has not said
    };
    void open(const Wish& wish, std::function<void(bool hasChanged)> onClose);

private:
    struct Recipe {
        struct Part {
            int no, qty;
        };
        std::vector<Part> parts;
        double cost = 0;
        static Recipe of(const Value& item);
    };

    void build();
    void fillPlate();
    void addMaterial(const Ref<Group>& plate);
    void addDescription(const Ref<Group>& plate);
    void addButtons(const Ref<Group>& plate);
    void showTruth(const std::string& reason);  // of a refusal
    void showPlaces();
    void set();
    void close();

    // Panels lie one over another: an ingredient that has a recipe of its own opens the next.
    void openRecipes();
    void addPanel(const Value& item);
    void showRecipe(std::size_t panel);
    void addPart(const Ref<Group>& row, std::size_t panel, const Recipe::Part& part);
    void showWhere(std::size_t panel, const Value& item);
    void fillWhere(const Ref<Group>& area, const Value& item, const Value& others);
    void addOtherPlace(const Ref<Group>& row, const Value& place);
    void showLooked(std::size_t panel, const Value& item);
    void pressLooked(std::size_t panel);
    void compose(const Value& item);

    struct Panel {
        Value item;
        Ref<Group> all, looked, area;
        bool showsRecipe = true;
    };

    MainScreen& screen_;
    std::function<void(bool)> onClose_;
    Wish wish_ = {};
    Value material_;
    bool hasChanged_ = false;
    bool isRaised_ = false;  // to make room for the recipes
    Ref<Group> all_, plate_, stack_;
    std::vector<Panel> panels_;
};
