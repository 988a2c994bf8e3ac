/*
 * Gives the player the code for moving his account, renews it on request and sets the password
 * that goes with it.
 */
#include "localserver/accounts.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value check(Call& call) { return ok({{"code", transferCode(call.world, call.player.id)}}); }

Value refreshCode(Call& call) {
    renewTransferCode(call.world, call.player.id);
    return ok();
}

Value setPassword(Call& call) {
    constexpr std::size_t longest = 16;
    const std::string& password = call.text("pass");
    // Takes an unsigned char because isalnum is undefined for negative values. The limit of 128
    // keeps out the bytes of Japanese characters, whatever the locale.
    auto isPlain = [](unsigned char sign) { return sign < 128 && std::isalnum(sign); };
    if (password.empty() || password.size() > longest)
        return refuseSaying("1～16文字の半角英数字で入力してください");
    if (!std::all_of(password.begin(), password.end(), isPlain))
        return refuseSaying("半角英数字で入力してください");
    transferCode(call.world, call.player.id);
    setTransferPassword(call.world, call.player.id, password);
    return ok();
}

}  // namespace

Script inheriting() {
    return {"inheriting.php", {{"check", check}, {"codeRefresh", refreshCode}, {"passSet", setPassword}}};
}

}  // namespace localserver
