// MusicReader: reads music from disk while it plays, always a block ahead and on another thread, so that no
// frame waits for it. Only the sound service includes this.
#pragma once

#include "engine/soundfile.h"

#include <future>
#include <memory>

class MusicReader {
public:
    // A quarter of a second, or less before the follower begins.
    struct Block {
        Samples samples = {};  // none at the end of the music
        bool follows = false;  // belongs to the follower
    };

    // Repeats: 0 plays once, n more times, -1 without end. Then comes the follower, if there is one, without
    // end.
    MusicReader(const std::string& file, const std::string& follower, int repeats);

    // False when the file can't be read.
    explicit operator bool() const { return source_ != nullptr; }
    int rate() const { return rate_; }
    Block next();

private:
    struct Source;
    void readAhead();

    std::shared_ptr<Source> source_;
    int rate_;
    std::future<Block> coming_;
};
