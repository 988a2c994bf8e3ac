// bench: prints one figure a line, NAME VALUE UNIT. With names of scenes as arguments, only those.
#include "bench/scenes.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr std::pair<const char*, void (*)()> scenes[] = {
    {"battle", battle},           {"fight", fight},     {"list", longList},   {"pictures", pictures},
    {"tweens", tweens},           {"touches", touches}, {"changes", changes}, {"figures", figures},
    {"battles", battles},         {"home", home},       {"start", start},     {"ways", ways},
    {"possessions", possessions},
};

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> wanted(arguments + 1, arguments + count);
    if (count == 5 && wanted[0] == "go-home") return goHome(wanted), 0;
    if (count == 2 && wanted[0] == "show-a-frame") return showAFrame(), 0;
    for (auto [name, measure] : scenes)
        if (wanted.empty() || std::ranges::count(wanted, name)) measure();
}
