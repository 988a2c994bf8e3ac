// The pages that players read in the browser: terms, notices, news, help. Each is a file below
// content/pages/.
#pragma once

#include "localserver/content.h"

#include <optional>
#include <string>
#include <string_view>

namespace localserver {

// "/app/rule_pkz.html?x=1" → pages/rule_pkz.html in its frame. Nothing when there is no such page.
std::optional<std::string> webPage(const Content& content, std::string_view path);

}  // namespace localserver
