// StoryStage: what a story scene shows: its pictures with their faces and movements, the message window, the
// words and the tails of speech. The steps of a scene name its objects and say what becomes of them:
//
//     {"newimg": [{"name": "pellyn", "file": "chara_b/pellyn", "face": "emi", "params": {"x": 244}}],
//      "transition": [{"name": "pellyn", "macro": "jump"}], "pos": [{"name": "pellyn"}],
//      "text": "おはよう！"}
#pragma once

#include "engine/display.h"

#include <map>
#include <string>

class StoryStage {
public:
    explicit StoryStage(const Ref<Group>& scene);

    // The pictures, colours, effects and tails of a step. Answers how long its effects take, in ms.
    double show(const Value& step);
    // Tails follow the pictures to which they belong.
    void moveTails();
    // The window comes back when an earlier step has hidden it.
    void showWindow();
    void write(const std::string& words);
    void clear();

    Ref<Rectangle> backdrop;
    Ref<Image> skip;

private:
    void removeNamed(const std::string& name);
    void addPicture(const Value& entry);
    double startEffect(const Value& entry);
    double flash(const Value& entry);
    void addTail(const Value& entry);
    Ref<DisplayObject> find(const std::string& name) const;

    struct Tail {
        Ref<Group> group;
        std::string follows;
    };

    Ref<Group> backgrounds_, pictures_, tailLayer_, words_;
    std::map<std::string, Ref<DisplayObject>> objects_;
    std::map<std::string, std::string> files_;  // of each name, without the face
    std::vector<Tail> tails_;
};
