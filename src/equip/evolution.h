// Evolution: a piece gains a star for materials. Its band on the page, and the panel that says what is needed
// and where to find it.
#pragma once

#include "equip/equip_page.h"

class Evolution {
public:
    explicit Evolution(EquipPage& page) : page_(page) {}

    void addBand();

private:
    struct Needs {
        int star = 0, material = 0;
        int owned = 0, needed = 0;
        bool isShort() const { return owned < needed; }
    };
    void showState(const Ref<Group>& band, const Value& state);
    void open();
    void addPlaces(const Ref<Group>& body, const Value& material);
    void addMaterial(const Ref<Group>& body, const Value& material);
    bool canMix() const;
    void go();

    EquipPage& page_;
    Needs needs_;
};
