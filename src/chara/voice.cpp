#include "chara/voice.h"

#include "chara/character_data.h"
#include "engine/random.h"
#include "shell/game_master.h"
#include "shell/sound_effects.h"

void sayYes(int hero) {
    std::string folder = std::to_string(hero);
    const auto& clips = voiceClips(folder, "decide");
    if (clips.empty()) return;
    const std::string& clip = clips[std::size_t(showRandom().between(0, int(clips.size()) - 1))];
    gameMaster().sound->play("sound/" + folder + "/" + clip + ".wav");
}
