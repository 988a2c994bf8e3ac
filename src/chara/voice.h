// A hero says one of his words for "yes, I come along". Who has no voice keeps silent.
#pragma once

void sayYes(int hero);
