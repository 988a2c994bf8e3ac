// The scripts of the game: one file each below scripts/, one small function for each of its commands.
//
// To add a command, write `Value name(Call& call)` and list it at the end of the script's file. To add a
// script, write its file, declare its function here and list it in scripts.cpp. A text as the reply goes out
// as a bare word, anything else as JSON. After a refusal or a preview (check@1) everything is as it
// was: a command needs no care for either.
#pragma once

#include "localserver/call.h"

namespace localserver {

struct Command {
    std::string_view name;
    Value (*run)(Call&);
    bool readsOthers = false;  // `mid` may name another player; the command only reads
};

struct Script {
    std::string_view file;
    std::vector<Command> commands;
};

Script init();
Script playerdata();
Script localdb();
Script deviceProfiles();
Script homeMain();
Script inheriting();
Script rulehelp();
Script gemshop();
Script tutorial();
Script heropage();
Script equipment();
Script equipskill();
Script materialimprove();
Script inventory();
Script mission();
Script dailymission();
Script limitedmission();
Script mainCampaign();
Script campaignBattle();
Script party();
Script gacha();
Script present();
Script loginpresent();
Script specialLoginpresent();
Script news();
Script recovery();
Script store();
Script peddlershop();
Script storeCrusade();
Script campaignSkip();
Script tacticsTraining();
Script trial();
Script timeRift();
Script arena();
Script grandArena();
Script cave();
Script mockBattle();
Script arenaReplay();
Script guildDefense();
Script guildCooperation();
Script crusade();
Script ordeal();
Script multi();
Script invite();
Script serial();
Script merit();
Script debugTools();
Script weaponForTests();
Script storeOrdeal();
Script friends();

const std::vector<Script>& allScripts();
// Runs the command that the form names, for the player whose device has sent it. A wish that comes again
// because its answer was lost gets the first answer, and nothing is done twice.
std::string answerScript(World& world, std::string_view file, const Form& form);

}  // namespace localserver
