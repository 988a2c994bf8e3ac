/*
 * Runs one download call as a chain of asynchronous steps: fetch the list, perhaps ask the player,
 * find address and token, load the files, unpack the archives, report to the caller. The callbacks
 * share ownership of the Downloading object and test `watch_` before they carry on, since the call
 * may have been abandoned meanwhile. Records are noted file by file and saved when nothing runs
 * any more; what turned out damaged is then forgotten, to be fetched again. A new call abandons
 * the one before, because both would use the same layer.
 */
#include "windows/download/downloader.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/network.h"
#include "engine/system.h"
#include "engine/tween.h"
#include "server/file_list.h"
#include "server/masters.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "windows/download/download_page.h"

namespace {

constexpr std::size_t mostAtOnce = 10;
// Both numbers count tries, the first one included: a file is given up at its tenth failure, the
// token at its fourth.
constexpr int mostFailures = 10, mostTokenRequests = 4;

// How often each archive could not be unpacked in this run.
std::map<int, int> brokenArchives;
constexpr int mostInstalls = 2;

// Until the next run: an archive that can't be unpacked must not lock anybody out.
bool isGivenUp(const ListedFile& file) {
    auto broken = brokenArchives.find(file.id);
    return broken != brokenArchives.end() && broken->second >= mostInstalls;
}

// Masters may be damaged on the device, too. Those that are no tables are texts.
bool isIntact(const ListedFile& file) {
    // Tables are checked by holdsMaster, texts by their length and their signs.
    if (file.type == masterTable) return holdsMaster(file.directory, file.name);
    auto text = readFile(folders().downloads / file.path());
    // Unsigned, so that the bytes of Japanese text count as 128 and more, not as negative numbers
    // below the space. Tabs and line ends pass as white space.
    auto isStrange = [](unsigned char sign) { return sign < ' ' && !std::isspace(sign); };
    // A listed size of 0 or less means that the length can't be compared.
    bool hasLength = text && (file.size <= 0 || double(text->size()) == file.size);
    return hasLength && std::ranges::none_of(*text, isStrange);
}

// To a tenth.
double percentOf(double part, double whole) { return std::floor(part / whole * 1000 + 0.5) / 10; }

// One call of networkFileDL, from the list to `onDone`.
class Downloading : public std::enable_shared_from_this<Downloading> {
public:
    Downloading(std::vector<int> types, bool showSlides, std::function<void()> onDone)
        : types_(std::move(types)), showSlides_(showSlides), onDone_(std::move(onDone)) {}

    // Needs an object that a shared pointer already holds, since the callbacks take their share
    // from it.
    void start();
    // Leaves without completing: what still runs is cancelled.
    void abandon();

private:
    bool isAlone(int type) const { return types_.size() == 1 && types_[0] == type; }
    void takeList(const ReplyEvent& event);
    void ask(const std::string& question, std::function<void(int)> onAnswer);
    void askBeforeMusic();
    void askForWifi();
    std::string sizeNote() const { return totalSize_ > 0 ? "約" + sizeText(totalSize_) : ""; }

    void begin(bool showPage);
    void locate();
    void askForToken(int requests);
    std::string address(const ListedFile& file) const;

    void schedule();
    bool isNeeded(const ListedFile& file) const;
    void fetch(const ListedFile& file, int failures);
    void hear(const ListedFile& file, int failures, const Download& event);
    void take(const ListedFile& file);
    void tellFailure();
    void showProgress();

    void finish();
    void unpack(std::size_t index);
    void noteBroken(const std::string& archive);
    void complete();
    void leaveFor(const std::string& view);
    void failNetwork();

    NowLoading& overlay() { return *gameMaster().nowLoading; }
    const Ref<Group>& layer() { return gameMaster().front_downloader; }

    std::vector<int> types_;
    bool showSlides_;
    std::function<void()> onDone_;
    // The visit of the view that was shown at the start. When it ends, the call is abandoned.
    Owner visit_;
    // Also the sign that the call still runs: late callbacks stop when it is 0.
    FrameListener watch_ = 0;

    DownloadRecords records_;
    std::vector<ListedFile> files_;    // all that the server listed
    std::vector<ListedFile> waiting_;  // not yet looked at, the last comes first
    std::vector<ListedFile> damaged_;  // tables that the next login must bring again
    // By file id. A file that failed for good stays in here, which keeps schedule() from
    // finishing.
    std::map<int, DownloadId> running_;
    std::map<int, double> arrived_;  // bytes by file
    // Counts only files that the records don't hold in the listed version.
    double totalSize_ = 0;
    std::string baseUrl_, token_;
    bool hasToldFailure_ = false;

    std::unique_ptr<DownloadPage> page_;
    std::vector<std::string> archives_;
};

// Weak, so that a finished call isn't kept alive by it.
std::weak_ptr<Downloading> current;
// Outlives the single call, because downloadWithMusic reads the answer given in an earlier one.
bool isMusicDeclined = false;

void Downloading::start() {
    visit_ = gameMaster().nowView()->visit;
    // The listener holds a share of the object and looks at every frame whether the view has gone.
    watch_ = onEachFrame([self = shared_from_this()] {
        if (self->visit_->ended()) self->abandon();
    });
    keepScreenOn(true);
    overlay().playFunc();
    layer()->clear();
    layer()->visible = true;
    gameMaster().bgm->loadPlay("bgm/M1.wav", 1);
    // Must come before listQuery, which is built from these records.
    if (isAlone(newsPictures)) records_.restartNews();
    getDBsql(listQuery(types_, records_), [self = shared_from_this()](const ReplyEvent& event) {
        if (self->watch_) self->takeList(event);
    });
}

// Serves success as well: complete() cleans up through here before it calls `onDone_`. By itself
// it tells the caller nothing.
void Downloading::abandon() {
    stopEachFrame(watch_);
    for (auto& [file, id] : running_)
        cancelDownload(id);
    running_.clear();
    layer()->clear();
    layer()->visible = false;
    keepScreenOn(false);
}

void Downloading::takeList(const ReplyEvent& event) {
    if (event.isError()) return failNetwork();
    const Value& rows = event.reply;
    // A reply of "null" or with "MISS" in it means there is nothing to fetch. Any other reply that
    // is no list is a failure.
    bool isNothing = event.response == "null" || event.response.find("MISS") != std::string::npos;
    if (!rows.isList() && !isNothing) return failNetwork();
    if (!rows.isList()) {
        // Without a list schedule() never runs, and with it the opening of tables one by one, so
        // they are opened here if they aren't yet.
        if (game.ITEMMASTER.empty()) openMasters();
        return finish();
    }
    // `waiting_` is used up by schedule(), while `files_` stays whole for the records and for
    // noteBroken.
    waiting_ = files_ = readList(rows);
    for (const ListedFile& file : files_) {
        if (!records_.holds(file.group(), file.id, file.modified)) totalSize_ += file.size;
        records_.raiseStamp(file.group(), file.modified);
    }
    bool hasAssets = std::ranges::any_of(
        files_, [](const ListedFile& file) { return file.group() != masters && file.type != music; });
    // With nothing but tables, or tables and some music, the player is neither asked nor shown the
    // page.
    if (!hasAssets && !isAlone(music)) return begin(false);
    overlay().stopFunc();
    if (isAlone(music)) return askBeforeMusic();
    isAlone(newsPictures) ? begin(true) : askForWifi();
}

// The answers capture a bare `this`. That holds because the alert's own callback owns a share of
// the object and passes the answer on only while the call runs.
void Downloading::ask(const std::string& question, std::function<void(int)> onAnswer) {
    showAlert(question + "\n" + sizeNote(), {"はい", "いいえ"},
              [self = shared_from_this(), onAnswer = std::move(onAnswer)](int selected) {
                  if (self->watch_) onAnswer(selected);
              });
}

void Downloading::askBeforeMusic() {
    ask(getTextData(600100), [this](int selected) {
        // Only 0, the first button, accepts. Unlike in askForWifi, a negative number counts as a
        // refusal here. Refusing still goes through finish(), so the caller hears that the call is
        // done.
        isMusicDeclined = selected != 0;
        isMusicDeclined ? finish() : begin(true);
    });
}

void Downloading::askForWifi() {
    auto background = setImage(layer(), "image/ui/bg/gathering.png", 160, 240, 0.5);
    background->filter = Filter::sepia(1);
    ask("Wi-Fi環境でのダウンロードを\nおすすめします。\n通信環境がよい場所で\nダウンロードして下さい。",
        [this, background](int selected) {
            // Removed before the branches, since asking again puts up a new one.
            background->remove();
            if (selected == 0) return begin(true);
            if (selected < 0) return askForWifi();  // a tap on the words is no answer
            removeMenu();
            leaveFor("mode_logo");
        });
}

void Downloading::begin(bool showPage) {
    // The page is built even if it stays hidden, because showProgress() uses `page_` without a
    // test.
    page_ = std::make_unique<DownloadPage>(layer(), showSlides_ && showPage);
    layer()->visible = showPage;
    // A few pictures are there in no time: the page must not flash over the news.
    layer()->alpha = isAlone(newsPictures) ? 0 : 1;
    // Changes something only for the news pictures, which start at 0 and are fully shown after 500
    // ms.
    tweenTo(layer(), {.time = 200, .delay = 300, .alpha = 1});
    showPage ? overlay().stopFunc() : overlay().playFunc();
    locate();
}

void Downloading::locate() {
    // With this setting the addresses already in APPMASTERS are used. Otherwise the reply below
    // stores them there, where askForToken() reads them.
    if (setting().fileDLurlAM) return askForToken(1);
    getDBdata(setting().url_dlfile, "type@" + setting().serverLoad,
              [self = shared_from_this()](const ReplyEvent& event) {
                  const Value& place = event.reply;
                  if (!self->watch_) return;
                  if (!place.has("url")) return self->failNetwork();
                  game.APPMASTERS.set("fileDLurl", place["url"]);
                  game.APPMASTERS.set("tokenurl", place["token"]);
                  self->askForToken(1);
              });
}

void Downloading::askForToken(int requests) {
    baseUrl_ = game.APPMASTERS["fileDLurl"].text("");
    std::string url = game.APPMASTERS["tokenurl"].text("");
    // Without an address for tokens the files are fetched without one.
    if (url.empty()) return schedule();
    overlay().playFunc();
    send({.url = url}, [=, self = shared_from_this()](const WebReply& reply) {
        if (!self->watch_) return;
        if (reply.isError && requests < mostTokenRequests) return self->askForToken(requests + 1);
        if (reply.isError) return self->failNetwork();
        self->token_ = reply.text;
        // If the page is hidden, the overlay stays on as the only sign of the wait.
        if (self->layer()->visible) self->overlay().stopFunc();
        self->schedule();
    });
}

// With a token the device's time is added too: base "b?f=", path "a.png" and token "T" at second 5
// give "b?f=a.png&token=T&time=5".
std::string Downloading::address(const ListedFile& file) const {
    std::string url = baseUrl_ + file.path();
    if (token_.empty()) return url;
    url += "&token=" + token_;
    return url + (url.find('?') == std::string::npos ? "?" : "&") + "time=" + std::to_string(deviceSeconds());
}

// Called once to begin and again after each file that arrives, to fill the free places. Files that
// aren't needed take no place, and a table that is still good is opened on the spot.
void Downloading::schedule() {
    while (!waiting_.empty() && running_.size() < mostAtOnce) {
        ListedFile file = std::move(waiting_.back());
        waiting_.pop_back();
        if (isNeeded(file))
            fetch(file, 0);
        else if (file.type == masterTable)
            openMaster(file.directory, file.name);
    }
    // The loop stops only when ten are running or none is waiting, so an empty `running_` means
    // that all files are through.
    if (!running_.empty()) return;
    records_.save();
    // A given-up archive is not fetched in this run. Without a record it is needed again as soon
    // as the counts are cleared.
    for (const ListedFile& file : files_)
        if (isGivenUp(file)) records_.forget(file.group(), file.id);
    for (const ListedFile& file : damaged_)
        records_.forget(file.group(), file.id);
    finish();
}

bool Downloading::isNeeded(const ListedFile& file) const {
    // Tables go by one stamp for the whole group: with an old stamp of 100, a table from 120 is
    // fetched, one from 100 only if its copy is damaged. Other files have a record each.
    if (file.group() == masters) return file.modified > records_.oldStamp(masters) || !isIntact(file);
    return !isGivenUp(file) && !records_.holds(file.group(), file.id, file.modified);
}

void Downloading::fetch(const ListedFile& file, int failures) {
    auto place = folders().downloads / file.path();
    // A retry overwrites the entry under the same id, so it takes no second place. Tables go to a
    // path of their own first, and takeMaster() deals with them from there.
    running_[file.id] = download(
        address(file), file.type == masterTable ? arrivedMaster(place) : place, file.size,
        [=, self = shared_from_this()](const Download& event) { self->hear(file, failures, event); });
}

void Downloading::hear(const ListedFile& file, int failures, const Download& event) {
    if (event.phase == Download::Phase::failed) {
        // A file that doesn't come keeps its place, so that the call can't complete without it.
        failures + 1 < mostFailures ? fetch(file, failures + 1) : tellFailure();
        return;
    }
    // Set, not added: the event brings the bytes of the file so far, and a retry starts its count
    // anew.
    arrived_[file.id] = event.bytes;
    showProgress();
    if (event.phase != Download::Phase::ended) return;
    // The place must be free and the file noted before schedule(), which may find nothing left and
    // save the records.
    running_.erase(file.id);
    take(file);
    schedule();
}

void Downloading::take(const ListedFile& file) {
    // Noted even if the table then proves damaged; schedule() takes such notes back through
    // `damaged_`.
    records_.note(file.group(), file.id, file.modified);
    if (file.type != masterTable) return;
    if (!takeMaster(file.directory, file.name)) damaged_.push_back(file);
    if (file.name == "heroMasters") nameOwnHero();
}

void Downloading::tellFailure() {
    // Several downloads can fail at about the same time, but only the first is told.
    if (std::exchange(hasToldFailure_, true)) return;
    std::error_code fault;
    auto room = std::filesystem::space(folders().downloads, fault).available;
    // Too little room for the whole size of the call is taken as the cause. If the room can't be
    // read, the general alert follows.
    if (!fault && double(room) < totalSize_) return tellOfFullDevice("mode_title");
    game.ALERT = nativeAlert("r2022", getServerErrorMessage(), {"ＯＫ"},
                             [self = shared_from_this()](int) { self->leaveFor("mode_title"); });
}

void Downloading::showProgress() {
    double done = 0;
    for (const auto& [file, bytes] : arrived_)
        done += bytes;
    // Files can bring bytes that `totalSize_` leaves out, such as a damaged table fetched again.
    // The cap keeps the bar within 100, and with a total of 0 it makes the return below come
    // before the division.
    done = std::min(done, totalSize_);
    page_->showBytes(totalSize_ > 0 ? sizeText(done) + " / 約" + sizeText(totalSize_) : "");
    if (done <= 0) return;
    // 2,500,000 of 4,000,000 bytes give 62.5, with "2MB / 約4MB" beside it.
    double percent = percentOf(done, totalSize_);
    char text[16];
    std::snprintf(text, sizeof text, "%.1f", percent);
    page_->showProgress(percent, text);
}

void Downloading::finish() {
    overlay().stopFunc();
    // The folder is searched, not the list, so archives left over from an earlier call are
    // unpacked as well.
    for (const std::string& name : listFolder(folders().downloads))
        if (name.ends_with(".zip") && std::filesystem::is_regular_file(folders().downloads / name))
            archives_.push_back(name);
    unpack(0);
}

// One archive at a time: each callback starts the next index, and the one past the end completes
// the call.
void Downloading::unpack(std::size_t index) {
    if (index == archives_.size()) return complete();
    // There is no page if begin() was never reached, as when nothing was listed or the music was
    // declined.
    if (page_) {
        // Counts the archive now being unpacked as done: the second of three shows 66.7.
        double percent = percentOf(double(index + 1), double(archives_.size()));
        layer()->visible = true;
        page_->showMessage("データのインストール中です");
        page_->showProgress(percent, numberText(percent));
        page_->showBytes(totalSize_ > 0 ? sizeText(totalSize_) + " / 約" + sizeText(totalSize_) : "");
    } else {
        overlay().playFunc();
    }
    const auto& downloads = folders().downloads;
    unpackArchive(downloads / archives_[index], downloads, [=, self = shared_from_this()](bool failed) {
        std::error_code fault;
        // Removed after a failure too, or finish() would find it again in the next call. This and
        // the note come before the test of `watch_`, so they happen even if the call was abandoned
        // during the unpacking.
        std::filesystem::remove(folders().downloads / self->archives_[index], fault);
        if (failed) self->noteBroken(self->archives_[index]);
        if (self->watch_) self->unpack(index + 1);
    });
}

// The next login fetches the archive again.
void Downloading::noteBroken(const std::string& archive) {
    for (const ListedFile& file : files_)
        if (file.path() == archive) {
            records_.forget(file.group(), file.id);
            brokenArchives[file.id]++;
        }
    // An abandoned call still corrects its records above but shows no message.
    if (!watch_) return;
    makeMessage({{.text = "インストールエラー"}}, {.onClose = [] {
                    gameMaster().nowLoading->playFunc();
                    gameMaster().setView("mode_title");
                }});
}

void Downloading::complete() {
    overlay().stopFunc();
    // Before `onDone_`, which may start the next call at once, as downloadWithMusic does. Cleaning
    // up afterwards would wipe that call's page off the shared layer.
    abandon();
    callIf(std::exchange(onDone_, {}));
}

void Downloading::leaveFor(const std::string& view) {
    abandon();
    gameMaster().setView(view);
}

void Downloading::failNetwork() {
    abandon();
    NetworkErrorMessage();
}

}  // namespace

void networkFileDL(std::vector<int> types, bool showSlides, std::function<void()> onDone) {
    if (auto before = current.lock()) before->abandon();
    auto downloading = std::make_shared<Downloading>(std::move(types), showSlides, std::move(onDone));
    current = downloading;
    downloading->start();
}

void downloadWithMusic(std::vector<int> types, std::function<void()> onDone, bool asksAgain) {
    // An archive that can't be unpacked is told of in a message, which leads to a new title.
    auto isTold = [] { return alive(game.Message); };
    networkFileDL(std::move(types), true, [=] {
        if (isTold()) return;
        // The flag still holds the answer from an earlier music call here. If the player is asked
        // and declines, that call reaches its `onDone` all the same.
        if (isMusicDeclined && !asksAgain) return onDone();
        networkFileDL({music}, true, [=] {
            if (!isTold()) onDone();
        });
    });
}

// Rounds down: 12,900,000 gives "12MB" and 999,999 gives "999KB".
std::string sizeText(double bytes) {
    if (bytes >= 1e6) return numberText(std::floor(bytes / 1e6)) + "MB";
    return bytes >= 1000 ? numberText(std::floor(bytes / 1000)) + "KB" : "";
}

void forgetBrokenArchives() { brokenArchives.clear(); }
