// Slider: a knob on a bar of 200 points, for a value from 0 to 100. Screens for developers use it.
#pragma once

#include "engine/display.h"

class Slider final : public Group {
public:
    // x and y are the middle of the bar. `onChange` hears what the player does, not what the program sets.
    static Ref<Slider> make(const Ref<Group>& parent, double x, double y, double value,
                            std::function<void(double value)> onChange);

    double value() const { return value_; }
    void setValue(double value);

protected:
    void dropAll() override;

private:
    void follow(double x);

    double value_ = 0;
    Ref<Circle> knob_;
    std::function<void(double)> onChange_;
};
