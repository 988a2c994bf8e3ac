// A red mark on the heroes' tab: somebody could be improved with what the player owns. No screen asks for it.
#pragma once

#include <string>

class View;

// Shows the mark, or takes it away when there is nothing to improve.
void equipCheckFunc(View& view);

// Whether one of that item can be had: "equip" when the player owns one, "craft" when recipes make it of what
// he owns, else "none". "-lvshort" is added when it asks for more than that level; 0 is nobody's.
std::string compositionCheck(int item, int heroLevel = 0);
// Souls that the next rank costs (`_heroRankUpSoul`); more than anybody can have after the last.
int heroRankUpSoul(int rank);
// What the next level of a dragon's soul costs, from level 0; 0 after the last.
int dragonSoulLvUpNum(int level);
