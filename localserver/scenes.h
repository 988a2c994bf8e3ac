// Scenes: turns the story as its authors write it (content/scenes, with a README) into what the client plays.
#pragma once

#include "localserver/content.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace localserver {

// When a scene comes, in the order in which a player hears them.
inline constexpr std::array sceneMoments = {"wave1Begin", "wave2Begin", "wave3Begin", "wave4Begin",
                                            "wave5Begin", "battleEnd",  "mapInit"};

struct Scene {
    int no = 0;
    int stage = 0;            // 0: the tutorial names the scene
    std::string moment = {};  // one of `sceneMoments`
    Value steps = Value::list();
};

// All chapters, in their order.
std::vector<Scene> allScenes(const Content& content);
// A line that can't be read is left out, and told as a fault of the content: "1-wood.txt:12: ...".
std::vector<Scene> readScenes(const Content& content, std::string_view text, const std::string& file);

}  // namespace localserver
