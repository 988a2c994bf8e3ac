// FaceRow: the portraits of one side at the lower edge, with health and gauge; a tap on one whose special is
// ready begins it.
#pragma once

#include "battle/actor.h"
#include "battle/view/battle_time.h"

class FaceRow {
public:
    using OnTap = std::function<void(Actor&)>;

    FaceRow(Ref<Group> layer, const BattleTime& time) : layer_(std::move(layer)), time_(time) {}

    void build(const std::vector<Actor*>& fighters, OnTap onTap);
    void show();  // the bars
    // False when nothing changes, as for those without a portrait.
    bool setReady(const Actor& actor, bool isReady);
    void fall(const Actor& actor);
    void setMissing(const Actor& actor, bool isMissing);  // his player
    void revive(const Actor& fallen, Actor& actor);
    void name(const Actor& actor, const std::string& name);
    std::optional<Point> placeOf(int index) const;  // of his portrait

private:
    struct Slot {
        Actor* actor = nullptr;
        Ref<DisplayObject> portrait;
        Ref<Image> health, gauge;
        Ref<Group> ready;  // the glowing frame
        bool isReady = false;
    };
    Slot* slotOf(const Actor& actor);
    Ref<Image> addBar(const char* word, const char* picture, double x, double y);
    void sparkle(const Slot& slot);

    Ref<Group> layer_;
    const BattleTime& time_;
    std::vector<Slot> slots_;
};
