#include "localserver/scripts.h"

namespace localserver {

namespace {

Value mainStatus(Call& call) {
    const Player& player = call.player;
    return ok({{"money", player.money},
               {"gem", player.gems()},
               {"crusadeCoin", player.crusadeCoin},
               {"lv", player.lv},
               {"exp", player.exp},
               {"teamlv", player.lv},
               {"stamina", player.stamina},
               {"staminaMax", 60},
               {"staminaTime", player.staminaTime},
               {"equipMax", player.equipMax},
               {"story", player.story},
               {"flags", player.flags}});
}

Value loginData(Call& call) {
    const Player& player = call.player;
    return ok({{"name", player.name},
               {"lv", player.lv},
               {"teamlv", player.lv},
               {"avatar", player.avatar},
               {"exp", player.exp},
               {"nextexp", 100},
               {"equipMax", player.equipMax},
               {"story", player.story},
               {"flags", player.flags},
               {"developer", player.developer},
               {"campState", player.campState}});
}

}  // namespace

Script playerdata() { return {"playerdata_proc.php", {{"mainStatus", mainStatus}, {"pdata", loginData}}}; }

}  // namespace localserver
