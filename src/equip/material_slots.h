// The six material slots of a piece. When all are filled it can be promoted, and the next six are asked for.
#pragma once

#include "equip/equip_page.h"
#include "equip/improvement.h"
#include "equip/slot_setting.h"

class MaterialSlots {
public:
    explicit MaterialSlots(EquipPage& page) : page_(page), improvement_(page.screen), setting_(page.screen) {}

    void addBand();

private:
    void fill(const Ref<Group>& band, const Value& state);
    Ref<Group> addSlot(const Ref<Group>& band, int slot);
    Ref<Group> addButtons(const Ref<Group>& band);  // gives the one that promotes
    void pressSlot(int slot);
    void improve(int slot);
    void askSetAll();
    void setAll();
    void askPromotion();
    void promote();
    void showPromotion(const Value& row);
    void showTruth(const std::string& reason);  // of a refusal

    bool isFilled(int slot) const;
    bool isImprovable(int slot) const;  // its material is good enough to be improved
    bool isAtTop(int slot) const;
    int count(bool (MaterialSlots::*holds)(int) const) const;
    void tellGrade() const;

    EquipPage& page_;
    Improvement improvement_;
    SlotSetting setting_;
    Value wanted_, state_;
    Ref<Group> filling_;  // what the slots show
};
