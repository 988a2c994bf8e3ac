/*
 * Turns the words of a row into a function that finds the fighters. The words are read once; the
 * search itself runs anew with each cast, so it sees the fight as it is then.
 */
#include "battle/skills/whom.h"

#include "battle/skills/stagecraft.h"

namespace {

Targets shape(Whom whom, Shape shape) {
    return [=](const Cast& cast) { return cast.scene.getInRangeTarget(cast.actor, whom, shape); };
}

// Turns a null pointer into an empty list, so no null gets among the targets.
std::vector<Actor*> orNobody(Actor* actor) { return actor ? std::vector{actor} : std::vector<Actor*>(); }

std::vector<Actor*> wideRange(const Cast& cast) {
    // The wider reach stays with the actor until it is taken back, so both calls must enclose the
    // search.
    cast.scene.specialRange(cast.actor, true);
    auto found = cast.scene.getInRangeTarget(cast.actor, Whom::opponents, Shape::range);
    cast.scene.specialRange(cast.actor, false);
    return found;
}

Targets readAround(Words& words) {
    Targets around = shape(Whom::opponents, Shape::around);
    if (!words.accept("or")) return around;
    words.expect("range");
    // The range is searched only when nobody is around him.
    return [=, range = shape(Whom::opponents, Shape::range)](const Cast& cast) {
        auto found = around(cast);
        return found.empty() ? range(cast) : found;
    };
}

}  // namespace

// Words are used up only when they match, so after an empty result the caller can try them as
// something else. That result must be tested before it is called.
Targets readTargets(Words& words) {
    if (words.accept("range")) return shape(Whom::opponents, Shape::range);
    if (words.accept("all")) return allOpponents;
    if (words.accept("line")) return shape(Whom::opponents, Shape::straightLine);
    if (words.accept("around")) return readAround(words);
    if (words.accept("wide")) {
        words.expect("range");
        return wideRange;
    }
    if (words.accept("target")) return [](const Cast& cast) { return orNobody(targetOrNearest(cast)); };
    if (words.accept("given")) {  // also when he has fallen
        words.expect("target");
        return [](const Cast& cast) { return orNobody(cast.target); };
    }
    if (words.accept("rearmost")) return [](const Cast& cast) { return orNobody(rearmostOpponent(cast)); };
    if (words.accept("one")) return [](const Cast& cast) { return orNobody(anyOpponent(cast)); };

    if (words.accept("self")) return [](const Cast& cast) { return std::vector{&cast.actor}; };
    // "allies" alone means all of them; a following word other than "around" stays unread.
    if (words.accept("allies"))
        return shape(Whom::allies, words.accept("around") ? Shape::around : Shape::all);
    if (words.accept("first")) {
        words.expect("line");
        return firstFilledLine;
    }
    return {};
}
