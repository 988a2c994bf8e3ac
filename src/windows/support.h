// The way out for a player whose account belongs to another device: he is told whom to write to, his mail
// program opens, and the game starts anew.
#pragma once

void askToContactSupport();
