/*
 * Decides whether the player's items can improve a hero, and puts a mark on screen if so. The
 * questions are answered on a Bag, a copy of the item counts from the local database, so trying
 * out a recipe changes nothing the player owns. Crafting recurses: take falls back on make for
 * what is short, and make takes each ingredient.
 */
#include "ui/hero_notice.h"

#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/view.h"

namespace {

constexpr int soulsFrom = 60000;  // a hero's soul is the item of his number and this one
constexpr int mostRank = 5, slots = 6;
constexpr int deepestRecipe = 10;  // a recipe that needs itself has no end

Ref<Image> sign_hero;

// What the player owns, with what was set aside for a recipe taken out.
class Bag {
public:
    Bag() {
        for (const Value& row : getDBdataSQLite("items"))
            counts_[row["no"].whole()] = row["qty"].num(0);
    }

    double count(int item) const {
        auto found = counts_.find(item);
        return found == counts_.end() ? 0 : found->second;
    }
    // What runs short is made, all that is needed of it.
    bool take(int item, double count, int depth = 0) {
        if (this->count(item) < count) return make(item, count, depth + 1);
        counts_[item] -= count;
        return true;
    }
    // Three of an item whose recipe asks for 2 of something take 6 of it. An item without a recipe
    // can't be made. A failed attempt leaves the ingredients already taken out of the bag, so use
    // a fresh bag for each question.
    bool make(int item, double count, int depth = 0) {
        Value recipe = Value::parse(getITEMMASTER(item)["recipe"].text(""))["recipe"];
        auto ingredients = recipe.sequence();
        return !ingredients.empty() && depth < deepestRecipe &&
               std::ranges::all_of(ingredients, [&](const Value& each) {
                   return take(each["no"].whole(), count * each["qty"].num(1), depth);
               });
    }

private:
    std::map<int, double> counts_;
};

bool canFillSlot(const Value& hero) {
    Value wanted = localRow("heroSlotMasters", {{"no = ?", {hero["no"]}}});
    for (int slot = 1; slot <= slots; slot++) {
        std::string column = "slot" + std::to_string(slot) + "no";
        // Passes over slots that are filled and those for which the master row names no item.
        // Items that ask for a higher level don't count as fillable below.
        if (hero[column].whole() || !wanted[column].whole()) continue;
        Composition can = compositionCheck(wanted[column].whole(), hero["lv"].whole());
        if (can == Composition::equip || can == Composition::craft) return true;
    }
    return false;
}

// For hero 10001 the soul is item 70001. A hero not yet owned needs the number in the soul's
// master row, where 0 means he can't be had this way.
bool canImprove(int no, const Bag& bag) {
    int soul = soulsFrom + no;
    Value hero = localRow("heroes", {{"no = ?", {no}}});
    if (hero.isAbsent()) {
        int needed = getITEMMASTER(soul)["soul"].whole();
        return needed > 0 && bag.count(soul) >= needed;
    }
    int rank = hero["rank"].whole();
    return canFillSlot(hero) || (rank < mostRank && bag.count(soul) >= heroRankUpSoul(rank));
}

}  // namespace

void equipCheckFunc(View& view) {
    del(sign_hero);
    // This bag is only read, for souls, so all heroes can share it; compositionCheck makes its
    // own.
    Bag bag;
    if (std::ranges::any_of(getAllHEROMASTER(),
                            [&](const auto& hero) { return canImprove(hero.first, bag); }))
        sign_hero = setImage(view.gm.front_ui, "image/ui/general/notice.png", 117, 434.5, 0.5);
}

Composition compositionCheck(int item, int heroLevel) {
    Bag bag;
    using enum Composition;
    bool isTooHigh = heroLevel > 0 && heroLevel < getITEMMASTER(item)["equipLevel"].whole();
    // Owning one goes before crafting one.
    if (bag.count(item) > 0) return isTooHigh ? equipLvshort : equip;
    if (bag.make(item, 1)) return isTooHigh ? craftLvshort : craft;
    return none;
}

int heroRankUpSoul(int rank) {
    // Rank 2 reads index 1, 50 souls. Ranks 0 and 5 lie outside the table.
    constexpr std::array souls = {20, 50, 100, 150};
    return rank >= 1 && rank <= int(souls.size()) ? souls[std::size_t(rank - 1)] : 99999;
}

int dragonSoulLvUpNum(int level) { return level >= 0 && level <= 4 ? 10 * (level + 1) : 0; }
