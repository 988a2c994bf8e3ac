/*
 * Leads the player through a paid revival as a loop of server requests and questions: a wait, a
 * price, a yes or no, then the purchase or the retreat. Refusals, network errors and second
 * thoughts mostly lead back to the price. The callbacks hold a shared pointer to the offer, so it
 * lives on while a request or a question is pending, even if its owner has let go. It ends through
 * answer(), which runs one of the owner's actions, or through close(), which runs none.
 */
#include "battle/flow/continue_offer.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/message.h"

namespace {

// Whoever was still tapping for the fight can read a question before a tap beside it closes it.
constexpr double readable = 1200;

}  // namespace

ContinueOffer::ContinueOffer(const Ref<Group>& layer, Owner visit, Answers answers, ContinueTerms terms)
    : cover_(Rectangle::make(layer, -50, -50, 420, 580, {100, 0, 0, 200})),
      visit_(std::move(visit)),
      answers_(std::move(answers)),
      terms_(std::move(terms)) {
    cover_->alpha = 0.01;
    touchOff(cover_);
    if (!terms_.isVeiled) tweenTo(cover_, {.time = 300, .alpha = 0.1});
}

// Preview and purchase send the same pairs; only "check" tells them apart. With the default terms
// the preview carries cnt 1, mode solo, char 1 and check 1.
std::string ContinueOffer::recoverRequest(bool isPreview) const {
    Value::Members pairs = {{"cnt", 1}, {"mode", terms_.mode}, {"char", terms_.heroes}};
    if (isPreview) pairs.push_back({"check", 1});
    return command("recoverGem", pairs);
}

// Does nothing after an answer() or an earlier close(), as both set isClosed_. A purchase under
// way is not called back: isBuying_ stays set until its reply, and isDone() waits for that.
void ContinueOffer::close() {
    if (std::exchange(isClosed_, true)) return;
    del(cover_);
    gameMaster().front_message->clear();
}

void ContinueOffer::open() {
    // Looks again every second while a message is open. A close() in the meantime doesn't stop
    // this timer; askPrice() then finds the offer over and returns.
    after(1000, visit_, [self = shared_from_this()] {
        // One question at a time: the menu's comes to its answer first.
        alive(game.Message) ? self->open() : self->askPrice();
    });
}

void ContinueOffer::askPrice() {
    if (isOver()) return;
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("playerdata_proc.php"), recoverRequest(true),
              [self = shared_from_this()](const ReplyEvent& event) {
                  // Stops before the early return, or the loading sign would outlive a closed
                  // offer.
                  gameMaster().nowLoading->stopFunc();
                  if (self->isOver()) return;
                  const Value& price = event.reply;
                  // A reply that speaks of gems and names a price is offered whatever its result
                  // says, so that a shortage can lead to the shop and isn't taken for a refusal.
                  bool isShort = event.response.find("Gem") != std::string::npos && price.has("useGem");
                  std::string result = price.isObject() ? price["result"].text("") : "error";
                  if (!isShort && result == "error") return self->tryAgain();
                  if (!isShort && result != "OK") return self->answer(self->answers_.gaveUp);
                  self->offer(price);
              });
}

void ContinueOffer::offer(const Value& price) {
    std::string gems = getWord("gem");
    std::string question = gems + price["useGem"].text("") + "個で復活しますか？\n現在の所持数 " +
                           price["beforeGem"].text("") + "個";
    // With 3 gems in hand and a price of 5 a yes opens the shop; with 5 in hand it buys.
    bool isShort = price["beforeGem"].num(0) < price["useGem"].num(0);
    // Among others nobody can go shopping.
    if (isShort && !answers_.openShop) return askToRetreat(gems + "が足りません\n");
    showAlertAt({terms_.y, readable}, question, {"はい", "いいえ"},
                [=, self = shared_from_this()](int selected) {
                    if (self->isOver()) return;
                    if (selected == 1) return self->askToRetreat();
                    // Neither button was chosen, so the question comes again with a fresh price.
                    if (selected != 0) return self->askPrice();
                    isShort ? self->answers_.openShop([self] { self->askPrice(); }) : self->buy();
                });
}

void ContinueOffer::buy() {
    isBuying_ = true;
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("playerdata_proc.php"), recoverRequest(false),
              [self = shared_from_this()](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  self->isBuying_ = false;
                  if (self->visit_->ended()) return;
                  const Value& reply = event.reply;
                  // Noted before the early returns below, so that the owner of a closed offer can
                  // still learn from hasLostAnswer() that a payment may be unheard of.
                  self->hasLostAnswer_ = !reply.has("result");
                  // What is paid counts, though the wave in which he fell may be over.
                  if (reply["result"].text("") == "OK") return self->answer(self->answers_.paid);
                  if (self->isOver()) return;
                  // Refused: the gems may be spent by now, so he hears the price anew.
                  if (reply.has("result")) return self->tryAgain();
                  // The answer may be lost and the price paid: the same wish again brings it.
                  makeMessage({{.text = getTextData(TextId::networkError)}},
                              {.onClose = [self] { self->buy(); }});
              },
              {.bringsLostAnswer = true});
}

void ContinueOffer::askToRetreat(const std::string& reason) {
    showAlertAt({terms_.y, readable}, reason + terms_.retreat, {"はい", "いいえ"},
                [self = shared_from_this()](int selected) {
                    // Anything but a yes goes back through the server, not to the old question, so
                    // the price and the gems in hand are current.
                    selected == 0 ? self->answer(self->answers_.gaveUp) : self->askPrice();
                });
}

void ContinueOffer::tryAgain() {
    makeMessage({{.text = getTextData(TextId::networkError)}},
                {.onClose = [self = shared_from_this()] { self->askPrice(); }});
}

void ContinueOffer::answer(const std::function<void()>& action) {
    // Set before the action runs, so that whatever the action starts finds this offer over.
    isClosed_ = true;
    del(cover_);
    action();
}
