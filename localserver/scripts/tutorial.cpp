#include "localserver/scripts.h"

namespace localserver {

namespace {

constexpr std::array storySteps = {1000, 1200, 1300, 1400, 1500, 1600, 1700,
                                   1800, 1900, 2000, 2100, 2200, 7777, 10000};

// The story only goes forward.
Value saveStory(Call& call) {
    int story = call.whole("story");
    if (std::find(storySteps.begin(), storySteps.end(), story) == storySteps.end()) return refuse("error");
    call.player.story = std::max(call.player.story, story);
    return ok({{"story", call.player.story}});
}

Value saveFlag(Call& call) {
    constexpr std::size_t longest = 40;
    const std::string& flag = call.text("flags");
    auto isPlain = [](unsigned char sign) { return sign < 128 && std::isalnum(sign); };
    if (flag.empty() || flag.size() > longest || !std::all_of(flag.begin(), flag.end(), isPlain))
        return refuse("error");
    call.player.setFlag(flag);
    return ok({{"flags", call.player.flags}});
}

}  // namespace

Script tutorial() { return {"tutorial.php", {{"storySave", saveStory}, {"flagsSave", saveFlag}}}; }

}  // namespace localserver
