/*
 * Plays one voice clip at a time: both entry points choose a clip and hand it to say, which keeps
 * its handle in speaking so that the next clip can stop it.
 */
#include "chara/voice.h"

#include "chara/character_data.h"
#include "engine/random.h"
#include "shell/game_master.h"
#include "shell/sound_effects.h"

namespace {

Playing speaking = 0;

void say(const std::string& folder, const std::string& clip) {
    SoundEffects& sound = *gameMaster().sound;
    sound.stop(speaking);
    speaking = sound.play("sound/" + folder + "/" + clip + ".wav");
}

}  // namespace

void sayYes(int hero) {
    std::string folder = std::to_string(hero);
    const auto& clips = voiceClips(folder, "decide");
    // Three clips give the range 0 to 2; an empty list would give 0 to -1, hence the test.
    if (!clips.empty()) say(folder, clips[std::size_t(showRandom().between(0, int(clips.size()) - 1))]);
}

void sayAnything(const std::string& folder) {
    if (std::string clip = anyVoiceClip(folder); !clip.empty()) say(folder, clip);
}
