/*
 * Turns a line of text into calls on the harness and their result into an answer. carryOut takes
 * the first word and leaves the stream to the function for that order, which reads on from there;
 * rest takes all that remains, so it has to come last. Most orders touch only the given player,
 * but some reach state outside it, such as the recorded sound or the missing assets. monkey and
 * leave make up lines and send them back through carryOut, so what they do can also be typed by
 * hand.
 */
#include "tests/orders.h"

#include "engine/files.h"
#include "engine/sound.h"
#include "engine/strings.h"
#include "localserver/server.h"
#include "shell/game_state.h"
#include "tests/agreement.h"
#include "tests/harness.h"
#include "tests/monkey.h"
#include "windows/story/story_player.h"

#include <iostream>
#include <sndfile.hh>
#include <sstream>

namespace {

// Skips the blanks before the text but keeps those within it. At the end of the line the result is
// empty.
std::string rest(std::istringstream& line) {
    std::string text;
    std::getline(line >> std::ws, text);
    return text;
}

std::optional<std::pair<double, double>> place(const std::string& text) {
    double x = 0, y = 0;
    char end = 0;
    // The %c is there to catch a tail: "12,30" fills two values and is a point, "12,30x" fills
    // three and "12" only one, so both of those are taken for ordinary text.
    if (std::sscanf(text.c_str(), "%lf,%lf%c", &x, &y, &end) != 2) return std::nullopt;
    return std::pair(x, y);
}

std::string answer(bool done, const std::string& reason) { return done ? "ok" : "no " + reason; }

std::string until(Harness& player, std::istringstream& line) {
    std::string kind;
    line >> kind;
    std::string wanted = rest(line);
    int limit = 3000;
    std::size_t space = wanted.rfind(' ');
    // A number after the last space is the limit: "text Room 200" waits for "Room" with 200. A
    // single word has no space and is always what is wanted, and a text that itself ends in a
    // number needs a limit behind it.
    if (space != std::string::npos && parseNumber(wanted.substr(space))) {
        limit = int(*parseNumber(wanted.substr(space)));
        wanted.resize(space);
    }
    if (kind == "view") return answer(player.untilView(wanted, limit), "still in " + player.view());
    if (kind == "text") return answer(player.untilText(wanted, limit), "not to be read");
    return "no until view NAME, until text TEXT";
}

std::string open(Harness& player, std::istringstream& line) {
    std::string name;
    line >> name;
    return answer(player.open(name, Value::parse(rest(line))), "it can't be opened now");
}

std::string tap(Harness& player, std::istringstream& line) {
    std::string wanted = rest(line);
    auto at = place(wanted);
    // Only a text can fail here. A point is tapped whether or not anything lies there, and the
    // answer is ok.
    if (!at) return answer(player.tap(wanted), "nobody can see that");
    player.tapAt(at->first, at->second);
    return "ok";
}

std::string hold(Harness& player, std::istringstream& line) {
    std::string at;
    // Stays as it is when the line ends after the point, because reading at the end leaves the
    // variable alone. A word that is no number turns it into 0.
    double ms = 1000;
    line >> at >> ms;
    if (!place(at)) return "no hold X,Y MS";
    player.hold(place(at)->first, place(at)->second, ms);
    return "ok";
}

std::string drag(Harness& player, std::istringstream& line) {
    std::string from, to;
    double ms = 300;
    line >> from >> to >> ms;
    // A point left out arrives as an empty string, which place refuses too.
    if (!place(from) || !place(to)) return "no drag X,Y X,Y MS";
    player.drag(place(from)->first, place(from)->second, place(to)->first, place(to)->second, ms);
    return "ok";
}

std::string texts(Harness& player) {
    Value all = Value::list();
    for (const Seen& each : player.seen())
        all.push(Value::object({{each.isPicture ? "picture" : "text", each.text},
                                {"x", std::round(each.x)},
                                {"y", std::round(each.y)}}));
    return all.dump();
}

std::string story(const std::string& wanted) {
    Value scene = checkExistADV({.no = Value(wanted).whole()}, true);
    readCheckADV(scene, [] {});
    return answer(!scene.isAbsent(), "there is no such scene");
}

std::string missing() {
    Value all = Value::list();
    for (const std::string& name : missingAssets())
        all.push(name);
    return all.dump();
}

// "0 click, 350 ui/equip": the milliseconds since the first of them.
std::string sounds(Harness& player) {
    std::vector<std::string> all;
    double first = 0;
    for (const Heard& each : player.heard()) {
        if (all.empty()) first = each.time;
        // Drops the ending and then the six letters of "sound/": sound/ui/equip.wav becomes
        // ui/equip, while bgm/valley.wav keeps its directory as bgm/valley.
        std::string name = std::filesystem::path(each.file).replace_extension();
        if (name.starts_with("sound/")) name = name.substr(6);
        all.push_back(std::to_string(std::lround(each.time - first)) + " " + name);
    }
    return "ok " + joined(all, ", ");
}

// Without a file it begins to keep what is heard; the file gets it all, as plain samples.
std::string record(const std::string& file) {
    // The comma runs recordSound first and then returns "ok"; the orders type, key and suspend
    // below are written the same way.
    if (file.empty()) return recordSound(true), "ok";
    constexpr int channels = 2, rate = 44100;
    const std::vector<float>& samples = recordedSound();
    SndfileHandle out(file, SFM_WRITE, SF_FORMAT_WAV | SF_FORMAT_FLOAT, channels, rate);
    auto length = sf_count_t(samples.size());
    // write counts single samples, not pairs, so the length is that of the whole list: one second
    // is 88200 of them.
    bool isWritten = out.write(samples.data(), length) == length;
    // Recording ends whether or not the file could be written, but only after the samples have
    // been used.
    recordSound(false);
    return answer(isWritten, "the file can't be written");
}

constexpr const char* otherProcess = "no the server is another process";

std::string agree(Harness& player) {
    if (!player.hasServer()) return otherProcess;
    auto found = disagreements(player);
    return answer(found.empty(), joined(found, "; "));
}

// Each of its orders is told, so that it can be given again.
void obey(Harness& player, const std::string& order) {
    // Goes to the error stream, apart from the answers, and endl flushes it, so the last order can
    // be read even if carrying it out ends the process.
    std::cerr << order << std::endl;
    carryOut(player, order);
}

std::string monkey(Harness& player, std::istringstream& line) {
    int orders = 1000;
    unsigned seed = 1;
    line >> orders >> seed;
    Monkey monkey(seed);
    // The answers of the single orders are dropped: a tap that finds nothing is part of the game,
    // and the result is ok once all are through.
    for (int i = 0; i < orders; i++)
        obey(player, monkey.nextOrder(player));
    return "ok";
}

std::string leave(Harness& player, std::istringstream& line) {
    int orders = 1000;
    line >> orders;
    // Ends faults that are still waiting, as a monkey may have left some and they would block the
    // way home. If the server is another process, this is refused and the walk begins all the
    // same.
    carryOut(player, R"(server {"order":"fail","requests":0})");
    Monkey tired(1);
    // The place is checked before each order, so a player who is already home gets none. The seed
    // is fixed, and the count keeps a lost player from wandering forever.
    for (int i = 0; i < orders && !tired.isHome(player); i++)
        obey(player, tired.nextOrderHome(player));
    return answer(tired.isHome(player), "still in " + player.view());
}

}  // namespace

std::string carryOut(Harness& player, const std::string& text) {
    std::istringstream line(text);
    std::string order;
    line >> order;
    if (order == "frames") {
        int count = 1;
        line >> count;
        player.frames(count);
        return "ok";
    }
    if (order == "until") return until(player, line);
    if (order == "home") {
        // The check counts as done unless the line says "home greetings", so news doesn't get in
        // the way of other scripts.
        game.FIRST_START_NEWS_CHECK = rest(line) != "greetings";
        return answer(player.comeHome() == "mode_home", "still in " + player.view());
    }
    if (order == "open") return open(player, line);
    if (order == "tap") return tap(player, line);
    if (order == "hold") return hold(player, line);
    if (order == "drag") return drag(player, line);
    if (order == "type") return player.type(rest(line)), "ok";
    if (order == "key") return player.key(rest(line)), "ok";
    if (order == "shot") return answer(player.shot(rest(line)), "the picture can't be written");
    if (order == "texts") return texts(player);
    if (order == "get") return player.get(rest(line)).dump();
    if (order == "story") return story(rest(line));
    if (order == "missing") return missing();
    if (order == "sounds") return sounds(player);
    if (order == "record") return record(rest(line));
    if (order == "server")
        return player.hasServer() ? player.server().order(Value::parse(rest(line))).dump() : otherProcess;
    if (order == "suspend") return player.suspend(parseNumber(rest(line)).value_or(0)), "ok";
    if (order == "monkey") return monkey(player, line);
    if (order == "leave") return leave(player, line);
    if (order == "agree") return agree(player);
    // Begins with "no" like any refusal, so a script needs to look at one word only.
    return "no such order: " + order;
}
