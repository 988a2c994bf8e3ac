// A red mark on the heroes' tab: somebody could be improved with what the player owns. No screen asks for it.
#pragma once

class View;

// Shows the mark, or takes it away when there is nothing to improve.
void equipCheckFunc(View& view);

// How one of that item can be had: the player owns it, or recipes make it of what he owns. The last two say
// that it also asks for a higher level than the hero's; at level 0 nothing does.
enum class Composition { none, equip, craft, equipLvshort, craftLvshort };
Composition compositionCheck(int item, int heroLevel = 0);
// Souls that the next rank costs; more than anybody can have after the last.
int heroRankUpSoul(int rank);
// What the next level of a dragon's soul costs, from level 0; 0 after the last. Nobody has one yet.
int dragonSoulLvUpNum(int level);
