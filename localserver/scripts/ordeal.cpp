/*
 * Shows the ordeals and leads a player through a fight in one of them: choosing a quest, opening
 * it, preparing a difficulty, starting and reporting the victory. Quests and stages come from the
 * content tables. The player's side stands in his note "ordeal", with stars kept by battle id and
 * unlocked quests by quest number. The id made by idOf ties the start, the report and the stars
 * together, and clear rewards only what isCredible accepts.
 */
#include "localserver/missions.h"
#include "localserver/ordeals.h"
#include "localserver/rooms.h"
#include "localserver/scripts.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

constexpr const char* mode = "ordeal";

const Value& questOf(Call& call) {
    return call.world.content.table("ordeals")[ordealNo(call.whole("type"), call.whole("no"))];
}

// "2.3.1": type, number and difficulty, as reports name a battle.
std::string idOf(const Value& quest, int difficulty) {
    return std::to_string(typeOf(quest)) + "." + std::to_string(numberOf(quest)) + "." +
           std::to_string(difficulty);
}

int starsOf(Call& call, const std::string& id) { return call.player.notes["ordeal"]["stars"][id].whole(); }

// --- lists -----------------------------------------------------------------------------------------------

Value list(Call& call) {
    constexpr std::array tabs = {"曜日", "お祭り", "鍵の部屋", "再戦"};
    Value reply = ok(), shown = Value::object();
    for (std::size_t type = 1; type <= tabs.size(); type++) {
        std::string key = "stage" + std::to_string(type);
        shown.set(std::to_string(type),
                  Value::object({{"key", key}, {"name", tabs[type - 1]}, {"open", 1}, {"messe", ""}}));
        std::vector<Value> rows;
        for (const Value& quest : call.world.content.table("ordeals").rows) {
            // A quest with a name for its points vanishes from the list when it is closed. Other
            // closed quests stay in it.
            bool isOver = !quest["points"].text("").empty() && !isOrdealOpen(call, quest);
            if (typeOf(quest) == int(type) && !isOver) rows.push_back(describeOrdeal(call, quest));
        }
        // Open quests come first; being stable, the partition keeps the table's order within both
        // groups.
        std::ranges::stable_partition(rows, [](const Value& row) { return row["open"].whole() == 1; });
        reply.set(key, Value::list(rows));
    }
    reply.set("tab", shown);
    return reply;
}

Value openCheck(Call& call) {
    const Value& quest = questOf(call);
    if (!quest.isAbsent() && isOrdealOpen(call, quest)) return ok();
    // If the quest hangs on a stage, the refusal names the one to win. Otherwise it only says that
    // it isn't possible now.
    const Value& stage = call.world.content.table("stages")[quest["stage"].whole()];
    if (stage.isAbsent()) return refuseSaying("今はいけません");
    return refuseSaying("「" + stage["name"].text("") + "」に勝つと\nもう一度会えます");
}

// Only a key changes anything; for all others time or a victory has done it.
Value open(Call& call) {
    const Value& quest = questOf(call);
    if (quest.isAbsent()) return refuse("error");
    // This comes before the key is taken, so asking again for an open quest costs nothing.
    if (isOrdealOpen(call, quest)) return ok();
    int key = quest["key"].whole();
    // Without a key there is nothing to pay with, and openCheck words the reason.
    if (!key) return openCheck(call);
    if (!call.own.take(key, 1))
        return refuseSaying(call.world.content.item(key)["name"].text("") + "を持っていません");
    // Kept is the end of the opening, not its start: 30 minutes are stored as now + 1800 seconds.
    call.player.notes.member("ordeal")
        .member("unlocked")
        .set(quest["no"].text(""), call.world.now() + quest["minutes"].whole() * 60);
    return ok();
}

Value difficulties(Call& call) {
    const Value& quest = questOf(call);
    if (quest.isAbsent()) return refuse("error");
    bool isOpen = isOrdealOpen(call, quest);
    Value stages = Value::list();
    for (const Value& stage : call.world.content.table("ordealStages").rows) {
        // A stage's number is its quest's number with the difficulty as last digit: 2031 is
        // difficulty 1 of quest 203.
        if (stage["no"].whole() / 10 != quest["no"].whole()) continue;
        int difficulty = stage["no"].whole() % 10;
        Value row = Value::object({{"type", typeOf(quest)},
                                   {"no", numberOf(quest)},
                                   {"difficulty", difficulty},
                                   {"name", stage["name"]},
                                   {"info", "推奨Lv" + stage["lv"].text("")},
                                   {"stamina", stage["stamina"]},
                                   {"star", starsOf(call, idOf(quest, difficulty))},
                                   {"open", isOpen ? 1 : 0}});
        if (stage["point"].whole()) row.set("point", stage["point"]);
        stages.push(row);
    }
    std::int64_t time = ordealTime(call, quest);
    Value reply = ok({{"stage", stages}});
    // An open quest with a time gets that time and a closed one 0. An open quest without a time
    // gets no "last" at all.
    if (time || !isOpen) reply.set("last", isOpen ? time : 0);
    if (std::string points = quest["points"].text(""); !points.empty()) {
        std::string text = quest["text"].text("");
        // The table writes a line break as a backslash and an n; the client gets a real one here.
        replaceAll(text, "\\n", "\n");
        reply.set("evPointName", points);
        reply.set("evPoint", ordealPoints(call.player, quest["no"].whole()));
        reply.set("evNo", numberOf(quest));
        reply.set("evInfo", text);
        reply.set("evLimit", "日曜日まで");
    }
    return reply;
}

// --- fights ----------------------------------------------------------------------------------------------

// In a party's lobby its number stands where the description was. There the name tells the rule, in its first
// sentence.
std::string nameOf(Call& call, const Value& quest, const Value& stage) {
    std::string name = quest["name"].text(""), rule = stage["rule"].text("");
    // The lobby is told by two signs together: the request has no "mode", and the player has a
    // room.
    bool isInLobby = !call.form.has("mode") && !roomOf(call).isAbsent();
    // The rule is cut at its first full stop, so a rule of two sentences adds only the first to
    // the name.
    return isInLobby && !rule.empty() ? name + "：" + split(rule, "。").front() : name;
}

std::string infoOf(const Value& stage) {
    std::string info = stage["info"].text(""), rule = stage["rule"].text("");
    // Here the backslash and the n go out as two signs, unlike in difficulties, which turns them
    // into a line break.
    return rule.empty() ? info : info + "\\n" + rule;
}

// A guest comes to quests that were never open to him.
Value refuseClosed(Call& call, const Value& quest) {
    // A quest with a key was open to him if an unlocking is noted, even one that has run out. One
    // without a key was open unless it hangs on a stage. Those are reported as ended; for the rest
    // openCheck says what is missing.
    bool wasUnlocked = call.player.notes["ordeal"]["unlocked"].has(quest["no"].text(""));
    bool wasOpen = quest["key"].whole() ? wasUnlocked : !quest["stage"].whole();
    return wasOpen ? refuseSaying("クエストは終了しました") : openCheck(call);
}

Value prepare(Call& call) {
    const Value& quest = questOf(call);
    int difficulty = call.whole("diff");
    const Value& stage = ordealStage(call.world.content, quest["no"].whole(), difficulty);
    if (stage.isAbsent()) return refuse("error");
    if (!isOrdealOpen(call, quest)) return refuseClosed(call, quest);
    // Only compared here. The price goes into the battle that start sets up.
    if (call.player.stamina < stage["stamina"].whole()) return refuse("stamina");
    Value reply = ok({{"type", typeOf(quest)},
                      {"no", numberOf(quest)},
                      {"difficulty", difficulty},
                      {"name", nameOf(call, quest, stage)},
                      {"info", infoOf(stage)},
                      {"stamina", stage["stamina"]},
                      {"star", starsOf(call, idOf(quest, difficulty))},
                      {"enemy", describeEnemies(stage["waves"].text(""))},
                      {"drop", describeDrops(numbersIn(stage["drops"].text("")))}});
    if (stage["point"].whole()) reply.set("point", stage["point"]);
    return reply;
}

Value start(Call& call) {
    // "cid" goes before "no". Either one names the battle as idOf writes it, so "2.3.1" gives type
    // 2, number 3 and difficulty 1, and any other count of numbers is refused.
    std::vector<int> id = numbersIn(call.text(call.form.has("cid") ? "cid" : "no"));
    if (id.size() != 3) return refuse("error");
    const Value& quest = call.world.content.table("ordeals")[ordealNo(id[0], id[1])];
    const Value& stage = ordealStage(call.world.content, quest["no"].whole(), id[2]);
    // The quest can close between prepare and start, so its opening is checked again.
    if (stage.isAbsent() || !isOrdealOpen(call, quest)) return refuseSaying("クエストは終了しました");
    std::string waves = stage["waves"].text("");
    // The id is built anew from the quest found, not copied from the request. A '!' anywhere in
    // the waves changes the music from "M3" to "M5".
    Battle battle = {.mode = mode,
                     .id = idOf(quest, id[2]),
                     .stamina = stage["stamina"].whole(),
                     .waves = waves,
                     .level = stage["lv"].whole(),
                     .rules = stage["rules"].whole(),
                     .background = stage["background"].text(""),
                     .music = waves.find('!') != std::string::npos ? "M5" : "M3",
                     .drops = numbersIn(stage["drops"].text(""))};
    // With "multi" in the request the same battle is handed to startTogether, for a party, instead
    // of startBattle.
    return call.form.has("multi") ? startTogether(call, battle) : startBattle(call, battle);
}

Value clear(Call& call) {
    // Has to come first: the lines below take three numbers from "cid" without counting them, and
    // then give out rewards.
    if (!isCredible(call, mode)) return refuse("error");
    std::vector<int> id = numbersIn(call.text("cid"));
    // The stars so far are read before they are written anew below.
    int quest = ordealNo(id[0], id[1]), best = starsOf(call, call.text("cid"));
    Value reply = rewardBattle(call);
    int points = ordealStage(call.world.content, quest, id[2])["point"].whole();
    if (points) addOrdealPoints(call.player, quest, points);
    // The best result stays: after 3 stars a report of 1 keeps 3. The reported number is held to 1
    // to 3, so a victory brings at least one star.
    call.player.notes.member("ordeal").member("stars").set(
        call.text("cid"), std::max(best, std::clamp(call.whole("clear"), 1, 3)));
    if (call.form.has("merno")) call.player.notes.set("hadHelper", 1);
    countTask(call, Task::ordeal);
    return reply;
}

Value loseForStory(Call& call) { return isLostForStory(call, mode) ? ok() : refuse("error"); }

}  // namespace

Script ordeal() {
    return {"ordeal.php",
            {
                {"check", list},
                {"open", open},
                {"openCheck", openCheck},
                {"info", difficulties},
                {"prepare", prepare},
                {"start", start},
                {"clear", clear},
                {"loseEV", loseForStory},
            }};
}

}  // namespace localserver
