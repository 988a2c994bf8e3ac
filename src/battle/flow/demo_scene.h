// The first fight of the game: a short film in which a hero meets the Queen of Silence. Both do what they are
// told until the last seconds, and nobody wins.
#pragma once

#include "battle/skills/skill_scene.h"
#include "battle/view/battle_show.h"
#include "engine/clock.h"

class DemoScene {
public:
    // `onEnd` comes when the screen has gone black.
    DemoScene(Battle& battle, BattleShow& show, const Ref<Group>& layer, std::function<void()> onEnd);

    // After the steps of a displayed frame.
    void frame();

private:
    void begin();
    void showHealth(const Actor& actor, double height);
    void walk(Actor& actor, double x, double time, std::function<void()> next);
    void wait(double time, std::function<void()> next);  // of the fight, which can stand still
    void strikeHero();
    void revealFoe();
    void callFoesSpecial();
    void letThemFight();
    void callSpecial(Actor& actor);
    void say(const std::string& text, bool isSystem);
    void fadeOut();

    Battle& battle_;
    BattleShow& show_;
    SkillScene scene_{battle_};
    Ref<Group> layer_, chat_;
    std::function<void()> onEnd_;
    Actor *hero_ = nullptr, *foe_ = nullptr;
    Ref<Group> foePlate_;
    bool isFoeKnown_ = false;

    struct ChatLine {
        std::string text;
        bool isSystem;
    };
    std::vector<ChatLine> chatTextList_;
};
