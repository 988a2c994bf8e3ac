// What each hero and each kind of weapon is good for: the stage where parties with it do best against parties
// without it.
#pragma once

#include "localserver/content.h"

void printWorth(const localserver::Content& content);
