/*
 * Reads the tables of motions for heroes and beasts and compiles one at a time into a Table that
 * can be written as JSON. The constructor reads skeletons and contract, then keeps each table as
 * text, because a table's bodies are checked against the skeletons at once. compile turns the text
 * into motions, adds placeholders and holds the result against the contract. Shared lines stay
 * apart from a table's own throughout, since some tables leave out motions that come from shared
 * lines.
 */
#include "art/motion/tables.h"

#include "art/catalogue.h"
#include "art/motion/record.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace art {

namespace {

// The place in this list is the item's number divided by 10000: 20401 gives 2, "blade".
constexpr const char* weaponTypes[] = {"",    "sword", "blade",   "spear",  "bow",
                                       "rod", "whip",  "knuckle", "dagger", "axe"};
const std::set<std::string_view> skillMotions = {"a.skill", "skill1", "skill2"};

// "10003/blade": who, and with what.
std::pair<std::string_view, std::string_view> whoAndWhat(std::string_view name) {
    // A name without a slash has no "what". Both halves are views into the name, which must
    // outlive them.
    std::size_t slash = name.find('/');
    if (slash == std::string_view::npos) return {name, {}};
    return {name.substr(0, slash), name.substr(slash + 1)};
}

std::string listOf(const std::vector<double>& numbers) {
    std::string list;
    for (double number : numbers)
        list += (list.empty() ? "" : ", ") + std::to_string(int(number));
    return list.empty() ? "none" : list;
}

}  // namespace

std::string weaponTypeOf(std::string_view word) {
    // A word is cut at its slash. A number beyond the list, from 100000 on, gives an empty type.
    if (!isNumber(word)) return std::string(word.substr(0, word.find('/')));
    std::size_t type = std::stoul(std::string(word)) / 10000;
    return type < std::size(weaponTypes) ? weaponTypes[type] : "";
}

// Looks through the real motions and leaves placeholders out, which check depends on. The pointer
// holds until the list changes.
const Motion* Table::find(std::string_view motion) const {
    auto found = std::ranges::find(motions, motion, &Motion::name);
    return found == motions.end() ? nullptr : &*found;
}

std::string Table::record() const {
    Json record = Json::object();
    for (const Motion& motion : motions)
        record[motion.name] = recordOf(motion, *skeleton);
    // Placeholders may belong to another body, so they are written with the skeleton that stands
    // in.
    for (const Motion& motion : placeholders)
        record[motion.name] = recordOf(motion, *standsIn);
    return record.dump() + "\n";
}

MotionTables::MotionTables(const fs::path& folder)
    : folder_(folder), skeletons_(readSkeletons(folder / "skeletons")) {
    readContract(folder / "contract.txt");
    for (const char* part : {"heroes", "beasts"}) {
        // Either folder may be absent.
        if (!fs::exists(folder / part)) continue;
        for (const auto& entry : fs::directory_iterator(folder / part))
            readTables(entry.path());
    }
}

void MotionTables::readContract(const fs::path& file) {
    for (const Line& line : readPage(file, "//")) {
        std::vector<std::pair<std::string, std::vector<double>>> motions;
        for (std::size_t i = 1; i < line.words.size(); i++) {
            const auto [motion, numbers] = setting(line.words[i]);
            // A motion named without numbers gets an empty list, which check reads as "no blows".
            motions.emplace_back(motion, numbers.empty() ? std::vector<double>{} : line.toNumbers(numbers));
        }
        // One line can speak for several tables. If a table is named again, the later line
        // replaces the earlier.
        for (const Choice& table : expandName(line.words[0]))
            contract_[table.name] = motions;
    }
}

std::vector<Line> MotionTables::sharedLines(const Line& line, const std::string& name) const {
    fs::path file = folder_ / "shared" / (name + ".txt");
    if (!fs::exists(file)) line.fail("there is no shared/" + name + ".txt");
    std::vector<Line> all;
    for (const Line& shared : readPage(file, "//")) {
        if (shared.words[0] == "use") {
            // The lines of a used page take the place of the "use" line, so their order is as if
            // they had been written there.
            std::ranges::copy(sharedLines(shared, shared.word(1)), std::back_inserter(all));
        } else {
            all.push_back(shared);
        }
    }
    return all;
}

// What stands before a file's first table belongs to all of them.
void MotionTables::readTables(const fs::path& file) {
    std::vector<Line> lines = readPage(file, "//");
    auto opensTable = [](const Line& line) { return line.words[0] == "table"; };
    auto first = std::ranges::find_if(lines, opensTable);
    for (auto head = first; head != lines.end();) {
        auto next = std::find_if(head + 1, lines.end(), opensTable);
        // A heading may stand for several tables. Each gets its own copy of the text, with the
        // options read anew.
        for (const Choice& table : expandName(head->word(1))) {
            const auto [who, what] = whoAndWhat(table.name);
            // The body is the one before the slash unless "as=" names another.
            Text text{.line = *head,
                      .file = file.stem().string(),
                      .figure = std::string(who),
                      .shared = {},
                      .own = {}};
            for (std::size_t i = 2; i < head->words.size(); i++) {
                const auto [word, figure] = setting(head->words[i]);
                if (word == "as") {
                    text.figure = figure;
                } else if (word == "with") {
                    text.secondWeapon = figure;
                } else if (word == "into") {
                    text.otherBody = figure;
                } else if (word == "own") {
                    text.isOwnOnly = true;
                } else {
                    head->fail("a table has no \"" + head->words[i] + "\"");
                }
            }
            // The page of the weapon's type comes first among the shared lines, then what stands
            // before the file's first table, then what the table itself uses.
            if (!what.empty()) text.shared = sharedLines(*head, weaponTypeOf(what));
            // A "use" inside a table adds to the shared lines, not to the table's own. A motion
            // from there is thus left out where a table takes just its own. The function holds
            // references to text, so it must be done before text is moved away.
            auto addTo = [&](std::vector<Line>& list) {
                return [&](const Line& line) {
                    if (line.words[0] == "use") {
                        std::ranges::copy(sharedLines(line, line.word(1)), std::back_inserter(text.shared));
                    } else {
                        list.push_back(line);
                    }
                };
            };
            std::for_each(lines.begin(), first, addTo(text.shared));
            std::for_each(head + 1, next, addTo(text.own));
            // Tested while the heading is at hand; compile later looks these bodies up without a
            // test. An empty otherBody means there is none.
            for (const std::string& body : {text.figure, text.otherBody}) {
                if (!body.empty() && !skeletons_.contains(body))
                    head->fail("there is no skeleton of " + body);
            }
            if (!texts_.emplace(table.name, std::move(text)).second)
                head->fail(table.name + " exists already");
        }
        head = next;
    }
}

std::vector<std::string> MotionTables::names() const {
    std::vector<std::string> names;
    for (const auto& [name, text] : texts_)
        names.push_back(name);
    return names;
}

std::vector<std::string> MotionTables::missing() const {
    std::vector<std::string> missing;
    for (const auto& [name, motions] : contract_) {
        // A line of the contract may name a file instead of a table, and check accepts that too.
        // It is met as soon as the file holds a table.
        bool isSpecies =
            std::ranges::any_of(texts_, [&](const auto& text) { return text.second.file == name; });
        if (!has(name) && !isSpecies) missing.push_back(name);
    }
    return missing;
}

// The name must be one of names(), as it is looked up without a test.
Table MotionTables::compile(std::string_view name, const HasPicture& hasPicture) const {
    const Text& text = texts_.find(name)->second;
    const auto [who, what] = whoAndWhat(name);
    const Skeleton& skeleton = skeletons_.find(text.figure)->second;
    const Rig rig(skeleton);

    PoseBook book;
    book.read(text.shared, true);
    book.read(text.own);
    // Without a weapon in the table's name, the figure carries what its rig says.
    std::vector<std::string> weapons = what.empty() ? rig.holds() : shownWeapons(weaponTypeOf(what));
    if (!text.secondWeapon.empty()) weapons.push_back(text.secondWeapon);
    // A second weapon shows in everything, so nothing can come from the tables without it.
    bool isOwnOnly = text.isOwnOnly || (isNumber(what) && text.secondWeapon.empty());

    Table table{.name = std::string(name), .skeleton = &skeleton, .motions = {}};
    for (const MotionText& motion : book.motions()) {
        // "common/blade" keeps nothing but skills and "10003/blade" drops them. Tables for an item
        // or without a weapon keep both kinds.
        bool isSkill = skillMotions.contains(motion.name);
        // A file of a weapon type holds everything that is done with it; its skills are alike for all heroes.
        if (who == "common" ? !isSkill : !what.empty() && !isNumber(what) && isSkill) continue;
        if (isOwnOnly && motion.isShared) continue;
        // The namespace is needed: a plain compile would find this method and not the free
        // function.
        table.motions.push_back(art::compile(motion, book, rig, skeleton, weapons));
    }
    // Also sets standsIn, which record needs whenever there are placeholders.
    addPlaceholders(table, text);
    check(table, text, hasPicture);
    return table;
}

void MotionTables::addPlaceholders(Table& table, const Text& text) const {
    const auto [who, what] = whoAndWhat(table.name);
    auto add = [&](const char* name, const std::vector<std::string>& weapons, bool loops = false) {
        // A real motion of that name wins, so record does not write a name twice.
        if (table.find(name)) return;
        Motion motion = placeholder(name, *table.standsIn, weapons);
        motion.loops = loops;
        table.placeholders.push_back(std::move(motion));
    };
    std::vector<std::string> all = {"L_Weapon", "L_WeaponB", "R_Weapon", "R_WeaponB"};
    // Must be set before add is called, which builds its placeholders on this skeleton.
    table.standsIn = table.skeleton;
    if (who == "common") {
        add("idle", all);
    } else if (!text.otherBody.empty()) {
        table.standsIn = &skeletons_.find(text.otherBody)->second;
        add("attack", all);
        add("walk", all);
    } else if (isNumber(what)) {
        add("idle", {"L_Weapon"}, true);
        add("victory", {"L_Weapon"});
    }
}

void MotionTables::check(const Table& table, const Text& text, const HasPicture& hasPicture) const {
    // The table's own line in the contract goes before that of its file.
    auto contract = contract_.find(table.name);
    if (contract == contract_.end()) contract = contract_.find(text.file);
    if (contract == contract_.end()) text.line.fail("contract.txt does not name " + table.name);
    for (const auto& [name, numbers] : contract->second) {
        // Placeholders are not searched, so they cannot fulfil the contract.
        const Motion* motion = table.find(name);
        if (!motion) text.line.fail(table.name + " lacks the motion " + name);
        // All blows are strung together in the motion's order and must match exactly. Blows of 30,
        // then of 30 and 40, make 30, 30, 40, and the contract has to list the same three in that
        // order.
        std::vector<double> blows;
        for (const auto& [frame, blow] : motion->blows)
            blows.insert(blows.end(), blow.begin(), blow.end());
        if (blows != numbers)
            motion->line.fail(table.name + ": the script of " + name + " answers " + listOf(numbers) +
                              ", the motion does " + listOf(blows));
    }
    for (const Motion& motion : table.motions) {
        bool mayLoop = motion.name == "idle" || motion.name == "walk" || motion.name == "chat";
        if (motion.loops && !mayLoop) motion.line.fail(motion.name + " would never end");
        for (const Key& key : motion.keys) {
            for (const Look& look : key.looks) {
                // Weapons and picture 0 are passed over, and without hasPicture nothing is looked
                // up.
                if (!hasPicture || look.part.find("_Weapon") != std::string::npos || look.picture == 0)
                    continue;
                // Picture 3 of the part Head is sought as Head3.png in the folder of the table's
                // own skeleton.
                std::string picture = "image/document/" + table.skeleton->folder + "/" + look.part +
                                      std::to_string(look.picture) + ".png";
                if (!hasPicture(picture)) motion.line.fail("no list in art/pictures names " + picture);
            }
        }
    }
}

}  // namespace art
