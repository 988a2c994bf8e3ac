/*
 * Flies shots and shadow copies through a live duel. put lays a 10 by 10 picture on the stage,
 * shoot gives it a course as the hero's shot, and each test then drives the battle with steps and
 * looks at who was struck and what is left on the stage. Nothing flies between steps, so positions
 * set by hand hold until the first one.
 */
#include "tests/battle/duel.h"

namespace {

StagePicture& put(Duel& duel, double x, double y) {
    StagePicture picture;
    picture.x = x;
    picture.y = y;
    picture.width = picture.height = 10;
    return duel.scene.add(picture);
}

// From the hero's side to the other end of the stage.
StagePicture& shoot(Duel& duel, Shot shot, double x = 100) {
    Actor& hero = duel.hero();
    StagePicture& picture = put(duel, x, SkillScene::targetY(hero));
    shot.x = picture.x + 100;
    shot.y = picture.y;
    duel.scene.moveFunc(hero, picture, std::move(shot));
    return picture;
}

TEST(Shots, PassThroughAsManyAsTheyHaveHits) {
    Duel duel(Duel::plan(1, 4));
    std::vector<int> hit;
    for (int i = 1; i <= 4; i++) {
        // They stand at 180, 210, 240 and 270 on the hero's line. With 3 hits the arrow is used up
        // at 240, and the fourth is spared.
        duel.enemy(i).x = 150 + 30 * i;
        duel.enemy(i).y = duel.hero().y;
    }
    StagePicture& arrow =
        shoot(duel, {.hp = 3, .speed = 5, .onHit = [&](Actor& who) { hit.push_back(who.index); }});
    duel.steps(60);
    EXPECT_EQ(hit, (std::vector{1, 2, 3}));
    EXPECT_FALSE(arrow.isOnStage);
}

TEST(Shots, CanMeanOnlyOneOfMany) {
    Duel duel(Duel::plan(1, 2));
    for (int i : {1, 2})
        duel.enemy(i).x = 150 + 30 * i, duel.enemy(i).y = duel.hero().y;
    int hit = 0;
    // Enemy 1 at 180 stands in front of the aim at 210, so a shot that took the nearest would give
    // 1.
    shoot(duel, {.hits = Shot::Hits::one, .speed = 5, .pointa = &duel.enemy(2), .onHit = [&](Actor& who) {
                     hit = who.index;
                 }});
    duel.steps(60);
    EXPECT_EQ(hit, 2);
}

TEST(Shots, ShieldsDestroyThoseOfTheOtherSide) {
    Duel duel(Duel::plan());
    Actor& enemy = duel.enemy();
    enemy.y = duel.hero().y;
    StagePicture& arrow = put(duel, 200, SkillScene::targetY(enemy));
    duel.scene.moveFunc(enemy, arrow, {.hp = 1, .speed = 5, .x = 0, .y = arrow.y});
    shoot(duel,
          {.hits = Shot::Hits::shots,
           .way = Shot::Way::stop,
           .hp = 1000,
           .onHitShot = [](StagePicture& shot) { shot.hp = 0; }},
          150);
    duel.steps(12);
    EXPECT_FALSE(arrow.isOnStage);
    // Full health shows that the shield took the arrow, not the hero.
    EXPECT_EQ(duel.hero().hp, 1000);
}

TEST(Shots, LobbedOnesRiseAndComeDownBehindTheirAim) {
    Duel duel(Duel::plan());
    StagePicture& stone = put(duel, 100, 240);
    duel.scene.moveFunc(duel.hero(), stone, {.way = Shot::Way::parabola, .speed = 0.5, .x = 200, .y = 240});
    double highest = stone.y;
    // Ends when the stone begins to fade; the limit of 600 makes one that never lands fail instead
    // of hanging. Height grows as y falls, hence the minimum.
    for (int i = 0; i < 600 && stone.alpha == 1; i++) {
        duel.steps(1);
        highest = std::min(highest, stone.y);
    }
    EXPECT_LT(highest, 230);
    EXPECT_GE(stone.x, 200);
    EXPECT_LT(stone.x, 225);
    duel.steps(40);
    EXPECT_FALSE(stone.isOnStage);
}

TEST(Shots, CopiesFightForAWhileAndGoWithTheirMaster) {
    Duel duel(Duel::plan());
    Actor& hero = duel.hero();
    // So long a time cannot run out here, which leaves the master's death as the cause of the
    // shadow's.
    duel.scene.createClon(hero, {.isShadow = true, .hp = 50, .time = 1e5, .px = 30});
    duel.steps(1);
    ASSERT_EQ(hero.clonPointa.size(), 1u);
    Actor& shadow = *hero.clonPointa[0];
    EXPECT_EQ(shadow.sheet.dataIndex, "1_2");
    hero.x += 20;
    duel.steps(1);
    EXPECT_EQ(shadow.x, hero.x + 30);
    duel.strike(duel.enemy(), hero, 5000);
    EXPECT_FALSE(shadow.aliveFlag);
    EXPECT_EQ(duel.battle.outcome().end, BattleEnd::lost);
}

}  // namespace
