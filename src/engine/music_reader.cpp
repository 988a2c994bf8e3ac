#include "engine/music_reader.h"

#include "engine/log.h"
#include "engine/workers.h"

namespace {

constexpr int blockLength = 11025;  // a quarter of a second: a slow frame never starves the music

}  // namespace

struct MusicReader::Source {
    std::unique_ptr<SoundFile> file, follower;
    int repeats;
    bool follows = false, isRead = false;

    Block read() {
        Block block = {{}, follows};
        while (!isRead && block.samples.size() < 2 * blockLength) {
            auto wanted = blockLength - std::int64_t(block.samples.size() / 2);
            if (file->read(block.samples, wanted) == wanted) break;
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
    auto first = std::make_unique<SoundFile>(file);
    rate_ = first->rate();
    if (!*first) return;
    auto second = follower.empty() ? nullptr : std::make_unique<SoundFile>(follower);
    if (second && *second && second->rate() != rate_)
        report("has another sampling rate than its intro: " + follower);
    if (second && second->rate() != rate_) second.reset();
    source_ = std::make_shared<Source>(Source{std::move(first), std::move(second), repeats});
    readAhead();
}

void MusicReader::readAhead() {
    coming_ = workers::begin([source = source_] { return source->read(); });
}

MusicReader::Block MusicReader::next() {
    if (!coming_.valid()) return {};
    Block block = workers::finish(coming_);
    if (!block.samples.empty()) readAhead();
    return block;
}
