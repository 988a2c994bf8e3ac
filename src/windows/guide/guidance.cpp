/*
 * Puts a spotlight and a speaking navigator over the screen and strings them into guides that go
 * on by taps. Spotlight, navigator and guide are held once for the whole game, and whoever makes a
 * new one deletes the old first. Single calls leave them in the front layer; Guide and sayLine
 * move them into a group of their own, so that removing the group takes them along. The spoken
 * text comes from a data file by its key.
 */
#include "windows/guide/guidance.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/view.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/tap_mark.h"

namespace {

constexpr double centreX = screenWidth / 2, centreY = screenHeight / 2;
constexpr double panelWidth = 51, panelHeight = 40.96;  // of the hole "mask_r"

Ref<Group> spotlight, navigator, guide;
Ref<Image> bubble;  // of the navigator

// --- the spotlight ---------------------------------------------------------------------------------------

double markerY(const Spotlight& light, double yScale) {
    // The round hole has a radius of 50, so its marker sits 5 points inside the upper rim: y 200
    // at scale 1 gives 155. Over "mask_r" it stands 8 points above the edge: 151.04 for y 200 at
    // scale 2.
    return light.mask == "mask_c" ? light.y - (50 * yScale - 5) : light.y - panelHeight / 2 * yScale - 8;
}

// The dim layer with its hole and the marker above it.
struct SpotlightParts {
    Ref<Group> dim, marker;

    void place(const Spotlight& light) const {
        double yScale = light.yScale.value_or(light.xScale);
        dim->setMask("image/mask/" + light.mask + ".png", light.xScale, yScale);
        // Without a mask there is no hole to move, but the marker still gets its place.
        if (dim->mask) {
            dim->mask->x = light.x;
            dim->mask->y = light.y;
        }
        marker->x = light.x;
        marker->y = markerY(light, yScale);
    }
};

// The marker is a group of its own beside the dim layer, so the mask does not cut it, and place()
// can move it without touching the arrow inside.
SpotlightParts makeSpotlight() {
    del(spotlight);
    spotlight = Group::make(gameMaster().front_ui);
    SpotlightParts parts = {Group::make(spotlight), Group::make(spotlight)};
    addVeil(parts.dim, 160);
    addTapArrow(parts.marker, 0, 0);
    return parts;
}

Spotlight lightOver(const Ref<DisplayObject>& button) {
    constexpr double rim = 3;
    Box box = button->box();
    Point a = button->toScreen({box.left, box.top}), b = button->toScreen({box.right, box.bottom});
    // The differences are taken without sign, as a mirrored button has its corners exchanged. With
    // 3 points of rim on each side, a button 96 wide gives (96 + 6) / 51 = 2.
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, (std::abs(a.x - b.x) + 2 * rim) / panelWidth,
            (std::abs(a.y - b.y) + 2 * rim) / panelHeight, "mask_r"};
}

// --- the navigator ---------------------------------------------------------------------------------------

struct Line {
    std::string portrait = "pellyn@emi", text;
};

// "{name}" is the party's name; any other word in braces is one of the game's own.
std::string fillIn(std::string text) {
    for (std::size_t from = text.find('{'); from != text.npos; from = text.find('{', from)) {
        std::size_t to = text.find('}', from);
        if (to == text.npos) break;
        std::string key = text.substr(from + 1, to - from - 1);
        std::string word = key == "name" ? game.NAME : getWord(key);
        text.replace(from, to - from + 1, word);
        // Goes on behind the word just put in, so braces within a player's name are left as they
        // are and cannot keep the loop running.
        from += word.size();
    }
    return text;
}

Line lineOf(const std::string& key) {
    Value lines = Value::parse(readFile(folders().application / "data/guide_lines.json").value_or(""));
    const Value& line = lines[key];
    // No entry, or one without both portrait and text: the key itself is said by the default
    // speaker, and braces in it are not filled in.
    if (line.size() < 2) return {.text = key};
    return {line[0].text(""), fillIn(line[1].text(""))};
}

bool startsWith(const std::string& text, const char* start) { return text.rfind(start, 0) == 0; }

void addWords(const Ref<Group>& group, const std::string& words, const Ref<Image>& bubble) {
    // Must be measured before makeLocalNavi mirrors the bubble, as the places below count on a
    // positive width.
    double width = bubble->shownWidth(), height = bubble->shownHeight();
    double tail = group->x > centreX ? 0 : 8;  // on the other side it hangs right of the words
    auto text = newLabel(group, words, 0, 0, 12);
    fitWidth(text, width - 25);
    fitHeight(text, height - 20);
    placeLeft(text, bubble->x - width / 2 + 13 + tail);
    placeTop(text, bubble->y - height / 2 + 13);
    tweenFrom(text, {.time = 150, .y = text->y + 10, .alpha = 0});
}

// His line waits for a tap anywhere.
void markForTap() {
    // The bubble may be mirrored by now, so its width is taken without the sign; the mark belongs
    // in the lower right corner either way.
    if (alive(bubble))
        addTapMark(navigator, bubble->x + std::abs(bubble->shownWidth()) / 2 - 16,
                   bubble->y + bubble->shownHeight() / 2 - 13);
}

// --- guides ----------------------------------------------------------------------------------------------

class Guide : public std::enable_shared_from_this<Guide> {
public:
    // Lives through its tap handler, which holds the shared pointer; begin() therefore needs an
    // object made by make_shared. If the group goes with the screen, no tap comes and `onEnd` is
    // not called.
    Guide(std::vector<GuidePage> pages, std::function<void()> onEnd)
        : pages_(std::move(pages)), onEnd_(std::move(onEnd)) {}

    void begin() {
        deleteTutoInfo();
        del(guide);
        group_ = guide = Group::make(gameMaster().front_ui);
        show(0);
    }

private:
    void show(std::size_t index) {
        // Reached by the tap on the last page, or at once when there are no pages.
        if (index == pages_.size()) {
            deleteTutoInfo();
            del(group_);
            return callIf(onEnd_);
        }
        const GuidePage& page = pages_[index];
        // A light equal to that of the page before stays where it is, so it is not built anew at
        // each tap.
        if (!page.light)
            del(spotlight);
        else if (index == 0 || page.light != pages_[index - 1].light)
            group_->insert(makeTutoPointCiecle(*page.light));
        callIf(page.onShow);
        // Whatever onShow has put into the front layer would otherwise lie over the guide.
        group_->toFront();
        group_->insert(makeLocalNavi(page.line, page.place));
        markForTap();
        frontRect(group_, [self = shared_from_this(), index] {
            gameMaster().sound->play("sound/touch.wav");
            self->show(index + 1);
        });
    }

    const std::vector<GuidePage> pages_;
    const std::function<void()> onEnd_;
    Ref<Group> group_;
};

// Nothing of it is seen further than that below its middle: there lies the bubble.
void cutBelow(const Ref<Image>& portrait, double y) {
    // The mask is 100 points wide and works in the portrait's own measure, hence the division by
    // the scale. A portrait 200 high at scale 0.5, cut at 38, has `half` 100 and `lower` 76: the
    // mask is 176 high with its middle at -12, and so reaches from -100 to 76.
    double half = portrait->height() / 2, lower = y / portrait->yScale;
    portrait->setMask("image/mask/mask_100.png", portrait->width() / 100, (half + lower) / 100);
    if (portrait->mask) portrait->mask->y = (lower - half) / 2;
}

// The speaker alone, as he stands over the bubble: "pellyn@emi".
Ref<Image> makeNaviPortrait(const Ref<Group>& parent, const std::string& name) {
    double scale = startsWith(name, "10002") || name == "tulm" ? 0.4 : 0.5;
    auto portrait = setImage(parent, "image/document/chara_b/" + name + ".png", 0, 0, scale);
    if (startsWith(name, "pellyn") || startsWith(name, "hoverna")) cutBelow(portrait, 38);
    if (startsWith(name, "hoverna")) setImage(parent, "image/ui/map/sill.png", 0, 40, 0.5);
    if (startsWith(name, "quenla")) portrait->xScale = -scale;
    return portrait;
}

void sayLine(const std::string& prefix, int index, int count, const std::function<void()>& onLast) {
    auto step = Group::make(gameMaster().front_ui);
    if (index < count) {
        auto goOn = [=] {
            gameMaster().sound->play("sound/touch.wav");
            step->remove();
            sayLine(prefix, index + 1, count, onLast);
        };
        frontRect(step, goOn, 120);
    } else {
        // Runs before the last line is made, so a spotlight set here is already alive below and
        // the line gets no mark for a tap anywhere. toFront() then lifts the line over what was
        // added.
        callIf(onLast);
        step->toFront();
    }
    step->insert(makeLocalNavi(prefix + "_" + std::to_string(index)));
    if (!alive(spotlight)) markForTap();
}

}  // namespace

Ref<Group> makeTutoPointCiecle(const Spotlight& light) {
    makeSpotlight().place(light);
    return spotlight;
}

Ref<Group> makeTutoPointCiecle(const Ref<DisplayObject>& button) {
    if (!alive(button)) {
        del(spotlight);
        // An empty group without a parent, so that a caller can still work with the result.
        return Group::make(nullptr);
    }
    SpotlightParts parts = makeSpotlight();
    parts.place(lightOver(button));
    onEachFrame(spotlight, [parts, button, shown = std::make_shared<Spotlight>()] {
        if (!alive(button)) return parts.dim->parent()->remove();
        Spotlight light = lightOver(button);
        // The mask is set again only when the button has moved or changed its size. `shown` starts
        // with other values, so the first frame places it once more.
        if (light != *shown) parts.place(*shown = light);
    });
    return spotlight;
}

Ref<Group> makeLocalNavi(const std::string& key, NaviPlace place) {
    del(navigator);
    navigator = Group::make(gameMaster().front_ui, place.x.value_or(70), place.y.value_or(centreY + 45));
    Line line = lineOf(key);
    auto portrait = makeNaviPortrait(navigator, line.portrait);
    bubble = setImage(navigator, "image/ui/map/tips2.png", 0, place.bubbleY.value_or(45), 0.5);
    bool isLeft = navigator->x < centreX;
    double half = bubble->shownWidth() / 2, room = isLeft ? screenWidth - navigator->x : navigator->x;
    // It covers the chest; as high as the face it stands beside it.
    double side = std::min(half + (bubble->y < 0 ? 27 : -5), room - half - 2);
    if (navigator->x == centreX)
        cutBelow(portrait, 38);  // the bubble is wider than anybody
    else
        bubble->x = isLeft ? side : -side;
    bubble->x = place.bubbleX.value_or(bubble->x);
    addWords(navigator, line.text, bubble);
    // Comes after addWords, and the words hang in the navigator, not in the bubble, so they are
    // not mirrored. A portrait that was turned already is turned back.
    if (navigator->x > centreX)
        for (const auto& picture : {bubble, portrait})
            picture->xScale *= -1;
    // Starts from the bubble's present scale, so the sign of a mirrored one is kept.
    tweenFrom(bubble,
              {.time = 150, .xScale = 0.95 * bubble->xScale, .yScale = 0.95 * bubble->yScale, .alpha = 0.8});
    return navigator;
}

void guideTo(const Ref<DisplayObject>& button, const std::string& line, NaviPlace place) {
    makeTutoPointCiecle(button);
    makeLocalNavi(line, place);
}

void deleteTutoInfo() {
    del(spotlight);
    del(navigator);
}

void showGuide(std::vector<GuidePage> pages, std::function<void()> onEnd) {
    std::make_shared<Guide>(std::move(pages), std::move(onEnd))->begin();
}

void makeNaviADV(const std::string& prefix, int count, std::function<void()> onLast) {
    sayLine(prefix, 1, count, onLast);
}

void makeLocalTutorial(View& view, const std::string& guide, std::function<void()> onDone) {
    constexpr const char* flag = "materialRare31st";
    // The flag is set only at the end of the guide, so one that was broken off is told again next
    // time.
    if (guide != "materialRare3" || !tutorialEndCheck() || checkPlayerFlags(flag)) return;
    callIf(services.deleteNoticeWindow);
    constexpr double y = centreY + 65;
    // The hole of the second page measures 51 x 1.9 = 96.9 by 40.96 x 0.75 = 30.72 points. The
    // third page holds `view` by reference, so the view must outlive the guide.
    showGuide({{"materialRare31st-1", {.x = centreX, .y = y}},
               {"materialRare31st-2",
                {.x = 275, .y = y, .bubbleY = -60},
                Spotlight{67, centreY + 118, 1.9, 0.75, "mask_r"}},
               {.line = "materialRare31st-3",
                .place = {.x = 275, .y = y},
                .onShow = [&view] { callIf(view.tutoMaterialRare3); }},
               {"materialRare31st-4", {.x = 275, .y = y}}},
              [onDone = std::move(onDone)] {
                  setPlayerFlags(flag, true);
                  callIf(onDone);
              });
}
