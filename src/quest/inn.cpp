/*
 * Draws the waiting figure, plays the guide of the first visit, and turns a prepared quest into a
 * room others can join. A room needs two steps in this order: the room link creates it, then the
 * server is told its id. Only when the server agrees does the screen move on to the party. The
 * flag takesRoomAlong_ links that step with leave(), which otherwise gives the room up.
 */
#include "quest/inn.h"

#include "engine/random.h"
#include "engine/tween.h"
#include "server/player_story.h"
#include "server/request.h"
#include "server/room_link.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/screen_pages.h"
#include "ui/main_screen.h"
#include "ui/message.h"
#include "windows/fight_gate.h"
#include "windows/guide/guidance.h"

void Inn::leave() {
    // Reading the flag also resets it, so it spares the room for one departure only.
    if (!std::exchange(takesRoomAlong_, false)) getRoomLink().exitRoom(true);
}

// Somebody who waits for company; she hops when she is touched.
void Inn::enter() {
    constexpr double x = screenWidth / 2 - 123, y = screenHeight / 2 + 58, scale = 0.5;
    // With both ends counted, 85 of 1000 visits bring the rare figure. She smiles one time in six,
    // the other one every second time.
    bool isRare = showRandom().between(1, 1000) <= 85;
    bool isSmiling = isRare ? showRandom().between(1, 6) > 5 : showRandom().between(1, 2) == 1;
    std::string file = std::string("image/document/chara_b/") + (isRare ? "tobrie" : "quenla") +
                       (isSmiling ? "@wara" : "@emi") + ".png";
    // A negative width mirrors the picture. The glow has to use the same sign, or it would face
    // the other way.
    double width = isRare ? scale : -scale;
    portrait_ = Group::make(screen_.listGroup, x, y);
    auto picture = setImage(portrait_, file, 0, 0, scale), glow = setImage(portrait_, file, 0, 0, scale);
    picture->xScale = glow->xScale = width;
    glow->alpha = 0;
    picture->onTap = [=](TouchEvent&) {
        // A tap may come in the middle of a hop. Without this reset the next hop would start and
        // end at whatever height the picture had just reached.
        for (const auto& each : {picture, glow}) {
            cancelTweens(each);
            each->y = 0;
        }
        tweenFrom(picture, {.time = 180, .y = -5});
        glow->xScale = width;
        glow->yScale = scale;
        glow->alpha = 0.6;
        tweenTo(glow, {.time = 250, .xScale = 1.1 * width, .yScale = 1.1 * scale, .alpha = 0});
        return false;
    };
}

void Inn::dimPortrait(double alpha) {
    // The pages call this for a lone player too, for whom enter() made no portrait.
    if (alive(portrait_)) tweenTo(portrait_, {.time = 150, .alpha = alpha});
}

// The first visit: whoever waits here tells how a party is found.
void Inn::introduceOnce() {
    if (!tutorialEndCheck() || checkPlayerFlags("multi1st")) return;
    dimPortrait(0);
    const Spotlight list = {205, 250, 5, 7, "mask_r"}, button = {40, 345, 1.7, 1.2, "mask_r"};
    const NaviPlace waiting = {.x = 37, .y = 298}, beside = {.x = 250, .y = 358};
    showGuide({{"multi1st-1", waiting},
               {"multi1st-2", waiting, list},
               {"multi1st-3", beside, button},
               {"multi1st-4", beside, button},
               {"multi1st-5", {.x = screenWidth / 2, .y = 298}}},
              [&gm = screen_.gm] {
                  // The flag is set at the end, so a guide that was broken off plays again.
                  // Opening the screen anew also brings back the portrait that was faded out
                  // above.
                  setPlayerFlags("multi1st", true);
                  gm.setView("mode_adventure", Value::object({{"multi", true}}));
              });
}

void Inn::gather(const Value& quest, std::function<void()> goBack) {
    constexpr int seats = 5;
    RoomLink& link = getRoomLink();
    // A player who still has a room only leaves it here. No new room is made in this call; he has
    // to start again.
    if (!link.getRoomID().empty()) {
        link.exitRoom(true);
        return screen_.ask("multi.php", command("roomOutDelete"), [goBack](const Value&) { goBack(); },
                           {.onRefusal = tellRoomRefused});
    }
    screen_.gm.nowLoading->playFunc();
    link.createRoomToJoin(
        {.id = game.AID, .roomName = "timeRift", .max = seats},
        [=, this, here = screen_.visit](RoomResult result, const std::string& room) {
            // The answer may come after the screen has gone, so this test must stand before any
            // use of the screen.
            if (here->ended()) return;
            screen_.gm.nowLoading->stopFunc();
            if (result == RoomResult::SUCCESS) return tellRoom(quest, room);
            getRoomLink().exitRoom(true);
            showAlert(result == RoomResult::AUTH_ERROR ? seatStillHeld : "通信状況が良い所で再度お試し下さい",
                      {"OK"}, [goBack](int) { goBack(); });
        });
}

void Inn::tellRoom(const Value& quest, const std::string& room) {
    Value::Members pairs = SpecialQuest::of(quest).roomPairs();
    pairs.insert(pairs.begin(), {"roomid", room});
    pairs.emplace_back("open", 1);
    screen_.ask("multi.php", command("createRoom", pairs),
                [this](const Value& reply) {
                    // Has to be set before the view changes, or leave() would close the very room
                    // the party is to meet in.
                    takesRoomAlong_ = true;
                    screen_.gm.setView("mode_set_party", PartyPost{"multi", reply["open"]}.list(), "left");
                },
                {.onRefusal = tellRoomRefused,
                 .onGiveUp = [] { getRoomLink().exitRoom(true); }});  // nobody could find that room
}
