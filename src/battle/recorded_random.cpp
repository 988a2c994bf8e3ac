/*
 * Serves each draw from one of three sources: the plain generator, the recorded numbers of that
 * range, or, in a shared wave, the own number unless a told one replaces it. Numbers are filed
 * under a key made of the rounded bounds.
 */
#include "battle/recorded_random.h"

RecordedRandom::RecordedRandom(std::uint64_t seed, Draws recorded, bool keepsDraws)
    : random_(seed), recorded_(std::move(recorded)), keepsDraws_(keepsDraws) {}

int RecordedRandom::draw(double min, double max) {
    // Both bounds are rounded up: 0.2 and 99.5 draw from 1 to 100, under the key "1.100".
    int low = int(std::ceil(min)), high = int(std::ceil(max));
    count_++;
    if (recorded_.empty() && !keepsDraws_ && !isShared_) return random_.between(low, high);

    std::string range = std::to_string(low) + "." + std::to_string(high);
    if (isShared_) return drawShared(low, high, range);
    if (auto found = recorded_.find(range); found != recorded_.end())
        if (std::size_t& next = read_[range]; next < found->second.size()) return found->second[next++];
    if (exhausted_.empty()) exhausted_ = range;
    int value = random_.between(low, high);
    if (keepsDraws_) {
        drawn_[range].push_back(value);
        inOrder_.push_back(value);
    }
    return value;
}

void RecordedRandom::beginSharedWave() {
    isShared_ = true;
    ofWave_.clear();
    told_.clear();
}

// The own number is drawn in any case, so that all devices go on alike when nobody tells them anything more.
int RecordedRandom::drawShared(int low, int high, const std::string& range) {
    int value = random_.between(low, high);
    std::vector<int>& drawn = ofWave_[range];
    // The place within the range decides: its third draw takes the third told number, provided it
    // lies within the bounds.
    if (auto found = told_.find(range); found != told_.end() && drawn.size() < found->second.size())
        if (int told = found->second[drawn.size()]; told >= low && told <= high) value = told;
    drawn.push_back(value);
    counts_[range]++;
    return value;
}
