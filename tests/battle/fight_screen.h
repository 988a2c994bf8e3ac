// mode_fight: any fight on the screen, without the way there: `open mode_fight
// {"heroes":[10001,10002],"stage":103}`.
//
//   heroes    numbers, or {"no":10002,"lv":20,"weapon":40003}: what localserver/sheets.h takes
//             (and the "name" of his player)
//   stage     whose waves come, or "waves": [[{"no":20501,"lv":5}]]
//   lv        of all, where nothing else is said; seed, rules, time, auto
//   speed     any; above 5 pictures and sounds are left out
//   ground    the battlefields, one a wave
//   music     M2 without it
#pragma once

void registerFightScreen();
