/*
 * Moves a player between its members and one text in the players table. eachMember pairs each
 * stored name with its member, and both set, which load uses, and save walk that one list, so
 * reading and writing agree. The id has a column of its own and is not in the list. Payments and
 * tutorial steps change the members in memory only, until save writes them.
 */
#include "localserver/player.h"

namespace localserver {

namespace {

template <typename Member>
void read(const Value& value, Member& member) {
    // A name that the object lacks leaves its member alone: load keeps the default there, set the
    // present value.
    if (value.isAbsent()) return;
    // Members of type int are held between 0 and fullPurse: -5 becomes 0, 2000000000 becomes
    // 999999999. The 64-bit times are converted without such bounds.
    if constexpr (std::is_same_v<Member, std::string>)
        member = value.text("");
    else if constexpr (std::is_same_v<Member, Value>)
        member = value;
    else if constexpr (std::is_same_v<Member, int>)
        member = int(std::clamp(value.num(0), 0.0, double(fullPurse)));
    else
        member = Member(value.num(0));
}

// Self is deduced, so that save can walk a const player with the same list. A member left out here
// is neither saved nor loaded.
template <typename Self, typename Visit>
void eachMember(Self& player, Visit visit) {
    visit("name", player.name);
    visit("avatar", player.avatar);
    visit("lv", player.lv);
    visit("exp", player.exp);
    visit("money", player.money);
    visit("gem", player.gem);
    visit("gemfree", player.gemfree);
    visit("crusadeCoin", player.crusadeCoin);
    visit("stamina", player.stamina);
    visit("staminaTime", player.staminaTime);
    visit("equipMax", player.equipMax);
    visit("story", player.story);
    visit("flags", player.flags);
    visit("developer", player.developer);
    visit("campState", player.campState);
    visit("lastSeen", player.lastSeen);
    visit("notes", player.notes);
}

}  // namespace

bool Player::payGems(int price) {
    // A negative price would add gems, so it is refused; a price of 0 succeeds.
    if (price < 0 || price > gems()) return false;
    // With gem 30, gemfree 50 and price 40, paid is 30: gem falls to 0 and gemfree to 40.
    int paid = std::min(price, gem);
    gem -= paid;
    gemfree -= price - paid;
    return true;
}

bool Player::payMoney(int price) {
    if (price < 0 || price > money) return false;
    money -= price;
    return true;
}

void Player::setFlag(const std::string& flag) {
    if (!hasFlag(flag)) flags += "[" + flag + "]";
}

void Player::reachStory(int value) {
    constexpr std::array<std::pair<int, const char*>, 5> marks = {{{storyWeapon, "gacha1st"},
                                                                   {storyEquipped, "weaponSet"},
                                                                   {storyPromoted, "weaponSlotSet"},
                                                                   {storyPromoted, "weaponMix"},
                                                                   {storyLastDraw, "gacha2nd"}}};
    // Going from 1600 straight to 1900 also sets the flags of the steps between: weaponSet,
    // weaponSlotSet and weaponMix, but not gacha2nd.
    if (value <= story) return;
    story = value;
    for (auto [reached, flag] : marks)
        if (story >= reached) setFlag(flag);
}

void Player::set(const Value& members) {
    eachMember(*this, [&](const char* column, auto& member) { read(members[column], member); });
}

std::optional<Player> Player::load(Database& state, int id) {
    auto rows = state.rows("SELECT data FROM players WHERE id = ?", {id});
    if (rows.empty()) return std::nullopt;
    Player player;
    player.id = id;
    player.set(Value::parse(rows[0]["data"].text("")));
    return player;
}

void Player::save(Database& state) const {
    Value data = Value::object();
    eachMember(*this, [&](const char* column, const auto& member) { data.set(column, member); });
    // The row is replaced whole, so an older copy saved later overwrites what was saved in
    // between.
    state.run("INSERT OR REPLACE INTO players (id, data) VALUES (?, ?)", {id, data.dump()});
}

}  // namespace localserver
