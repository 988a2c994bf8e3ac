// A real fight, five heroes against five monsters, with all that shows of it.
#include "app/start_game.h"
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/network.h"
#include "shell/game_master.h"
#include "tests/battle/fight_screen.h"

void fight() {
    Engine engine(withAssets());
    // Each request gets an error as its answer, so the scene needs no server.
    answerRequestsBy([](const WebRequest&) { return WebReply{.isError = true}; });
    RunningGame game(engine, {});
    registerFightScreen();
    // A billion hit points for each monster keep the whole group standing through the 200 frames
    // of approach and the 630 that printFrames runs.
    Value post = Value::parse(R"({"lv": 30, "auto": 1, "time": 1000, "ground": ["forest"],
        "heroes": [10001, 10002, 10003, 10005, 10009],
        "waves": [[{"no": 20004, "maxhp": 1e9, "hp": 1e9}, {"no": 20010, "maxhp": 1e9, "hp": 1e9},
                   {"no": 20012, "maxhp": 1e9, "hp": 1e9}, {"no": 20027, "maxhp": 1e9, "hp": 1e9},
                   {"no": 20501, "maxhp": 1e9, "hp": 1e9}]]})");
    // One call of setView need not be enough, so it is repeated before each frame until the game
    // master names the fight as its view.
    while (gameMaster().nowViewName() != "mode_fight") {
        gameMaster().setView("mode_fight", post);
        engine.frame();
    }
    for (int i = 0; i < 200; i++)  // until they have met
        engine.frame();
    printFrames("fight-frame", engine);
    print("fight-calls", engine.drawCalls(), "calls");
}
