#include "server/player_story.h"

#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"

void setPlayerStory(int story, bool save, std::function<void()> onDone) {
    if (game.PLAYERSTORY > 0 && game.PLAYERSTORY >= story) return callIf(onDone);
    game.PLAYERSTORY = story;
    if (!save) return;
    getDBdata(scriptURL("tutorial.php"), command("storySave", {{"story", story}}),
              [onDone = std::move(onDone)](const ReplyEvent& event) {
                  auto saved = Value::parse(event.response)["story"].num();
                  if (!saved) return;
                  game.PLAYERSTORY = std::max(game.PLAYERSTORY, int(*saved));
                  callIf(onDone);
              });
}

void setPlayerFlags(const std::string& flag, bool save) {
    if (flag.empty()) return;
    if (game.PLAYERFLAG.empty())
        game.PLAYERFLAG = flag;
    else if (!checkPlayerFlags(flag))
        game.PLAYERFLAG += "[" + flag + "]";
    if (!save) return;
    getDBdata(scriptURL("tutorial.php"), command("flagsSave", {{"flags", flag}}),
              [](const ReplyEvent& event) {
                  if (auto flags = Value::parse(event.response)["flags"].text()) game.PLAYERFLAG = *flags;
              });
}

bool checkPlayerFlags(const std::string& flag) {
    return game.PLAYERFLAG.find("[" + flag + "]") != std::string::npos;
}

// Until the story is told, everybody has heard it.
bool tutorialEndCheck() { return true; }

Services::TutorialShows checkTutorial(bool onlyAsk) {
    if (!onlyAsk) gameMaster().setView("mode_home");
    return {};
}
