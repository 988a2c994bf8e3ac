/*
 * Exchanges gems for gold in a small window, with a history of the exchanges below it. open() asks
 * the server for the offer, and build() sets up the window only if there is one; a tap on the
 * button runs exchange(), whose reply take() books into the game state, adds to the history line
 * by line and shows as the next offer. count_ numbers the history's lines, and close() reads it to
 * see whether anything was exchanged.
 */
#include "shop/gold_charge.h"

#include "server/request.h"
#include "shell/deed.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double middle = screenWidth / 2, centre = 140, width = 263, height = 160;
// The history hangs 5 below the window: 140 + 80 + 5 = 225.
constexpr double historyHeight = 120, historyTop = centre + height / 2 + 5, lineHeight = 25;
constexpr double lineTime = 400;  // ms from one exchange of the history to the next
constexpr int mostChances = 300;  // from there on the server closes the day by an empty row
constexpr Color green = {120, 235, 90};

struct Exchange {
    double onceGem, gold, luck;
};

class GoldCharge : public std::enable_shared_from_this<GoldCharge> {
public:
    GoldCharge(View& view, std::function<void()> onClose) : view_(view), onClose_(std::move(onClose)) {}

    void open();

private:
    void build(const Value& offer);
    void showOffer(const Value& offer);
    void addSide(double x, const std::string& caption, const char* icon, double number);
    void exchange();
    void take(const Value& reply);
    void openHistory();
    void addLine(const Exchange& exchange);
    void close();

    void ask(const char* wish, ReplyHandler onReply, Deed deed = {});

    View& view_;
    const std::function<void()> onClose_;
    Ref<Group> holder_, offer_, history_, lines_;
    Ref<ScrollView> scroll_;
    int count_ = 0;
};

// Its refusals are plain words, so the reply is read as it comes.
void GoldCharge::ask(const char* wish, ReplyHandler onReply, Deed deed) {
    // Must be read before the lambda below takes the deed over, as a moved deed would look like
    // none.
    bool isDeed = deed != nullptr;
    gameMaster().nowLoading->playFunc();
    // The lambda holds the deed while the request is under way. When the reply comes, the loading
    // sign is stopped in any case, but onReply runs only if the visit hasn't ended.
    getDBdata(scriptURL("recovery_proc.php"), command("gold", {{"p", wish}}),
              [=, visit = Owner(view_.visit), deed = std::move(deed)](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  if (!visit->ended()) onReply(event);
              },
              {.bringsLostAnswer = isDeed});
}

void GoldCharge::open() {
    view_.gm.front_message->clear();
    ask("check", [self = shared_from_this()](const ReplyEvent& event) {
        // The refusals are looked for before isDone(), so that they get their own words and not
        // the general error. The level is the third word: "lv error 20" gives 20, and a shorter
        // reply leaves the number out.
        if (event.response.find("lv error") != std::string::npos) {
            auto words = split(event.response, " ");
            return makeNotice("レベル" + (words.size() > 2 ? words[2] : "") + "で開放されます");
        }
        if (event.response.find("noData") != std::string::npos) return makeNotice("これ以上交換できません");
        if (!event.isDone()) return makeNotice("通信エラーが発生しました");
        self->build(event.reply);
    });
}

void GoldCharge::build(const Value& offer) {
    holder_ = Group::make(view_.gm.front_message);
    auto shade = addVeil(holder_);
    shade->onTap = [self = shared_from_this()](TouchEvent&) {
        self->close();
        return true;
    };
    touchOff(makeGeneralWindow(holder_, middle, centre, {.width = width, .height = height}));
    std::string gem = getWord("gem"), gold = getWord("gold");
    setWindowTitle(holder_, gold + "交換", middle, centre - height / 2);
    setCloseButton(holder_, middle + width / 2 - 5, centre - height / 2 + 5,
                   [self = shared_from_this()] { self->close(); });
    scaleToWidth(setImage(holder_, "image/document/daily/goldCnt.png", middle - 90, centre - 42), 50);
    newText(holder_, gem + "と" + gold + "を交換", middle + 20, centre - 42, {.size = 14, .color = white});
    // Below 300 the offer is shown in any case, from there on only while useLast is above 0. At
    // 300 and 0 the sides stay empty, but the button remains, and exchange() deals with the
    // refusal.
    if (offer["chanceMax"].num(0) < mostChances || offer["useLast"].num(0) > 0) showOffer(offer);
    auto button = makeGeneralButton(holder_, "image/ui/button/button_y.png", middle, centre + 54, "交換する",
                                    {.size = 13, .scaleX = 0.75});
    Push(button, [self = shared_from_this()](PressEvent&) { self->exchange(); });
}

void GoldCharge::showOffer(const Value& offer) {
    // take() comes here again after an exchange, so the old numbers are removed first.
    del(offer_);
    offer_ = Group::make(holder_);
    addSide(middle - 62, "消費" + getWord("gem"), "icon_gem", offer["onceGem"].num(0));
    scaleToWidth(setImage(offer_, "image/ui/general/arrow.png", middle, centre + 14), 18);
    addSide(middle + 62, "獲得" + getWord("gold"), "icon_gold", offer["getGold"].num(0));
}

void GoldCharge::addSide(double x, const std::string& caption, const char* icon, double number) {
    newText(offer_, caption, x, centre - 7, {.size = 10, .color = white});
    scaleToWidth(setImage(offer_, "image/ui/general/" + std::string(icon) + ".png", x - 32, centre + 14), 22);
    // The number starts 16 left of x, beside the icon at x - 32, so that it grows to the right
    // however many digits it has.
    placeLeft(newText(offer_, number_format(number), x, centre + 14, {.size = 15, .color = white}), x - 16);
}

void GoldCharge::exchange() {
    Deed deed = beginDeed(view_.visit);
    // Without a deed nothing is sent.
    if (!deed) return;
    ask(
        "once",
        [self = shared_from_this()](const ReplyEvent& event) {
            const Value& reply = event.reply;
            // The server found too few gems, so the numbers at the top are fetched again before
            // the player is told.
            if (reply["info"].text("") == "gem") {
                setTopValue();
                return makeNotice(getWord("gem") + "が足りません");
            }
            if (event.response == "noData") return makeNotice("これ以上交換できません");
            // take() relies on the list and on the new count of gems, so a reply that lacks either
            // stops here and changes nothing.
            if (!reply["result"].isList() || !reply["afterGem"].num()) return makeNotice("通信エラー");
            self->take(reply);
            if (event.wasLost) setTopValue();  // it tells old numbers
        },
        deed);
}

// The gems are set to the server's total, while the gold is added up row by row. Both are booked
// at once; only the lines of the history wait, at 0, 400 and 800 ms for three rows.
void GoldCharge::take(const Value& reply) {
    game.GEM = reply["afterGem"].num(game.GEM);
    double wait = 0;
    for (const Value& row : reply["result"].items()) {
        Exchange exchange = {row["onceGem"].num(0), row["gold"].num(0), row["per"].num(1)};
        game.MONEY += exchange.gold;
        after(wait, holder_, [self = shared_from_this(), exchange] { self->addLine(exchange); });
        wait += lineTime;
    }
    // Comes after the loop, so that the top shows the gold of all rows.
    drawTopValue();
    showOffer(reply);
}

void GoldCharge::openHistory() {
    history_ = Group::make(holder_);
    touchOff(makeGeneralWindow(history_, middle, historyTop + historyHeight / 2,
                               {.width = width, .height = historyHeight}));
    makePopupWindowTransition(history_);
    auto masked = Group::make(history_);
    lines_ = Group::make(masked, middle, historyTop + 8);
    scroll_ = ScrollView::set({.group = lines_,
                               .maskGroup = masked,
                               .controlRect = {middle, historyTop + 8, width - 16, historyHeight - 16},
                               .range = 0});
}

void GoldCharge::addLine(const Exchange& exchange) {
    // The history opens with its first line, so a player who exchanges nothing never sees it.
    if (!alive(history_)) openHistory();
    // The middle of the line: 12.5 for the first, 37.5 for the second. This is also where count_
    // goes up, so the code below already counts the new line.
    double y = lineHeight * (count_++ + 0.5);
    auto add = [&](const std::string& words, double left, double most, Color color = white) {
        auto text = newText(lines_, words, 0, y, {.size = 12, .color = color});
        fitWidth(text, most);
        placeLeft(text, left);
    };
    auto addIcon = [&](const char* name, double x) {
        scaleToWidth(setImage(lines_, "image/ui/general/" + std::string(name) + ".png", x, y), 17);
    };
    add("消費", -118, 28);
    addIcon("icon_gem", -80);
    add(number_format(exchange.onceGem), -69, 36);
    add("獲得", -30, 28);
    addIcon("icon_gold", 8);
    add(number_format(exchange.gold), 19, 52);
    // A factor of 1 is the plain case and gets no word; a row without "per" is read as 1 too.
    if (exchange.luck != 1) add("Lucky!! x" + numberText(exchange.luck), 72, 48, green);
    // Four lines of 25 fit into the 104 of the view. With the sixth line, two are out of sight, so
    // the range becomes 50 and the list moves there, which keeps the newest line in view.
    constexpr int inView = 4;
    if (count_ <= inView) return;
    scroll_->setViewHeight((count_ - inView) * lineHeight);
    scroll_->setYpos((count_ - inView) * lineHeight);
}

void GoldCharge::close() {
    view_.gm.front_message->clear();
    if (onClose_) onClose_();
    // chargeFunc is for a screen that must follow the new gold, so it is called only if the
    // history got a line, and after onClose_.
    if (count_ > 0 && view_.chargeFunc) view_.chargeFunc();
}

}  // namespace

void makeGoldChargeView(View& view, std::function<void()> onClose) {
    std::make_shared<GoldCharge>(view, std::move(onClose))->open();
}
