// The popup "表示の設定" over a list of equipment or items.
#pragma once

#include "engine/display.h"

#include <functional>

// `entry` holds the list's settings; `onDone` gets them as the player leaves them with "OK".
void openSettingsPopup(const Ref<Group>& layer, bool isEquipList, const Value& entry,
                       std::function<void(const Value& entry, bool isChanged)> onDone);
