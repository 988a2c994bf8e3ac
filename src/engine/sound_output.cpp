/*
 * Opens the device OpenAL plays on, or a loopback device that mixes when asked. use puts one in
 * place of the other, and close raises number_, by which the users of buffers and sources see that
 * theirs are lost. follow notices an unplugged device, falls back to the loopback and searches for
 * another; meanwhile mix keeps the sounds moving with the game's time.
 */
#include "engine/sound_output.h"

#define AL_ALEXT_PROTOTYPES
#include <alext.h>
#include <dlfcn.h>

namespace {

constexpr int unheardRate = 8000;  // keeps all sounds going at little cost

void ignore(const char*, int, const char*, int, const char*, ...) {}

// A machine without sound is no fault, but the mixer and its drivers would fill the console with it.
void beQuiet() {
    // The last 0 leaves a value alone that is already set in the environment.
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    setenv("ALSOFT_DRIVERS", "-jack,", 0);  // its library complains even where another driver plays
    // Looked up at run time, so the program starts without that library too.
    void* setListener = dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler");
    if (setListener) reinterpret_cast<int (*)(decltype(&ignore))>(setListener)(ignore);
}

}  // namespace

void SoundOutput::open(bool withDevice) {
    beQuiet();
    use(withDevice ? alcOpenDevice(nullptr) : nullptr);
}

std::vector<ALCint> SoundOutput::wishes() const {
    bool isHeard = !isSilent_ || isRecording_;
    std::vector<ALCint> all{ALC_OUTPUT_LIMITER_SOFT, isHeard};  // many blows at once must not crackle
    if (isSilent_)
        all.insert(all.end(), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                               ALC_FLOAT_SOFT, ALC_FREQUENCY, mixedRate()});
    // The list is read as pairs of key and value up to this 0.
    all.push_back(0);
    return all;
}

int SoundOutput::mixedRate() const { return isRecording_ ? rate : unheardRate; }

void SoundOutput::use(ALCdevice* device) {
    close();
    isSilent_ = !device;
    device_ = isSilent_ ? alcLoopbackOpenDeviceSOFT(nullptr) : device;
    if (device_) context_ = alcCreateContext(device_, wishes().data());
    if (context_) alcMakeContextCurrent(context_);
}

void SoundOutput::close() {
    // The context must not be current when it is destroyed, and it must go before its device.
    alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(context_);
    if (device_) alcCloseDevice(device_);
    context_ = nullptr;
    device_ = nullptr;
    number_++;
}

bool SoundOutput::isGone() const {
    ALCint isConnected = 1;
    if (device_ && !isSilent_) alcGetIntegerv(device_, ALC_CONNECTED, 1, &isConnected);
    return !isConnected;
}

// The next device may take a moment to come.
bool SoundOutput::follow(double ms) {
    int before = number_;
    if (isGone()) {
        // The loopback counts as a change as well, so follow answers true at once and the sounds
        // go on unheard. The first search comes in this same call, the last of 20 about 28.5
        // seconds later.
        use(nullptr);
        searchesLeft_ = 20;
        untilSearch_ = 0;
    }
    untilSearch_ -= ms;
    if (searchesLeft_ > 0 && untilSearch_ <= 0) {
        searchesLeft_--;
        untilSearch_ = 1500;
        if (ALCdevice* found = alcOpenDevice(nullptr)) {
            use(found);
            searchesLeft_ = 0;
        }
    }
    return number_ != before;
}

void SoundOutput::pause(bool on) {
    if (isSilent_ || !device_) return;
    on ? alcDevicePauseSOFT(device_) : alcDeviceResumeSOFT(device_);
}

void SoundOutput::mix(double ms) {
    if (!isSilent_) return;
    samplesDue_ += ms * mixedRate() / 1000;
    auto count = ALCsizei(samplesDue_);
    // The fraction is carried over: 16 ms at 44100 are 705.6, so 705 are mixed now and 706 the
    // next time.
    samplesDue_ -= count;
    std::vector<float> samples(std::size_t(count) * 2);
    alcRenderSamplesSOFT(device_, samples.data(), count);
    if (isRecording_) recorded_.insert(recorded_.end(), samples.begin(), samples.end());
}

void SoundOutput::record(bool on) {
    recorded_.clear();
    // Recording changes the rate of the loopback, so it is reset, but just when the setting really
    // changes.
    if (std::exchange(isRecording_, on) != on && isSilent_ && device_)
        alcResetDeviceSOFT(device_, wishes().data());
}
