#include "localserver/scripts.h"

#include "engine/log.h"
#include "localserver/accounts.h"

namespace localserver {

const std::vector<Script>& allScripts() {
    static const std::vector<Script> scripts = {
        init(),
        playerdata(),
        localdb(),
        deviceProfiles(),
        homeMain(),
        inheriting(),
        rulehelp(),
        gemshop(),
        tutorial(),
        heropage(),
        equipment(),
        equipskill(),
        materialimprove(),
        inventory(),
        mission(),
        dailymission(),
        limitedmission(),
        mainCampaign(),
        campaignBattle(),
        party(),
        gacha(),
        present(),
        loginpresent(),
        specialLoginpresent(),
        news(),
        recovery(),
        store(),
        peddlershop(),
        storeCrusade(),
        campaignSkip(),
        friends(),
    };
    return scripts;
}

namespace {

const Command* findCommand(std::string_view file, std::string_view name) {
    for (const Script& script : allScripts())
        for (const Command& command : script.commands)
            if (script.file == file && command.name == name) return &command;
    return nullptr;
}

bool isRefusal(const Value& reply) {
    return reply["result"].text("") == "error" || reply["result"].text("") == "NG";
}

// Some words anywhere in a reply mean a frozen account, maintenance or a failure to the client. Where they
// are only data, a player's name for example, they are spelt so that only a JSON reader sees them.
std::string wireText(const Value& reply) {
    if (reply.isText()) return reply.text("");
    std::string text = reply.dump();
    replaceAll(text, "BAN", "\\u0042AN");
    replaceAll(text, "maintenanceMode", "\\u006daintenanceMode");
    if (!isRefusal(reply)) replaceAll(text, "error", "\\u0065rror");
    return text;
}

}  // namespace

std::string answerScript(World& world, std::string_view file, const std::string& body) {
    Form form = readForm(body);
    const Command* command = findCommand(file, form.has("t") ? form.text("t") : form.text("proc"));
    if (!command) return wireText(refuse("error"));
    int account = accountOf(world, form.device);
    if (!account) return wireText(refuseSaying("このデータは他の端末に引き継がれています。"));
    if (form.whole("mid") != account && !command->readsOthers) return wireText(refuse("error"));

    Value reply = refuse("error");
    bool isMeant = false;
    bool isKept = world.state->together([&] {
        auto known = Player::load(*world.state, account);
        Call call{.world = world,
                  .form = form,
                  .player = known ? *known : newPlayer(world, account),
                  .own = Own(world, account),
                  .isNewPlayer = !known};
        Player before = call.player;
        try {
            reply = command->run(call);
        } catch (const std::exception& fault) {
            report(std::string(file) + " " + std::string(command->name) + ": " + fault.what());
        }
        if (call.isNewPlayer || call.player != before) call.player.save(*world.state);
        return isMeant = !isRefusal(reply) && !call.isPreview();
    });
    if (isMeant && !isKept) reply = refuse("error");  // the disk is full
    return wireText(reply);
}

}  // namespace localserver
