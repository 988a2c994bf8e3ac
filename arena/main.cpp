#include "arena/fight_log.h"

#include <cstdio>
#include <stdexcept>

int main(int count, char** arguments) {
    std::vector<std::string> words(arguments + 1, arguments + count);
    try {
        if (words.size() == 2 && words[0] == "--log") {
            writeLog(readPlanFile(words[1]), [](const std::string& line) { std::puts(line.c_str()); });
            return 0;
        }
    } catch (const std::runtime_error& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
    std::fputs("arena N [SEED] | arena --log PLAN.json\n", stderr);
    return 2;
}
