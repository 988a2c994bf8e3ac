// mode_hero: the player's heroes, with the way to the page of each, his equipment and his items.
#include "engine/tween.h"
#include "hero/hero_card.h"
#include "hero/hero_page.h"
#include "hero/possession_list.h"
#include "server/loaders.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "ui/inventory_tabs.h"
#include "ui/main_screen.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/guide/guidance.h"
#include "windows/guide/weapon_lessons.h"

namespace {

// Orders for loadHerosData(); order_ is the index of the one in use, and the sort button steps
// through them.
constexpr std::array<const char*, 4> heroSortOrders = {"power DESC", "power ASC", "no ASC", "no DESC"};
constexpr double buttonRow = 403;  // where the way back stands
constexpr std::size_t slidingCards = 6;
// The lessons point at this hero's card, wherever it stands in the list.
constexpr int firstHero = 10001;

// One after another, from above.
void slideIn(const Ref<Group>& card, std::size_t index) {
    // The first card starts at once and takes 70; the sixth waits 50 and takes 170, so the last
    // comes to rest at 220. Each rises by 20 while it fades in.
    double k = double(index);
    tweenFrom(card,
              {.time = 70 + 20 * k, .delay = 10 * k, .ease = Ease::outBack, .y = card->y + 20, .alpha = 0});
}

// front_ holds the title, the tabs and the way back, and content_ the page of the chosen tab. A
// hero's page takes the place of both: it calls hide() when it is built, and showTab() when the
// player goes back. Each tab is filled only after settleDoubts() has called back.
class HeroScreen final : public MainScreen {
public:
    HeroScreen() : MainScreen({.tab = "party", .music = "hero", .ground = ""}) {}

    // The post may name the tab: ["equip"].
    void open(const Value& post) override {
        auto ground = setImage(bgGroup, "image/ui/bg/hero.png", screenWidth / 2, screenHeight / 2, 0.5);
        ground->fill = {120, 120, 120};
        ground->toBack();
        // Each visit starts with the strongest first and no category chosen. Changing tabs within
        // a visit keeps the order.
        order_ = 0;
        equipment_.forgetCategory();
        items_.forgetCategory();
        std::string page = post[0].text("hero");
        // Any other word leads to the heroes.
        build(page == "equip" ? Tab::equipment : page == "item" ? Tab::items : Tab::heroes);
    }
    void leave() override { page_.close(); }

private:
    // In the order of the labels given to setInventoryTabs(), whose index is cast to this type.
    enum class Tab { heroes, equipment, items };

    // Title, tabs and the way back stay while the page between them changes.
    void build(Tab first) {
        front_ = Group::make(listGroup);
        setTitle(front_, "party");
        setInventoryTabs(front_, {"仲間", "装備", "道具"}, [this](int pressed) { pressTab(Tab(pressed)); },
                         {.x = 213, .selected = int(first)});
        content_ = Group::make(front_);
        setBackButton(front_, [this](PressEvent&) { gm.setView("mode_home"); });
        showTab(first);
    }

    void showTab(Tab tab) {
        tab_ = tab;
        // hide() may have made it invisible for a hero's page.
        front_->visible = true;
        content_->clear();
        // The callbacks hold this very group. If another tab is pressed before they come, content_
        // has been cleared, the group is no longer alive and the late answer is dropped.
        auto page = Group::make(content_);
        settleDoubts([=, this] {
            if (!alive(page)) return;
            if (tab == Tab::equipment) return equipment_.build(page);
            if (tab == Tab::items) return items_.build(page);
            localDBreload("heroes", [this, page](bool) {
                if (alive(page)) fill(page);
            });
        });
    }

    void pressTab(Tab tab) {
        // Pressing the tab that is open scrolls its list to the top. The heroes' list may not be
        // there yet, as it comes only after the reload.
        if (tab != tab_) return showTab(tab);
        if (tab == Tab::equipment) equipment_.scrollToTop();
        if (tab == Tab::items) items_.scrollToTop();
        if (tab == Tab::heroes && alive(list_)) list_->scroll()->setYpos(0);
    }

    void fill(const Ref<Group>& page) {
        panel_ = CardPanel::strength;
        // True only while the list is first filled. Cards drawn again later, as by the "change"
        // button, appear without sliding.
        isEntering_ = true;
        list_ = RowList::make(page, {.area = {screenWidth / 2, 68, screenWidth, screenHeight - 160},
                                     .rowHeight = cardHeight,
                                     .bar = ScrollView::Bar{9, white, 6, Color{71, 71, 71}}});
        // Until the tutorial has ended the order is fixed by number, whatever order_ says.
        fillList(list_, loadHerosData(tutorialEndCheck() ? heroSortOrders[order_] : "no ASC"),
                 [this](const Ref<Group>& row, const Hero& hero, std::size_t i) { addCard(row, hero, i); });
        isEntering_ = false;
        // Only the cards are drawn again, each with the next panel. Sorting builds the whole list
        // anew, and fill() then sets the panel back to strength.
        addButton(page, "change", 288, [this] {
            panel_ = nextPanel(panel_);
            list_->refresh();
        });
        addButton(page, "sort", screenWidth / 2, [this] {
            order_ = (order_ + 1) % heroSortOrders.size();
            showTab(Tab::heroes);
        });
    }

    void addCard(const Ref<Group>& row, const Hero& hero, std::size_t index) {
        auto card = makeHeroCard(row, hero, panel_);
        // Keeps the number and not the hero, who is only a reference here.
        Push(card, [this, no = hero.no](PressEvent&) { page_.open(no); });
        if (isEntering_ && index < slidingCards) slideIn(card, index);
        if (hero.no != firstHero) return;
        if (isLearningToEquip()) guideTo(card, "weaponSet-1");
        if (isLearningToPromote()) guideTo(card, "weaponMix-2");
    }

    static void addButton(const Ref<Group>& page, const std::string& name, double x,
                          std::function<void()> onPush) {
        auto button = setImage(page, "image/ui/button/system/" + name + ".png", x, buttonRow, 0.5);
        Push(button, [onPush = std::move(onPush)](PressEvent&) { onPush(); });
    }

    // Clearing also ends callbacks that still wait to fill the page. front_ is only hidden, since
    // showTab() needs it again.
    void hide() {
        content_->clear();
        front_->visible = false;
    }

    // Both callbacks use front_ and content_, which are declared later and get their groups in
    // build(). They must not run before the screen has been opened.
    HeroPage page_{*this, [this] { hide(); }, [this] { showTab(Tab::heroes); }};
    PossessionList equipment_{*this, PossessionList::Kind::equip}, items_{*this, PossessionList::Kind::item};
    Ref<Group> front_, content_;
    Tab tab_ = Tab::heroes;
    Ref<RowList> list_;
    std::size_t order_ = 0;
    CardPanel panel_ = CardPanel::strength;
    bool isEntering_ = false;
};

}  // namespace

std::unique_ptr<View> makeHero() { return std::make_unique<HeroScreen>(); }
