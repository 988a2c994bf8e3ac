#include "engine/sound.h"

#define AL_ALEXT_PROTOTYPES
#include "engine/files.h"
#include "engine/log.h"
#include "engine/steps.h"

#include <alc.h>
#include <alext.h>
#include <sndfile.h>

// A sound loaded whole, in the memory of the mixer.
class SoundData {
public:
    SoundData(const std::vector<float>& samples, int rate) {
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, samples.data(),
                     ALsizei(samples.size() * sizeof(float)), rate);
    }
    ~SoundData() { alDeleteBuffers(1, &buffer); }
    SoundData(const SoundData&) = delete;
    SoundData& operator=(const SoundData&) = delete;

    ALuint buffer = 0;
};

namespace {

constexpr std::size_t mostChannels = 64;
constexpr int mixRate = 44100;
constexpr int blocks = 8;           // of a stream, waiting to be heard
constexpr int blockFrames = 11025;  // a quarter of a second: a slow frame never starves the music

std::filesystem::path pathOf(const std::string& file) {
    bool isShipped = file == "bgm/M0.wav" || file == "bgm/M1.wav";
    const auto& folder = isShipped ? folders().application : folders().documents;
    return pathInside(folder, file).value_or("");
}

// Reads a sound file as two channels.
class Reader {
public:
    explicit Reader(const std::string& name) {
        file_ = sf_open(pathOf(name).c_str(), SFM_READ, &info_);
        std::error_code fault;
        if (file_) return;
        if (std::filesystem::exists(pathOf(name), fault))
            report("damaged sound: " + name);
        else
            noteMissingAsset(name);
    }
    ~Reader() { sf_close(file_); }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    explicit operator bool() const { return file_ && info_.channels > 0 && info_.samplerate > 0; }
    int rate() const { return info_.samplerate; }
    sf_count_t length() const { return info_.frames; }
    void rewind() { sf_seek(file_, 0, SEEK_SET); }

    // Adds up to so many frames to the samples; answers how many there were.
    sf_count_t read(std::vector<float>& samples, sf_count_t frames) {
        std::vector<float> raw(std::size_t(frames * info_.channels));
        sf_count_t got = sf_readf_float(file_, raw.data(), frames);
        for (sf_count_t i = 0; i < got; i++) {
            std::size_t at = std::size_t(i * info_.channels);
            samples.push_back(raw[at]);
            samples.push_back(raw[at + (info_.channels > 1 ? 1 : 0)]);
        }
        return got;
    }

private:
    SNDFILE* file_ = nullptr;
    SF_INFO info_ = {};
};

// Music that is read while it plays, and what follows it without a gap.
struct Stream {
    Music music;
    std::unique_ptr<Reader> reader;
    bool follows = false;            // the follower is being read
    std::optional<int> untilFollow;  // blocks to be heard before the follower begins
    bool isRead = false;

    // Samples of the next block; none at the end of the music.
    std::vector<float> next() {
        std::vector<float> samples;
        while (!isRead && samples.size() < 2 * blockFrames) {
            sf_count_t wanted = blockFrames - sf_count_t(samples.size() / 2);
            if (reader->read(samples, wanted) == wanted) break;
            if (music.loop || follows) {
                reader->rewind();
                if (reader->length() == 0) isRead = true;
            } else if (!music.follower.empty() && openFollower()) {
                break;  // begins with a block of its own, so that its start can be told
            } else {
                isRead = true;
            }
        }
        return samples;
    }

    bool openFollower() {
        auto next = std::make_unique<Reader>(music.follower);
        if (!*next || next->rate() != reader->rate()) return false;
        reader = std::move(next);
        follows = true;
        return true;
    }
};

struct Channel {
    Playing id = 0;
    ALuint source = 0;
    double volume = 1;
    double fadeLeft = 0, fadeTime = 0;
    std::shared_ptr<const SoundData> sound;
    std::unique_ptr<Stream> stream;
    std::vector<ALuint> buffers;  // of the stream
};

ALCdevice* output = nullptr;
ALCcontext* context = nullptr;
bool isSilent = false;  // no device: the mixer runs on the game's time
double framesDue = 0;
bool isRecording = false;
std::vector<float> recorded;
Playing lastPlaying = 0;
std::vector<Channel> channels;

Channel* find(Playing id) {
    for (Channel& channel : channels)
        if (id && channel.id == id) return &channel;
    return nullptr;
}

Channel* openChannel(double volume) {
    if (!context || channels.size() >= mostChannels) return nullptr;
    Channel channel;
    alGetError();
    alGenSources(1, &channel.source);
    if (alGetError() != AL_NO_ERROR) return nullptr;
    alSourcei(channel.source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(channel.source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    alSourcef(channel.source, AL_GAIN, float(volume));
    channel.id = ++lastPlaying;
    channel.volume = volume;
    channels.push_back(std::move(channel));
    return &channels.back();
}

void close(Channel& channel) {
    alSourceStop(channel.source);
    alSourcei(channel.source, AL_BUFFER, 0);
    alDeleteSources(1, &channel.source);
    alDeleteBuffers(ALsizei(channel.buffers.size()), channel.buffers.data());
    channel.id = 0;
}

void fill(Channel& channel, ALuint buffer) {
    Stream& stream = *channel.stream;
    bool followed = stream.follows;
    std::vector<float> samples = stream.next();
    if (samples.empty() && stream.follows && !followed)
        samples = stream.next();  // the first ended with its block
    if (samples.empty()) return;
    alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, samples.data(), ALsizei(samples.size() * sizeof(float)),
                 stream.reader->rate());
    alSourceQueueBuffers(channel.source, 1, &buffer);
    if (stream.follows && !followed) {
        ALint queued = 0;
        alGetSourcei(channel.source, AL_BUFFERS_QUEUED, &queued);
        stream.untilFollow = queued;
    }
}

void feed(Channel& channel) {
    ALint heard = 0;
    alGetSourcei(channel.source, AL_BUFFERS_PROCESSED, &heard);
    auto& untilFollow = channel.stream->untilFollow;
    for (; heard > 0; heard--) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(channel.source, 1, &buffer);
        if (untilFollow && --*untilFollow == 0) {
            untilFollow.reset();
            if (auto onFollow = channel.stream->music.onFollow) onFollow();
        }
        fill(channel, buffer);
    }
    ALint state = 0, queued = 0;
    alGetSourcei(channel.source, AL_SOURCE_STATE, &state);
    alGetSourcei(channel.source, AL_BUFFERS_QUEUED, &queued);
    if (state == AL_STOPPED && queued > 0) alSourcePlay(channel.source);  // starved by a long stall
}

void stepFade(Channel& channel, double ms) {
    if (channel.fadeTime <= 0) return;
    channel.fadeLeft -= ms;
    alSourcef(channel.source, AL_GAIN,
              float(channel.volume * std::max(0.0, channel.fadeLeft / channel.fadeTime)));
    if (channel.fadeLeft <= 0) close(channel);
}

// Mixes what belongs to that much of the game's time.
void mix(double ms) {
    framesDue += ms * mixRate / 1000;
    auto frames = ALCsizei(framesDue);
    framesDue -= frames;
    std::vector<float> samples(std::size_t(frames) * 2);
    alcRenderSamplesSOFT(output, samples.data(), frames);
    if (isRecording) recorded.insert(recorded.end(), samples.begin(), samples.end());
}

void openOutput(bool withDevice) {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    if (withDevice) output = alcOpenDevice(nullptr);
    isSilent = !output;
    const ALCint own[] = {ALC_FORMAT_CHANNELS_SOFT,
                          ALC_STEREO_SOFT,
                          ALC_FORMAT_TYPE_SOFT,
                          ALC_FLOAT_SOFT,
                          ALC_FREQUENCY,
                          mixRate,
                          0};
    if (isSilent) output = alcLoopbackOpenDeviceSOFT(nullptr);
    if (output) context = alcCreateContext(output, isSilent ? own : nullptr);
    if (context) alcMakeContextCurrent(context);
}

}  // namespace

std::shared_ptr<const SoundData> loadSound(const std::string& file) {
    Reader reader(file);
    if (!context || !reader) return nullptr;
    std::vector<float> samples;
    while (reader.read(samples, mixRate) > 0) {
    }
    if (samples.empty()) return nullptr;
    return std::make_shared<SoundData>(samples, reader.rate());
}

Playing play(const std::shared_ptr<const SoundData>& sound, double volume, int repeats) {
    Channel* channel = sound ? openChannel(volume) : nullptr;
    if (!channel) return 0;
    channel->sound = sound;
    std::vector<ALuint> queue(std::size_t(std::clamp(repeats, 0, 100)) + 1, sound->buffer);
    alSourceQueueBuffers(channel->source, ALsizei(queue.size()), queue.data());
    if (repeats < 0) alSourcei(channel->source, AL_LOOPING, AL_TRUE);
    alSourcePlay(channel->source);
    return channel->id;
}

Playing playMusic(Music music) {
    auto stream = std::make_unique<Stream>();
    stream->reader = std::make_unique<Reader>(music.file);
    if (!*stream->reader) return 0;
    Channel* channel = openChannel(music.volume);
    if (!channel) return 0;
    stream->music = std::move(music);
    channel->stream = std::move(stream);
    channel->buffers.resize(blocks);
    alGenBuffers(blocks, channel->buffers.data());
    for (ALuint buffer : channel->buffers)
        fill(*channel, buffer);
    alSourcePlay(channel->source);
    return channel->id;
}

void setVolume(Playing playing, double volume) {
    Channel* channel = find(playing);
    if (!channel) return;
    channel->volume = volume;
    alSourcef(channel->source, AL_GAIN, float(std::max(volume, 0.0)));
}

double volumeOf(Playing playing) {
    Channel* channel = find(playing);
    return channel ? channel->volume : 0;
}

bool isPlaying(Playing playing) { return find(playing); }

void stop(Playing playing) {
    if (Channel* channel = find(playing)) close(*channel);
}

void fadeOut(Playing playing, double ms) {
    Channel* channel = find(playing);
    if (!channel) return;
    channel->fadeLeft = channel->fadeTime = std::max(ms, 1.0);
}

void recordSound(bool on) {
    isRecording = on;
    recorded.clear();
}

const std::vector<float>& recordedSound() { return recorded; }

namespace steps {

void startSound(bool withDevice) {
    openOutput(withDevice);
    channels.reserve(mostChannels);  // channels keep their places while they are walked
}

void advanceSound(double ms) {
    if (!context) return;
    if (isSilent) mix(ms);
    std::vector<std::function<void()>> ended;
    for (std::size_t i = 0; i < channels.size(); i++) {
        Channel& channel = channels[i];
        if (channel.id && channel.stream) feed(channel);
        if (channel.id) stepFade(channel, ms);
        if (!channel.id) continue;
        ALint state = 0;
        alGetSourcei(channel.source, AL_SOURCE_STATE, &state);
        if (state != AL_STOPPED) continue;
        if (channel.stream && channel.stream->music.onEnd) ended.push_back(channel.stream->music.onEnd);
        close(channel);
    }
    std::erase_if(channels, [](const Channel& channel) { return channel.id == 0; });
    for (const auto& onEnd : ended)
        onEnd();
}

void pauseSound(bool on) {
    if (isSilent || !output) return;
    on ? alcDevicePauseSOFT(output) : alcDeviceResumeSOFT(output);
}

void endSound() {
    for (Channel& channel : channels)
        if (channel.id) close(channel);
    channels.clear();
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (output) alcCloseDevice(output);
    context = nullptr;
    output = nullptr;
    recordSound(false);
}

}  // namespace steps
