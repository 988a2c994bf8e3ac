// Plays the notes of one sound: the only place where waves, strings, skins and noise become samples.
#pragma once

#include "art/sound/composing/samples.h"
#include "art/sound/composing/sound.h"

#include <map>
#include <memory>
#include <vector>

namespace composing {

class Player {
public:
    explicit Player(std::shared_ptr<const Sound> sound);
    // Mixes the note into `out`, which grows until the note has died away.
    void play(const Note& note, Stereo& out);
    void playOwnNotes(Stereo& out);  // of an effect

private:
    using Table = std::vector<float>;

    double weigh(std::size_t index);
    void playOwnNotes(std::size_t index, Stereo& out);
    void playLayer(std::size_t index, const Note& note, Stereo& out);
    void bowOrBlow(std::size_t index, const Note& note, Stereo& part);
    const Table& table(std::size_t index, double highestPitch);

    std::shared_ptr<const Sound> sound_;
    std::vector<double> gains_;  // that make each layer as loud as its level says
    std::map<std::pair<std::size_t, int>, Table> tables_;
    std::map<std::size_t, Player> instruments_;  // of effects that borrow one
};

// An effect from its own notes, with body, room and loudness.
Stereo renderEffect(std::shared_ptr<const Sound> sound);

// Bumps and dips of a body, over a whole part.
void colour(Stereo& sound, const std::vector<Resonance>& body);

}  // namespace composing
