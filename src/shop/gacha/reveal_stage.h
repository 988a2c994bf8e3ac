// RevealStage: the place where a draw is shown: a chamber with a magic circle that turns on its floor, and
// the chest. Its units are its own; (0, 0) is where the chest stands, and up is negative.
//
// A show is a list of steps, each so many ms from now: `stage->at(200, [=] { ... })`. They end with the
// stage, and with `cancelTweens(showTag)`, which cuts a show short.
#pragma once

#include "engine/tween.h"
#include "shell/frame_animation.h"

#include <string>

inline const std::string showTag = "gacha";

class RevealStage final : public Group {
public:
    static Ref<RevealStage> make(const Ref<Group>& layer);

    void at(double ms, std::function<void()> act);
    void place(double atY, double scale);

    enum class Chest { closed, open };
    void addChest(Chest chest);
    void addChestSparks(bool isRunning);
    // A flip-book of "image/ui/gacha/anim/": NAME1, NAME2 ...; `ticks` for each picture, 0 for one that
    // stands.
    Ref<FrameAnimation> setFrameAnime(const std::string& name, int pictures, double ticks, double atY,
                                      double scale, int first = 1);
    // The room steps back into the dark; what comes later stands in front.
    void dim(double alpha);
    // For something precious the room is gone, and it stands over the clouds, among the stars that fall.
    void openSky();
    // Turns slowly behind something rare.
    void addOrbit();
    // Four signs hop below the chest, one after another, unless `isOver` says that their time has gone.
    void addPrompts(std::function<bool()> isOver);
    void removePrompts();

    Ref<Image> box;       // the chest
    Ref<Emitter> sparks;  // out of the chest

private:
    Ref<RevealStage> self() { return std::static_pointer_cast<RevealStage>(shared_from_this()); }
    void magicCircle();

    Ref<Group> prompts_;
};

constexpr double chestY = -40, chestScale = 0.24;

// The screen goes white for a moment.
void flashWhite(const Ref<Group>& layer, double alpha);
// A picture whose corners can be moved; white when the file is missing.
Ref<FreeImage> freeImage(const Ref<Group>& parent, const std::string& file, double x, double y, double scale);
void playSound(const std::string& name);
