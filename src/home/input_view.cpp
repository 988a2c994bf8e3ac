/*
 * Opens a small window with one text field, checks what was typed and sends it to the server as a
 * new party name or as a gift code. The window and its field are shared by all the functions here,
 * so opening one closes the one before. confirm sends the text, and the answer goes on to
 * hearOfName or hearOfCode if the window that asked still stands.
 */
#include "home/input_view.h"

#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/input_field.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr int failureText = TextId::requestFailed;

// One window at a time.
Ref<Group> window;
Ref<TextField> field;

// close deletes the window but leaves the reference to the field as it is, so alive has to be
// asked first.
void dropFocus() {
    if (alive(field)) field->setFocus(false);
}

void close() {
    dropFocus();
    del(window);
}

// The keys are the words that a refusal carries in its info.
ReasonTexts nameReasons() {
    return {{"gem", getWord("gem") + "が足りません"},     {"name", "同じパーティ名に変更出来ません"},
            {"same", "すでに使われているパーティ名です"}, {"out", "使用出来ない文字があります"},
            {"limit", "短時間に何度も変更出来ません"},    {"long", "パーティ名は全角７文字以内です"}};
}

// A plain refusal leaves the window open for another try. Any other answer closes it, and then
// "OK" or a name that is already his counts as success.
void hearOfName(MainScreen& screen, const std::string& name, const ReplyEvent& event) {
    const Value& reply = event.reply;
    // If game.NAME is A and he sent B, a refusal with info "name" means that the server has B
    // already, so it's taken as success. Had he sent A, it would be a real refusal.
    std::string result = reply["result"].text("");
    // He has had it since an answer was lost.
    bool isHis = reply["info"].text("") == "name" && name != game.NAME;
    if (result == "error" && !isHis) {
        bool hasOwnWords = !reply["messe"].text("").empty();
        // Whoever has bought some is back here.
        if (!hasOwnWords && reply["info"].text("") == "gem")
            callIf(services.makeGemChargeView, screen, [] {});
        return makeNotice(refusalText(reply, nameReasons()));
    }
    close();
    if (result != "OK" && !isHis) return makeNotice(getTextData(failureText));
    // The server's form of the name wins over the typed one.
    game.NAME = reply["afterName"].text(name);
    setTopValue();
    makeNotice("パーティ名を変更しました");
    screen.gm.setView("mode_home");
}

void hearOfCode(const ReplyEvent& event) {
    constexpr std::pair<const char*, int> refusals[] = {
        {"nocode", 240047}, {"once", 240048}, {"already", 240049}};
    constexpr int giftIsSent = 240050;
    // An answered request counts as a gift sent unless its response is one of the words above, so
    // a new kind of refusal needs an entry in that table. Without an answer the text tells of the
    // failure.
    int text = !event.isAnswered() ? failureText : giftIsSent;
    for (auto [word, refusal] : refusals)
        if (event.response == word) text = refusal;
    close();
    makeNotice(getTextData(text));
}

// Empty or refused input ends here with a notice, before anything is sent, and the window stays.
void confirm(MainScreen& screen, InputMode mode) {
    std::string text = field->text();
    if (text.empty()) return makeNotice("名前を入力してください");
    if (isRefusedInput(text)) return makeNotice("使用できない文字が含まれています");
    dropFocus();
    bool isName = mode == InputMode::name;
    NowLoading& overlay = *screen.gm.nowLoading;
    overlay.playFunc();
    // The handler keeps the window of this request in asked. If he has closed it or opened another
    // meanwhile, the answer is not shown, since close would then take away a window that has
    // nothing to do with it.
    getDBdata(scriptURL(isName ? "playerdata_proc.php" : "serial.php"),
              isName ? command("changeName", {{"name", text}}) : command("get", {{"code", text}}),
              [=, &screen, &overlay, asked = window](const ReplyEvent& event) {
                  overlay.stopFunc();
                  // Also when he has left the window meanwhile.
                  if (isName) game.NAME = event.reply["afterName"].text(game.NAME);
                  if (alive(asked)) isName ? hearOfName(screen, text, event) : hearOfCode(event);
              },
              {.bringsLostAnswer = !isName});
}

// Covers the page between header and footer, up to the edge of the footer's wood.
void addShade() {
    // The 12 makes the shade reach that far past the footer's upper edge.
    double top = setting().HEADER_HEIGHT, height = screenHeight - top - setting().FOOTER_HEIGHT + 12;
    auto shade = Rectangle::make(window, 0, top, screenWidth, height, {0, 0, 0, 200});
    touchOff(shade);
    shade->onTap = [](TouchEvent&) {
        dropFocus();
        return true;
    };
}

}  // namespace

void makeInputView(MainScreen& screen, InputMode mode) {
    constexpr double middle = screenWidth / 2, width = 275, height = 210, y = 190;
    bool isName = mode == InputMode::name;
    close();
    window = Group::make(screen.gm.window_ui);
    addShade();
    touchOff(makeGeneralWindow(window, middle, y, {.width = width, .height = height}));
    newText(window, isName ? "新しいパーティ名を入力" : getTextData(240046), middle, y - 60,
            {.size = 16, .color = white});
    field = newInputField(window, middle, y - 15, 220, 32, {.fontSize = 16, .color = {80, 0, 0}},
                          [](TextField::Event event) {
                              // Submitting on the keyboard just ends the typing; sending takes the
                              // button.
                              if (event == TextField::Event::submitted) dropFocus();
                          });
    field->setFocus(true);
    // The present name is filled in before chooseAll, so that it's selected as a whole and typing
    // replaces it. A code starts from an empty field.
    if (isName) field->setText(game.NAME);
    field->chooseAll();
    auto decide = makeGeneralButton(window, "image/ui/button/button_y.png", middle, y + 50, "決定");
    Push(decide, [=, &screen](PressEvent&) { confirm(screen, mode); });
    setCloseButton(window, middle + width / 2 - 5, y - height / 2 + 5, [] { close(); });
}
