// The scenes, one file each.
#pragma once

#include <string>
#include <vector>

void battle();
void fight();
void longList();
void pictures();
void tweens();
void touches();
void changes();
void figures();
void battles();
void home();
void start();

// What `home` and `start` do in processes of their own, by orders of one word and more.
void goHome(const std::vector<std::string>& order);
void showAFrame();
