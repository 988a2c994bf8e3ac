/*
 * Checks whether this device may play an account by comparing the stamp stored on the device under
 * idsFirst_1 with game.IDS_FIRST. The fixture sets both, runs the check and then plays the server
 * from the recorded requests: a stamp sent to be saved lands in `written`, and the replies come
 * from `saved` and `row`. The last test borrows the fixture for the load time of the master data.
 */
#include "ui/account_check.h"

#include "shell/game_state.h"
#include "shell/small_files.h"
#include "tests/ui/toolkit.h"

namespace {

class AccountCheck : public Toolkit {
protected:
    AccountCheck() {
        game.AID = 12;
        game.SERVER_NO = 1;
        game.UDID = "mine";
    }

    // "ok", "error", or "" when nothing was told.
    std::string check(const std::string& device, const std::string& account, bool reread = false) {
        // Both stamps are overwritten on each call, but uuidSpare_1 is left alone, so checks
        // within one test build on each other.
        dataSaveSys("idsFirst_1", device);
        game.IDS_FIRST = account;
        std::string result;
        requests.clear();
        if (reread)
            checkIdsFirst([&](bool agrees) { result = agrees ? "ok" : "error"; });
        else
            result = isAccountForeign() ? "error" : "ok";
        // The reread result arrives with a reply, so it stays "" until the requests are answered.
        answerAll();
        return result;
    }
    void answerAll() {
        // An answer may queue further requests, so the size is read anew each turn and the request
        // is copied before it is answered.
        for (std::size_t i = 0; i < requests.size(); i++) {
            Request asked = requests[i];
            if (asked.text.starts_with("findCase@save")) {
                // 6 is the length of "first=". Without a following '&' the count is huge and the
                // value runs to the end of the text.
                std::size_t first = asked.text.find("first=") + 6;
                written = asked.text.substr(first, asked.text.find('&', first) - first);
                // An empty `saved` plays a lost reply: the server has the stamp, the device gets
                // no answer.
                if (!saved.empty()) asked.answer(saved);
            } else {
                asked.answer(asked.text.starts_with("type@first") ? row : "OK");
            }
        }
    }

    std::string saved = "UPDATE", written, row = "NoData";
};

}  // namespace

TEST_F(AccountCheck, ComparesTheStampsOfDeviceAndAccount) {
    struct Case {
        const char *device, *account, *result;
        bool writes;
    };
    const Case cases[] = {{"", "0", "ok", true},       {"100", "-1", "ok", true},
                          {"", "-1", "ok", true},      {"100", "100", "ok", false},
                          {"", "100", "error", false}, {"100", "200", "error", false}};
    for (const Case& each : cases) {
        written.clear();
        // The pair "100", "100" comes before "", "100"; a spare copy left from it would turn the
        // expected error into "ok".
        dataSaveSys("uuidSpare_1", "");
        EXPECT_EQ(check(each.device, each.account), each.result) << each.device << " " << each.account;
        EXPECT_EQ(!written.empty(), each.writes) << each.device << " " << each.account;
        EXPECT_TRUE(!each.writes || dataLoadSys("idsFirst_1") == game.IDS_FIRST);
    }
    // check() clears the requests, so this one comes from the last case: 100 is the stamp of the
    // device, not the 200 of the account.
    EXPECT_EQ(request("firstLoginError").text, "t@firstLoginError&mid@12&first@100");
}

TEST_F(AccountCheck, ALostReplyDoesNotLockThePlayerOut) {
    saved.clear();  // the account has the stamp, the device never heard of it
    check("", "0");
    EXPECT_EQ(check("", written), "ok");
    EXPECT_EQ(dataLoadSys("idsFirst_1"), written);
}

TEST_F(AccountCheck, ADamagedStampComesBackFromTheSpareCopy) {
    check("100", "100");
    for (const char* damaged : {"", "1", "?%\x01"}) {
        EXPECT_EQ(check(damaged, "100"), "ok") << damaged;
        EXPECT_EQ(dataLoadSys("idsFirst_1"), "100");
    }
    EXPECT_EQ(check("100", "200"), "error") << "another device has stamped the account";
    // The same empty stamp with account 100 was "ok" in the loop above; only the identity differs
    // now.
    game.UDID = "another";
    EXPECT_EQ(check("", "100"), "error") << "the stamp belongs to its identity";
}

TEST_F(AccountCheck, AStampThatNeverArrivedBindsNobody) {
    saved.clear();
    check("", "0");
    // Emptying `written` proves that the second start sends the stamp again, and that it is the
    // same one.
    std::string first = std::exchange(written, "");
    requests.clear();
    // Called directly, because check() would overwrite the state that the first start left behind.
    isAccountForeign();  // the terms were accepted, the start begins anew
    answerAll();
    EXPECT_EQ(written, first);
    EXPECT_EQ(dataLoadSys("idsFirst_1"), "");
}

TEST_F(AccountCheck, ReadsTheAccountAnewWhenAsked) {
    // `row` is still "NoData", so the callback is never called.
    EXPECT_EQ(check("100", "100", true), "");
    row = R"({"first":"100","oudid":"mine"})";
    EXPECT_EQ(check("100", "0", true), "ok");
    row = R"({"first":"300","oudid":"mine"})";
    EXPECT_EQ(check("100", "100", true), "error");
    // With another oudid in the row the differing stamp is no error; the mismatch is reported as
    // udidMiss instead.
    row = R"({"first":"300","oudid":"other"})";
    EXPECT_EQ(check("100", "100", true), "ok");
    EXPECT_EQ(request("udidMiss").text, "t@udidMiss&mid@12&udid1@mine&udid2@other");
}

TEST_F(AccountCheck, NewerDataLeadBackToTheLogo) {
    registerView("mode_logo", [] { return std::make_unique<NotingView>("logo", white); });
    for (const char* taken : {"", "4", "5", "6"}) {
        dataSaveSys("loadfiletimeMaster", taken);
        game.APPMASTERS = Value::object({{"loadfiletime", "5"}});
        checkLoadFileTime();
        // Only an older or absent time brings the message: "" and "4" do, "5" and "6" do not.
        EXPECT_EQ(alive(game.Message), std::string(taken) < "5") << taken;
        gm->front_message->clear();
    }
    dataSaveSys("loadfiletimeMaster", "");
    checkLoadFileTime();
    frames(15);
    pressAt(160, 240 + 175 / 2);
    frames(15);
    EXPECT_EQ(dataLoadSys("loadfiletimeMaster"), "5");
    EXPECT_EQ(gm->nowViewName(), "mode_logo");
}
