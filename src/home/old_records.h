// Deeds from the time before the server had scripts: the client works on its plain tables itself. They know
// the older premium currency, time windows by the server's clock, and a log of abuse. No screen needs them by
// now.
#pragma once

#include <functional>

class View;

// Adds to the player's diamonds, or takes some, and shows what he has then. Below 0 nothing is written and
// the attempt is logged; more than 9999999 nobody has. Without an answer the player reads of it and goes back
// to the title, as with all of these.
void addDiamond(View& view, int amount, std::function<void()> onDone = {});

// Whether the server's clock stands between two moments, both included. A device whose clock has run ahead
// by a minute gets no answer.
void checkRaidTime(double start, double end, std::function<void(bool isOpen)> onResult);

// Notes a case of abuse, unseen.
void blackLog(int kind);
