// What a player sees and touches around a fight.
#include "battle/view/elbow_room.h"
#include "battle/view/leaning_stage.h"
#include "battle/view/number_show.h"
#include "battle/view/status_looks.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

struct Watched : testing::Test {
    // One who needs no help against one or two who are no match for him.
    void begin(const std::string& more) {
        // more follows a comma inside the object, so it must hold at least one member and no
        // braces around them.
        player.play("mode_fight", {},
                    Value::parse(R"({"heroes": [{"no": 10001, "lv": 60, "weapon": 20401}], )" + more + "}"));
    }
    // The counter is known only by its place, a text at height 20 between 130 and 166. If it
    // moves, this returns an empty string and the comparisons with it fail.
    std::string chests() const {
        for (const Seen& seen : player.seen())
            if (!seen.isPicture && seen.y == 20 && seen.x > 130 && seen.x < 166) return seen.text;
        return {};
    }

    Harness player;
};

}  // namespace

TEST_F(Watched, TheStageTellsItsRuleOnce) {
    const std::string rule = "風属性の攻撃弱化";
    begin(R"("rules": 7, "waves": [[{"no": 20001, "lv": 1}], [{"no": 20001, "lv": 1}]])");
    EXPECT_TRUE(player.untilText(rule, 200));
    EXPECT_TRUE(player.until([&] { return !player.sees(rule); }, 300));
    // The AUTO button: with it on, the fight reaches the second wave without another tap.
    player.tapAt(240, 55);
    ASSERT_TRUE(player.untilText("WAVE 2/2"));
    // Here the wait has to run out, as the rule must not come back with the new wave.
    EXPECT_FALSE(player.untilText(rule, 300));
}

TEST_F(Watched, ThePauseButtonAlsoEndsThePause) {
    begin(R"("waves": [[{"no": 20028, "lv": 60}]])");
    player.frames(100);
    player.tapAt(30, 55);
    ASSERT_TRUE(player.untilText("button_start", 30));
    player.frames(30);
    // The same place as before, since the button that pauses is also the one that goes on.
    player.tapAt(30, 55);
    EXPECT_TRUE(player.until([&] { return !player.sees("button_start"); }, 30));
}

TEST_F(Watched, EveryChestReachesTheCounter) {
    // Five chests in the first wave and two in the second, so the counter has to say 5 and then 7.
    begin(R"("waves": [[{"no": 20001, "lv": 1, "drop": [26010001, 26010001, 26010001, 26010001, 26010001]}],
                       [{"no": 20001, "lv": 1, "drop": [26010002, 26010002]}]])");
    player.tapAt(240, 55);
    ASSERT_TRUE(player.untilText("WAVE 2/2"));
    // Read as soon as the second wave is announced, with no time given to chests that are still
    // moving.
    EXPECT_EQ(chests(), "5") << "also those who were still on their way";
    EXPECT_TRUE(player.until([&] { return chests() == "7"; })) << "nobody has to pick up the last ones";
}

TEST_F(Watched, WhoeverSeesABossFallStaysInThePicture) {
    // The name makes one hero recognisable among the texts on the screen, and his places are
    // gathered through it.
    player.play("mode_fight", {}, Value::parse(R"({"seed": 3, "lv": 40,
        "heroes": [10001, 10011, 10006, {"no": 10008, "name": "友"}, 10003],
        "waves": [[{"no": 20503, "lv": 20, "hp_par": 10}]]})"));
    player.tapAt(240, 55);
    player.frames(150);
    std::set<int> places;
    // 45 looks, 10 frames apart, cover 450 frames of the fight.
    for (int i = 0; i < 45; i++) {
        player.frames(10);
        for (const Seen& seen : player.seen())
            if (seen.text == "友") places.insert(int(seen.x));
    }
    // Has to come before the next line, which reads the first element and needs one to be there.
    ASSERT_FALSE(places.empty());
    EXPECT_GE(*places.begin(), 22);
}

TEST_F(Watched, HeavyBlowsInARowCanAllBeRead) {
    // The numbers are tested without a fight, on a layer of their own over another view.
    player.play("mode_home", {});
    auto layer = Group::make(stage());
    BattleTime time;
    NumberShow numbers(layer, time);
    // Those of a hero hardly rise, so only two are seen at once.
    for (auto [no, atOnce] : {std::pair(10001, 2U), std::pair(20001, 3U)}) {
        Fighter sheet;
        sheet.no = no;
        Actor target{sheet};
        // All four come at the same moment, so the show itself has to spread them out.
        for (int damage : {-1234, -987, -1111, -45})
            numbers.add(target, {100, 240}, damage, NumberKind::plain, true);
        std::size_t most = 0;
        for (int frame = 0; frame < 120; frame++) {
            numbers.step(1);
            player.frames(1);
            const auto& shown = layer->children();
            most = std::max(most, shown.size());
            for (std::size_t i = 1; i < shown.size(); i++) {
                // Two centred numbers touch when they are half the sum of their widths apart. With
                // widths of 60 and 40 that is 50, and more than 45 is asked for, so they may
                // overlap by a tenth.
                double reach = (shown[i]->shownWidth() + shown[i - 1]->shownWidth()) / 2;
                EXPECT_GT(std::abs(shown[i]->x - shown[i - 1]->x), 0.9 * reach) << no << " frame " << frame;
            }
        }
        EXPECT_GE(most, atOnce);
        // The next target must begin with an empty layer, or the old numbers would count for him
        // too.
        numbers.clear();
    }
    layer->remove();
}

TEST_F(Watched, ABlowOnAllHeroesShowsEachHisOwnNumber) {
    player.play("mode_home", {});
    auto layer = Group::make(stage());
    BattleTime time;
    NumberShow numbers(layer, time);
    Fighter sheet;
    sheet.no = 10001;
    std::vector<std::unique_ptr<Actor>> heroes;
    for (double x : {29, 75, 121}) {
        heroes.push_back(std::make_unique<Actor>(sheet));
        // These actors belong to no battle, so each gets a serial of his own by hand.
        heroes.back()->serial = int(heroes.size());
        // x goes into the damage to make the three numbers differ: -2139, -2185 and -2231.
        numbers.add(*heroes.back(), {x, 240}, -2110 - x, NumberKind::plain, false);
    }
    numbers.step(1);
    player.frames(25);
    const auto& shown = layer->children();
    ASSERT_EQ(shown.size(), 3U);
    // Neighbours must be clear of each other sideways, or else differ by more than 10 in height.
    // Only the second lets a number stand left of the one before it.
    for (std::size_t i = 1; i < shown.size(); i++)
        EXPECT_TRUE(shown[i]->x - shown[i - 1]->x >=
                        (shown[i]->shownWidth() + shown[i - 1]->shownWidth()) / 2 ||
                    std::abs(shown[i]->y - shown[i - 1]->y) > 10)
            << i;
    layer->remove();
}

TEST(ElbowRoom, ShowsEverybodysFaceInACrowd) {
    const std::vector<Point> crowds[] = {
        {{29, 220}, {70, 220}, {29, 260}, {70, 260}, {75, 240}},     // archers behind swords
        {{60, 240}, {62, 241}, {64, 239}, {60, 242}, {66, 240}},     // all at one boss
        {{310, 320}, {310, 318}, {150, 240}, {29, 180}, {29, 181}},  // in the corners
    };
    for (const auto& crowd : crowds) {
        std::vector<std::unique_ptr<Actor>> heroes;
        std::vector<StageObject*> stage;
        for (Point place : crowd) {
            Fighter sheet;
            sheet.no = 10001;
            heroes.push_back(std::make_unique<Actor>(sheet));
            Actor& hero = *heroes.back();
            hero.serial = hero.index = int(heroes.size());
            hero.x = place.x;
            hero.y = place.y;
            stage.push_back(&hero);
        }
        ElbowRoom room;
        // 300 at once, so that the crowd has time to settle before it is measured.
        room.step(stage, 300);
        // What counts is where a hero is drawn: his seen place with the shift from the room added.
        auto seen = [&](const Actor& hero) {
            Point aside = room.aside(hero);
            return Point{seenX(hero) + aside.x, seenY(hero) + aside.y};
        };
        for (const auto& one : heroes) {
            EXPECT_GE(seen(*one).x, 20);
            EXPECT_LE(seen(*one).x, 300);
            EXPECT_GE(seen(*one).y, 170) << "behind the pause button";
            for (const auto& other : heroes) {
                if (one == other) continue;
                // It is enough to be apart in one direction. Two heroes 10 apart sideways are fine
                // if one stands more than 50 higher.
                double wide = std::abs(seen(*one).x - seen(*other).x),
                       high = std::abs(seen(*one).y - seen(*other).y);
                EXPECT_TRUE(wide > 30 || high > 50)
                    << one->index << " and " << other->index << ": " << wide << ", " << high;
            }
        }
    }
}

TEST(StatusLooks, StandWhereTheyAreSeen) {
    struct Case {
        StatusEntry entry;
        double x, y;
    };
    const Case cases[] = {
        {{.stat = Stat::atk}, 0, -115.2},
        {{.stat = Stat::hpAbsorption}, 0, -115.2},
        {{.key = Status::magicAbsorption}, -40, -48},
        {{.key = Status::stop, .type = StatusType::stun}, 0, -96},
    };
    // A copy, because the cases are const and the sprite still has to be filled in. It is set
    // before lookOf, which gets the whole entry.
    for (Case each : cases) {
        each.entry.sprite = nameOf(each.entry);
        StatusLook look = lookOf(each.entry, -1);
        EXPECT_EQ(std::pair(look.x, look.y), std::pair(each.x, each.y)) << each.entry.sprite;
    }
}
