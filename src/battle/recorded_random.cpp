#include "battle/recorded_random.h"

RecordedRandom::RecordedRandom(std::uint64_t seed, Draws recorded, bool keepsDraws)
    : random_(seed), recorded_(std::move(recorded)), keepsDraws_(keepsDraws) {}

int RecordedRandom::draw(double min, double max) {
    int low = int(std::ceil(min)), high = int(std::ceil(max));
    count_++;
    if (recorded_.empty() && !keepsDraws_) return random_.between(low, high);

    std::string range = std::to_string(low) + "." + std::to_string(high);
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
