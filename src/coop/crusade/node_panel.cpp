/*
 * Draws the current node of the road: a boss with his company, another player's party or a chest.
 * showNodePanel makes a NodePanel, and show lays out tiles, figures and headings before it
 * branches on the node's type. Boss and chest are drawn at once from the node's data; a party must
 * first be fetched, so askForParty keeps the panel object alive until the answer comes. Both kinds
 * of fight end in addLaunch, which hands the enemies and the heroes' state to the party screen.
 */
#include "coop/crusade/node_panel.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/strings.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/words.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"
#include "windows/condition.h"
#include "windows/fight_gate.h"
#include "windows/posing_figure.h"

namespace {

constexpr double middle = screenWidth / 2, mostWords = 195;

void darken(const Ref<CharacterObject>& body, double brightness) {
    body->changeEffect(Filter::monotone(brightness, brightness, brightness, 0.8));
}

// The blow has thrown him back: his place is where he lies.
void layDownBoss(const Ref<CharacterObject>& body) {
    body->changeAnim("die");
    body->loopToEnd();
    // Measured after loopToEnd, so that the box is that of the last pose. Its scaled middle is
    // taken off x: with xScale -0.7 and a box from -20 to 120, the middle 50 lies at -35, and x
    // grows by 35.
    Box lying = body->box();
    body->x -= body->xScale * (lying.left + lying.right) / 2;
}

// All places are counted from the line on which the enemies stand.
class NodePanel : public std::enable_shared_from_this<NodePanel> {
public:
    // State and heroes are copied because the run may be gone when the party's answer arrives. The
    // screen is kept by reference and must outlive the panel.
    NodePanel(MainScreen& screen, const Ref<Group>& page, const CrusadeRun& run)
        : screen_(screen), panel_(Group::make(page, 0, 240)), state_(run.state), heroes_(run.heroes) {}

    void show(const CrusadeNode& node, std::function<void()> onChest);

private:
    void addTiles(const std::string& type);
    void write(const std::string& text);

    void showBoss();
    void addUnit(const Ref<Group>& words, int place, const Value& unit);
    std::string motionOf(int unit) const;
    void addHint(const std::string& text);

    void askForParty();
    void showParty(const Value& reply);
    void addEnemy(double x, const Value& hero);

    void showTreasure(std::function<void()> onChest);

    void addLaunch(const std::string& image, double yScale, PartyPost post);

    MainScreen& screen_;
    const Ref<Group> panel_;
    const CrusadeState state_;
    const Value heroes_;
    CrusadeNode node_;
    Ref<Group> figures_;  // beneath the headings
    Ref<Text> info_;
};

void NodePanel::show(const CrusadeNode& node, std::function<void()> onChest) {
    node_ = node;
    addTiles(node_.type);
    // Made after the tiles and before the headings, so figures added to it later, even after a
    // request, still lie between them.
    figures_ = Group::make(panel_);
    setImage(panel_, "image/ui/crusade/battle_textbase.png", middle, -62, 0.5)->yScale = 0.4;
    newLabel(panel_, "討伐エネミー", middle, -62, 14);
    setImage(panel_, "image/ui/crusade/battle_textbase.png", middle, 68, 0.5);
    info_ = newLabel(panel_, "", middle, 68, 14);
    if (node_.type == "boss") showBoss();
    if (node_.type == "treasure") showTreasure(std::move(onChest));
    if (node_.type == "enemy") askForParty();
}

void NodePanel::addTiles(const std::string& type) {
    constexpr int tiles = 5;
    double left = 2.5;
    for (int i = 0; i < tiles; i++) {
        auto tile = setImage(panel_, "image/ui/crusade/enemy_bg.png", 0, 0, 0.5);
        placeLeft(tile, left);
        left += tile->shownWidth();
        if (type == "boss") tile->filter = Filter::monotone(0.52, 0.2, 0.6, 0.9);
        if (type == "treasure") tile->filter = Filter::monotone(0.25, 0.35, 0.7, 0.9);
    }
}

void NodePanel::write(const std::string& text) {
    // The text goes in first, since fitWords has to measure the new words.
    info_->setText(text);
    fitWords(info_, mostWords);
}

void NodePanel::addLaunch(const std::string& image, double yScale, PartyPost post) {
    constexpr double y = 95;
    for (double x : {30.0, screenWidth - 30})
        setImage(panel_, "image/ui/crusade/axe.png", x, y, 0.5);
    bool isBoss = node_.type == "boss";
    auto button = makeGeneralButton(panel_, image, middle, y, "討伐準備",
                                    {.size = 14, .scaleX = isBoss ? 0.5 : 1, .scaleY = yScale});
    // A node that is no longer open keeps its button, but without Push a press does nothing.
    if (!node_.isOpen) return button->changeEffect();
    flashing(button->img);
    // The panel object may be gone by the time of the press, so the callback holds the screen and
    // the post, not this.
    Push(button, [&screen = screen_, post = std::move(post)](PressEvent&) {
        screen.gm.setView("mode_set_party", post.list(), "left");
    });
}

// --- a boss and his company ------------------------------------------------------------------------------

void NodePanel::showBoss() {
    const Value &data = node_.data, &units = data["enemylist"];
    if (!units.isAbsent()) {
        write("VS " + data["name"].text(""));
        auto words = Group::make(panel_);
        // The keys are "1" to "3". Each companion's line starts 16 lower but lifts all words by
        // 15, so the list grows upwards: the last of three lies at 38 + 32 - 30 = 40, a lone
        // boss's at 38.
        for (int place = 0; place < 3; place++) {
            const Value& unit = units[std::to_string(place + 1)];
            if (unit.isAbsent()) continue;
            addUnit(words, place, unit);
            if (place == 0) continue;
            // Room for one more.
            figures_->y -= 7;
            words->y -= 15;
        }
    }
    if (std::string text = data["text"].text(""); !text.empty()) addHint(text);
    addLaunch(
        "image/ui/crusade/button_red.png", 0.5,
        {"crusade", "boss", heroes_, units,
         Value::object({{"difficulty", data["difficulty"]}, {"no", data["no"]}, {"name", data["name"]}})});
}

void NodePanel::addUnit(const Ref<Group>& words, int place, const Value& unit) {
    constexpr double barWidth = 100, barBelow = 7, tallest = 67;
    int no = unit["no"].whole();
    double left = 20 + 26.0 * place, y = 38 + 16.0 * place, hp = unit["hp"].num(0);
    auto body = newChara(figures_, std::to_string(no), "idle");
    body->x = middle + 47.0 * place;
    body->y = 30 + 22.0 * place;
    // The largest must not look over the panel.
    double fit = std::min(1.0, tallest / (0.6 * body->height()));
    // fit is at most 1, so small bodies keep their 0.6: a height of 100 gives 60, below 67. A
    // height of 200 would give 120, so fit is about 0.56 and the body ends up 67 high. The minus
    // sign mirrors it.
    body->xScale = -0.7 * fit;
    body->yScale = 0.6 * fit;
    body->x -= body->xScale * body->motion().offset().x;  // the large stand back only in fights
    if (std::string motion = motionOf(no); !motion.empty()) body->changeAnim(motion);

    auto bar = makeGauge(words, 0, y + barBelow, barWidth, 3, {70, 50, 50}, {255, 80, 0});
    placeLeft(bar, left);
    updateGauge(bar, hp, 100);
    auto word = newText(words, "HP", 0, y + barBelow, {.size = 8, .outline = Color{150, 20, 20}});
    placeRight(word, left - 1);
    if (hp <= 0) {
        auto down = newText(words, "ダウン", 0, y + barBelow, {.size = 8, .outline = Color{150, 20, 20}});
        placeLeft(down, left + barWidth + 4);
        darken(body, 0.2);
        // Comes after scale and motion are set: layDownBoss needs xScale for its shift, and its
        // "die" replaces the motion that viewUnit asked for.
        layDownBoss(body);
        body->x += 10;  // beside the word
        body->y -= 6;   // arms and feet stay on the panel
    }
    auto name = newLabel(words, getHEROMASTER(no)["name"].text(""), 0, y, 10);
    fitWords(name, 105);
    placeLeft(name, left);
}

// "20003_0_0_0_attack*20004_0_0_0_idle"
std::string NodePanel::motionOf(int unit) const {
    // For unit 20004 the example gives "idle". An entry with fewer than five fields is passed
    // over, the first match wins, and no match gives "", with which addUnit leaves the body as it
    // is.
    for (const std::string& entry : split(node_.data["viewUnit"].text(""), "*")) {
        auto fields = split(entry, "_");
        if (fields.size() >= 5 && fields[0] == std::to_string(unit)) return fields[4];
    }
    return "";
}

void NodePanel::addHint(const std::string& text) {
    auto button = makeGeneralButton(panel_, "image/ui/button/button_y_l.png", 0, -54, "ヒント", {.size = 14});
    button->xScale = button->yScale = 0.7;
    placeRight(button, screenWidth - 2);
    Push(button, [&screen = screen_, text](PressEvent&) {
        auto holder = Group::make(screen.windows());
        // The words are made first because their height decides that of the window; only then are
        // they put into it.
        auto words = newText(holder, text, 0, 0, {.size = 12, .color = white, .width = 270});
        double height = words->height() + 30;
        auto popup = makePopupWindow(holder, {.height = height, .close = PopupStyle::Close::cross});
        popup->insert(words);
        setWindowTitle(popup, "ボス攻略のヒント", 0, -height / 2);
    });
}

// --- another player's party ------------------------------------------------------------------------------

void NodePanel::askForParty() {
    screen_.ask("main_crusade.php",
                command("enemyData",
                        {{"enemyMid", node_.data["mid"]}, {"enemyParty", node_.data["party"].text("1")}}),
                [self = shared_from_this()](const Value& reply) {
                    // self keeps the panel object until the answer, but its drawings may have gone
                    // with a turned page; then there is nothing left to write on.
                    if (alive(self->info_)) self->showParty(reply);
                });
}

void NodePanel::showParty(const Value& reply) {
    write("敵" + getWord("power") + "：" + reply["power"].text("0"));
    double x = 41;  // they hold their weapons to the left
    for (const Value& hero : reply["heroes"].items()) {
        addEnemy(x, hero);
        x += 63;
    }
    // For a party the difficulty is the number of the stage; a boss brings his own in the node's
    // data.
    Value node = Value::object({{"difficulty", state_.map}, {"no", node_.place}, {"power", reply["power"]}});
    addLaunch("image/ui/button/button_r.png", 0.5,
              {"crusade", node_.data["mid"], heroes_, node_.data["hero"], node});
}

void NodePanel::addEnemy(double x, const Value& hero) {
    constexpr double size = 0.74;  // hats stay below the heading
    auto place = Group::make(figures_, x, 36);
    auto body = newChara(place, hero["no"].text(""), "idle", dressedAs(hero));
    body->xScale = -size;
    body->yScale = size;
    body->changeEffect(Filter::monotone(0.35, 0, 0.4, 0.5));
    // Looks up by number what is left of this hero. Without an entry he keeps standing and shows
    // no condition.
    for (const Value& left : node_.data["hero"].items()) {
        if (left["no"].whole() != hero["no"].whole()) continue;
        FighterCondition condition = {left["hp"].num(0), left["energy"].num(0), true};
        addCondition(place, -7, condition.isDown() ? -75 : 6, 38, condition);  // the middle of his field
        if (!condition.isDown()) return;
        darken(body, 0.1);
        return layDown(body);
    }
}

// --- treasure --------------------------------------------------------------------------------------------

// It can hardly wait to be opened.
void wobble(const Ref<Image>& chest) {
    // rest is read when the wait is over, and the last of the four steps brings y back to it, so
    // the chest does not wander from round to round. The delays of 0, 50, 100 and 150 put the
    // steps one after the other, and the end of the last begins the next wait.
    after(1200 + showRandom().between(0, 300), chest, [chest] {
        constexpr double step = 50;
        double rest = chest->y;
        tweenTo(chest, {.time = step, .y = rest - 3, .rotation = 5});
        tweenTo(chest, {.time = step, .delay = step, .rotation = -5});
        tweenTo(chest, {.time = step, .delay = 2 * step, .rotation = 5});
        tweenTo(chest, {.time = step, .delay = 3 * step, .y = rest, .rotation = 0, .onEnd = [chest] {
                            wobble(chest);
                        }});
    });
}

void NodePanel::showTreasure(std::function<void()> onChest) {
    write("宝箱");
    auto chest = setImage(panel_, "image/ui/crusade/box.png", middle, 0, 0.25);
    wobble(chest);
    auto word = newText(panel_, "TOUCH", middle, 20, {.size = 30, .outline = Color{240, 152, 224}});
    repeatMotionB(word, 900, {.alpha = 0.2});
    if (node_.isOpen) Push(chest, [onChest = std::move(onChest)](PressEvent&) { onChest(); });
}

}  // namespace

// A stage without a current node gets no panel. The object must belong to a shared_ptr, since
// askForParty calls shared_from_this; this temporary one ends with the statement, while the drawn
// groups live on in the page.
void showNodePanel(MainScreen& screen, const Ref<Group>& page, const CrusadeRun& run,
                   std::function<void()> onChest) {
    if (const CrusadeNode* node = run.current())
        std::make_shared<NodePanel>(screen, page, run)->show(*node, std::move(onChest));
}
