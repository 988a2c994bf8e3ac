/*
 * Checks the music by listening: tests write tones of known level, play them and compare the
 * recorded samples with the level expected. Requests go to the player directly or through helpers
 * that choose a track by screen, chapter or name. The player's filename shows the latest request,
 * while the samples show what really sounds, and the two can differ during fades or after a stop.
 */
#include "shell/bgm.h"

#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/services.h"
#include "shell/small_files.h"
#include "tests/engine/tone.h"
#include "tests/shell/small_game.h"

namespace {

class MusicService : public SmallGame {
protected:
    // Refers to the game's own player, so helpers that are handed no player act on the same one.
    // The levels 0.5 and 0.25 tell the two tracks apart.
    MusicService() : bgm(*gm->bgm) {
        tone("one", 0.5, 3);
        tone("two", 0.25, 3);
    }

    void tone(const std::string& name, double level, double seconds) {
        writeTone(folder / "documents/downloads/bgm" / (name + ".wav"), level, seconds);
    }
    // What is heard at the end of the latest frame.
    double heard() {
        // Recording must be on before the frame runs, since back() needs at least one sample.
        recordSound(true);
        frames(1);
        return recordedSound().back();
    }

    Bgm& bgm;
};

}  // namespace

TEST_F(MusicService, FadesOverInEqualSteps) {
    bgm.loadPlay("bgm/one.wav", 0);
    EXPECT_NEAR(heard(), 0.5, 0.01);
    bgm.loadPlay("bgm/two.wav", 40);
    // About halfway through 40 steps both tracks count half: 0.5 * 0.5 + 0.5 * 0.25 = 0.375.
    frames(20);
    EXPECT_NEAR(heard(), 0.375, 0.01);
    EXPECT_EQ(framesUntil([this] { return !bgm.isFade(); }), 20);
    EXPECT_NEAR(heard(), 0.25, 0.01);
}

TEST_F(MusicService, FadesOutAndInAgainWithoutStartingAnew) {
    tone("long", 0.5, 1);
    bgm.loadPlay("bgm/long.wav", 0);
    bgm.stop(20);
    frames(25);
    EXPECT_NEAR(heard(), 0, 0.001);
    EXPECT_TRUE(bgm.isPlay());
    bgm.loadPlay("bgm/long.wav", 0);  // still the latest request
    EXPECT_NEAR(heard(), 0, 0.001);
    bgm.play(10);
    frames(12);
    EXPECT_NEAR(heard(), 0.5, 0.01);
    bgm.stop(10);
    frames(12);
    bgm.loadPlay("bgm/two.wav", 40);
    // With the frame in heard() this is step 5 of 40, so the new track reaches about 0.25 * 5 / 40
    // = 0.03.
    frames(4);
    EXPECT_LT(heard(), 0.05);  // what was faded out does not swell again
    bgm.stop(0);
    EXPECT_FALSE(bgm.isPlay());
    EXPECT_EQ(bgm.filename, "");
}

// The screen to which a message leads may have the music of the one before.
TEST_F(MusicService, BeginsAnewForWhoeverIsSentAway) {
    services.showAlert = [](const std::string&, const std::vector<std::string>&,
                            std::function<void(int)> onSelect) { onSelect(0); };
    bgm.loadPlay("bgm/one.wav", 0);
    alertJump("message", "b");
    frames(20);
    // The same file must sound again here; a player that still held the old request would take it
    // for already playing.
    bgm.loadPlay("bgm/one.wav", 0);
    EXPECT_NEAR(heard(), 0.5, 0.01);
}

TEST_F(MusicService, ALoadedTrackWaitsForItsCall) {
    bgm.loadPlay("bgm/one.wav", 0);
    bgm.load("bgm/two.wav");
    frames(30);
    EXPECT_NEAR(heard(), 0.5, 0.01);
    bgm.play(10);
    frames(12);
    EXPECT_NEAR(heard(), 0.25, 0.01);
    bgm.load("bgm/one.wav");
    bgm.free();
    bgm.play(0);
    EXPECT_NEAR(heard(), 0, 0.001);  // nothing waits any more
}

TEST_F(MusicService, TheLoopFollowsTheIntroWithoutAGapAndStaysAsLoud) {
    tone("win", 0.5, 0.8);
    tone("win_Loop", 0.25, 0.5);
    recordSound(true);
    bgm.loadPlayABLoop("bgm/win.wav", "bgm/win_Loop.wav", 0);
    // Half a second at 60 frames a second, so the second request falls inside the intro of 0.8 s.
    // The 150 frames in all last 2.5 s and cross the seam into the loop and those between its
    // passes.
    frames(30);
    std::string request = bgm.filename;
    bgm.loadPlayABLoop("bgm/win.wav", "bgm/win_Loop.wav", 0);
    bgm.volchange(0.5);
    frames(120);
    const auto& samples = recordedSound();
    // Samples lie in pairs, one per channel, and the first tenth of a second is skipped. The
    // quietest part is the loop at half volume, 0.25 * 0.5 = 0.125, just above the bound.
    for (std::size_t i = toneRate / 10; i < samples.size() / 2; i++)
        ASSERT_GT(samples[i * 2], 0.12) << "silence after " << double(i) / toneRate << " s";
    EXPECT_NEAR(samples.back(), 0.125, 0.01);
    EXPECT_NE(bgm.filename, request);  // asked for again, the intro would play
}

TEST_F(MusicService, AFightGoesOnFromItsIntroIntoItsLoop) {
    tone("M3", 0.5, 0.5);
    tone("M3_Loop", 0.25, 1);
    bgmPlayFunc("M3");
    EXPECT_NEAR(heard(), 0.5, 0.01);
    frames(90);
    EXPECT_NEAR(heard(), 0.25, 0.01);
    bgmPlayFunc("one");  // without an intro
    // More than three seconds, longer than the tone, so sound at the end means the track repeats.
    frames(200);
    EXPECT_NEAR(heard(), 0.5, 0.01);
}

TEST_F(MusicService, AMissingFileLeavesThePresentMusic) {
    bgm.loadPlay("bgm/one.wav", 0);
    bgm.loadPlay("bgm/none.wav", 10);
    frames(12);
    EXPECT_NEAR(heard(), 0.5, 0.01);
}

TEST_F(MusicService, TheMasterRecordNamesTheTrackOfAScreen) {
    checkBGM("home", 1);
    EXPECT_EQ(bgm.filename, "");
    game.APPMASTERS = Value::object({{"bgm", "{\"home\":\"one\",\"map\":\"\"}"}});
    checkBGM("home", 1);
    EXPECT_EQ(bgm.filename, "bgm/one.wav");
    // An empty name and a screen without an entry both leave the track as it is.
    checkBGM("map", 1);
    checkBGM("hero", 1);
    EXPECT_EQ(bgm.filename, "bgm/one.wav");
}

TEST_F(MusicService, AChapterOfTheMapMayHaveItsOwnTrack) {
    game.APPMASTERS = Value::object({{"bgm", "{\"map\":\"one\",\"map2\":\"two\"}"}});
    playMapMusic(2);
    EXPECT_EQ(bgm.filename, "bgm/two.wav");
    // There is no map1 entry, so chapter 1 falls back to map.
    playMapMusic(1);
    EXPECT_EQ(bgm.filename, "bgm/one.wav");
}

TEST_F(MusicService, StoredVolumesHoldAndDamagedOnesAreFull) {
    // Saved first because a player reads its volume when it is constructed.
    dataSaveSys("bgmVol", 0);
    Bgm silent;
    silent.loadPlay("bgm/one.wav", 0);
    EXPECT_NEAR(heard(), 0, 0.001);
    silent.volchange(silent.volume = 1);
    frames(10);  // the limiter rounds a sudden start
    EXPECT_NEAR(heard(), 0.5, 0.01);
    dataSaveSys("bgmVol", "loud");
    EXPECT_EQ(Bgm().volume, 1);
}
