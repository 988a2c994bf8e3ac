/*
 * Shows the skills of a piece as a strip of small pictures and as a panel where their levels can
 * be raised. Names, texts and pictures come from the master row that addStrip() loads, so it must
 * run before the rest; levels and costs come from the server's "check" reply. After a raise,
 * accepted or refused, open() asks for them again and fills both strip and panel from one reply.
 * The replies to "check" may come late, so they first test whether their strip or page still
 * exists.
 */
#include "equip/equip_skills.h"

#include "engine/strings.h"
#include "equip/growth.h"
#include "server/loaders.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/window.h"

namespace {

// Builds a column's name: skill 2 with "lv" gives "skill2lv".
std::string field(int skill, const char* what) { return "skill" + std::to_string(skill) + what; }

std::string pictureOf(const Value& master, int skill) {
    return "image/document/skill_thum/" + master[field(skill, "thum")].text("") + ".png";
}

// A slot without a type holds no skill and is left out of strip and panel.
bool isThere(const Value& master, int skill) { return !master[field(skill, "type")].text("").empty(); }

// Level 0 counts, as learning is the first step. At the maximum there is none, nor with a maximum
// of 0, which keeps a skill from being learned.
bool hasStep(const Value& levels, int skill) {
    int level = levels[field(skill, "lv")].whole();
    return level >= 0 && level < levels[field(skill, "_Maxlv")].whole();
}

}  // namespace

std::string skillEffect(const Value& master, int skill, int level) {
    constexpr int levelsOfSkill = 20;
    // The skills share one running count of levels: the first uses 1 to 20, the second goes on
    // from 21, the third from 41. Skill 2 at level 3 thus counts as 23.
    int reached =
        std::max(level, 1) + levelsOfSkill * (skill - 1);  // what isn't learned shows its first level
    auto base = split(master[field(skill, "def")].text(""), "/");
    auto growth = split(master[field(skill, "growth")].text(""), "/");
    std::string effect = master[field(skill, "res")].text("");
    // Base and growth are lists divided by slashes, and the pair at place i fills "(i + 1)" in the
    // text. With base 10, growth 2 and a count of 23, "(1)" becomes 10 + 2 * 22 = 54. A value
    // without its partner is passed over.
    for (std::size_t i = 0; i < std::min(base.size(), growth.size()); i++)
        replaceAll(effect, "(" + std::to_string(i + 1) + ")",
                   numberText(Value(base[i]).num(0) + Value(growth[i]).num(0) * (reached - 1)));
    // Shows the running count, not the skill's own level.
    replaceAll(effect, "(Lv)", std::to_string(reached));
    return effect;
}

void EquipSkills::addStrip(const Ref<Group>& plate) {
    strip_ = Group::make(plate, 0, 57);
    master_ = loadSkillMaster(page_.piece.no);
    // Without a master row there is nothing to ask the server about.
    if (master_.isAbsent()) {
        setImage(strip_, "image/ui/equip/skill_base.png", 0, 0, 0.5);
        newText(strip_, "技はありません", 0, 0, {.size = 11, .color = white});
        return;
    }
    // The closure holds the strip of this call, so a reply for a strip that has been removed is
    // dropped.
    page_.screen.ask("equipskill.php", command("check", {{"eqid", page_.piece.id}}),
                     [this, strip = strip_](const Value& levels) {
                         if (alive(strip)) fillStrip(levels);
                     });
}

void EquipSkills::fillStrip(const Value& levels) {
    // Every open() fills the same strip again.
    strip_->clear();
    double x = -62;
    for (int skill = 1; skill <= 3; skill++) {
        // x moves on only for skills that exist, so the pictures close up without gaps.
        if (!isThere(master_, skill)) continue;
        auto picture = setImage(strip_, pictureOf(master_, skill), x, 0);
        scaleToWidth(picture, 22.5);
        // A skill not yet learned looks different, and gets a notice if its maximum already allows
        // learning it. A reply without the level leaves the picture plain.
        if (levels.has(field(skill, "lv")) && levels[field(skill, "lv")].whole() <= 0) {
            changeEffect(picture);
            if (levels[field(skill, "_Maxlv")].whole() > 0)
                setImage(strip_, "image/ui/general/notice.png", x + 11, -10, 0.4);
        }
        x += 26;
    }
    auto button = setImage(strip_, "image/ui/equip/bt_skilllv.png", 46, 0, 0.45);
    Push(button, [this](PressEvent&) { open(true); });
    // New gold may be enough for the next level.
    page_.screen.setChargeFunc([this, strip = strip_] {
        if (alive(strip)) open(true);
    });
}

void EquipSkills::open(bool animate, const std::string& message) {
    page_.screen.ask("equipskill.php", command("check", {{"eqid", page_.piece.id}}),
                     [=, this, page = page_.page](const Value& levels) {
                         if (!alive(page)) return;
                         // Also sets the charge callback again, which closing the panel with its
                         // back button clears.
                         fillStrip(levels);
                         showPanel(levels, animate);
                         if (!message.empty()) makeNotice(message);
                     });
}

void EquipSkills::showPanel(const Value& levels, bool animate) {
    auto body =
        page_.openPanel(getWord("skill") + "強化", animate, [this] { page_.screen.setChargeFunc({}); });
    Rectangle::make(body, -140, -79, 280, 164, tone::sunk, 5);
    bool canGrow = hasStep(levels, 1) || hasStep(levels, 2) || hasStep(levels, 3);
    auto columns = Group::make(body, 0, canGrow ? 0 : 31);  // without prices and buttons in the middle
    // The bubble of the panel before is gone with it, so no skill counts as explained.
    explained_ = 0;
    for (int skill = 1; skill <= 3; skill++)
        if (isThere(master_, skill)) addSkill(columns, skill, levels);
    // Made after the columns so that the bubbles lie over them. The pictures' handlers read
    // `hint_` when tapped, so it may be made later than they are.
    hint_ = Group::make(body);
}

void EquipSkills::addSkill(const Ref<Group>& body, int skill, const Value& levels) {
    // Each skill keeps its own place at -92, 0 or 92, even if another is missing; the strip closes
    // such gaps.
    auto column = Group::make(body, 92.0 * (skill - 2), 0);
    int level = levels[field(skill, "lv")].whole();
    auto picture = setImage(column, pictureOf(master_, skill), 0, -51);
    scaleToWidth(picture, 50);
    if (nonImg(picture))
        newText(column, "thum:" + master_[field(skill, "thum")].text(""), 0, -51,
                {.size = 10, .color = white});
    if (level <= 0) changeEffect(picture);
    Push(picture, [=, this](PressEvent&) { explain(hint_, skill, level); });
    newText(column, level > 0 ? "Lv " + std::to_string(level) : "未習得", 0, -17,
            {.size = 13, .color = white});
    fitWords(newText(column, master_[field(skill, "name")].text(""), 0, -2, {.size = 13, .color = white}),
             80);
    if (levels.has(field(skill, "_Maxlv"))) {
        int most = levels[field(skill, "_Maxlv")].whole();
        // With a maximum of 0, the line tells from which level of the piece the skill can be
        // learned.
        std::string range = most > 0 ? "(最大 Lv" + std::to_string(most) + ")"
                                     : "Lv" + levels[field(skill, "_Startlv")].text("") + "で習得可能";
        fitWords(newText(column, range, 0, 13, {.size = 11, .color = tone::dim}), 86);
    }
    if (hasStep(levels, skill)) addStep(column, skill, levels);
}

// What the next level costs, and the button for it.
void EquipSkills::addStep(const Ref<Group>& column, int skill, const Value& levels) {
    // hasStep() has already ruled out levels below 0 and those at the maximum.
    bool isNew = levels[field(skill, "lv")].whole() == 0;
    if (levels.has(field(skill, "_Cost"))) {
        double cost = levels[field(skill, "_Cost")].num(0);
        // A price above the player's gold turns red, but the button stays; the server decides.
        auto price = newText(column, number_format(cost), 8, 29,
                             {.size = 12, .color = game.MONEY < cost ? Color{255, 90, 90} : white});
        auto coin = setImage(column, "image/ui/general/icon_gold.png", 0, 29);
        scaleToWidth(coin, 14);
        // The price is centred on its x, so half its width and a gap of 3 lead to the coin's place
        // on its left.
        placeRight(coin, price->x - price->shownWidth() / 2 - 3);
    }
    if (isNew) {
        auto word =
            newText(column, "習得可能", 0, -51, {.size = 15, .color = white, .outline = Color{214, 40, 60}});
        repeatMotionB(word, 900, {.alpha = 0.5});
    }
    auto arrow = setImage(column, "image/ui/general/arrow.png", 0, 46, 0.3);
    arrow->rotation = 90;
    // The arrows start 0, 50 and 100 ms late, so they move one after another.
    after(50 * (skill - 1), arrow, [arrow] { repeatMotionB(arrow, 600, {.y = arrow->y + 3}); });
    auto button =
        makeGeneralButton(column, isNew ? "image/ui/button/button_b.png" : "image/ui/button/button_y.png", 0,
                          68, isNew ? "習得" : getWord("skill") + "強化", {.size = 12});
    button->xScale = button->yScale = 0.9;
    if (isNew) flashing(button->img);
    Push(button, [this, skill](PressEvent&) { raise(skill); });
}

void EquipSkills::explain(const Ref<Group>& layer, int skill, int level) {
    // A second tap changes nothing while the bubble is there. Once it has faded and been removed,
    // the layer is empty and the same skill can be explained again.
    if (explained_ == skill && !layer->children().empty()) return;
    explained_ = skill;
    layer->clear();
    std::string words = master_[field(skill, "name")].text("") + "\n" +
                        master_[field(skill, "dis")].text("") + "\n" + skillEffect(master_, skill, level);
    auto bubble = Group::make(layer);
    constexpr double width = 285;
    // The text comes first because its height decides the window's; the window would then cover
    // it, hence toFront().
    auto text = newText(bubble, words, 0, 0, {.size = 11, .color = white, .width = width - 33});
    double height = text->height() + 16;
    makeGeneralWindow(bubble, 0, 0, {.width = width, .height = height});
    text->toFront();
    // The lower edge stays at -84 for any length of text: a height of 60 puts the centre at -114.
    // This must be set before the tween below, which starts from it.
    bubble->y = -84 - height / 2;
    tweenFrom(bubble, {.time = 150, .ease = Ease::outExpo, .y = bubble->y + 10, .alpha = 0.2});
    // Begins to fade after 3150 ms and is gone at 4050. Removing it is what lets explain() show
    // the same skill again.
    tweenTo(bubble, {.time = 900, .delay = 3150, .alpha = 0, .onEnd = [bubble] { bubble->remove(); }});
}

// `keep` stores the new level under the id alone and holds nothing of the page, while the first
// callback shows the success.
void EquipSkills::raise(int skill) {
    page_.screen.ask("equipskill.php", command("skillup", {{"eqid", page_.piece.id}, {"sno", skill}}),
                     [this, skill](const Value& reply) { celebrate(skill, reply["skilllv"].whole()); },
                     {.keep =
                          [skill, id = page_.piece.id](const Value& reply) {
                              saveEquip(Value::object({{"id", id}, {field(skill, "lv"), reply["skilllv"]}}));
                          },
                      .onRefusal =
                          [this](const Value& reply) {
                              // Refusals with a message or for lack of money get words that fit
                              // them, the others a general one.
                              bool isKnown = reply.has("messe") || isShortOfMoney(reply);
                              std::string words =
                                  isKnown ? refusalText(reply, {{"money", getWord("money") + "が足りません"},
                                                                {"gem", getWord("gem") + "が足りません"}})
                                          : "レベルアップに失敗しました";
                              // The panel returns only after the piece has been loaded again, and
                              // the words come with it.
                              page_.correct([this, words] { open(false, words); });
                          },
                      .isDeed = true});
}

void EquipSkills::celebrate(int skill, int level) {
    page_.screen.gm.sound->play("sound/ui/equip_lvup.wav");
    // The page behind still shows the old level; this makes closePanel() build it anew.
    page_.isStale = true;
    setTopValue(true);
    // Level 1 can only have been reached by learning, so it has words of its own.
    open(false,
         master_[field(skill, "name")].text("") + (level == 1 ? "を習得しました" : "をレベルアップしました"));
}
