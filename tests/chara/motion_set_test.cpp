/*
 * Writes small motion tables as JSON below the test's own folder and checks what the readers of
 * character data make of them. In the first test each motion with two keys ends on a frame of its
 * own, so the last frame tells which table it came from. Tables must be written before the first
 * question about their character, because what was read is kept for that folder.
 */
#include "chara/motion_set.h"

#include "chara/character_data.h"
#include "chara/skeleton.h"
#include "tests/chara/puppets.h"
#include "tests/faults.h"

namespace {

// With one key the last frame is left out of both lists: motion(40, 1) ends on frame 1, while
// motion(41) has the keys 1 and 41.
std::string motion(int lastFrame, int keys = 2) {
    std::string list = "1", frames = R"("1": {"index": 1, "parts": {}})";
    if (keys > 1) {
        std::string last = std::to_string(lastFrame);
        list += "," + last;
        frames += ",\"" + last + R"(": {"index": )" + last + R"(, "parts": {}})";
    }
    return R"({"keylist": [)" + list + R"(], "keyframe": {)" + frames + "}}";
}

class MotionSetTest : public PuppetTest {
protected:
    // Gives 0 where no motion of that name is found, so a 0 in the expected values means that it
    // must be absent.
    static int last(const FigureKind& kind, const char* name) {
        const Motion* found = motionsOf(kind)->find(name);
        return found ? found->lastFrame : 0;
    }
};

TEST_F(MotionSetTest, IsPutTogetherFromHeroWeaponTypeAndUniqueWeapon) {
    write("10007/m_data", R"({"idle": )" + motion(2) + R"(, "skill1": )" + motion(3) + "}");
    write("10007/knuckle/m_data", R"({"idle": )" + motion(10) + R"(, "attack": )" + motion(11) +
                                      R"(, "skill1": )" + motion(12) + R"(, "skill2": )" + motion(13) + "}");
    write("common/knuckle/m_data", R"({"idle": )" + motion(20) + R"(, "skill1": )" + motion(21) +
                                       R"(, "a.skill": )" + motion(22) + "}");
    write("common/knuckle/m_dataB", R"({"skill1": )" + motion(31) + "}");
    write("10007/70403/m_data", R"({"idle": )" + motion(40, 1) + R"(, "a.skill": )" + motion(41) +
                                    R"(, "attack": )" + motion(42) + "}");

    FigureKind unarmed = {"10007"}, knuckle = {"10007", "knuckle", 70001}, onScreen = knuckle,
               unique = {"10007", "knuckle", 70403, true};
    onScreen.onScreen = true;
    struct Case {
        FigureKind kind;
        int idle, attack, skill1, skill2, special;
    };
    // With the knuckle, idle 10 and attack 11 come from the hero's knuckle table, skill1 21 and
    // a.skill 22 from the common one, and skill2 13 is not taken over. On screen m_dataB replaces
    // the common table, hence 31 and no a.skill. The unique weapon brings 42 and 41, but its idle
    // of a single key does not displace 10. The knuckle comes again last to show that the kinds
    // between left its set alone.
    for (const Case& each : {Case{unarmed, 2, 0, 3, 0, 0},
                             {knuckle, 10, 11, 21, 0, 22},
                             {onScreen, 10, 11, 31, 0, 0},
                             {unique, 10, 42, 21, 0, 41},
                             {knuckle, 10, 11, 21, 0, 22}}) {
        EXPECT_EQ(last(each.kind, "idle"), each.idle);
        EXPECT_EQ(last(each.kind, "attack"), each.attack);
        EXPECT_EQ(last(each.kind, "skill1"), each.skill1);
        EXPECT_EQ(last(each.kind, "skill2"), each.skill2);
        EXPECT_EQ(last(each.kind, "a.skill"), each.special);
    }
    EXPECT_EQ(motionsOf(knuckle), motionsOf(knuckle)) << "one for all who move alike";
}

TEST_F(MotionSetTest, ReadsBlowsInTheirOrder) {
    // The action keys are ordered as numbers, not as text: 4 comes before 12, and its list [1, 1]
    // becomes two blows on the same frame.
    write("20001/m_data", R"({"skill1": {"loop": 0, "keylist": [1, 30], "action": {"12": [2], "4": [1, 1]},
        "keyframe": {"30": {"index": 30, "parts": {}}, "1": {"index": 1, "parts": {}}}}})");
    const Motion* skill = motionsOf({"20001"})->find("skill1");
    ASSERT_TRUE(skill);
    EXPECT_EQ(skill->actions, (std::vector<std::pair<int, int>>{{4, 1}, {4, 1}, {12, 2}}));
    EXPECT_EQ(skill->lastFrame, 30);
    EXPECT_FALSE(skill->loop);
}

TEST_F(MotionSetTest, BearsTablesThatAreNoTables) {
    mayReport("character data");
    write("20002/m_data", "{\"idle\": [1, {\"keyframe\"");
    write("20001/m_data", R"({"idle": 3, "walk": {"keyframe": {"1": 5, "x": {"index": -3}}, "action": 7},
        "attack": {"keylist": [1], "keyframe": {"1": {"index": 1, "parts": {"a": [], "b": {"x": "y"}},
            "img": {"a": null}, "effects": [3]}}}})");
    // 20003 has no table at all, and the last two are a path upwards and an empty name; these must
    // get an idle motion too.
    for (const char* id : {"20001", "20002", "20003", "../../..", ""})
        EXPECT_TRUE(motionsOf({id})->find("idle")) << id;
}

TEST_F(MotionSetTest, KnowsVoicesBodiesAndSizes) {
    mayReport("missing character data");
    write("10011/voicefile", R"({"file": {"attack": ["10011_012", "10011_013"], "die": []}})");
    write("10011/file", R"({"file": {"change": [100111], "attack": ["x"]}})");
    write("sizes", R"({"image/document/weapon/arrow.png": [110, 16]})");
    EXPECT_EQ(voiceClips("10011", "attack"), (std::vector<std::string>{"10011_012", "10011_013"}));
    EXPECT_TRUE(voiceClips("10011", "die").empty());
    EXPECT_TRUE(voiceClips("10011", "skill2").empty());
    EXPECT_TRUE(voiceClips("10001", "attack").empty());
    EXPECT_EQ(changesInto("10011"), std::vector<std::string>{"100111"});
    EXPECT_TRUE(changesInto("10001").empty());
    EXPECT_EQ(pictureSize("image/document/weapon/arrow.png").x, 110);
    EXPECT_EQ(pictureSize("image/document/weapon/arrow.png").y, 16);
    EXPECT_EQ(pictureSize("image/document/weapon/none.png").x, 0);
}

TEST_F(MotionSetTest, WhoWasNeverMadeBorrowsFromTheOneBeforeHim) {
    mayReport("missing character data");
    for (const char* made : {"10001", "20035", "20506"})
        write(std::string(made) + "/c_data", R"({"layer": {"1": {"name": "01_a"}}})");
    struct Case {
        const char *id, *like;
    };
    // The first three borrow from the nearest made number below their own, such as 20506 for
    // 20510. The eight digits of the last lead to 10001, although 20506 is nearer.
    for (const Case& each :
         {Case{"20040", "20035"}, {"20510", "20506"}, {"10099", "10001"}, {"20000000", "10001"}})
        EXPECT_EQ(skeletonOf(each.id), skeletonOf(each.like)) << each.id;
    EXPECT_NE(skeletonOf("20035"), skeletonOf("20506"));
    EXPECT_NE(skeletonOf("20035"), skeletonOf("10001"));
}

}  // namespace
