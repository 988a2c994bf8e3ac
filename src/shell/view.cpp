/*
 * Builds each registered view at its first findView and hands out the same one afterwards. The
 * registry owns them: registering a name again or forgetViews destroys them, and earlier pointers
 * with them.
 */
#include "shell/view.h"

#include "shell/game_master.h"

namespace {

struct Entry {
    ViewMaker maker;
    std::unique_ptr<View> view;
};

std::map<std::string, Entry> registry;

}  // namespace

View::View() : gm(gameMaster()) {}

void registerView(const std::string& name, ViewMaker maker) { registry[name] = {std::move(maker), nullptr}; }

View* findView(const std::string& name) {
    auto found = registry.find(name);
    if (found == registry.end()) return nullptr;
    Entry& entry = found->second;
    if (!entry.view) entry.view = entry.maker();
    return entry.view.get();
}

void forgetViews() { registry.clear(); }
