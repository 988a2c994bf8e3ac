// Life: what later steps belong to. Every tween, timer and reply names its owner and is dropped when the
// owner's life has ended. Display objects are lives; a view makes one for each visit.
#pragma once

#include <memory>

class Life {
public:
    bool ended() const { return ended_; }
    void endLife() { ended_ = true; }

protected:
    ~Life() = default;

private:
    bool ended_ = false;
};

using Owner = std::shared_ptr<const Life>;

// For the few steps that must come whatever happens to the screen that planned them.
inline const Owner nobody;

// A life of its own, for owners that are no display objects.
class Visit final : public Life {};
