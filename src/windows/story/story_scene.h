// StoryScene: one running story scene: it opens, types the line of each step, waits for taps and closes. It
// keeps itself alive until it has closed. Callers use story_player.h.
//
// From a step it reads `bgm`, `se`, `text`, `text2` (for other languages than Japanese) and `auto`, which
// goes on without a tap; everything else is read by the StoryStage.
#pragma once

#include "engine/clock.h"
#include "engine/sound.h"
#include "windows/story/story_stage.h"

#include <functional>
#include <memory>

class StoryScene : public std::enable_shared_from_this<StoryScene> {
public:
    StoryScene(Value steps, std::function<void()> onStart, std::function<void()> onEnd);

    void open();
    // Ends the scene before its last step, or without its call back.
    void skip(bool callsBack);

private:
    enum class Phase { opening, playing, closing, closed };

    void start();
    void frame();
    void beginStep();
    void playSounds(const Value& step);
    void type();
    void endEffects(std::size_t step);
    bool advance();
    void advanceByItself();
    void onTouchEnd();
    void finish();
    void close();

    const Value steps_;
    std::function<void()> onStart_, onEnd_;
    Ref<Group> group_;
    std::unique_ptr<StoryStage> stage_;
    FrameListener driver_ = 0;
    Phase phase_ = Phase::opening;
    int frames_ = 0;

    std::size_t step_ = 0;
    std::string line_;  // of the present step
    int shown_ = 0;     // letters of it
    bool isBegun_ = false, isTyped_ = false, areEffectsOver_ = false;
    bool isHurried_ = false;  // a tap while it types shows the whole line
    bool isSkipped_ = false;
    Playing sound_ = 0;
};
