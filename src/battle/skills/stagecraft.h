// Stagecraft: what several skills have in common. Whom they turn to, how somebody is healed or leaps, and the
// pictures that they put on the stage.
#pragma once

#include "battle/skills/cast.h"

// Whom he fights, or the nearest opponent in place of one who is gone; nobody when there is none.
Actor* targetOrNearest(const Cast& cast);
std::vector<Actor*> allOpponents(const Cast& cast);
// Between all opponents; nothing when there are none, or when they still come in from the left.
std::optional<Point> middleOfOpponents(const Cast& cast);
// The one who stands farthest back on his own side.
Actor* rearmostOpponent(const Cast& cast);
// One of all opponents by chance.
Actor* anyOpponent(const Cast& cast);
// The first line of his own side that has somebody.
std::vector<Actor*> firstFilledLine(const Cast& cast);

// A blow of this skill, of the skill's own kind or another. `onHit` comes for everybody who lost health.
void strike(const Cast& cast, std::vector<Actor*> targets, double power,
            std::function<void(Actor&)> onHit = {});
void strike(const Cast& cast, std::vector<Actor*> targets, double power, BlowType kind, int element,
            std::function<void(Actor&)> onHit);
void heal(SkillScene& scene, Actor& actor, double amount);
// Down to the last point, which he keeps.
void payWithHealth(SkillScene& scene, Actor& actor, double cost);
// Heals the ally who needs it most by his own health; another one gets it `times` over.
void shareLife(const Cast& cast, double amount, double times);
// Waits for specials as the skill does; its end comes only while the object is still on the stage.
void animate(const Cast& cast, StageObject& object, FrameTween tween);
void after(const Cast& cast, double ms, StageObject& object, std::function<void()> next);
// Moves him to a point within the stage; nothing touches him on the way.
void leap(const Cast& cast, double x, double y, double ms, std::function<void()> onLanding = {});
// The fight goes on while he finishes the motion of his special.
void endPresentation(const Cast& cast);
// From now on and for another 100 ms nobody dodges him.
void makeHitsSure(const Cast& cast);

StagePicture still(std::string_view file);
StagePicture animated(std::string_view prefix, int stepsPerImage, int first, int last, int loop = 0);
// Just before whoever has his body's centre at that height.
void standBefore(StagePicture& picture, double targetY);
// Just before that body, so far ahead of its centre and so far down.
void standBefore(StagePicture& picture, const Actor& actor, double ahead, double down);
// A picture that only shows: it stands, or flies on.
StagePicture& show(const Cast& cast, StagePicture picture);
StagePicture& fly(const Cast& cast, StagePicture picture, double speed, Point aim, double rotation);
