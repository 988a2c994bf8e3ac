// mode_title_name: a new player names the party.
#include "engine/clock.h"
#include "engine/tween.h"
#include "server/player_story.h"
#include "server/reply.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/now_loading.h"
#include "shell/particles.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/input_field.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"

namespace {

constexpr int mostLetters = 7;

const ReasonTexts reasons = {
    {"gem", "ダイヤが足りません"},         {"same", "すでに使われている名前です"},
    {"out", "使用出来ない文字があります"}, {"limit", "短時間に何度も変更出来ません"},
    {"long", "名前は全角７文字以内です"},
};

void toast(int text) { makeNoticeWindow(160, 240, 220, 40, {0, 0, 0, 200}, getTextData(text)); }

// The name goes from confirm through send and hear to finish. The field is hidden from the
// question until an answer, and every refusal shows it again with its text, so the player can
// correct the name and try once more.
class TitleName final : public View {
public:
    void init(const Value&) override {
        removeMenu();
        gameGroup = Group::make(gm.camera);
        gm.nowLoading->playFunc();
        // Bound to the visit, so nothing is built if the view ends within these 500 ms. Until then
        // field_ is empty.
        after(500, visit, [this] {
            gm.nowLoading->stopFunc();
            gm.bgm->free();
            build();
        });
    }
    void final() override { del(gameGroup); }
    void touch(TouchEvent& event) override {
        // The field doesn't exist before build and is deleted in finish, but touches can come at
        // both times.
        if (event.phase == TouchEvent::Phase::began && alive(field_)) field_->setFocus(false);
    }

private:
    void build();
    void addShimmer();
    void cut(TextField::Event event);
    void confirm();
    void send(const std::string& name);
    void hear(const std::string& name, const ReplyEvent& event);
    void finish(const std::string& name);

    Ref<TextField> field_;
};

void TitleName::build() {
    touchOff(Rectangle::make(gameGroup, 0, 0, screenWidth, screenHeight, {10, 10, 10, 200}));
    setImage(gameGroup, "image/ui/bg/titleName.png", 160, 240, 0.5);
    addShimmer();
    newLabel(gameGroup, "パーティ名を入力してください", 160, 130, 16);
    newLabel(gameGroup, "※あとから変更できます", 160, 152, 12);
    // Notices appear between the field and the button.
    field_ = newInputField(gameGroup, 160, 186, 220, 32, {.fontSize = 16, .color = {80, 0, 0}},
                           [this](TextField::Event event) { cut(event); });
    Emitter::make(gameGroup, loadParticles("data/particle/particleH/"), 160, 240);
    auto logo = setImage(gameGroup, "image/title/logo.png", 0, 0, 0.4);
    placeLeft(logo, 5);
    placeTop(logo, 5);
    repeatMotionB(logo, 1500, {.alpha = 0.7});
    auto button = makeGeneralButton(gameGroup, "image/ui/button/button_y.png", 160, 290, "決定");
    Push(button, [this](PressEvent&) { confirm(); });
}

// Two pale copies of the picture turn away from it.
void TitleName::addShimmer() {
    // Both copies start upright at alpha 0.3, rest for 500 ms, then turn 5 degrees to either side
    // while they fade out.
    for (double angle : {5, -5}) {
        auto copy = setImage(gameGroup, "image/ui/bg/titleName.png", 160, 240, 0.5);
        copy->alpha = 0.3;
        tweenTo(copy, {.time = 1000, .delay = 500, .alpha = 0, .rotation = angle});
    }
}

// Runs at each event of the field, so a name that is too long is cut as it is typed.
void TitleName::cut(TextField::Event event) {
    if (event == TextField::Event::submitted) field_->setFocus(false);
    std::string name = field_->text();
    // Counts letters and not bytes, since a Japanese letter takes three bytes in UTF-8: eight kana
    // are cut to the first seven, though even those fill 21 bytes.
    if (utf8len(name) > mostLetters) field_->setText(utf8sub(name, 1, mostLetters));
}

void TitleName::confirm() {
    std::string name = field_->text();
    if (name.empty()) return makeNotice("名前を入力してください");
    if (isRefusedInput(name)) return makeNotice("使用できない文字が含まれています");
    field_->setFocus(false);
    // Hidden while the question is open. A no shows the field again at once; after a yes it stays
    // hidden until hear.
    field_->visible = false;
    showAlert("パーティ名は\n「" + name + "」\nでよろしいですか？\n※あとから変更できます", {"はい", "いいえ"},
              [this, name](int selected) { selected == 0 ? send(name) : void(field_->visible = true); });
}

void TitleName::send(const std::string& name) {
    gm.nowLoading->playFunc();
    getDBdata(scriptURL("playerdata_proc.php"), command("changeName", {{"name", name}}),
              [this, name, owner = visit](const ReplyEvent& event) {
                  gm.nowLoading->stopFunc();
                  // The answer may come after the view has ended. The overlay is stopped in either
                  // case, but the members may be used only while the visit lasts.
                  if (!owner->ended()) hear(name, event);
              });
}

// Sorts the answer from the least readable to the most: the bare word none, a reply that holds no
// value, success, and last a refusal with a reason. The order matters, as the later tests read
// fields of the reply.
void TitleName::hear(const std::string& name, const ReplyEvent& event) {
    // Shown before the cases part, because all but success leave the player here to try again.
    field_->visible = true;
    const Value& reply = event.reply;
    bool hasOwnWords = !reply["messe"].text("").empty();
    std::string info = reply["info"].text("");
    if (event.response == "none") return toast(50002);
    // With no value to read, the raw response is searched instead: one that contains long gets
    // text 50004, all else 50001.
    if (reply.isAbsent()) return toast(event.response.find("long") != std::string::npos ? 50004 : 50001);
    // Who bears the name already may keep it: he may have it since an answer was lost.
    if (event.isAnswered() || (info == "name" && !hasOwnWords)) return finish(reply["afterName"].text(name));
    // No return here: the notice with the refusal follows as well. Words of the server's own in
    // messe keep the charge view away.
    if (info == "gem" && !hasOwnWords) callIf(services.makeGemChargeView, *this, nullptr);
    makeNotice(refusalText(reply, reasons));
}

// Takes the name as the server returned it, or the typed one if the answer has none. The step is
// noted before checkTutorial, so that the naming counts as done when it runs.
void TitleName::finish(const std::string& name) {
    del(field_);
    game.NAME = name;
    setPlayerStory(StoryStep::named, true);
    checkTutorial();
}

}  // namespace

std::unique_ptr<View> makeTitleName() { return std::make_unique<TitleName>(); }
