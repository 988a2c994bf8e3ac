/*
 * Steps through a motion frame by frame: a frame with a key takes its pose, one between two keys
 * gets a share of both, and pictures hold from the last key. Skeleton and motion are kept by
 * reference, so both must outlive the player.
 */
#include "art/motion/player.h"

#include <algorithm>

namespace art {

Player::Player(const Skeleton& skeleton, const Motion& motion)
    : skeleton_(skeleton),
      motion_(motion),
      parts_(skeleton.parts.size() + 1, atRest),
      pictures_(skeleton.parts.size()) {
    apply(motion.keys.front());
}

void Player::apply(const Key& key) {
    parts_ = key.parts;
    look(key);
}

void Player::look(const Key& key) {
    for (const Look& look : key.looks)
        pictures_[skeleton_.find(look.part)] = look.picture;
}

void Player::step() {
    // A loop's first frame is its last one, shown for one more step.
    if (motion_.loops && frame_ >= motion_.lastFrame()) {
        // Nothing is applied: compile gave a loop's last frame the first one's pose.
        frame_ = 1;
        return;
    }
    frame_++;
    auto next = std::ranges::find_if(motion_.keys, [&](const Key& key) { return key.frame >= frame_; });
    if (next == motion_.keys.end()) return;
    if (next->frame == frame_) return apply(*next);
    const Key& last = *std::prev(next);
    // With keys at 5 and 9, frame 6 gives t = 0.25. A key at frame 1 guarantees that one comes
    // before.
    double t = double(frame_ - last.frame) / (next->frame - last.frame);
    for (std::size_t part = 0; part < parts_.size(); part++) {
        for (std::size_t p = 0; p < parts_[part].size(); p++)
            parts_[part][p] = last.parts[part][p] + (next->parts[part][p] - last.parts[part][p]) * t;
    }
    look(last);
}

Spot Player::spot(int part, Spot point) const { return spotOf(skeleton_, parts_, part, point); }

bool Player::strikes() const {
    return std::ranges::any_of(motion_.blows, [&](const auto& blow) { return blow.first == frame_; });
}

}  // namespace art
