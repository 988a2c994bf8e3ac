// RecordedRandom: all chance of a fight. It hands out recorded draws first, range by range in their order, so
// that a fight can be shown again; and it can keep what it draws anew. On several devices at once, the host's
// draws of a wave hold for all; from one seed they are the same anyway.
#pragma once

#include "engine/random.h"

#include <map>
#include <string>
#include <vector>

class RecordedRandom {
public:
    using Draws = std::map<std::string, std::vector<int>>;  // by range: "1.100"

    RecordedRandom(std::uint64_t seed, Draws recorded, bool keepsDraws);

    // A whole number, both ends included; fractions of them count as the next whole number.
    int draw(double min, double max);

    // A wave that several devices fight.
    void beginSharedWave();
    void follow(Draws told) { told_ = std::move(told); }
    const Draws& ofWave() const { return ofWave_; }
    const std::map<std::string, int>& counts() const { return counts_; }  // of the whole fight

    // The first range that had recorded draws, or should have had some, and ran out of them.
    const std::string& exhausted() const { return exhausted_; }
    const Draws& drawn() const { return drawn_; }
    const std::vector<int>& inOrder() const { return inOrder_; }
    std::uint64_t count() const { return count_; }

private:
    int drawShared(int low, int high, const std::string& range);

    Random random_;
    Draws recorded_, drawn_;
    std::map<std::string, std::size_t> read_;
    std::vector<int> inOrder_;
    std::string exhausted_;
    std::uint64_t count_ = 0;
    bool keepsDraws_, isShared_ = false;
    Draws ofWave_, told_;
    std::map<std::string, int> counts_;
};
