// What the client tells before a deed is what the server then does, for every kind of equipment.
#include "equip/improvement_sheet.h"
#include "equip/proficiency.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/request.h"
#include "shell/small_files.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Numbers above firstAccessory are the accessories, which the hammer and material tests pass over.
// Of the kinds below, the last three are such.
constexpr int hammer = 26010002, elixir = 27010002, firstAccessory = 3000000;
// One of each kind, which two heroes between them can wear.
const std::vector<int> kinds = {10005,   20002,   30002,   40002,   50002,   60002,
                                70102,   80002,   90002,   1010002, 1020002, 1030002,
                                2010002, 2020002, 2030002, 3010002, 3020002, 3030002};

// Each test takes a forecast first, from the client's own calculation or from a server command
// that only checks, then has the server carry out the deed and compares the two. The pieces come
// from the local rows, the deeds go straight to the server's scripts through ask, and no screen is
// tapped.
class Previews : public testing::Test {
protected:
    void SetUp() override {
        Harness::Player owner = {.heroes = {10002, 10009},
                                 .set = Value::object({{"money", 9000000}, {"lv", 30}, {"equipMax", 300}})};
        for (int no : kinds)
            owner.items.emplace_back(no, 1);
        for (int no = 24010001; no <= 24010030; no++)
            owner.items.emplace_back(no, 50);
        // Enough for the fifteen kinds that aren't accessories: the hammer test uses 1 + 3 + ... +
        // 29 = 225, the material test 15 * 20 = 300 hammers and 15 * 21 = 315 elixirs.
        owner.items.insert(owner.items.end(), {{hammer, 500}, {elixir, 500}});
        ASSERT_TRUE(player.play("mode_home", owner));
        player.frames(60);
        // Without this the loops over the pieces could run empty and the tests would pass having
        // compared nothing.
        ASSERT_GE(pieces().size(), 15u);
    }
    // Those that nobody wears.
    static std::vector<Equip> pieces() { return loadEquipsData({{"heroNo = 0"}}); }

    Value ask(const std::string& script, const std::string& request) {
        ReplyEvent answer;
        // The answer is written into a local variable by reference, so ask has to keep the game
        // running until it has come. Whether the server agreed is a question of its own, checked
        // after the wait.
        retryGetDBdata(scriptURL(script), request, [&](const ReplyEvent& event) { answer = event; });
        EXPECT_TRUE(player.until([&] { return !answer.isError(); }, 300)) << request;
        EXPECT_TRUE(answer.isDone()) << request << " " << answer.response;
        return answer.reply;
    }

    Harness player;
};

}  // namespace

TEST_F(Previews, OfHammersHold) {
    std::map<int, double> needed;
    // Proficiency is reckoned with the same table of experience as the levels of heroes.
    for (const auto& [lv, row] : csv_to_keyedArray("herolv"))
        needed[lv] = row["exp"].num(0);
    int cap = getEquipLvMax(), count = 1;
    for (const Equip& piece : pieces()) {
        if (piece.no > firstAccessory) continue;
        double exp = getITEMMASTER(hammer)["value"].num(0) * count;
        // Reckoned before the request, from the level and experience that the piece has now.
        ProficiencyStep told = proficiencyWith(needed, cap, piece.lv, piece.exp + exp);
        std::string used = std::to_string(hammer) + "*" + std::to_string(count);
        Value reply = ask("inventory.php", command("lvupeq", {{"eqid", piece.id}, {"use", used}}));
        const Value& now = reply["equiplv"]["-1"][std::to_string(piece.id)]["equip"];
        EXPECT_EQ(now["lv"].whole(), told.lv) << piece.no << " with " << count;
        EXPECT_EQ(now["exp"].num(0), told.exp) << piece.no << " with " << count;
        count += 2;  // the last ones reach the cap
    }
}

// Only materials of the third stage on can be improved, so every piece is brought there first.
TEST_F(Previews, OfMaterialsHold) {
    int units = 1;
    for (const Equip& piece : pieces()) {
        if (piece.no > firstAccessory) continue;  // these grow by fights alone
        Value id = piece.id;
        // Sent three times for each piece: before either promotion, and once more to fill the
        // slots of the third stage.
        std::string setAll = command("seteqall", {{"eqid", id}});
        ask("inventory.php", command("lvupeq", {{"eqid", id}, {"use", std::to_string(hammer) + "*20"}}));
        for (int stage = 1; stage <= 2; stage++) {
            ask("equipment.php", setAll);
            ask("equipment.php", command("promoeq", {{"eqid", id}}));
        }
        // The reply to the last filling is the state from which the first improvement is measured.
        Equip before = Equip::of(ask("equipment.php", setAll)["equip"]);
        Value stats = ask("equipment.php", command("strengeqCheck", {{"equipid", id}}))["statusList"];
        // units runs from 1 to 6 and round again, in step with the six slots, so slot 4 always
        // gets 4 elixirs.
        for (int slot = 1; slot <= 6; slot++, units = units % 6 + 1) {
            ImprovementSheet sheet = ImprovementSheet::of(
                ask("materialimprove.php", command("check", {{"eqid", id}, {"slot", slot}})));
            auto told = sheet.with(units * sheet.expOf(getITEMMASTER(elixir)));
            std::string used = std::to_string(elixir) + "*" + std::to_string(units);
            Value reply =
                ask("materialimprove.php", command("improve", {{"eqid", id}, {"slot", slot}, {"use", used}}));
            Equip after = Equip::of(reply["equip"]);
            // Slots count from 1 in the commands and from 0 in the array.
            EXPECT_EQ(after.slots[std::size_t(slot - 1)].lv, sheet.lv + told.gained) << piece.no;
            for (const Value& stat : stats.items())
                EXPECT_EQ(after.stat(stat.text("")) - before.stat(stat.text("")),
                          sheet.gain(getITEMMASTER(sheet.material), stat.text(""), told.gained))
                    << piece.no << " slot " << slot << " " << stat.text("");
            // The next slot is measured from here; otherwise its difference would contain the
            // gains of the slots before it.
            before = after;
        }
    }
}

TEST_F(Previews, OfSalesHold) {
    for (const Equip& piece : pieces()) {
        std::string list = std::to_string(piece.id) + "*" + std::to_string(piece.no) + "*1";
        // The same command twice: check 1 only tells the price and leaves the piece, so that check
        // 0 can still sell it.
        Value told = ask("inventory.php", command("sell", {{"type", "eq"}, {"list", list}, {"check", 1}}));
        Value done = ask("inventory.php", command("sell", {{"type", "eq"}, {"list", list}, {"check", 0}}));
        // Money after less money before; the difference is compared, since the balance grows with
        // every piece sold.
        double gold = done["agold"].num(0) - done["bgold"].num(0);
        EXPECT_EQ(gold, told["agold"].num(0) - told["bgold"].num(0)) << piece.no;
        EXPECT_EQ(gold, getITEMMASTER(piece.no)["price"].num(0) / 2)
            << "as the list adds it up: " << piece.no;
    }
}
