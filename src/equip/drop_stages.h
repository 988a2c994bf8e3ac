// Where an item can be found: the stages of the campaign that drop it, as rows that lead there.
#pragma once

#include "server/possessions.h"
#include "ui/main_screen.h"

std::vector<Stage> stagesThatDrop(const Value& item);

// The row's plate; callers of their own kinds of rows put their words on it.
Ref<Image> addPlaceRow(const Ref<Group>& row, const std::string& words, double width,
                       std::function<void()> onTap);
void addStageRow(MainScreen& screen, const Ref<Group>& row, const Stage& stage, double width);

// To the stage on its map, if the server says that it is open.
void goToStage(MainScreen& screen, const Stage& stage);
