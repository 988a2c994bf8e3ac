// The words that the screens share (labels, questions, notices, error messages), asked for by number.
// They stand in data/text/texts.txt, which says how to edit them.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <functional>

// The text in the current language, with the values of `params` in place of {1}, {2} and {3}; a value that
// is not given leaves its place empty. A number without a text, or none, gives "".
std::string getTextData(std::optional<int> id, const Value::Items& params = {});

// Texts that several places ask for.
namespace TextId {
inline constexpr int ok = 10001, requestFailed = 10014, networkError = 10017, backToTitle = 10018;
}

// Both are set once, when the application starts. The language is asked for at every text: "zHs" and "zHt"
// are Simplified and Traditional Chinese, whatever is not known is Japanese.
void setTextFolder(const std::filesystem::path& folder);
void setTextLanguage(std::function<std::string()> currentLanguage);
