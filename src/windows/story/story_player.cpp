#include "windows/story/story_player.h"

#include "engine/database.h"
#include "server/local_store.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "windows/story/story_scene.h"

#include <algorithm>

namespace {

std::weak_ptr<StoryScene> current;

// Scenes in a fight leave its music alone.
bool isBattleTiming(const std::string& timing) {
    return timing.find("wave") != std::string::npos || timing.find("battle") != std::string::npos;
}

bool playsInBattle(int scene) {
    for (const Value& link : getDBdataSQLite("advMasters")) {
        Value scenes = Value::parse(link["data"].text(""));
        bool names = std::ranges::any_of(scenes.members(),
                                         [&](const auto& member) { return member.second.num() == scene; });
        if (names) return isBattleTiming(link["timing"].text(""));
    }
    return false;
}

Value readMark(int scene) { return localRow("advChecks", {{"no = ?", {scene}}}); }

void markAsRead(int scene, const Value& oldMark) {
    auto marks = game.LOCALDB.find("advChecks");
    if (marks == game.LOCALDB.end()) return;
    if (oldMark.isObject() && oldMark["flag"].whole() == 0)
        marks->second->run("UPDATE advChecks SET flag = 1 WHERE id = ?", {oldMark["id"]});
    else
        insertRow("advChecks", Value::object({{"no", scene}, {"flag", 1}}));
}

void bringBackMusic(int scene) {
    if (playsInBattle(scene)) return;
    Bgm& bgm = *gameMaster().bgm;
    bgm.free();
    bgm.loadPlay("bgm/M1.wav", 10);
}

}  // namespace

Value checkExistADV(const StoryKey& key, bool force) {
    int no = key.no;
    bool replacesMusic = true;
    if (!no) {
        Value link = localRow("advMasters", {{"campno = ?", {key.campno}}, {"timing = ?", {key.timing}}});
        no = Value::parse(link["data"].text(""))["1"].whole();
        replacesMusic = !isBattleTiming(key.timing);
    }
    Value scene = localRow("advTextMasters", {{"no = ?", {no}}});
    if (scene.isAbsent() || (!force && !readMark(no).isAbsent())) return {};
    if (replacesMusic) gameMaster().bgm->stop(10);
    return scene;
}

void readCheckADV(const Value& scene, std::function<void()> onEnd) {
    if (scene.isAbsent()) return callIf(onEnd);
    int no = scene["no"].whole();
    Value steps = Value::parse(scene["data"].text(""));
    if (steps.items().empty()) {
        bringBackMusic(no);
        return callIf(onEnd);
    }
    makeADV(steps, {}, [=, mark = readMark(no)] {
        markAsRead(no, mark);
        bringBackMusic(no);
        callIf(onEnd);
    });
}

void makeADV(const Value& steps, std::function<void()> onStart, std::function<void()> onEnd) {
    if (steps.items().empty()) return callIf(onEnd);
    auto scene = std::make_shared<StoryScene>(steps, std::move(onStart), std::move(onEnd));
    current = scene;
    scene->open();
}

void skipADV(bool callsBack) {
    if (auto scene = current.lock()) scene->skip(callsBack);
}
