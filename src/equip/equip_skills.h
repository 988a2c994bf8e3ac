// The three skills of a piece: a strip on its page, and the panel in which the player learns and raises them.
#pragma once

#include "equip/equip_page.h"

class EquipSkills {
public:
    explicit EquipSkills(EquipPage& page) : page_(page) {}

    void addStrip(const Ref<Group>& plate);

private:
    void fillStrip(const Value& levels);
    void open(bool animate, const std::string& message = "");
    void showPanel(const Value& levels, bool animate);
    void addSkill(const Ref<Group>& body, int skill, const Value& levels);
    void addStep(const Ref<Group>& column, int skill, const Value& levels);
    void explain(const Ref<Group>& body, int skill, int level);
    void raise(int skill);
    void celebrate(int skill, int level);

    EquipPage& page_;
    Value master_;
    Ref<Group> strip_, hint_;
    int explained_ = 0;
};

// "攻撃力+16の斬撃を続けて放つ": what a skill does at that level. The levels of the second skill go on from
// 21, those of the third from 41.
std::string skillEffect(const Value& master, int skill, int level);
