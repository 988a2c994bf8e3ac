// ContinueOffer: after a defeat the player may buy a second breath. Alone, the fight stands still until he
// has decided; among others it goes on meanwhile, and somebody else may make the offer needless.
#pragma once

#include "engine/display.h"
#include "engine/life.h"

#include <functional>
#include <string>

struct ContinueTerms {
    std::string mode = "solo";
    int heroes = 1;  // who stand up again
    std::string retreat =
        "撤退すると\n獲得した道具や装備を持ち帰ることが出来ません\n\n本当に諦めてよろしいですか？";
    double y = screenHeight / 2;  // of the questions
    bool isVeiled = true;         // hides the fight
    std::function<bool()> isMoot = {};
};

class ContinueOffer : public std::enable_shared_from_this<ContinueOffer> {
public:
    struct Answers {
        std::function<void()> paid, gaveUp;
        std::function<void(std::function<void()> onClose)> openShop;  // when gems are short; may be missing
    };
    ContinueOffer(const Ref<Group>& layer, Owner visit, Answers answers, ContinueTerms terms = {});
    void open();
    // Without asking: also brings what an earlier offer has paid for and never heard of.
    void buy();
    // Without an answer.
    void close();
    // A purchase that runs comes to its answer first.
    bool isDone() const { return isClosed_ && !isBuying_; }
    bool hasLostAnswer() const { return hasLostAnswer_; }

private:
    void askPrice();
    void offer(const Value& price);
    void askToRetreat(const std::string& reason = {});
    void answer(const std::function<void()>& action);
    void tryAgain();  // after a word about the line

    std::string recoverRequest(bool isPreview) const;
    // Nobody waits for an answer any more.
    bool isOver() const { return isClosed_ || visit_->ended() || (terms_.isMoot && terms_.isMoot()); }

    Ref<Rectangle> cover_;
    const Owner visit_;
    const Answers answers_;
    const ContinueTerms terms_;
    bool isClosed_ = false, isBuying_ = false, hasLostAnswer_ = false;
};
