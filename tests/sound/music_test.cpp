/*
 * Checks the composed music, voices and effects from their written sources up to the rendered
 * samples. Short scores and bars written in the tests pin down how notation is read and how
 * sections join, while the project's own files are searched for clashes, missing sounds and badly
 * timed blows. Sources pass through a reader first, and recordings or effects are then rendered
 * with a SoundLibrary loaded from the instruments folder. The tests share only the path of the
 * sound folder, so they can run in any order.
 */
#include "art/sound/composing/music.h"

#include "art/sound/composing/loudness.h"
#include "art/sound/composing/melody.h"
#include "art/sound/composing/speech.h"
#include "art/sound/composing/study.h"
#include "art/sound/composing/synth.h"
#include "tools/folders.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <set>

using namespace composing;

namespace {

const std::filesystem::path soundFolder = projectFolder() / "art/sound";

// The largest step from one sample to the next between `from` and `to`.
float steepest(const Stereo& sound, std::size_t from, std::size_t to) {
    // Only pairs lying wholly within the range count: from 398 to 402 these are the three steps
    // between samples 398 and 401. A range of fewer than two samples gives 0.
    float most = 0;
    for (std::size_t i = from + 1; i < to; ++i)
        most = std::max(most, louder(sound[i] - sound[i - 1]));
    return most;
}

std::string tuneOf(const std::string& bar) {
    // The line is in D, so f and c come out sharp unless the bar says otherwise.
    const Line line{"tune", {"key", "D"}};
    std::string text;
    for (const MelodyNote& note : readMelody(bar, Key(line), 8, line)) {
        char part[40];
        // Each note becomes key@start+length, in the units of the bar. Three significant digits
        // keep triplets comparable: a length of 2/3 prints as 0.667 and a start of 4/3 as 1.33.
        std::snprintf(part, sizeof part, "%s@%.3g+%.3g ", keyName(note.key).c_str(), note.at, note.length);
        text += part;
    }
    return text;
}

}  // namespace

TEST(Music, FlowsFromIntroIntoLoopAndRoundWithoutAStep) {
    SoundLibrary library(soundFolder / "instruments");
    const Score score =
        readScore(pageOf("tempo 180\n"
                         "musician bows strings 0\n"
                         "musician harp harp 0\n"
                         "section Start\nchords | C |\nbows holds 3\n"
                         "section Way\nchords | F |\nbows holds 3\nharp picks | 1 a b c |\n"
                         "section Turn\nchords | G |\nbows holds 3\nharp picks | 1 a b c |\n"
                         "intro Start Turn\nloop Way Turn\n",
                         "test"));
    const Recording recording = record(score, library);
    // The main part is entered twice over: once from the intro and, on each further round, from
    // its own end. Both joins lead to the same beginning.
    for (const Stereo* before : {&recording.intro, &recording.main}) {
        // The join lies between samples 399 and 400 of these 800. Both parts must be at least 400
        // samples long.
        Stereo seam(before->end() - 400, before->end());
        seam.insert(seam.end(), recording.main.begin(), recording.main.begin() + 400);
        // The steps around the join are measured against those of the music just before it, as
        // loud or high notes have steep steps anyway. A fifth more is allowed.
        EXPECT_LE(steepest(seam, 398, 402), 1.2f * steepest(seam, 0, 398));
        EXPECT_GT(louder(seam[399]) + louder(seam[380]), 0.001f) << "silence would join as well";
    }
    for (const Frame& frame : recording.main)
        ASSERT_LT(louder(frame), 0.99f);
}

TEST(Music, ReadsBarsAsTheyAreWritten) {
    // Each bar lasts 8 units. Capitals lie an octave below small letters, an apostrophe raises by
    // an octave and a comma lowers by one. The natural in =c2 c2 also holds for the second c, and
    // ^g is printed under its other name, ab. In d>e the first note takes 1.5 and the second 0.5,
    // and (3 fits three notes into the time of two.
    const std::vector<std::pair<std::string, std::string>> bars = {
        {"f2 F2 c'2 C,2", "f#5@0+2 f#4@2+2 c#6@4+2 c#3@6+2 "},
        {"=c2 c2 _b2 ^g2", "c5@0+2 c5@2+2 bb5@4+2 ab5@6+2 "},
        {"d>e a<b d4", "d5@0+1.5 e5@1.5+0.5 a5@2+0.5 b5@2.5+1.5 d5@4+4 "},
        {"(3dea z2 [da]4", "d5@0+0.667 e5@0.667+0.667 a5@1.33+0.667 d5@4+4 a5@4+4 "},
    };
    for (const auto& [bar, notes] : bars)
        EXPECT_EQ(tuneOf(bar), notes);
    // 4 + 2 makes 6 of the 8 units, and a bar that isn't filled is refused.
    EXPECT_THROW(tuneOf("d4 e2"), std::runtime_error);
}

TEST(Music, NoTuneRubsAgainstItsChords) {
    for (const auto& file : std::filesystem::directory_iterator(soundFolder / "music")) {
        for (const std::string& remark : study(readScore(file.path())))
            EXPECT_FALSE(remark.find(" bar ") != std::string::npos)
                << file.path().filename() << ": " << remark;
    }
}

TEST(Sounds, EverySoundOfTheGameIsDescribed) {
    const std::vector<std::string> effects = {"click",
                                              "ok",
                                              "sell",
                                              "touch",
                                              "newhero",
                                              "chest_open",
                                              "chest_tap",
                                              "ui/title",
                                              "ui/battle",
                                              "ui/equip",
                                              "ui/equip_lvup",
                                              "ui/equip_matset",
                                              "ui/equip_mix",
                                              "ui/equip_sublimation",
                                              "ui/gacha1",
                                              "ui/gacha2",
                                              "ui/gacha4",
                                              "ui/gacha5",
                                              "ui/gacha_get_1",
                                              "ui/gacha_get_2",
                                              "ui/gacha_get_3",
                                              "common/slash",
                                              "common/blade",
                                              "common/blow",
                                              "common/whip",
                                              "common/arrow",
                                              "common/shoot",
                                              "common/bow_askill",
                                              "common/spell",
                                              "common/damage_magic",
                                              "common/cannon",
                                              "common/buff_up",
                                              "common/buff_down",
                                              "common/heal",
                                              "common/askill",
                                              "common/enmax",
                                              "common/break",
                                              "10001/skill1",
                                              "10004/askill",
                                              "10006/askill",
                                              "10009/skill1",
                                              "10010/skill2",
                                              "10011/askill",
                                              "10017/skill2",
                                              "10006/skill2",
                                              "10007/skill2",
                                              "10011/skill2"};
    // A slash in a name is a subfolder, so ui/title is looked for as effects/ui/title.sound.
    for (const std::string& effect : effects)
        EXPECT_TRUE(std::filesystem::exists(soundFolder / "effects" / (effect + ".sound"))) << effect;

    for (int hero = 10001; hero <= 10011; ++hero) {
        const Voice voice = readVoice(readPage(soundFolder / "voices" / (std::to_string(hero) + ".voice")));
        std::set<std::string> names;
        for (const Saying& saying : voice.sayings)
            names.insert(saying.name);
        // The serial has three digits, so hero 10001 needs 10001_001 to 10001_018. Additional
        // sayings do no harm.
        for (int serial = 1; serial <= 18; ++serial) {
            char name[20];
            std::snprintf(name, sizeof name, "%d_%03d", hero, serial);
            EXPECT_TRUE(names.contains(name)) << name;
        }
    }

    // These pieces must have an intro before their loop.
    for (const std::string name : {"M2", "M3", "M4", "M5", "M6", "M8", "M9", "battlewin", "gacha"})
        EXPECT_FALSE(readScore(soundFolder / "music" / (name + ".score")).intro.empty()) << name;
}

TEST(Sounds, WhateverIsAskedForIsDescribed) {
    struct Asking {
        const char *folder, *how, *below;
    };
    int asked = 0;
    // The one group in each pattern is the sound's name, and `below` is the folder where names of
    // that origin live. The skill pattern ignores what follows a # and rejects a name followed by
    // a slash: in "sound 10001/skill1" neither 10001 nor a shorter piece of it can match.
    for (const auto& [folder, how, below] :
         {Asking{"src", R"re("sound/([a-z0-9_/]+)\.wav")re", ""},
          {"data/skills", R"re(^[^#]*\bsound ([a-z0-9_]+)\b(?!/))re", "common"},
          {"localserver/content/scenes", "^sound ([a-z0-9_/]+)$", ""}}) {
        const std::regex pattern(how);
        for (const auto& file :
             std::filesystem::recursive_directory_iterator(soundFolder / "../.." / folder)) {
            std::ifstream lines(file.path());
            std::smatch found;
            // The walk also yields folders, which are passed over here. The match refers to the
            // characters of `line`, so its name must be used before the next line is read.
            for (std::string line; file.is_regular_file() && std::getline(lines, line);) {
                if (!std::regex_search(line, found, pattern)) continue;
                EXPECT_TRUE(
                    std::filesystem::exists(soundFolder / "effects" / below / (found[1].str() + ".sound")))
                    << file.path().filename() << ": " << line;
                asked++;
            }
        }
    }
    // Without this the test would pass if a folder were empty or a pattern no longer matched
    // anything.
    EXPECT_GT(asked, 200);
}

// Late or long ones blur a fight.
TEST(Sounds, BlowsStrikeAtOnceAndAreGone) {
    SoundLibrary library(soundFolder / "instruments");
    for (const std::string name :
         {"slash", "blade", "cleave", "blow", "whip", "shoot", "guard", "damage_magic"}) {
        const Sound sound = library.read(readPage(soundFolder / "effects/common" / (name + ".sound")));
        // Each take is rendered and judged by itself, since one late take would be heard in the
        // fight even if the others are right.
        for (int take = 0; take < sound.takes; ++take) {
            SCOPED_TRACE(name + " " + std::to_string(take + 1));
            const Stereo blow = renderEffect(std::make_shared<const Sound>(takeOf(sound, take)));
            // Times are in seconds. The end is cut to the length of the sound, and a stretch
            // wholly beyond it gives 0, so 10 simply means to the end.
            const auto loudestIn = [&](double from, double to) {
                float most = 0;
                for (std::size_t i = samplesIn(from); i < std::min(samplesIn(to), blow.size()); ++i)
                    most = std::max(most, louder(blow[i]));
                return most;
            };
            const float most = loudestIn(0, 10);
            // Both values are maxima over the same samples, so they are exactly equal only if the
            // peak is reached within the first 15 ms.
            EXPECT_EQ(loudestIn(0, 0.015), most);
            // After 120 ms less than 15% of the peak may remain: with a peak of 0.8, less than
            // 0.12. A silent blow fails too, as 0 isn't less than 0.
            EXPECT_LT(loudestIn(0.12, 10), 0.15 * most);
            EXPECT_LT(most, 0.98);
            // A sound that begins or ends away from zero jumps there, and the jump is heard as a
            // click.
            EXPECT_LT(louder(blow.front()) + louder(blow.back()), 0.001) << "it clicks";
        }
    }
}
