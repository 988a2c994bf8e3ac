/*
 * Turns the lines of a page into a Score in a single pass. Until the first section starts, lines
 * set the piece as a whole and name the band; from then on they fill the section that is open,
 * while orders and new sections may still come. The reader therefore remembers the open section
 * and the bars that were written last. Whether the named sections exist is checked only at the
 * end, so an order may stand above the sections that it names.
 */
#include "art/sound/composing/score.h"

#include "art/sound/composing/sound.h"

#include <algorithm>
#include <cmath>

namespace composing {

namespace {

// "| a b | c d |" as bars. A line that starts with "|" goes on where the last one ended.
std::vector<std::string> barsIn(const Line& line, std::size_t firstWord) {
    // The text before the first "|" must be empty, and that piece is dropped. A "|" at the end of
    // the line may be left out, since an empty last piece is dropped too.
    std::vector<std::string> bars = split(line.from(firstWord), '|');
    if (bars.size() < 2 || !bars.front().empty()) line.fail("bars start with \"|\"");
    bars.erase(bars.begin());
    if (bars.back().empty()) bars.pop_back();
    return bars;
}

// Gives the nearest MIDI key, so a pitch in Hz will do as well as a name: 440 gives 69 and 220
// gives 57. The check must come before the logarithm, which has no value for zero.
int keyOf(const Line& line, std::size_t index) {
    double pitch = readPitch(line.word(index));
    if (pitch <= 0) line.fail("\"" + line.word(index) + "\" is no note");
    return int(std::lround(69 + 12 * std::log2(pitch / 440)));
}

class Reader {
public:
    // Works once for each Reader, because the score is moved out at the end. Every line must have
    // at least one word.
    Score read(const std::vector<Line>& page) {
        for (const Line& line : page) {
            // Bars that go on are looked for first, as they mean the same in the head and in a
            // section.
            if (line.words[0].starts_with("|")) {
                continueBars(line);
            } else if (!(section_ ? readInSection(line) : readHead(line))) {
                line.fail("unknown word \"" + line.words[0] + "\"");
            }
        }
        for (const auto* order : {&score_.intro, &score_.loop, &score_.once}) {
            for (const std::string& name : *order) {
                if (!score_.sections.contains(name)) page.back().fail("there is no section " + name);
            }
        }
        return std::move(score_);
    }

private:
    bool readHead(const Line& line) {
        const std::string& word = line.words[0];
        if (word == "tempo") {
            score_.tempo = line.number(1);
        } else if (word == "meter") {
            readMeter(line);
        } else if (word == "key") {
            // Sections that start later take this key, unless they are copied from another.
            key_ = Key(line);
        } else if (word == "swing") {
            score_.swing = line.number(1);
        } else if (word == "loudness") {
            score_.loudness = line.number(1);
        } else if (word == "room") {
            score_.room = line.number(1);
        } else if (word == "musician") {
            readMusician(line);
        } else {
            return readOrderOrSection(line);
        }
        return true;
    }

    bool readOrderOrSection(const Line& line) {
        const std::string& word = line.words[0];
        const std::vector<std::string> names(line.words.begin() + 1, line.words.end());
        if (word == "intro") {
            score_.intro = names;
        } else if (word == "loop") {
            score_.loop = names;
            // A later order replaces the earlier one, so loop and once are never both filled. The
            // intro stays.
            score_.once.clear();
        } else if (word == "once") {
            score_.once = names;
            score_.loop.clear();
        } else if (word == "section") {
            startSection(line);
        } else {
            return false;
        }
        return true;
    }

    void readMeter(const Line& line) {
        auto parts = split(line.word(1), '/');
        if (parts.size() != 2) line.fail("a meter is written as 4/4");
        int count = std::stoi(parts[0]), unit = std::stoi(parts[1]);
        // The bar is counted in eighths: 4/4 gives 8 with a beat of 2, 3/4 gives 6 with a beat of
        // 2, and 6/8 gives 6 with a beat of 3.
        score_.bar = count * 8 / unit;
        score_.beat = unit == 8 && count % 3 == 0 ? 3 : 2;
    }

    void readMusician(const Line& line) {
        Musician musician{line.word(1), line.word(2), line.number(3)};
        // The three fixed words are followed by pairs of a word and its value, in any order.
        for (std::size_t i = 4; i < line.words.size(); i += 2) {
            const std::string& word = line.words[i];
            if (word == "pan") {
                musician.pan = line.number(i + 1);
            } else if (word == "far") {
                musician.far = line.number(i + 1);
            } else if (word == "low") {
                musician.low = keyOf(line, i + 1);
            } else {
                line.fail("unknown word \"" + word + "\"");
            }
        }
        score_.band.push_back(musician);
    }

    void startSection(const Line& line) {
        const std::string& name = line.word(1);
        Section section;
        section.key = key_;
        if (line.words.size() > 3 && line.words[2] == "like") {
            auto model = score_.sections.find(line.words[3]);
            if (model == score_.sections.end()) line.fail("no section " + line.words[3] + " stands above");
            // The copy brings the model's key, chords and parts, and later lines change only the
            // copy. As it is made before the section is stored, "section A like A" can change a
            // section that already exists.
            section = model->second;
        }
        section.name = name;
        // A std::map keeps its entries in place, so this pointer holds while other sections are
        // added.
        section_ = &(score_.sections[name] = section);
    }

    bool readInSection(const Line& line) {
        const std::string& word = line.words[0];
        if (word == "chords") {
            section_->chordLine = line;
            put(section_->chords, line, 1);
        } else if (word == "power") {
            section_->power = line.number(1);
            // "power 0.5 0.8" gives a growth of 0.3, and "power 0.5" gives none. The power must be
            // set first, because it stands in for a missing second number.
            section_->grow = line.number(2, section_->power) - section_->power;
        } else if (word == "slower") {
            section_->slower = line.number(1);
        } else if (word == "key") {
            section_->key = Key(line);
        } else if (isMusician(word)) {
            // A musician's name is tried before the order words, so it would hide an order word of
            // the same name.
            readDeed(line);
        } else {
            return readOrderOrSection(line);
        }
        return true;
    }

    bool isMusician(const std::string& name) const {
        return std::any_of(score_.band.begin(), score_.band.end(), [&](auto& m) { return m.name == name; });
    }

    void readDeed(const Line& line) {
        const std::string& verb = line.word(1);
        if (verb == "rests") {
            // This silences a player whose part came along from the model.
            section_->parts.erase(line.words[0]);
            return;
        }
        // A part that is already there is changed and not replaced, so its bars are still at hand
        // for "from".
        Part& part = section_->parts[line.words[0]];
        part.verb = verb;
        part.line = line;
        if (verb == "sings" || verb == "picks" || verb == "beats") {
            put(part.bars, line, 2);
        } else if (verb != "holds" && verb != "doubles" && verb != "shadows") {
            line.fail("nobody can \"" + verb + "\"");
        }
    }

    // Sets the bars of a line, or from the bar that "from 5" names.
    void put(std::vector<std::string>& bars, const Line& line, std::size_t word) {
        std::size_t first = 0;
        if (line.word(word) == "from") {
            // "from 5" keeps four bars and writes from the fifth on. "from 0" wraps round to the
            // largest number and fails at the check below.
            first = std::size_t(line.number(word + 1)) - 1;
            word += 2;
        }
        if (first > bars.size()) line.fail("there is no bar before these");
        // Everything from that bar on is dropped, not only as many bars as the line brings.
        // Without "from" nothing is kept.
        bars.resize(first);
        open_ = &bars;
        addBars(line, word);
    }

    void continueBars(const Line& line) {
        if (!open_) line.fail("bars of nobody");
        addBars(line, 0);
    }

    void addBars(const Line& line, std::size_t word) {
        for (std::string& bar : barsIn(line, word))
            open_->push_back(std::move(bar));
    }

    Score score_;
    Key key_;
    Section* section_ = nullptr;
    // The bars that a line beginning with "|" adds to; put() sets it for chords and parts alike.
    std::vector<std::string>* open_ = nullptr;
};

}  // namespace

Score readScore(const std::vector<Line>& page) { return Reader().read(page); }

Score readScore(const std::filesystem::path& file) { return readScore(scorePage(file)); }

std::vector<Line> scorePage(const std::filesystem::path& file) {
    std::vector<Line> page = readPage(file);
    if (page.empty() || page.front().words[0] != "like") return page;
    // The other piece is looked for in the same folder and read as it stands, so it can't begin
    // with "like" itself: the Reader would not know the word. Its lines come first, and a section
    // or an order given again below replaces it.
    std::vector<Line> whole = readPage(file.parent_path() / (page.front().word(1) + ".score"));
    whole.insert(whole.end(), page.begin() + 1, page.end());
    return whole;
}

}  // namespace composing
