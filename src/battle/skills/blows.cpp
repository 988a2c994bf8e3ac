/*
 * Reads the rows for strikes and shots and returns closures that carry them out for each cast. A
 * strike lands at once on the targets it finds; a shot is launched and lands from its onHit, but
 * both go through land. The Blow is shared between the closure and the ReadBlow returned with it,
 * so that "hurt" rows added after reading still take effect. Mistakes in a row are reported while
 * it is read, not in the fight.
 */
#include "battle/skills/blows.h"

#include "battle/skills/shot_looks.h"
#include "battle/skills/stagecraft.h"
#include "battle/skills/whom.h"

namespace {

// The position is the element's number, from 0 for "no" to 6 for "dark", so the order must stay.
constexpr std::string_view elements[] = {"no", "fire", "water", "wind", "earth", "light", "dark"};

// What a shot has beyond its blow. readShot sets the look before anything is launched, as shoot
// dereferences it unasked; the formulas start as zero so that they can be called without a test.
struct Flight {
    const ShotLook* look = nullptr;
    double speed = 0, hits = 1;
    Formula lower = [](const Cast&) { return 0.0; };     // than it starts usually
    Formula aimLower = [](const Cast&) { return 0.0; };  // than the middle of the target
};

// "no element" is a value of its own, 0, and therefore replaces the fighter's element; only a row
// that names none falls back on it.
int elementOf(const Blow& blow, const Cast& cast) { return blow.element.value_or(cast.actor.sheet.atb); }

void land(const std::shared_ptr<Blow>& blow, const Cast& cast, std::vector<Actor*> targets) {
    if (blow->isSure) makeHitsSure(cast);
    // Must come before the strike, which takes the list of targets away with std::move.
    if (blow->scenery)
        for (Actor* target : targets)
            blow->scenery(cast, *target);
    // Stays empty when there are no "hurt" rows, so strike gets no callback then.
    std::function<void(Actor&)> onHit;
    if (!blow->hurts.empty())
        onHit = [blow, cast](Actor& who) {
            // The number is that of the frame which began the blow, even for a shot that arrives
            // much later.
            for (const Blow::Hurt& hurt : blow->hurts)
                if (hurt.numbers.has(cast.number)) hurt.deeds(cast, who);
        };
    strike(cast, std::move(targets), blow->power(cast), blow->kind(cast), elementOf(*blow, cast),
           std::move(onHit));
    for (const std::string& sound : blow->sounds)
        cast.scene.se(sound);
}

bool readElement(Words& words, Blow& blow) {
    for (int i = 0; i < int(std::size(elements)); i++)
        if (words.accept(elements[i])) {
            // The first entry is written as two words, "no element"; the others stand alone.
            if (!i) words.expect("element");
            blow.element = i;
            return true;
        }
    return false;
}

// The kind is a plain function pointer, so these lambdas can't capture anything; they look it up
// on the fighter's sheet at each cast. Index 0 is his special.
bool readKind(Words& words, Blow& blow) {
    if (words.accept("physical")) {
        blow.kind = [](const Cast&) { return 'p'; };
    } else if (words.accept("as")) {
        if (words.accept("attack")) {
            blow.kind = [](const Cast& cast) { return cast.actor.sheet.attackType; };
        } else {
            words.expect("special");
            blow.kind = [](const Cast& cast) { return cast.actor.sheet.skills[0].type; };
        }
    } else {
        return false;
    }
    return true;
}

// False means that no word was taken, so readBlow can still report the word as unknown.
bool readFlight(Words& words, Slot slot, Flight& flight) {
    if (words.accept("speed")) {
        flight.speed = words.takeNumber();
    } else if (words.accept("hits")) {
        flight.hits = words.takeNumber();
    } else if (words.accept("from")) {
        flight.lower = readFormula(words, slot);
    } else if (words.accept("aim")) {
        flight.aimLower = readFormula(words, slot);
    } else {
        return false;
    }
    return true;
}

// ", POWER, water, sound slash": all after the target.
std::shared_ptr<Blow> readBlow(Words& words, Slot slot, Flight* flight) {
    // The power comes first and is required, the rest may follow in any order. A strike passes no
    // flight, so "speed" or "aim" in its row is an error.
    auto blow = std::make_shared<Blow>();
    words.expect(",");
    blow->power = readFormula(words, slot);
    while (words.accept(",")) {
        if (words.accept("sound")) {
            blow->sounds.push_back(readSound(words));
        } else if (words.accept("show")) {
            blow->scenery = readScenery(words);
        } else if (words.accept("sure")) {
            blow->isSure = true;
        } else if (!readElement(words, *blow) && !readKind(words, *blow) &&
                   !(flight && readFlight(words, slot, *flight))) {
            words.fail("no blow is \"" + std::string(words.peek()) + "\"");
        }
    }
    return blow;
}

// Towards the target, or straight on without one. `onlyHim`: it passes through everybody else.
void shoot(const Flight& flight, const std::shared_ptr<Blow>& blow, const Cast& cast, Actor* target,
           bool onlyHim) {
    Shot shot{.hp = flight.hits, .speed = flight.speed, .onHit = [blow, cast](Actor& who) {
                  // A copy that knows who was struck. Power and "theirDef" are thus worked out on
                  // arrival and for the one who is really hit, not for the one aimed at.
                  Cast arrival = cast;
                  arrival.struck = &who;
                  land(blow, arrival, {&who});
              }};
    // Greater y is lower on the stage, so "aim 20" goes 20 below the target's middle. Without a
    // target the shot keeps its default goal.
    if (target) {
        shot.x = target->x;
        shot.y = SkillScene::targetY(*target) + flight.aimLower(cast);
    }
    if (onlyHim) {
        shot.hits = Shot::Hits::one;
        shot.pointa = target;
    }
    launch(cast, *flight.look, flight.lower(cast), elementOf(*blow, cast), std::move(shot));
}

}  // namespace

std::optional<Numbers> Numbers::read(Words& words) {
    Numbers numbers;
    if (words.accept("each")) {
        // numberOnDeath serves as the open end and is itself included, so "each" and "5+" also
        // answer the call at death.
        numbers.spans_ = {{1, numberOnDeath}};
    } else if (words.accept("even")) {
        numbers.spans_ = {{2, numberOnDeath}};
        numbers.step_ = 2;
    }
    while (words.atNumber()) {
        int first = int(words.takeNumber());
        // "5+" gives 5 to numberOnDeath, "1-19" gives 1 to 19, and "2 3" two spans of one number
        // each.
        int end = words.accept("+") ? numberOnDeath : words.accept("-") ? int(words.takeNumber()) : first;
        numbers.spans_.emplace_back(first, end);
    }
    return numbers.spans_.empty() ? std::nullopt : std::optional(numbers);
}

bool Numbers::has(int number) const {
    return std::ranges::any_of(spans_, [&](auto& span) {
        // Steps count from the start of the span: with "even", 6 - 2 = 4 fits and 5 - 2 = 3
        // doesn't. A single number is its own start and fits whatever the step.
        return number >= span.first && number <= span.second && (number - span.first) % step_ == 0;
    });
}

ReadBlow readStrike(Words& words, Slot slot) {
    Targets targets = readTargets(words);
    if (!targets) words.fail("who is \"" + std::string(words.peek()) + "\"?");
    auto blow = readBlow(words, slot, nullptr);
    return {[=](const Cast& cast) {
                auto found = targets(cast);
                // Nobody found: nothing lands, and the false tells the caller so.
                if (found.empty()) return false;
                land(blow, cast, std::move(found));
                return true;
            },
            blow};
}

ReadBlow readShot(Words& words, Slot slot) {
    Flight flight;
    std::string name = words.take("a shot");
    flight.look = findShotLook(name);
    if (!flight.look) words.fail("nobody shoots \"" + name + "\"");
    if (words.accept("ahead")) {
        auto blow = readBlow(words, slot, &flight);
        return {[=](const Cast& cast) {
                    // Needs nobody to aim at, so it counts as done even on an empty field.
                    shoot(flight, blow, cast, nullptr, false);
                    return true;
                },
                blow};
    }
    words.expect("at");
    bool oneEach = words.accept("each");
    // "each" sends one shot to every opponent, and each passes through the others. With any other
    // choice the shots can hit whoever is in the way.
    Targets targets = oneEach ? allOpponents : readTargets(words);
    if (!targets) words.fail("who is \"" + std::string(words.peek()) + "\"?");
    auto blow = readBlow(words, slot, &flight);
    return {[=](const Cast& cast) {
                auto found = targets(cast);
                for (Actor* target : found)
                    shoot(flight, blow, cast, target, oneEach);
                return !found.empty();
            },
            blow};
}
