/*
 * Puts one group through 20000 random changes, makes the same change in a vector and compares the
 * two. The fixed seed repeats the same steps in each run, so the step number in a failure leads
 * back to it.
 */
#include "engine/display.h"
#include "engine/random.h"

#include <gtest/gtest.h>

// Objects come, go and change places in every order; a plain list tells who should lie where.
TEST(Tree, KeepsTheOrderOfWhatIsLeft) {
    Random random(1);
    auto group = Group::make(stage()), other = Group::make(stage());
    std::vector<Ref<DisplayObject>> expected;
    for (int step = 0; step < 20000; step++) {
        // Below five objects it only adds. 5 to 8 all mean removal, so in the second half of each
        // thousand steps the group shrinks towards that least size.
        int deed = expected.size() < 5 ? 0 : random.between(0, step % 1000 < 500 ? 5 : 8);
        Ref<DisplayObject> one;
        if (deed > 0) {
            auto place = expected.begin() + random.between(0, int(expected.size()) - 1);
            one = *place;
            expected.erase(place);
        }
        if (deed == 0) {
            expected.push_back(Group::make(group));
        } else if (deed == 1) {
            one->toFront();
            expected.push_back(one);
        } else if (deed == 2) {
            one->toBack();
            expected.insert(expected.begin(), one);
        } else if (deed == 3) {
            // Reaches up to two places past the end, where the object has to become the last.
            int place = random.between(0, int(expected.size()) + 2);
            group->insertAt(std::size_t(place), one);
            expected.insert(expected.begin() + std::min(place, int(expected.size())), one);
        } else if (deed == 4) {
            other->insert(one);
            group->insert(one);
            expected.push_back(one);
        } else {
            one->remove();
        }
        if (step % 7 == 0) {
            ASSERT_EQ(group->children(), expected) << step;
        }
    }
    group->remove();
    other->remove();
    EXPECT_TRUE(std::ranges::none_of(expected, alive<DisplayObject>));
}
