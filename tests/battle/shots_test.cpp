#include "tests/battle/ring.h"

namespace {

StagePicture& put(Ring& ring, double x, double y) {
    StagePicture picture;
    picture.x = x;
    picture.y = y;
    picture.width = picture.height = 10;
    return ring.scene.add(picture);
}

// From the hero's side to the other end of the stage.
StagePicture& shoot(Ring& ring, Shot shot, double x = 100) {
    Actor& hero = ring.hero();
    StagePicture& picture = put(ring, x, SkillScene::targetY(hero));
    shot.x = picture.x + 100;
    shot.y = picture.y;
    ring.scene.moveFunc(hero, picture, std::move(shot));
    return picture;
}

TEST(Shots, PassThroughAsManyAsTheyHaveHits) {
    Ring ring(Ring::plan(1, 4));
    std::vector<int> hit;
    for (int i = 1; i <= 4; i++) {
        ring.enemy(i).x = 150 + 30 * i;
        ring.enemy(i).y = ring.hero().y;
    }
    StagePicture& arrow =
        shoot(ring, {.hp = 3, .speed = 5, .onHit = [&](Actor& who) { hit.push_back(who.index); }});
    ring.steps(60);
    EXPECT_EQ(hit, (std::vector{1, 2, 3}));
    EXPECT_FALSE(arrow.isOnStage);
}

TEST(Shots, CanMeanOnlyOneOfMany) {
    Ring ring(Ring::plan(1, 2));
    for (int i : {1, 2})
        ring.enemy(i).x = 150 + 30 * i, ring.enemy(i).y = ring.hero().y;
    int hit = 0;
    shoot(ring, {.hits = Shot::Hits::one, .speed = 5, .pointa = &ring.enemy(2), .onHit = [&](Actor& who) {
                     hit = who.index;
                 }});
    ring.steps(60);
    EXPECT_EQ(hit, 2);
}

TEST(Shots, ShieldsDestroyThoseOfTheOtherSide) {
    Ring ring(Ring::plan());
    Actor& enemy = ring.enemy();
    enemy.y = ring.hero().y;
    StagePicture& arrow = put(ring, 200, SkillScene::targetY(enemy));
    ring.scene.moveFunc(enemy, arrow, {.hp = 1, .speed = 5, .x = 0, .y = arrow.y});
    shoot(ring,
          {.hits = Shot::Hits::shots,
           .way = Shot::Way::stop,
           .hp = 1000,
           .onHitShot = [](StagePicture& shot) { shot.hp = 0; }},
          150);
    ring.steps(12);
    EXPECT_FALSE(arrow.isOnStage);
    EXPECT_EQ(ring.hero().hp, 1000);
}

TEST(Shots, LobbedOnesRiseAndComeDownBehindTheirAim) {
    Ring ring(Ring::plan());
    StagePicture& stone = put(ring, 100, 240);
    ring.scene.moveFunc(ring.hero(), stone, {.way = Shot::Way::parabola, .speed = 0.5, .x = 200, .y = 240});
    double highest = stone.y;
    for (int i = 0; i < 600 && stone.alpha == 1; i++) {
        ring.steps(1);
        highest = std::min(highest, stone.y);
    }
    EXPECT_LT(highest, 230);
    EXPECT_GE(stone.x, 200);
    EXPECT_LT(stone.x, 225);
    ring.steps(40);
    EXPECT_FALSE(stone.isOnStage);
}

TEST(Shots, CopiesFightForAWhileAndGoWithTheirMaster) {
    Ring ring(Ring::plan());
    Actor& hero = ring.hero();
    ring.scene.createClon(hero, {.isShadow = true, .hp = 50, .time = 1e5, .px = 30});
    ring.steps(1);
    ASSERT_EQ(hero.clonPointa.size(), 1u);
    Actor& shadow = *hero.clonPointa[0];
    EXPECT_EQ(shadow.sheet.dataIndex, "1_2");
    hero.x += 20;
    ring.steps(1);
    EXPECT_EQ(shadow.x, hero.x + 30);
    ring.strike(ring.enemy(), hero, 5000);
    EXPECT_FALSE(shadow.aliveFlag);
    EXPECT_EQ(ring.battle.outcome().end, BattleEnd::lost);
}

}  // namespace
