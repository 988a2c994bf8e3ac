/*
 * Plays a list of notes as one stereo part, in one of two ways. Instruments with a recording go to
 * a single FluidSynth instance, for which the notes become key presses and releases in order of
 * time; sound is rendered up to each event before it takes effect. The others are played note by
 * note by a Player, and the finished part is coloured as a whole.
 */
#include "art/sound/composing/orchestra.h"

#include "art/sound/composing/synth.h"

#include <algorithm>
#include <cmath>
#include <fluidsynth.h>
#include <stdexcept>

namespace composing {

namespace {

constexpr const char* recordings = "/usr/share/sounds/sf3/MuseScore_General_Full.sf3";
constexpr double ringTime = 3;  // seconds after the last note
// General MIDI keeps drums on its tenth channel, which is 9 when counted from zero.
constexpr int drumBank = 128, drumChannel = 9;

// Keeps what it has read: the parts of a piece share most instruments.
class Orchestra {
public:
    Orchestra() {
        fluid_settings_setnum(settings_, "synth.sample-rate", sampleRate);
        fluid_settings_setnum(settings_, "synth.gain", 0.5);
        // The synth's own effects stay off, so the part comes out dry.
        fluid_settings_setint(settings_, "synth.reverb.active", 0);
        fluid_settings_setint(settings_, "synth.chorus.active", 0);
        fluid_settings_setint(settings_, "synth.polyphony", 512);
        fluid_settings_setint(settings_, "synth.dynamic-sample-loading", 1);
        synth_ = new_fluid_synth(settings_);
        if (fluid_synth_sfload(synth_, recordings, 1) == FLUID_FAILED)
            throw std::runtime_error(std::string("cannot read ") + recordings);
    }
    ~Orchestra() {
        // The synth was made from the settings, so it has to go first.
        delete_fluid_synth(synth_);
        delete_fluid_settings(settings_);
    }
    Orchestra(const Orchestra&) = delete;
    Orchestra& operator=(const Orchestra&) = delete;

    Stereo play(const Recorded& recorded, const std::vector<Note>& notes) {
        int channel = recorded.bank == drumBank ? drumChannel : 0;
        // Ends whatever still rings from the part before. Bank and program are chosen afterwards,
        // as the reset would undo them.
        fluid_synth_system_reset(synth_);
        fluid_synth_bank_select(synth_, channel, recorded.bank);
        fluid_synth_program_change(synth_, channel, recorded.program);
        Stereo part;
        for (const Event& event : eventsOf(recorded, notes)) {
            // The length of `part` is the clock: all sound before the event has to be rendered
            // before the synth's state changes.
            listen(part, event.at);
            if (event.strength > 0)
                fluid_synth_noteon(synth_, channel, event.key, event.strength);
            else
                fluid_synth_noteoff(synth_, channel, event.key);
        }
        listen(part, part.size() + samplesIn(ringTime));
        return part;
    }

private:
    struct Event {
        std::size_t at;
        int key, strength;  // 0 lets the key go
    };

    static std::vector<Event> eventsOf(const Recorded& recorded, const std::vector<Note>& notes) {
        std::vector<Event> events;
        for (const Note& note : notes) {
            // 440 Hz is key 69 and an octave is 12 keys, so 880 gives 81. Pitches in between go to
            // the nearest semitone.
            int written = int(std::lround(69 + 12 * std::log2(note.pitch / 440)));
            int key = recorded.key > 0 ? recorded.key : written;
            // Strength 0.5 gives 62, strength 1 gives 105. The lower limit is 1 because 0 marks a
            // release.
            events.push_back({samplesIn(note.start), key, std::clamp(int(20 + 85 * note.strength), 1, 127)});
            events.push_back({samplesIn(note.start + note.length), key, 0});
        }
        std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) {
            // At the same moment releases come first. Otherwise a repeated key would be let go
            // right after it was struck again.
            return a.at != b.at ? a.at < b.at : a.strength < b.strength;
        });
        return events;
    }

    void listen(Stereo& part, std::size_t until) {
        std::size_t from = part.size();
        if (until <= from) return;
        part.resize(until);
        auto* samples = reinterpret_cast<float*>(part.data() + from);
        // Left and right alternate in memory, so both channels write to the same block, one float
        // apart and in steps of two.
        fluid_synth_write_float(synth_, int(until - from), samples, 0, 2, samples, 1, 2);
    }

    fluid_settings_t* settings_ = new_fluid_settings();
    fluid_synth_t* synth_ = nullptr;
};

}  // namespace

Stereo playPart(const std::shared_ptr<const Sound>& instrument, const std::vector<Note>& notes) {
    if (instrument->recorded) {
        // Made when the first recorded instrument plays and kept until the program ends, so the
        // recordings are opened once. Since play() resets this one synth, parts have to be played
        // one after another.
        static Orchestra orchestra;
        return orchestra.play(*instrument->recorded, notes);
    }
    Player player(instrument);
    Stereo part;
    for (const Note& note : notes)
        player.play(note, part);
    // Comes after the loop because it works on the sum of all notes.
    colour(part, instrument->body);
    return part;
}

}  // namespace composing
