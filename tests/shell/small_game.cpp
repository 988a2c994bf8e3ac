/*
 * Builds a shell for one test and moves it on by whole frames. The constructor starts from an
 * empty folder and fresh globals, makes the engine, registers the views and then creates the scene
 * manager; the destructor lets the engine go after the views and the manager. The views write
 * their calls into one shared list that tests compare.
 */
#include "tests/shell/small_game.h"

#include "shell/game_state.h"
#include "shell/services.h"
#include "text/rvt_text_data.h"
#include "tools/folders.h"

#include <unistd.h>

void NotingView::init(const Value& given) {
    calls.push_back(name_ + " init");
    post = given;
    gameGroup = Group::make(gm.camera);
    Rectangle::make(gameGroup, 0, 0, screenWidth, screenHeight, color_);
    for (int row = 0; row < 6; row++)
        Text::make(gameGroup, "view " + name_, 160, 40 + 80 * row, 40);
    // Runs last, when post and gameGroup are set, so the hook may already ask for another view.
    if (onInit) onInit();
}

void NotingView::final() {
    calls.push_back(name_ + " final");
    del(gameGroup);
}

void NotingView::play() {
    calls.push_back(name_ + " play");
    if (onPlay) onPlay();
}

SmallGame::SmallGame() {
    folder = std::filesystem::temp_directory_path() / ("velmora-shell-" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "documents");
    game = {};
    services = {};
    const auto application = outputFolder() / "app";
    setTextFolder(application / "data/text");
    engine = std::make_unique<Engine>(
        Engine::Options{.folders = {folder / "documents", application, folder}, .headless = true});
    registerView("a", [] { return std::make_unique<NotingView>("a", Color{90, 160, 220}); });
    registerView("b", [] { return std::make_unique<NotingView>("b", Color{230, 170, 80}); });
    gm = std::make_unique<GameMaster>();
    events = std::make_unique<ApplicationEvents>();
    // The list is static and outlives a test, so what an earlier one noted must go.
    NotingView::calls.clear();
}

SmallGame::~SmallGame() {
    forgetViews();
    events.reset();
    gm.reset();
    game = {};
    services = {};
    engine.reset();
    std::filesystem::remove_all(folder);
}

void SmallGame::frames(int count) {
    for (int i = 0; i < count; i++)
        engine->frame();
}

// Looks before each frame: the result is 0 if the condition already holds, and limit if it did not
// come true in time.
int SmallGame::framesUntil(const std::function<bool()>& condition, int limit) {
    int count = 0;
    for (; !condition() && count < limit; count++)
        frames(1);
    return count;
}

void SmallGame::tap(double x, double y) {
    engine->press(x, y);
    frames(1);
    engine->release();
    frames(1);
}
