/*
 * Writes lines to the console under one lock, so that threads don't mix their output.
 */
#include "engine/log.h"

#include <mutex>

namespace {
std::mutex guard;
bool consoleOn = false;
void (*hearing)(std::string_view) = nullptr;
}  // namespace

void setConsole(bool on) {
    std::lock_guard lock(guard);
    consoleOn = on;
}

void print(std::string_view line) {
    std::lock_guard lock(guard);
    if (consoleOn) std::printf("%.*s\n", int(line.size()), line.data());
}

void hearReports(void (*hear)(std::string_view)) { hearing = hear; }

void report(std::string_view fault) {
    static std::set<std::string, std::less<>> told;
    constexpr std::size_t most = 1000;  // strangers can bring about some of them, each with other words
    std::lock_guard lock(guard);
    if (hearing) hearing(fault);
    // Once 1000 texts are remembered, a new one is no longer written; the hearer above still gets
    // it.
    if (told.size() < most && told.emplace(fault).second)
        std::fprintf(stderr, "%.*s\n", int(fault.size()), fault.data());
}
