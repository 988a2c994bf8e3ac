/*
 * Turns the sections of a score, in a given order, into timed tones for each musician, with the
 * chords and bar times they rest on. arrange makes one SectionWriter for each section, and all of
 * them append to the same Arrangement, each starting at the length reached so far. A writer puts
 * down the chords first, because several kinds of part look them up, then lets each musician
 * perform and finishes those tones with swing and small irregularities. secondsAt and chordAt read
 * the result, and the writers themselves use chordAt while they work.
 */
#include "art/sound/composing/arrange.h"

#include "art/sound/composing/chance.h"
#include "art/sound/composing/melody.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace composing {

namespace {

constexpr double rollTime = 0.016;  // seconds between the notes of a rolled chord

std::vector<std::string> wordsIn(const std::string& bar) {
    std::istringstream stream(bar);
    std::vector<std::string> words;
    for (std::string word; stream >> word;)
        words.push_back(word);
    return words;
}

// Writes one section behind what is arranged already.
class SectionWriter {
public:
    // start_ is taken from the length so far, so the section before must be written before this
    // writer is made. Of the next section only the first chord is needed, for a bass that leads
    // into it.
    SectionWriter(const Score& score, const Section& section, const Section& next, Arrangement& out)
        : score_(score),
          section_(section),
          next_(readChord(wordsIn(next.chords.front()).front(), next.chordLine)),
          out_(out),
          start_(out.length) {
        length_ = double(section.chords.size()) * score.bar;
    }

    void write() {
        writeBars();
        for (const auto& [musician, part] : section_.parts) {
            // Marks where this section's tones begin in the musician's list. Whatever changes
            // tones afterwards starts here, or earlier sections would be swung and weighted a
            // second time.
            firstNew_ = out_.tones[musician].size();
            perform(musician, part);
            finish(musician);
        }
        out_.length += length_;
    }

private:
    void writeBars() {
        for (std::size_t bar = 0; bar < section_.chords.size(); bar++) {
            double at = start_ + double(bar) * score_.bar;
            auto names = wordsIn(section_.chords[bar]);
            for (std::size_t i = 0; i < names.size(); i++) {
                // A "." takes up its share of the bar but adds no chord, so the one before sounds
                // on. With four words in a bar of 8, the third stands at 4.
                if (names[i] == ".") continue;
                out_.chords.emplace_back(at + double(i) * score_.bar / double(names.size()),
                                         readChord(names[i], section_.chordLine));
            }
            // The slowing is measured at the middle of each bar. With slower 0.2 and four bars,
            // the last has share 0.875, so its 2 seconds become 2 / 0.825 = 2.42.
            double share = (double(bar) + 0.5) / double(section_.chords.size());
            double beats = double(score_.bar) / score_.beat;
            double seconds = beats * 60 / score_.tempo / (1 - section_.slower * share);
            out_.barStarts.push_back(at);
            // Adds to the last entry, so the list needs its first 0 from arrange and stays one
            // longer than barStarts.
            out_.barSeconds.push_back(out_.barSeconds.back() + seconds);
        }
    }

    void perform(const std::string& musician, const Part& part) {
        if (part.verb == "sings") sing(musician, part, 0);
        if (part.verb == "picks") pick(musician, part);
        if (part.verb == "beats") beat(musician, part);
        if (part.verb == "holds") hold(musician, part);
        if (part.verb == "doubles") sing(musician, partOf(part), int(part.line.number(3)));
        if (part.verb == "shadows") shadow(musician, partOf(part));
    }

    // Only a part that sings can be followed, so a follower never follows another follower.
    const Part& partOf(const Part& follower) const {
        auto leader = section_.parts.find(follower.line.word(2));
        if (leader == section_.parts.end() || leader->second.verb != "sings")
            follower.line.fail(follower.line.word(2) + " sings nothing in " + section_.name);
        return leader->second;
    }

    // Calls play(text, start) for every bar of the section; the part's bars go round.
    template <typename Play>
    void eachBar(const Part& part, Play play) {
        // The part must fill the section a whole number of times: 2 bars go four times into 8, but
        // 3 bars are refused.
        if (section_.chords.size() % part.bars.size() != 0)
            part.line.fail(std::to_string(part.bars.size()) + " bars don't fit into the " +
                           std::to_string(section_.chords.size()) + " of section " + section_.name);
        for (std::size_t bar = 0; bar < section_.chords.size(); bar++)
            play(part.bars[bar % part.bars.size()], start_ + double(bar) * score_.bar);
    }

    void sing(const std::string& musician, const Part& part, int moved) {
        auto& tones = out_.tones[musician];
        // Kept outside the bars, so a tie can cross a bar line, but not the end of the section.
        std::vector<int> tied;
        eachBar(part, [&](const std::string& bar, double at) {
            for (const MelodyNote& note : readMelody(bar, section_.key, score_.bar, part.line)) {
                int key = note.key + moved;
                // A tied key is taken off the list in any case. If no note of that key ends just
                // here, as after a staccato one that was cut short, the note is struck anew.
                const bool goesOn =
                    std::erase(tied, key) > 0 && extend(tones, at + note.at, key, note.length);
                if (!goesOn) {
                    add(tones, at + note.at, note.length * (note.staccato ? 0.45 : 1), key,
                        note.grace ? 0.8 : 1);
                }
                if (note.tied) tied.push_back(key);
            }
        });
        leanIntoHighNotes(tones);
    }

    // Each semitone above the section's average adds 1.5 percent of strength, each below takes as
    // much, up to 15 percent: 4 semitones above give 1.06. Without new tones neither loop runs, so
    // nothing is divided by zero.
    void leanIntoHighNotes(std::vector<Tone>& tones) const {
        double middle = 0;
        for (std::size_t i = firstNew_; i < tones.size(); i++)
            middle += tones[i].key / double(tones.size() - firstNew_);
        for (std::size_t i = firstNew_; i < tones.size(); i++)
            tones[i].strength *= std::clamp(1 + 0.015 * (tones[i].key - middle), 0.85, 1.15);
    }

    // Lets the section's note that ends there sound on.
    bool extend(std::vector<Tone>& tones, double at, int key, double length) const {
        // Looks back less than four bars and not into earlier sections. In bars of 8, a note held
        // since 0 is therefore struck again at 32. This has to happen before finish, whose swing
        // moves the starts, so that ends and starts would no longer meet.
        for (std::size_t i = tones.size(); i-- > firstNew_ && tones[i].at > at - 4 * score_.bar;) {
            if (tones[i].key != key || std::abs(tones[i].at + tones[i].length - at) > 0.01) continue;
            tones[i].length += length;
            return true;
        }
        return false;
    }

    // A second voice below the tune: a tone of the chord on heavy beats, else a third.
    void shadow(const std::string& musician, const Part& leader) {
        sing(musician, leader, 0);
        auto& tones = out_.tones[musician];
        for (std::size_t i = firstNew_; i < tones.size(); i++) {
            const Chord& chord = out_.chordAt(tones[i].at);
            int third = section_.key.move(tones[i].key, -2);
            // What decides is the length and the chord, not the place in the bar: a short note
            // foreign to the chord keeps its plain third. Otherwise the key sinks to the next tone
            // of the chord: in C major over a C chord, C 72 has the third A 69 and ends at G 67.
            bool passing = tones[i].length < score_.beat && !chord.has(tones[i].key);
            int key = third;
            while (!passing && !chord.has(key))
                --key;
            tones[i].key = key;
        }
    }

    void pick(const std::string& musician, const Part& part) {
        auto& tones = out_.tones[musician];
        int low = lowOf(musician);
        eachBar(part, [&](const std::string& bar, double at) {
            auto words = wordsIn(bar);
            double step = score_.bar / double(words.size());
            // Counts the tones struck last, so that "-" lengthens the whole chord and not just one
            // tone. It starts at 0 in each bar and after a rest, where "-" has nothing to hold.
            std::size_t struck = 0;
            for (std::size_t i = 0; i < words.size(); i++) {
                double now = at + double(i) * step;
                if (words[i] == "-") {
                    for (std::size_t last = 0; last < struck; last++)
                        tones[tones.size() - 1 - last].length += step;
                    continue;
                }
                struck = 0;
                if (words[i] == ".") continue;
                for (int key : keysOf(words[i], now, low, part.line)) {
                    add(tones, now, step, key, 1);
                    // The third tone of a chord comes 0.032 seconds late. finish adds to this
                    // delay and doesn't replace it.
                    tones.back().delay = rollTime * double(struck++);
                }
            }
        });
    }

    // "1" to "9" are degrees of the chord, "a" to "h" its tones from the lowest note up, "^" leads on.
    std::vector<int> keysOf(const std::string& word, double at, int low, const Line& line) const {
        const Chord& chord = out_.chordAt(at);
        std::vector<int> keys;
        auto tones = chord.between(low, low + 48);
        for (char sign : word) {
            if (sign >= '1' && sign <= '9') {
                keys.push_back(chord.degree(sign - '0', low, section_.key));
            } else if (sign >= 'a' && sign <= 'h') {
                keys.push_back(tones[std::size_t(sign - 'a')]);
            } else if (sign == '^') {
                keys.push_back(leadingTone(at, low));
            } else {
                line.fail("\"" + word + "\" is no tone of a chord");
            }
        }
        return keys;
    }

    // One step of the scale from the next chord's bass, on the side of the last one. Where the chord has
    // another sharp or flat than the scale, the chord is right, and nothing rubs against it.
    int leadingTone(double at, int low) const {
        const Chord& now = out_.chordAt(at);
        double barEnd = start_ + (std::floor((at - start_) / score_.bar) + 1) * score_.bar;
        // In the last bar the chord comes from next_, because the next section's chords are not
        // written yet.
        const Chord& next = barEnd < start_ + length_ ? out_.chordAt(barEnd) : next_;
        int from = low + pitchClass(now.bass - low), to = low + pitchClass(next.bass - low);
        // The bass stays where it is, so there is nothing to lead to, and the fifth of the chord
        // is played instead.
        if (from == to) return now.degree(5, low, section_.key);
        int step = section_.key.move(to, to > from ? -1 : 1);
        for (int key : {step, step + 1, step - 1}) {
            if (key != to && now.has(key)) return key;
        }
        // Here a chord tone beside the step can only be the target itself. From D minor to F in C
        // major, the step E would rub against the F of the chord, so the bass stays on D. From C
        // to E it takes the D.
        return now.has(step + 1) || now.has(step - 1) ? from : step;
    }

    void beat(const std::string& musician, const Part& part) {
        auto& tones = out_.tones[musician];
        int key = lowOf(musician);
        eachBar(part, [&](std::string bar, double at) {
            // Spaces only help the reader; each remaining sign is an equal step, so 16 signs in a
            // bar of 8 last half an eighth each.
            std::erase(bar, ' ');
            double step = score_.bar / double(bar.size());
            for (std::size_t i = 0; i < bar.size(); i++) {
                double now = at + double(i) * step;
                if (bar[i] == 'X') add(tones, now, step, key, 1.3);
                if (bar[i] == 'x') add(tones, now, step, key, 1);
                if (bar[i] == 'o') add(tones, now, step, key, 0.7);
                if (bar[i] == ',') add(tones, now, step, key, 0.42);
                // A roll is four strokes within one step, growing from 0.45 to 0.75.
                for (int stroke = 0; bar[i] == 'r' && stroke < 4; stroke++)
                    add(tones, now + stroke * step / 4, step / 4, key, 0.45 + 0.1 * stroke);
            }
        });
    }

    // Long chords whose voices move as little as they can; what stays is not struck again.
    void hold(const std::string& musician, const Part& part) {
        auto& tones = out_.tones[musician];
        int voices = int(part.line.number(2, 4));
        std::vector<int> last;
        for (std::size_t i = 0; i < out_.chords.size(); i++) {
            const auto& [at, chord] = out_.chords[i];
            // The list also holds the chords of earlier sections, which are passed over.
            if (at < start_) continue;
            double end = i + 1 < out_.chords.size() ? out_.chords[i + 1].first : start_ + length_;
            // The last voicing goes in so that the new one can stay close to it; it's empty at the
            // section's first chord. Keys found in both are lengthened below.
            last = voiceChord(chord, voices, lowOf(musician), last);
            for (int key : last) {
                if (!extend(tones, at, key, end - at)) add(tones, at, end - at, key, 1);
            }
        }
    }

    // The musician must belong to the band, since the result of the search is used as it is.
    int lowOf(const std::string& musician) const {
        return std::find_if(score_.band.begin(), score_.band.end(),
                            [&](auto& m) { return m.name == musician; })
            ->low;
    }

    void add(std::vector<Tone>& tones, double at, double length, int key, double accent) const {
        double inBar = std::fmod(at - start_, score_.bar);
        bool onBeat = std::fmod(inBar, score_.beat) < 0.01;
        double weight = inBar < 0.01 ? 1 : onBeat ? 0.93 : 0.85;
        // Power grows evenly through the section: with power 0.6 and grow 0.2 it is 0.7 halfway.
        // On a beat that isn't the first of its bar, this becomes 0.7 * 0.93 = 0.651.
        double power = section_.power + section_.grow * (at - start_) / length_;
        tones.push_back({at, length, key, std::min(1.2, power * weight * accent), 0, 0});
    }

    // Swing, and human hands. They are the same in every take: an intro and a loop that end with the same
    // bars end with the same sound.
    void finish(const std::string& musician) {
        auto& tones = out_.tones[musician];
        for (std::size_t i = firstNew_; i < tones.size(); i++) {
            Tone& tone = tones[i];
            // Counted from the start of the section in 48ths of an eighth, so a section that comes
            // again gets the same seeds wherever it stands.
            auto place = unsigned(std::lround((tone.at - start_) * 48));
            tone.seed = (seedOf(section_.name + musician) ^ place) * 16777619u ^ unsigned(tone.key);
            // Delay and strength use different bits of the seed, so they vary apart: up to 9
            // milliseconds, and from 0.94 to 1.06.
            tone.delay += 0.009 * double(tone.seed >> 8 & 255) / 255;
            tone.strength *= 0.94 + 0.12 * double(tone.seed >> 16 & 255) / 255;
            // Notes on odd eighths come later by the swing. This comes last, as the place above is
            // that of the unswung note.
            if (std::abs(std::fmod(tone.at, 2) - 1) < 0.01) tone.at += score_.swing;
        }
    }

    const Score& score_;
    const Section& section_;
    const Chord next_;  // with which the section behind this one begins
    Arrangement& out_;
    double start_, length_ = 0;
    std::size_t firstNew_ = 0;
};

}  // namespace

// Goes evenly through the bar that holds the time: with bars at 0 and 8 that last 2 seconds each,
// eighth 12 is halfway through the second and gives 3. The last bar ends at length, so all
// sections must be written before.
double Arrangement::secondsAt(double eighth) const {
    auto next = std::upper_bound(barStarts.begin(), barStarts.end(), eighth);
    auto bar = std::size_t(std::max<std::ptrdiff_t>(0, next - barStarts.begin() - 1));
    double end = bar + 1 < barStarts.size() ? barStarts[bar + 1] : length;
    double share = (eighth - barStarts[bar]) / (end - barStarts[bar]);
    return barSeconds[bar] + share * (barSeconds[bar + 1] - barSeconds[bar]);
}

// Needs at least one chord; a time before the first gets the first. The reference points into the
// list and holds only until chords are added.
const Chord& Arrangement::chordAt(double eighth) const {
    const auto next =
        std::find_if(chords.begin(), chords.end(), [&](auto& c) { return c.first > eighth + 0.01; });
    return next == chords.begin() ? next->second : std::prev(next)->second;
}

Arrangement arrange(const Score& score, const std::vector<std::string>& order) {
    Arrangement arrangement;
    // The piece starts at second 0; writeBars adds each bar to the entry before.
    arrangement.barSeconds.push_back(0);
    // An intro goes on into the loop, a loop into its own start.
    const std::string& after =
        order == score.intro && !score.loop.empty() ? score.loop.front() : order.front();
    for (std::size_t i = 0; i < order.size(); i++) {
        const std::string& next = i + 1 < order.size() ? order[i + 1] : after;
        SectionWriter(score, score.sections.at(order[i]), score.sections.at(next), arrangement).write();
    }
    return arrangement;
}

}  // namespace composing
