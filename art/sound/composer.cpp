// Makes the game's sounds from the text files beside it.
//   composer make FILE FOLDER     writes the sound files of one score, sound or voice into FOLDER
//   composer study SCORE          prints the tune over its chords, and what may sound wrong
//   composer levels FOLDER        prints how loud and how long every WAV file below FOLDER is
#include "art/sound/composing/loudness.h"
#include "art/sound/composing/music.h"
#include "art/sound/composing/speech.h"
#include "art/sound/composing/study.h"
#include "art/sound/composing/synth.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <string>

using namespace composing;

namespace {

namespace fs = std::filesystem;

constexpr Recipe forMusic = {.quality = 0.2};    // 90 kbit/s; cymbals need the whole rate
constexpr Recipe forEffects = {.quality = 0.7};  // at less, noise creeps in before the blow
constexpr Recipe forVoices = {.rate = sampleRate / 2, .quality = 0.5, .mono = true};

void makeMusic(const fs::path& file, const fs::path& folder, SoundLibrary& library) {
    Recording recording = record(readScore(file), library);
    std::string name = file.stem().string();
    if (recording.intro.size() > 0) {
        writeSmall(folder / (name + ".wav"), recording.intro, forMusic);
        writeSmall(folder / (name + "_Loop.wav"), recording.main, forMusic);
    } else {
        writeSmall(folder / (name + ".wav"), recording.main, forMusic);
    }
}

void makeEffect(const fs::path& file, const fs::path& folder, SoundLibrary& library) {
    Sound sound = library.read(readPage(file));
    for (int take = 0; take < sound.takes; take++) {
        std::string name = file.stem().string() + (take > 0 ? "_" + std::to_string(take + 1) : "");
        writeSmall(folder / (name + ".wav"), renderEffect(std::make_shared<const Sound>(takeOf(sound, take))),
                   forEffects);
    }
}

void makeVoice(const fs::path& file, const fs::path& folder) {
    Voice voice = readVoice(readPage(file));
    for (const Saying& saying : voice.sayings)
        writeSmall(folder / (saying.name + ".wav"), halveRate(say(voice, saying)), forVoices);
}

// A line for each file: loudness as the ear hears it, the highest peak, seconds.
void printLevels(const fs::path& folder) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.path().extension() == ".wav") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    for (const fs::path& file : files) {
        int rate = 0;
        Stereo sound = readWav(file, rate);
        double seconds = double(sound.size()) / rate;
        double loud = seconds > 4 ? loudness(sound) : loudestMoment(sound);
        Frame peak = *std::max_element(sound.begin(), sound.end(),
                                       [](Frame a, Frame b) { return louder(a) < louder(b); });
        std::printf("%6.1f dB  peak %.2f  %6.2f s  %s\n", loud, louder(peak), seconds,
                    fs::relative(file, folder).c_str());
    }
}

int make(const fs::path& file, const fs::path& folder) {
    SoundLibrary library(instrumentsNear(file));
    if (file.extension() == ".voice") {
        makeVoice(file, folder);
    } else if (file.extension() == ".score") {
        makeMusic(file, folder, library);
    } else {
        makeEffect(file, folder, library);
    }
    return 0;
}

}  // namespace

int main(int count, char** words) try {
    std::string order = count > 1 ? words[1] : "";
    if (order == "make" && count == 4) return make(words[2], words[3]);
    if (order == "study" && count == 3) {
        for (const std::string& remark : study(readScore(fs::path(words[2]))))
            std::puts(remark.c_str());
        return 0;
    }
    if (order == "levels" && count == 3) {
        printLevels(words[2]);
        return 0;
    }
    std::fprintf(stderr, "composer make FILE FOLDER | study SCORE | levels FOLDER\n");
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
