/*
 * Announces something newly opened or won in a small window that slides in, waits and fades. The
 * kind is first turned into an icon and a text, from a fixed table or, for hard modes and heroes,
 * from master data picked by the numbers in the kind. Toasts on screen are kept in a shared list
 * whose length decides where the next one stands. The sound, the entry and the exit follow, and
 * the caller's onEnd comes last.
 */
#include "ui/unlock_toast.h"

#include "engine/tween.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "shell/text_helpers.h"
#include "ui/label.h"
#include "ui/window.h"

namespace {

constexpr double width = 200, height = 35;

std::vector<Ref<Group>> toasts;  // those on screen; a new one goes one row below them

struct Announcement {
    std::string icon, text;
};

std::optional<Announcement> hardmode(const std::string& kind) {
    // "hardmode_3_12" gives chapter 3 for the text and 12 for the campaign to load.
    auto parts = split(kind, "_");
    std::string opened = "ハードモードが開放されました";
    // Without both numbers, or without a name for the campaign, the general sentence is shown.
    if (parts.size() < 3) return Announcement{"", opened};
    std::string name = loadCampaingMaster(Value(parts[2]).whole()).name;
    return Announcement{"", name.empty() ? opened : parts[1] + "章「" + name + "」の\n" + opened};
}

std::optional<Announcement> newHero(const std::string& kind) {
    // The number is what follows the last underscore: "newhero_7" looks up hero 7.
    auto parts = split(kind, "_");
    Value hero = getHEROMASTER(Value(parts.back()).whole());
    // A hero the master data doesn't have gives no toast at all.
    if (hero.isAbsent()) return std::nullopt;
    return Announcement{"image/document/chara_thum/" + hero["no"].text("") + ".png",
                        hero["name"].text("") + "\nが仲間になりました！"};
}

std::optional<Announcement> announcementOf(const std::string& kind) {
    static const std::map<std::string, Announcement> fixed = {
        {"rareshop", {"image/ui/general/rareshop.png", "旅商人がやってきました"}},
        {"gacha", {"image/ui/home/chest.png", "ガチャが開放されました"}},
        {"arena", {"image/ui/home/arena.png", "闘技場が開放されました"}},
        {"trial", {"image/ui/home/trial.png", "試練の間が開放されました"}},
        {"eqimp", {"image/ui/home/eqimp.png", "装備強化が開放されました"}},
        {"timerift", {"image/ui/home/timerift.png", "特殊ゲートが開放されました"}},
        {"crusade", {"image/ui/home/expedition.png", "討伐の旅が開放されました"}},
        {"tutorial", {"", "チュートリアルクリア！"}},
        {"subQuest", {"", "サブクエストが開放されました"}}};
    // Whole words are matched first; the kinds that carry numbers can only be found by a part of
    // their text.
    if (auto found = fixed.find(kind); found != fixed.end()) return found->second;
    if (kind.find("hardmode") != std::string::npos) return hardmode(kind);
    if (kind.find("newhero") != std::string::npos) return newHero(kind);
    return std::nullopt;
}

// Answers whether there is an icon to be seen.
bool addIcon(const Ref<Group>& toast, const std::string& file) {
    // A missing picture counts as no icon, and the text then takes the wider layout.
    if (file.empty() || !pictureExists(file)) return false;
    auto icon = setImage(toast, file);
    // 0.8 of the toast's height, so 28, in proportion.
    icon->xScale = icon->yScale = 0.8 * height / icon->height();
    placeLeft(icon, 15 - width / 2);
    flashing(icon);
    return true;
}

}  // namespace

void makeRareShopView(const std::string& kind, std::function<void()> onEnd) {
    auto announcement = announcementOf(kind);
    // For an unknown kind nothing is shown, and onEnd isn't called.
    if (!announcement) return;
    // Finished toasts stay in the list until the next call. They must go before the count is
    // taken, as it sets the row: the first toast stands at 70, a second at 106.
    std::erase_if(toasts, [](const Ref<Group>& each) { return !alive(each); });
    auto toast = Group::make(stage(), width / 2, 70 + (height + 1) * double(toasts.size()));
    toasts.push_back(toast);
    makeGeneralWindow(toast, 0, 0, {.width = width, .height = height, .fill = umber(200)});
    bool hasIcon = addIcon(toast, announcement->icon);
    bool hasTwoLines = announcement->text.find('\n') != std::string::npos;
    auto text = newLabel(toast, announcement->text, 0, 0, hasTwoLines ? 10 : 12);
    // Fitted before it is placed, as a change of width would move the left edge. With an icon the
    // text runs from -55 to 85 at most, without one from -70 to 80.
    fitWidth(text, width - (hasIcon ? 60 : 50));
    placeLeft(text, (hasIcon ? 45 : 30) - width / 2);

    // Begins when the entry has ended, so onEnd comes 800 + 1500 + 800 = 3100 ms after the call,
    // with the toast already removed.
    auto leave = [toast, onEnd] {
        tweenTo(toast, {.time = 800, .delay = 1500, .alpha = 0, .onEnd = [=] {
                            toast->remove();
                            if (onEnd) onEnd();
                        }});
    };
    gameMaster().sound->play("sound/ui/notice.wav");
    // Slides from x = -10, partly off the screen, to its place at 100.
    tweenFrom(toast, {.time = 800, .ease = Ease::outExpo, .x = -10, .alpha = 0.5, .onEnd = leave});
}
