#include "ui/gauge.h"

#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/setting.h"
#include "shell/sound_effects.h"
#include "ui/counting.h"
#include "ui/label.h"

#include <numbers>

Ref<BarGauge> makeGauge(const Ref<Group>& parent, double x, double y, double width, double height, Color back,
                        Color bar) {
    auto gauge = std::make_shared<BarGauge>();
    gauge->x = x;
    gauge->y = y;
    gauge->base = Rectangle::make(gauge, -width / 2, -height / 2, width, height, back);
    gauge->base->stroke = {30, 14, 8};
    gauge->base->strokeWidth = 1;
    gauge->bar = Rectangle::make(gauge, -width / 2, -height / 2, width, height, bar);
    parent->insert(gauge);
    return gauge;
}

namespace {

void fillBar(const Ref<DisplayObject>& bar, double left, double fullScale, double value, double maximum) {
    double share = maximum > 0 ? value / maximum : value > 0;
    bar->visible = share > 0;
    bar->xScale = std::max(share, 0.001) * fullScale;
    placeLeft(bar, left);
}

}  // namespace

void updateGauge(const Ref<BarGauge>& gauge, double value, double maximum) {
    if (alive(gauge)) fillBar(gauge->bar, -gauge->base->width() / 2, 1, value, maximum);
}

Ref<ImgGauge> makeImgGauge(const Ref<Group>& parent, double x, double y, double width, double height,
                           const std::string& kind) {
    auto gauge = std::make_shared<ImgGauge>();
    gauge->x = x;
    gauge->y = y;
    gauge->base = Rectangle::make(gauge, -width / 2, -height / 2, width, height, {20, 20, 20}, 3);
    std::string folder = "image/ui/" + kind + "/";
    gauge->bar = setImage(gauge, folder + "bar.png");
    gauge->bar->xScale = gauge->fullScale = width / gauge->bar->width();
    gauge->bar->yScale = height / gauge->bar->height();
    for (int side : {-1, 1}) {  // left and upper, right and lower
        auto edge = setImage(gauge, folder + "edge.png"), line = setImage(gauge, folder + "line.png");
        double scale = height / edge->height(), edgeWidth = scale * edge->width();
        edge->x = side * (width - edgeWidth) / 2;
        edge->xScale = -side * scale;
        edge->yScale = scale;
        line->y = side * (height - scale * line->height()) / 2;
        line->xScale = (width - 2 * edgeWidth) / line->width();
        line->yScale = -side * scale;
    }
    parent->insert(gauge);
    return gauge;
}

void updateImgGauge(const Ref<ImgGauge>& gauge, double value, double maximum) {
    if (alive(gauge)) fillBar(gauge->bar, -gauge->base->width() / 2, gauge->fullScale, value, maximum);
}

namespace {

constexpr int countSteps = 18, fillSteps = 12;  // 0.3 and 0.2 of a second's frames

std::string wholeText(double number) { return numberText(std::floor(number)); }

}  // namespace

Ref<Gage> makeGage(const Ref<Group>& parent, double x, double y, double value, double maximum,
                   GageStyle style) {
    auto gage = std::make_shared<Gage>(value, maximum, std::move(style));
    gage->x = x;
    gage->y = y;
    gage->build();
    parent->insert(gage);
    return gage;
}

Gage::Gage(double value, double maximum, GageStyle style)
    : maximum_(maximum == 0 ? 1 : maximum), style_(std::move(style)) {
    now_ = std::clamp(value, 0.0, maximum_);
}

void Gage::build() {
    auto self = std::static_pointer_cast<Group>(shared_from_this());
    std::string files = "image/gage/gage" + style_.style;
    back_ = setImage(self, files + "_1.png");
    back_->setWidth(style_.width);
    back_->setHeight(style_.height);
    back_->visible = !nonImg(back_);
    bar_ = setImage(self, files + "_2.png");
    bar_->setHeight(style_.height);
    auto rim = Rectangle::make(self, -style_.width / 2, -style_.height / 2, style_.width, style_.height,
                               {0, 0, 0, 0}, 1.5);
    rim->stroke = setting().fontColor;
    rim->strokeWidth = 1.5;
    label_ = newText(self, "", 0, 0, {.size = 0.8 * style_.height, .outline = Outline::Kind::dark});
    label_->visible = style_.showLabel;
    show(maximum_);
    if (now_ < maximum_) return;
    flashing(bar_);
    if (!style_.fullText.empty()) write(style_.fullText);
}

void Gage::write(const std::string& text) {
    label_->setText(text);
    label_->xScale = 1;
    fitWidth(label_, 0.85 * style_.width);
}

void Gage::show(double maximum) {
    bar_->setWidth(std::min(now_ / maximum, 1.0) * style_.width);
    placeLeft(bar_, -style_.width / 2);
    write(wholeText(now_) + " / " + wholeText(maximum));
}

void Gage::upDate(double target, GageCount count) {
    cancel(counting_);
    double maximum = count.maximum.value_or(maximum_);
    if (maximum <= -1) {
        write(style_.fullText);
        bar_->visible = false;
        return;
    }
    bool fills = target >= maximum;
    double from = now_, to = std::clamp(target, 0.0, maximum);
    int steps = count.steps.value_or(fills ? fillSteps : countSteps);
    if (from == to) sum_++;  // counting to the present value is one step of 1
    auto show = [=, this](double number) {
        sum_ += number - now_;
        now_ = number;
        this->show(maximum);
        if (number != to) return;
        if (fills) fill(maximum, count.levelUp);
        if (count.onEnd) count.onEnd();
    };
    counting_ = countTo(shared_from_this(), from, to, from == to ? 1 : steps, steps, show);
}

// The next level begins.
void Gage::fill(double maximum, bool levelUp) {
    if (levelUp) popLevelUp();
    now_ = 0;
    show(maximum);
}

void Gage::popLevelUp() {
    gameMaster().sound->play("sound/common/enmax.wav");
    del(levelUp_);  // several levels at once would pile up
    levelUp_ = setImage(std::static_pointer_cast<Group>(shared_from_this()), "image/ui/general/unit_lvup.png",
                        0, 0, 0.5);
    tweenTo(levelUp_, {.y = -20, .onEnd = [words = levelUp_] { words->remove(); }});
}

Ref<DisplayObject> makePieChart(const Ref<Group>& parent, double x, double y, double angle, double radius,
                                Color color, double step) {
    angle = angle < 0 || angle > 360 ? std::fmod(std::fmod(angle, 360) + 360, 360) : angle;
    if (angle == 0 || angle == 360) {
        auto circle = Circle::make(parent, x, y, std::floor(radius), color);
        circle->alpha = angle == 0 ? 0 : 1;
        return circle;
    }
    auto onArc = [&](double degrees) {
        double turn = degrees * std::numbers::pi / 180;
        return Point{x + radius * std::sin(turn), y - radius * std::cos(turn)};
    };
    std::vector<Point> points = {{x, y}, onArc(0)};
    for (double at = 1; at<angle; at += step> 0 ? step : 1)
        points.push_back(onArc(at));
    points.push_back(onArc(angle));
    return Polygon::make(parent, points, color);
}
