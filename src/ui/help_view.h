// The rules of a feature, as the server writes them, in a scrolling popup.
#pragma once

#include <string>

// `key` names the page, such as "crusade". Without a usable reply nothing opens.
void makeHelpView(const std::string& key);
