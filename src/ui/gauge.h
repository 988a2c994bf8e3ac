// Bars that show a value against a maximum: the plain one of battle and party, and the one with pictures that
// counts towards a new value and pops when a level is full.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

#include <functional>
#include <string>

// Two rectangles of one size, the bar on its back; the bar grows from the left edge.
class BarGauge final : public Group {
public:
    Ref<Rectangle> base, bar;
};

Ref<BarGauge> makeGauge(const Ref<Group>& parent, double x, double y, double width, double height, Color back,
                        Color bar);
// Above the maximum the bar reaches beyond its back; at 0 it is hidden.
void updateGauge(const Ref<BarGauge>& gauge, double value, double maximum);

// The same in a rim of pictures, which stand in the folder "image/ui/" + kind.
class ImgGauge final : public Group {
public:
    Ref<Rectangle> base;
    Ref<Image> bar;
    double fullScale = 1;  // of the bar
};

Ref<ImgGauge> makeImgGauge(const Ref<Group>& parent, double x, double y, double width, double height,
                           const std::string& kind = "gauge");
void updateImgGauge(const Ref<ImgGauge>& gauge, double value, double maximum);

struct GageStyle {
    double width = 200, height = 14;
    std::string style = "1";              // which pictures: "1", "2", "ResultEXP", "y"
    std::string fullText = "最大Lvです";  // in place of the numbers when full; "" keeps the numbers
    bool showLabel = true;
};

struct GageCount {
    std::optional<double> maximum = {};  // of the level that is counted; -1: there is no further level
    std::function<void()> onEnd = {};
    std::optional<int> steps = {};  // also the milliseconds between them; 1 jumps
    bool levelUp = true;            // a full gauge sounds and shows "LEVEL UP"
};

class Gage final : public Group {
public:
    Gage(double value, double maximum, GageStyle style);

    // Counts to the target. A gauge that gets full starts again at 0; callers go on with the next level in
    // `onEnd`.
    void upDate(double target, GageCount count = {});
    // What has been counted since the gauge was made.
    double getSum() const { return sum_; }
    double getNow() const { return now_; }

private:
    friend Ref<Gage> makeGage(const Ref<Group>&, double, double, double, double, GageStyle);
    void build();
    void write(const std::string& text);
    void show(double maximum);
    void fill(double maximum, bool levelUp);
    void popLevelUp();

    double now_, maximum_, sum_ = 0;
    GageStyle style_;
    Ref<Image> back_, bar_, levelUp_;
    Ref<Text> label_;
    TimerId counting_ = 0;
};

Ref<Gage> makeGage(const Ref<Group>& parent, double x, double y, double value, double maximum,
                   GageStyle style = {});

// A circular sector that starts at the top and runs clockwise.
Ref<DisplayObject> makePieChart(const Ref<Group>& parent, double x, double y, double angle, double radius,
                                Color color = black, double step = 1);
