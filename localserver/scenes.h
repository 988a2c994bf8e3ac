// Scenes: turns the story as its authors write it (content/scenes, with a README) into what the client plays.
#pragma once

#include "localserver/content.h"

#include <string>
#include <string_view>
#include <vector>

namespace localserver {

struct Scene {
    int no = 0;
    int stage = 0;            // 0: the tutorial names the scene
    std::string moment = {};  // "wave1Begin", "battleEnd", "mapInit"
    Value steps = Value::list();
};

// All chapters, in their order.
std::vector<Scene> allScenes(const Content& content);
// Lines that can't be read are reported and left out.
std::vector<Scene> readScenes(std::string_view text);

}  // namespace localserver
