#include "ui/countdown.h"

#include "engine/clock.h"
#include "shell/game_state.h"
#include "text/rvt_text_data.h"

namespace {

constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
constexpr int dayWord = 10007, hourWord = 10008, minuteWord = 10009, secondWord = 10010;

std::string twoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

std::string makeCountDown(double seconds, CountDownStyle style) {
    int left = std::max(0, int(seconds));
    int level = style.level;
    std::string text;
    if (level <= 1 && level >= -3 && left >= day) {
        text += std::to_string(left / day) + getTextData(dayWord) + style.daySuffix;
        left %= day;
    }
    if (level <= 2 && level >= -2 && left >= hour) {
        text += twoDigits(left / hour) + (style.words ? getTextData(hourWord) : ":");
        left %= hour;
    }
    if (level <= 3 && level >= -1) {
        text += twoDigits(left / minute) + (style.words ? getTextData(minuteWord) : ":");
        left %= minute;
    }
    if (level >= 0) text += twoDigits(left) + (style.words ? getTextData(secondWord) : "");
    return text;
}

std::string makeCountDownB(double seconds) {
    struct Unit {
        int length, word;
    };
    for (Unit unit : {Unit{day, dayWord}, {hour, hourWord}, {minute, minuteWord}})
        if (seconds >= unit.length)
            return std::to_string(int(seconds / unit.length)) + getTextData(unit.word);
    return std::to_string(int(seconds)) + getTextData(secondWord);
}

void countDown(const Owner& owner, double seconds, std::function<void(double left)> show) {
    show(seconds);
    every(1000, owner,
          [show = std::move(show), end = game.TimeMaster + seconds] { show(end - game.TimeMaster); });
}
