#include "battle/flow/continue_offer.h"

#include "engine/clock.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/message.h"

namespace {

const Value::Members recovery = {{"cnt", 1}, {"mode", "solo"}, {"char", 1}};

std::string recoverRequest(bool isPreview) {
    Value::Members pairs = recovery;
    if (isPreview) pairs.push_back({"check", 1});
    return command("recoverGem", pairs);
}

bool isFailure(const ReplyEvent& event) {
    return event.saysError() || !Value::parse(event.response).isObject();
}

}  // namespace

ContinueOffer::ContinueOffer(const Ref<Group>& layer, Owner visit, Answers answers)
    : cover_(Rectangle::make(layer, -50, -50, 420, 580, {100, 0, 0, 200})),
      visit_(std::move(visit)),
      answers_(std::move(answers)) {
    cover_->alpha = 0.01;
    touchOff(cover_);
}

void ContinueOffer::open() {
    after(1000, visit_, [self = shared_from_this()] { self->askPrice(); });
}

void ContinueOffer::askPrice() {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("playerdata_proc.php"), recoverRequest(true),
              [self = shared_from_this()](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  if (self->visit_->ended()) return;
                  Value price = Value::parse(event.response);
                  bool isShort = event.response.find("Gem") != std::string::npos && price.has("useGem");
                  if (isFailure(event) && !isShort) return self->tryAgain();
                  if (!isShort && price["result"].text("") != "OK")
                      return self->answer(self->answers_.gaveUp);
                  self->offer(price);
              });
}

void ContinueOffer::offer(const Value& price) {
    std::string gems = getWord("gem");
    std::string question = gems + price["useGem"].text("") + "個で復活しますか？\n現在の所持数 " +
                           price["beforeGem"].text("") + "個";
    bool isShort = price["beforeGem"].num(0) < price["useGem"].num(0);
    showAlert(question, {"はい", "いいえ"}, [=, self = shared_from_this()](int selected) {
        if (selected == 1) return self->askToRetreat();
        if (selected != 0) return self->askPrice();
        if (!isShort) return self->buy();
        if (self->answers_.openShop) return self->answers_.openShop([self] { self->askPrice(); });
        callIf(services.makeNotice, gems + "が足りません");
        self->askToRetreat();
    });
}

void ContinueOffer::buy() {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("playerdata_proc.php"), recoverRequest(false),
              [self = shared_from_this()](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  if (self->visit_->ended()) return;
                  bool isPaid = !isFailure(event) && Value::parse(event.response)["result"].text("") == "OK";
                  if (isPaid) return self->answer(self->answers_.paid);
                  // The answer may be lost and the price paid: the same wish again brings it.
                  makeMessage({{.text = getTextData(10017)}}, {.onClose = [self] { self->buy(); }});
              });
}

void ContinueOffer::askToRetreat() {
    showAlert("撤退すると\n獲得した道具や装備を持ち帰ることが出来ません\n\n本当に諦めてよろしいですか？",
              {"はい", "いいえ"}, [self = shared_from_this()](int selected) {
                  selected == 0 ? self->answer(self->answers_.gaveUp) : self->askPrice();
              });
}

void ContinueOffer::tryAgain() {
    makeMessage({{.text = getTextData(10017)}},
                {.onClose = [self = shared_from_this()] { self->askPrice(); }});
}

void ContinueOffer::answer(const std::function<void()>& action) {
    del(cover_);
    action();
}
