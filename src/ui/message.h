// Messages: a modal window over the dimmed screen with pages of text that a tap turns, and picture buttons.
// One at a time: what is asked for while one is open does not appear and never calls back.
#pragma once

#include "ui/push.h"

#include <string>
#include <vector>

// Stands on the window's lower edge, or with `ry` so far beneath the text. A press closes the window, then
// calls `tapFunc`.
struct MessageButton {
    std::string image;
    double x = screenWidth / 2;
    std::optional<double> ry = {};
    PressAction tapFunc = {};
    std::string text = {};
    std::string lang = {};                             // of the picture, as in setImage
    std::function<void(const Ref<Group>&)> func = {};  // gets the button, to draw something on it
};

struct MessagePage {
    std::string text;
    std::vector<MessageButton> buttons = {};
    std::string navi = {};  // the picture of a navigator, by name
    double x = screenWidth / 2, y = screenHeight / 2;
};

struct MessageStyle {
    std::function<void()> onClose = {};  // when the window has gone, 300 ms after its last tap
    std::string onceKey = {};            // with a key, shown only once on this device
    double textWidth = 0;                // wraps the text
    std::optional<Point> size = {};      // instead of the one that fits the first page's text
    double deafFor = 0;                  // ms in which it hears no tap beside its buttons
};

void makeMessage(std::vector<MessagePage> pages, MessageStyle style = {});

// The question or notice of the game. `labels`: "はい", "yes", "ok", "OK" give the yes button, "いいえ",
// "no", "ng" the no button. `onSelect` hears the label's place, the first is 0, or -1 when the player closed
// the alert by a tap on it.
void showAlert(const std::string& message, const std::vector<std::string>& labels = {"OK"},
               std::function<void(int selected)> onSelect = {});
// With one button, for what has happened and must be known: while another message is open, it stands above
// that one as a notice, and the game goes on without an answer.
void tellPlayer(const std::string& words, std::function<void()> onRead = {});
// Lower or higher than the middle, where something else must be seen.
struct AlertPlace {
    double y = screenHeight / 2;
    double deafFor = 0;  // as in MessageStyle
};
void showAlertAt(AlertPlace place, const std::string& message, const std::vector<std::string>& labels,
                 std::function<void(int selected)> onSelect);
