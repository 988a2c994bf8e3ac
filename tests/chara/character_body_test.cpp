/*
 * Builds figures from small skeleton, motion and picture files and reads back the tree of groups
 * and images that they show. The rock tests let a motion clock count frames and hand it to the
 * body's show, which poses the parts; the milliseconds given to show drive only turns, fades and
 * runs of pictures. The usual order is make, start, endBlend, then frames. The wardrobe tests need
 * no clock: they build a body and list its pictures from back to front.
 */
#include "chara/character_body.h"

#include "tests/chara/puppets.h"
#include "tests/faults.h"

namespace {

// The rock's head hangs from its body, its arm from there too, but behind it.
const std::string rock = R"({"path": "Rock", "layer": [
    {"name": "arm", "groupParams": {"x": 30, "y": -50, "p": 2}, "imgParams": {"x": 4, "y": 0, "xScale": 1}},
    {"name": "body", "groupParams": {"x": 10, "y": -20, "p": 0}, "imgParams": {"x": 0, "y": 0, "xScale": 1}},
    {"name": "head", "groupParams": {"x": 10, "y": -60, "p": 2}, "imgParams": {"x": 0, "y": -10, "xScale": 2}}]})";

// Is the clock's host itself, so no time passes unless a test says so. A blend stays open until
// endBlend is called, however many frames are played. Body and clock are empty until make has
// filled them.
class RockTest : public PuppetTest, public MotionHost {
protected:
    RockTest() {
        write("20017/c_data", rock);
        draw({"Rock/arm", "Rock/body", "Rock/head", "Rock/head1", "Rock/head2", "Rock/head3"});
    }

    // The motions have to be on disk before motionsOf reads them; the skeleton was written by the
    // constructor.
    void make(const std::string& motions) {
        write("20017/m_data", motions);
        FigureKind kind = {.id = "20017"};
        body.emplace(stage(), Figure{.kind = kind});
        clock.emplace(*this, motionsOf(kind));
    }
    // Only keeps the number, which endBlend hands back to tell the clock which blend is over.
    void beginBlend(MotionClock&, std::uint32_t start) override { blend = start; }

    // A change takes effect with the next frame played, so all three calls are needed to see the
    // motion's first frame. It stays at that frame until endBlend.
    void start(const std::string& motion) {
        clock->change(motion);
        clock->playFrame();
        body->show(*clock, 0);
    }
    void endBlend() {
        clock->endBlend(blend);
        body->show(*clock, 0);
    }
    // With 0 milliseconds the motion goes on frame by frame while fades and runs of pictures stand
    // still.
    void frames(int count, double ms = 0) {
        for (int i = 0; i < count; i++) {
            clock->playFrame();
            body->show(*clock, ms);
        }
    }
    // By the name of its picture.
    Group& part(const std::string& name) { return *find(body->group(), name)->parent(); }
    // Searches depth first and returns null if the picture isn't on show. The function part relies
    // on finding it, so it can't be asked for a head that wears another picture just then.
    static Ref<Image> find(const Ref<Group>& group, const std::string& name) {
        for (const auto& child : group->children()) {
            auto image = std::dynamic_pointer_cast<Image>(child);
            if (image && image->file() == "image/document/Rock/" + name + ".png") return image;
            if (auto inner = std::dynamic_pointer_cast<Group>(child))
                if (auto found = find(inner, name)) return found;
        }
        return nullptr;
    }

    std::optional<CharacterBody> body;
    std::optional<MotionClock> clock;
    std::uint32_t blend = 0;
};

TEST_F(RockTest, HangsItsPartsFromEachOther) {
    make(R"({"idle": {"loop": 1, "keylist": [1], "keyframe": {"1": {"index": 1, "parts": {}}}}})");
    EXPECT_EQ(shown(body->group()), "Rock/arm Rock/body Rock/head");
    // On the screen the arm is at (30 + 4) / 2 = 17 and -50 / 2 = -25.
    Point arm = find(body->group(), "arm")->toScreen({0, 0});
    EXPECT_EQ(arm.x, 17);  // half of what the skeleton says
    EXPECT_EQ(arm.y, -25);
    // The groups themselves aren't halved and count from the part they hang from, which p names by
    // its place in the list, starting at 1: 10 - 10 = 0 and -60 + 20 = -40.
    EXPECT_EQ(part("head").x, 0);
    EXPECT_EQ(part("head").y, -40);
    EXPECT_EQ(find(body->group(), "head")->xScale, 2);
}

TEST_F(RockTest, MovesInStraightLinesBetweenItsKeys) {
    make(R"({"idle": {"loop": 1, "keylist": [1, 11, 21], "keyframe": {
        "1": {"index": 1, "parts": {"body": {"x": 4, "rotation": 0, "xScale": 0.5}, "head": {"y": 6}}},
        "11": {"index": 11, "parts": {"body": {"rotation": 20, "alpha": 0, "xScale": 0.5}, "arm": {"x": 3}}},
        "21": {"index": 21, "parts": {"body": {"x": 8, "yScale": -1}}}}}})");
    start("idle");
    endBlend();
    EXPECT_EQ(part("body").xScale, 1) << "nothing is squeezed in the first frame";
    // The second frame: both keys say 0.5, so there is nothing between them to work out.
    frames(1);
    EXPECT_EQ(part("body").xScale, 0.5);
    frames(4);  // the sixth, half way
    Group& rocks = part("body");
    // Frame 6 lies 5 of 10 frames after the first key, so every value is the mean of both. What a
    // key doesn't say counts as rest: 0 for places, 1 for alpha.
    EXPECT_EQ(rocks.rotation, 10);
    EXPECT_EQ(rocks.x, 10 + 2) << "only the first key says x";
    EXPECT_EQ(rocks.alpha, 0.5) << "only the second key says alpha";
    EXPECT_EQ(part("head").y, -40 + 3);
    EXPECT_EQ(part("arm").x, 20) << "a part that the first key leaves out waits for its own";
    frames(5);
    EXPECT_EQ(part("arm").x, 23);
    // Frame 16, half way from 11 to 21. The height goes from 1 to -1 and would be 0 here; the arm
    // goes back from 3 to 0.
    frames(5);
    EXPECT_EQ(part("body").yScale, 0.001f) << "nothing is ever flat";
    EXPECT_EQ(part("arm").x, 21.5);
    // Key 11 doesn't name the head, so it keeps what frame 10 gave it: 6 * (1 - 9 / 10) = 0.6.
    EXPECT_NEAR(part("head").y, -40 + 0.6, 1e-5) << "nobody moves it any more";
}

TEST_F(RockTest, TurnsIntoANewMotionWithinFortyMilliseconds) {
    make(R"({"idle": {"loop": 1, "keylist": [1], "keyframe": {
            "1": {"index": 1, "parts": {"head": {"rotation": 10, "xScale": 0.001}, "base": {"rotation": 5}}}}},
        "attack": {"keylist": [1, 9], "keyframe": {
            "1": {"index": 1, "parts": {"head": {"x": 7, "rotation": 50}, "base": {"y": -40}}},
            "9": {"index": 9, "parts": {"head": {"x": 7}}}}}})");
    clock->change("idle");
    body->show(*clock, 0);
    EXPECT_EQ(part("head").rotation, 10) << "who appears has no pose to come from";
    clock->playFrame();
    endBlend();
    clock->change("attack");
    body->show(*clock, 17);
    EXPECT_EQ(part("head").rotation, 10) << "it begins with the host's next frame";
    clock->playFrame();
    body->show(*clock, 17);
    // Places jump at once and only rotations turn. These 17 milliseconds don't count, as the turn
    // starts with this very call.
    EXPECT_EQ(part("head").x, 7);
    EXPECT_EQ(part("head").rotation, 10);
    // The parent of the body carries what the motion says of the base, and its 5 degrees are
    // dropped at once.
    EXPECT_EQ(part("body").parent()->rotation, 0);
    body->show(*clock, 20);
    // 20 of 40 milliseconds: half way from 10 to 50.
    EXPECT_EQ(part("head").rotation, 30);
    body->show(*clock, 0);
    EXPECT_EQ(part("head").rotation, 30) << "a held fight holds it";
    endBlend();
    EXPECT_EQ(part("head").rotation, 50);
    EXPECT_EQ(part("head").xScale, 1) << "squeezed by the last motion, not mentioned by this one";
    // Half of the -40 that the motion gives the base.
    EXPECT_EQ(body->offset().y, -20);
    EXPECT_EQ(body->shadow(), 0.5);
}

TEST_F(RockTest, ShowsOtherPicturesWhenAKeySaysSo) {
    mayReport("no picture 9");
    make(R"({"idle": {"loop": 1, "keylist": [1, 3, 5, 7], "keyframe": {
        "1": {"index": 1, "parts": {}, "img": {"head": {"type": "", "min": 0}}},
        "3": {"index": 3, "parts": {}, "img": {"head": {"type": "parts", "min": 1, "spd": 100, "max": 3}}},
        "5": {"index": 5, "parts": {}, "img": {"head": {"type": ""}}},
        "7": {"index": 7, "parts": {}, "img": {"head": {"type": "", "min": 9}}}}}})");
    start("idle");
    endBlend();
    frames(2);
    // The head is drawn last, so its name follows the last slash. An effect in front of him would
    // break this.
    auto head = [&] {
        std::string all = shown(body->group());
        return all.substr(all.rfind('/') + 1);
    };
    std::string run;
    // Each picture lasts 100 milliseconds and each turn adds 50, so every one is read twice: 1, 2,
    // 3 and then 1 again.
    for (int i = 0; i < 8; i++) {
        run += head().back();
        body->show(*clock, 50);
    }
    EXPECT_EQ(run, "11223311");
    // Frame 5 names no picture, which stops the run where it is. After 400 milliseconds that is
    // the second.
    frames(2, 0);
    EXPECT_EQ(head(), "head2");
    body->show(*clock, 500);
    EXPECT_EQ(head(), "head2") << "the run has ended";
    frames(2);
    EXPECT_EQ(head(), "head2") << "a picture that nobody drew leaves him his head";
    frames(1);
    EXPECT_EQ(head(), "head2");
    // Frame 8 held the pose of the last key for one frame more; this one is back under the first
    // key, which asks for picture 0, the plain head.
    frames(1);
    EXPECT_EQ(head(), "head") << "the loop goes on from its first key";
}

TEST_F(RockTest, LetsEffectsComeAndFadeWithTheMotion) {
    draw({"effect/effect7_1", "effect/effect7_2"});
    make(R"({"idle": {"loop": 1, "keylist": [1], "keyframe": {"1": {"index": 1, "parts": {}}}},
        "attack": {"keylist": [1, 5, 9], "keyframe": {
            "1": {"index": 1, "parts": {}},
            "5": {"index": 5, "parts": {}, "effects": {"flash": {"imgno": 7, "depth": 0, "x": 10, "alpha": 1}}},
            "9": {"index": 9, "parts": {}, "effects": {"flash": {"imgno": 7, "depth": 0, "x": 30}},
                "img": {"flash": {"type": "effects", "min": 2}}}}},
        "skill1": {"keylist": [1, 2], "keyframe": {
            "1": {"index": 1, "parts": {}},
            "2": {"index": 2, "parts": {}, "effects": {"spark": {"imgno": 7, "depth": 1, "alpha": 1}}}}}})");
    start("attack");
    endBlend();
    // Frame 7, half way between the keys 5 and 9, so x is the mean of 10 and 30. Depth 0 puts the
    // flash behind the body, depth 1 the spark in front.
    frames(6);
    EXPECT_EQ(shown(body->group()), "effect/effect7_1 Rock/arm Rock/body Rock/head");
    // Held here so that it can still be asked once the body has let go of it.
    auto flash = std::dynamic_pointer_cast<Group>(
        std::dynamic_pointer_cast<Group>(body->group()->children()[0])->children()[0]);
    EXPECT_EQ(flash->x, 20);
    frames(2);
    EXPECT_EQ(shown(body->group()), "effect/effect7_2 Rock/arm Rock/body Rock/head");
    start("idle");
    // A motion without the effect fades it out within 100 milliseconds.
    body->show(*clock, 50);
    EXPECT_EQ(flash->alpha, 0.5);
    body->show(*clock, 50);
    EXPECT_TRUE(flash->ended());
    start("skill1");
    endBlend();
    frames(2);
    EXPECT_EQ(shown(body->group()), "Rock/arm Rock/body Rock/head effect/effect7_1") << "no picture changes";
}

TEST_F(RockTest, CatchesUpWhenFramesWereNotShown) {
    make(R"({"idle": {"loop": 1, "keylist": [1, 4, 9], "keyframe": {
        "1": {"index": 1, "parts": {"head": {"x": 0}}},
        "4": {"index": 4, "parts": {"head": {"x": 0}}, "img": {"head": {"type": "", "min": 1}}},
        "9": {"index": 9, "parts": {"head": {"x": 10}}}}}})");
    clock->change("idle");
    // The blend holds the clock at frame 1, so these three add nothing and the six below lead to
    // frame 7.
    for (int i = 0; i < 3; i++)
        clock->playFrame();
    clock->endBlend(blend);
    for (int i = 0; i < 6; i++)
        clock->playFrame();
    body->show(*clock, 100);
    // From key 4 to key 9 the head goes 10 * 3 / 5 = 6. The picture of key 4 is there too, though
    // that frame was never shown.
    EXPECT_EQ(part("head").x, 6);
    EXPECT_EQ(shown(body->group()), "Rock/arm Rock/body Rock/head1");
}

TEST_F(RockTest, StandsWithoutMotionsOrPictures) {
    mayReport("missing character data");
    mayReport("missing picture of a figure");
    std::filesystem::remove_all(folder / "documents/downloads/image");
    // Nothing was written for 20018, so the skeleton he stands in is that of 20017.
    body.emplace(stage(), Figure{.kind = {.id = "20018"}});
    clock.emplace(*this, motionsOf({.id = "20018"}));
    start("attack");
    endBlend();
    frames(100);
    EXPECT_EQ(clock->name(), "idle");
    EXPECT_EQ(body->folder(), "image/document/Rock") << "his kin lends him the body";
}

// What each part of a fighter shows, by what he wears.
class WardrobeTest : public PuppetTest {
protected:
    // The order of the layers is the order of drawing. The four weapon layers have no picture of
    // their own and stay empty on the unarmed.
    WardrobeTest() {
        std::string layers;
        for (const char* name : {"L_Weapon", "Larm", "L_WeaponB", "Head", "HeadB", "R_Weapon", "R_WeaponB"})
            layers += (layers.empty() ? "" : ",") + std::string(R"({"name": ")") + name +
                      R"(", "groupParams": {"x": 0, "y": 0, "p": 0}, "imgParams": {"x": 0, "y": 0}})";
        write("10004/c_data", R"({"path": "04", "layer": [)" + layers + "]}");
        draw({"04/Larm", "04/Head", "04/HeadB"});
    }
    // Builds a new body on every call, so the pictures are looked for anew.
    std::string dressed(const Figure& figure) {
        return shown(CharacterBody(Group::make(stage()), figure).group());
    }
};

TEST_F(WardrobeTest, TakesThePicturesOfWhatIsWorn) {
    mayReport("missing");
    draw({"weapon/20005", "weapon/40001", "weapon/40002_b", "weapon/40002_a", "weapon/arrow",
          "weapon/70001_l", "weapon/70001", "equipment/1010001/Larm", "equipment/1010002/Larm",
          "equipment/1010002/Larm_f", "equipment/2010001"});
    FigureKind blade = {"10004", "blade", 20005}, bow = {"10004", "bow", 40001},
               ownArrow = {"10004", "bow", 40002}, knuckle = {"10004", "knuckle", 70001}, unarmed = {"10004"};
    // An _f picture is taken for women where there is one, else the plain one. Worn things replace
    // the figure's own part even if their picture is missing: 1010003 leaves no arm at all.
    const std::pair<Figure, std::string> cases[] = {
        {{unarmed}, "04/Larm 04/Head 04/HeadB"},
        {{blade}, "weapon/20005 04/Larm 04/Head 04/HeadB weapon/20005"},
        {{bow}, "weapon/40001 04/Larm 04/Head 04/HeadB weapon/arrow"},
        {{ownArrow}, "weapon/40002_b 04/Larm 04/Head 04/HeadB weapon/40002_a"},
        {{knuckle}, "weapon/70001 04/Larm weapon/70001_l 04/Head 04/HeadB weapon/70001 weapon/70001"},
        {{unarmed, 1010001, 0, 'f'}, "equipment/1010001/Larm 04/Head 04/HeadB"},
        {{unarmed, 1010002, 0, 'f'}, "equipment/1010002/Larm_f 04/Head 04/HeadB"},
        {{unarmed, 1010002, 0, 'm'}, "equipment/1010002/Larm 04/Head 04/HeadB"},
        {{unarmed, 1010003, 2010001}, "04/Head equipment/2010001"},
    };
    for (const auto& [figure, pictures] : cases)
        EXPECT_EQ(dressed(figure), pictures);
}

TEST_F(WardrobeTest, ShowsTheSecondBladeOnlyWhereTheFirstOneIsHeldOnTheLeft) {
    mayReport("missing character data");
    draw({"weapon/20402", "weapon/20402_s"});
    // The motions of the blade leave the left weapon in sight, so the right hand gets the _s
    // picture. Those of the sword hide it with alpha 0, and the right hand gets the first blade.
    write("10004/blade/m_data", R"({"idle": {"keylist": [1], "keyframe": {
        "1": {"index": 1, "parts": {"L_Weapon": {"x": 1}}}}}})");
    write("10004/sword/m_data", R"({"idle": {"keylist": [1], "keyframe": {
        "1": {"index": 1, "parts": {"L_Weapon": {"alpha": 0}}}}}})");
    EXPECT_EQ(dressed({{"10004", "blade", 20402}}),
              "weapon/20402 04/Larm 04/Head 04/HeadB weapon/20402_s weapon/20402_s");
    EXPECT_EQ(dressed({{"10004", "sword", 20402}}), "weapon/20402 04/Larm 04/Head 04/HeadB weapon/20402");
}

TEST_F(WardrobeTest, FindsPicturesThatWereDownloadedMeanwhile) {
    mayReport("missing");
    EXPECT_EQ(dressed({{"10004"}, 0, 2010009}), "04/Larm 04/Head");
    draw({"equipment/2010009"});
    // The first miss must not be remembered, or this picture would stay away.
    EXPECT_EQ(dressed({{"10004"}, 0, 2010009}), "04/Larm 04/Head equipment/2010009");
}

}  // namespace
