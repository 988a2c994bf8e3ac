/*
 * Drives alerts, paged messages and notices with simulated presses and checks what they report.
 * The fixture opens an alert, lets its opening motion finish and collects the indexes passed to
 * the callback in answers, which the tests compare with what they pressed. Time moves on only
 * through frames(), so each wait decides whether a press meets a growing, an open or a shrinking
 * window.
 */
#include "ui/message.h"

#include "shell/game_state.h"
#include "tests/ui/toolkit.h"
#include "ui/notice.h"

namespace {

class Messages : public Toolkit {
protected:
    // Turns false as soon as the window starts to close, before the shrinking is over and onClose
    // has run.
    bool isOpen() const { return alive(game.Message); }
    // Waits 15 frames because a window that is still growing takes no presses.
    void ask(const std::vector<std::string>& labels) {
        showAlert("本当に？", labels, [this](int selected) { answers.push_back(selected); });
        frames(15);
    }

    std::vector<int> answers;
};

using Answers = std::vector<int>;
// The division is between integers, so this is 240 + 87 = 327, a height inside the button row of
// an alert with a short text.
constexpr double buttonY = 240 + 175 / 2;

}  // namespace

TEST_F(Messages, AnAlertTellsWhichButtonWasPressed) {
    // The index follows the order of the labels, yet the first of two buttons stands on the right:
    // x 220 gives 0 and x 110 gives 1. A press beside the window at x 20 closes it too and reports
    // -1.
    struct Case {
        std::vector<std::string> labels;
        double x;
        int selected;
    };
    const Case cases[] = {{{"OK"}, 160, 0},
                          {{"はい", "いいえ"}, 220, 0},
                          {{"はい", "いいえ"}, 110, 1},
                          {{"OK", "cancel"}, 220, 0},
                          {{"はい", "いいえ"}, 20, -1}};
    for (const Case& each : cases) {
        answers.clear();
        ask(each.labels);
        pressAt(each.x, each.selected < 0 ? 240 : buttonY);
        frames(20);
        EXPECT_EQ(answers, Answers{each.selected}) << each.x;
        EXPECT_FALSE(isOpen());
    }
}

TEST_F(Messages, OnlyOneIsOpenAndTheNextMayFollowAtOnce) {
    ask({"OK"});
    // Dropped, since the first question is still open. The press at x 160 therefore meets the
    // single button of the first alert and yields one answer.
    ask({"はい", "いいえ"});
    pressAt(160, buttonY);
    EXPECT_EQ(answers, Answers{0});
    ask({"OK"});  // while the first one still shrinks
    EXPECT_TRUE(isOpen());
    frames(5);
    pressAt(160, buttonY);
    frames(20);
    EXPECT_EQ(answers, (Answers{0, 0}));
}

TEST_F(Messages, ANoticeLeavesAnOpenQuestionReadable) {
    for (const char* question : {"本当に？", "一\n二\n三\n四\n五\n六"}) {
        showAlert(question);
        makeNotice("足りません");
        frames(20);
        // y is the middle of the window, so half the height is taken off to get its upper edge.
        // The six-line question makes the window taller, and the notice has to move up with it.
        double top = game.Message->y - game.Message->height() / 2;
        EXPECT_LE(stage()->children().back()->y + 25, top) << question;
        deleteNoticeWindow();
        pressAt(160, 240);
        frames(20);
    }
    makeNotice("足りません");
    EXPECT_EQ(stage()->children().back()->y, 240) << "nothing is asked";
}

TEST_F(Messages, AViewSwitchFreesTheLock) {
    ask({"OK"});
    // Takes the alert away without an answer. The single 0 at the end comes from the second
    // question, which could not open if the first still counted as open.
    gm->setView("b");
    frames(15);
    EXPECT_FALSE(isOpen());
    ask({"OK"});
    pressAt(160, buttonY);
    EXPECT_EQ(answers, Answers{0});
}

TEST_F(Messages, NothingCanBePressedWhileAnAlertOpens) {
    // Calls showAlert directly because ask() would wait until the window is open. The press has to
    // begin during the growth and end 3 frames later.
    showAlert("本当に？", {"OK"}, [this](int selected) { answers.push_back(selected); });
    engine->press(160, 240);
    frames(3);
    engine->release();
    frames(30);
    EXPECT_TRUE(isOpen());
}

TEST_F(Messages, ATapTurnsThePagesAndTheLastOneCloses) {
    int closed = 0;
    makeMessage({{.text = "1"}, {.text = "2"}}, {.onClose = [&] { closed++; }});
    frames(5);
    // Neither this tap nor the one beside the window may turn a page. If one did, the tap before
    // the first check would already close the message.
    pressAt(160, 240);  // still growing
    frames(10);
    pressAt(20, 20);  // beside the window
    pressAt(160, 240);
    EXPECT_TRUE(isOpen());
    pressAt(160, 240);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(closed, 0);
    frames(20);
    EXPECT_EQ(closed, 1);
}

TEST_F(Messages, AButtonMayStandBeneathTheText) {
    int presses = 0;
    makeMessage(
        {{.text = "一行",
          .buttons = {
              {.image = "image/ui/button/button_yes.png", .x = 100, .ry = 30, .tapFunc = [&](PressEvent&) {
                   presses++;
               }}}}});
    frames(15);
    // The button's ry of 30 counts from below the text, so the press goes to y 276, under the
    // middle of the window at 240.
    pressAt(100, 240 + 6 + 30);
    EXPECT_EQ(presses, 1);
}

TEST_F(Messages, OneWithAKeyIsShownOnce) {
    // The first round shows the message and uses up the key. In the second round nothing opens,
    // and the presses fall on the bare screen.
    for (bool isShown : {true, false}) {
        makeMessage({{.text = "はじめに"}}, {.onceKey = "first"});
        EXPECT_EQ(isOpen(), isShown);
        frames(15);
        pressAt(160, 240);
        frames(20);
    }
}

TEST_F(Messages, TheWindowGrowsWithTheText) {
    struct Case {
        int letters, lines;
        double height;
    };
    for (Case each : {Case{10, 4, 175}, {10, 5, 255}, {60, 11, 375}, {76, 11, 255}, {76, 0, 255}}) {
        std::string text;
        // The line breaks count among the letters: 10 letters with 4 breaks are 6 signs and 4
        // breaks. A fifth break lifts the height from 175 to 255.
        for (int i = 0; i < each.letters - each.lines; i++)
            text += "あ";
        makeMessage({{.text = text + std::string(std::size_t(each.lines), '\n')}});
        double border = game.Message->height() - each.height;
        EXPECT_TRUE(border >= 0 && border < 10) << each.letters << " " << each.lines << " " << border;
        // Empties the layer at once, without the closing motion, so that the next case starts with
        // no window open.
        gm->front_message->clear();
    }
}
