// The scenes, one file each.
#pragma once

#include <string>
#include <vector>

class Engine;

void battle();
void fight();
void longList();
void possessions();
void pictures();
void tweens();
void touches();
void changes();
void figures();
void battles();
void home();
void start();
void ways();

// What `home` and `start` do in processes of their own, by orders of one word and more.
void goHome(const std::vector<std::string>& order);
void measureWays(Engine& engine);
void showAFrame();
