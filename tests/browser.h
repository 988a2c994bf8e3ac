// For tests that need a real browser. Without a sandbox it refuses to start, and some containers allow none.
#pragma once

#include <cstdlib>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

// A browser that is missing is no excuse.
inline bool machineLetsBrowsersStart() {
    std::string command = "chromium-headless-shell --dump-dom about:blank >/dev/null 2>&1";
    if (getuid() == 0)
        command = "setpriv --reuid=nobody --regid=nogroup --clear-groups --reset-env " + command;
    int outcome = std::system(command.c_str());
    return outcome == 0 || WEXITSTATUS(outcome) == 127;
}
