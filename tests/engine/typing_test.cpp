/*
 * Types into text fields the way a player does, with taps, single keys and whole texts, and reads
 * back text, focus and pasteboard. A field adds its name and a letter to heard for each event: b
 * when it gets the focus, c when its text changes, e when it loses the focus. Some news waits for
 * the next frame, so tests run one before they look. Where it matters what can be seen, they look
 * at the colours on the screen.
 */
#include "engine/keyboard.h"
#include "engine/system.h"
#include "engine/textfield.h"
#include "tests/engine/screen.h"

namespace {

class Typing : public ScreenTest {
protected:
    Ref<TextField> field(double y, const std::string& name, TextField::Style style = {}) {
        // The letter is picked by the event's number, so the order of the letters has to match the
        // order of the enum.
        return TextField::make(stage(), 160, y, 100, 30, style, [=, this](TextField::Event event) {
            heard += name + "bcex"[int(event)] + " ";
        });
    }
    void tap(double x, double y) {
        engine->press(x, y);
        engine->release();
    }

    std::string heard;
};

}  // namespace

TEST_F(Typing, GoesToTheFieldWithTheFocus) {
    auto first = field(100, "1"), second = field(200, "2", {.numeric = true});
    // No field has the focus yet, so this text goes nowhere.
    engine->type("lost");
    tap(160, 100);
    engine->type("勇者a");
    // Removes a whole sign, though each of the two before the "a" takes three bytes.
    engine->key("backspace");
    engine->key("backspace");
    tap(160, 200);
    // Only the plain digits are let in, which leaves "12" and one change event for the whole text.
    // The "x" after it changes nothing and so reports nothing.
    engine->type("1a２2");
    engine->type("x");
    engine->frame();
    EXPECT_EQ(first->text(), "勇");
    EXPECT_EQ(second->text(), "12");
    EXPECT_EQ(heard, "1b 1c 1c 1c 1e 2b 2c ");
}

TEST_F(Typing, LosingTheFocusIsToldOnceInTheNextFrame) {
    auto name = field(100, "1");
    name->setFocus(false);
    name->setFocus(true);
    engine->frame();
    heard.clear();
    // The second call finds the focus already gone, and two frames still tell it just once.
    name->setFocus(false);
    name->setFocus(false);
    EXPECT_EQ(heard, "");
    engine->frame();
    engine->frame();
    EXPECT_EQ(heard, "1e ");

    name->setFocus(true);
    name->visible = false;
    engine->frame();
    EXPECT_FALSE(name->hasFocus()) << "nobody types into what he can't see";
    EXPECT_EQ(name->text(), "");
}

TEST_F(Typing, TheCaretStaysWhereTheTextIsCut) {
    Ref<TextField> name;
    name = TextField::make(stage(), 160, 100, 100, 30, {}, [&](TextField::Event) {
        if (name->text().size() > 9) name->setText(name->text().substr(0, 9));  // three signs
    });
    tap(160, 100);
    // With あ in front there are four signs, and the handler cuts え off. The caret stays behind あ,
    // so delete takes い and か lands before う.
    engine->type("いうえ");
    engine->key("home");
    engine->type("あ");
    engine->key("delete");
    engine->type("か");
    engine->frame();
    EXPECT_EQ(name->text(), "あかう");
    // The field begins at 160 - 50, its text 4 further in, and a sign is 14 wide.
    tap(160 - 50 + 4 + 14 + 2, 100);  // behind the first sign
    engine->key("backspace");
    engine->frame();
    EXPECT_EQ(name->text(), "かう");
}

TEST_F(Typing, WhatIsChosenGivesWayToWhatIsTyped) {
    struct Case {
        std::vector<const char*> keys;
        const char *then, *copied;
    };
    // Each case begins with the caret at the end of あいう. In the third, あ is cut and pasted twice,
    // which leaves the caret behind the second あ, where か goes in.
    for (const Case& each :
         {Case{{"ctrl+a"}, "か", ""}, Case{{"shift+left", "shift+left", "ctrl+c"}, "あか", "いう"},
          Case{{"home", "shift+right", "ctrl+x", "ctrl+v", "ctrl+v"}, "ああかいう", "あ"},
          Case{{"home", "shift+end", "backspace"}, "か", ""}, Case{{"ctrl+a", "right"}, "あいうか", ""}}) {
        // The pasteboard is shared, so the copy of the round before has to go first.
        copyToPasteboard("");
        auto name = field(100, "1");
        name->setText("あいう");
        name->setFocus(true);
        for (const char* key : each.keys)
            engine->key(key);
        engine->type("か");
        engine->frame();
        EXPECT_EQ(name->text(), each.then);
        EXPECT_EQ(pasteboard(), each.copied);
        name->remove();
    }
}

TEST_F(Typing, AFingerChoosesAndTabLeadsOn) {
    auto first = field(100, "1"), second = field(200, "2"), secret = field(300, "3", {.hidden = true});
    first->setText("あいう");
    second->setText("えお");
    engine->press(160 - 50 + 4 + 14 + 2, 100);  // behind the first sign
    // Ends outside the field, to the right and below, and still chooses all behind the first sign:
    // "ー" replaces いう.
    engine->moveTo(300, 130);
    engine->release();
    engine->type("ー");
    // Leads to the next field and chooses its whole text, so か replaces えお.
    engine->key("tab");
    engine->type("か");
    engine->key("tab");
    engine->type("pass");
    engine->key("ctrl+a");
    engine->key("ctrl+c");
    // From the last field it goes round to the first, and shift+tab leads back to the hidden one.
    engine->key("tab");
    engine->key("shift+tab");
    engine->frame();
    EXPECT_EQ(first->text(), "あー");
    EXPECT_EQ(second->text(), "か");
    EXPECT_TRUE(secret->hasFocus());
    EXPECT_NE(pasteboard(), "pass");
}

TEST_F(Typing, UnfinishedTextShowsAndIsNoPartOfTheText) {
    auto name = field(100, "1", {.color = {255, 0, 0}});
    tap(160, 100);
    EXPECT_EQ(colorAt(122, 109)[0], 0);
    Keyboard::compose("ゆうしゃ");
    // While something is being composed, the key neither changes the text nor reports an event.
    engine->key("backspace");  // for the input method
    EXPECT_EQ(colorAt(122, 109)[0], 255) << "the line under what is being composed";
    EXPECT_EQ(name->text(), "");
    EXPECT_EQ(heard, "1b ");
    engine->type("勇者");
    engine->frame();
    EXPECT_EQ(heard, "1b 1c ");
}

TEST_F(Typing, LongTextsAreCutAtTheEdgesOfTheField) {
    auto name = field(100, "1", {.color = white});
    name->setText(std::string(40, 'M'));
    // Finds the brightest red along the middle line of the field, reading all points from one
    // picture.
    auto lightBetween = [&](int left, int right) {
        Pixels seen = shot();
        int most = 0;
        for (int x = left; x < right; x++)
            most = std::max(most, colorAt(seen, x, 100)[0]);
        return most;
    };
    // The field covers 110 to 210. Without the focus the text shows from its beginning and is cut
    // on the right; with it, the end is in view and the left edge cuts.
    EXPECT_GT(lightBetween(180, 209), 100);
    EXPECT_EQ(lightBetween(211, 240), 0);
    name->setFocus(true);
    EXPECT_GT(lightBetween(111, 140), 100) << "pushed to the left, with the caret in sight";
    EXPECT_EQ(lightBetween(80, 109), 0);
}

TEST_F(Typing, AnAlertTakesAllKeys) {
    auto name = field(100, "1");
    std::string keys;
    // The comma notes the name first and then returns true. With the alert open, not even this
    // listener may hear a key.
    onKey([&](const KeyEvent& event) { return keys += event.name, true; });
    name->setFocus(true);
    nativeAlert("title", "text", {"OK"});
    engine->type("a");
    engine->key("back");
    engine->frame();
    EXPECT_EQ(name->text(), "");
    EXPECT_EQ(keys, "");
    EXPECT_EQ(openAlerts(), 1);
}
