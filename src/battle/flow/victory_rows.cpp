/*
 * Shows growth after a won fight. The party's part starts a level gauge that runs through one
 * level after another, with counters for experience and gold beside it. The heroes' part sets up
 * to five faces in a row, each with small gauges for the equipment that gained experience. The
 * numbers come from the server's reply, while the starting experience and the player's own account
 * come from the shared `game` state. Gauges that cross a level restart themselves from their end
 * callbacks with what is left over.
 */
#include "battle/flow/victory_rows.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/equip_type.h"
#include "server/possessions.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/small_files.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/counting.h"
#include "ui/gauge.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"

namespace {

constexpr std::size_t places = 5;
constexpr double placeTime = 80;  // from one hero to the next

// What the level asks for; 0 at the top, and where the table ends.
double needOf(int level) {
    auto levels = csv_to_keyedArray("teamlv");
    auto row = levels.find(level);
    return row == levels.end() ? 0 : row->second["exp"].num(0);
}

// The gauge runs through as many levels as the gain is worth.
void runThrough(const Ref<Gage>& gauge, const Ref<Text>& word, int level, double total) {
    double need = needOf(level);
    if (need <= 0) return;
    gauge->upDate(total, {.maximum = need, .onEnd = [=] {
                              if (total < need) return;
                              word->setText(getWord("teamlv") + " " + std::to_string(level + 1));
                              // The text may be wider now, so its left edge is set back to 10.
                              placeLeft(word, 10);
                              if (total > need) runThrough(gauge, word, level + 1, total - need);
                          }});
}

Ref<Text> addCounter(const Ref<Group>& screen, const char* picture, double x, double width) {
    scaleToWidth(setImage(screen, picture, x, 65), width);
    auto text = newText(screen, "+0", 0, 65, {.size = 14, .color = white, .outline = Outline::Kind::dark});
    placeLeft(text, x + 18);
    return text;
}

void writeGain(const Ref<Text>& text, double gain) {
    // `x` is the middle of the text. The left edge must be taken before the new number changes the
    // width, or the counter would wander as it grows.
    double left = text->x - text->width() / 2;
    text->setText("+" + number_format(std::round(gain)));
    placeLeft(text, left);
}

struct Piece {
    const char *slot, *icon;
};
// The order here is the order of the rows beneath a face, 13 apart.
constexpr Piece pieces[] = {{"weapon", "ico_sword"}, {"armor", "ico_armor"}, {"helmet", "ico_helmet"}};

void levelUp(const Ref<Group>& row, const Ref<Image>& icon) {
    flash(icon);
    auto words = setImage(row, "image/ui/general/unit_lvup.png", 0, 0, 0.1);
    words->alpha = 0;
    gameMaster().sound->play("sound/common/enmax.wav");
    tweenTo(words, {.time = 600,
                    .ease = Ease::outElastic,
                    .y = -4,
                    .xScale = 0.3,
                    .yScale = 0.3,
                    .alpha = 1,
                    .onEnd = [words] { flashing(words); }});
}

// What is left over begins the next level; nothing left over counts as one point.
void grow(const Ref<Group>& row, const Ref<Gage>& bar, const Ref<Image>& icon, double total, double need,
          double next) {
    if (need <= 0) return;
    bar->upDate(total, {.maximum = need,
                        .onEnd =
                            [=] {
                                if (total < need) return;
                                levelUp(row, icon);
                                grow(row, bar, icon, std::max(total - need, 1.0), next, next);
                            },
                        .levelUp = false});
}

void addPiece(const Ref<Group>& place, const Piece& piece, const Value& entry, double y) {
    auto row = Group::make(place, 0, y);
    setImage(row, "image/ui/result/equpiBase.png", 0, 0, 0.5);
    // An entry without "amax" has nothing to grow towards: its bar is drawn as 1 of 1, and grow()
    // is not called.
    bool isFull = !entry.has("amax");
    double need = entry["bmax"].num(0);
    auto bar = makeGage(row, 8, 2.5, isFull ? 1 : entry["bexp"].num(0), isFull ? 1 : std::max(need, 1.0),
                        {.width = 30, .height = 5, .style = "y", .fullText = "", .showLabel = false});
    auto icon = setImage(row, "image/ui/equip/ico/" + std::string(piece.icon) + ".png", -18, 0);
    scaleToWidth(icon, 9);
    bool isTop = entry["option"].text("") == "max";
    auto words = newText(row, isTop ? "最大" : "EXP+" + entry["getexp"].text("0"), 8, -3.5,
                         {.size = 7, .outline = Outline::Kind::dark});
    fitWords(words, 35);
    // The bar starts at "bexp", so the total it runs to is that plus the gain.
    if (!isFull)
        grow(row, bar, icon, entry["getexp"].num(0) + entry["bexp"].num(0), need, entry["amax"].num(0));
}

// `top`: how far below the face they begin.
void addGains(const Ref<Group>& place, const Value& entries, double top) {
    if (entries.empty()) {
        newText(place, "獲得" + getWord("lv"), 0, top - 2, {.size = 8, .color = white});
        newText(place, "なし", 0, top + 9, {.size = 8, .color = white});
        return;
    }
    for (const Value& entry : entries.items()) {
        // Dropping the last four digits leaves the kind of equipment: 30012 gives 3.
        std::string slot = checkEquipTypeName(entry["no"].whole() / 10000, EquipWord::slot);
        // Starts again at `top` for each entry, so a piece keeps its row whatever the order of the
        // entries, and a piece without an entry leaves its row empty.
        double y = top;
        for (const Piece& piece : pieces) {
            if (slot == piece.slot) addPiece(place, piece, entry, y);
            y += 13;
        }
    }
    // Reading the first entry relies on the early return for an empty list. The word appears once
    // per hero, however many pieces grew.
    if (entries[0].has("bonus"))
        newText(place, "ROOKIE!", 0, -24,
                {.size = 10, .color = Color{235, 255, 100}, .outline = Outline::Kind::dark});
}

// The helper's own avatar goes first; without one, the helper gets a face by number and helmet
// like the others.
Value faceOf(const Fighter& hero, const Value& helper) {
    if (hero.dataIndex == "helper" && helper.has("avatar")) return helper["avatar"];
    // The leading :: is needed, as this function hides the global one of the same name.
    return ::faceOf(hero.no, hero.figure.helmet);
}

// The account in "57_10003": whose hero it is when several players have fought. 0: one player's own party.
int memberOf(const Fighter& hero) {
    std::size_t end = hero.dataIndex.find('_');
    // An index without an underscore, or with no number in front of it, gives 0.
    return end == std::string::npos ? 0 : int(parseNumber(hero.dataIndex.substr(0, end)).value_or(0));
}

void addMember(const Ref<Group>& place, std::size_t number, const std::string& name) {
    setImage(place, "image/ui/setparty/string/" + std::to_string(number) + ".png", -20, -20, 0.4);
    if (name.empty()) return;
    Rectangle::make(place, -25, 26, 50, 9, white, 4);
    fitWords(newText(place, name, 0, 30.5, {.size = 8}), 50);
}

void addHero(const Ref<Group>& row, double x, std::size_t number, const Fighter& hero, const Value& reply,
             const Value& helper) {
    auto place = Group::make(row, x, -24);
    auto face = makeHeroThum(place, 0, 0, faceOf(hero, helper), HeroThumbStyle::none());
    if (std::string laughing = "image/document/chara_thum/" + std::to_string(hero.no) + "@wara.png";
        pictureExists(laughing))
        face->thum->setFile(laughing);
    // Measured after the laughing picture may have replaced the usual one, so that either ends up
    // 50 wide.
    double size = 50 / face->width();
    face->xScale = face->yScale = size;
    tweenFrom(face, {.time = 100, .ease = Ease::outBack, .xScale = 0.1 * size, .yScale = 0.1 * size});
    // Must come before memberOf(): "helper" has no underscore and would pass for a hero of the
    // player's own party, with equipment gains beneath.
    if (hero.dataIndex == "helper") {
        auto name =
            newText(place, helper["name"].text("HELPER"), 0, 34, {.size = 8, .color = Color{140, 255, 140}});
        return fitWords(name, 54);
    }
    int member = memberOf(hero);
    if (member) addMember(place, number, hero.name);
    // The gains in the reply are shown only for the player's own heroes; those of other members
    // stop at number and name.
    if (member && member != game.AID) return;
    addGains(place, reply["equiplv"][std::to_string(hero.no)], member ? 43 : 36);  // beneath the name
}

}  // namespace

void addPartyGrowth(const Ref<Group>& screen, const Ref<Group>& content, double y, int level,
                    const Value& reply, double gold) {
    auto word = newText(content, getWord("teamlv") + " " + std::to_string(level), 0, y + 10,
                        {.size = 14, .color = white, .outline = Outline::Kind::dark});
    placeLeft(word, 10);
    double need = needOf(level);
    // Without a need the gauge stands full at 1 of 1. This also overwrites the experience in the
    // shared state, and it has to happen before the gauge is made from it.
    if (need <= 0) game.EXP = need = 1;
    auto gauge = makeGage(content, word->x + word->width() / 2 + 110, y + 10, game.EXP, need,
                          {.width = 200, .style = "ResultEXP"});
    if (auto gained = reply["campexp"].num()) {
        // The counters hang on the screen while the word and gauge belong to the content, so only
        // the latter move when the content scrolls.
        auto counter = addCounter(screen, "image/ui/result/icon_exp.png", 22, 24);
        runThrough(gauge, word, level, game.EXP + *gained);
        // The counter reads its number off the gauge each frame, so the two run together. The cap
        // keeps it from showing more than was gained.
        onEachFrame(counter, [=] { writeGain(counter, std::min(gauge->getSum(), *gained)); });
    }
    auto purse = addCounter(screen, "image/globalnavi/header/icoMoney.png", 115, 30);
    countTo(purse, 0, gold, 60, 1000.0 / 60, [purse](double number) { writeGain(purse, number); });
}

void addHeroGrowth(const Ref<Group>& content, double y, const std::vector<Fighter>& party, const Value& reply,
                   const Value& helper) {
    auto row = Group::make(content, screenWidth / 2, y + 60);
    setImage(row, "image/ui/result/line01.png", 0, 73, 0.5);
    auto frame = setImage(row, "image/ui/result/base_chara.png", 0, 0, 0.5);
    double width = frame->shownWidth() - 8, place = width / double(places);
    // Five places need six lines, hence the <=.
    for (std::size_t i = 0; i <= places; i++)
        setImage(row, "image/ui/result/base_chara_line.png", place * double(i) - width / 2, 0, 0.5);
    std::size_t slot = 0;
    for (const Fighter& hero : party) {
        // `slot` advances only for heroes that are shown, so a skipped guest leaves no gap and a
        // sixth hero is dropped.
        if (hero.dataIndex == "guest" || slot == places) continue;
        // The middle of the place, counted from the middle of the row: at a width of 300 the first
        // hero stands at 30 - 150 = -120 and the last at 120.
        double x = place * (double(slot) + 0.5) - width / 2;
        // The lambda copies the hero, the reply and the helper, because it runs after this
        // function has returned.
        after(placeTime * double(slot), row, [=] { addHero(row, x, slot + 1, hero, reply, helper); });
        slot++;
    }
}
