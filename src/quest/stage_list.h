// The window over a place of the map: its stages, and the stories that were told there.
#pragma once

#include "quest/map_node.h"
#include "ui/main_screen.h"
#include "ui/row_list.h"

#include <functional>

struct StageRow {
    int no = 0, star = 0, stamina = 0;
    std::string name, notice;
    enum class Kind { plain, hard, sub, other } kind = Kind::plain;
    bool isLocked = false;
    Value record;

    static StageRow of(const Value& record);
    // A sub quest is told once; some can be played again.
    bool isClosed() const { return kind == Kind::sub && star != 0 && star != -1; }
};

class StageList {
public:
    struct Actions {
        std::function<void(const Value& stage)> choose;
        std::function<void()> onClose;
    };
    StageList(MainScreen& screen, const Ref<Group>& layer, Actions actions)
        : screen_(screen), layer_(layer), actions_(std::move(actions)) {}

    // `reply` names the place and its stages. `chosen`: a stage that is chosen at once, or 0. An open list is
    // built anew in its place.
    void open(const MapNode& node, const Value& reply, int chosen);
    bool isOpen() const { return isOpen_; }

private:
    void addWindow(const Value& reply);
    void addSpeaker(const MapNode& node);
    void sayTip(const std::string& words);
    void addStories(const MapNode& node);
    void addRow(const Ref<Group>& row, const StageRow& stage, std::size_t index) const;
    void press(const StageRow& stage) const;
    void choose(const StageRow& stage) const;
    void close();

    MainScreen& screen_;
    const Ref<Group> layer_;
    const Actions actions_;
    std::vector<StageRow> stages_;
    Ref<Group> window_, speaker_, tip_, buttons_;
    bool isOpen_ = false;
    bool isEntering_ = false;  // while the window slides in for the first time
};

// The tag of a stage that is no plain one: "ハード", "サブ".
void addKindTag(const Ref<Group>& row, StageRow::Kind kind, double x, double y);
Color barColor(StageRow::Kind kind);
