// What many screens share: the game's own words, numbers with commas, the check of typed names,
// shields against touches, web pages, and the reset of what the device keeps of a player.
#pragma once

#include "engine/display.h"
#include "engine/random.h"

#include <functional>
#include <string>
#include <utility>

// "gem" is "ジェイル", "money" is "銀貨"; any form but 0 gives the short word, "G" and "J". "attribute" takes
// the attribute's number as its form: 1 is "炎". "" for what is unknown.
std::string getWord(const std::string& key, int form = 0);

// 1234567 is "1,234,567"; halves are rounded up. `negative` stands before numbers below 0, or "()" around
// them.
std::string number_format(double number, int decimals = 0, const std::string& prefix = "",
                          const std::string& negative = "-");

// Whether a typed name is refused: it holds a blank.
bool ngWordCheck(const std::string& name);

// Tells the analytics service, if the build has one; false when it has none.
bool sendKPI(const std::string& eventType, const std::string& category, const std::string& name,
             double value = 1);

// The object takes every touch and tap that reaches it.
void touchOff(const Ref<DisplayObject>& object);
// Takes all touches until the first tap, which removes it and then calls `onTap`.
void frontRect(std::function<void()> onTap = {});
// Takes all touches for 150 ms, so that the tap that opened something can't press anything in it.
void setTouchOffRect();

// Asks, then opens the page in the system's browser.
void openURL(const std::string& url);

template <typename List>
void shuffle(List& list) {
    for (std::size_t i = list.size(); i > 1; i--)
        std::swap(list[i - 1], list[std::size_t(showRandom().between(0, int(i) - 1))]);
}

// Every file of that set of downloads counts as missing.
void forgetDownloads(int set);
// Forgets the player of the present server: his local tables, which are closed first, and download stamps.
void removeLocalData();
