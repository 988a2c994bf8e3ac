// StageView: who and what stands on the stage of a fight, each drawn at its place, before whoever is further
// back, and in the light that it has.
#pragma once

#include "battle/battle.h"
#include "battle/view/elbow_room.h"
#include "battle/view/figure_view.h"

// Who strikes his special has the dark ground to himself.
bool isInSpecial(const Actor& actor);

class StageView {
public:
    struct Options {
        bool tintsEnemyHeroes = false;
        std::function<bool(const Actor&)> owns = {};  // in a fight that several share
    };
    StageView(FigureView::Layers layers, Battle& battle, Flipbooks& flipbooks, Options options)
        : layers_(std::move(layers)), battle_(battle), flipbooks_(flipbooks), options_(std::move(options)) {}

    // After the steps of a displayed frame. Whether anybody has passed another one: then whatever else lies
    // on his layer has to come to the front again.
    bool show(int steps);
    void clear();

    // Nothing for one who isn't there.
    FigureView* viewOf(const Actor& actor);
    std::vector<FigureView*> figures();

    // During a special: hides who has no part in it, his own side, and what flies there already.
    void dim(Side side);
    void light();

private:
    struct Thing {
        std::unique_ptr<FigureView> figure;
        Ref<Group> picture;   // of what is no fighter
        double presence = 1;  // how much is seen of that
    };

    void showFigure(Actor& actor, Thing& thing, int steps);
    void showPicture(const StagePicture& picture, Thing& thing);
    bool sortByDepth();
    void partNames();

    const FigureView::Layers layers_;
    Battle& battle_;
    Flipbooks& flipbooks_;
    const Options options_;
    std::map<int, Thing> things_;  // by the object's serial
    ElbowRoom room_;
    std::vector<int> order_;  // from back to front, as it was drawn last
};
