// What keeps touches off the screen beneath.
#pragma once

#include "engine/display.h"

#include <functional>

// The object takes every touch and tap that reaches it.
void touchOff(const Ref<DisplayObject>& object);
// Darkens the screen, and a little beyond it, and takes all touches. `darkness`: up to 255.
Ref<Rectangle> addVeil(const Ref<Group>& layer, double darkness = 180);
// For windows that take the whole page: what lies beneath is hardly seen, so that lists and words stand
// clear.
void addPageGround(const Ref<Group>& layer);
// The veil, and nobody sees it.
Ref<Rectangle> addShield(const Ref<Group>& layer);
// A veil until the first tap, which removes it and then calls `onTap`. Guides go on by it from page to page.
void frontRect(const Ref<Group>& layer, std::function<void()> onTap, double darkness = 1);
// Takes all touches for 150 ms, so that whoever taps twice presses nothing in what has just opened, or
// beneath what has closed.
void setTouchOffRect();
