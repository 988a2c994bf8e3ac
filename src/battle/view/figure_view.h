// FigureView: one fighter as he is seen: his body with its shadow, the ring under an enemy, his gauges, and
// the icons of his statuses.
#pragma once

#include "battle/actor.h"
#include "battle/view/flipbooks.h"
#include "chara/character_body.h"
#include "ui/gauge.h"

class FigureView {
public:
    struct Layers {
        Ref<Group> stage, gauges;
    };
    // `isOwn`: in a party of several players, his is marked.
    FigureView(const Layers& layers, Flipbooks& flipbooks, Actor& actor, bool isTinted, bool isOwn = false);
    ~FigureView();

    // Once a displayed frame. `ms`: how much of the fight's time has passed.
    void show(int steps, double ms);

    // After a change of his health the gauge over his head is seen for a while.
    void showHealth() { HPgauge_->alpha = 1; }
    void hideHealth();
    const Ref<BarGauge>& health() const { return HPgauge_; }
    void fall();  // the ring under an enemy dissolves
    // How far from his place he is drawn from now on.
    void standAside(Point aside) { aside_ = aside; }
    // A blow lights him up and shoves him for a moment: to the right, or to the left when negative.
    void jolt(double strength);
    // After the fight: he is seen there from now on, and hops for joy.
    void leapTo(Point place);
    // How brightly he is lit: 1, or less while another's special runs. `presence`: how much of him is seen.
    void light(double share, double presence = 1);
    void showStruck() { light(1, presence_); }  // in the dark of a special, too
    bool isHidden() const { return presence_ < 1; }

    void addStatus(const StatusEntry& entry);
    void removeStatus(const std::string& name);
    void breakBarrier();  // its status lasts on, unseen

    Point place() const { return {group_->x, group_->y}; }  // of his feet, as he is seen
    const Ref<Group>& group() const { return group_; }
    Actor& actor() const { return actor_; }
    const Ref<Text>& name() const { return name_; }  // none for most
    bool isHero() const;

private:
    void addMark();
    CharacterBody& body() { return actor_.isChanged && subBody_ ? *subBody_ : *body_; }
    void showLook();
    void placeName();
    void showGauges(int steps);
    void showShadow();  // it goes with whoever goes down
    void showJolt(int steps);
    void showLeap(int steps);
    void layoutStatusIcons();
    void placeStatusIcons();

    Actor& actor_;
    Flipbooks& flipbooks_;
    const bool isTinted_;  // a hero who fights on the other side
    Ref<Group> group_, img_;
    std::unique_ptr<CharacterBody> body_, subBody_;
    Ref<Image> bottomShadow_, enemyMark_;
    Ref<Text> name_;
    Ref<BarGauge> HPgauge_, BRgauge_;
    double light_ = 1, presence_ = 1;
    double shownHealth_;
    double jolt_ = 0;  // what is left of the last blow
    Point aside_;
    std::optional<Point> goal_;
    double sinceLeap_ = 0;  // steps

    struct Icon {
        Ref<DisplayObject> sprite;
        Point place;  // from the feet
        bool isInRow;
    };
    std::map<std::string, Icon> icons_;
};
