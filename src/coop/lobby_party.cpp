/*
 * Keeps two things apart: setHeros_, the host's list of who stands where, and words_, the latest
 * word of each account; members() lays the second over the first. The player's own choices raise
 * the number of his word, changes by the host raise list_, and the tell methods pack the result
 * into messages. On the other side hear() hands these to takeList(), takeWord() and takeName(),
 * which drop what is outdated or not the sender's to say, and report whether anything changed.
 */
#include "coop/lobby_party.h"

#include "shell/text_helpers.h"

#include <algorithm>

LobbyParty::LobbyParty(int self, int host, const std::string& name) : self_(self), host_(host) {
    // The own word must exist from the start, because own() reads it with at(). A guest's
    // setHeros_ stays empty until he takes a list from the host, so isIn(self_) tells him whether
    // he has been admitted.
    words_[self] = {.mid = self, .chara = self == host ? -1 : 0};
    if (self == host) setHeros_ = {words_[self]};
    takeName(self, self, name);
}

LobbyMembers LobbyParty::members() const {
    LobbyMembers all = setHeros_;
    // A filler bears the host's mid, so that account's word would overwrite its hero: if host 7
    // plays hero 3 and has put hero 9 on place 4, place 4 must go on showing 9.
    for (std::size_t i = 0; i < all.size(); i++)
        if (auto word = words_.find(all[i].mid); word != words_.end() && !isFiller(i)) all[i] = word->second;
    return all;
}

bool LobbyParty::isIn(int mid) const { return std::ranges::count(setHeros_, mid, &LobbyMember::mid) > 0; }

std::string LobbyParty::nameOf(int mid) const {
    auto found = nameList_.find(mid);
    return found == nameList_.end() ? "" : found->second;
}

Value LobbyParty::names() const {
    Value names = Value::object();
    for (const auto& [mid, name] : nameList_)
        names.set(std::to_string(mid), name);
    return names;
}

// --- the player's own word -------------------------------------------------------------------------------

void LobbyParty::choose(int hero) {
    LobbyMember& own = words_[self_];
    own.chara = hero;
    own.word++;
}

void LobbyParty::setReady(bool isReady) {
    LobbyMember& own = words_[self_];
    own.standby = isReady ? "ok" : "ng";
    own.word++;
}

// --- what only the host does -----------------------------------------------------------------------------

bool LobbyParty::admit(int mid, const std::string& name) {
    // Whoever is in already keeps his place and his word; only his name is taken again. For one
    // who returns the count goes on: after word 12 he gets 1012, so a late 13 from his earlier
    // stay is refused. The list brings him the 1012, and his next choice is 1013.
    if (!isIn(mid)) {
        if (setHeros_.size() >= mostMembers) return false;
        // Whoever has been here before begins anew, above all that he has said then and was not heard.
        words_[mid] = {.mid = mid, .word = words_[mid].word + 1000};
        setHeros_.push_back({.mid = mid});
        list_++;
    }
    takeName(mid, mid, name);
    return true;
}

bool LobbyParty::remove(int mid) {
    // His entry in words_ stays, since admit() continues its number if he returns.
    bool wasHere = std::erase_if(setHeros_, [=](const LobbyMember& member) { return member.mid == mid; }) > 0;
    if (wasHere) list_++;
    return wasHere;
}

void LobbyParty::fill(int place, int hero) {
    // Places count from 1. The gap is filled with free places of mid 0: with three members,
    // filling place 5 leaves place 4 free. At this full length admit() takes nobody new.
    setHeros_.resize(mostMembers);
    setHeros_[std::size_t(place - 1)] = {.mid = self_, .chara = hero, .standby = "ok"};
    list_++;
}

// --- what is said ----------------------------------------------------------------------------------------

Value LobbyParty::tellMembers() const {
    return Value::object({{"type", "updateRoomMaster"},
                          {"mid", self_},
                          {"players", toValue(members())},
                          {"list", list_},
                          {"name", names().dump()}});
}

Value LobbyParty::tellFilled() const {
    return Value::object({{"type", "changeSub"}, {"value", toValue(members()).dump()}, {"list", list_}});
}

Value LobbyParty::tellChoice() const {
    return Value::object(
        {{"type", "change"}, {"value", toValue(members()).dump()}, {"name", names().dump()}});
}

Value LobbyParty::tellReady() const {
    return Value::object({{"type", "standby"},
                          {"to", "host"},
                          {"mid", self_},
                          {"value", own().standby},
                          {"chara", own().chara},
                          {"word", own().word}});
}

Value LobbyParty::tellNames() const {
    return Value::object({{"type", "nameList"}, {"name", names().dump()}});
}

// --- what the others say ---------------------------------------------------------------------------------

bool LobbyParty::hear(int sender, const Value& message) {
    std::string type = message["type"].text("");
    bool isHost = sender == host_, isNews = false;
    if (isHost && type == "updateRoomMaster")
        isNews = takeList(readMembers(message["players"]), message["list"].whole());
    if (isHost && type == "changeSub")
        isNews = takeList(readMembers(message["value"]), message["list"].whole());
    // A "change" carries the sender's view of the whole party, but from a guest only the entry
    // about himself counts.
    if (type == "change")
        for (const LobbyMember& said : readMembers(message["value"]))
            if (isHost || said.mid == sender) isNews |= takeWord(said);
    if (type == "standby")
        isNews = takeWord({.mid = sender,
                           .chara = message["chara"].whole(),
                           .standby = message["value"].text("") == "ok" ? "ok" : "ng",
                           .word = message["word"].whole()});
    const Value names = Value::parse(message["name"].text(""));
    for (const auto& [mid, name] : names.members())
        isNews |= takeName(sender, int(parseNumber(mid).value_or(0)), name.text(""));
    return isNews;
}

// An equal number is refused too, so a repetition is no news: after 5, another 5 is dropped and 6
// counts. A filler's entry has word 0 and follows the host's own, so it can't replace the host's
// word. The upper limit leaves room in an int for word++ and for the 1000 that admit() adds.
bool LobbyParty::takeWord(const LobbyMember& said) {
    constexpr std::size_t mostAccounts = 1000;  // that a lobby ever sees
    constexpr int highest = 1'000'000'000;
    auto known = words_.find(said.mid);
    bool isNew = known == words_.end();
    if (!said.mid || said.word > highest ||
        (isNew ? words_.size() >= mostAccounts : said.word <= known->second.word))
        return false;
    words_[said.mid] = said;
    return true;
}

bool LobbyParty::takeList(const LobbyMembers& players, int number) {
    bool isNews = false;
    // Words count even from an outdated list, as each has its own number; only the places depend
    // on the number of the list.
    for (const LobbyMember& said : players) {
        isNews |= takeWord(said);
        if (said.mid == self_) heard_ = std::max(heard_, said.word);
    }
    // Both sides start at 0, so a list numbered 0 changes no places; the first admit() makes it 1.
    if (number <= list_) return isNews;
    list_ = number;
    setHeros_ = players;
    return true;
}

// Everybody names himself; the host also names the others.
bool LobbyParty::takeName(int sender, int mid, const std::string& name) {
    constexpr std::size_t mostNames = 1000;
    constexpr int longestName = 7;  // letters, as the game server allows
    bool mayName = sender == mid || (sender == host_ && mid != self_);
    if (!mid || !mayName || (!nameList_.contains(mid) && nameList_.size() >= mostNames)) return false;
    std::string known = utf8sub(name, 1, longestName);
    // The old name comes back from exchange(), so hearing the same name again is no news.
    return std::exchange(nameList_[mid], known) != known;
}
