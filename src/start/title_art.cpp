/*
 * Plays the title's pictures: heroes fly across a brightening background, then a burst of light
 * brings the title. All pictures are made hidden at the start and shown when their turn comes. The
 * intro and a skip both end in burst, which reports through onSettled when the title stands;
 * touches go to onTouch, and the owner decides what they mean.
 */
#include "start/title_art.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/images.h"

namespace {

struct Flight {
    const char* name;
    Point start, end;
    double scale, time;
    Ease ease;
};
constexpr Flight flights[] = {
    {"5", {270, 350}, {40, 110}, 0.3, 500, Ease::outQuart},
    {"9", {50, 400}, {200, 110}, 0.3, 500, Ease::outQuart},
    {"2", {-50, 300}, {240, 230}, 0.3, 500, Ease::outQuart},
    {"3", {370, 350}, {100, 310}, 0.3, 500, Ease::outQuart},
    {"4", {0, 320}, {250, 420}, 0.3, 500, Ease::outQuart},
    {"1", {260, 160}, {130, 440}, 0.25, 600, Ease::outQuint},
};

void show(const Ref<Image>& image, double scale) {
    image->visible = true;
    image->xScale = image->yScale = scale;
    image->toFront();
}

void fly(const Ref<Image>& hero, const Flight& flight) {
    show(hero, flight.scale);
    hero->x = flight.start.x;
    hero->y = flight.start.y;
    tweenTo(hero, {.time = flight.time, .ease = flight.ease, .x = flight.end.x, .y = flight.end.y});
    // The fade overlaps the landing: a flight of 500 ms starts to fade at 350 and is gone at 700.
    tweenTo(hero, {.time = 0.7 * flight.time, .delay = 0.7 * flight.time, .alpha = 0});
}

}  // namespace

TitleArt::TitleArt(const Ref<Group>& group, std::function<void()> onTouch, std::function<void()> onSettled)
    : group_(group), onTouch_(std::move(onTouch)), onSettled_(std::move(onSettled)) {
    background_ = add("bg");
    // Keeps the order of flights, since playIntro pairs heroes and flights by index.
    for (const Flight& flight : flights)
        heroes_.push_back(add(flight.name));
    light_ = add("burst");
    title_ = add("title");
}

Ref<Image> TitleArt::add(const std::string& name) {
    auto image = setImage(group_, "image/title/" + name + ".png", 160, 240, 0.5);
    image->visible = false;
    return image;
}

void TitleArt::listen(const Ref<Image>& image) {
    image->onTouch = [onTouch = onTouch_](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::ended) onTouch();
        return false;
    };
}

void TitleArt::playIntro() {
    background_->visible = true;
    background_->filter = Filter::brightness(0);
    tweenTo(background_, {.time = 1200, .ease = Ease::inQuad, .filter = 1});
    listen(background_);
    // Heroes start at 110, 260 and so on up to 860 ms, and the last has faded by 1700, well before
    // the burst at 2500. The reference to the flight stays valid in the delayed call because the
    // table is static.
    for (std::size_t i = 0; i < heroes_.size(); i++)
        after(110 + 150 * double(i), heroes_[i],
              [hero = heroes_[i], &flight = flights[i]] { fly(hero, flight); });
    after(2500, title_, [this] { burst(); });
}

// Clears the whole group, so it must run before the menu is built, which uses the same group. The
// light and title are made anew, and the title takes the touches now that the background is gone.
void TitleArt::skip() {
    group_->clear();
    light_ = add("burst");
    title_ = add("title");
    listen(title_);
    burst();
}

// The light shrinks from 3 to 1.5 as it fades, while the title appears and grows slightly. Both
// take 300 ms, and onSettled follows the title's tween.
void TitleArt::burst() {
    constexpr double time = 300;
    show(light_, 3);
    tweenTo(light_, {.time = time, .ease = Ease::inQuint, .xScale = 1.5, .yScale = 1.5, .alpha = 0});
    show(title_, 0.5);
    title_->alpha = 0;
    tweenTo(title_, {.time = time,
                     .ease = Ease::inQuint,
                     .xScale = 0.52,
                     .yScale = 0.52,
                     .alpha = 1,
                     .onEnd = onSettled_});
}
