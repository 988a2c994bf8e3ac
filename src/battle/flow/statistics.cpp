/*
 * Puts two buttons on a result layer. One opens a window where party and enemies face each other
 * in two columns, with a bar and a counting number for the damage of each fighter, all drawn to
 * one common scale. The other asks for confirmation and then sends a replay id to the server with
 * a "share" command. Both keep what they need inside their tap handlers, so the window can be
 * opened again from the same data, and a successful share is remembered from one tap to the next.
 */
#include "battle/flow/statistics.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/possessions.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/message.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double firstRow = 105, rowHeight = 60, faceSize = 50;

using Totals = std::map<std::string, double>;

// A fighter missing from the map counts as 0, so one who dealt nothing still gets a row.
double totalOf(const Totals& totals, const Fighter& fighter) {
    auto found = totals.find(fighter.dataIndex);
    return found == totals.end() ? 0 : found->second;
}

// Counts up to the whole in thirty steps.
void countUp(const Ref<Group>& parent, const Ref<BarGauge>& gauge, double y, double edge, bool isEnemy,
             double total, double most) {
    auto number = newText(parent, "0", 0, y - 15, {.size = 12, .color = white});
    // The text is placed anew after each change, since its width grows with the number and it has
    // to stay lined up with `edge`. The scale is at least 1, so the gauge never gets a maximum of
    // 0 when nobody dealt damage.
    auto show = [=](double value) {
        number->setText(number_format(value));
        isEnemy ? placeRight(number, edge) : placeLeft(number, edge);
        updateGauge(gauge, value, std::max(most, 1.0));
    };
    show(0);
    if (total <= 0) return;
    struct Count {
        double shown = 0;
        TimerId timer = 0;
    };
    // The timer's id is known only once every() has returned, yet the callback needs it to stop
    // itself. Both reach it through this shared object.
    auto count = std::make_shared<Count>();
    count->timer = every(10, gauge, [=] {
        // The step is rounded up and the last one is cut to the total: 1000 rises by 34 and is
        // reached on the thirtieth tick, while 5 rises by 1 and is done after five.
        count->shown = std::min(total, count->shown + std::ceil(total / 30));
        show(count->shown);
        if (count->shown >= total) cancel(count->timer);
    });
}

// The enemy's column mirrors the party's: the face stands at 270 instead of 50 and the bar lies 65
// towards the middle from it, at 205 instead of 115. Row 1 lies at 105 + 60 = 165.
void addRow(const Ref<Group>& window, const Fighter& fighter, std::size_t row, bool isEnemy, double total,
            double most, const Value& helper) {
    constexpr Color trough = {20, 10, 6, 160}, ours = {255, 170, 50}, theirs = {255, 60, 0};
    double x = isEnemy ? 270 : 50, y = firstRow + rowHeight * double(row);
    bool isHelper = fighter.dataIndex == "helper";
    std::string look = faceOf(fighter.no, fighter.figure.helmet);
    scaleToWidth(
        makeHeroThum(window, x, y, isHelper ? helper["avatar"].text(look) : look, HeroThumbStyle::none()),
        faceSize);
    // Two players may bring the same hero.
    if (std::string name = isHelper ? helper["name"].text("HELPER") : fighter.name; !name.empty())
        fitWords(
            newText(window, name, x, y + 30, {.size = 8, .color = isHelper ? Color{140, 255, 140} : white}),
            faceSize + 8);
    double middle = isEnemy ? x - 65 : x + 65;
    auto gauge = makeGauge(window, middle, y + 10, 70, 6, trough, isEnemy ? theirs : ours);
    // Turned half round, the enemy's bar grows the opposite way to the party's.
    if (isEnemy) gauge->rotation = 180;
    countUp(window, gauge, y + 10, isEnemy ? middle + 30 : middle - 30, isEnemy, total, most);
}

void openStatistics(const Ref<Group>& layer, const DamageDealt& dealt) {
    auto window = Group::make(layer);
    addVeil(window, 200);
    makeGeneralWindow(window, 160, 250, {.width = 300, .height = 400});
    setCloseButton(window, 300, 60, [window] { window->remove(); });
    setWindowTitle(window, getTextData(80059), 160, 52);
    const Totals &ours = dealt.outcome.damagePlayer, &theirs = dealt.outcome.damageEnemy;
    // The highest total of both sides together is the full length of every bar, so bars can be
    // compared across the columns: with 200 against a highest of 800, a bar fills to a quarter.
    double most = 0;
    for (const Fighter& hero : dealt.party)
        most = std::max(most, totalOf(ours, hero));
    for (const Fighter& enemy : dealt.enemies)
        most = std::max(most, totalOf(theirs, enemy));
    for (std::size_t i = 0; i < dealt.party.size(); i++)
        addRow(window, dealt.party[i], i, false, totalOf(ours, dealt.party[i]), most, dealt.helper);
    for (std::size_t i = 0; i < dealt.enemies.size(); i++)
        addRow(window, dealt.enemies[i], i, true, totalOf(theirs, dealt.enemies[i]), most, {});
}

void share(const std::string& script, int replayId, const Owner& visit,
           const std::shared_ptr<bool>& isShared) {
    gameMaster().nowLoading->playFunc();
    getDBdata(scriptURL(script), command("share", {{"bid", replayId}}),
              [=](const ReplyEvent& event) {
                  // The loading sign is stopped before the visit is checked, so it goes away even
                  // when the player has left and no message is due.
                  gameMaster().nowLoading->stopFunc();
                  if (visit->ended()) return;
                  *isShared = event.reply["result"].text("") == "ok";
                  bool hasNoGuild = event.response == "error3";
                  // An answer that is neither "ok" nor "error3" is reported as a network error.
                  // The flag then stays false, and the next tap asks again.
                  makeMessage({{.text = getTextData(*isShared    ? 80057
                                                    : hasNoGuild ? 80056
                                                                 : TextId::networkError)}});
              },
              {.bringsLostAnswer = true});
}

}  // namespace

void addStatisticsButton(const Ref<Group>& layer, DamageDealt dealt) {
    auto button =
        makeGeneralButton(layer, "image/ui/button/button_y.png", 60, 440, getTextData(80058), {.size = 15});
    tweenFrom(button, {.time = 500, .alpha = 0});
    Push(button, [layer, dealt = std::move(dealt)](PressEvent&) { openStatistics(layer, dealt); });
}

void addReplayShareButton(const Ref<Group>& layer, const std::string& script, int replayId,
                          const Owner& visit) {
    auto button = makeGeneralButton(layer, "image/ui/hero/list/button_sort.png", 60, 390, getTextData(80054),
                                    {.size = 15, .scaleX = 0.65, .scaleY = 0.65});
    tweenFrom(button, {.time = 500, .alpha = 0});
    // One flag per button, shared by the copies of the handler and by the reply: once the server
    // has said "ok", further taps only show the message and send nothing.
    Push(button, [=, isShared = std::make_shared<bool>(false)](PressEvent&) {
        if (*isShared) return makeMessage({{.text = getTextData(80057)}});
        makeMessage({{.text = getTextData(80055),
                      .buttons = {{.image = "image/ui/button/button_yes.png",
                                   .x = 220,
                                   .tapFunc = [=](PressEvent&) { share(script, replayId, visit, isShared); }},
                                  {.image = "image/ui/button/button_no.png", .x = 100}}}});
    });
}
