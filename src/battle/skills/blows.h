// Strikes and shots of data/skills: how strong they are, what they are made of, and what happens to those who
// are hurt by them.
#pragma once

#include "battle/skills/deeds.h"
#include "battle/skills/formula.h"

// The numbers of a motion's frames that a row answers: "1", "2 3", "5+", "1-19", "even".
class Numbers {
public:
    // Nothing when the next word is none of them.
    static std::optional<Numbers> read(Words& words);
    bool has(int number) const;

private:
    std::vector<std::pair<int, int>> spans_;
    int step_ = 1;
};

struct Blow {
    struct Hurt {
        Numbers numbers;
        Deeds deeds;
    };

    Formula power;
    BlowType (*kind)(const Cast&) = [](const Cast& cast) { return cast.kind(); };
    std::optional<int> element;  // in place of the fighter's own
    bool isSure = false;         // nobody dodges it
    std::vector<std::string> sounds;
    Deeds scenery;  // at everybody whom it is meant for
    std::vector<Hurt> hurts;
};

// False: there is nobody, and the rows below have nothing to follow.
using Effect = std::function<bool(const Cast&)>;

struct ReadBlow {
    Effect effect;
    std::shared_ptr<Blow> blow;  // "hurt" rows are added to it
};

ReadBlow readStrike(Words& words, Slot slot);
ReadBlow readShot(Words& words, Slot slot);
