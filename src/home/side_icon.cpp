/*
 * A round picture with a caption that can be tapped, marked and closed. Whether it is open is not
 * stored apart: the press state's touchFlag is both what lets taps through and what isOpen() and
 * the winking read. Mark and badge are separate children of the group, so setting one leaves the
 * other alone.
 */
#include "home/side_icon.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "ui/general_button.h"

namespace {

constexpr double fromRight = 28;

void wink(const Ref<Image>& icon, bool isClosed) {
    // A closed icon gets its own colours back for the 300 ms of the flash, then turns grey again.
    if (isClosed) resetEffect(icon);
    flash(icon, 300, 1, 1.5);
    if (isClosed) after(300, icon, [icon] { changeEffect(icon); });
}

// Every 5.5 to 23 seconds.
void keepWinking(const Ref<Group>& group, const Ref<Image>& icon) {
    // At least 3000 + 2500 ms, at most 3000 + 20000. The flag is read when the time is up, so an
    // icon closed in between winks as a closed one.
    after(3000 + showRandom().between(2500, 20000), icon, [=] {
        wink(icon, !press(group).touchFlag);
        keepWinking(group, icon);
    });
}

}  // namespace

SideIcon::SideIcon(const Ref<Group>& page, const std::string& picture, const std::string& caption, double y,
                   std::function<void()> onTap)
    : group_(Group::make(page, screenWidth - fromRight, y)) {
    image_ = setImage(group_, "image/ui/home/" + picture + ".png", 0, 0, 0.5);
    auto words = newLabel(group_, caption, 0, image_->shownHeight() / 2 + 3, 9);
    words->outline->reach = 1.6;  // the ground behind is bright
    Push(group_, [onTap = std::move(onTap)](PressEvent&) { onTap(); });
    keepWinking(group_, image_);
}

void SideIcon::close() {
    press(group_).touchFlag = false;
    changeEffect(image_);
}

bool SideIcon::isOpen() const { return press(group_).touchFlag; }

void SideIcon::setMark(bool isShown) {
    // Removed in either case, so a repeated call doesn't stack two signs.
    del(mark_);
    if (isShown) mark_ = setImage(group_, "image/ui/general/notice.png", 14, -14, 0.5);
}

void SideIcon::setBadge(const std::string& text) {
    del(badge_);
    // The page may be gone by the time a text arrives; then there is no group to hang the badge
    // on.
    if (text.empty() || !alive(group_)) return;
    auto badge = newButton(group_, text, 11, -11, 18, 18,
                           {.size = 10.5, .textColor = white, .fill = {255, 0, 0}, .cornerRadius = 10});
    badge->rect->stroke = {73, 24, 0};
    badge->rect->strokeWidth = 1;
    fitWords(badge->text, 14);  // within the round
    repeatMotionB(badge, 1200, {.xScale = 1.1, .yScale = 1.1});
    badge_ = badge;
}
