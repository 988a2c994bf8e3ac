// What leaves the game: pages for the system's browser, and events for the analytics service.
#pragma once

#include <string>

// Opens a page in the system's browser, or a mail ("mailto:") in its mail program. When that fails, the
// player reads so.
void openPage(const std::string& url);
// Asks first.
void openURL(const std::string& url);

// Tells the analytics service, if the build has one; false when it has none.
bool sendKPI(const std::string& eventType, const std::string& category, const std::string& name,
             double value = 1);
