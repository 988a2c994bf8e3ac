/*
 * Ties a battle that is shared through a room to its Lockstep and to the screen. The constructor
 * takes over the room link's callbacks, begin creates the Lockstep and feeds it the messages kept
 * until then, and show goes on alone or asks who is present, a host telling the server first.
 * Afterwards messages pass through hear to the Lockstep, and each call of frame brings countdown,
 * waiting words and revival offer in line with its state. begin must come before show, frame and
 * takeDamage, which use lockstep_ without a check.
 */
#include "battle/coop/coop_fight.h"

#include "server/request.h"
#include "server/room_link.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/stamps.h"

namespace {

constexpr const char* aloneNow = "通信が切断しました\nソロモードに切り替わります";

}  // namespace

// host_ is worked out from self_, so self_ must be declared before it in the class: members are
// initialised in that order.
CoopFight::CoopFight(const BattlePost& post, Owner visit)
    : post_(post),
      visit_(std::move(visit)),
      self_(game.AID),
      host_(post.isHost ? self_ : post.post["hostID"].whole()),
      roomId_(getRoomLink().getRoomID()) {
    getRoomLink().setNotificationListner(
        {.receiveFunc = [this](int sender, const Value& message) { hear(sender, message); },
         .enemyJoinFunc = [](const std::string&, const std::string&) {},
         .enemyLeftFunc =
             [this](const std::string& user, const std::string&) {
                 int who = int(parseNumber(user).value_or(0));
                 // Before begin only the host's leaving matters. It is noted in isRoomLost_, and
                 // show then goes on alone.
                 if (lockstep_)
                     lockstep_->onLeft(who);
                 else if (who == host_)
                     isRoomLost_ = true;
             },
         .resumeDisconnectFunc =
             [this] {
                 isRoomLost_ = true;
                 if (lockstep_) lockstep_->goAlone();
             }});
}

CoopFight::~CoopFight() {
    closeStampWindow();
    // With show_ empty, tellAlone and drawStampObjFunc return at once, should handing over call
    // them. The listeners hold `this`, so they are replaced before the object is gone.
    show_ = nullptr;
    handOver();
    getRoomLink().setNotificationListner(RoomLink::Listeners::none());
    getRoomLink().exitRoom(true);
}

void CoopFight::begin(Battle& battle, Seats seats) {
    battle_ = &battle;
    seats_ = std::move(seats);
    lockstep_ = std::make_unique<Lockstep>(
        battle, Lockstep::Party{seats_, self_, host_},
        Lockstep::Links{
            .send = [](const Value& message) { getRoomLink().send(message); },
            .leaveRoom = [] { getRoomLink().exitRoom(true, false); },
            .setHost = [](bool isHost) { getRoomLink().setHostFlag(isHost); },
            .onWait = [this](bool isWaiting) { isWaiting_ = isWaiting; },
            .onAlone = [this] { tellAlone(); },
            .onStamp = [this](int mid, const std::string& name) { drawStampObjFunc(mid, name); }});
    // The kept messages are replayed in the order they came. From here on hear passes new ones
    // straight on, so early_ stays empty.
    for (const auto& [sender, message] : std::exchange(early_, {}))
        lockstep_->receive(sender, message);
}

void CoopFight::show(BattleShow& show, const Ref<Group>& layer, std::function<void()> retreat) {
    show_ = &show;
    layer_ = layer;
    retreat_ = std::move(retreat);
    newStampButton(show.hud().layers().counters, [this](const std::string& name) {
        drawStampObjFunc(self_, name);
        lockstep_->sendStamp(name);
    });
    if (isRoomLost_ || roomId_.empty()) return lockstep_->goAlone();
    // Whoever left while the screens changed was heard by nobody.
    post_.isHost ? letGuestsIn() : askWhoIsThere();
}

// The server has dealt out the fight: now they can ask for the same one.
void CoopFight::letGuestsIn() {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("multi.php"), command("battlestart", {{"roomid", roomId_}}),
              [this, here = visit_](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  // The answer may come after the visit is over. `here` is the lambda's own copy,
                  // so it can be asked before anything of this object is touched.
                  if (here->ended()) return;
                  if (event.reply["result"].text("") != "tmpDatasOK") return NetworkErrorMessage();
                  Value message = Value::object({{"type", "QuestStart"}, {"start", true}});
                  handOnQuest(post_.post, message);
                  getRoomLink().send(message);
                  // Stays false if the server refuses, and handOver then has the host leave the
                  // room.
                  areGuestsIn_ = true;
                  lockstep_->open();
                  askWhoIsThere();
              });
}

void CoopFight::askWhoIsThere() {
    getRoomLink().getRoomInfo("", [this, here = visit_](RoomResult result, const RoomInfo& info) {
        if (here->ended() || result != RoomResult::SUCCESS) return;
        std::vector<int> present;
        for (const std::string& user : info.users)
            present.push_back(int(parseNumber(user).value_or(0)));
        lockstep_->onPresent(present);
    });
}

void CoopFight::hear(int sender, const Value& message) {
    if (lockstep_) return lockstep_->receive(sender, message);
    if (sender == host_ && message.has("roomDelete")) isRoomLost_ = true;
    // Before begin, messages with "ch" are kept up to this number and later ones are dropped, so a
    // long wait can't fill the memory.
    constexpr std::size_t mostKept = 1000;
    if (message.has("ch") && early_.size() < mostKept) early_.emplace_back(sender, message);
}

void CoopFight::handOver() {
    // Guests who still stand in the lobby can't go on without him.
    if (post_.isHost && !areGuestsIn_) getRoomLink().exitRoom(true);
    if (lockstep_) lockstep_->handOver();
}

// As long as the Lockstep has no statistics, the outcome keeps its own counts. Otherwise both
// sides are replaced as a whole, not added up.
void CoopFight::takeDamage(BattleOutcome& outcome) const {
    const Value& told = lockstep_->damageStats();
    if (!told.isObject()) return;
    for (auto [side, dealt] :
         {std::pair("player", &outcome.damagePlayer), std::pair("enemy", &outcome.damageEnemy)}) {
        dealt->clear();
        for (const auto& [name, damage] : told[side].members())
            (*dealt)[name] = damage.num(0);
    }
}

BattleShow::Together CoopFight::controls() {
    return {.callSpecial = [this](Actor& actor) { lockstep_->callSpecial(actor); },
            .setAuto = [this](bool on) { lockstep_->setAuto(on); },
            .owns = [this](const Actor& actor) { return lockstep_->owns(actor); },
            .isMissing = [this](const Actor& actor) { return lockstep_->isMissing(actor); }};
}

// --- what the player sees of the others --------------------------------------------------------------------

void CoopFight::showWait() {
    std::string words = isWaiting_                  ? "全員揃うまで待っています"
                        : lockstep_->isHostSilent() ? "リーダーの応答を待っています"
                                                    : "";
    // exchange stores the new words and returns the old ones, so the label is rebuilt only when
    // they change. Empty words just remove it.
    if (std::exchange(waitWords_, words) == words) return;
    del(waitText_);
    // In the middle of a fight the words stand below the fighters.
    if (!words.empty())
        waitText_ = newText(show_->hud().layers().counters, words, 160, isWaiting_ ? 240 : 335,
                            {.size = 15, .outline = Outline::Kind::dark});
}

void CoopFight::tellAlone() {
    if (show_ && !battle_->isOver() && !visit_->ended())
        makeNoticeWindow(160, 65, 240, 50, {0, 0, 0, 200}, aloneNow);
}

void CoopFight::drawStampObjFunc(int mid, const std::string& name) {
    auto seat = std::ranges::find(seats_, mid, &Lockstep::Seat::mid);
    if (!show_ || seat == seats_.end()) return;
    // Seats count from 0, faces from 1. A player with several seats has his stamp shown at the
    // first of them.
    auto place = show_->faceOf(int(seat - seats_.begin()) + 1);
    if (place) drawStamp(show_->hud().layers().counters, place->x, place->y - 130, name);
}

// While the own heroes are down and nothing is paid, an offer stands open. Once paid, it closes
// and a waiting text takes its place until they stand again or the fight stops running.
void CoopFight::frame() {
    showCountDown();
    showWait();
    bool isFallen = battle_->isRunning() && lockstep_->isRunning() && lockstep_->areOwnHeroesDown();
    bool isAwaited = isFallen && lockstep_->isRevivalPaid();
    if (offer_ && (!isFallen || isAwaited)) offer_->close();
    // An offer that is done without payment is followed by a new one as long as they lie there.
    if (isFallen && !isAwaited && (!offer_ || offer_->isDone())) offerRevival();
    if (!isAwaited)
        del(reliveStay_);
    else if (!alive(reliveStay_))
        reliveStay_ = newText(layer_, "復活申請中", 160, 330, {.size = 12, .color = white});
}

void CoopFight::showCountDown() {
    int seconds = lockstep_->secondsLeft();
    // Drawn anew only when the second changes. A negative number means that no countdown runs,
    // while 0 is still shown.
    if (std::exchange(shownSeconds_, seconds) == seconds) return;
    del(countDown_);
    if (seconds < 0) return;
    countDown_ = Group::make(gameMaster().now_front);
    newText(countDown_, "ルーム解散まで", 160, 130, {.size = 20, .outline = Outline::Kind::dark});
    newText(countDown_, std::to_string(seconds), 160, 170, {.size = 25, .outline = Outline::Kind::dark});
}

// --- the own hero has fallen -------------------------------------------------------------------------------

void CoopFight::offerRevival() {
    // Must be asked before offer_ is replaced below. If the answer to a purchase was lost, the new
    // offer goes straight to buying instead of opening with the question.
    bool mayHavePaid = offer_ && offer_->hasLostAnswer();
    // A player can hold several seats: with two of them, the terms are for two heroes.
    auto own = std::ranges::count(seats_, self_, &Lockstep::Seat::mid);
    offer_ = std::make_shared<ContinueOffer>(
        layer_, visit_,
        ContinueOffer::Answers{.paid = [this] { lockstep_->revive(); }, .gaveUp = retreat_, .openShop = {}},
        ContinueTerms{.mode = "multi",
                      .heroes = int(own),
                      .retreat = "撤退しますか？",
                      .y = 290,  // "はい" well above the faces that are tapped for specials
                      .isVeiled = false,
                      .isMoot = [this] { return !battle_->isRunning() || !lockstep_->areOwnHeroesDown(); }});
    mayHavePaid ? offer_->buy() : offer_->open();
}
