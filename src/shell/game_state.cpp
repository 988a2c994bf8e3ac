/*
 * Defines the one shared game state and the one table of services.
 */
#include "shell/game_state.h"

#include "engine/database.h"
#include "shell/services.h"

GameState game;
Services services;
