#include "server/player_story.h"

#include "server/request.h"
#include "shell/game_state.h"

namespace {

// Whoever waits for the reply can't go on without it, so he may ask again.
void saveStory(int story, std::function<void()> onDone) {
    getDBdata(scriptURL("tutorial.php"), command("storySave", {{"story", story}}),
              [story, onDone = std::move(onDone)](const ReplyEvent& event) {
                  if (auto saved = event.reply["story"].num()) {
                      game.PLAYERSTORY = std::max(game.PLAYERSTORY, int(*saved));
                      return callIf(onDone);
                  }
                  if (onDone)
                      callIf(services.showAlert, "通信エラーが発生しました\n\nもう一度送信します",
                             std::vector<std::string>{"OK"}, [=](int) { saveStory(story, onDone); });
              });
}

}  // namespace

void setPlayerStory(int story, bool save, std::function<void()> onDone) {
    if (game.PLAYERSTORY > 0 && game.PLAYERSTORY >= story) return callIf(onDone);
    game.PLAYERSTORY = story;
    if (save) saveStory(story, std::move(onDone));
}

void setPlayerFlags(const std::string& flag, bool save) {
    if (flag.empty()) return;
    if (game.PLAYERFLAG.empty())
        game.PLAYERFLAG = flag;
    else if (!checkPlayerFlags(flag))
        game.PLAYERFLAG += "[" + flag + "]";
    if (!save) return;
    game.unsavedFlags.insert(flag);
    getDBdata(scriptURL("tutorial.php"), command("flagsSave", {{"flags", flag}}),
              [flag](const ReplyEvent& event) {
                  game.unsavedFlags.erase(flag);
                  if (auto flags = event.reply["flags"].text()) renewPlayerFlags(*flags);
              });
}

void renewPlayerFlags(const std::string& flags) {
    game.PLAYERFLAG = flags;
    for (const std::string& flag : game.unsavedFlags)
        if (!checkPlayerFlags(flag)) game.PLAYERFLAG += "[" + flag + "]";
}

bool checkPlayerFlags(const std::string& flag) {
    return game.PLAYERFLAG.find("[" + flag + "]") != std::string::npos;
}

bool tutorialEndCheck() { return game.PLAYERSTORY >= StoryStep::over; }

Services::TutorialShows checkTutorial(bool onlyAsk) { return services.checkTutorial(onlyAsk); }
