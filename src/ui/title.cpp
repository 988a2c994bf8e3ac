/*
 * Builds the headings of screens and windows and the buttons that lead out of them. A screen title
 * is a ready picture or a plate with fitted words, and slides in from the left. The back and close
 * buttons run their work through Push and call setTouchOffRect before the caller's action.
 */
#include "ui/title.h"

#include "engine/tween.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/notice.h"

namespace {

constexpr double titleY = 51;  // just beneath the header

Ref<Image> leftmost(const Ref<Group>& parent, const std::string& file) {
    auto image = setImage(parent, file, 0, titleY, 0.5);
    placeLeft(image, 0);
    return image;
}

Ref<DisplayObject> plateWith(const Ref<Group>& parent, const std::string& word, const std::string& style) {
    auto title = Group::make(parent);
    auto plate = leftmost(title, "image/ui/title/origin" + (style.empty() ? "" : "_" + style) + ".png");
    // The plate's width less 20 is the room for the words; longer ones are fitted to it.
    fitWords(newLabel(title, word, plate->x - 5, titleY, 14), plate->shownWidth() - 20);
    return title;
}

}  // namespace

Ref<DisplayObject> setTitle(const Ref<Group>& parent, const std::string& word, TitleStyle style) {
    const std::string& shown = word.empty() ? game.BUTTONCASE : word;
    std::string file = "image/ui/title/" + shown + ".png";
    // The word itself names the picture, so a new file of that name replaces the plate without a
    // change here.
    Ref<DisplayObject> title = pictureExists(file) ? Ref<DisplayObject>(leftmost(parent, file))
                                                   : plateWith(parent, shown, style.plate);
    // Starts 90 to the left of its place and waits half the duration first: with 300 it is there
    // after 450 ms.
    tweenFrom(
        title,
        {.time = style.duration, .delay = style.duration / 2, .ease = Ease::outCubic, .x = title->x - 90});
    return title;
}

Ref<WindowTitle> setWindowTitle(const Ref<Group>& parent, const std::string& text, double x, double y,
                                const std::string& style) {
    auto title = std::make_shared<WindowTitle>();
    title->x = x;
    title->y = y;
    std::string file = "image/ui/title/window_title" + (style.empty() ? "" : "_" + style) + ".png";
    title->img = setImage(title, file, 0, 0, 0.5);
    constexpr double tails = 2;  // they hang beneath the face of the ribbon
    title->text = newLabel(title, text, 0, -tails, 16.5);
    fitWords(title->text, title->img->shownWidth() - 40);
    // Goes into the parent only when ribbon and words are complete.
    parent->insert(title);
    return title;
}

void WindowTitle::changeEffect() {
    // Drops the cover of an earlier call, so that repeated calls don't pile up.
    del(cover_);
    // The ribbon's own picture again, so the cover has its exact shape; made last, it lies over
    // the words too. The global changeEffect then works on this cover and leaves img as it is.
    cover_ = setImage(std::static_pointer_cast<Group>(shared_from_this()), img->file(), 0, 0, 0.5);
    cover_->alpha = 0.5;
    ::changeEffect(cover_);
}

Ref<Image> setBackButton(const Ref<Group>& parent, PressAction onBack, BackButtonPlace place) {
    auto button = setImage(parent, "image/ui/button/system/back.png", 0, 0, 0.5);
    // By default the left edge touches x = 0 and the lower edge ends 1 above the footer.
    button->x = place.x.value_or(button->shownWidth() / 2);
    button->y = place.y.value_or(screenHeight - setting().FOOTER_HEIGHT - 1 - button->shownHeight() / 2);
    // An empty action is allowed here and gets no Push, so there is no squash or click either.
    if (!onBack) {
        touchOff(button);
        return button;
    }
    Push(button, [onBack](PressEvent& event) {
        // The notice goes first and onBack runs last, as it may take down the screen this button
        // stands on.
        deleteNoticeWindow();
        setTouchOffRect();
        onBack(event);
    });
    return button;
}

Ref<Image> setCloseButton(const Ref<Group>& parent, double x, double y, std::function<void()> onClose) {
    auto cross = setImage(parent, "image/ui/button/system/batu.png", x, y, 0.5);
    Push(cross, [onClose = std::move(onClose)](PressEvent&) {
        setTouchOffRect();
        // Must hold a function: an empty one would throw at the tap, unlike the action of
        // setBackButton.
        onClose();
    });
    return cross;
}

void drawBackBan() {
    // Lies on the stage itself, above the level of a single screen.
    auto badge = setImage(stage(), "image/ui/back_ban.png");
    scaleToWidth(badge, 50);
    placeLeft(badge, 5);
    placeTop(badge, 5);
    tweenFrom(badge, {.time = 200, .alpha = 0});
    // The delay lets the fade-in of 200 ms finish first; the badge is gone after 2 seconds.
    tweenTo(badge, {.time = 800, .delay = 1200, .alpha = 0, .onEnd = [badge] { badge->remove(); }});
}
