// Bgm: the one music of the game. It fades from track to track; all lengths are frames, 0 is at once. At most
// two streams exist, the one that plays and the one that fades in.
#pragma once

#include "engine/clock.h"
#include "engine/sound.h"

#include <string>

class Bgm {
public:
    Bgm();  // with the stored volume
    ~Bgm();
    Bgm(const Bgm&) = delete;
    Bgm& operator=(const Bgm&) = delete;

    double defVolume = 1;  // what the battle's pause menu sets when music is switched on
    double volume = 1;     // of tracks that start from now on
    // The latest request, so that asking for it again does nothing. Set it to "" to ask anew.
    std::string filename;

    // Fades over to an endless track. A missing file leaves the present one, faded in anew.
    void loadPlay(const std::string& file, int frames = 20);
    // The intro once, then the loop without end and without a gap.
    void loadPlayABLoop(const std::string& intro, const std::string& loop, int frames = 20);
    // Makes the track ready for `play`, which fades over to it.
    void load(const std::string& file);
    // Fades to silence; the track runs on and `play` fades it in again. At once: ends it.
    void stop(int frames = 100);
    void play(int frames = 100);
    // The loudness of the music that plays, without touching `volume`.
    void volchange(double level);
    void free();

    bool isPlay() const { return isPlaying(playing_); }
    bool isFade() const { return fader_ != 0; }

private:
    void fadeTo(Playing next, int frames);
    void startFade(int frames);
    void fade();
    void fadeFinish();

    std::string loaded_;  // waits for `play`
    Playing playing_ = 0, next_ = 0;
    int fadeFrames_ = 0, framesLeft_ = 0;  // in frames: the whole and the rest
    double oldVolume_ = 0;                 // of the outgoing track when the fade began
    FrameListener fader_ = 0;
};

// Plays the track that the master record gives a screen: "home", "map", "hero", "party", "gacha", "crusade",
// "kingdom". Without an entry the music stays.
void checkBGM(const std::string& key, int frames = 100);
// The campaign's map. A chapter may have a track of its own, "map2"; the others share "map".
void playMapMusic(int chapter);
// The music of a fight, at once. M2 to M9 play an intro first and then their loop.
void bgmPlayFunc(const std::string& bgmName);
