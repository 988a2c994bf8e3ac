// System services: native alerts, the share sheet, the pasteboard, addresses for other programs, keys and
// the application's own events.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Lies above everything and takes all input until a button is pressed; the game goes on beneath. `onAnswer`
// gets the position of the button, the first is 0. Several may be open, the newest on top.
using AlertId = std::uint64_t;  // 0 is no alert
AlertId nativeAlert(std::string title, std::string text, std::vector<std::string> buttons,
                    std::function<void(int button)> onAnswer = {});
// False from the answer on.
bool isOpen(AlertId alert);
void closeAlert(AlertId alert);  // without an answer
int openAlerts();

// Shows text and link for copying; `onDone` hears "sent" or "cancelled".
bool canShare();
void share(std::string text, std::string link, std::function<void(const std::string& outcome)> onDone);

void copyToPasteboard(const std::string& text);
std::string pasteboard();

// Hands an http, https or mailto address to the system's browser or mail program. `onFailure`: it was another
// one, or no program has taken it. Comes in a later frame.
void openAddress(const std::string& address, std::function<void()> onFailure);
// For tests: what was opened, instead of opening it.
void catchAddresses(std::function<void(const std::string&)> listener);

void keepScreenOn(bool on);

struct KeyEvent {
    std::string name;  // "back", "space", "f5", "i", ...
    bool released;
};
// Answers whether the key was handled.
void onKey(std::function<bool(const KeyEvent&)> listener);

enum class SystemEvent { suspend, resume, exit };
// Listeners hear events in the order in which they were added.
void onSystemEvent(std::function<void(SystemEvent)> listener);
// Ends the process after the events of this frame.
void quit();
