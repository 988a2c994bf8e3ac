// How figures move: what the compiler makes of poses, and that faults are told with their file and line.
#include "art/motion/player.h"
#include "art/motion/record.h"
#include "art/motion/tables.h"
#include "tools/folders.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

using namespace art;

namespace {

// A stick figure: a trunk, an arm that carries a weapon, two legs of 30 and 40.
constexpr const char* stick = R"(figure 1 Stick
    Torso     -       0   -80  0 0
    Arm       -       0  -110  0 0
    L_Weapon  Arm     0   -80  20 0
    Thigh     -       0   -70  0 0
    Foot      Thigh   0   -40  0 0
    Thigh2    -       0   -70  0 0
    Foot2     Thigh2  0   -40  0 0
rig
    face  Torso
    trunk Torso as=lean about=0,-80
    arm   arm Arm on=Torso
    hand  L_Weapon as=held on=Arm
    leg   near Thigh Foot step=0
    leg   far Thigh2 Foot2 step=.5
)";

// Each test writes a small motion folder of its own, compiles it and looks at the finished table
// or at a Player stepping through it.
class MotionTest : public testing::Test {
protected:
    void SetUp() override {
        fs::remove_all(folder_);
        write("skeletons/stick.txt", stick);
        // Asks for an attack that answers 1, for the bare figure and for the one with a blade, and
        // of the bare figure an idle too. The fault cases below break just these demands.
        write("contract.txt", "1 idle attack=1\n1/blade attack=1\n");
    }
    void TearDown() override { fs::remove_all(folder_); }

    void write(const std::string& file, const std::string& text) {
        fs::create_directories((folder_ / file).parent_path());
        std::ofstream(folder_ / file) << text;
    }

    // The figure's motions, from what stands below its table.
    Table table(const std::string& motions) {
        write("beasts/stick.txt", "table 1\n" + motions);
        // Built anew on each call, after the file is written, so a second call within a test works
        // from the new text.
        tables_.emplace(folder_);
        // Stands in for the question whether a picture exists: the second face of the Torso does,
        // no other picture does. So face=2 compiles and face=1 is refused.
        return tables_->compile("1", [](const std::string& path) { return path.ends_with("Torso2.png"); });
    }

    // An empty text means that the motions compiled. Only runtime_error counts as a told fault;
    // anything else breaks the test.
    std::string faultOf(const std::string& motions) {
        try {
            table(motions);
        } catch (const std::runtime_error& fault) {
            return fault.what();
        }
        return "";
    }

    // The process number keeps test programs that run at the same time out of each other's folder.
    fs::path folder_ = fs::temp_directory_path() / ("motion-test-" + std::to_string(getpid()));
    std::optional<MotionTables> tables_;
};

// Three lines long, which the line numbers in the fault cases count on.
const std::string idle = "motion idle loop\n    1 stand\n    10 stand\n";

TEST_F(MotionTest, StandingFeetStayWhereTheyAreWhileTheBodyMoves) {
    const Table done = table(
        "pose stand\n"
        "pose low body=25,12 lean=30 near=-10 far=30\n" +
        idle + "motion attack\n    1 stand\n    8 low hard does=1\n    12 low body=30,14\n    20 stand\n");
    const Skeleton& skeleton = *done.skeleton;
    Player player(skeleton, *done.find("attack"));
    const int foot = skeleton.find("Foot2");
    // Foot2 hangs at -40 and is 40 long, so this point lies at height 0, on the ground, when the
    // figure stands.
    const auto sole = [&] { return player.spot(foot, {0, 40}); };
    // Step by step, since a Player is asked only about the frame it has reached.
    while (player.frame() < 8)
        player.step();
    const Spot landed = sole();
    // The pose sets far=30, so the far foot lands 30 to the side, whatever the body's own shift of
    // 25.
    EXPECT_NEAR(landed.x, 30, 1);
    // Between these keys the body goes on from 25,12 to 30,14. If the foot merely hung from it, it
    // would slide along by 5.
    for (; player.frame() < 12; player.step()) {
        EXPECT_NEAR(sole().x, landed.x, 0.5) << player.frame();
        EXPECT_NEAR(sole().y, 0, 1) << player.frame();
    }
}

// Crabs stand on their tips; so do the legs of heavy beasts, which lean only a little.
TEST_F(MotionTest, ALegOfOnePieceLeansOnItsTip) {
    std::string crab = stick;
    // The 28 characters are exactly the old leg line without its indent. With another count the
    // rest of the rig would be damaged.
    crab.replace(crab.find("leg   near Thigh Foot step=0"), 28,
                 "leg   near Foot about=5,0 flat=12\n    part  Thigh");
    // Written before table() is called, because that is when the skeleton is read.
    write("skeletons/stick.txt", crab);
    const Table done = table(
        "pose stand\n"
        "pose low   body=30,10\n"
        "pose step  body=30,10 near=40,20\n" +
        idle + "motion attack\n    1 stand\n    8 low does=1\n    16 step\n");
    const int leg = done.skeleton->find("Foot");
    Player player(*done.skeleton, *done.find("attack"));
    // Foot hangs at 0,-40, so 5,40 from there is the point 5,0 that the rig names with about.
    const auto tip = [&] { return player.spot(leg, {5, 40}); };
    while (player.frame() < 8)
        player.step();
    // The pose low moves the body by 30,10 and says nothing of the near leg, so the tip must still
    // be where it stood.
    EXPECT_NEAR(tip().x, 5, 1);
    EXPECT_NEAR(tip().y, 0, 1);
    while (player.frame() < 16)
        player.step();
    // Up is negative. The pose step lifts the near leg by 20, and more than 10 of that must arrive
    // at the tip.
    EXPECT_LT(tip().y, -10) << "lifted";
}

TEST_F(MotionTest, LoopsCloseWithoutAJump) {
    const Table done = table("pose stand\npose stride lean=12 arm=40 held=30\n" + idle +
                             "motion attack\n    1 stand does=1\n"
                             "motion walk loop gait=.36,9,-8,22,38,.25 late=3\n    1 stand pass\n    9 "
                             "stride pass\n    17 stand pass\n");
    const Motion& walk = *done.find("walk");
    // The last key shows the same picture as the first, so going round from frame 17 to frame 1
    // changes nothing.
    EXPECT_EQ(walk.keys.front().parts, walk.keys.back().parts);
    // The longest way that a point of any part goes in one frame, for the steps that begin at from
    // or later and before to. The point lies 40 away from the joint, so a mere turn counts as
    // movement too.
    const auto greatestStep = [&](int from, int to) {
        Player player(*done.skeleton, walk);
        double greatest = 0;
        for (; player.frame() < to; player.step()) {
            // A copy goes one frame ahead, so both frames can be asked while the loop's own player
            // stays where it is.
            Player next = player;
            next.step();
            for (int part = 0; part < int(done.skeleton->parts.size()); ++part) {
                if (player.frame() >= from)
                    greatest =
                        std::max(greatest, length(next.spot(part, {0, 40}) - player.spot(part, {0, 40})));
            }
        }
        return greatest;
    };
    // The steps next to the seam, 1 to 2 and 16 to 17, may be hardly greater than the greatest
    // within the walk. Equal end keys alone would still allow a jerk there.
    EXPECT_LE(std::max(greatestStep(1, 2), greatestStep(16, 17)), greatestStep(2, 16) + 0.5);
}

TEST_F(MotionTest, HiddenWeaponsStayHiddenInEveryKey) {
    // The motions stand in the shared file alone. The hero's own table below has only its heading,
    // so the attack must come from here.
    write("shared/blade.txt",
          "pose stand\npose cut held=90 arm=80\n"
          "motion attack\n    1 stand\n    6 cut does=1 hide=L_Weapon\n    12 stand\n");
    write("heroes/stick.txt", "table 1/blade\n");
    tables_.emplace(folder_);
    const Table done = tables_->compile("1/blade");
    const int weapon = done.skeleton->find("L_Weapon");
    Player player(*done.skeleton, *done.find("attack"));
    // The key at 6 hides the weapon at once: alpha is 1 up to frame 5 and 0 from 6 to 11, with no
    // fading between. The loop ends before the last key, which doesn't hide it.
    for (; player.frame() < 12; player.step())
        EXPECT_EQ(player.values(weapon)[Alpha], player.frame() < 6 ? 1 : 0) << player.frame();
    // Though cut holds the weapon at 90, the record must give rotation 0 along with alpha 0.
    EXPECT_NE(done.record().find(R"("L_Weapon":{"rotation":0,"alpha":0})"), std::string::npos);
}

TEST_F(MotionTest, ATrailEndsAtTheTipThatStruckAndVanishes) {
    const Table done =
        table("tip L_Weapon 60 0\npose stand\npose up arm=150 held=100\npose down arm=80 held=-20\n" + idle +
              "motion attack\n    1 stand\n    6 up\n    8 down hard does=1 trail=cut\n    20 stand\n");
    const Motion& attack = *done.find("attack");
    Player player(*done.skeleton, attack);
    while (player.frame() < 8)
        player.step();
    // The trail as it is at frame 8, the frame of the blow, to which the player has been stepped
    // as well.
    const Properties place = attack.trails.at(0).at(8);
    // The far end of the trail: 100 along its own x axis, stretched by XScale, turned, and then
    // moved to its place.
    const Spot end = Spot{place[X], place[Y]} + turned({100 * place[XScale], 0}, place[Turn]);
    // The same 60,0 that the table's tip line gives for this weapon.
    const Spot tip = player.spot(done.skeleton->find("L_Weapon"), {60, 0});
    EXPECT_NEAR(end.x, tip.x, 0.01);
    EXPECT_NEAR(end.y, tip.y, 0.01);
    EXPECT_GT(place[YScale], 0) << "it came from above, round the figure";
    // Three frames after the blow nothing of the trail can be seen.
    EXPECT_EQ(attack.trails[0].at(11)[Alpha], 0);
    // Keys from 8 to 11 carry the trail and the others must not, so nothing is left standing at
    // frame 20.
    for (const Key& key : attack.keys)
        EXPECT_EQ(key.trails.empty(), key.frame < 8 || key.frame > 11) << key.frame;
}

TEST_F(MotionTest, APoseThatIsWrittenAgainChangesAllThatAreLikeIt) {
    // bow is made like the first stand and gives only its arm. The second stand builds on the
    // first of the same name and replaces it, after bow has been written.
    const Table done =
        table("pose stand lean=2\npose bow like stand arm=10\npose stand like stand arm=5 lean=7\n" + idle +
              "motion attack\n    1 bow does=1\n");
    const Key& key = done.find("attack")->keys.front();
    // The first entry of parts belongs to the figure as a whole, so Torso is at 1 and Arm at 2.
    // The lean is the 7 of the later stand, not the 2 that held when bow was written.
    EXPECT_DOUBLE_EQ(key.parts[1][Turn], 7);
    // What bow says itself wins over the later arm=5. A raised arm is a negative turn, hence -10
    // for arm=10.
    EXPECT_DOUBLE_EQ(key.parts[2][Turn], -10);
}

TEST_F(MotionTest, FaultsAreToldWithFileAndLine) {
    const std::string stand = "pose stand\n" + idle;  // lines 2 to 5
    // After the heading, the pose and the three lines of idle, the attack's own line is 6 and its
    // first key is 7. Faults of the whole motion name 6, faults within a key the key's line.
    const std::pair<std::string, std::string> cases[] = {
        {stand + "motion attack\n    1 stand does=1,2\n", "stick.txt:6: 1: the script of attack answers 1"},
        {stand + "motion attack\n    4 stand does=1\n", "stick.txt:6: attack has no pose at frame 1"},
        {stand + "motion attack\n    1 stand\n    9 - does=1\n", "stick.txt:8: stands after"},
        {stand + "motion attack loop\n    1 stand does=1\n    5 stand\n",
         "stick.txt:6: attack would never end"},
        {stand + "motion attack\n    1 stand does=1 face=1\n", "stick.txt:6: no list in art/pictures names"},
        {stand + "motion attack\n    1 stand does=1 face=2 wing=4\n",
         "stick.txt:7: this figure has no \"wing\""},
        {stand + "motion attack\n    1 stand does=1 look=Wing:1\n", "stick.txt:7: there is no part \"Wing\""},
        {stand + "motion attack\n    1 jump does=1\n", "stick.txt:7: there is no pose jump"},
        {stand + "motion attack\n    1 stand does=1 lean=1x\n", "stick.txt:7: \"1x\" is no number"},
        {stand, "stick.txt:1: 1 lacks the motion attack"},
    };
    // Only the beginning is compared, so a message may say more after it.
    for (const auto& [motions, fault] : cases)
        EXPECT_EQ(faultOf(motions).substr(0, fault.size()), fault);
    // The counterpart to face=1 above: the picture of the second face exists, so nothing is told.
    EXPECT_EQ(faultOf(stand + "motion attack\n    1 stand does=1 face=2\n"), "");
}

// Scripts, gauges and shadows count on how monsters and bosses stand.
TEST(MonstersTest, StandAsTheirBodiesAreMeasured) {
    struct Stand {
        const char* who;
        std::vector<int> keys;
        // Whether the first key of idle must leave each part at rest. It is left false where the
        // figure already stands otherwise at frame 1.
        bool beginsAtRest = false;
    };
    const Stand stands[] = {{"20001", {1, 8, 13, 20, 27, 33, 40}, true},
                            {"20004", {1, 14, 25, 33}},
                            {"20008", {1, 21, 41}, true},
                            {"20009", {1, 21, 41}, true},
                            {"20011", {1, 6, 13, 18}},
                            {"20015", {1, 12, 19, 27, 34}, true},
                            {"20017", {1, 30, 60}, true},
                            {"20028", {1, 20, 40}, true},
                            {"20031", {1, 20, 40}},
                            {"20502", {1, 20, 39, 58, 76}}};
    // These are the project's real tables, not a test folder, so a change to a monster's idle
    // shows up here.
    const MotionTables tables(projectFolder() / "art/motion");
    for (const Stand& stand : stands) {
        const Table table = tables.compile(stand.who);
        const Motion& idle = *table.find("idle");
        std::vector<int> keys;
        for (const Key& key : idle.keys)
            keys.push_back(key.frame);
        EXPECT_EQ(keys, stand.keys) << stand.who;
        // The flag stands in the loop's condition, so for the others no part is looked at.
        for (std::size_t part = 0; stand.beginsAtRest && part < idle.keys[0].parts.size(); ++part) {
            for (int property = X; property <= Alpha; ++property)
                EXPECT_NEAR(idle.keys[0].parts[part][property], atRest[property], 0.05)
                    << stand.who << ", part " << part;
        }
    }
    // For each boss, the number of keys in idle and the frame of the last one.
    const std::pair<const char*, std::pair<std::size_t, int>> bosses[] = {
        {"20500", {7, 58}}, {"20501", {5, 26}}, {"20503", {8, 65}}, {"20504", {5, 40}}, {"20505", {5, 64}}};
    for (const auto& [who, keys] : bosses) {
        // Copied, because the table it is found in is gone at the end of this line. A reference
        // would point to nothing.
        const Motion idle = *tables.compile(who).find("idle");
        EXPECT_EQ(std::pair(idle.keys.size(), idle.lastFrame()), keys) << who;
    }
    const Table moth = tables.compile("20011"), wolf = tables.compile("20031");
    std::vector<double> heights;
    for (const Key& key : moth.find("idle")->keys)
        heights.push_back(key.parts[0][Y]);
    // The height of the whole figure at the keys 1, 6, 13 and 18. Up is negative, so the moth
    // rises from 50 to 94 and comes back to where it began.
    EXPECT_EQ(heights, (std::vector<double>{-50, -94, -74, -50}));
    // The wolf stands 20 to the left of the middle at each key, not just at the first.
    for (const Key& key : wolf.find("idle")->keys)
        EXPECT_NEAR(key.parts[0][X], -20, 0.01);
}

// What a hero carries moves with his hand alone, so any weapon fits any hero.
TEST(PeopleTest, WeaponsAtRestLieInTheHand) {
    const MotionTables tables(projectFolder() / "art/motion");
    for (const char* who : {"10001/sword", "10002/bow", "10003/spear", "10004/20402", "10005/rod",
                            "10006/axe", "10007/axe", "10010/whip"}) {
        const Table table = tables.compile(who);
        for (const Key& key : table.find("idle")->keys) {
            for (const char* weapon : {"L_Weapon", "R_Weapon"}) {
                // One further than the skeleton counts, since the first entry in a key is the
                // figure as a whole.
                const Properties& place = key.parts[std::size_t(table.skeleton->find(weapon)) + 1];
                EXPECT_NEAR(place[X], 0, 0.04) << who << " " << weapon;
                EXPECT_NEAR(place[Y], 0, 0.04) << who << " " << weapon;
            }
        }
    }
}

// A motion of one key never takes the place of a hero's own, so nothing may take it for one that does.
TEST(PeopleTest, PlaceholdersHaveNoListOfKeys) {
    const MotionTables tables(projectFolder() / "art/motion");
    struct Case {
        const char* table;
        std::vector<std::string> motions;
    };
    // The names are compared in the order of the table. An empty list demands that this hero has
    // no placeholder at all.
    for (const Case& each : {Case{"common/bow", {"idle"}},
                             {"10001/20401", {"idle", "victory"}},
                             {"10004/20402", {}},
                             {"10011/70402", {"attack", "walk"}}}) {
        const Table table = tables.compile(each.table);
        std::vector<std::string> motions;
        for (const Motion& motion : table.placeholders) {
            motions.push_back(motion.name);
            EXPECT_FALSE(recordOf(motion, *table.standsIn).contains("keylist"));
        }
        EXPECT_EQ(motions, each.motions) << each.table;
    }
}

}  // namespace
