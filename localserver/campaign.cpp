/*
 * Works out from a player's notes and the table of stages where he may fight, and writes down what
 * he has won. Whether a stage is open is not stored but worked out anew from what is cleared, so
 * the order of the rows in the table decides what comes before what. clearStage writes the notes
 * that starsOf, isCleared and isSpent read.
 */
#include "localserver/campaign.h"

#include "localserver/missions.h"

namespace localserver {

namespace {

int typeOf(const Value& stage) { return stage["type"].whole(); }

// The stage of the same type before this one; absent for the first.
const Value& before(const Content& content, const Value& stage) {
    // Static, because a reference to it is handed out when no row fits.
    static const Value none;
    const Value* last = &none;
    for (const Value& other : content.table("stages").rows) {
        if (other["no"].whole() == stage["no"].whole()) break;
        if (typeOf(other) == typeOf(stage)) last = &other;
    }
    return *last;
}

const Value& lastNormalOf(const Content& content, int chapter) {
    static const Value none;
    const Value* last = &none;
    for (const Value& other : content.table("stages").rows)
        if (typeOf(other) == normalStage && other["chapter"].whole() == chapter) last = &other;
    return *last;
}

}  // namespace

int starsOf(const Player& player, int stage) { return player.notes["stages"][std::to_string(stage)].whole(); }

// Compares with 0 rather than asking for more, since a cleared sub quest has -1.
bool isCleared(const Player& player, int stage) { return starsOf(player, stage) != 0; }

bool isOpen(const Content& content, const Player& player, const Value& stage) {
    const Value& previous = before(content, stage);
    int chapter = stage["chapter"].whole();
    if (typeOf(stage) == subQuest) return isCleared(player, stage["no"].whole() - 1);
    if (typeOf(stage) == singleStage) return isCleared(player, lastNormalOf(content, chapter)["no"].whole());
    bool isNext = previous.isAbsent() || isCleared(player, previous["no"].whole());
    if (typeOf(stage) == normalStage) return isNext;
    // The stage before may belong to an earlier chapter. The first hard stage of chapter 3 needs
    // only the normal stages of chapter 3, even if hard ones of chapter 2 are still uncleared.
    bool isFirstOfChapter = previous["chapter"].whole() != chapter;
    return isCleared(player, lastNormalOf(content, chapter)["no"].whole()) && (isNext || isFirstOfChapter);
}

bool isSpent(Call& call, const Value& stage) {
    int no = stage["no"].whole();
    if (typeOf(stage) == singleStage)
        return call.player.notes["singles"][std::to_string(no)].whole() == dayOf(call.world.now());
    return isMeantToBeLost(stage) && isCleared(call.player, no);
}

bool clearStage(Call& call, const Value& stage, int stars, std::optional<std::int64_t> begun) {
    int no = stage["no"].whole(), best = starsOf(call.player, no);
    // A win is worth at least one star, and a worse one takes none away: with 3 kept and 1
    // reported, 3 stays.
    int earned = typeOf(stage) == subQuest ? -1 : std::max(best, std::clamp(stars, 1, 3));
    call.player.notes.member("stages").set(std::to_string(no), earned);
    // A fight begun on day 10 and won on day 11 is noted under 10, so isSpent leaves the stage
    // free on day 11.
    if (typeOf(stage) == singleStage)
        call.player.notes.member("singles").set(std::to_string(no), dayOf(begun.value_or(call.world.now())));
    return best == 0;
}

Battle stageBattle(const Content& content, const Value& stage) {
    std::string waves = stage["waves"].text("");
    // An exclamation mark anywhere in the waves selects the chapter's boss music.
    bool hasBoss = waves.find('!') != std::string::npos;
    const Value& chapter = content.table("chapters")[stage["chapter"].whole()];
    return {.mode = "campaign",
            .id = stage["no"].text(""),
            .stamina = stage["stamina"].whole(),
            .waves = waves,
            .level = stage["lv"].whole(),
            .rules = stage["rules"].whole(),
            .background = stage["background"].text(""),
            .music = chapter[hasBoss ? "boss" : "music"].text(""),
            .drops = numbersIn(stage["drops"].text("")),
            .guest = stage["guest"].text("")};
}

std::vector<Value> stagesAt(const Content& content, int node) {
    std::vector<Value> stages;
    for (const Value& stage : content.table("stages").rows)
        if (stage["mapno"].whole() == node) stages.push_back(stage);
    return stages;
}

int lastChapter(const Content& content, const Player& player) {
    int last = 1;
    for (const Value& stage : content.table("stages").rows)
        if (typeOf(stage) == normalStage && isOpen(content, player, stage))
            last = std::max(last, stage["chapter"].whole());
    return last;
}

}  // namespace localserver
