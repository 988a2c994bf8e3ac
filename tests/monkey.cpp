/*
 * Draws orders by chance, as lines of text that carryOut understands. One draw picks the kind of
 * order, and further draws fill in its points, words and times. All draws come from one seeded
 * generator, so the same build with the same seed and the same screens gives the same orders; an
 * additional draw anywhere changes all that follow.
 */
#include "tests/monkey.h"

#include "tests/harness.h"

std::string Monkey::somethingSeen(const Harness& player) {
    auto all = player.seen();
    // An empty screen has to be caught here, as the draw below would otherwise get the range 0 to
    // -1.
    if (all.empty()) return place();
    const Seen& one = all[std::size_t(between(0, int(all.size()) - 1))];
    return std::to_string(int(one.x)) + "," + std::to_string(int(one.y));
}

// Slow answers, lost ones, lost ones whose work was done, and rubbish.
std::string Monkey::trouble() {
    // The object is left open, and each case adds its own closing brace: a draw of 7 and case 0
    // give {"order":"fail","requests":7,"status":0}.
    const std::string requests = R"(server {"order":"fail","requests":)" + std::to_string(between(1, 25));
    switch (between(0, 5)) {
        case 0:
            return requests + R"(,"status":0})";
        case 1:
            return requests + R"(,"status":0,"carriedOut":1})";
        case 2:
            return requests + R"(,"status":200,"text":"<html>error</html>"})";
        case 3:
            return requests + R"(,"status":200,"text":"[{}]"})";
        default:
            return requests + R"(,"status":-1,"delay":)" + std::to_string(between(10, 3000)) + "}";
    }
}

std::string Monkey::nextOrder(const Harness& player) {
    constexpr const char* words[] = {"あいうえおかきくけこ", "ABC&mid@1", "' OR 1=1", "7", "%00", "🐵"};
    constexpr const char* keys[] = {"return", "backspace", "back", "left", "delete", "tab"};
    // The limits below add up, so each kind gets the difference to the one before: 45 in 100 tap
    // something seen, 10 tap anywhere, 10 drag, 3 hold, and the last 20 just wait.
    int choice = between(0, 99);
    if (choice < 45) return "tap " + somethingSeen(player);
    if (choice < 55) return "tap " + place();
    if (choice < 65) return "drag " + place() + " " + place() + " " + std::to_string(between(1, 600));
    if (choice < 68) return "hold " + somethingSeen(player) + " " + std::to_string(between(1, 1500));
    if (choice < 72) return "type " + std::string(words[between(0, int(std::size(words)) - 1)]);
    if (choice < 75) return "key " + std::string(keys[between(0, int(std::size(keys)) - 1)]);
    // One sleep in eleven is the long one.
    if (choice < 77) return "suspend " + std::to_string(between(0, 10) ? between(0, 100) : 3000);
    if (choice < 80) return trouble();
    return "frames " + std::to_string(between(0, 3) ? between(1, 20) : between(20, 200));
}

std::string Monkey::nextOrderHome(const Harness& player) {
    constexpr const char* ways[] = {"batu",       "button_no",  "閉じる", "いいえ",     "やめる",
                                    "キャンセル", "OK",         "はい",   "button_yes", "back",
                                    "スキップ",   "touchstart", "home",   "next"};
    if (between(0, 1)) return "frames 30";
    if (between(0, 3) == 0) return "tap " + somethingSeen(player);
    // Draws may repeat, so ten tries can miss a way that is on the screen; then it waits and tries
    // again with the next order.
    for (int tries = 0; tries < 10; tries++)
        if (const char* way = ways[between(0, int(std::size(ways)) - 1)]; player.sees(way))
            return "tap " + std::string(way);
    return "frames 30";
}

bool Monkey::isHome(const Harness& player) {
    auto isOver = [&](const char* sign) { return player.sees(sign); };
    // The view alone isn't enough: a dialog may lie over the home, and its buttons are what the
    // second half looks for.
    return player.view() == "mode_home" && isOver("kingdom") &&
           std::ranges::none_of(std::array{"batu", "button_no", "button_yes", "OK", "はい", "now1"}, isOver);
}
