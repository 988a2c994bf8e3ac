// The status plate on the hero's page: his name, and four panels that take turns.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

class HeroStatus {
public:
    // `sheet`: his values with all that he wears, as the server works them out.
    void build(const Ref<Group>& page, const Hero& hero, const Value& sheet, const Value& master);
    void show(const Hero& hero, const Value& sheet);
    // Tells beside the values what another piece in place of the worn one would change. Two equal pieces
    // change nothing.
    void compare(const Equip& worn, const Equip& candidate);

private:
    int power_ = 0;
    Value sheet_;
    Ref<Group> main_, bonus_;
};
