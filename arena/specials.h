// What a special is worth with each weapon, at the levels of a party at the beginning of each chapter: on the
// one whom it hurts most and on all three opponents together, in plain blows of the same hero; or the health
// that it gives everybody, in percent.
#pragma once

#include "localserver/content.h"

void printSpecials(const localserver::Content& content);
