/*
 * Reads skill text in two passes: readEntries sorts lines into names and the rows below them, then
 * a ScriptReader turns the rows of an entry into functions, once for all its names. The reader
 * must get the rows in order, because a row may take its numbers from one above and "hurt" adds to
 * the last blow. At each numbered frame the finished script goes through its rows, and an effect
 * that returns false stops the rest of its group. Faults are thrown as runtime errors and end only
 * the entry they are in.
 */
#include "battle/skills/skill_reader.h"

#include "battle/skills/blows.h"
#include "battle/skills/stagecraft.h"
#include "battle/skills/whom.h"

namespace {

struct Row {
    Numbers numbers;
    bool beginsGroup;  // has numbers of its own
    Effect effect;
};

// For what finds nobody but the fighter himself.
Effect always(Deeds deed) {
    // Returns true whatever the deed does, so such a row never stops those after it.
    return [deed = std::move(deed)](const Cast& cast) {
        deed(cast, cast.actor);
        return true;
    };
}

Effect readTreatment(Words& words, Slot slot) {
    Targets targets = readTargets(words);
    if (!targets) words.fail("what is \"" + std::string(words.peek()) + "\"?");
    return [targets, deeds = readDeeds(words, slot)](const Cast& cast) {
        // Everybody is found before the first deed, so what a deed changes doesn't alter who gets
        // the rest. If nobody is found, the later rows of the group are skipped.
        auto found = targets(cast);
        for (Actor* who : found)
            deeds(cast, *who);
        return !found.empty();
    };
}

class ScriptReader {
public:
    explicit ScriptReader(Slot slot) : slot_(slot) {}

    void readRow(Words& words) {
        // Comes before the numbers, so such a row needs none and leaves the reader as it was.
        if (words.accept("nothing")) return;
        std::optional<Numbers> numbers = Numbers::read(words);
        // A row without numbers takes those last read and belongs to the same group.
        if (numbers) numbers_ = numbers;
        if (!numbers_) words.fail("the first row has no numbers");
        if (words.accept("hurt")) {
            if (!blow_) words.fail("nobody was hit");
            // No row of its own: it goes into the blow that an earlier strike or shot made. Its
            // numbers, if it has some, hold for later rows too.
            blow_->hurts.push_back({*numbers_, readDeeds(words, slot_)});
        } else {
            rows_.push_back({*numbers_, numbers.has_value(), readEffect(words)});
        }
        if (!words.atEnd()) words.fail("what is \"" + std::string(words.peek()) + "\"?");
    }

    // Rows are copied, so one reader can finish several names. Each name gives its own slot to the
    // Cast, and namesOf has already made sure that there is one.
    SkillScript finish(const std::string& name) const {
        return {name, [rows = rows_, slot = *slotOf(name)](SkillScene& scene, Actor& actor, Actor* target,
                                                           int number) {
                    Cast cast{scene, actor, target, number, slot};
                    bool goesOn = true;
                    for (const Row& row : rows) {
                        // Say two rows share number 1 and a third has number 2. If the first finds
                        // nobody at 1, the second is skipped. The third opens a new group, but its
                        // effect waits for number 2.
                        if (row.beginsGroup) goesOn = true;
                        if (goesOn && row.numbers.has(number)) goesOn = row.effect(cast);
                    }
                }};
    }

private:
    // `accept` takes the word only if it fits, so the tests can follow one another. What is no
    // keyword must name targets, and a new keyword has to be tested before that.
    Effect readEffect(Words& words) {
        if (words.accept("strike")) return follow(readStrike(words, slot_));
        if (words.accept("shoot")) return follow(readShot(words, slot_));
        if (words.accept("show")) return always(readScenery(words));
        if (words.accept("sound"))
            return always([sound = readSound(words)](const Cast& cast, Actor&) { cast.scene.se(sound); });
        if (words.accept("voice"))
            return always([key = words.take("a voice")](const Cast& cast, Actor& actor) {
                cast.scene.voice(actor, key);
            });
        if (words.accept("end")) {
            words.expect("special");
            return always([](const Cast& cast, Actor&) { endPresentation(cast); });
        }
        return readTreatment(words, slot_);
    }

    // Each strike or shot replaces the blow, so "hurt" belongs to the nearest one above it.
    Effect follow(ReadBlow read) {
        blow_ = std::move(read.blow);
        return std::move(read.effect);
    }

    Slot slot_;
    std::optional<Numbers> numbers_;
    std::vector<Row> rows_;
    std::shared_ptr<Blow> blow_;  // the last one
};

struct Entry {
    std::vector<Words> heads;  // the lines with its names
    std::vector<Words> rows;
};

// Names stand at the beginning of a line, rows behind blanks.
std::vector<Entry> readEntries(std::string_view text, const std::string& file) {
    std::vector<Entry> entries;
    // Empty lines are counted too, so that faults name the right line.
    for (int number = 1; !text.empty(); ++number) {
        std::string_view line = text.substr(0, text.find('\n'));
        // The last line may have no line break; then size + 1 would be more than is left.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        Words words(line, file + ":" + std::to_string(number));
        if (words.atEnd()) continue;
        if (line[0] != ' ') {
            // Name lines directly below one another share the rows that follow; the first name
            // after a row opens a new entry. Rows before any name are passed over.
            if (entries.empty() || !entries.back().rows.empty()) entries.emplace_back();
            entries.back().heads.push_back(std::move(words));
        } else if (!entries.empty()) {
            entries.back().rows.push_back(std::move(words));
        }
    }
    return entries;
}

// Each of them a name that some motion calls.
std::vector<std::string> namesOf(Entry& entry) {
    std::vector<std::string> names;
    for (Words& head : entry.heads) {
        while (!head.atEnd()) {
            names.push_back(head.take({}));
            if (!slotOf(names.back()))
                head.fail("no motion calls \"" + names.back() +
                          "\": func_attack, func_askill (of the motion a.skill), func_skill2 (skill1) "
                          "and func_skill3 (skill2)");
        }
    }
    return names;
}

}  // namespace

std::vector<SkillScript> readSkills(std::string_view text, const std::string& file,
                                    const std::function<void(const std::string&)>& onFault) {
    std::vector<SkillScript> scripts;
    for (Entry& entry : readEntries(text, file)) {
        try {
            std::vector<std::string> names = namesOf(entry);
            // The deeds are read for the slot of the first name. There is one, since only lines
            // with words become heads.
            ScriptReader reader(*slotOf(names[0]));
            for (Words& row : entry.rows)
                reader.readRow(row);
            for (const std::string& name : names)
                scripts.push_back(reader.finish(name));
        } catch (const std::runtime_error& fault) {
            onFault(fault.what());
        }
    }
    return scripts;
}
