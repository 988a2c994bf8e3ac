// Stands in for services that are still being written. Goes as soon as their files are here.
#include "engine/device.h"
#include "engine/files.h"
#include "engine/network.h"
#include "engine/random.h"
#include "engine/sound.h"
#include "engine/steps.h"

#if !__has_include("engine/files.cpp")
namespace {
// Replaced as a whole by setFolders; assetPath reads them afresh, so a change counts from its next
// call on.
Folders places;
std::vector<std::string> missing;
}  // namespace

const Folders& folders() { return places; }
void setFolders(Folders given) { places = std::move(given); }
std::optional<std::string> readFile(const std::filesystem::path&) { return std::nullopt; }
bool writeFile(const std::filesystem::path&, std::string_view, bool) { return false; }
std::optional<std::filesystem::path> pathInside(const std::filesystem::path& folder, const std::string& name) {
    return folder / name;
}
// A name with "image/document/" anywhere in it lies under the documents folder, others under the
// application folder. The name is kept whole: "image/document/a.png" becomes documents /
// "image/document/a.png".
std::optional<std::filesystem::path> assetPath(const std::string& name) {
    bool isDownload = name.find("image/document/") != std::string::npos;
    return (isDownload ? places.documents : places.application) / name;
}
std::vector<std::string> listFolder(const std::filesystem::path& folder) {
    std::vector<std::string> names;
    // With an error code, a folder that can't be opened gives an empty list instead of an
    // exception.
    std::error_code fault;
    for (const auto& entry : std::filesystem::directory_iterator(folder, fault))
        names.push_back(entry.path().filename());
    // The directory iterator promises no order, so sorting keeps the result the same from run to
    // run.
    std::sort(names.begin(), names.end());
    return names;
}
void unpackArchive(const std::filesystem::path&, const std::filesystem::path&, std::function<void(bool)>) {}
const std::vector<std::string>& missingAssets() { return missing; }
// Doesn't look for duplicates: a name noted twice stands in the list twice.
void noteMissingAsset(const std::string& name) { missing.push_back(name); }
#endif

#if !__has_include("engine/random.cpp")
// Both ends can come up. The distribution needs min <= max, so a reversed range gives min without
// a draw: between(5, 3) is 5 and leaves the engine where it was.
int Random::between(int min, int max) {
    return max < min ? min : std::uniform_int_distribution<int>(min, max)(engine_);
}
double Random::share() { return std::uniform_real_distribution<double>(0, 1)(engine_); }
// Made at the first call and kept apart from showRandom's generator, so draws from one don't shift
// the sequence of the other.
Random& battleRandom() {
    static Random random;
    return random;
}
Random& showRandom() {
    static Random random;
    return random;
}
std::string secureBytes(std::size_t count) { return std::string(count, 'x'); }
std::string newUuid() { return "3f0c1a52-0000-4000-8000-000000000000"; }
#endif

#if !__has_include("engine/device.cpp")
namespace {
Device machine;
}
const Device& device() { return machine; }
void setDevice(Device given) { machine = std::move(given); }
#endif

#if !__has_include("engine/network.cpp")
void send(WebRequest, std::function<void(const WebReply&)>) {}
DownloadId download(const std::string&, const std::filesystem::path&, double, std::function<void(const Download&)>) {
    return 0;
}
void cancelDownload(DownloadId& id) { id = 0; }
void answerRequestsBy(std::function<WebReply(const WebRequest&)>) {}
int openRequests() { return 0; }
namespace steps {
void resetNetwork() {}
void runReplies() {}
void flushRequests(double) {}
}  // namespace steps
#endif

#if !__has_include("engine/sound.cpp")
std::shared_ptr<const SoundData> loadSound(const std::string&) { return nullptr; }
Playing play(const std::shared_ptr<const SoundData>&, double, int) { return 0; }
Playing playMusic(Music) { return 0; }
void setVolume(Playing, double) {}
double volumeOf(Playing) { return 0; }
bool isPlaying(Playing) { return false; }
void stop(Playing) {}
void fadeOut(Playing, double) {}
void recordSound(bool) {}
// Hands out a reference, so the empty list is static and outlives the call.
const std::vector<float>& recordedSound() {
    static std::vector<float> none;
    return none;
}
namespace steps {
void startSound(bool) {}
void advanceSound(double) {}
void pauseSound(bool) {}
void endSound() {}
}  // namespace steps
#endif
