/*
 * Plays sounds and music into a recording and reads the outcome off the mixed samples. The fixture
 * empties the folder, points the engine at it and starts the sound before it records, and the
 * tests then write the tones they need. A tone holds one level throughout, so a single sample
 * tells how loud the mix was at that moment. The sound moves on only while run steps it, so the
 * tests need no real time for what they hear.
 */
#include "engine/sound.h"

#include "engine/files.h"
#include "engine/steps.h"
#include "tests/engine/folder.h"
#include "tests/engine/tone.h"
#include "tests/faults.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int rate = toneRate;
const std::filesystem::path folder = testFolder("sound");

class Sound : public testing::Test {
protected:
    Sound() {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        setFolders({folder, folder, folder});
        steps::startSound(false);
        recordSound(true);
    }
    ~Sound() override { steps::endSound(); }

    // Passes time in steps of a sixtieth of a second and rounds up to whole steps.
    void run(double ms) {
        for (double done = 0; done < ms; done += 1000.0 / 60)
            steps::advanceSound(1000.0 / 60);
    }
    // The level that was heard at that moment.
    double levelAt(double seconds) const { return recordedSound()[std::size_t(seconds * rate) * 2]; }
};

}  // namespace

TEST_F(Sound, TheLoopFollowsTheIntroWithoutAGap) {
    writeTone(folder / "intro.wav", 0.25, 0.6);
    writeTone(folder / "loop.wav", 0.5, 0.37);
    int followed = 0;
    // The loop's 0.37 s starts over several times within the 2.5 s, yet onFollow may be called
    // only once, when the intro hands over.
    playMusic({.file = "intro.wav", .follower = "loop.wav", .onFollow = [&] { followed++; }});
    run(2500);
    EXPECT_NEAR(levelAt(0.59), 0.25, 0.01);
    const auto& samples = recordedSound();
    double steepest = 0;
    // Samples lie in pairs, so i * 2 - 2 is the same channel one moment earlier. A bare jump from
    // 0.25 to 0.5 would be a step of 0.25, far over the limit of 0.01, so the change has to be
    // spread over several samples.
    for (std::size_t i = rate / 10; i < 2 * rate; i++) {
        ASSERT_GT(samples[i * 2], 0.24) << "silence after " << double(i) / rate << " s";
        steepest = std::max<double>(steepest, std::abs(samples[i * 2] - samples[i * 2 - 2]));
    }
    EXPECT_LT(steepest, 0.01) << "it clicks where they meet";
    EXPECT_NEAR(levelAt(0.61), 0.5, 0.01);
    EXPECT_NEAR(levelAt(2), 0.5, 0.01);
    EXPECT_EQ(followed, 1);
}

TEST_F(Sound, OnlyTheEndOfAMusicReportsItsEnd) {
    writeTone(folder / "short.wav", 0.5, 0.3);
    int ends = 0;
    Playing stopped = playMusic({.file = "short.wav", .onEnd = [&] { ends++; }});
    run(100);
    stop(stopped);
    // Runs past the 0.3 s at which the stopped music would have ended by itself.
    run(500);
    EXPECT_EQ(ends, 0);
    playMusic({.file = "short.wav", .onEnd = [&] { ends++; }});
    run(500);
    EXPECT_EQ(ends, 1);
}

TEST_F(Sound, AHandleNamesOnePlaying) {
    writeTone(folder / "click.wav", 0.5, 0.1);
    auto click = loadSound("click.wav");
    Playing first = play(click, 1);
    run(300);
    EXPECT_FALSE(isPlaying(first));
    Playing second = play(click, 1);
    // The first handle is out of date here, and the same sound plays again under the second.
    // Neither call may reach it: a fade of 1 ms would be over within the next 50 ms.
    stop(first);
    fadeOut(first, 1);
    run(50);
    EXPECT_TRUE(isPlaying(second));
}

TEST_F(Sound, RepeatsFadesAndVolumes) {
    writeTone(folder / "tone.wav", 0.5, 0.2);
    auto tone = loadSound("tone.wav");
    play(tone, 0.5, 2);
    run(1000);
    EXPECT_NEAR(levelAt(0.5), 0.25, 0.01);  // three times 0.2 s at half the volume
    EXPECT_NEAR(levelAt(0.7), 0, 0.001);
    // Begins a new recording, so the moments below count from here. The fade runs from 0.5 s to
    // 0.9 s, and at 0.7 s half of the level 0.5 is left.
    recordSound(true);
    Playing endless = play(tone, 1, -1);
    run(500);
    fadeOut(endless, 400);
    run(600);
    EXPECT_NEAR(levelAt(0.7), 0.25, 0.03);
    EXPECT_FALSE(isPlaying(endless));
}

TEST_F(Sound, ALongSoundRepeatsLikeAShortOne) {
    writeTone(folder / "long.wav", 0.5, 6);
    // One repeat makes two times 6 s, so the tone still sounds at 11.9 s and is gone at 12.1 s.
    Playing sound = play(loadSound("long.wav"), 0.5, 1);
    run(12500);
    EXPECT_NEAR(levelAt(0.1), 0.25, 0.01);
    EXPECT_NEAR(levelAt(11.9), 0.25, 0.01);
    EXPECT_NEAR(levelAt(12.1), 0, 0.001);
    EXPECT_FALSE(isPlaying(sound));
}

TEST_F(Sound, WhatPlaysGoesOnWhenTheDeviceChanges) {
    writeTone(folder / "tone.wav", 0.5, 1);
    int ends = 0;
    Playing sound = play(loadSound("tone.wav"), 0.5), endless = play(loadSound("tone.wav"), 0.25, -1);
    Playing music = playMusic({.file = "tone.wav", .volume = 0.25, .loop = true, .onEnd = [&] { ends++; }});
    run(600);
    // Starting again stands for the change of device. The single sound has played 0.6 s of its 1
    // s, so it lives through the next 300 ms and ends in the 200 ms after them.
    steps::startSound(false);
    recordSound(true);
    run(300);
    // The three together: 0.5 * 0.5 + 0.5 * 0.25 + 0.5 * 0.25 = 0.5.
    EXPECT_NEAR(levelAt(0.1), 0.5, 0.01);
    EXPECT_TRUE(isPlaying(sound));
    run(200);
    EXPECT_FALSE(isPlaying(sound)) << "it is over after its length";
    EXPECT_TRUE(isPlaying(endless));
    EXPECT_TRUE(isPlaying(music));
    EXPECT_EQ(ends, 0);
}

TEST_F(Sound, DamageBehindTheFirstBytesEndsNothing) {
    mayReport("damaged sound");
    writeTone(folder / "whole.wav", 0.5, 0.2);
    writeTone(folder / "cut.wav", 0.5, 1, SF_FORMAT_FLAC);
    std::string bytes = *readFile(folder / "cut.wav");
    writeFile(folder / "cut.wav", bytes.substr(0, bytes.find("\xff\xf8")));  // the first samples' mark
    EXPECT_FALSE(loadSound("cut.wav"));
    EXPECT_EQ(playMusic({.file = "cut.wav", .loop = true}), 0u);
    int ends = 0;
    // The follower can't be played, so the music is over when whole.wav is, and onEnd still comes
    // once.
    playMusic({.file = "whole.wav", .follower = "cut.wav", .onEnd = [&] { ends++; }});
    run(400);
    EXPECT_EQ(ends, 1);
}

TEST_F(Sound, AShortLoopOfManyChannelsDoesNotHoldTheGameUp) {
    // The product 1.5 is cut to one sample for each channel; a plain 1 / rate might be rounded to
    // none. Half a second then takes 22050 rounds of the loop.
    writeTone(folder / "tiny.wav", 0.5, 1.5 / rate, SF_FORMAT_WAV, 256);
    // Counts processor time, so a busy machine doesn't spoil the measurement.
    std::clock_t start = std::clock();
    EXPECT_NE(playMusic({.file = "tiny.wav", .loop = true}), 0u);
    run(500);
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
    EXPECT_NEAR(levelAt(0.4), 0.5, 0.01);
}

TEST_F(Sound, MissingAndDamagedFilesAreSilent) {
    mayReport("damaged sound");
    std::ofstream(folder / "bad.wav") << "RIFFnonsense";
    EXPECT_FALSE(loadSound("missing.wav"));
    EXPECT_FALSE(loadSound("bad.wav"));
    EXPECT_FALSE(loadSound("../sound/bad.wav"));
    EXPECT_EQ(playMusic({.file = "missing.wav"}), 0u);
    EXPECT_EQ(play(nullptr, 1), 0u);
    EXPECT_EQ(missingAssets().front(), "missing.wav");
}

TEST_F(Sound, ManyAtOnceDoNotCrackle) {
    writeTone(folder / "loud.wav", 0.8, 0.5);
    // Five times 0.8 adds up to 4, while a sample may reach 1 at most. The mix must be held down
    // without becoming quieter than one of the sounds alone.
    for (int i = 0; i < 5; i++)
        play(loadSound("loud.wav"), 1);
    run(400);
    EXPECT_GT(levelAt(0.3), 0.8);
    for (float sample : recordedSound())
        ASSERT_LE(sample, 1.0F);
}
