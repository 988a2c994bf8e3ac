/*
 * Delays a dry sound by 13 ms, smears it through four all-pass filters and sends it round eight
 * delay lines that feed one another. Only the echoes are returned, never the dry sound itself.
 * Each delay must be read before it is pushed, because the new sample overwrites the oldest one.
 */
#include "art/sound/composing/room.h"

#include <array>
#include <cmath>

namespace composing {

namespace {

constexpr std::size_t wallCount = 8;
constexpr std::array<std::size_t, wallCount> wallDelays = {1129, 1327, 1601, 1871, 2141, 2411, 2731, 3049};
constexpr std::array<std::size_t, 4> cornerDelays = {142, 379, 557, 797};
constexpr std::size_t firstEcho = 560;  // 13 ms
constexpr float trebleLoss = 0.32f;     // how much treble is lost on each way

template <typename Sample>
class Delay {
public:
    explicit Delay(std::size_t length) : samples_(length) {}
    Sample oldest() const { return samples_[at_]; }
    void push(Sample sample) {
        samples_[at_] = sample;
        if (++at_ == samples_.size()) at_ = 0;
    }

private:
    std::vector<Sample> samples_;
    std::size_t at_ = 0;
};

// An all-pass: blurs a sharp blow into a short cloud.
class Corner {
public:
    explicit Corner(std::size_t length) : delay_(length) {}
    Frame step(Frame input) {
        Frame late = delay_.oldest();
        // The 0.6 here and in the line that returns must be the same, or the filter colours the
        // sound besides smearing it.
        Frame into = input + both(0.6f) * late;
        delay_.push(into);
        return late - both(0.6f) * into;
    }

private:
    Delay<Frame> delay_;
};

}  // namespace

Stereo reverberate(const Stereo& dry, double seconds) {
    std::vector<Delay<float>> ways;
    std::array<float, wallCount> losses{}, back{};
    for (std::size_t wall = 0; wall < wallCount; wall++) {
        ways.emplace_back(wallDelays[wall]);
        // At 1.8 seconds a way of 1129 samples keeps about 0.906 of the sound on each trip, so
        // long and short ways all fall by 60 dB in the same time.
        losses[wall] = float(std::pow(10, -3.0 * double(wallDelays[wall]) / (seconds * sampleRate)));
    }
    std::vector<Corner> corners(cornerDelays.begin(), cornerDelays.end());
    Delay<Frame> start(firstEcho);

    Stereo wet(dry.size() + samplesIn(seconds));
    for (std::size_t i = 0; i < wet.size(); i++) {
        Frame input = start.oldest();
        // Once the dry sound has ended silence goes in, so the tail can ring out.
        start.push(i < dry.size() ? dry[i] : Frame{});
        for (Corner& corner : corners)
            input = corner.step(input);

        float sum = 0;
        for (std::size_t wall = 0; wall < wallCount; wall++) {
            back[wall] += (1 - trebleLoss) * (losses[wall] * ways[wall].oldest() - back[wall]);
            sum += back[wall];
        }
        // Taking a quarter of the sum from every wall keeps the energy as it is, so only the
        // losses above make the echoes die. A larger factor could make them swell.
        for (std::size_t wall = 0; wall < wallCount; wall++)
            ways[wall].push(input[wall % 2] + back[wall] - sum * (2.0f / wallCount));
        wet[i] =
            both(0.5f) * Frame{back[0] - back[2] + back[4] - back[6], back[1] - back[3] + back[5] - back[7]};
    }
    return wet;
}

}  // namespace composing
