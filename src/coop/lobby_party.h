// LobbyParty: what one member knows of his party before it sets out: who is there, whom each has chosen, who
// is ready, and all names. Every member speaks for himself and numbers his words, so that his latest one
// counts whichever way and however late it comes, and an old one changes nothing. Who is there says the host
// alone, in lists that he numbers as well.
#pragma once

#include "coop/lobby_members.h"

#include <map>

class LobbyParty {
public:
    LobbyParty(int self, int host, const std::string& name);

    // The host stands first.
    LobbyMembers members() const;
    LobbyMember own() const { return words_.at(self_); }
    bool isIn(int mid) const;
    std::string nameOf(int mid) const;

    // The player's own word.
    void choose(int hero);
    void setReady(bool isReady);
    // Until the host has told of it.
    bool isUnheard() const { return heard_ < own().word; }

    // What only the host does. False when there is no place left.
    bool admit(int mid, const std::string& name);
    bool remove(int mid);
    void fill(int place, int hero);  // with one more of his own

    // Takes in what a member says; true when it is news.
    bool hear(int sender, const Value& message);

    // The messages in which it is said.
    Value tellMembers() const;  // who is there: the host's
    Value tellFilled() const;   // the same, when he has filled a place
    Value tellChoice() const;
    Value tellReady() const;
    Value tellNames() const;
    Value names() const;

private:
    bool isFiller(std::size_t place) const { return place > 0 && setHeros_[place].mid == host_; }
    bool takeWord(const LobbyMember& said);
    bool takeList(const LobbyMembers& players, int number);
    bool takeName(int sender, int mid, const std::string& name);

    const int self_, host_;
    LobbyMembers setHeros_;  // as the host says; only he brings several heroes, and these stand here
    int list_ = 0;
    std::map<int, LobbyMember> words_;  // the latest of each account, also of those who are not there yet
    int heard_ = 0;                     // the own one that the host told of last
    std::map<int, std::string> nameList_;
};
