// How hard the stages are: each fought with AUTO on by the five who joined last, at the stage's own level, in
// plain gear whose grade and promotions grow every twelve levels.
#pragma once

#include "localserver/content.h"

// Prints a line for each stage of the campaign: victories, stars, seconds.
void tryStages(const localserver::Content& content, int times);
