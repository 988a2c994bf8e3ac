#include "engine/log.h"

#include <mutex>

namespace {
std::mutex guard;
bool consoleOn = false;
}  // namespace

void setConsole(bool on) {
    std::lock_guard lock(guard);
    consoleOn = on;
}

void print(std::string_view line) {
    std::lock_guard lock(guard);
    if (consoleOn) std::printf("%.*s\n", int(line.size()), line.data());
}

void report(std::string_view fault) {
    static std::set<std::string, std::less<>> told;
    std::lock_guard lock(guard);
    if (told.emplace(fault).second) std::fprintf(stderr, "%.*s\n", int(fault.size()), fault.data());
}
