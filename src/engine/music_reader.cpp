/*
 * Reads music in blocks on a worker thread, one block ahead of the player. next() hands out the
 * block that was ordered and orders the following one, until an empty block ends the music. Source
 * strings together the passes of a file and its follower, and Seam smooths each joint.
 */
#include "engine/music_reader.h"

#include "engine/log.h"
#include "engine/workers.h"

namespace {

constexpr int blockLength = 11025;  // a quarter of a second: a slow frame never starves the music

// Coded music doesn't end quite where it begins. What lies between fades within a few milliseconds.
class Seam {
public:
    void begin() { isNew_ = {true, true}; }
    void smooth(Samples& samples, std::size_t from) {
        constexpr double left = 0.99;  // of the step, after each sample
        for (std::size_t i = from; i < samples.size(); i++) {
            std::size_t side = i % 2;
            if (std::exchange(isNew_[side], false)) {
                // The music goes on from the last value sent, with the slope of the new samples.
                // With 100 sent last and 500, 510 coming, rise is 10 and the step 390, so 110
                // comes out, then 510 - 386.1, rounded to 124.
                int rise = i + 2 < samples.size() ? samples[i + 2] - samples[i] : 0;
                step_[side] = samples[i] - last_[side] - rise;
            }
            samples[i] = std::int16_t(std::clamp(std::lround(samples[i] - step_[side]), -32768L, 32767L));
            step_[side] *= left;
            last_[side] = samples[i];
        }
    }

private:
    std::array<bool, 2> isNew_ = {};
    std::array<double, 2> step_ = {};
    std::array<int, 2> last_ = {};
};

}  // namespace

struct MusicReader::Source {
    std::unique_ptr<SoundFile> file, follower;
    int repeats;
    bool follows = false, isRead = false;
    Seam seam = {};

    Block read() {
        Block block = {{}, follows};
        while (!isRead && block.samples.size() < 2 * blockLength) {
            std::size_t from = block.samples.size();
            // In pairs of samples, left and right: 5000 samples in the block leave 11025 - 2500 =
            // 8525 to read.
            auto wanted = blockLength - std::int64_t(from / 2);
            auto count = file->read(block.samples, wanted);
            seam.smooth(block.samples, from);
            // Fewer than wanted means that the file has ended.
            if (count == wanted) break;
            seam.begin();
            if (repeats != 0 || follows) {
                if (repeats > 0) repeats--;
                isRead = !file->rewind();
            } else if (follower) {
                file = std::move(follower);
                follows = true;
                if (!block.samples.empty()) break;  // a block of its own, so that its start can be told
                block.follows = true;
            } else {
                isRead = true;
            }
        }
        return block;
    }
};

MusicReader::MusicReader(const std::string& file, const std::string& follower, int repeats) {
    auto first = std::make_unique<SoundFile>(file, SoundFile::find(file));
    rate_ = first->rate();
    if (!*first) return;
    auto second =
        follower.empty() ? nullptr : std::make_unique<SoundFile>(follower, SoundFile::find(follower));
    if (second && *second && second->rate() != rate_)
        report("has another sampling rate than its intro: " + follower);
    if (second && second->rate() != rate_) second.reset();
    source_ = std::make_shared<Source>(Source{std::move(first), std::move(second), repeats});
    readAhead();
}

void MusicReader::readAhead() {
    // The task shares the source, so it may outlive the reader. Only one read runs at a time, as
    // next() finishes the last before it orders another.
    coming_ = workers::begin([source = source_] { return source->read(); });
}

MusicReader::Block MusicReader::next() {
    if (!coming_.valid()) return {};
    Block block = workers::finish(coming_);
    if (!block.samples.empty()) readAhead();
    return block;
}
