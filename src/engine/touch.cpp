#include "engine/layers.h"
#include "engine/touching.h"

// Finds the objects under a finger that listen, topmost first; a group after its children, once.
class TouchSearch {
public:
    TouchSearch(TouchListener DisplayObject::*stream, Point finger) : stream_(stream) {
        search(*layers::root(), finger, false);
    }

    std::vector<Ref<DisplayObject>> found;

private:
    // Whether the finger is on the object. `wanted`: somebody above asks, although nobody here listens.
    bool search(DisplayObject& object, Point outside, bool wanted) {
        if (!object.visible || object.alpha <= 0) return false;
        Transform place = object.placement();
        if (place.area() == 0) return false;
        Point finger = place.inverse()(outside);
        if (object.mask && !object.mask->shows(finger)) return false;
        bool listens = bool(object.*stream_);
        bool hit = false;
        if (auto group = dynamic_cast<Group*>(&object)) {
            const auto& children = group->children();
            for (std::size_t i = children.size(); i-- > 0;)
                hit |= search(*children[i], finger, (listens || wanted) && !hit);
        } else if (listens || wanted) {
            hit = object.covers(finger);
        }
        if (hit && listens) found.push_back(object.shared_from_this());
        return hit;
    }

    TouchListener DisplayObject::*stream_;
};

namespace {

constexpr double tapReach = 10;  // where lists begin to scroll

TouchListener stageListener;
Ref<DisplayObject> focus;
bool isDown = false;
int touches = 0;  // of this run
Point start;
bool strayed = false;                     // too far for a tap
std::vector<Ref<DisplayObject>> pressed;  // who could be tapped, when the finger came down

// Answers whether the object swallowed the event. A listener may remove its object, and itself with it.
bool tell(const Ref<DisplayObject>& object, TouchListener DisplayObject::*stream, TouchEvent& event) {
    TouchListener listener = object->ended() ? nullptr : (*object).*stream;
    event.target = object;
    return listener && listener(event);
}

void sendTouch(TouchEvent event) {
    if (focus && focus->ended()) focus = nullptr;
    if (focus) {
        tell(Ref<DisplayObject>(focus), &DisplayObject::onTouch, event);
        return;
    }
    for (const auto& object : TouchSearch(&DisplayObject::onTouch, {event.x, event.y}).found)
        if (tell(object, &DisplayObject::onTouch, event)) return;
    event.target = nullptr;
    if (TouchListener listener = stageListener) listener(event);
}

void sendTap(TouchEvent event) {
    auto contains = [](const auto& all, const auto& object) {
        return std::find(all.begin(), all.end(), object) != all.end();
    };
    auto nowAtStart = TouchSearch(&DisplayObject::onTap, start).found;
    for (const auto& object : TouchSearch(&DisplayObject::onTap, {event.x, event.y}).found) {
        if (contains(pressed, object)) {
            if (tell(object, &DisplayObject::onTap, event)) return;
        } else if (contains(nowAtStart, object)) {
            return;  // a shield that has come since the press covers what lies below
        }
    }
}

}  // namespace

void setTouchFocus(const Ref<DisplayObject>& object) {
    if (isDown) focus = object;
}

void dropTouchFocus() { focus = nullptr; }

bool isTouchDown() { return isDown; }

int presentTouch() { return isDown ? touches : 0; }

void onStageTouch(TouchListener listener) { stageListener = std::move(listener); }

namespace touching {

void handle(TouchEvent::Phase phase, Point finger) {
    using Phase = TouchEvent::Phase;
    if ((phase == Phase::began) == isDown) return;
    if (phase == Phase::began) {
        isDown = true;
        touches++;
        strayed = false;
        start = finger;
        pressed = TouchSearch(&DisplayObject::onTap, finger).found;
    }
    strayed |= std::hypot(finger.x - start.x, finger.y - start.y) > tapReach;
    TouchEvent event = {phase, finger.x, finger.y, start.x, start.y};
    if (event.isOver()) isDown = false;
    sendTouch(event);
    if (!event.isOver()) return;
    focus = nullptr;
    if (phase == Phase::ended && !strayed) sendTap(event);
    pressed.clear();
}

void reset() {
    stageListener = nullptr;
    focus = nullptr;
    isDown = false;
    pressed.clear();
}

}  // namespace touching
