// arena N [SEED]         fights N drawn battles and tells what it saw; a fault ends it with the battle's seed
// arena --stages TIMES   fights every stage of the campaign so many times and tells how hard each is
// arena --coop N [SEED]  fights N battles of up to five members on bad lines; tells what they saw differently
// arena --log PLAN.json  fights one battle as the file describes it and writes down every event
#include "arena/contest.h"
#include "arena/coop_trial.h"
#include "arena/fight_log.h"
#include "arena/stage_trial.h"
#include "engine/files.h"
#include "tools/folders.h"

#include <cstdio>
#include <stdexcept>

static int fightMany(int count, std::uint64_t seed) {
    localserver::Content content(contentFolder());
    Census census;
    for (int i = 0; i < count; i++, seed++) {
        std::string fault = contest(content, seed, &census, i % 16 == 0);
        if (fault.empty()) continue;
        std::fprintf(stderr, "seed %llu, %s\n", (unsigned long long)seed, fault.c_str());
        return 1;
    }
    census.print();
    return 0;
}

static int fightTogether(int count, std::uint64_t seed) {
    localserver::Content content(contentFolder());
    CoopTrial trial;
    int disagreements = 0;
    for (int i = 0; i < count; i++, seed++) {
        std::string fault = tryTogether(content, seed, trial);
        if (fault.empty()) continue;
        disagreements++;
        std::printf("seed %llu, %s\n", (unsigned long long)seed, fault.c_str());
    }
    std::printf(
        "%d fights of several members, %d disagreements\n"
        "  %llu frames compared, %d waves; %d specials, %d revivals, %d changes of host, %d went on alone,\n"
        "  %d corrections by the host\n",
        count, disagreements, (unsigned long long)trial.frames, trial.wavesAgreed, trial.specials,
        trial.revivals, trial.handOvers, trial.alone, trial.differences);
    return disagreements ? 1 : 0;
}

int main(int count, char** arguments) {
    std::vector<std::string> words(arguments + 1, arguments + count);
    setFolders({{}, outputFolder() / "app", {}});
    try {
        if (words.size() == 2 && words[0] == "--log") {
            writeLog(readPlanFile(words[1]), [](const std::string& line) { std::puts(line.c_str()); });
            return 0;
        }
        if (words.size() == 2 && words[0] == "--stages") {
            tryStages(localserver::Content(contentFolder()), std::stoi(words[1]));
            return 0;
        }
        if (words.size() >= 2 && words.size() <= 3 && words[0] == "--coop")
            return fightTogether(std::stoi(words[1]), words.size() == 3 ? std::stoull(words[2]) : 1);
        if (!words.empty() && words.size() <= 2)
            return fightMany(std::stoi(words[0]), words.size() == 2 ? std::stoull(words[1]) : 1);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
    std::fputs("arena N [SEED] | arena --coop N [SEED] | arena --stages TIMES | arena --log PLAN.json\n",
               stderr);
    return 2;
}
