// play: the harness for a person or a script. tests/README.md lists the orders.
#include "tests/harness.h"
#include "tests/orders.h"

#include <iostream>
#include <unistd.h>

int main(int count, char** arguments) {
    Harness::Options options = {.hasBrowser = true};
    for (int i = 1; i < count; i++) {
        std::string name = arguments[i];
        if (name == "--simulator") options.simulator = true;
        if (name == "--tutorial") options.hasTutorial = true;
        if (name == "--width" && i + 1 < count) options.width = std::max(320, atoi(arguments[++i]));
        if (name == "--server" && i + 1 < count) options.server = arguments[++i];
        if (name == "--documents" && i + 1 < count) options.documents = arguments[++i];
        if (name == "--server-state" && i + 1 < count) options.serverState = arguments[++i];
    }
    // The developer's build writes its log to the console: among the answers nobody could tell them apart.
    std::FILE* answers = fdopen(dup(STDOUT_FILENO), "w");
    dup2(STDERR_FILENO, STDOUT_FILENO);
    Harness player(options);
    for (std::string order; std::getline(std::cin, order) && order != "quit";)
        if (!order.empty()) {
            std::fprintf(answers, "%s\n", carryOut(player, order).c_str());
            std::fflush(answers);
        }
}
