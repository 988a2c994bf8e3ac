/*
 * Runs the lobby in which a party gathers, picks heroes and sets out. The constructor starts
 * load(), which fetches the room's record and then its quest; showPage() builds the page only
 * after both. A chosen hero goes to the server through askRoom() and is told to the others with
 * send() once accepted, while draw() derives the slots and buttons from party_, sheets_ and the
 * flags. asked_ counts the room requests still open, and the list of members is sent only when it
 * is zero. The destructor gives the room up unless battleStartFlag_ says that the battle has taken
 * it over.
 */
#include "coop/room_lobby.h"

#include "server/request.h"
#include "server/room_link.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/screen_pages.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/stamps.h"
#include "ui/waiting_plate.h"
#include "windows/fight_gate.h"
#include "windows/hero_picker.h"
#include "windows/posing_figure.h"
#include "windows/quest_detail.h"

namespace {

constexpr double startY = 376;
constexpr double again = 5000;  // ms between two words that might have been lost

// For a guest the owner's id comes as text. If it can't be read the result is 0, which is also the
// mid of an empty place and so matches no member.
int hostOf(const RoomLink& link) {
    return link.getHostFlag() ? game.AID : int(parseNumber(link.getOwnerID()).value_or(0));
}

// Bounded above by mostMembers, because a party could never reach a higher minimum. A missing
// setting counts as 3.
int leastMembers() { return std::clamp(game.APPMASTERS["roomlink"]["minQty"].whole(3), 1, int(mostMembers)); }

}  // namespace

// party_ is built from self_ and hostId_. Members are initialised in the order of their
// declaration, so both must stay declared before it in the class.
RoomLobby::RoomLobby(MainScreen& screen)
    : screen_(screen),
      self_(game.AID),
      isHost_(getRoomLink().getHostFlag()),
      least_(leastMembers()),
      hostId_(hostOf(getRoomLink())),
      roomId_(getRoomLink().getRoomID()),
      party_(self_, hostId_, game.NAME) {
    game.MULTI_MODE = true;
    game.BUTTONCASE = "multi";
    load();
}

RoomLobby::~RoomLobby() {
    game.MULTI_MODE = false;
    closeStampWindow();
    setInfomation("del");
    // Taken off before the lobby is gone, so that no later word from the room reaches it.
    getRoomLink().setNotificationListner(RoomLink::Listeners::none());
    if (!battleStartFlag_) getRoomLink().exitRoom(true);
}

// Sends a wish about this room, with the room id put in front of the pairs. Each of the three
// outcomes lowers asked_ again; a path that missed it would hold back registerMembers() and keep
// the loading sign up for good.
void RoomLobby::askRoom(const std::string& wish, Pairs pairs, Asking::Take show) {
    pairs.insert(pairs.begin(), {"roomid", roomId_});
    asked_++;
    screen_.ask("multi.php", command(wish, pairs),
                [this, show = std::move(show)](const Value& reply) {
                    // Runs before settle(), so a request made inside `show` is already counted
                    // when this one is taken off: 1 becomes 2, then 1, and the list of members
                    // keeps waiting.
                    show(reply);
                    settle();
                },
                {.onRefusal =
                     [this, isPick = wish.ends_with("Chara")](const Value& reply) {
                         isPick ? NetworkErrorMessage() : tellRoomRefused(reply);
                         settle();
                     },
                 .onGiveUp =
                     [this, wish] {
                         // Only the list of members is remembered for another try. settle() is
                         // avoided here because it would send the list again at once.
                         if (wish == "enter") mustRegister_ = true;
                         asked_--;  // and again a little later
                     }});
}

void RoomLobby::settle() {
    asked_--;
    // With two requests open, the first answer brings asked_ to 1 and registerMembers() merely
    // keeps its flag; the second brings it to 0 and the list goes out.
    if (mustRegister_) registerMembers();
}

void RoomLobby::load() {
    if (roomId_.empty()) return end("パーティが解散されました");
    screen_.ask("multi.php", command("get", {{"roomid", roomId_}}),
                [this](const Value& reply) {
                    // Kept first, since the quest request below is made from it and showPage()
                    // reads the party number from it.
                    record_ = reply["get"];
                    Value::Members pairs = SpecialQuest::of(record_).pairs();
                    pairs.emplace_back("multi", "true");
                    pairs.emplace_back("mode", "multi");
                    screen_.ask("ordeal.php", command("prepare", pairs),
                                [this](const Value& quest) {
                                    quest_ = quest;
                                    showPage();
                                },
                                {.onRefusal = [this](const Value& refusal) { end(refusalText(refusal)); }});
                },
                {.onRefusal = [this](const Value&) { end("パーティが解散されました"); }});
}

// --- the page --------------------------------------------------------------------------------------------

void RoomLobby::showPage() {
    page_ = Group::make(screen_.listGroup);
    makeCampainDetailWindow(
        screen_, quest_,
        {.simple = true, .isSpecial = true, .roomNo = record_["open"].text(""), .isHost = isHost_});
    slots_ = std::make_unique<LobbySlots>(page_, [this](int place) { choose(place); });
    power_ = Group::make(page_);
    stamps_ = Group::make(page_);
    addButtons();
    // From here on news may lead to draw(), which uses the slots, the power group and the buttons
    // without checking them. They all have to exist by now.
    listen();
    every(again, screen_.visit, [this] { sayAgain(); });
    // The host is in the party from the start and can draw and register at once. A guest sees the
    // loading sign until draw() finds him among the members, and speaks up now without waiting for
    // the timer.
    if (isHost_) {
        updatePartyMember();
        return registerMembers();
    }
    screen_.gm.nowLoading->playFunc();
    sayAgain();
}

void RoomLobby::addButtons() {
    auto leave = setImage(page_, isHost_ ? "image/ui/multi/bt_exitA.png" : "image/ui/multi/bt_exitB.png", 36,
                          startY, 0.5);
    Push(leave, [this](PressEvent&) { askToLeave(); });
    newStampButton(page_, [this](const std::string& name) { sendStamp(name); });
    startButton_ = setImage(page_, isHost_ ? "image/ui/button/startA.png" : "image/ui/button/startB.png", 160,
                            startY, 0.5);
    Push(startButton_, [this](PressEvent&) { isHost_ ? start() : toggleReady(); });
    // A guest has two buttons on the same spot, one to be ready and one to take it back. draw()
    // shows at most one of them.
    if (isHost_) return;
    auto cancelButton = makeGeneralButton(page_, "image/ui/button/button_r.png", 160, startY, "準備解除");
    Push(cancelButton, [this](PressEvent&) { toggleReady(); });
    startCancelButton_ = cancelButton;
    startCancelButton_->visible = false;
}

// The heroes as their owners have equipped them. Answers come in any order: each only adds what it knows.
void RoomLobby::updatePartyMember() {
    std::vector<std::string> wanted;
    // A hero is named by owner and number, as in "812-40", and the request strings them together
    // as "812-40*977-12*". draw() looks the sheets up by the same key.
    for (const LobbyMember& member : party_.members())
        if (member.mid) wanted.push_back(std::to_string(member.mid) + "-" + std::to_string(member.chara));
    screen_.ask("heropage.php",
                "proc@otherHero&mid@" + std::to_string(self_) + "&data@" + joined(wanted, "*") + "*",
                [=, this](const Value& sheets) {
                    for (const std::string& who : wanted)
                        sheets_.set(who, sheets.has(who) ? sheets[who] : Value::object());
                    draw();
                },
                {.loading = false});
}

void RoomLobby::draw() {
    // The loading sign stays while anything is outstanding: a request, an answer to the ready
    // button, or the player's own place in the party.
    bool mustWait = isWaiting_ || isAnswerDue_ || asked_ || !party_.isIn(self_);
    if (!mustWait) screen_.gm.nowLoading->stopFunc();
    const LobbyMembers members = party_.members();
    std::array<LobbySlot, mostMembers> slots;
    double power = 0;
    bool amReady = false;
    for (std::size_t i = 0; i < mostMembers; i++) {
        LobbySlot& slot = slots[i];
        slot.isNeeded = int(i) < least_;
        const LobbyMember member = i < members.size() ? members[i] : LobbyMember();
        // After the lock the host may fill a place that is empty or already holds a filler of his
        // own, but not the first. With one guest at index 1, filling begins at index 2.
        bool isFillable = isHost_ && isLocked_ && i > 0 && (!member.mid || member.mid == self_);
        if (isFillable) slot.button = LobbySlot::Button::fill;
        if (!member.mid) continue;
        slot.isTaken = true;
        slot.isHost = i == 0;
        slot.isOwn = member.mid == self_;
        // The host has no ready button, so his place counts as ready.
        slot.isReady = slot.isHost || member.standby == "ok";
        slot.name = party_.nameOf(member.mid);
        // A place the host may fill also carries his mid once filled. It is left out here, so that
        // it neither sets amReady nor loses its fill button.
        if (slot.isOwn && !isFillable) {
            amReady = member.standby == "ok";
            if (!isLocked_ && !amReady) slot.button = LobbySlot::Button::choose;
        }
        const Value& sheet = sheets_[std::to_string(member.mid) + "-" + std::to_string(member.chara)];
        // Until the sheet has come, the place shows name and state without a hero, and its power
        // is not in the sum.
        if (!member.hasHero() || sheet.isAbsent()) continue;
        slot.hero = PartyMember{.chara = member.chara,
                                .look = dressedAs(sheet),
                                .maxhp = sheet["maxhp"].num(0),
                                .power = sheet["power"].num(0)};
        power += slot.hero->power;
    }
    slots_->show(slots);
    power_->clear();
    Rectangle::make(power_, 214, 329, 56, 23, {0, 0, 0, 150}, 6);
    newText(power_, getWord("power"), 242, 335, {.size = 8, .color = Color{255, 225, 110}});
    fitWidth(newLabel(power_, number_format(power), 242, 345, 11), 52);
    // The host has no startCancelButton_, so he must not get past this line.
    if (isHost_) return;
    startButton_->visible = !amReady && !isAnswerDue_;
    startCancelButton_->visible = amReady && !isAnswerDue_;
}

// --- heroes ----------------------------------------------------------------------------------------------

void RoomLobby::choose(int place) {
    PartyPlaces own = {};
    const LobbyMembers members = party_.members();
    // Only the player's own heroes are handed to the picker; places of other members stay empty.
    for (std::size_t i = 0; i < std::min(members.size(), own.size()); i++)
        if (members[i].mid == self_ && members[i].hasHero()) own[i] = members[i].chara;
    closeStampWindow();  // it would lie over the picker
    openHeroPicker(screen_, {.party = own,
                             .onPick = [=, this](int hero) { pick(place, hero); },
                             .onLook = [this](const Value& hero) { heroPopup_.open(self_, hero); },
                             .isTogether = true});
}

void RoomLobby::pick(int place, int hero) {
    // Once locked, a place above 1 is a filler and tells the server its index. Any other pick is
    // the player's own hero.
    bool isFilling = isLocked_ && place > 1;
    Pairs pairs = {{"chara", hero}};
    if (isFilling) pairs.emplace_back("index", place);
    // party_ changes only after the server has agreed, so a refused pick leaves nothing to undo.
    askRoom(isFilling ? "setSubChara" : "setChara", std::move(pairs), [=, this](const Value&) {
        if (isFilling) {
            party_.fill(place, hero);
            send(party_.tellFilled());
        } else {
            party_.choose(hero);
            send(party_.tellChoice());
        }
        updatePartyMember();
    });
}

void RoomLobby::toggleReady() {
    if (!party_.own().hasHero()) return makeNotice("キャラクターが選択されていません");
    party_.setReady(party_.own().standby != "ok");
    // While this is set, draw() keeps both buttons hidden and the loading sign up, so the player
    // cannot switch again before the answer.
    isAnswerDue_ = true;
    screen_.gm.nowLoading->playFunc();
    startButton_->visible = startCancelButton_->visible = false;
    send(party_.tellReady());
}

// --- the host sets out -----------------------------------------------------------------------------------

// One list at a time, and none while a place is being filled: an older one must not come last.
void RoomLobby::registerMembers() {
    // With requests open the call only leaves this note, and settle() comes back to it. Otherwise
    // the flag is cleared and the list goes out now.
    mustRegister_ = asked_ > 0;
    if (mustRegister_) return;
    Pairs pairs;
    const LobbyMembers members = party_.members();
    for (std::size_t i = 0; i < members.size(); i++) {
        if (!members[i].mid) continue;
        // Numbered from 1 by place, and an empty place keeps its number: members at index 0 and 2
        // are sent as player1 and player3.
        pairs.emplace_back("player" + std::to_string(i + 1), members[i].mid);
        pairs.emplace_back("chara" + std::to_string(i + 1), members[i].chara);
    }
    askRoom("enter", std::move(pairs), [this](const Value&) { send(party_.tellChoice()); });
}

void RoomLobby::start() {
    if (mustRegister_) return registerMembers();  // the server did not hear who is there
    // The start button leads through two stages. Before the lock a fit party is asked whether to
    // settle on these members; after it, once the places are filled, whether to go. The other
    // cases only tell what is still wanting.
    switch (checkDeparture(party_.members(), least_, isLocked_)) {
        case Departure::tooFew:
            return makeNotice("最低" + std::to_string(least_) + "人以上で出発できます");
        case Departure::leaderUndecided:
            return makeNotice("出撃キャラを選択してください");
        case Departure::notReady:
            return makeNotice("準備完了できていないメンバーがいます");
        case Departure::mustFill:
            return makeNotice("補充キャラを選んで下さい");
        case Departure::askToLock:
            return showAlert("このメンバーで確定して\n残りの出撃キャラを選択しますか？", {"はい", "いいえ"},
                             [this](int selected) {
                                 if (selected == 0) lock();
                             });
        case Departure::askToGo:
            return showAlert("このメンバーで出発しますか?", {"はい", "いいえ"}, [this](int selected) {
                if (selected == 0) setOut();
            });
    }
}

void RoomLobby::lock() {
    send("QuestStartStay", {{"mid", self_}});
    askRoom("lockRoom", {}, [this](const Value& reply) {
        // An answer without "roomid" counts as a refusal although it came as a normal reply, and
        // the party stays open.
        if (!reply.has("roomid")) return tellRoomRefused(reply);
        isLocked_ = true;
        // Ends in draw(), which now offers the fill buttons.
        updatePartyMember();
    });
}

void RoomLobby::setOut() {
    send("QuestStartWait", {{"mid", self_}});
    askRoom("queststart", {}, [this](const Value& reply) {
        // As in lock(), the reply counts only if it has the expected field. Without "stageType"
        // nobody is sent into battle.
        if (!reply.has("stageType")) return tellRoomRefused(reply);
        Value quest = Value::object();
        SpecialQuest::of(reply).describe(quest);
        enterBattle(quest, true);
    });
}

void RoomLobby::enterBattle(const Value& quest, bool isHost) {
    Value post = Value::object();
    handOnQuest(quest, post);
    post.set("multi", true);
    post.set("multiHost", isHost);
    post.set("mAID", self_);
    post.set("hostID", hostId_);
    post.set("nameList", party_.names());
    // After the battle the host returns to the quests and a guest to the keypad.
    post.set("endScene", isHost ? "mode_adventure" : "mode_multi");
    post.set("endScenePost", isHost ? Value::object({{"multi", true}}) : Value::object());
    GameMaster& gm = screen_.gm;
    gm.nowLoading->stopFunc();
    setInfomation("del");
    game.MULTI_MODE = false;
    // Set before the battle opens: the destructor then keeps the room, and end() ignores late news
    // that the party is over.
    battleStartFlag_ = true;
    goToBattle(std::move(post), isHost ? "slash" : "");
}

// --- leaving ---------------------------------------------------------------------------------------------

void RoomLobby::askToLeave() {
    showAlert(
        isHost_ ? "パーティを解散します\n\nよろしいですか？" : "パーティから退出します\n\nよろしいですか？",
        {"はい", "いいえ"}, [this](int selected) {
            if (selected == 0) leaveParty();
        });
}

void RoomLobby::leaveParty() {
    game.MULTI_MODE = false;
    // Set before the room is left, so that a call of end() caused by leaving shows no alert and
    // changes no view.
    hasEnded_ = true;
    getRoomLink().exitRoom(true);
    getDBdata(scriptURL("multi.php"), command("roomOutDelete"));
    screen_.gm.setView("mode_adventure", toQuestsTogether());
}

// There is no party any more.
void RoomLobby::end(const std::string& reason) {
    // Only the first reason is shown, as exchange() marks the end while testing for it. Once the
    // battle has begun or the player has left by himself, nothing happens.
    if (battleStartFlag_ || std::exchange(hasEnded_, true)) return;
    setInfomation("del");
    screen_.gm.nowLoading->stopFunc();
    getRoomLink().exitRoom(true);
    screen_.gm.front_message->clear();  // a question that is open would hold this one back
    // Captures the game master and not the lobby, which may be gone by the time the player presses
    // OK.
    showAlert(reason, {"OK"}, [&gm = screen_.gm](int) {
        game.MULTI_MODE = false;
        gm.setView("mode_multi");
    });
}

// The view must really be a MainScreen, as the cast does not check it. The shared_ptr<void> still
// runs the destructor of RoomLobby when its last holder lets go, and this should happen while the
// screen exists, since the lobby keeps working on it.
std::shared_ptr<void> openRoomLobby(View& view) {
    return std::make_shared<RoomLobby>(static_cast<MainScreen&>(view));
}
