// The show of a draw: its order, what its cards promise, and that it ends whatever the player taps.
#include "shop/gacha/reveal_order.h"
#include "shop/gacha/summary_grid.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Items are numbered from 1 in the order given, so a test can name them by place: grades {1, 3}
// become item 1 of grade 1 and item 2 of grade 3.
std::vector<DrawnItem> ofGrades(const std::vector<int>& grades) {
    std::vector<DrawnItem> items;
    for (int grade : grades)
        items.push_back({.no = int(items.size()) + 1, .grade = grade});
    return items;
}

// The ids run through 10001 to 10004 and start again, so a draw of ten holds duplicates.
Value sword(int count) {
    Value items = Value::list();
    for (int i = 0; i < count; i++)
        items.push(10001 + i % 4);
    return Value::object({{"backMode", "mode_home"}, {"getItem", items}, {"getItemNew", Value::list()}});
}

}  // namespace

TEST(Reveal, TheFirstOfTheBestLeads) {
    struct Case {
        std::vector<int> grades, order;
    };
    // In {1, 3, 2, 3} item 2 is the first with the top grade 3. It moves to the front and the rest
    // keep their order, giving 2, 1, 3, 4, where sorting by grade would give 2, 4, 3, 1.
    for (const Case& each : {Case{{1, 3, 2, 3}, {2, 1, 3, 4}}, Case{{4, 1, 4}, {1, 2, 3}},
                             Case{{0, 0, 1}, {3, 1, 2}}, Case{{2}, {1}}}) {
        std::vector<int> order;
        for (const DrawnItem& item : revealOrder(ofGrades(each.grades)))
            order.push_back(item.no);
        EXPECT_EQ(order, each.order);
    }
}

TEST(Reveal, OnlyTheFirstCardBreaksAndOnlyForSomethingGood) {
    struct Case {
        std::vector<int> grades;
        std::size_t index;
        bool coin;
        int first, then;
    };
    // Grade 1 shows as colour 2 and grade 9 as 6. Where the colour changes, the first one comes
    // from the next item's grade, but is at least 2: {5, 1} begins as 2 and turns into 5. At index
    // 1 it stays the same even with the coin true.
    for (const Case& each :
         {Case{{1}, 0, true, 2, 2}, Case{{3, 3}, 0, true, 3, 3}, Case{{4, 3}, 0, false, 3, 4},
          Case{{4, 2}, 0, false, 2, 4}, Case{{5, 3}, 0, false, 5, 5}, Case{{5, 1}, 0, true, 2, 5},
          Case{{9, 3}, 0, true, 3, 6}, Case{{5, 4}, 1, true, 4, 4}}) {
        RevealCard card = RevealCard::of(ofGrades(each.grades), each.index, each.coin);
        EXPECT_EQ(card.firstColor, each.first);
        EXPECT_EQ(card.color, each.then);
    }
}

TEST(Reveal, TenStandInRowsOfTwoFourAndFour) {
    std::vector<double> rows;
    for (std::size_t i = 0; i < 10; i++)
        rows.push_back(summaryPlace(i, 10).y);
    // Rows are 40.5 apart, as are the two places of the first row, at -20.25 and 20.25.
    EXPECT_EQ(rows, (std::vector{-119.5, -119.5, -79.0, -79.0, -79.0, -79.0, -38.5, -38.5, -38.5, -38.5}));
    EXPECT_EQ(summaryPlace(0, 10).x, -20.25);
    EXPECT_EQ(summaryPlace(1, 10).x, 20.25);
    EXPECT_EQ(summaryPlace(4, 9).y, -79);
}

// Whatever the moment of a tap, the show goes on and leads back.
TEST(Reveal, EndsWhateverIsTappedWhen) {
    Harness player;
    player.play("mode_home", {});
    for (int pause : {3, 10, 31, 77, 150})
        for (int count : {1, 10}) {
            player.open("mode_gacha_play", sword(count));
            int taps = 0;
            // The limit of 4000 taps turns a show that never ends into a failed expectation below
            // instead of an endless loop.
            for (; player.view() == "mode_gacha_play" && taps < 4000; taps++) {
                player.tapAt(160, 40);
                player.frames(pause);
            }
            EXPECT_EQ(player.view(), "mode_home") << count << " items, a tap each " << pause << " frames";
        }
}
