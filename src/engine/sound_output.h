// SoundOutput: where everything is heard: a device of the system or, on a machine without one and in tests, a
// mixer that runs on the game's time. Only the sound service includes this.
#pragma once

#include <alc.h>
#include <vector>

class SoundOutput {
public:
    static constexpr int rate = 44100;  // of the mixer

    // The system's device, or none at all. What the last one played stops.
    void open(bool withDevice);
    void close();
    bool isOpen() const { return context_; }
    // Counts the devices: what lay in the memory of one is lost with it.
    int number() const { return number_; }

    // An unplugged device stops playing without having come to an end.
    bool isGone() const;
    // Looks for another device when this one is gone; true when one has taken over.
    bool follow(double ms);
    void pause(bool on);

    // Without a device: mixes what belongs to that much of the game's time.
    void mix(double ms);
    // Keeps what is mixed.
    void record(bool on);
    const std::vector<float>& recorded() const { return recorded_; }

private:
    void use(ALCdevice* device);
    std::vector<ALCint> wishes() const;  // how the device shall mix
    int mixedRate() const;               // without a device

    ALCdevice* device_ = nullptr;
    ALCcontext* context_ = nullptr;
    int number_ = 0;
    bool isSilent_ = false;
    int searchesLeft_ = 0;
    double untilSearch_ = 0;  // ms
    double samplesDue_ = 0;
    bool isRecording_ = false;
    std::vector<float> recorded_;
};
