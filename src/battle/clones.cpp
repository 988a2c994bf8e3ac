/*
 * Makes a copy of a fighter from his altered sheet, places it, ties it to its master and has a
 * timer remove it silently.
 */
#include "battle/fight.h"
#include "chara/motion_names.h"

void Fight::createClonResult(Actor& master, const Clone& clone) {
    Fighter sheet = master.sheet;
    sheet.hpAbsorption = sheet.hpRecover = sheet.energyRecover = 0;
    sheet.hp = sheet.maxhp = clone.hp;
    if (clone.change) clone.change(sheet);
    // The copy joins clonPointa only further down, so the first one gets "_2".
    sheet.dataIndex += "_" + std::to_string(master.clonPointa.size() + 2);
    sheet.voiceFolder.clear();

    Actor& copy = createChara(master.type, sheet);
    copy.clon = true;
    copy.isShadow = clone.isShadow;
    copy.special = false;
    copy.master = &master;
    copy.motionFrame = master.motionFrame;
    // An offset counts from the master, but a given clone.x wins over it. px and py are taken
    // after clamping and so match where the copy really stands.
    double x = clone.px ? master.x + *clone.px * master.cd() : STAGE_CENTRE_X;
    double y = clone.py ? master.y + *clone.py * master.cd() : 240;
    copy.x = std::clamp(clone.x.value_or(x), 0.0, 320.0);
    copy.y = std::clamp(clone.y.value_or(y), STAGE_MIN_Y, STAGE_MAX_Y);
    copy.px = copy.x - master.x;
    copy.py = copy.y - master.y;
    master.clonPointa.push_back(&copy);
    changeMotion(copy, clone.isShadow ? master.motion->name() : MotionName::idle);
    tweens.ownTransSet(copy, {.time = clone.time, .holdsInSpecials = true, .onEnd = [this, &copy] {
                                  deadFunc(copy, Death::silent);
                              }});
}
