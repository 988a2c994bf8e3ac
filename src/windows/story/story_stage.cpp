/*
 * Turns the data of a step into display objects. Objects are kept under the names that the steps
 * use, and every lookup goes through find(), which passes over those that have been removed.
 * show() applies one step in a fixed order and answers the longest effect time, for which the
 * scene waits. The scene then calls moveTails(), showWindow() and write() as it types, and clear()
 * before it fades out.
 */
#include "windows/story/story_stage.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "ui/label.h"

namespace {

// The fourth number is the opacity out of 255. With `barelyThere` the backdrop stays almost clear
// even at alpha 1; removing "bg" gives it `dusk`.
constexpr Color barelyThere = {0, 0, 0, 1}, dusk = {0, 0, 0, 220};
constexpr Color tailRim = {50, 30, 0}, tailFill = {229, 248, 171};

void setProperties(const Ref<DisplayObject>& object, const Value& params) {
    struct Property {
        const char* name;
        double DisplayObject::*member;
    };
    // A property that the params lack gets its present value again, so a step may name just what
    // it changes.
    for (auto [name, member] : {Property{"x", &DisplayObject::x},
                                {"y", &DisplayObject::y},
                                {"xScale", &DisplayObject::xScale},
                                {"yScale", &DisplayObject::yScale},
                                {"alpha", &DisplayObject::alpha},
                                {"rotation", &DisplayObject::rotation}})
        (*object).*member = params[name].num((*object).*member);
    if (auto width = params["width"].num()) object->setWidth(*width);
    if (auto height = params["height"].num()) object->setHeight(*height);
}

// A value that is not given stays unset, and the tween leaves that property alone. Time and delay
// are in ms.
Tween tweenOf(const Value& params) {
    return {.time = params["time"].num(1000),
            .delay = params["delay"].num(0),
            .x = params["x"].num(),
            .y = params["y"].num(),
            .xScale = params["xScale"].num(),
            .yScale = params["yScale"].num(),
            .alpha = params["alpha"].num(),
            .rotation = params["rotation"].num(),
            .width = params["width"].num(),
            .height = params["height"].num()};
}

// The movements that a step can ask for by a word. Each answers how long it takes.

double jump(const Ref<DisplayObject>& object) {
    // Both targets are worked out now, before anything moves: y 300 goes to 280 in the first 100
    // ms and is back at 300 after 200.
    tweenTo(object, {.time = 100, .y = object->y - 20});
    tweenTo(object, {.time = 100, .delay = 100, .y = object->y});
    return 200;
}

double shake(const Ref<DisplayObject>& object) {
    // Even turns go 10 to the left and odd ones back, so the eighth, i = 7, ends at the starting
    // x: 8 × 50 = 400 ms.
    for (int i = 0; i < 8; i++)
        tweenTo(object, {.time = 50, .delay = 50.0 * i, .x = i % 2 ? object->x : object->x - 10});
    return 400;
}

double turn(const Ref<DisplayObject>& object) {
    // The scale is taken before the timers run, so the second one restores it exactly. The object
    // is mirrored from 300 to 600 ms.
    double scale = object->xScale;
    after(300, object, [=] { object->xScale = -scale; });
    after(600, object, [=] { object->xScale = scale; });
    return 600;
}

double turnAround(const Ref<DisplayObject>& object) {
    // Unlike `turn`, this mirrors the object for good, until something sets its xScale again.
    object->xScale = -object->xScale;
    return 0;
}

double changeLight(const Ref<DisplayObject>& object, double from, double to) {
    // The light starts from a fixed value whatever the object had before: `off` goes from 0 to
    // -1.5 and `on` from -1.5 to 0.
    object->filter = Filter::exposure(from);
    tweenTo(object, {.time = 200, .filter = to});
    return 200;
}

double move(const Ref<DisplayObject>& object, const std::string& macro) {
    constexpr double dark = -1.5;
    if (macro == "jump") return jump(object);
    if (macro == "shake") return shake(object);
    if (macro == "turn") return turn(object);
    if (macro == "rev") return turnAround(object);
    if (macro == "off") return changeLight(object, 0, dark);
    if (macro == "on") return changeLight(object, dark, 0);
    // An unknown or missing word moves nothing and does not hold up the step.
    return 0;
}

// Long and short forms of a key.
const Value& either(const Value& entry, const char* key, const char* shortKey) {
    // The long form wins when an entry has both. With neither the result is absent, which callers
    // test.
    return entry.has(key) ? entry[key] : entry[shortKey];
}

std::string pictureFile(const std::string& file) {
    bool isDownloaded =
        file.find("battle_bg") != std::string::npos || file.find("chara_b") != std::string::npos;
    return (isDownloaded ? "image/document/" : "image/") + file + ".png";
}

}  // namespace

StoryStage::StoryStage(const Ref<Group>& scene) {
    // The order of creation is the order of drawing, from back to front: the backdrop lies over
    // the backgrounds but under the pictures, and the words come last.
    backgrounds_ = Group::make(scene);
    backdrop = Rectangle::make(scene, 0, 0, screenWidth, screenHeight, barelyThere);
    backdrop->alpha = 0.01;
    pictures_ = Group::make(scene);
    auto backing = Rectangle::make(scene, -2, 373, 324, 124, tailRim, 4);
    backing->stroke = tailRim;
    backing->strokeWidth = 2;
    backing->alpha = 0;
    tailLayer_ = Group::make(scene);
    auto window = setImage(scene, "image/ui/adv/window.png", 160, 0, 0.5);
    placeBottom(window, screenHeight);
    skip = setImage(scene, "image/ui/adv/skip.png", 290, 20, 0.5);
    skip->alpha = 0;
    words_ = Group::make(scene);
    // Steps can move, colour or delete these three by name, just like pictures. The backdrop has
    // no name here, so steps cannot reach it directly.
    objects_ = {{"messageWindow", window}, {"messageWindowB", backing}, {"skip", skip}};
}

Ref<DisplayObject> StoryStage::find(const std::string& name) const {
    auto found = objects_.find(name);
    return found != objects_.end() && alive(found->second) ? found->second : nullptr;
}

double StoryStage::show(const Value& step) {
    // Deletions come first, so that a new picture of the same name does not take over the old
    // one's place. Pictures come before colours and transitions, which may name them.
    for (const Value& entry : step["del"].items())
        removeNamed(entry["name"].text(""));
    for (const Value& entry : step["newimg"].items())
        addPicture(entry);
    for (const Value& entry : step["color"].items()) {
        const Value& color = entry["params"];
        if (auto object = find(entry["name"].text("")))
            object->fill = {color[0].num(0), color[1].num(0), color[2].num(0), color[3].num(255)};
    }
    double longest = 0;
    // The effects run side by side, so the longest counts and not the sum: 200 and 600 ms make
    // 600.
    for (const Value& entry : step["transition"].items())
        longest = std::max(longest, startEffect(entry));
    // Tails last for one step; a step that wants one must list it in `pos` again.
    for (const Tail& tail : std::exchange(tails_, {}))
        tail.group->remove();
    for (const Value& entry : step["pos"].items())
        addTail(entry);
    return longest;
}

void StoryStage::removeNamed(const std::string& name) {
    auto object = find(name);
    if (!object) return;
    object->remove();
    // The name's entry in `files_` stays, so a later step can bring the picture back without
    // giving its file.
    objects_.erase(name);
    if (name == "bg") backdrop->fill = dusk;
}

void StoryStage::addPicture(const Value& entry) {
    std::string name = entry["name"].text(entry["file"].text(""));
    // The file is remembered by name, without the face. After "chara_b/pellyn" an entry with just
    // the name and the face "sad" loads "chara_b/pellyn@sad". A name that never had a file adds
    // nothing.
    if (entry.has("file")) files_[name] = entry["file"].text("");
    std::string file = files_[name];
    if (file.empty()) return;
    if (entry.has("face")) file += "@" + entry["face"].text("");

    auto picture = setImage(name == "bg" ? backgrounds_ : pictures_, pictureFile(file), screenWidth / 2,
                            screenHeight / 2, 0.5);
    const Value& params = either(entry, "params", "p");
    // A replacement keeps the old place in any case, but the old scale and alpha just when there
    // are no params. With {"y": 200} over a mirrored picture at x 244, the new one stands at x
    // 244, y 200, no longer mirrored.
    if (auto old = find(name)) {
        picture->x = old->x;
        picture->y = old->y;
        if (params.isAbsent()) {
            picture->xScale = old->xScale;
            picture->yScale = old->yScale;
            picture->alpha = old->alpha;
        }
        old->remove();
    }
    setProperties(picture, params);
    objects_[name] = picture;
}

double StoryStage::startEffect(const Value& entry) {
    // A flash needs no named object, so it is handled before the lookup that would end the call.
    if (entry["macro"].text("") == "flash") return flash(entry);
    auto object = find(entry["name"].text(""));
    if (!object) return 0;
    const Value& params = either(entry, "params", "p");
    if (params.isAbsent()) return move(object, either(entry, "macro", "m").text(""));
    Tween tween = tweenOf(params);
    // Read before the tween is moved away.
    double time = tween.time;
    tweenTo(object, std::move(tween));
    return time;
}

double StoryStage::flash(const Value& entry) {
    double timeIn = entry["timeIn"].num(100), timeOut = entry["timeOut"].num(300);
    // The light is not entered in `objects_`, so no step can name it; it removes itself when it
    // has faded. By default it takes 100 + 300 = 400 ms.
    auto light = setImage(pictures_, "image/ui/white.png", screenWidth / 2, screenHeight / 2);
    light->setWidth(screenWidth);
    light->setHeight(screenHeight);
    light->alpha = 0;
    tweenTo(light, {.time = timeIn, .alpha = 1});
    tweenTo(light, {.time = timeOut, .delay = timeIn, .alpha = 0, .onEnd = [light] { light->remove(); }});
    return timeIn + timeOut;
}

void StoryStage::addTail(const Value& entry) {
    // An `x` in the entry outranks its name. Without one the tail needs a picture that is present,
    // or none is made.
    std::string speaker = entry.has("x") ? "" : entry["name"].text("");
    auto picture = find(speaker);
    if (!entry.has("x") && !picture) return;
    auto tail = Group::make(tailLayer_, picture ? picture->x : entry["x"].num(0), 445);
    const std::vector<Point> wedge = {{-10, 0}, {15, -85}, {40, 0}};
    // The same wedge is drawn twice, the rim first and 8 higher, so that it shows above the fill.
    Polygon::make(tail, wedge, tailRim)->y -= 8;
    Polygon::make(tail, wedge, tailFill);
    tails_.push_back({tail, speaker});
}

void StoryStage::moveTails() {
    // Just x is followed. When the picture has gone, the tail stays where it was.
    for (const Tail& tail : tails_)
        if (auto picture = find(tail.follows)) tail.group->x = picture->x;
}

void StoryStage::showWindow() {
    auto window = find("messageWindow");
    // A window that is partly transparent is left as it is; it must be at exactly 0 to come back.
    // The backing begins at 0 and appears here along with the window.
    if (!window || window->alpha != 0) return;
    window->alpha = 1;
    if (auto backing = find("messageWindowB")) backing->alpha = 1;
}

void StoryStage::write(const std::string& words) {
    words_->clear();
    if (words.empty()) return;
    // The text is built anew for every letter, so the name must be pointed at the newest one.
    // After a clear the entry is dead and find() answers null.
    objects_["mGText"] =
        newText(words_, words, 160, 430, {.size = 13, .color = white, .width = 300, .height = 100});
}

void StoryStage::clear() {
    tailLayer_->clear();
    tails_.clear();
    // The pictures vanish at once, while the backgrounds and the window fade with the group.
    pictures_->visible = false;
    words_->clear();
    skip->alpha = 0;
}
