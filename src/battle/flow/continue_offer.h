// ContinueOffer: after a defeat the player may buy a second breath. The fight stands still until he has
// decided.
#pragma once

#include "engine/display.h"
#include "engine/life.h"

#include <functional>

class ContinueOffer : public std::enable_shared_from_this<ContinueOffer> {
public:
    struct Answers {
        std::function<void()> paid, gaveUp;
        std::function<void(std::function<void()> onClose)> openShop;  // when gems are short; may be missing
    };
    ContinueOffer(const Ref<Group>& layer, Owner visit, Answers answers);
    void open();

private:
    void askPrice();
    void offer(const Value& price);
    void buy();
    void askToRetreat();
    void answer(const std::function<void()>& action);
    void tryAgain();  // after a word about the line

    Ref<Rectangle> cover_;
    const Owner visit_;
    const Answers answers_;
};
