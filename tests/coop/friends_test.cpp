// The friends screen: a neighbour is found by his number, followed, taken along and let go.
#include "shell/game_state.h"
#include "tests/played.h"

namespace {

class FriendsScreen : public PlayedTest {
protected:
    FriendsScreen() {
        player.play("mode_friend", {});
        player.frames(60);
    }
    // The input field is tapped by its place, so the search needs the friends screen in its usual
    // layout with no window above it.
    void search(const std::string& id) {
        tap("検索");
        player.tapAt(100, 193);
        player.frames(20);
        player.type(id);
        player.frames(20);
        tap("bt_search");
    }
};

}  // namespace

TEST_F(FriendsScreen, AStrangerBecomesAFriendAndAStrangerAgain) {
    EXPECT_TRUE(player.sees("フレンドはいません"));
    search("900012");
    ASSERT_TRUE(player.sees("石積み係"));
    EXPECT_FALSE(player.sees("tag3"));
    player.tapAt(160, 305);  // beneath the row
    player.frames(60);
    tap("button_yes");
    ASSERT_TRUE(player.untilText("フォロー：1 / 50"));
    EXPECT_TRUE(player.sees("tag3")) << "neighbours follow back";
    tap("フォロワー");
    EXPECT_TRUE(player.untilText("全員フォロー済み")) << "nobody is left to answer";
    tap("フォロー");

    ASSERT_TRUE(player.tapOnceThere("石積み係"));
    ASSERT_TRUE(player.tapOnceThere("解除"));
    tap("button_yes");
    EXPECT_TRUE(player.untilText("フレンドはいません"));
    // Letting go ends only one's own side: the neighbour leaves the list of friends but stays
    // among the followers.
    tap("フォロワー");
    EXPECT_TRUE(player.untilText("tag2")) << "he still follows";
}

TEST_F(FriendsScreen, OnlyNumbersOfOthersAreLookedFor) {
    search("");
    EXPECT_TRUE(player.sees("IDを入力してください"));
    // The last id holds the signs & and @ that part the fields of a request. It must be looked for
    // as it stands and find nobody, not add a mid.
    for (auto [id, words] :
         {std::pair<std::string, const char*>{std::to_string(game.AID), "自分のIDは検索出来ません"},
          {"424242", "ユーザーが見つかりませんでした"},
          {"5&mid@77", "ユーザーが見つかりませんでした"}}) {
        // Two cases expect the same words, so the message of the search before must be gone first.
        player.frames(200);
        search(id);
        EXPECT_TRUE(player.sees(words)) << id;
    }
}
