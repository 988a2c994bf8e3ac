// The products that the platform's store sells for the game.
#pragma once

#include <string>
#include <vector>

bool isAmazonStore();
// As the setting for this store names them.
std::vector<std::string> productList();
// The pack's number: the place of its product in the list, from 1; 0 when it is sold no more.
int packOf(const std::string& product);
