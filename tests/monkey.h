// Monkey: makes up orders for `play`, as a child does with a phone that somebody left on the table. It taps
// what it can read, and beside it, twice and too early; it drags and types, lets the phone sleep, and
// sometimes the line is bad.
#pragma once

#include <random>
#include <string>

class Harness;

class Monkey {
public:
    explicit Monkey(unsigned seed) : draws_(seed) {}

    std::string nextOrder(const Harness& player);

    // It is tired of all this and wants to go home: it taps whatever closes, refuses or leads back, and when
    // that doesn't help, anything.
    std::string nextOrderHome(const Harness& player);
    static bool isHome(const Harness& player);

private:
    int between(int low, int high) { return std::uniform_int_distribution<int>(low, high)(draws_); }
    std::string place() {
        return std::to_string(between(-20, 340)) + "," + std::to_string(between(-20, 500));
    }
    std::string somethingSeen(const Harness& player);
    std::string trouble();

    std::mt19937 draws_;
};
