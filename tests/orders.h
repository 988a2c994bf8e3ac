// Orders: the harness in words, one order a line. tests/README.md lists them.
#pragma once

#include <string>

class Harness;

// The answer: "ok …", "no …" with the reason, or the value asked for.
std::string carryOut(Harness& player, const std::string& order);
