// The global header: the player's gold, gems and stamina, which count to new values.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

#include <string>

class View;

class Header {
public:
    Header(const Ref<Group>& parent, View& view);

    const Ref<Group>& group() const { return group_; }
    void draw(double money, double gem, double stamina, double staminaMax);
    // "あと05:59" beneath the stamina; "" takes it away.
    void showCountdown(const std::string& text);

private:
    // A number that runs to its next value.
    struct Counter {
        Ref<Text> text;
        double rightEdge, maxWidth;
        double value = 0;
        TimerId running = 0;

        void write(double number);
        void count(double to);
    };

    Counter addCounter(const std::string& icon, double iconX, double rightEdge, double maxWidth,
                       double value);
    void addStamina();
    void addChargeArea(double left, double right, std::function<void()> open);
    void updateStaminaGage(double value, double maximum);
    void writeStamina(double value, double maximum);
    double staminaWidth(double value, double maximum) const;

    Ref<Group> group_;
    Counter money_, gem_;
    Ref<Text> stamina_, countdown_;
    Ref<Image> frame_, bar_;
    double oldStamina_ = 0;
    TimerId staminaRunning_ = 0;
};
