/*
 * Keeps the table of rooms and seats and carries out the wishes that clients send. Each wish
 * enters through answer(), which takes the lock, notes a sign of life, clears out silent members
 * and then hands on to the private methods; these count on the lock being held. Clock and voice
 * are called under that same lock, which cannot be taken twice by one thread, so neither may call
 * back into the keeper. There is no timer: seats are freed only when somebody asks for something.
 */
#include "localserver/room_keeper.h"

#include "engine/roomservice.h"
#include "localserver/world.h"

#include <algorithm>
#include <chrono>

namespace localserver {

namespace {

constexpr double patience = 180;  // seconds that a silent member keeps his seat
constexpr int mostSeats = 20;
constexpr std::size_t longestName = 48, mostRooms = 5000;

Value told(RoomResult result, Value::Members members = {}) {
    members.insert(members.begin(), {"result", int(result)});
    return Value::object(std::move(members));
}

// Does not jump when the system's time is set. Its starting point does not matter, as only
// differences are used.
double steadySeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::string newRoomId() {
    static Draws draws;
    return draws.code(16);
}

// A template because Room is private to RoomKeeper and cannot be named out here.
template <typename Room>
Value shown(const Room& room) {
    Value users = Value::list();
    for (int account : room.seats)
        users.push(std::to_string(account));
    return Value::object({{"id", room.id},
                          {"name", room.name},
                          {"owner", std::to_string(room.owner)},
                          {"most", room.most},
                          {"users", users}});
}

}  // namespace

void RoomKeeper::setClock(std::function<double()> seconds) {
    std::lock_guard guard(lock_);
    clock_ = std::move(seconds);
}

void RoomKeeper::setVoice(Tell tell) {
    std::lock_guard guard(lock_);
    tell_ = std::move(tell);
}

// Does not clear out silent members, so their room still counts until the next answer().
int RoomKeeper::ownerOf(const std::string& id) {
    std::lock_guard guard(lock_);
    auto found = rooms_.find(id);
    return found == rooms_.end() ? 0 : found->second.owner;
}

Value RoomKeeper::answer(int account, const Value& wish) {
    std::lock_guard guard(lock_);
    if (!clock_) clock_ = steadySeconds;
    // Must come before the clearing: otherwise somebody who returns after a long silence would
    // lose his seat through the very wish that shows he is back.
    lastSign_[account] = clock_();
    freeSilentSeats();
    std::string what = wish["do"].text(""), id = wish["id"].text("");
    if (what == "alive") return told(RoomResult::SUCCESS);
    if (what == "bye") {
        leaveAll(account);
        lastSign_.erase(account);
        return told(RoomResult::SUCCESS);
    }
    if (what == "create") return create(account, wish);
    if (what == "any") return joinAny(account, wish);
    if (what == "all") {
        Value all = Value::list();
        for (const auto& [name, room] : rooms_)
            all.push(shown(room));
        return told(RoomResult::SUCCESS, {{"rooms", all}});
    }
    // From here on a wish concerns one room, which has to exist.
    auto found = rooms_.find(id);
    if (found == rooms_.end()) return told(RoomResult::RESOURCE_NOT_FOUND);
    if (what == "join") return join(account, found->second);
    if (what == "info") return told(RoomResult::SUCCESS, {{"room", shown(found->second)}});
    if (what == "leave") {
        leave(account, id);
        return told(RoomResult::SUCCESS);
    }
    // An unknown wish and a deletion by somebody other than the owner get the same answer.
    if (what != "delete" || found->second.owner != account) return told(RoomResult::UNKNOWN_ERROR);
    end(id);
    return told(RoomResult::SUCCESS);
}

// The maker gets no seat by this; he has to join like everybody else, before the patience for
// empty rooms runs out. He leaves his old room before the checks, so even a refused wish costs him
// that seat.
Value RoomKeeper::create(int account, const Value& wish) {
    std::string name = wish["name"].text("");
    leaveAll(account);
    // Else one player could use up all rooms.
    std::erase_if(rooms_, [&](const auto& entry) {
        return entry.second.owner == account && entry.second.seats.empty();
    });
    if (name.size() > longestName || rooms_.size() >= mostRooms) return told(RoomResult::UNKNOWN_ERROR);
    // A wish for 50 seats gives 20, one for 0 gives 1, and one without a number gives 20.
    Room room = {.id = newRoomId(),
                 .name = name,
                 .owner = account,
                 .most = std::clamp(wish["most"].whole(mostSeats), 1, mostSeats),
                 .seats = {},
                 .made = clock_()};
    // Taken now, because the next line moves the room away.
    Value record = shown(room);
    rooms_[room.id] = std::move(room);
    return told(RoomResult::SUCCESS, {{"room", record}});
}

Value RoomKeeper::join(int account, Room& room) {
    // Joining again where one already sits succeeds without news to the others.
    if (std::ranges::find(room.seats, account) == room.seats.end()) {
        // Checked before he leaves anything, so whoever finds the room full keeps his old seat.
        if (int(room.seats.size()) >= room.most)
            return told(RoomResult::RESOURCE_FULL, {{"room", Value::object({{"id", room.id}})}});
        // May erase rooms, but not this one, as he has no seat in it; erasing from a map leaves
        // references to other entries valid.
        leaveAll(account);
        room.seats.push_back(account);
        if (tell_) tell_(room.id, Value::object({{"joined", std::to_string(account)}}).dump());
    }
    return told(RoomResult::SUCCESS, {{"room", shown(room)}});
}

// The fullest one that still has a seat.
Value RoomKeeper::joinAny(int account, const Value& wish) {
    int least = wish["least"].whole(), most = wish["most"].whole(mostSeats);
    Room* best = nullptr;
    for (auto& [id, room] : rooms_) {
        int users = int(room.seats.size());
        bool fits = users >= least && users <= most && users < room.most;
        // With least 2 and most 4, among rooms of five seats holding 1, 3 and 4, the one with 4
        // wins. Between equals the first by id stays.
        if (fits && (!best || room.seats.size() > best->seats.size())) best = &room;
    }
    return best ? join(account, *best) : told(RoomResult::RESOURCE_NOT_FOUND);
}

// An empty room goes with its last member.
void RoomKeeper::leave(int account, const std::string& id) {
    // The id must exist, since [] would otherwise make a new, empty room.
    Room& room = rooms_[id];
    // A stranger's leave ends here, so it cannot remove a room that was made but not yet entered.
    if (!std::erase(room.seats, account)) return;
    if (tell_) tell_(id, Value::object({{"left", std::to_string(account)}}).dump());
    if (room.seats.empty()) rooms_.erase(id);
}

// Nobody sits in two rooms: whoever comes into one anew has lost the other.
void RoomKeeper::leaveAll(int account) {
    // Collected first, because leave() may erase rooms from the map that is being walked through.
    std::vector<std::string> his;
    for (const auto& [id, room] : rooms_)
        if (std::ranges::find(room.seats, account) != room.seats.end()) his.push_back(id);
    for (const std::string& id : his)
        leave(account, id);
}

void RoomKeeper::end(const std::string& id) {
    // A copy, as leave() shrinks the list and finally erases the room with it. The erase below is
    // for a room in which nobody has sat.
    std::vector<int> seats = rooms_[id].seats;
    for (int account : seats)
        leave(account, id);
    rooms_.erase(id);
}

void RoomKeeper::freeSilentSeats() {
    double now = clock_();
    std::vector<int> silent;
    // A last sign at 20 counts as silent from 200 on. Leaving by silence is told to the room like
    // any other.
    for (const auto& [account, sign] : lastSign_)
        if (now - sign >= patience) silent.push_back(account);
    for (int account : silent) {
        leaveAll(account);
        lastSign_.erase(account);
    }
    // Made, but never entered.
    std::erase_if(rooms_, [&](const auto& entry) {
        return entry.second.seats.empty() && now - entry.second.made >= patience;
    });
}

}  // namespace localserver
