// Inn: where a player finds company for a special quest. Somebody waits there, tells a newcomer how it goes,
// and a room is made for his party.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

class MainScreen;

class Inn {
public:
    explicit Inn(MainScreen& screen) : screen_(screen) {}

    void enter();
    void dimPortrait(double alpha);
    void introduceOnce();
    // Makes a room for that quest, as the server has prepared it, and leads into its lobby. `goBack`: when
    // there is none, and when the player had one and leaves it by this.
    void gather(const Value& quest, std::function<void()> goBack);
    void leave();

private:
    void tellRoom(const Value& quest, const std::string& room);

    MainScreen& screen_;
    Ref<Group> portrait_;
    bool takesRoomAlong_ = false;
};
