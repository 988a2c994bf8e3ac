// A chapter of the campaign as a land of several screens: its places, the roads between them, and the
// player's figure on the way.
#pragma once

#include "chara/new_chara.h"
#include "quest/map_node.h"

#include <functional>
#include <map>

class ChapterMap {
public:
    // `reply` is the server's map; `onTap` hears of every place, whether it is open or not.
    ChapterMap(const Ref<Group>& parent, const Value& reply, std::function<void(const MapNode&)> onTap);

    int number() const { return number_; }
    int screens() const { return screens_; }
    int standsAt() const { return standsAt_; }              // the place's number
    const std::vector<int>& next() const { return next_; }  // places where the player is expected
    // The screen of that place, or 0.
    int screenOf(int node) const;
    void showScreen(int screen, bool slides);
    // The places come up one after another on the screen that is shown.
    void appear(int screen);

    const MapNode* find(int no) const;
    void open(int no);
    void tap(int no);
    void putFigure(int no);
    void walkTo(int no, double ms, std::function<void()> onArrived);

private:
    struct Place {
        MapNode node;
        Ref<Group> group;
        Ref<Image> icon, road;
    };
    void addPlace(const MapNode& node, const MapNode* before, std::size_t index, bool isNext);
    void addPlate(const MapNode& node);
    void addArrow(const Place& place);
    void tapsAt(const Ref<Rectangle>& area, int no);
    void paint(Place& place) const;
    void addFigure();
    void face(double from, double to);
    double besides(const MapNode& node) const;

    const std::function<void(const MapNode&)> onTap_;
    int number_ = 1, screens_ = 1, standsAt_ = 0;
    std::vector<int> order_, next_;
    std::map<int, Place> places_;
    Ref<Group> content_, roads_, icons_, plates_, figures_, arrows_;
    Ref<CharacterObject> figure_;
};
