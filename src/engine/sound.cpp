/*
 * Plays whole sounds and streamed music through OpenAL and tells when music ends or its follower
 * begins. A call to play builds a Channel, which open starts on a source and keeps under a new id;
 * later calls find it by that id. advanceSound drives the rest: it follows the device, mixes,
 * refills streams, steps fades and closes what has stopped. A closed channel stays in the list
 * with id 0 until advanceSound erases it. The number of the shared output tells whether a buffer
 * still belongs to the present device.
 */
#include "engine/sound.h"

#include "engine/music_reader.h"
#include "engine/sound_output.h"
#include "engine/steps.h"
#include "engine/workers.h"

#include <al.h>
#include <alext.h>

namespace {

constexpr std::size_t mostChannels = 64;
constexpr int blocks = 8;           // of a stream, waiting to be heard
constexpr double longestWhole = 5;  // seconds; longer sounds are read while they play, like music

SoundOutput output;

void load(ALuint buffer, const Samples& samples, int rate) {
    auto bytes = ALsizei(samples.size() * sizeof(samples[0]));
    alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), bytes, rate);
}

struct Decoded {
    Samples samples = {};
    int rate = 0;
    bool isLong = false;
};

// Touches neither OpenAL nor output, so a worker can run it. A long sound comes back without
// samples, just marked. A file that did not open has 0 frames at rate 0; its seconds are not a
// number, which is not above the limit, so it comes back empty and not long.
Decoded decode(const std::string& name, const std::filesystem::path& path) {
    SoundFile file(name, path);
    Decoded sound = {.rate = file.rate(), .isLong = file.seconds() > longestWhole};
    while (!sound.isLong && file && file.read(sound.samples, SoundOutput::rate) > 0) {
    }
    return sound;
}

}  // namespace

// A sound loaded whole, in the memory of the mixer; read anew when another device has taken over. Of a long
// one only the name is kept.
class SoundData {
public:
    SoundData(const std::string& file, bool ahead) : name(file) {
        if (ahead)
            coming_ = workers::begin([file, path = SoundFile::find(file)] { return decode(file, path); });
    }
    ~SoundData() {
        // A buffer of an earlier device went with that device. A long sound has buffer 0, which
        // alDeleteBuffers ignores.
        if (isLoaded()) alDeleteBuffers(1, &buffer_);
    }
    SoundData(const SoundData&) = delete;
    SoundData& operator=(const SoundData&) = delete;

    // 0 when the file can't be read.
    ALuint buffer() const {
        if (!isLoaded()) read();
        return buffer_;
    }
    double length() const { return length_; }  // ms
    bool isLong() const {
        buffer();
        return isLong_;
    }

    const std::string name;

private:
    // A long sound counts as loaded without a buffer; otherwise each question about it would open
    // the file again.
    bool isLoaded() const { return isLong_ || (buffer_ && loadedFor_ == output.number()); }

    void read() const {
        buffer_ = 0;
        length_ = 0;
        Decoded sound = coming_.valid() ? workers::finish(coming_) : decode(name, SoundFile::find(name));
        isLong_ = sound.isLong;
        if (!output.isOpen() || sound.samples.empty()) return;
        alGenBuffers(1, &buffer_);
        load(buffer_, sound.samples, sound.rate);
        loadedFor_ = output.number();
        // Left and right are counted singly: 88200 values at 44100 a second are 1000 ms.
        length_ = double(sound.samples.size() / 2) * 1000 / sound.rate;
    }

    mutable std::future<Decoded> coming_;
    mutable bool isLong_ = false;
    mutable ALuint buffer_ = 0;
    mutable int loadedFor_ = 0;
    mutable double length_ = 0;
};

namespace {

// Music that is read while it plays, and what follows it without a gap.
struct Stream {
    Music music;
    MusicReader reader;
    std::vector<ALuint> empty = {};       // buffers for the next blocks
    std::optional<int> untilFollow = {};  // blocks to be heard before the follower begins
    bool isFollowTold = false;
};

// Either sound or stream is set, and the code chooses by stream. The shared sound keeps its buffer
// alive while the source plays it. An id of 0 marks a channel that is over.
struct Channel {
    Playing id = 0;
    double volume = 1;
    int repeats = 0;
    double speed = 1;
    std::shared_ptr<const SoundData> sound = {};
    std::unique_ptr<Stream> stream = {};
    double heard = 0;  // ms
    double level = 1;  // falls to 0 in a fade
    double fadePerMs = 0;
    ALuint source = 0;
    std::vector<ALuint> buffers = {};  // of the stream
};

Playing lastPlaying = 0;
std::vector<Channel> channels;
std::function<void(const std::string& file)> listener;

Channel* find(Playing id) {
    // Closed channels may still be in the list with id 0, so 0 must find nothing.
    auto found = std::ranges::find_if(channels, [&](const Channel& each) { return id && each.id == id; });
    return found == channels.end() ? nullptr : &*found;
}

void applyVolume(const Channel& channel) {
    alSourcef(channel.source, AL_GAIN, float(std::max(channel.volume, 0.0) * channel.level));
}

// The source must stop and let go of its buffers first, since OpenAL refuses to delete buffers in
// use. For a whole sound the list is empty, and the buffer stays with its SoundData. The channel
// is not erased here, because callers may be walking the list.
void close(Channel& channel) {
    alSourceStop(channel.source);
    alSourcei(channel.source, AL_BUFFER, 0);
    alDeleteSources(1, &channel.source);
    alDeleteBuffers(ALsizei(channel.buffers.size()), channel.buffers.data());
    channel.id = 0;
}

int queuedOn(const Channel& channel) {
    ALint queued = 0;
    alGetSourcei(channel.source, AL_BUFFERS_QUEUED, &queued);
    return queued;
}

bool hasStopped(const Channel& channel) {
    ALint state = 0;
    alGetSourcei(channel.source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

void queueNext(Channel& channel) {
    Stream& stream = *channel.stream;
    if (stream.empty.empty()) return;
    MusicReader::Block block = stream.reader.next();
    if (block.samples.empty()) return;
    ALuint buffer = stream.empty.back();
    stream.empty.pop_back();
    load(buffer, block.samples, stream.reader.rate());
    alSourceQueueBuffers(channel.source, 1, &buffer);
    // The blocks ahead of the follower's first one: with 8 queued, 7 must be heard before it
    // begins. feed counts them down. The exchange lets this happen once for a stream.
    if (block.follows && !std::exchange(stream.isFollowTold, true))
        stream.untilFollow = queuedOn(channel) - 1;
}

// Enough to begin with; each frame adds a block until all are there.
void queueMusic(Channel& channel) {
    channel.buffers.resize(blocks);
    alGenBuffers(blocks, channel.buffers.data());
    // A copy: empty shrinks as blocks are queued, while buffers keeps every name for close.
    channel.stream->empty = channel.buffers;
    queueNext(channel);
    queueNext(channel);
}

void queueSound(const Channel& channel) {
    int rounds = std::clamp(channel.repeats, 0, 100) + 1;
    // buffer() comes before length(), since reading the file is what sets the length.
    std::vector<ALuint> queue(std::size_t(rounds), channel.sound->buffer());
    double length = rounds * channel.sound->length();
    // With 1000 ms and 2 repeats the length is 3000. After 2500 ms heard, a new device begins at
    // 2.5 s; after 3000 nothing is queued. With -1 there is one looping round, and 2500 ms heard
    // leads to 0.5 s.
    if (length == 0 || (channel.repeats >= 0 && channel.heard >= length)) return;
    alSourceQueueBuffers(channel.source, rounds, queue.data());
    alSourcei(channel.source, AL_LOOPING, channel.repeats < 0);
    alSourcef(channel.source, AL_SEC_OFFSET, float(std::fmod(channel.heard, length) / 1000));
}

// Gives the channel a source of the mixer and plays from where it stands. With nothing left it ends at once.
bool start(Channel& channel) {
    // Clears an older error, so that the check below speaks of alGenSources alone.
    alGetError();
    alGenSources(1, &channel.source);
    if (alGetError() != AL_NO_ERROR) return false;
    alSourcei(channel.source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(channel.source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    alSourcef(channel.source, AL_PITCH, float(channel.speed));
    applyVolume(channel);
    channel.stream ? queueMusic(channel) : queueSound(channel);
    alSourcePlay(channel.source);
    return true;
}

Playing open(Channel channel) {
    if (!output.isOpen() || channels.size() >= mostChannels || !start(channel)) return 0;
    if (queuedOn(channel) == 0) {  // damaged behind its first bytes
        close(channel);
        return 0;
    }
    if (listener) listener(channel.stream ? channel.stream->music.file : channel.sound->name);
    // Ids count upwards and are not given again, so a late call with an old one finds nothing.
    channel.id = ++lastPlaying;
    channels.push_back(std::move(channel));
    return lastPlaying;
}

Playing stream(Music music, int repeats) {
    MusicReader reader(music.file, music.follower, repeats);
    if (!reader) return 0;
    // Copied out before the next line moves music away.
    double volume = music.volume;
    auto stream = std::make_unique<Stream>(Stream{std::move(music), std::move(reader)});
    return open({.volume = volume, .stream = std::move(stream)});
}

// Refills what has been heard of the music; true when its follower has begun.
bool feed(Channel& channel) {
    auto& untilFollow = channel.stream->untilFollow;
    ALint heard = 0;
    alGetSourcei(channel.source, AL_BUFFERS_PROCESSED, &heard);
    for (; heard > 0; heard--) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(channel.source, 1, &buffer);
        channel.stream->empty.push_back(buffer);
        if (untilFollow) --*untilFollow;
    }
    queueNext(channel);
    // A source that ran dry stays stopped even when a block is added. Heard blocks were unqueued
    // above, so anything still queued is new and worth starting again.
    if (hasStopped(channel) && queuedOn(channel) > 0) alSourcePlay(channel.source);  // starved by a stall
    bool hasFollowed = untilFollow && *untilFollow <= 0;
    if (hasFollowed) untilFollow.reset();
    return hasFollowed;
}

void stepFade(Channel& channel, double ms) {
    if (channel.fadePerMs <= 0) return;
    channel.level = std::max(0.0, channel.level - channel.fadePerMs * ms);
    applyVolume(channel);
    // Closing sets the id to 0, so advanceSound doesn't take the end of a fade for the end of the
    // music, and onEnd stays silent.
    if (channel.level == 0) close(channel);
}

// A device takes everything with it when it goes. What sounds goes on with the next one.
void playOn() {
    // Nothing is closed here: the old sources and buffers went with their device.
    for (Channel& channel : channels)
        if (!output.isOpen() || !start(channel)) channel.id = 0;
}

}  // namespace

std::shared_ptr<const SoundData> loadSound(const std::string& file) {
    auto sound = std::make_shared<const SoundData>(file, false);
    // A long sound has no buffer and is still good, so that is asked first.
    return sound->isLong() || sound->buffer() ? sound : nullptr;
}

std::shared_ptr<const SoundData> beginSound(const std::string& file) {
    return std::make_shared<const SoundData>(file, true);
}

Playing play(const std::shared_ptr<const SoundData>& sound, double volume, int repeats, double speed) {
    if (!sound) return 0;
    if (sound->isLong()) return stream({.file = sound->name, .volume = volume}, repeats);
    return open({.volume = volume, .repeats = repeats, .speed = speed, .sound = sound});
}

Playing playMusic(Music music) {
    int repeats = music.loop ? -1 : 0;
    return stream(std::move(music), repeats);
}

void setVolume(Playing playing, double volume) {
    Channel* channel = find(playing);
    if (!channel) return;
    channel->volume = volume;
    applyVolume(*channel);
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
    // Counted from the present level: from 1 over 500 ms it falls by 0.002 per ms. The minimum of
    // 1 ms avoids dividing by 0.
    if (Channel* channel = find(playing)) channel->fadePerMs = channel->level / std::max(ms, 1.0);
}

void recordSound(bool on) { output.record(on); }

const std::vector<float>& recordedSound() { return output.recorded(); }

void hearSounds(std::function<void(const std::string& file)> hear) { listener = std::move(hear); }

namespace steps {

void startSound(bool withDevice) {
    output.open(withDevice);
    playOn();
}

void advanceSound(double ms) {
    if (output.follow(ms)) playOn();
    if (!output.isOpen()) return;
    output.mix(ms);
    std::vector<std::function<void()>> news;  // told when the walk is over: listeners start and stop music
    for (Channel& channel : channels) {
        channel.heard += ms;
        if (channel.id && channel.stream && feed(channel)) news.push_back(channel.stream->music.onFollow);
        if (channel.id) stepFade(channel, ms);
        // feed has already restarted a starved stream, so a stopped one has nothing left. When the
        // device is gone its sources stop too; those channels are kept for playOn instead of being
        // reported as ended.
        if (!channel.id || !hasStopped(channel) || output.isGone()) continue;
        if (channel.stream) news.push_back(channel.stream->music.onEnd);
        close(channel);
    }
    // Done before the listeners are called, so that they find the places free. news holds its own
    // copies of the functions, which outlive the channels.
    std::erase_if(channels, [](const Channel& channel) { return channel.id == 0; });
    for (const auto& each : news)
        if (each) each();
}

void pauseSound(bool on) { output.pause(on); }

void endSound() {
    for (Channel& channel : channels)
        if (channel.id) close(channel);
    // The sources are deleted while their context still exists; output.close destroys it.
    channels.clear();
    output.close();
    output.record(false);
}

}  // namespace steps
