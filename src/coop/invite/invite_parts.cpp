/*
 * Supplies the invitation windows with veiled layers, framed windows, shared rows and one way of
 * asking the server. A layer is more than a shade: askInvite takes it as the sign that an answer
 * is still wanted, and once it is gone neither the reply nor a refusal is told. What closing a
 * window does is left to the callback of the caller.
 */
#include "coop/invite/invite_parts.h"

#include "server/request.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/shields.h"
#include "ui/hero_thumb.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"
#include "windows/hero_popup.h"

Ref<Group> newInviteLayer(const Ref<Group>& parent) {
    auto layer = Group::make(parent);
    addVeil(layer, 170);
    return layer;
}

Ref<Group> newInviteWindow(const Ref<Group>& layer, const std::string& title, double width, double height,
                           std::function<void()> onClose) {
    auto window =
        makeGeneralWindow(layer, screenWidth / 2, screenHeight / 2, {.width = width, .height = height});
    touchOff(window);
    if (!title.empty()) {
        auto bar = setImage(window, "image/ui/general/title_bar.png", 0, 20 - height / 2, 0.5);
        // Doubled because the picture is shown at a scale of 0.5: a window 300 wide gives 572,
        // seen as 286.
        bar->setWidth(2 * (width - 14));
        newLabel(window, title, 0, bar->y, 15);
    }
    setCloseButton(window, width / 2 - 6, 6 - height / 2, std::move(onClose));
    return window;
}

void addInviteBand(const Ref<Group>& parent, double y, const std::string& text) {
    auto band = setImage(parent, "image/ui/invite/2.png", 0, y, 0.5);
    auto gem = setImage(parent, "image/ui/invite/diamond.png", 0, y, 0.45);
    placeLeft(gem, 12 - band->shownWidth() / 2);
    auto words = newLabel(parent, text, 18, y, 12);
    fitWidth(words, band->shownWidth() - 80);
    fitHeight(words, band->shownHeight() - 4);
}

// All is chained from `x`: at -101 with a face 46 wide, the bar begins at -101 + 23 + 6 = -72 and
// the name at -66. The name is fitted before it is placed, since its left end depends on its
// width.
void addInvitePerson(const Ref<Group>& row, const Value& person, double x, double faceWidth, int nameBytes) {
    makeAvatar(row, x, 0, faceWidth, heroOf(Value::object({{"avatar", person["avatar"]}})),
               {.lv = person["lv"].whole(), .isVip = person["vip"].whole() == 1});
    auto bar = setImage(row, "image/ui/ranking/name_bar.png", 0, -15, 0.5);
    placeLeft(bar, x + faceWidth / 2 + 6);
    auto name = flexibleLengthText(row, person["name"].text(""), 0, -15, nameBytes,
                                   {.size = 12, .outline = Outline::Kind::dark});
    fitWidth(name, bar->shownWidth() - 12);
    placeLeft(name, bar->x - bar->shownWidth() / 2 + 6);
}

void askInvite(const Ref<Group>& layer, const std::string& request, std::function<void(const Value&)> show,
               InviteAsking how) {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL("invite.php"), request,
              [=](const ReplyEvent& event) {
                  // Must come before the check of the layer, or the loading sign would stay on
                  // after the player has closed the window.
                  gameMaster().nowLoading->stopFunc();
                  if (!alive(layer)) return;
                  if (event.isDone()) return show(event.reply);
                  // Gives the caller the chance to clear up first, as loadMembers does with its
                  // old list. The words are then sought in the raw response, not in the parsed
                  // reply, and without a match the general error is told.
                  if (how.onRefused) how.onRefused();
                  for (const InviteRefusal& refusal : how.refusals)
                      if (event.response.find(refusal.word) != std::string::npos)
                          return how.tell(refusal.text);
                  how.tell("通信エラーが発生しました");
              },
              {.bringsLostAnswer = true});
}
