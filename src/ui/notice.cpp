/*
 * Puts a small window with centred words on the stage, lets it pop in, wait and fade, and then
 * removes it. makeNotice chooses the height on the screen and hands over to makeNoticeWindow,
 * which first takes away the notice before it. MNW_POINTA holds the latest one, so that
 * deleteNoticeWindow can reach it.
 */
#include "ui/notice.h"

#include "engine/tween.h"
#include "shell/game_state.h"
#include "ui/label.h"
#include "ui/window.h"

namespace {

constexpr double noticeHeight = 50;

Ref<Group> MNW_POINTA;  // the notice on screen

void fadeAway(const Ref<Group>& notice) {
    tweenTo(notice, {.time = 500, .delay = 1500, .alpha = 0, .onEnd = [notice] { notice->remove(); }});
}

}  // namespace

void makeNotice(const std::string& text) {
    // A question at 230 with a height of 200 puts the notice at 230 - 100 - 25 - 6 = 99.
    double y = screenHeight / 2;
    // Both must be read: often the notice tells why the question is asked.
    if (const auto& question = game.Message; alive(question))
        y = std::max(noticeHeight, question->y - question->height() / 2 - noticeHeight / 2 - 6);
    makeNoticeWindow(screenWidth / 2, y, 270, noticeHeight, {0, 0, 0, 200}, text);
}

void makeNoticeWindow(double x, double y, double width, double height, Color fill, const std::string& text) {
    deleteNoticeWindow();
    auto notice = Group::make(stage(), x, y);
    makeGeneralWindow(notice, 0, 0, {.width = width, .height = height, .fill = fill});
    auto words = newText(notice, text, 0, 0, {.size = 13, .color = white, .outline = Outline::Kind::dark});
    words->centreLines();
    fitWidth(words, width - 24);
    fitHeight(words, height - 16);
    // Set only after the window is built: a general window takes the present notice away when it
    // opens, and would take this one.
    MNW_POINTA = notice;
    tweenFrom(
        notice,
        {.time = 300, .ease = Ease::outBack, .xScale = 0.85, .yScale = 0.85, .alpha = 0, .onEnd = [notice] {
             fadeAway(notice);
         }});
}

void deleteNoticeWindow() { del(MNW_POINTA); }
