// What a special quest tells above its levels: its banner, the points that are earned there and the shop that
// takes them, a few words, and how long it lasts.
#pragma once

#include "engine/display.h"

#include <functional>
#include <optional>
#include <string>

struct Festival {
    std::string name, banner, limit, words;
    struct Points {
        std::string name, icon;
        double owned = 0;
    };
    std::optional<Points> points;

    static Festival of(const Value& quest, const Value& reply);
    bool hasDetails() const { return points || !words.empty(); }

    // False when there is no picture; the page then needs a title.
    bool addBanner(const Ref<Group>& page) const;
    void addLimit(const Ref<Group>& page) const;
    void addDetails(const Ref<Group>& page, std::function<void()> openShop) const;

private:
    void explain() const;
};

void addFestivalCountdown(const Ref<Group>& page, double seconds);
