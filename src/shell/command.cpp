#include "shell/command.h"

#include "shell/game_state.h"
#include "shell/setting.h"

std::string command(const std::string& name, const Value::Members& pairs) {
    std::string text = "t@" + name + "&mid@" + std::to_string(game.AID);
    for (const auto& [key, value] : pairs)
        text += "&" + key + "@" + value.text("");
    return text;
}

std::string scriptURL(const std::string& script) { return setting().url_php + script; }
