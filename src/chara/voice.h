// What heroes say on screens. Who has no voice keeps silent; who begins cuts short whoever spoke before.
#pragma once

#include <string>

// One of his words for "yes, I come along".
void sayYes(int hero);
// Any of the clips in that voice's folder.
void sayAnything(const std::string& folder);
