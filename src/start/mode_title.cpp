// mode_title: the title screen. It logs the player in while the overlay turns, plays its intro, and at a
// touch checks what stands between the player and the game: a newer version, an account that belongs to
// another device, the terms of use, and the downloads.
#include "engine/clock.h"
#include "engine/device.h"
#include "engine/tween.h"
#include "server/app_masters.h"
#include "server/download_records.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/local_data.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/particles.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/small_files.h"
#include "shell/sound_effects.h"
#include "shell/view.h"
#include "start/account_transfer.h"
#include "start/file_notes.h"
#include "start/login.h"
#include "start/terms_popup.h"
#include "start/title_art.h"
#include "start/title_menu.h"
#include "ui/account_check.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "windows/download/downloader.h"
#include "windows/support.h"

namespace {

// Compared with Login's campState in enterGame: 99 still gets the short list of downloads, 100 the
// full one.
constexpr int campStateOfAllAssets = 100;

// Whoever was logged in before is forgotten, down to his tables.
void forgetPlayer() {
    game.UDID = "";
    game.AID = 0;
    game.IDS_FIRST = "0";
    game.NAME = "";
    game.AVATAR = "0";
    game.MONEY = game.GEM = game.STAMINA = game.STAMINA_MAX = game.STAMINA_TIME = 0;
    game.LEVEL = game.LEVEL_MAX = game.EQUIPMAX = game.DEVELOPER = game.PLAYERSTORY = 0;
    game.EXP = game.NEXTEXP = 0;
    game.PLAYERFLAG = "";
    game.unsavedFlags.clear();
    game.LOCALDB.clear();
    game.ITEMMASTER.clear();
    game.HEROMASTER.clear();
}

// Callbacks and touches mostly just set phase_, and the next play call acts on it: login, intro,
// waiting, then skip and back to waiting, or start and busy. The art and the menu both react only
// while it is waiting, so a step that must not be disturbed sets busy first and whoever gives the
// title back to the player sets waiting again.
class Title final : public View {
public:
    void init(const Value&) override;
    void final() override {
        del(gameGroup);
        art_ = nullptr;
        gm.sound->fadeOut(titleChannel_, 100);  // the next title begins it anew
    }
    void play() override;
    void touch(TouchEvent& event) override {
        if (event.phase == TouchEvent::Phase::began) transfer_->dropFocus();
    }

private:
    enum class Phase {
        login,
        intro,    // builds it
        waiting,  // for a touch
        skip,     // the intro
        start,    // the game
        busy,
    };

    void playIntro();
    void skipIntro();
    void touchArt();
    void buildMenu();

    void start();
    void enterGame();
    void tellNewVersion();
    void download(std::vector<int> types, std::function<void()> onDone);
    void redownload();
    void leave();

    Phase phase_ = Phase::login;
    bool canStart_ = false;   // until then a touch skips the intro
    bool hasAgreed_ = false;  // to the terms, of which a full device keeps no note
    Ref<Group> particleGroup_, buttonGroup_, frontGroup_;
    std::shared_ptr<Login> login_;
    std::unique_ptr<TitleArt> art_;
    std::unique_ptr<AccountTransfer> transfer_;
    Ref<Image> prompt_;  // "touch to start"
    Playing titleChannel_ = 0;
};

void Title::init(const Value&) {
    game.BUTTONCASE = "title";
    removeMenu();
    gameGroup = Group::make(gm.camera);
    setImage(gameGroup, "image/title/bg.png", 160, 240, 0.5);  // to look at during the login
    for (Ref<Group>* group : {&bgGroup, &particleGroup_, &buttonGroup_, &frontGroup_})
        *group = Group::make(gameGroup);
    // The emitters are made with the intro but stay hidden until buildMenu shows them, so they are
    // already in full flow by then.
    particleGroup_->visible = false;
    // buildMenu takes a set prompt_ as a sign that the menu stands, so one left from an earlier
    // visit would keep the new menu from being built.
    prompt_ = nullptr;
    art_ = std::make_unique<TitleArt>(
        bgGroup, [this] { touchArt(); }, [this] { buildMenu(); });
    transfer_ = std::make_unique<AccountTransfer>(frontGroup_);
    gm.bgm->stop(1);
    gm.bgm->free();
    phase_ = Phase::login;
    canStart_ = false;
    forgetPlayer();
    if (device().simulator) noteFiles();
    login_ = std::make_shared<Login>(visit);
    // The answer only sets the phase; the intro itself is built in the next play call. The login
    // is bound to this visit, which is why the lambda may hold a bare this.
    login_->start([this] { phase_ = Phase::intro; });
}

void Title::play() {
    // Asked for again in each call during the login, so the overlay comes back if something else
    // has stopped it meanwhile.
    if (phase_ == Phase::login) gm.nowLoading->playFunc();
    if (phase_ == Phase::intro) playIntro();
    if (phase_ == Phase::skip) skipIntro();
    if (phase_ == Phase::start) start();
}

void Title::playIntro() {
    phase_ = Phase::waiting;
    for (const char* folder : {"data/particle/titleA/", "data/particle/titleB/"})
        Emitter::make(particleGroup_, loadParticles(folder), 240, 480);
    gm.nowLoading->stopFunc();
    // The channel is kept because both a download and the end of the view fade this music out.
    titleChannel_ = gm.sound->play("bgm/M0.wav");
    art_->playIntro();
}

void Title::skipIntro() {
    phase_ = Phase::waiting;
    // Set here and not only in buildMenu: the menu comes when the art has settled, but a second
    // touch may start the game before that.
    canStart_ = true;
    art_->skip();
}

void Title::touchArt() {
    // During the intro the first touch leads to skip and the next one to start. In other phases a
    // touch is dropped, so a double tap can't start twice.
    if (phase_ == Phase::waiting) phase_ = canStart_ ? Phase::start : Phase::skip;
}

void Title::buildMenu() {
    if (prompt_) return;  // built already: the intro and a skip both come here
    canStart_ = true;
    particleGroup_->visible = true;
    particleGroup_->alpha = 0.75;
    // A button acts shortly after its press: by then a touch on the art may have started the game.
    auto whenIdle = [this](auto action) {
        return [=, this] {
            if (phase_ == Phase::waiting) action();
        };
    };
    prompt_ = buildTitleMenu(bgGroup, buttonGroup_,
                             {.redownload = whenIdle([this] { redownload(); }),
                              .chooseServer = whenIdle([this] { gm.setView("mode_title_server"); }),
                              .transfer = whenIdle([this] { transfer_->open(); })});
}

// Runs the checks in order and stops at the first that needs the player. Busy comes first, so that
// further touches are ignored while a question is open; each way out decides whether the title
// becomes touchable again.
void Title::start() {
    phase_ = Phase::busy;
    if (game.DEVELOPER != 1 && isNewerVersionOut()) return tellNewVersion();
    // The phase stays busy on this way, so neither the art nor the menu reacts afterwards.
    if (isAccountForeign()) return askToContactSupport();
    // The saved note counts for later runs, hasAgreed_ for this one. The second check must accept
    // either, or a note that couldn't be written would bring the popup back after each consent.
    if (!hasAgreed_ && dataLoadSys("firstAppRuleCheck").empty())
        return askForTerms(frontGroup_, [this] {
            hasAgreed_ = true;
            phase_ = Phase::start;  // and all checks again
        });
    enterGame();
}

void Title::enterGame() {
    gm.sound->play("sound/ui/title.wav");
    // There is no prompt yet if the touch came between a skip and the end of its burst.
    if (prompt_) prompt_->visible = false;
    // A player still in the tutorial gets the full list whatever his campState; after it, a
    // campState of 40 asks for types 5 and 6 only.
    bool needsAll = !tutorialEndCheck() || login_->campState() >= campStateOfAllAssets;
    download(needsAll ? std::vector{5, 6, 8, 9} : std::vector{5, 6}, [this] { leave(); });
}

void Title::tellNewVersion() {
    showAlert("新しいバージョンがあります\n現バージョン：" + setting().AppVersion + "\n新バージョン：" +
                  editionField("ver"),
              {"はい"}, [this](int) {
                  // Back to waiting whether or not there is a page to open, so the next touch runs
                  // the checks again and tells him once more if the version is still old.
                  phase_ = Phase::waiting;
                  if (std::string store = editionField("url"); !store.empty()) openPage(store);
              });
}

void Title::download(std::vector<int> types, std::function<void()> onDone) {
    // The title's music has to give way first, as the download brings music of its own.
    gm.sound->fadeOut(titleChannel_, 1);
    downloadWithMusic(std::move(types), std::move(onDone));
}

void Title::redownload() {
    showAlert(
        "更新ファイルの\n再ダウンロードを行います\n※ゲームの動作に問題が\n　ある場合にお試し下さい\n"
        "※再DLには数分かかります",
        {"はい", "いいえ"}, [this](int selected) {
            if (selected != 0) return;
            // Set only after a yes, so that a no leaves the title usable. The download ends in a
            // new visit to the title, which logs in afresh.
            phase_ = Phase::busy;
            for (int group : fileGroups)
                forgetDownloads(group);
            dataSaveSys("lastChap", "", true);
            download({5, 6, 8, 9}, [this] { gm.setView("mode_title"); });
        });
}

// The last step of a start, run when the downloads are done. A player whose tutorial is unfinished
// is handed to checkTutorial while the title fades; the others go on behind a white curtain.
void Title::leave() {
    gm.nowLoading->stopFunc();
    if (!tutorialEndCheck()) {
        for (const auto& group : {bgGroup, buttonGroup_})
            tweenTo(group, {.time = 500, .alpha = 0});
        checkTutorial();
        return;
    }
    // The test for an empty identifier matters: without it a device that has none would match a
    // setting that is empty too.
    bool isQuick = !device().identifier.empty() && device().identifier == setting().quickStartDevice;
    auto curtain = Rectangle::make(frontGroup_, 0, 0, screenWidth, screenHeight, white);
    touchOff(curtain);
    // The curtain is made in full white, and the tween runs from alpha 0 up to that, in 1500 ms
    // or, for the quick start, 50. The view changes only at its end, when the title is covered.
    tweenFrom(curtain, {.time = isQuick ? 50.0 : 1500.0, .alpha = 0, .onEnd = [this, isQuick] {
                            isQuick ? gm.setView("mode_hero", Value::list({"equip"}))
                                    : gm.setView("mode_home");
                        }});
}

}  // namespace

std::unique_ptr<View> makeTitle() { return std::make_unique<Title>(); }
