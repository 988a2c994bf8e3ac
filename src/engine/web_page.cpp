/*
 * Shows a web page inside the game by steering a browser through the Chrome DevTools Protocol. The
 * first `paint` starts the browser; once its target is attached, `begin` sets it up and opens the
 * address. From then on `step` takes the browser's messages each frame and `hear` answers them,
 * asking the game's `mayLoad` where an address is concerned, while touches and keys go the other
 * way through `tell`. While a listener is set by `catchPages`, nothing is painted and no browser
 * starts.
 */
#include "engine/web_page.h"

#include "engine/browser.h"
#include "engine/clock.h"
#include "engine/painter.h"
#include "engine/system.h"

#include <strings.h>

namespace {

std::function<void(const std::string&)> pageListener;

bool isOfTheWeb(const std::string& address) {
    return address.starts_with("http://") || address.starts_with("https://");
}

// Where a redirect leads that leaves the web. One within it comes as a request of its own.
std::string wayOut(const Value& headers) {
    for (const Value& header : headers.items()) {
        std::string address = header["value"].text("");
        // A scheme needs a colon before any slash, question mark or hash. "game:done" has one,
        // "page?to=a:b" has none. Without a colon the left side is `npos`, which is less than
        // nothing.
        bool hasScheme = address.find(':') < address.find_first_of("/?#");
        if (strcasecmp(header["name"].text("").c_str(), "location") == 0 && hasScheme && !isOfTheWeb(address))
            return address;
    }
    return "";
}

}  // namespace

Ref<WebPage> WebPage::make(const Ref<Group>& parent, double x, double y, double width, double height,
                           const std::string& address, Events events) {
    auto page = std::make_shared<WebPage>();
    page->size_ = {width, height};
    page->address_ = address;
    page->events_ = std::move(events);
    page->onTouch = [](TouchEvent& event) {
        static_cast<WebPage&>(*event.target).touch(event);
        return true;
    };
    page->onTap = [](TouchEvent&) { return true; };
    page->settle(parent, x, y);
    page->setFocus(true);
    if (pageListener) pageListener(address);
    // Captures a plain reference: a Ref held in here would keep the page alive.
    onEachFrame(page, [&page = *page] { page.step(); });
    return page;
}

// Stands here because deleting what a unique_ptr holds needs the complete type, which this file
// includes.
WebPage::~WebPage() = default;

// May run inside one of the page's own callbacks; `ask`, `fail` and `step` are written with that
// in mind.
void WebPage::dropAll() {
    browser_.reset();
    picture_.reset();
    events_ = {};
    TextInput::dropAll();
}

void WebPage::goBack() { tell("Runtime.evaluate", Value::object({{"expression", "history.back()"}})); }

void WebPage::paint(Painter& painter) {
    if (pageListener) return;
    if (!browser_) startBrowser(painter.scale());
    // Without a new picture the last one is painted again.
    if (auto pixels = browser_->takePicture())
        picture_ ? picture_->change(*pixels) : void(picture_ = std::make_unique<LivePicture>(*pixels));
    if (picture_) painter.live(*picture_, box());
}

// --- what the browser tells ------------------------------------------------------------------------------

void WebPage::step() {
    if (!browser_) return;
    for (const Value& message : browser_->takeNews()) {
        hear(message["method"].text(""), message["params"]);
        // The message may have led to a callback that ended the page, and then there is no browser
        // left to go on with.
        if (ended()) return;
    }
}

void WebPage::hear(const std::string& event, const Value& what) {
    std::string address = what["url"].text("");
    // The first target is the page itself; later ones don't replace it. The id of a page's target
    // is also that of its main frame, which `mayGoOn` compares.
    if (event == "Target.attachedToTarget" && session_.empty()) {
        session_ = what["sessionId"].text("");
        mainFrame_ = what["targetInfo"]["targetId"].text("");
        begin();
    } else if (event == "Fetch.requestPaused") {
        // The browser holds the request until it is answered, so both outcomes send a reply. If
        // `mayLoad` dropped the page meanwhile, `tell` does nothing.
        bool isFine = mayGoOn(what);
        Value answer = Value::object({{"requestId", what["requestId"]}});
        if (!isFine) answer.set("errorReason", "Aborted");  // the old page stays; others leave an empty one
        tell(isFine ? "Fetch.continueRequest" : "Fetch.failRequest", answer);
    } else if (event == "Page.navigatedWithinDocument" ||
               (event == "Page.frameStartedNavigating" && !isOfTheWeb(address))) {
        ask(address);  // nothing is fetched for these
    } else if (event == "Page.windowOpen") {
        // A link that wants a new window gets this one; a script without a tap gets none.
        if (what["userGesture"].isGiven()) open(address);
    } else if (event == "Page.javascriptDialogOpening") {
        // The page's script stands still until a dialog is answered. Leaving the page is allowed;
        // alerts, questions and prompts are dismissed.
        bool leaves = what["type"].text("") == "beforeunload";
        tell("Page.handleJavaScriptDialog", Value::object({{"accept", leaves}}));
    } else if (event == "Page.lifecycleEvent") {
        // Before that, all pictures are white.
        if (what["name"].text("") == "firstPaint") browser_->sendPictures(session_);
    } else if (event == "Inspector.targetCrashed" || event == "ended") {
        fail();
    }
}

// It draws as finely as the page is first shown.
void WebPage::startBrowser(double scale) {
    browser_ = std::make_unique<Browser>(size_, scale);
    // These two go to the browser as a whole, as there is no session yet. Attaching must be set
    // before the target is made; its `Target.attachedToTarget` then leads to `begin`.
    browser_->tell(
        "Target.setAutoAttach",
        Value::object({{"autoAttach", true}, {"waitForDebuggerOnStart", false}, {"flatten", true}}));
    // Without an address: an empty page would be one that the player can go back to.
    browser_->tell("Target.createTarget", Value::object({{"url", ""}}));
}

void WebPage::begin() {
    browser_->tell("Browser.setDownloadBehavior", Value::object({{"behavior", "deny"}}));
    browser_->tell("Browser.grantPermissions", Value::object({{"permissions", Value::list()}}));  // no others
    tell("Page.enable");
    tell("Page.setLifecycleEventsEnabled", Value::object({{"enabled", true}}));
    tell("Inspector.enable");
    // Just documents are held, frames within the page included; pictures and scripts load without
    // a question. The two stages are the two visits to `mayGoOn`.
    auto documents = [](const char* stage) {
        return Value::object({{"resourceType", "Document"}, {"requestStage", stage}});
    };
    tell("Fetch.enable",
         Value::object({{"patterns", Value::list({documents("Request"), documents("Response")})}}));
    tell("Emulation.setTouchEmulationEnabled", Value::object({{"enabled", true}}));
    // Last, so that even the first address is already held and asked about.
    open(address_);
}

// Whatever the game itself opens is trusted with everything, files of this device as well. So only the web
// is.
void WebPage::open(const std::string& address) {
    if (isOfTheWeb(address))
        tell("Page.navigate", Value::object({{"url", address}}));
    else
        ask(address);
}

bool WebPage::ask(const std::string& address) {
    // A copy, because the game may drop the page in this call, which clears `events_` and would
    // destroy the function while it runs.
    auto mayLoad = events_.mayLoad;
    return mayLoad(address);
}

// Comes twice for each address: before it is asked for, and with the head of the reply.
bool WebPage::mayGoOn(const Value& request) {
    // Comes first, since a failed request has no status code either and would pass for one not yet
    // sent. A failure in an inner frame doesn't count as one of the page.
    if (request.has("responseErrorReason")) {
        if (request["frameId"].text("") == mainFrame_) fail();
        return true;
    }
    const Value& wish = request["request"];
    // The protocol keeps the part after the hash apart, so it is joined on again for the game.
    if (!request.has("responseStatusCode")) return ask(wish["url"].text("") + wish["urlFragment"].text(""));
    std::string address = wayOut(request["responseHeaders"]);
    // The game hears of the address, but its answer doesn't matter: a redirect out of the web is
    // refused in any case.
    if (!address.empty()) ask(address);
    return address.empty();
}

void WebPage::fail() {
    // Emptied before the call, so the game hears of one failure at most, and dropping the page in
    // there doesn't destroy the running function.
    if (auto failed = std::exchange(events_.failed, nullptr)) failed();
}

// --- what the player does --------------------------------------------------------------------------------

void WebPage::tell(const std::string& method, Value what) {
    // Before the page is attached, and after it is dropped, commands vanish silently; early
    // touches and keys are lost.
    if (browser_ && !session_.empty()) browser_->tell(method, std::move(what), session_);
}

void WebPage::touch(const TouchEvent& event) {
    // Indexed by the phase, so the names must stand in the order of `TouchEvent::Phase`.
    constexpr const char* names[] = {"touchStart", "touchMove", "touchEnd", "touchCancel"};
    Point local = fromScreen({event.x, event.y});
    // Moves the origin from the middle of the object to the top left corner, as the browser
    // counts. On a page of 300 by 200, a touch in the middle is (150, 100).
    finger_ = {local.x + size_.x / 2, local.y + size_.y / 2};
    if (event.phase == TouchEvent::Phase::began) {
        wasTapped_ = true;
        setFocus(true);
        setTouchFocus(event.target);
    }
    Value fingers = Value::list();
    // The protocol wants an empty list when a touch ends or is cancelled.
    if (!event.isOver()) fingers.push(Value::object({{"x", finger_.x}, {"y", finger_.y}}));
    tell("Input.dispatchTouchEvent",
         Value::object({{"type", names[int(event.phase)]}, {"touchPoints", fingers}}));
}

void WebPage::turnWheel(double turns) {
    constexpr double lines = 60;  // points
    // The wheel acts on whatever lies in the middle of the page. Two turns scroll by 120 points.
    tell("Input.dispatchMouseEvent", Value::object({{"type", "mouseWheel"},
                                                    {"x", size_.x / 2},
                                                    {"y", size_.y / 2},
                                                    {"deltaX", 0},
                                                    {"deltaY", turns * lines}}));
}

void WebPage::type(const std::string& text) { tell("Input.insertText", Value::object({{"text", text}})); }

void WebPage::compose(const std::string& text) {
    tell("Input.imeSetComposition",
         Value::object({{"text", text}, {"selectionStart", text.size()}, {"selectionEnd", text.size()}}));
}

void WebPage::press(const TypedKey& key) {
    struct Known {
        const char *name, *browsersName;
        int number;
    };
    constexpr Known keys[] = {
        {"backspace", "Backspace", 8},
        {"tab", "Tab", 9},
        {"return", "Enter", 13},
        {"back", "Escape", 27},
        {"pageup", "PageUp", 33},
        {"pagedown", "PageDown", 34},
        {"end", "End", 35},
        {"home", "Home", 36},
        {"left", "ArrowLeft", 37},
        {"up", "ArrowUp", 38},
        {"right", "ArrowRight", 39},
        {"down", "ArrowDown", 40},
        {"delete", "Delete", 46},
        {"a", "a", 65},
    };
    // The game's own pasteboard function supplies the text, which goes in as if typed.
    if (key.withControl && key.name == "v") return type(pasteboard());
    auto known = std::ranges::find(keys, key.name, &Known::name);
    if (known == std::end(keys) || (key.name == "a" && !key.withControl)) return;  // signs come as text
    // Bits of the protocol's modifiers: both keys together give 10.
    constexpr int control = 2, shift = 8;
    Value event = Value::object({{"type", "keyDown"},
                                 {"key", known->browsersName},
                                 {"code", known->browsersName},
                                 {"windowsVirtualKeyCode", known->number},
                                 {"modifiers", key.withControl * control + key.withShift * shift}});
    // Without a text the browser sees the key go down but enters no line break.
    if (key.name == "return") event.set("text", "\r");
    if (key.name == "a") event.set("commands", Value::list({"selectAll"}));
    wasTapped_ = true;
    tell("Input.dispatchKeyEvent", event);
    event.set("type", "keyUp");
    tell("Input.dispatchKeyEvent", event);
}

// The page doesn't tell where its caret is: probably where the finger was last.
Box WebPage::line() const {
    // Undoes the shift in `touch`, back to an origin in the middle: (150, 100) on a page of 300 by
    // 200 gives (0, 0), and a box one wide and 20 high around it.
    double x = finger_.x - size_.x / 2, y = finger_.y - size_.y / 2;
    return {x, y - 10, x + 1, y + 10};
}

void catchPages(std::function<void(const std::string&)> listener) { pageListener = std::move(listener); }
