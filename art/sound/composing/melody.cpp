/*
 * Reads one bar from left to right and turns each sign into notes with a start and a length. A
 * position in the text and a clock in eighths move along together; dots, triplets, staccato and
 * grace notes leave a mark in the reader's fields that the next note uses up. At the end the clock
 * has to agree with the length of the bar.
 */
#include "art/sound/composing/melody.h"

#include <cmath>
#include <map>

namespace composing {

namespace {

constexpr double graceLength = 0.3;  // eighths

class BarReader {
public:
    BarReader(const std::string& bar, const Key& key, const Line& line)
        : text_(bar), key_(key), line_(line) {}

    std::vector<MelodyNote> read(int eighths) {
        while (!atEnd())
            readSign();
        // Thirds from triplets don't add up exactly, hence the tolerance.
        if (std::abs(now_ - eighths) > 0.01)
            fail("lasts " + std::to_string(now_) + " eighths instead of " + std::to_string(eighths));
        // The notes are moved out, so a reader serves for one bar only.
        return std::move(notes_);
    }

private:
    void readSign() {
        const char sign = text_[at_];
        if (sign == ' ') {
            at_++;
        } else if (sign == '.') {
            staccato_ = true;
            at_++;
        } else if (sign == '(') {
            if (peek(1) != '3') fail("only triplets are known");
            tripletsLeft_ = 3;
            at_ += 2;
        } else if (sign == '>' || sign == '<') {
            readDot(sign);
        } else if (sign == '{') {
            readGrace();
        } else {
            readNote();
        }
    }

    void readNote() {
        // A rest leaves this empty: it adds no note, but takes its time and its share of a triplet
        // like any other sign.
        std::vector<int> keys;
        if (text_[at_] == '[') {
            for (++at_; !atEnd() && text_[at_] != ']';)
                keys.push_back(readKey());
            at_++;
        } else if (text_[at_] == 'z') {
            at_++;
        } else {
            keys.push_back(readKey());
        }
        double length = readLength() * nextFactor_;
        // The factor set by "<" or ">" holds for one sign only.
        nextFactor_ = 1;
        if (tripletsLeft_ > 0) {
            length *= 2.0 / 3;
            --tripletsLeft_;
        }
        bool tied = peek(0) == '-';
        if (tied) ++at_;
        firstOfLast_ = notes_.size();
        for (int key : keys)
            notes_.push_back({now_ + grace_, length - grace_, key, tied, staccato_, false});
        now_ += length;
        lastLength_ = length;
        staccato_ = false;
        grace_ = 0;
    }

    // "a>b": the first takes half of the second's length; "<" the other way round.
    void readDot(char sign) {
        // In "e>f" the e has already been added with length 1: it grows to 1.5, the clock moves on
        // by 0.5, and f gets the factor 0.5. Together they still last 2.
        at_++;
        double factor = sign == '>' ? 1.5 : 0.5;
        // After a rest there is nothing to stretch here, and only the clock moves.
        for (std::size_t i = firstOfLast_; i < notes_.size(); i++)
            notes_[i].length *= factor;
        now_ += lastLength_ * (factor - 1);
        nextFactor_ = 2 - factor;
    }

    // Short notes before the beat's own, which gives them its time.
    void readGrace() {
        // "{c}d2" puts c at 0 and d at 0.3 with a length of 1.7. The clock stands still, so the
        // bar doesn't get longer.
        for (++at_; !atEnd() && text_[at_] != '}';) {
            notes_.push_back({now_ + grace_, graceLength, readKey(), false, false, true});
            grace_ += graceLength;
        }
        at_++;
    }

    int readKey() {
        int alteration = 0;
        bool altered = false;
        for (; peek(0) == '^' || peek(0) == '_' || peek(0) == '='; at_++) {
            // "=" changes nothing in the sum, but it still counts as an accidental and so
            // overrides the key.
            altered = true;
            alteration += peek(0) == '^' ? 1 : peek(0) == '_' ? -1 : 0;
        }
        const char sign = peek(0);
        const char letter = char(std::tolower(sign));
        if (letter < 'a' || letter > 'g') fail(std::string("\"") + sign + "\" is no note");
        at_++;
        // The place of a letter in this text is its distance from c in semitones: e is at 4, f at
        // 5.
        static const std::string steps = "c d ef g a b";
        int key = 60 + int(steps.find(letter)) + (sign == letter ? 12 : 0);
        for (; peek(0) == '\'' || peek(0) == ','; at_++)
            key += peek(0) == ',' ? -12 : 12;
        // The unaltered note with its octave is the key of the map. After "^f" a later "f" is
        // sharp too, but "F" still follows the key signature.
        if (altered) {
            altered_[key] = alteration;
        } else if (const auto earlier = altered_.find(key); earlier != altered_.end()) {
            alteration = earlier->second;
        } else {
            alteration = key_.alteration(letter);
        }
        return key + alteration;
    }

    // Each slash divides by the number after it, or by 2 without one: "3/2" is 1.5, "/" is 0.5 and
    // "//" is 0.25.
    double readLength() {
        double length = readNumber(1);
        for (; peek(0) == '/';) {
            at_++;
            length /= readNumber(2);
        }
        return length;
    }

    double readNumber(double otherwise) {
        if (!std::isdigit(peek(0))) return otherwise;
        double number = 0;
        for (; std::isdigit(peek(0)); at_++)
            number = 10 * number + (peek(0) - '0');
        return number;
    }

    bool atEnd() const { return at_ >= text_.size(); }
    // Past the end it gives a blank, so the loops that look ahead stop there by themselves.
    char peek(std::size_t ahead) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : ' '; }
    [[noreturn]] void fail(const std::string& why) const { line_.fail("the bar \"" + text_ + "\": " + why); }

    const std::string& text_;
    const Key& key_;
    const Line& line_;
    std::size_t at_ = 0;
    std::vector<MelodyNote> notes_;
    std::map<int, int> altered_;  // an accidental holds until the bar ends
    double now_ = 0, lastLength_ = 0, nextFactor_ = 1, grace_ = 0;
    std::size_t firstOfLast_ = 0;
    int tripletsLeft_ = 0;
    bool staccato_ = false;
};

}  // namespace

std::vector<MelodyNote> readMelody(const std::string& bar, const Key& key, int eighths, const Line& line) {
    // A new reader for each bar keeps accidentals and open triplets from reaching into the next
    // one.
    return BarReader(bar, key, line).read(eighths);
}

}  // namespace composing
