#include "battle/skills/skill_choice.h"

#include "battle/skills/skill_programs.h"
#include "battle/skills/skill_reader.h"
#include "chara/motion_names.h"
#include "engine/files.h"
#include "engine/log.h"

namespace {

using Book = std::map<std::string, SkillScript, std::less<>>;

// The first script of a name stays and the second is only reported. Pages are entered before
// programs, so a row wins over a program. The name is copied first because the script is moved
// away in the same call.
void enter(Book& book, SkillScript script) {
    std::string name = script.name;
    if (!book.emplace(name, std::move(script)).second) report("two skill scripts are named " + name);
}

Book openBook() {
    Book book;
    for (const char* page : {"weapons.skill", "heroes.skill", "monsters.skill", "bosses.skill"}) {
        auto text = readFile(folders().application / "data/skills" / page);
        // A missing page is read as empty text, so the others still count.
        if (!text) report("data/skills/" + std::string(page) + " is missing");
        for (SkillScript& script : readSkills(text.value_or(""), page, report))
            enter(book, std::move(script));
    }
    for (const auto& programs : {commonPrograms(), uniquePrograms(), barehandedPrograms()})
        for (const SkillProgram& program : programs)
            enter(book, {std::string(program.name),
                         [run = program.run, slot = program.slot](SkillScene& scene, Actor& actor,
                                                                  Actor* target, int number) {
                             run({scene, actor, target, number, slot});
                         }});
    return book;
}

// One for each folder of an application; tests have several. Fighters keep pointers into it.
const Book& book() {
    // A map doesn't move its entries when it grows, so pointers into one book hold when another
    // folder gets its own.
    static std::map<std::filesystem::path, Book> books;
    auto [found, isNew] = books.try_emplace(folders().application);
    if (isNew) found->second = openBook();
    return found->second;
}

const SkillScript* findIn(const Book& book, std::string_view module) {
    auto found = book.find(module);
    return found == book.end() ? nullptr : &found->second;
}

// The dot at the end matters: "common.bow.1" would otherwise match "common.bow.17.func_askill".
// The first name not before the beginning is the only one that needs a look, as names that share
// it stand together. Folders further down count too.
bool hasFolder(const Book& book, std::string_view folder) {
    std::string beginning = std::string(folder) + ".";
    auto next = book.lower_bound(beginning);
    return next != book.end() && next->first.starts_with(beginning);
}

const SkillScript& nothing() {
    static const SkillScript script{"nothing", [](SkillScene&, Actor&, Actor*, int) {}};
    return script;
}

// Hits every opponent in range with the fighter's own attack value, type and attribute. It heeds
// neither target nor number, so it strikes at whichever numbered frame calls it.
const SkillScript& plainStrike() {
    static const SkillScript script{
        "plain strike", [](SkillScene& scene, Actor& actor, Actor*, int) {
            auto targets = scene.getInRangeTarget(actor, Whom::opponents, Shape::range);
            if (targets.empty()) return;
            scene.attackFunc(actor, std::move(targets), scene.getCharaParams(actor, Stat::atk),
                             actor.sheet.attackType, actor.sheet.atb);
        }};
    return script;
}

// "common.bow.17.func_askill" -> "common.bow.func_askill", "10001.bow.func_attack" ->
// "common.bow.func_attack"; none for bodies that fight without weapons.
std::string ofWeaponType(std::string_view module) {
    // `script` keeps its dot. "common.bow.17.func_askill" splits into "common.bow.17" and
    // ".func_askill"; behind the first dot stands "bow.17", cut to "bow". A folder without a dot
    // has no weapon type.
    std::string_view folder = module.substr(0, module.rfind('.')), script = module.substr(folder.size());
    std::size_t first = folder.find('.');
    if (first == folder.npos) return {};
    std::string_view type = folder.substr(first + 1);
    return "common." + std::string(type.substr(0, type.find('.'))) + std::string(script);
}

}  // namespace

const SkillScript& findSkill(std::string_view module) {
    const Book& all = book();
    if (auto* own = findIn(all, module)) return *own;
    // Skill sets and bodies need not have every script, and with the same weapon all heroes strike alike.
    const SkillScript* ofType = findIn(all, ofWeaponType(module));
    std::string_view folder = module.substr(0, module.rfind('.'));
    // A gap is meant if the folder has some other script, or if an attack comes from the weapon
    // type. Then nothing is reported, and without a script of the type nothing happens; an unknown
    // folder gets the plain strike.
    bool isPlanned = hasFolder(all, folder) || (ofType && module.ends_with("func_attack"));
    if (!isPlanned) report("data/skills has no script of " + std::string(folder));
    if (ofType) return *ofType;
    return isPlanned ? nothing() : plainStrike();
}

std::vector<const SkillScript*> allSkills() {
    std::vector<const SkillScript*> skills;
    for (const auto& [name, script] : book())
        skills.push_back(&script);
    return skills;
}

// Three names must match exactly, while the special only has to occur somewhere in the motion's
// name.
const SkillScript* FighterSkills::of(std::string_view motion) const {
    if (motion == MotionName::attack) return attack;
    if (motion == MotionName::second) return second;
    if (motion == MotionName::third) return third;
    return motion.find(MotionName::special) != motion.npos ? special : nullptr;
}

FighterSkills skillsOf(const Fighter& fighter) {
    const FigureKind& kind = fighter.figure.kind;
    if (kind.weaponType.empty()) {
        return {&findSkill(kind.id + ".func_attack"), &findSkill(kind.id + ".func_askill"),
                &findSkill(kind.id + ".func_skill2"), &findSkill(kind.id + ".func_skill3")};
    }
    std::string set = "common." + kind.weaponType + ".";
    // Type "bow" with skill 17 gives "common.bow.17.", with 0 just "common.bow.".
    if (fighter.weaponSkillID > 0) set += std::to_string(fighter.weaponSkillID) + ".";
    std::string unique = kind.id + "." + std::to_string(kind.weapon) + ".func_askill";
    // Asked of the book directly, because findSkill would answer with something else and the usual
    // set would never get its turn.
    bool isUnique = kind.hasUniqueWeapon && findIn(book(), unique);
    return {&findSkill(kind.id + "." + kind.weaponType + ".func_attack"),
            &findSkill(isUnique ? unique : set + "func_askill"), &findSkill(set + "func_skill2"),
            &findSkill(set + "func_skill3")};
}
