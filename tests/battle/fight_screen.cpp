/*
 * Shows any fight that a posted value describes, as the view mode_fight. init turns the value into
 * a BattlePlan, builds the Battle from it and then the BattleShow that draws it. From then on each
 * call of play asks the pace how many steps are due, runs them in the battle and hands their
 * number to the show. final takes everything down in the opposite order.
 */
#include "tests/battle/fight_screen.h"

#include "battle/battle_records.h"
#include "battle/view/battle_pace.h"
#include "battle/view/battle_show.h"
#include "localserver/sheets.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/view.h"
#include "tools/folders.h"
#include "ui/menu.h"

namespace {

using namespace localserver;

class FightScreen final : public View {
public:
    void init(const Value& post) override {
        removeMenu();
        bgmPlayFunc(post["music"].text("M2"));
        gameGroup = Group::make(gm.camera);
        battle_ = std::make_unique<Battle>(planOf(post));
        speed_ = post["speed"].num(0);
        std::vector<std::string> grounds;
        for (const Value& name : post["ground"].items())
            grounds.push_back(name.text(""));
        if (grounds.empty()) grounds = {"t_Field"};
        show_ = std::make_unique<BattleShow>(
            gameGroup, *battle_,
            BattleShow::Options{.grounds = grounds, .withdraw = [this] { gm.setView("mode_home"); }});
    }
    void final() override {
        // The show goes first because it was given a reference to the battle, and the group last
        // because the show was built in it.
        show_.reset();
        battle_.reset();
        del(gameGroup);
    }
    void play() override {
        if (!battle_) return;
        // A speed of 0, also when none was posted, means the one chosen in the show. It is asked
        // again every time, so a change takes effect at once.
        pace_.speed = speed_ ? speed_ : show_->speed();
        battle_->setSpeed(pace_.speed);
        int steps = pace_.begin();
        for (int i = 0; i < steps; i++)
            battle_->step();
        show_->frame(steps);
    }

private:
    // asked is a number or an object: a bare 10001 has no "no", so the number itself is taken.
    // Without a result from toBattleParams there is no fighter, and planOf leaves him out.
    std::optional<Fighter> fighter(const Value& asked, int lv, const std::string& dataIndex) {
        Outfit outfit = {.no = asked["no"].whole(asked.whole()),
                         .lv = asked["lv"].whole(lv),
                         .weapon = asked["weapon"].whole(),
                         .armour = asked["armour"].whole(),
                         .helmet = asked["helmet"].whole()};
        Value sheet = sheetOf(content_, outfit);
        sheet.set("no", outfit.no);
        sheet.set("masterNo", outfit.no);
        sheet.set("dataIndex", dataIndex);
        // Whatever else was asked for replaces the value of the sheet, such as "hp_par" or "drop".
        // lv and no have already gone into the outfit.
        for (const auto& [key, value] : asked.members())
            if (key != "lv" && key != "no") sheet.set(key, value);
        int weapon = sheet["equipWeapon"].whole();
        Value master = content_.item(weapon);
        // A whole division: weapon 40003 gives type 4.
        master.set("type", weapon / 10000);
        auto fighter = toBattleParams(sheet, master);
        if (fighter) fighter->name = asked["name"].text("");
        return fighter;
    }

    BattlePlan planOf(const Value& post) {
        BattlePlan plan;
        // The seed is 1 unless another is posted, so asking again for the same fight starts from
        // the same seed.
        plan.seed = std::uint64_t(post["seed"].num(1));
        plan.stageRule = post["rules"].whole();
        plan.timeLimit = post["time"].whole(180);
        plan.isAuto = post["auto"].whole() != 0;
        int lv = post["lv"].whole(10);
        for (const Value& hero : post["heroes"].items())
            if (auto each = fighter(hero, lv, std::to_string(hero["no"].whole(hero.whole()))))
                plan.party.push_back(*each);
        // Posted waves win over those of the stage, and stage 21 serves when neither is given.
        Value waves = post.has("waves") ? post["waves"]
                                        : Value::list(wavesOf(content_, post["stage"].whole(21)).sequence());
        for (std::size_t wave = 0; wave < waves.size(); wave++) {
            plan.waves.emplace_back();
            Value::Items enemies = waves[wave].isList() ? waves[wave].items() : waves[wave].sequence();
            // Numbered by those already accepted, so one who is left out makes no gap: if the
            // first of wave 1 fails, the second becomes 1_1.
            for (const Value& enemy : enemies)
                if (auto each = fighter(
                        enemy, lv,
                        std::to_string(wave + 1) + "_" + std::to_string(plan.waves.back().size() + 1)))
                    plan.waves.back().push_back(*each);
        }
        return plan;
    }

    Content content_{contentFolder()};
    std::unique_ptr<Battle> battle_;
    std::unique_ptr<BattleShow> show_;
    BattlePace pace_;
    double speed_ = 0;  // in place of the player's
};

}  // namespace

void registerFightScreen() {
    registerView("mode_fight", [] { return std::make_unique<FightScreen>(); });
}
