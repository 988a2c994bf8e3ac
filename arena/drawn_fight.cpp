/*
 * Makes a whole battle plan out of a seed: rules, a party of one to five heroes and one to three
 * waves of up to six enemies. Each fighter starts as an outfit, is turned into a sheet, gets some
 * random oddities and becomes a Fighter through fighterOf(). One generator serves all choices in
 * turn, so a draw added or moved shifts the later ones, and old seeds then stand for other fights.
 */
#include "arena/drawn_fight.h"

#include "battle/battle_records.h"
#include "localserver/own.h"
#include "localserver/sheets.h"

using localserver::Content;

namespace {

constexpr int firstMonster = 20000, firstBoss = 20500;
constexpr int stageRules[] = {0,  1,  2,   3,   4,   5,   6,   7,   8,   9,   10,  11,  12,  13,
                              14, 15, 16,  17,  18,  19,  20,  21,  22,  23,  50,  95,  96,  97,
                              98, 99, 100, 200, 201, 202, 203, 204, 205, 206, 207, 208, 209, 210};

class Draw {
public:
    Draw(const Content& content, std::uint64_t seed) : content_(content), random_(seed) {}

    BattlePlan fight() {
        BattlePlan plan;
        plan.seed = std::uint64_t(random_.between(1, 1 << 30));
        plan.mode = oneOf({"campaign", "campaign", "campaign", "crusade", "ordeal", "arena", "cave", "demo"});
        plan.enemySpecialStaging = plan.mode == "arena" || plan.mode == "cave";
        // Rule 0 is in the list as well, so a little over half of all fights have it: 50 percent
        // plus half of 1 in 42.
        plan.stageRule = chance(50) ? 0 : stageRules[random_.between(0, std::size(stageRules) - 1)];
        plan.timeLimit = random_.between(30, 90);
        plan.isAuto = chance(50);
        plan.canContinue = chance(20);
        // Drawn before any fighter, since hero() and enemy() read it.
        level_ = random_.between(1, 80);
        // Names count up from the size before the fighter is added: heroes are 1, 2 and so on, and
        // the second enemy of the first wave is 1_2.
        for (int i = random_.between(1, 5); i > 0; i--)
            add(plan.party, hero(), std::to_string(plan.party.size() + 1));
        for (int waves = random_.between(1, 3); waves > 0; waves--) {
            std::string wave = std::to_string(plan.waves.size() + 1) + "_";
            auto& enemies = plan.waves.emplace_back();
            for (int i = random_.between(1, 6); i > 0; i--)
                add(enemies, enemy(), wave + std::to_string(enemies.size() + 1));
        }
        return plan;
    }

private:
    bool chance(int percent) { return random_.between(1, 100) <= percent; }
    std::string oneOf(std::initializer_list<const char*> words) {
        return words.begin()[random_.between(0, int(words.size()) - 1)];
    }
    const Value& oneOf(const std::vector<Value>& rows) {
        return rows[std::size_t(random_.between(0, int(rows.size()) - 1))];
    }
    const Value& row(const char* table, const std::function<bool(const Value&)>& fits) {
        // Draws again until a row fits, which gives each fitting row the same chance. The table
        // must hold at least one, for nothing else ends the loop.
        const Value* found = nullptr;
        while (!found || !fits(*found))
            found = &oneOf(content_.table(table).rows);
        return *found;
    }

    localserver::Outfit hero() {
        const Value& master = row("masters/heroMasters", [&](const Value& each) {
            return !content_.table("heroes")[each["no"].whole()].isAbsent();
        });
        const Value& weapon = row("masters/itemMasters", [&](const Value& item) {
            int no = item["no"].whole();
            return localserver::slotOf(no) == 1 && canWear(content_, master["no"].whole(), no);
        });
        return {.no = master["no"].whole(),
                .lv = level_,
                .weapon = weapon["no"].whole(),
                .promotions = random_.between(0, 5)};
    }

    localserver::Outfit enemy() {
        if (chance(15)) return hero();
        // Heroes have been taken out by now, so bosses make up 0.85 times 0.15, about 13 in 100
        // enemies.
        bool isBoss = chance(15);
        const Value& monster =
            row("monsters", [&](const Value& each) { return (each["no"].whole() >= firstBoss) == isBoss; });
        // Monsters may be up to ten levels off the party but not below 1: level 4 with a draw of
        // -10 gives 1, not -6.
        return {.no = monster["no"].whole(),
                .lv = std::max(1, level_ + random_.between(-10, 10)),
                .color = random_.between(1, 5),
                .rank = random_.between(1, 5)};
    }

    // All changes must be in the sheet before fighterOf() is called, because that looks up the
    // weapon by the sheet's equipWeapon.
    void add(std::vector<Fighter>& side, const localserver::Outfit& outfit, const std::string& dataIndex) {
        Value sheet = sheetOf(content_, outfit);
        sheet.set("dataIndex", dataIndex);
        if (outfit.no >= firstMonster) sheet.set("size", oneOf({"", "", "s", "b", "h"}));
        if (chance(5)) sheet.set("equipWeapon", 0);  // heroes know something with bare hands, too
        if (chance(10)) sheet.set("openSkill", oneOf({"2", "3"}));
        if (chance(20)) sheet.set("deadSkill", oneOf({"1", "2", "3"}));
        if (chance(10)) sheet.set("resist", oneOf({"p", "m", "a", "noFlinch", "evaEnergy", "defAlone"}));
        if (chance(10)) sheet.set("hp_par", random_.between(0, 100));
        if (chance(10)) sheet.set("en_par", random_.between(0, 100));
        if (chance(50)) sheet.set("loopCycle", Value::list({0, 0, 2, 0, 0, 3}));
        if (outfit.no < firstMonster && chance(5)) sheet.set("equipWeapon", 0);
        side.push_back(fighterOf(content_, sheet));
    }

    const Content& content_;
    Random random_;
    int level_ = 1;
};

}  // namespace

BattlePlan drawFight(const Content& content, std::uint64_t seed) { return Draw(content, seed).fight(); }

Fighter fighterOf(const Content& content, const Value& sheet) {
    int no = sheet["equipWeapon"].whole();
    Value weapon = content.item(no);
    // The type is the item number without its last four digits: 30012 gives 3, and bare hands,
    // number 0, give 0.
    weapon.set("type", no / 10000);
    return toBattleParams(sheet, weapon).value();
}
