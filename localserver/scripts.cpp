/*
 * Finds the command that a form names and runs it so that its changes and its remembered answer
 * stand or fall together. answerScript turns away what it can before any player is loaded, then
 * answers a repeated wish from the answers table or hands over to carryOut. That loads the player,
 * runs the command inside one `together` and decides from the reply whether the changes stay.
 * Commands share their state through the Call, and they signal failure by their reply or by an
 * exception, which becomes a refusal here.
 */
#include "localserver/scripts.h"

#include "engine/log.h"
#include "localserver/accounts.h"
#include "localserver/growth.h"

namespace localserver {

const std::vector<Script>& allScripts() {
    // Built once, at the first call; findCommand hands out pointers into this list, so it must not
    // change afterwards.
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
        tacticsTraining(),
        trial(),
        timeRift(),
        arena(),
        grandArena(),
        cave(),
        mockBattle(),
        arenaReplay(),
        guildDefense(),
        guildCooperation(),
        crusade(),
        ordeal(),
        multi(),
        invite(),
        serial(),
        merit(),
        debugTools(),
        weaponForTests(),
        storeOrdeal(),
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

// --- wishes that come again --------------------------------------------------------------------------------

constexpr std::size_t longestWish = 64;

// What the player was told when he wished this the first time.
std::optional<std::string> answerTold(World& world, int account, const std::string& wish) {
    // Requests without a wish can't be recognised as repeats, so they run each time.
    if (wish.empty()) return std::nullopt;
    return world.state
        ->row("SELECT answer FROM answers WHERE mid = ? AND wish = ?", {account, wish})["answer"]
        .text();
}

// Must run inside the same `together` as the command: changes kept without their answer would be
// made again when the wish returns.
void keepAnswer(World& world, int account, const std::string& wish, const std::string& answer) {
    constexpr int kept = 100;  // a wish that was given up may come again after some others
    if (wish.empty()) return;
    world.state->run("INSERT INTO answers (mid, wish, answer) VALUES (?, ?, ?)", {account, wish, answer});
    // OFFSET 100 picks the 101st newest row of this player, and it goes with all older ones. With
    // 100 rows or fewer the subquery is NULL, the comparison matches nothing and nothing is
    // deleted.
    world.state->run(R"(DELETE FROM answers WHERE mid = ? AND id <=
                        (SELECT id FROM answers WHERE mid = ? ORDER BY id DESC LIMIT 1 OFFSET ?))",
                     {account, account, kept});
}

// SQLite counts the rows changed since the connection was opened, so only the difference between
// two calls tells anything.
int changesSoFar(World& world) { return world.state->row("SELECT total_changes() AS n")["n"].whole(); }

// --- one command -------------------------------------------------------------------------------------------

Value run(const Command& command, std::string_view file, Call& call) {
    try {
        return command.run(call);
    } catch (const std::exception& fault) {
        // The details go to the log only; the client gets the plain refusal, which also makes
        // carryOut drop what the command had changed so far.
        report(std::string(file) + " " + std::string(command.name) + ": " + fault.what());
        return refuse("error");
    }
}

// The command with all that it changes, or nothing of it.
std::string carryOut(World& world, const Command& command, std::string_view file, const Form& form,
                     int account) {
    std::string answer;
    bool isMeant = false;
    bool isKept = world.state->together([&] {
        int changes = changesSoFar(world);
        auto known = Player::load(*world.state, account);
        Call call{.world = world,
                  .form = form,
                  .player = known ? *known : newPlayer(world, account),
                  .own = Own(world, account),
                  .isNewPlayer = !known};
        // Now it is right again, and the next point counts from here, also for who only waits.
        bool wasClockAhead = call.player.staminaTime > world.now();
        call.hasRested = recoverStamina(call);
        // Copied after the recovery, so that stamina regained by waiting is no difference and
        // causes no save by itself.
        Player before = call.player;
        Value reply = run(command, file, call);
        answer = wireText(reply);
        // Saved before the changes are counted again, so a command that alters only the player
        // also gets its answer kept.
        if (wasClockAhead || call.player != before) call.player.save(*world.state);
        isMeant = !isRefusal(reply) && !call.isPreview();
        // Who only looked is told anew each time.
        if (isMeant && changesSoFar(world) != changes) keepAnswer(world, account, form.wish, answer);
        return isMeant;
    });
    // The command succeeded but its changes could not be stored, so its answer would promise what
    // isn't there.
    return isMeant && !isKept ? wireText(refuse("error")) : answer;  // the disk is full, for example
}

}  // namespace

std::string answerScript(World& world, std::string_view file, const Form& form) {
    const std::string& name = form.text(form.has("t") ? "t" : "proc");
    const Command* command = findCommand(file, name);
    if (form.wish.size() > longestWish) return wireText(refuse("error"));
    if (!command) {
        report("the server has no such command: " + Value(std::string(file) + " " + name).dump());
        return wireText(refuse("error"));
    }
    int account = accountOf(world, form.device);
    if (!account) return wireText(refuseSaying("このデータは他の端末に引き継がれています。"));
    // The form must name the sender's own account, unless the command is marked as reading others.
    if (form.whole("mid") != account && !command->readsOthers) return wireText(refuse("error"));
    if (auto told = answerTold(world, account, form.wish)) return *told;
    return carryOut(world, *command, file, form, account);
}

}  // namespace localserver
