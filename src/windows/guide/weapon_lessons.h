// The two lessons about the first weapon. In the first the player puts it on, in the second he fills its last
// slot and promotes it. The screens of heroes and equipment show the next step; each lesson ends with the way
// back to the map.
#pragma once

bool isLearningToEquip();
void endEquipLesson();

bool isLearningToPromote();
void endPromotionLesson();
