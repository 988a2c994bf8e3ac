/*
 * Offers the gem shop in an alert whose first button opens it; after a refusal, setTopValue runs
 * first, then that alert or a notice of the reason follows.
 */
#include "shop/shortage.h"

#include "server/reply.h"
#include "shell/words.h"
#include "shop/gem_shop.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"

void offerGems(View& view) {
    showAlert(getWord("gem") + "が足りません。\n購入しますか？", {"はい", "いいえ"}, [&view](int selected) {
        if (selected == 0) makeGemChargeView(view);
    });
}

void refuseForGems(View& view, const Value& reply) {
    setTopValue();
    reply["info"].text("") == "gem" ? offerGems(view) : makeNotice(refusalText(reply));
}
