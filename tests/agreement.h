// What a player has, as this device shows it and as the server knows it.
#pragma once

#include <string>
#include <vector>

class Harness;

// Every number and row that a new login would show differently: "MONEY 500, on the server 450".
std::vector<std::string> disagreements(Harness& player);
