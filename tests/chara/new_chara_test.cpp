/*
 * Puts characters on the stage of a headless engine, lets frames pass and reads from the head's x
 * which motion plays and how far it is. Idle and walk move the head from 1 to 11, the fall from
 * 101 to 111, so one number answers both questions. The constructor writes skeletons, motions and
 * pictures first, since newChara builds a character from them.
 */
#include "chara/new_chara.h"

#include "shell/game_state.h"
#include "tests/chara/puppets.h"

namespace {

class CharaTest : public PuppetTest {
protected:
    CharaTest() {
        const std::string parts = R"("layer": [
            {"name": "Head", "groupParams": {"x": 0, "y": -100, "p": 0}, "imgParams": {"x": 0, "y": 0}},
            {"name": "HeadB", "groupParams": {"x": 0, "y": -100, "p": 0}, "imgParams": {"x": 0, "y": 0}},
            {"name": "L_Weapon", "groupParams": {"x": 0, "y": -100, "p": 0}, "imgParams": {"x": 0, "y": 0}}]})";
        // The head tells the frame: x grows by one with each.
        const std::string moves = R"({"loop": 1, "keylist": [1, 11], "keyframe": {
            "1": {"index": 1, "parts": {"Head": {"x": 1}}}, "11": {"index": 11, "parts": {"Head": {"x": 11}}}}})";
        const std::string falls = R"({"keylist": [1, 11], "keyframe": {
            "1": {"index": 1, "parts": {"Head": {"x": 101}}}, "11": {"index": 11, "parts": {"Head": {"x": 111}}}}})";
        const std::string table =
            R"({"idle": )" + moves + R"(, "walk": )" + moves + R"(, "die": )" + falls + "}";
        for (const char* id : {"10004", "20001", "mannequin_f"}) {
            write(std::string(id) + "/c_data", R"({"path": ")" + std::string(id) + "\", " + parts);
            write(std::string(id) + "/m_data", table);
            draw({std::string(id) + "/Head", std::string(id) + "/HeadB"});
        }
        write("10004/blade/m_data", table);
        write("common/blade/m_data", "{}");
        draw({"weapon/100", "weapon/20001", "equipment/2010001", "equipment/2010001_f"});
        // The game state is shared by the whole program, so what an earlier test left in it is
        // cleared before the hero is entered.
        game = {};
        game.HEROMASTER[10004] = Value::object({{"no", 10004}, {"gender", "m"}});
    }

    void frames(int count) {
        for (int i = 0; i < count; i++)
            engine->frame();
    }
    // Relies on Head being the first part in the layer list and so the first child of the root.
    static double head(const Ref<CharacterObject>& chara) {
        auto root = std::dynamic_pointer_cast<Group>(chara->motion().group()->children()[0]);
        return root->children()[0]->x;
    }
};

TEST_F(CharaTest, WearsWhatTheScreenSaysOrAPlainWeapon) {
    struct Case {
        const char* who;
        std::optional<CharaEquipment> worn;
        std::string pictures;
    };
    // A helmet takes the place of HeadB, and a set without a weapon shows none. Type 301 with
    // weapon 5 makes the whole set void: the helmet goes too and the plain weapon 100 returns.
    // 20001 ignores what it is given, and the mannequin gets the helmet picture that ends in _f.
    const Case cases[] = {
        {"10004", {}, "10004/Head 10004/HeadB weapon/100"},
        {"10004-2010001", {}, "10004/Head 10004/HeadB weapon/100"},
        {"10004",
         {{.type = 2, .weapon = 20001, .helmet = 2010001}},
         "10004/Head equipment/2010001 weapon/20001"},
        {"10004", {{.helmet = 2010001}}, "10004/Head equipment/2010001"},
        {"10004", {{.type = 301, .weapon = 5, .helmet = 2010001}}, "10004/Head 10004/HeadB weapon/100"},
        {"20001", {{.type = 2, .weapon = 20001, .helmet = 2010001}}, "20001/Head 20001/HeadB"},
        {"mannequin_f", {{.helmet = 2010001}}, "mannequin_f/Head equipment/2010001_f"},
    };
    for (const auto& [who, worn, pictures] : cases)
        EXPECT_EQ(shown(newChara(stage(), who, "idle", worn)), pictures) << who;
}

TEST_F(CharaTest, ShowsAFrameEverySeventeenMilliseconds) {
    auto chara = newChara(stage(), "10004", "idle");
    EXPECT_EQ(head(chara), 1);
    frames(6);
    EXPECT_EQ(head(chara), 7);
    EXPECT_EQ(chara->getMaxFrame(), 11);
    chara->setFrame(-5);
    // The head shows 7 again, neither 8 as in undisturbed play nor 2 as after a start from frame
    // 1.
    frames(1);
    EXPECT_EQ(head(chara), 7);
    chara->remove();
    frames(5);
    EXPECT_EQ(chara->getMaxFrame(), 11) << "asked after its end, it does no harm";
    chara->changeAnim("walk");
}

TEST_F(CharaTest, FollowsALoopWithTheNextMotion) {
    auto chara = newChara(stage(), "10004", "idle");
    chara->changeAnim("walk", "die");
    // This call changes nothing, not even what follows: the test still ends in the fall at 111.
    chara->changeAnim("walk", "idle");  // plays already
    int framesOfWalk = 0;
    // The limit of 100 ends the loop even if the fall never comes, and the count below then fails.
    while (head(chara) < 100 && framesOfWalk < 100) {
        frames(1);
        framesOfWalk++;
    }
    EXPECT_NEAR(framesOfWalk, 3 + 10 + 1, 1) << "a blend, then one whole round";
    frames(60);
    EXPECT_EQ(head(chara), 111);
}

TEST_F(CharaTest, LetsTheFallenLie) {
    auto chara = newChara(stage(), "10004", "idle");
    chara->changeAnim("die");
    chara->loopToEnd();
    frames(1);
    EXPECT_EQ(head(chara), 111);
    // Whoever has fallen does not get up for another motion, so the head stays at 111.
    chara->changeAnim("idle");
    frames(20);
    EXPECT_EQ(head(chara), 111);
    auto other = newChara(stage(), "10004", "walk");
    other->loopToEnd();  // one round of what never ends
    EXPECT_EQ(head(other), 11);
}

TEST_F(CharaTest, StandsIdleInPlaceOfAMotionThatNobodyMade) {
    auto chara = newChara(stage(), "10004", "flies");
    frames(3);
    EXPECT_EQ(head(chara), 4);
}

}  // namespace
