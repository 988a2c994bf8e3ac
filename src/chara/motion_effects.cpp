/*
 * Keeps the extra pictures of a body by effect name, each effect in a group of its own that is
 * built when a key first names it. `show` sets the joints from a key and the one after it, and
 * `passTime` moves the pictures and the fading on. An effect that a key leaves out is not touched
 * by `show`: it stays until `fade` or `clear` sends it away.
 */
#include "chara/motion_effects.h"

namespace {

const Joints* jointsOf(const MotionPoses::Key* key, const std::string& effect) {
    if (!key) return nullptr;
    auto found = std::ranges::find(key->effects, effect, &MotionPoses::Effect::name);
    return found == key->effects.end() ? nullptr : &found->joints;
}

}  // namespace

void MotionEffects::show(const MotionPoses::Key& key, const MotionPoses::Key* next, int frame) {
    // With keys at frames 5 and 9, frame 6 has a share of 0.25, so an x that goes from 10 to 30
    // stands at 15. A joint that the next key leaves out holds its value.
    double share = next ? double(frame - key.frame) / (next->frame - key.frame) : 0;
    for (const MotionPoses::Effect& wanted : key.effects) {
        auto known = effects_.find(wanted.name);
        if (known != effects_.end() && known->second.imgno != wanted.imgno) {
            known->second.group->remove();
            effects_.erase(known);
            known = effects_.end();
        }
        if (known == effects_.end()) known = effects_.emplace(wanted.name, make(wanted)).first;
        const Joints* aim = jointsOf(next, wanted.name);
        for (std::size_t i = 0; i < wanted.joints.size(); i++) {
            if (!wanted.joints[i]) continue;
            double value = *wanted.joints[i];
            if (aim && (*aim)[i]) value += (*(*aim)[i] - value) * share;
            valueOf(*known->second.group, Joint(i)) = value;
        }
    }
}

MotionEffects::Effect MotionEffects::make(const MotionPoses::Effect& wanted) {
    Effect effect = {Group::make(wanted.isBehind ? behind_ : before_), wanted.imgno};
    std::string start = "image/document/effect/effect" + std::to_string(wanted.imgno) + "_";
    // The numbers start at 1, as `pictures{1}` expects, and the first one missing ends the series.
    for (int number = 1; pictureExists(start + std::to_string(number) + ".png"); number++) {
        auto image = Image::make(effect.group, start + std::to_string(number) + ".png");
        if (!image) break;
        image->filter = Filter::exposure(1.2);
        effect.pictures.add(image);
    }
    return effect;
}

PartPictures* MotionEffects::find(const std::string& name) {
    auto found = effects_.find(name);
    return found == effects_.end() ? nullptr : &found->second.pictures;
}

// An effect that fades already keeps its start, so a second call doesn't draw the fade out.
void MotionEffects::fade() {
    for (auto& [name, effect] : effects_)
        if (effect.faded < 0) {
            effect.faded = 0;
            effect.fadesFrom = effect.group->alpha;
        }
}

void MotionEffects::passTime(double ms) {
    constexpr double length = 100;
    for (auto& [name, effect] : effects_) {
        effect.pictures.passTime(ms);
        if (effect.faded < 0) continue;
        effect.faded += ms;
        // From an alpha of 0.8, 25 ms lead to 0.6.
        effect.group->alpha = effect.fadesFrom * std::max(0.0, 1 - effect.faded / length);
        if (effect.faded >= length) effect.group->remove();
    }
    // Erasing waits until the loop is over, because it would invalidate the loop's iterator.
    std::erase_if(effects_, [](const auto& each) { return each.second.group->ended(); });
}

void MotionEffects::clear() {
    for (auto& [name, effect] : effects_)
        effect.group->remove();
    effects_.clear();
}
