// Login: everything between the title's appearance and the moment when it can be tapped: the device's
// identity, the account, the application master record, the player's values and his tables.
#pragma once

#include "engine/life.h"

#include <functional>
#include <memory>

class Value;

class Login : public std::enable_shared_from_this<Login> {
public:
    // Goes on only while the visit lasts. It asks for the account until an answer comes; where another one is
    // missing it stops and leaves the player to the overlay's own offer.
    explicit Login(Owner visit) : visit_(std::move(visit)) {}
    void start(std::function<void()> onDone);
    // How far the campaign has come; from 100 on more pictures are needed.
    int campState() const { return campState_; }

private:
    void waitForClock();
    void checkTakeover();
    void readAccount();
    void askLater();
    void makeAccount();
    void enter(const Value& account);
    void initialise();
    void askForPlayer();
    void takePlayer(const Value& player);
    void openTables();
    void rebuild(const char* table);
    void finishOne();

    Owner visit_;
    std::function<void()> onDone_;
    int campState_ = 0;
    int open_ = 0;  // what the title waits for
};
