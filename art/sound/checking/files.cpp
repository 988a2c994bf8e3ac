/*
 * Measures finished WAV files and prints the results as lines of text. checkFile, checkHit and
 * checkOver work on the sound alone, while printTable also reads the scores for key, tempo and
 * tune. Loudness, peak, bands and joins come from shared functions; added here are timing,
 * percentiles and the pairing of a piece with its loop. Where name_Loop.wav exists, name.wav is
 * what leads into it.
 */
#include "art/sound/checking/checks.h"
#include "art/sound/checking/measures.h"
#include "art/sound/checking/tunes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <set>

namespace composing {

void checkFile(const Path& file) {
    int rate = 0;
    Stereo sound = readWav(file, rate);
    Loud loud = lufs(sound, rate);
    double energy = 0, peak = 0;
    for (Frame frame : sound) {
        // Mean of the two sides. The crest printed below is the peak of the samples over the root
        // of this energy's mean, in dB.
        energy += (frame[0] * frame[0] + frame[1] * frame[1]) / 2;
        peak = std::max<double>(peak, louder(frame));
    }
    Bands bands = bandsOf(sound, rate);
    // The three lowest octaves, up to about 177 Hz. The small addend keeps a middle without bass
    // from dividing by zero.
    double low = db((bands.side[0] + bands.side[1] + bands.side[2]) /
                    (bands.middle[0] + bands.middle[1] + bands.middle[2] + 1e-12));
    double wide = db(std::accumulate(bands.side.begin(), bands.side.end(), 0.0) /
                     std::accumulate(bands.middle.begin(), bands.middle.end(), 0.0));
    std::printf(
        "%-16s %6.1f s %6.1f LUFS  range %4.1f  peak %5.1f dBTP  crest %4.1f  side/mid %5.1f (bass %5.1f)  "
        "seam %.2f ",
        file.stem().c_str(), double(sound.size()) / rate, loud.whole, loud.range, truePeak(sound),
        20 * std::log10(peak / std::sqrt(energy / double(sound.size()))), wide, low,
        cornerAt(sound, sound, rate));
    Path loop = file.parent_path() / (file.stem().string() + "_Loop.wav");
    if (std::filesystem::exists(loop)) {
        // Filled by readWav but not used: cornerAt takes a single rate, so both files must share
        // it.
        int other = 0;
        std::printf("into loop %.2f", cornerAt(sound, readWav(loop, other), rate));
    }
    std::printf("\n    octaves 31 63 125 250 500 1k 2k 4k 8k 16k:");
    printOctaves(bands);
    std::printf("\n");
}

void checkHit(const Path& file) {
    int rate = 0;
    Stereo sound = readWav(file, rate);
    // Samples in a millisecond, rounded down: 44 at 44100. The rate must be at least 1000, or the
    // divisions below fail.
    std::size_t step = std::size_t(rate / 1000);
    std::vector<double> energy(sound.size() / step + 1);
    for (std::size_t i = 0; i < sound.size(); i++)
        energy[i / step] += double(sound[i][0] * sound[i][0] + sound[i][1] * sound[i][1]) / 2 / double(step);
    // Each value averages the 5 ms that begin with it, so one short spike does not set the top. A
    // blow can therefore show up to 4 ms early.
    std::vector<double> smooth(energy.size());
    for (std::size_t i = 0; i < energy.size(); i++)
        for (std::size_t k = i; k < std::min(i + 5, energy.size()); k++)
            smooth[i] += energy[k] / 5;
    auto top = std::max_element(smooth.begin(), smooth.end());
    // The start is the first moment within 20 dB of the top; the search ends at the top at the
    // latest.
    std::size_t start = 0;
    while (smooth[start] < *top * 0.01)
        start++;
    // Searches from the end back for the last moment still that close to the top, so a late echo
    // counts even if the sound was quieter before it.
    auto after = [&](double fall) {
        std::size_t last = smooth.size() - 1;
        while (last > 0 && smooth[last] < *top * std::pow(10, -fall / 10))
            --last;
        return long(last) - (top - smooth.begin());
    };
    Loud loud = lufs(sound, rate);
    std::printf(
        "%-12s %5.2f s  loudest %5.1f LUFS peak %5.1f dBTP  starts %3zu ms, top at %3ld ms, -10 dB after "
        "%4ld ms, -20 after %4ld, -40 after %4ld  octaves:",
        file.stem().c_str(), double(sound.size()) / rate, loud.loudest, truePeak(sound), start,
        top - smooth.begin(), after(10), after(20), after(40));
    printOctaves(bandsOf(sound, rate));
    std::printf("\n");
}

namespace {

// Energy by octave, moment by moment (93 ms).
std::vector<std::vector<double>> momentsOf(const Path& file) {
    int rate = 0;
    Stereo sound = readWav(file, rate);
    // Nearly the same time at any rate: 4096 samples at 44100, 4458 at 48000. The windows overlap
    // by half.
    auto step = std::size_t(rate) * 4096 / 44100;
    sound.insert(sound.begin(), step / 2,
                 Frame{});  // a blow at the very start lies in the middle of a window
    std::vector<std::vector<double>> moments;
    // Even a sound shorter than one window gives a moment, so checkOver never picks from an empty
    // list.
    for (std::size_t at = 0; at == 0 || at + step <= sound.size(); at += step / 2) {
        Bands bands = bandsOf(sound, rate, 1, at, std::min(at + step, sound.size()));
        moments.emplace_back();
        for (std::size_t i = 0; i < 10; i++)
            moments.back().push_back(bands.at(i) * 44100.0 / rate * 44100.0 / rate);
    }
    return moments;
}

}  // namespace

// The music's median and its loud tenth in each octave, against the effect's loudest moment.
void checkOver(const Path& music, const std::vector<Path>& effects) {
    auto moments = momentsOf(music);
    std::printf("%-14s dB above the music's middle (and its loud tenth) at 125 250 500 1k 2k 4k 8k\n",
                music.stem().c_str());
    std::vector<std::array<double, 2>> music2;
    // Each octave is sorted by itself, so neighbouring octaves may take their median from
    // different moments. Of 20 moments, numbers 10 and 18 counted from 0 are used.
    for (std::size_t i = 0; i < 10; i++) {
        std::vector<double> all;
        for (auto& moment : moments)
            all.push_back(moment[i]);
        std::sort(all.begin(), all.end());
        music2.push_back({all[all.size() / 2], all[all.size() * 9 / 10]});
    }
    for (const Path& file : effects) {
        std::printf("  %-14s", file.stem().c_str());
        auto own = momentsOf(file);
        for (std::size_t i = 2; i < 9; i++) {
            // The loudest moment is sought for each octave apart. An octave without sound still
            // prints a finite figure, since db stops at -120.
            double top = 0;
            for (auto& moment : own)
                top = std::max(top, moment[i]);
            std::printf(" %+4.0f(%+3.0f)", db(top) - db(music2[i][0]), db(top) - db(music2[i][1]));
        }
        std::printf("\n");
    }
}

namespace {

// Joins the words of the first line that names a key: "key D minor" gives "D minor". Without one
// the column stays blank.
std::string keyOf(const Path& file) {
    std::string key;
    for (const Line& line : scorePage(file))
        if (line.words[0] == "key" && key.empty())
            for (std::size_t i = 1; i < line.words.size(); i++)
                key += (key.empty() ? "" : " ") + line.words[i];
    return key;
}

}  // namespace

void printTable(const Path& build, const Path& scores) {
    // The set sorts the files, as a directory is listed in no fixed order.
    std::set<Path> files;
    for (const auto& entry : std::filesystem::directory_iterator(scores))
        if (entry.path().extension() == ".score") files.insert(entry.path());
    std::printf("%-11s %-12s tempo intro  main    LUFS   peak  seam rests range    commonest bar\n", "",
                "key");
    for (const Path& file : files) {
        std::string name = file.stem().string();
        Path folder = build / "downloads/bgm";
        if (!std::filesystem::exists(folder / (name + ".wav"))) folder = build / "app/bgm";
        bool hasIntro = std::filesystem::exists(folder / (name + "_Loop.wav"));
        int rate = 0;
        // With an intro, the plain file is the intro and the other the main part; without one it
        // is the main part itself and the intro prints as 0.
        Stereo first = readWav(folder / (name + ".wav"), rate);
        Stereo main = hasIntro ? readWav(folder / (name + "_Loop.wav"), rate) : first;
        // The worse of two joins: first into main, and main back into itself.
        double seam = std::max(cornerAt(first, main, rate), cornerAt(main, main, rate));
        Score score = readScore(file);
        Singing singing = singingOf(score);
        // Loudness is that of the main part alone, while the peak takes in the intro too.
        std::printf("%-11s %-12s %5.0f %5.1f %5.1f  %6.1f %6.1f %5.2f %4.0f%% %-3s to %-3s %4.0f%%\n",
                    name.c_str(), keyOf(file).c_str(), score.tempo,
                    hasIntro ? double(first.size()) / rate : 0, double(main.size()) / rate,
                    lufs(main, rate).whole, std::max(truePeak(first), truePeak(main)), seam,
                    100 * singing.rests, keyName(singing.low).c_str(), keyName(singing.high).c_str(),
                    100 * singing.commonest);
    }
}

}  // namespace composing
