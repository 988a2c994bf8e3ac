// Proficiency: the level of a piece. Its band on the page, and the panel in which hammers raise it.
#pragma once

#include "equip/equip_page.h"
#include "server/loaders.h"
#include "ui/gauge.h"

#include <map>

class GeneralButton;
class ItemThumb;

// Where a piece would stand with more experience. `needed` maps each level to what it asks for the next one.
struct ProficiencyStep {
    int lv = 1;
    double exp = 0;
    bool isAtCap = false;
};
ProficiencyStep proficiencyWith(const std::map<int, double>& needed, int cap, int lv, double exp);

class Proficiency {
public:
    explicit Proficiency(EquipPage& page) : page_(page) {}

    void addBand();

private:
    struct Hammer {
        OwnedItem item;
        int used = 0;
        Ref<ItemThumb> thumb = {};
        Ref<Text> count = {};
        Ref<GeneralButton> more = {}, less = {};
    };

    void open(bool animate);
    void addHammers(const Ref<Group>& body);
    void addHammer(const Ref<Group>& cell, std::size_t index);
    void use(std::size_t index, int change);
    void preview();
    void showLevel(int lv);
    double neededAt(int lv) const;
    double gained() const;

    void askLevelUp();
    void levelUp(const Ref<Group>& question);
    void animate(const Value& grown);
    void fillLevel(const Ref<Group>& shield, int lv, int last, double exp, std::function<void()> onEnd);
    void showResult(const Equip& before, const Value& grown);

    EquipPage& page_;
    std::map<int, double> needed_;
    int cap_ = 0;
    std::vector<Hammer> hammers_;
    Ref<Text> bandLabel_, panelLabel_, gain_, change_;
    Ref<Group> gaugeHolder_;
    Ref<Gage> gauge_;
    Ref<GeneralButton> button_;
};
