/*
 * A knob is dragged along a bar: a touch is turned into the slider's own coordinates and handed to
 * follow, which sets the value and tells the listener. setValue by itself moves the knob and tells
 * nobody.
 */
#include "engine/slider.h"

namespace {
constexpr double length = 200;
}

Ref<Slider> Slider::make(const Ref<Group>& parent, double x, double y, double value,
                         std::function<void(double)> onChange) {
    auto slider = std::make_shared<Slider>();
    slider->settle(parent, x, y);
    slider->onChange_ = std::move(onChange);
    Rectangle::make(slider, -length / 2 - 15, -15, length + 30, 30, {0, 0, 0, 1});  // room for the finger
    Rectangle::make(slider, -length / 2, -2, length, 4, {150, 150, 155}, 2);
    slider->knob_ = Circle::make(slider, 0, 0, 10, {245, 245, 245});
    slider->knob_->stroke = {110, 110, 115};
    slider->knob_->strokeWidth = 1;
    slider->setValue(value);
    slider->onTouch = [](TouchEvent& event) {
        auto touched = std::static_pointer_cast<Slider>(event.target);
        if (event.phase == TouchEvent::Phase::began) setTouchFocus(touched);
        if (!event.isOver()) touched->follow(touched->fromScreen({event.x, event.y}).x);
        return true;
    };
    slider->onTap = [](TouchEvent&) { return true; };
    return slider;
}

void Slider::setValue(double value) {
    value_ = std::clamp(value, 0.0, 100.0);
    // Measured from the middle of the bar: a value of 75 puts the knob at 0.25 * 200 = 50.
    knob_->x = (value_ / 100 - 0.5) * length;
}

void Slider::dropAll() {
    onChange_ = nullptr;
    Group::dropAll();
}

void Slider::follow(double x) {
    double before = value_;
    setValue((x / length + 0.5) * 100);
    // Compared after clamping, so a finger moving on beyond the end reports nothing new. The copy
    // stays alive even if the listener causes dropAll, which clears onChange_.
    auto listener = value_ == before ? nullptr : onChange_;
    if (listener) listener(value_);
}
