// Sets the wanted material into an empty slot of a piece. Who lacks it can make it from others, or learn
// where it is found.
#pragma once

#include "equip/growth_window.h"
#include "server/possessions.h"

class SlotSetting : GrowthWindow {
public:
    explicit SlotSetting(MainScreen& screen) : GrowthWindow(screen) {}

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

    Wish wish_ = {};
    Value material_;
    bool isRaised_ = false;  // to make room for the recipes
    Ref<Group> plate_, stack_;
    std::vector<Panel> panels_;
};
