// mode_multi: a guest comes in. He types the number of a party; the game server knows its room, the room
// service lets him in, and the party's lobby opens.
#include "engine/tween.h"
#include "server/request.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/screen_pages.h"
#include "ui/general_button.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "windows/fight_gate.h"

namespace {

// Brings a guest from a typed party number, or from a "quick" request without one, into the lobby.
// open() chooses between the keypad and the immediate request; both ask the game server for a room
// id and hand the reply to enterRoomFunc(), which then enters through the room link. Success sets
// battleStartFlag_ before the view changes, so that leave() does not give the room up on the way.
// A failure shows an alert and leads back to an empty keypad.
constexpr double displayY = 96, keysY = 234, distanceX = 70, distanceY = 50;

// Chosen by the server's code when it sent no sentence of its own. An empty or unknown code gets
// the last one.
std::string refusalFor(const std::string& shutOut) {
    if (shutOut == "none" || shutOut == "timeover") return "入室に失敗しました";
    if (shutOut == "max") return "満員です";
    if (shutOut == "start") return "バトル中です";
    return "現在参加できません";
}

class Multi final : public MainScreen {
public:
    Multi() : MainScreen({.tab = "multi", .music = "hero", .ground = "image/ui/bg/multi.png"}) {}

    void open(const Value& post) override;
    void leave() override;

private:
    void clientPage();
    void addKeys();
    void addKey(const Ref<Group>& board, const std::string& label, int place);
    void press(const std::string& label);
    void showNumber();
    void enter();
    void quickEnter();
    void enterRoomFunc(const Value& reply, const std::string& partyNumber, std::function<void()> onEntered);
    void refuse(const std::string& reason);

    // Kept as text, so leading zeros survive: "0042" is sent as typed.
    std::string number_;
    std::size_t longest_ = 4;
    bool battleStartFlag_ = false;  // the room is taken along into the lobby
    Ref<Group> page_;
    Ref<Text> display_;
};

void Multi::open(const Value& post) {
    bgGroup->children().front()->fill = {150, 150, 150};
    post["quick"].isGiven() ? quickEnter() : clientPage();
}

void Multi::leave() {
    game.BUTTONCASE.clear();
    // exchange() reads the flag and resets it in one step, so the room is spared for a single
    // departure only.
    if (!std::exchange(battleStartFlag_, false)) getRoomLink().exitRoom(true);
}

// --- the keypad ------------------------------------------------------------------------------------------

void Multi::clientPage() {
    // This also runs after a refused number, when the old keypad is still there and would
    // otherwise stay beneath the new one.
    del(page_);
    page_ = Group::make(listGroup);
    // Clamped before the cast, as a negative number would turn into a huge size. 0 becomes 1, 20
    // becomes 12.
    longest_ = std::size_t(std::clamp(game.APPMASTERS["roomlink"]["roomNoLength"].whole(4), 1, 12));
    newText(page_, "参加するパーティNoを入力", 186, displayY - 33,
            {.size = 12, .outline = Outline::Kind::dark});
    auto plate = setImage(page_, "image/ui/multi/calc_baseA.png", 160, displayY, 0.5);
    tweenFrom(plate, {.time = 200, .ease = Ease::outBack, .y = displayY - 15});
    display_ = newText(page_, "", 160, displayY, {.size = 34, .color = white});
    number_.clear();
    // Needs display_ and the emptied number_, so it comes after both.
    showNumber();
    addKeys();
    auto button = setImage(page_, "image/ui/button/entryto.png", 160, screenHeight - 120, 0.5);
    Push(button, [this](PressEvent&) { enter(); });
    setTitle(page_, "multi");
    setBackButton(page_, [this](PressEvent&) { gm.setView("mode_adventure", toQuestsTogether()); });
}

void Multi::addKeys() {
    auto board = Group::make(page_, 160, keysY);
    setImage(board, "image/ui/multi/calc_baseB.png", 0, 0, 0.5);
    tweenFrom(board, {.time = 200, .ease = Ease::outBack, .y = keysY + 5, .alpha = 0});
    int place = 0;
    for (const char* label : {"1", "2", "3", "4", "5", "6", "7", "8", "9", "C", "0", "←"})
        addKey(board, label, place++);
}

void Multi::addKey(const Ref<Group>& board, const std::string& label, int place) {
    // Three keys to a row, with the four rows centred on the board. The "0" at place 10 gets
    // column 1 and row 3, hence x 0 and y 75.
    int column = place % 3, row = place / 3;
    double x = distanceX * (column - 1), y = distanceY * (row - 1.5);
    bool isDigit = label[0] >= '0' && label[0] <= '9';
    auto key = makeGeneralButton(
        board, isDigit ? "image/ui/button/button_y_calc.png" : "image/ui/button/button_r_calc.png", x, y,
        label, {.size = 22});
    // The keys come in one after another, the first after 10 ms and the last after 120. The outer
    // columns slide in from the sides and the middle one from below.
    tweenFrom(key, {.time = 200,
                    .delay = 10.0 + 10 * place,
                    .x = x + 15 * (column - 1),
                    .y = column == 1 ? y + 15 : y,
                    .alpha = 0});
    // Inside the class a bare press means the member function, so the global one has to be called
    // with "::".
    Push(key, [=, this](PressEvent&) {
        ::press(key).isCooling = false;  // numbers have the same digit twice
        press(label);
    });
}

void Multi::press(const std::string& label) {
    if (label == "C") {
        number_.clear();
    } else if (label == "←") {
        // pop_back() on an empty string is undefined, hence the test.
        if (!number_.empty()) number_.pop_back();
    } else if (number_.size() < longest_) {
        // Once longest_ is reached, further digits are dropped without a word.
        number_ += label;
    }
    showNumber();
}

void Multi::showNumber() {
    // Spaces are for display only: "123" shows as "1 2 3", while number_ stays as typed for the
    // request. When empty, a faint hint takes the place of the digits.
    std::string digits;
    for (char digit : number_)
        digits += (digits.empty() ? "" : " ") + std::string(1, digit);
    display_->setText(number_.empty() ? "パーティNo" : digits);
    display_->alpha = number_.empty() ? 0.2 : 1;
    fitWidth(display_, 220);
}

// --- coming in -------------------------------------------------------------------------------------------

void Multi::enter() {
    if (number_.empty())
        return makeNoticeWindow(160, 240, 260, 50, {0, 0, 0, 200}, "パーティNoを入力してください");
    // The number is copied into the handler, so the lobby gets the one that was asked for even if
    // keys are pressed meanwhile.
    ask("multi.php", command("getRoomNo", {{"open", number_}}),
        [this, number = number_](const Value& reply) {
            enterRoomFunc(reply, number, [=, this] {
                // Must come before setView(), or leave() would exit the room just entered.
                battleStartFlag_ = true;
                gm.setView("mode_set_party", PartyPost{"multi", number}.list(), "left");
            });
        },
        {.onRefusal = [this](const Value&) {
            showAlert("入室に失敗しました。", {"OK"}, [this](int) { clientPage(); });
        }});
}

// Into any party that still has a place.
void Multi::quickEnter() {
    // Passes on an empty party number, which also tells enterRoomFunc() to leave the number out of
    // its failure message.
    ask("multi.php", command("getRoomNo", {{"quick", 1}}),
        [this](const Value& reply) {
            enterRoomFunc(reply, "", [this] {
                battleStartFlag_ = true;
                gm.setView("mode_set_party", PartyPost{"multi", ""}.list(), "left");
            });
        },
        {.onRefusal = [this](const Value&) { refuse("入室に失敗しました"); }});
}

void Multi::enterRoomFunc(const Value& reply, const std::string& partyNumber,
                          std::function<void()> onEntered) {
    // No room id means no entry. Without "shutOut" there is no reason to tell; with it, the
    // server's errorMsg goes before the words from refusalFor().
    if (!reply.has("roomid")) {
        if (!reply.has("shutOut")) return refuse("入室に失敗しました。");
        std::string reason = reply["errorMsg"].text("");
        return refuse(reason.empty() ? refusalFor(reply["shutOut"].text("")) : reason);
    }
    gm.nowLoading->playFunc();
    getRoomLink().enterRoom({.id = game.AID, .type = "enter", .roomid = reply["roomid"].text("")},
                            [=, this, here = visit](RoomResult result, const std::string&) {
                                // The room service may answer after the player has left this
                                // screen. Then neither the loading sign nor the view is touched,
                                // since both may belong to another screen by now.
                                if (here->ended()) return;
                                gm.nowLoading->stopFunc();
                                if (result == RoomResult::SUCCESS) return onEntered();
                                if (result == RoomResult::AUTH_ERROR) return refuse(seatStillHeld);
                                refuse(partyNumber.empty()
                                           ? "参加に失敗しました"
                                           : "パーティNo." + partyNumber + "\nへの参加に失敗しました");
                            });
}

// Everything begins anew, without a room.
void Multi::refuse(const std::string& reason) {
    // Opened without a post, so even a failed "quick" attempt ends at the keypad and is not
    // repeated by itself.
    showAlert(reason, {"OK"}, [this](int) { gm.setView("mode_multi"); });
}

}  // namespace

std::unique_ptr<View> makeMulti() { return std::make_unique<Multi>(); }
