// What all scenes measure with. Those in files of their own stand below.
#pragma once

#include <functional>

// The median of several runs of `work`, in processor time of this thread.
double typical(int runs, const std::function<void()>& work);
double threadMs();
void print(const char* name, double value, const char* unit);

void figures();  // needs the pictures and motions of the build
void battles();
