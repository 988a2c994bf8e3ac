#include "shell/images.h"

#include "engine/tween.h"
#include "shell/game_state.h"

namespace {

constexpr const char* placeholder = "image/ui/white.png";
constexpr const char* flashes = "flash";  // the running flash of a picture

// With the game in "en", "user" turns "a.png" into "a_en.png", and "tw" gives "a_tw.png". A game
// in Japanese gets the plain file whatever `lang` says, and so does a file that doesn't end in
// ".png".
std::string variantOf(const std::string& file, const std::string& lang) {
    if (lang.empty() || game.LangMaster == "ja" || !file.ends_with(".png")) return file;
    std::string suffix = lang == "user" ? game.LangMaster : lang;
    return file.substr(0, file.size() - 4) + "_" + suffix + ".png";
}

// One flash is two tweens of half the time, up to the peak and back to 0; the end of the second
// calls this again with one flash less. Taking the filter off or removing the object ends the
// series at the next call.
void flashAgain(const Ref<DisplayObject>& image, double time, int times, double peak) {
    // The tween behind this mark is over, so a later flash must not take it for a running one.
    image->marks.remove(flashes);
    if (times <= 0 || !alive(image) || !image->filter) return;
    auto fade = [=] {
        TweenId tween = tweenTo(image, {.time = time / 2, .ease = Ease::inOutSine, .filter = 0, .onEnd = [=] {
                                            flashAgain(image, time, times - 1, peak);
                                        }});
        // The way down is a tween of its own, and the mark must name it for flash to be able to
        // cancel it.
        image->marks.set(flashes, double(tween));
    };
    TweenId tween =
        tweenTo(image, {.time = time / 2, .ease = Ease::inOutSine, .filter = peak, .onEnd = fade});
    image->marks.set(flashes, double(tween));
}

}  // namespace

Ref<Image> setImage(const Ref<Group>& parent, const std::string& file, double x, double y, double scale,
                    const std::string& lang) {
    auto image = Image::make(parent, variantOf(file, lang), x, y);
    if (!image) {
        image = Image::make(parent, placeholder, x, y);
        if (!image) throw std::runtime_error("The pictures are missing: build the target `assets`.");
        image->marks.set("nonImg", true);
    }
    image->xScale = image->yScale = scale;
    return image;
}

bool nonImg(const Ref<Image>& image) { return image->marks["nonImg"].isGiven(); }

void scaleToWidth(const Ref<DisplayObject>& image, double width) {
    image->xScale = image->yScale = width / image->width();
}

bool setImageCheck(const std::string& file, const std::string& lang) {
    return pictureExists(variantOf(file, lang.empty() ? "" : "user"));
}

std::string setImgName(const std::string& base) {
    return base + (game.LangMaster == "ja" ? ".png" : "_e.png");
}

void changeEffect(const Ref<DisplayObject>& image, const std::string& kind) {
    // An empty kind means grey; an unknown one matches no line and leaves the filter as it is.
    if (kind.empty()) image->filter = Filter::greyscale();
    if (kind == "brown") image->filter = Filter::monotone(0.4, 0.05, 0, 0.5);
    if (kind == "dark") image->filter = Filter::exposure(-0.8);
    if (kind == "blue") image->filter = Filter::monotone(0.1, 0.1, 1.5, 0.5);
}

void resetEffect(const Ref<DisplayObject>& image) { image->filter.reset(); }

bool flash(const Ref<DisplayObject>& image, double time, int times, double peak) {
    if (!alive(image)) return false;
    // Struck again while it still shines, it goes on from there: it neither flickers nor stays white.
    TweenId running = TweenId(image->marks[flashes].num(0));
    // The mark alone is not enough: changeEffect or resetEffect may have replaced the filter since
    // the flash began, and then it needs a new exposure filter.
    bool isShining = running && image->filter && image->filter->kind == Filter::Kind::exposure;
    cancelTween(running);
    if (!isShining) image->filter = Filter::exposure(0);
    flashAgain(image, time, times, peak);
    return true;
}
